// Main quests and the tutorial.
#include <boost/json/parse.hpp>

#include "game/data/sheets/asset_world.h"
#include "lib/assets/key_value_data.h"
#include "lib/core/util/number_text.h"
#include "server/economy/goods.h"
#include "server/happened.h"
#include "server/requests/wishes.h"

namespace server {

namespace {

// Steps up to this one are opened by their number; later ones depend on the quests.
constexpr int lastLesson = 3;

// Steps are opened directly on the player, so the fields are set to their own values here for the
// answer to carry them. What is already done is counted first, so new quests arrive with their
// progress.
void TellStep(Request& request) {  // the quests first: the step shows them
  CountWhatIsDone(request.world.sheets, request.player);
  request.changes.Set(&QuestSetData::mainList, request.player.Get(&QuestSetData::mainList));
  request.changes.Set(&QuestSetData::step, request.player.Get(&QuestSetData::step));
}

// A quest pays once, and only when its value has reached its target: 4 of 5 is NOT_READY, 5 of 5
// pays. If the sheet no longer has the quest, it is still marked as rewarded but gives nothing, so
// it can't hold up the list.
void GetMainReward(Request& request) {  // its place in the list
  const size_t place = request.Whole(0);
  const auto quests = request.player.Get(&QuestSetData::mainList);
  if (place >= quests.size()) throw Refusal{"NOT_FOUND_DATA"};
  QuestData& quest = *quests[place];
  if (quest.reward) throw Refusal{"ALREADY_REWARDED"};
  if (quest.value < quest.target) throw Refusal{"NOT_READY"};
  if (const auto row = request.world.sheets.Find<QuestAssetData>(quest.key)) {
    Give(request.world, request.changes, row->rewards);
    TellGain(request.answer, row->rewards);
  }
  // Marked before the next step is tried, so that OpenNextStep finds this quest already settled.
  quest.reward = true;
  request.changes.SetAt(&QuestSetData::mainList, place, quest);
  if (OpenNextStep(request.world.sheets, request.player)) TellStep(request);
}

// True while a quest in the list has the mission STEP. That lets NextTutorial go on after the last
// lesson.
bool HearsATalk(const Sheets& sheets, const Player& player) {  // it ends when they have heard it
  return std::ranges::any_of(player.Get(&QuestSetData::mainList), [&](auto& quest) {
    const auto row = sheets.Find<QuestAssetData>(quest->key);
    return row && row->mission == "STEP";
  });
}

M::Dict<std::string, int> LookIn(const json::object& chosen) {
  M::Dict<std::string, int> look;
  for (auto& [part, choice] : chosen) {
    boost::system::error_code fault;
    // Only numbers that are exactly whole pass: 2 and 2.0 do, 2.5 and text are refused.
    look[part] = choice.to_number<int>(fault);
    if (fault) throw Refusal{"WRONG_ARGUMENT"};
  }
  return look;
}

// The client names the step it wants, which must be the one right after the player's own, so a
// repeated request can't skip one. From step 2, next 3 is still a lesson and opened by number;
// from step 3, next 4 must be found by OpenStepAfter, and if there is none the request is refused.
void NextTutorial(Request& request) {  // the step; what was chosen in it: a name, a look
  const int step = request.player.Get(&QuestSetData::step), next = request.Whole(0);
  const Sheets& sheets = request.world.sheets;
  if ((step > lastLesson && !HearsATalk(sheets, request.player)) || next != step + 1) throw Refusal{"NOT_ENOUGH_STEP"};
  std::optional<std::string> name;
  // Each text is JSON in itself: a quoted string is a name, an object is a look. Other kinds are
  // passed over, and of several names the last one counts. The name is only kept here, as a later
  // text or the step may still be refused.
  for (auto& text : request.arguments.size() > 1 ? request.Texts(1) : M::List<std::string>()) {
    boost::system::error_code fault;
    const json::value chosen = json::parse(text, fault);
    if (fault) throw Refusal{"WRONG_ARGUMENT"};
    if (chosen.is_string())
      name = chosen.get_string();
    else if (chosen.is_object())
      SetLook(request, LookIn(chosen.get_object()));
  }
  if (next <= lastLesson)
    OpenStep(sheets, request.player, next);
  else if (!OpenStepAfter(sheets, request.player, step))
    throw Refusal{"NOT_ENOUGH_STEP"};
  TellStep(request);
  if (name) Rename(request, *name);  // last: others know it at once, and no refusal takes it back
}
// Does nothing, but its row in the table keeps Handle from refusing the address as NOT_SUPPORTED.
void ProgressTutorial(Request&) {}

void SetMapState(Request& request) {  // a switch of the whole map: everybody there sees it
  Place* place = request.player.place;
  if (!place) throw Refusal{"NOT_FOUND_MAP"};
  constexpr size_t most = 32;
  const std::string key = request.Text(0), value = request.Text(1);
  // A map keeps at most 32 switches. When it is full a new key is refused, but the existing ones
  // can still be turned.
  if (place->mapState.size() >= most && !place->mapState.contains(key)) throw Refusal{"WRONG_ARGUMENT"};
  place->mapState[key] = value;
  const json::array patch{"PlaceData", "mapState", json::object{{key, value}}};
  // The asker gets the change in the answer, the others through Tell.
  request.answer.Call("ModelControl.UpdateDictionary", patch);
  request.world.Tell(*place, {Update("IDIC", patch)}, &request.player);
}

}

std::span<const Address> QuestRequests() {
  static constexpr Address all[] = {{"Quest.GetMainReward", GetMainReward, {aWhole}},
                                    {"Quest.RuinCancel", GiveUpWish, {aWhole}},
                                    {"Quest.RuinOffer", MeetWish, {aWhole}},
                                    {"Game.NextTutorial", NextTutorial, {aWhole}},
                                    {"Game.NextTutorial", NextTutorial, {aWhole, Some(someWords)}},
                                    {"Game.ProgressTutorial", ProgressTutorial},
                                    {"Game.SetMapState", SetMapState, {aKey, aKey}}};
  return all;
}

}
