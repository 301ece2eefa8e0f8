/*
 * Shows the player's quests as cards over the world and leads to their goals on a click.
 * QuestAlarmUI listens to the quest set, the place data, the scene mode and talks; from these it
 * decides which cards exist and whether the list is seen. ShowCards then hands each card its type
 * and key, the card collects its quests, and one QuestAlarmContentUI draws each quest. The main
 * and taken-on quests share a container, while the place's card has its own, so either side can be
 * redrawn alone.
 */
#include "game/progress/quest/quest_alarm_ui.h"

#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/quest/sub_quest_popup.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/tutorial_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/travel/nav_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/widgets/cells.h"

namespace {

constexpr const char *listTemplate = "Prefab/GameScene/QuestAlarmUI",
                     *mainTemplate = "Prefab/GameScene/MainQuestAlarmItemUI",
                     *itemTemplate = "Prefab/GameScene/QuestAlarmItemUI";

struct Card {
  QuestAlarmItemUI::TYPE type;
  std::string subKey;
};
void ShowCards(const Ref<Object>& container, const List<Card>& cards) {
  // Comparing counts is enough to reuse cards: the main card comes first whenever there are any in
  // its container, and the place's container holds only MAP cards, so an equal count means equal
  // templates. Swapping one taken-on quest for another spawns nothing; the loop below refills the
  // card.
  if (container->Children().size() != cards.size()) {  // else they stay where they are: a finger may lie on one
    MUtilTransform::RecycleAllChildTransform(container);
    for (auto& card : cards)
      if (auto added = MObjectPool::Spawn<QuestAlarmItemUI>(
              card.type == QuestAlarmItemUI::MAIN ? mainTemplate : itemTemplate, container))
        added->ShowImmediate();
  }
  const auto shown = container->Children();
  // Spawn may yield nothing, so there can be fewer children than cards.
  for (size_t i = 0; i < std::min(shown.size(), cards.size()); ++i)
    shown[i]->Get<QuestAlarmItemUI>()->SetData(cards[i].type, cards[i].subKey);
}

bool ShowsQuests(SCENE_MODE mode) {
  switch (mode) {
    case SCENE_MODE::ISLAND:
    case SCENE_MODE::OTHER_ISLAND:
    case SCENE_MODE::OPEN:
    case SCENE_MODE::EXPLORATION:
      return true;
    case SCENE_MODE::GUILD:  // a guild's place, and the guild's screen
      // The mode alone can't tell the two apart; with scene data present it is the screen, which
      // hides the list.
      return !SubSceneControl::CurrentSceneData;
    default:
      return false;
  }
}

void ShowRuinOrExit() {  // a public place without quests left
  Lease<SpotObject> ruin;
  // Fills ruin as well as returning the state. DISABLE points nowhere, ENABLE points at that ruin,
  // and any other state replaces it with the exit nearest to the player.
  const auto state = ExplorationControl::GetExplorationRuinAndState(ruin);
  if (state == ExplorationControl::DISABLE) return;
  if (state != ExplorationControl::ENABLE)
    ruin = SpotControl::GetNearestSpotObjectWithEventKey(MinoControl::MyMino()->object->Pos(), "EXIT");
  NavControl::PointAt(ruin);
}

}

// ---------------------------------------------------------------- the list

Lease<QuestAlarmUI> QuestAlarmUI::Create() {
  auto list = MUIManager::AddAbsoluteUI<QuestAlarmUI>(listTemplate);
  if (list) list->SetData();
  return list;
}

void QuestAlarmUI::SetData() {
  _questSetdata = QuestControl::questSetData;
  RegistRefreshableData(_questSetdata);
  RegistRefreshableData(DataControl::placeData, true);
  SubSceneControl::state.AddStateChangeHandler({Lease<QuestAlarmUI>(this), &QuestAlarmUI::OnMode});
  MUtils::AddOnlyOne(TalkControl::OnChange, {Lease<QuestAlarmUI>(this), &QuestAlarmUI::OnTalk});
  ShowQuests();
  ShowMapQuests();
  // Settles the mode that already holds on creation; OnMode takes care of later changes.
  if (!ShowsQuests(SubSceneControl::state.Current())) HideImmediate();
}
void QuestAlarmUI::Activated() {
  MUIItem::Activated();
  // Activation can come while no quest set is held, before SetData or after Dispose; ShowQuests
  // would then read through null.
  if (_questSetdata) {
    ShowQuests();
    ShowMapQuests();
  }
}
void QuestAlarmUI::Dispose() {
  _questSetdata = nullptr;
  MUIItem::Dispose();
}
void QuestAlarmUI::RefreshAndShowForce() {
  ShowQuests();
  ShowMapQuests();
  ShowImmediate();
}

