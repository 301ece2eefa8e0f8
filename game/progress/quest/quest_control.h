// What the player is asked to do: how far each quest is, what it says, where it is done. The server owns the quests.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/refreshable_data.h"

namespace M {
class JSONResponse;
}

ENUM(QUEST_STATE, NONE, WAIT, WAIT_FOR_ACCEPT, PROCEED, PROCEED_WITH_OFFER, DONE, LAST_DONE, PRESENTATION, LOCK)

enum class PLACE_TYPE : int;
struct Character;
struct QuestAssetData;
struct QuestData;
struct QuestSetData;

class QuestControl {
 public:
  using Reply = Callback<JSONResponse&>;
  static constexpr const char *MAIN = "MAIN", *SIDE = "SIDE", *QUEST = "QUEST_", *QUEST_OFFER = "QUEST_OFFER";
  static constexpr const char *MAIN_QUEST_ALARM = "QUEST_MAIN", *SUB_QUEST_ALARM = "QUEST_SUB",
                              *SIDE_QUEST_ALARM = "QUEST_SIDE";
  static Ptr<QuestSetData> questSetData;
  static SortedDict<int, Ptr<QuestAssetData>> mainQuestList;  // by step, its first quest
  static Event<> OnChangeMainQuest, OnSetQuestSetData;        // the list; the whole set

  static void Init(), Dispose();

  static QUEST_STATE GetQuestState(const Ptr<QuestData>&);  // of a main quest or the side quest
  static QUEST_STATE GetSideQuestState(), GetSubQuestState(const std::string& subQuestType);
  static bool AsksFor(const std::string& storyMap);                    // the main quest that is under way
  static Ptr<QuestData> GetSubQuest(const std::string& subQuestType);  // none: there is none
  static int FirstUnpaid();                                            // of the main quests; the last when all are
  static int GetMainQuestChapter(int step);                            // 0: before the first and behind the last
  static List<KeyValueData> GetMainQuestReward();                      // of the first quest
  static int CountOf(const Ptr<QuestData>&);  // how far it is. What is to be handed in counts from the bag on
  static std::string GetMissionDescription(const Ptr<QuestData>&, bool withCount);
  static int GetTotalOfferValue(const QuestData&);
  static bool IsRuinQuestEnable();  // some ruin's wishes can be met

  // The way there. True: something has opened.
  static bool IsMoveable(const QuestAssetData&), MoveToQuest(const QuestAssetData&);
  static void CheckAndSetTargetMap(const std::string& mapKey);                    // shows it where one can enter it
  static void ShowSource(const std::string& mapKey, const std::string& itemKey);  // the next one, if it is this map
  static bool MoveToItemSource(const std::string& itemKey);
  static Lease<Character> FoeAskedFor();         // the next one in this place. None: no quest wants any
  static void ShowGuide(const Ptr<QuestData>&);  // the camera and the finger go to what it asks for

  static void ShowQuestPopup(const Ptr<QuestData>&), HideQuestPopup();  // there is one at most

  static void MainQuestReward(int index, Reply callback = {}), GetReward(int index, Reply callback = {});
  static void TakeMainReward(int index, Callback<> seen);  // shows it, and what the story says to it
  static void SideQuestGet(Reply callback = {}), SideQuestReward(Reply callback = {});
  static void SideQuestReset(Reply callback = {});
  static void AcceptSubQuest(const std::string& type, int tier, Reply callback = {});
  static void RewardSubQuest(const Ptr<QuestAssetData>&, Reply callback = {});
  static void CancelSubQuest(const std::string& type, Reply callback = {});
  static void RuinCancel(const QuestData&, Reply callback = {}), RuinOffer(const QuestData&, Reply callback);
  static void Cancel(int) {}  // main quests stay

  static void UpdateAllQuestAlarm(), UpdateMainQuestAlarm(int index), UpdateSideQuestAlarm();
  static void UpdateSubQuestAlarm(const std::string& subKey);

 private:
  static void RefreshDataHandler(QuestSetData&, const Events&);
  static void OnTargetGone(), OnPlaceType(const PLACE_TYPE&);  // then he aims at the next one
  static std::string foesLand;  // where the player has asked for one, until he lands somewhere
  static void UpdateMainQuestAlarms(), UpdateSubQuestAlarms();
};