void QuestAlarmUI::OnMode(const SCENE_MODE& mode) {
  // An animation leaves the list as it is, shown or hidden, until the next mode decides.
  if (mode == SCENE_MODE::ANIMATION) return;
  // Modes that cover the world drop the list at once; others let it go through the ordinary Hide.
  if (!ShowsQuests(mode)) return CoversWorld(mode) ? HideImmediate() : Hide();
  if (TalkControl::talkingUI) return Hide();
  ShowMapQuests();  // the place's quests come before its map, which says what they ask for
  Show();
}

// Runs the same rule again for the current mode, so the list goes when a talk starts and returns
// when it ends, provided the mode shows quests.
void QuestAlarmUI::OnTalk() { OnMode(SubSceneControl::state.Current()); }

void QuestAlarmUI::RefreshableDataHandler(RefreshableData<>& model, const Events& events) {
  // One handler serves two models, told apart by address. Whatever is not the quest set is taken
  // as place data, where only a change of "quest" or of the whole, marked by an empty field,
  // matters.
  if (&model == _questSetdata.Get()) return ShowQuests();
  const auto isAboutQuests = [](auto& event) { return event.field.empty() || event.field == "quest"; };
  if (std::any_of(events.begin(), events.end(), isAboutQuests)) ShowMapQuests();
}

void QuestAlarmUI::ShowQuests() {
  List<Card> cards;
  if (TutorialControl::Step() >= step) {
    cards.push_back({QuestAlarmItemUI::MAIN, ""});
    // The map may hold quests that are not active, such as ones being waited for; they get no
    // card.
    for (auto& [type, quest] : _questSetdata->sub)
      if (quest && quest->active) cards.push_back({QuestAlarmItemUI::SUB, type});
  }
  ShowCards(itemContainer, cards);
}
void QuestAlarmUI::ShowMapQuests() {
  // One card stands for all quests of the place; the card itself lists them.
  ShowCards(mapQuestContainer,
            DataControl::placeData->quest.empty() ? List<Card>() : List<Card>{{QuestAlarmItemUI::MAP, ""}});
}

// ---------------------------------------------------------------- one card

void QuestAlarmItemUI::SetData(TYPE type, const std::string& subKey) {
  _type = type;
  _subKey = subKey;
  // Has to follow _type and _subKey, which choose the source, and precede the title, the contents
  // and CurrentQuest, which read the result.
  _questData = Quests();
  const std::string kind(NameOf(_type));
  GuideControl::SetGuide(guidePrefix + kind, this);
  // For a taken-on quest this is the path QuestControl::UpdateSubQuestAlarm sets, so both have to
  // change together.
  alarmUI->SetData(_type == SUB ? QuestControl::SUB_QUEST_ALARM + ("/" + subKey) : QuestControl::QUEST + kind);
  if (waveEffectGO)
    waveEffectGO->SetActive(_type == MAIN && TutorialControl::Step() <= TutorialControl::STEP_WAVE_EFFECT);
  // Taken-on quests look up their color by quest type, the place by its kind. The main card keeps
  // the color of its template.
  if (const Color* color = missionColor.Find(_type == SUB ? subKey : kind); color && _type != MAIN)
    icon->color = *color;
  ShowTitle();

  FillList<QuestAlarmContentUI>(questContainer, _questData, _type == MAP);
  if (_type != MAP) return;
  // The dot means the place has no active quest left to work on, so it goes out as soon as one is
  // open.
  if (CurrentQuest())
    AlarmControl::RemoveAlarm("QUEST_MAP");
  else
    AlarmControl::AddAlarm("QUEST_MAP");
}

std::string QuestAlarmItemUI::TypeKey() const {
  return QuestControl::QUEST + (_type == SUB ? _subKey : std::string(NameOf(_type)));
}
void QuestAlarmItemUI::ShowTitle() {
  const std::string title = MLocaleManager::Get(TypeKey());
  if (_type != MAIN) return void(tf_title->text = title);
  // FirstUnpaid gives 0 for an empty list as well, so emptiness is tested before indexing.
  const std::string name = _questData.empty() ? "" : _questData[static_cast<size_t>(QuestControl::FirstUnpaid())]->key;
  tf_title->text = Format(title, QuestControl::GetMainQuestChapter(TutorialControl::Step()), MLocaleManager::Get(name));
}

List<Ptr<QuestData>> QuestAlarmItemUI::Quests() const {
  if (_type == MAIN) return QuestControl::questSetData->mainList;
  if (_type == SUB) {
    const auto quest = QuestControl::GetSubQuest(_subKey);
    return quest ? List<Ptr<QuestData>>{quest} : List<Ptr<QuestData>>();
  }
  const auto& map = PlaceControl::CurrentMapAssetData;
  // Copies the list but not the records: the index and row written below land in the place's own
  // quests, where QuestAlarmContentUI finds them.
  auto quests = DataControl::placeData->quest;
  for (size_t i = 0; i < quests.size(); ++i) {
    quests[i]->mapQuestIndex = static_cast<int>(i);
    // index names an entry in the map's questLogic, not the position in this list. A negative one
    // turns huge in the cast and fails the range test, so that quest gets no row from here.
    const auto logic = static_cast<size_t>(quests[i]->index);
    if (map && logic < map->mapData.questLogic.size())
      quests[i]->SetQuestAssetData(map->mapData.questLogic[logic].GetQuestAssetData());
  }
  return quests;
}
Ptr<QuestData> QuestAlarmItemUI::CurrentQuest() const {
  for (auto& quest : _questData)
    if (quest->active && quest->value < quest->target) return quest;
  return nullptr;
}

void QuestAlarmItemUI::OnClick() {
  if (_type == MAIN) return SubSceneControl::ShowScene(SCENE_MODE::MAIN_QUEST);
  if (_type == SUB) return _questData.empty() ? void() : SubQuestPopup::Create(_questData[0]);
  // An unfinished quest of the place comes first. Only when none is left does the click lead on:
  // to the ruin or exit in a public place, elsewhere to the next spot of the exploration, if there
  // is one.
  if (const auto quest = CurrentQuest()) return QuestControl::ShowGuide(quest);
  if (PlaceControl::Type.Current() == PLACE_TYPE::PUBLIC) return ShowRuinOrExit();
  if (const auto next = ExplorationControl::NextSpot()) NavControl::PointAt(next);
}

// ---------------------------------------------------------------- one quest

void QuestAlarmContentUI::SetData(const Ptr<QuestData>& quest, bool isOfPlace) {
  _questData = quest;
  _isOfPlace = isOfPlace;
  const auto row = quest->GetQuestAssetData();
  const bool isOffer = row && row->mission == QuestControl::QUEST_OFFER;  // counts what the bag holds
  // Only offers follow the bag, because CountOf reads held items for them alone; the rest pass
  // null.
  RegistRefreshableData(isOffer ? DataControl::MyLoadData->inventoryData : nullptr);
  Refresh();
}
void QuestAlarmContentUI::Refresh() {
  // Just the place's inactive quests are hidden; on the other cards a quest is drawn whatever its
  // flag says.
  const bool isHidden = _isOfPlace && !_questData->active;
  object->SetActive(!isHidden);
  if (isHidden) return;
  const auto row = _questData->GetQuestAssetData();
  // Without the count, which has its own text in ShowCount.
  tf_quest->SetData(QuestControl::GetMissionDescription(_questData, false));
  // Judged by the recorded value, not by the bag: an offer with value 0, target 3 and five items
  // held shows a count of 3 of 3 but stays PROCESS.
  state = _questData->value >= _questData->target ? DONE : PROCESS;
  completeGO->SetActive(row && state == DONE);
  tf_value->color = tf_quest->tf_text->color = state == DONE ? doneColor : prosessColor;
  ShowCount();
}
// Runs alone when a watched model changes, as the state and colors don't depend on the bag.
void QuestAlarmContentUI::ShowCount() {
  const auto row = _questData->GetQuestAssetData();
  const std::string count = "(" + CountText(QuestControl::CountOf(_questData), _questData->target) + ")";
  tf_value->text = row && row->mission != "STEP" ? count : "";
}
