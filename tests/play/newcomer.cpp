/*
 * Plays a beginner with a thumb's means, taps, stick and back, and builds journeys, fights and
 * work on top of them. Errands such as Brew and Forge start from the world's display and return to
 * it through BackToWorld, so they can follow one another. Wait throws Stuck when its time runs
 * out, which ends the errand on the spot. Long stretches are hurried, and the pace is set back to
 * 1 right after them.
 */
#include "tests/play/newcomer.h"

#include "engine/picture/camera.h"
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/inventory/inven_item_data.h"
#include "game/progress/talk/talk_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/world_map.h"
#include "lib/presentation/camera/camera_control.h"
#include "lib/ui/mui_manager.h"
#include "server/fights/monsters.h"

namespace M {

// ---------------------------------------------------------------- what a thumb does

void Newcomer::Wait(const std::string& what, const std::function<bool()>& holds, float seconds) {
  if (!Driver::Until(holds, seconds)) throw Stuck("still not: " + what);
}
void Newcomer::Tap(const std::string& name) {
  // News can pop up meanwhile and cover the button, so it is closed during the wait and once more
  // after the frames and answers that follow.
  Wait(name + " shows", [&] {
    CloseNews();
    return Driver::Shown(name);
  });
  Driver::Frames(30);
  AwaitAnswers();
  CloseNews();
  Driver::Tap(name);
  Driver::Frames(20);
}
void Newcomer::Say(const std::string& words) {
  Wait(words + " shows", [&] { return Driver::Shown('"' + words + '"'); });
  Driver::Frames(30);
  const Area there = Driver::Where('"' + words + '"');
  const Vec2 middle = there.min + there.size / 2.f;
  Driver::Tap(middle);
  Driver::Frames(20);
}
void Newcomer::TapThing(const std::string& list, const std::string& key) {
  Wait(list + " shows", [&] { return Driver::Shown(list); });
  Driver::Frames(60);
  CloseNews();
  for (auto& cell : Object::All<InventoryItemCell>())  // just before: what comes in meanwhile moves all others on
    if (const auto& thing = cell->invenItemData()) cell->object->name = thing->key;
  // The driver's own tap, as Tap would let 30 more frames pass between naming the cells and
  // touching one.
  Driver::Tap(list + "/" + key);
  Driver::Frames(20);
}
void Newcomer::Back() {
  Driver::Back();
  Driver::Frames(30);
}
void Newcomer::BackToWorld() {
  // TakesBack is asked as well because something may still lie open over a world that already
  // counts as entered. Six steps back at most, then Wait decides.
  for (int i = 0; i < 6 && (!InWorld() || MUIManager::TakesBack()); ++i) Back();
  Wait("in the world", InWorld);
}
void Newcomer::CloseNews() {
  const auto covers = [](const char* news) {  // from its first frame on, when nobody sees it yet
    const auto newest = MUIManager::CurrentPopup();
    return Driver::Shown(news) || (newest && newest->object->name == news);
  };
  while (covers("CharacterLvupPopup") || covers("ShopTimeSalePopup")) Back();
}
void Newcomer::Stick(Vec2 way, int frames) {
  const Vec2 thumb(160, 400);
  Driver::Press(0, thumb);
  Driver::Frames(2);
  // A way of length 1 moves the thumb by 90: (1, 0) takes it from (160, 400) to (250, 400).
  Driver::Move(0, thumb + way * 90.f);
  Driver::Frames(frames);
  Driver::Release(0);
  Driver::Frames(2);
}

// ---------------------------------------------------------------- how the hero is

bool Newcomer::InWorld() {  // there the display shows, or somebody speaks
  return PlaceControl::State == PLACE_STATE::IN && SubSceneControl::IsBaseMode(SubSceneControl::state.Current()) &&
         (Driver::Shown("GameMenuUI/bt_menu") || TalkControl::talkingUI) && !Driver::Shown("LoadingSceneUI");
}
bool Newcomer::IsIn(const std::string& map) {
  return PlaceControl::CurrentMapAssetData && PlaceControl::CurrentMapAssetData->key == map && InWorld();
}
Vec2 Newcomer::Here() {
  const Vec3 at = MinoControl::MyMino()->object->Pos();
  return {at.x, at.z};
}
int Newcomer::Mine(const std::string& item) {
  const int* count = DataControl::MyLoadData->inventoryData->data.Find(item);
  return count ? *count : 0;
}
int Newcomer::Level() { return MinoControl::GetLevel(); }
int64_t Newcomer::Gold() { return DataControl::MyLoadData->propertyData->gold; }
// A share from 0 to 1; in whole numbers 45 of 60 would give 0 and not 0.75.
float Newcomer::Health() { return static_cast<float>(Me().Health()) / static_cast<float>(Me().MostHealth()); }

// ---------------------------------------------------------------- ways

void Newcomer::Travel(const std::string& map, bool isFar) {
  const auto isThere = [&] { return IsIn(map); };
  if (isThere()) return;
  for (int tries = 0; tries < 5 && !isThere(); ++tries) {  // whoever is stunned stays
    BackToWorld();
    Tap("GameMenuUI/bt_map");
    if (isFar) Say("Far");
    for (auto& isle : Object::All<WorldMapItem>()) isle->object->name = isle->mapKey;  // whichever server's land it is
    Tap("WorldMap/" + map);
    Tap("WorldMapUI/bt_move");
    // Running out of time is no failure yet: the loop looks again and sets out afresh, five times
    // at most.
    Driver::Until(isThere, 20);
  }
  if (!isThere()) throw Stuck("no way to " + map);
  Driver::Frames(60);
}
void Newcomer::WalkTo(const std::string& spot, float near) {
  for (int i = 0; i < 60; ++i) {
    const auto there = SpotControl::GetSpotObjectInCurrentPlace(spot);
    if (!there) throw Stuck("no " + spot + " here");
    const Vec3 at = there->object->Pos();
    // The way is taken anew after each push, so a slip to the side corrects itself. Being near is
    // checked before normalize, which can't deal with a length of 0.
    const Vec2 way = Vec2(at.x, at.z) - Here();
    if (glm::length(way) <= near) return;
    Stick(glm::normalize(way), 12);
  }
  throw Stuck("no way to " + spot);
}
void Newcomer::Touch(const std::string& spot) {
  const Vec3 middle = SpotControl::GetSpotObjectInCurrentPlace(spot)->object->Pos() + Vec3(0, 1.5f, 0);
  const Vec3 pixel = CameraControl::MainCamera()->ToPixel(middle);
  Driver::Tap(Vec2(pixel));
  Driver::Frames(20);
}

// ---------------------------------------------------------------- fights

void Newcomer::GetUp() {
  if (!Me().IsDead()) return;
  ++deaths;
  Wait("up again", [&] { return !Me().IsDead(); });
}
void Newcomer::Rest() {
  Travel("VILLIGE");
  evening.Hurry(20);
  // Kept in a variable so that the pace is set back to 1 before Stuck is thrown.
  const bool isWell = Driver::Until([&] { return Health() > 0.95f; }, 60);
  evening.Hurry(1);
  if (!isWell) throw Stuck("a rest that doesn't help");
}
void Newcomer::Drink() {  // as many as it takes
  Tap("GameMenuUI/bt_bag");
  TapThing("itemContainer", "POTION");
  const int missing = Me().MostHealth() - Me().Health();
  // One potion for each full 50 missing, and one at least: 230 / 50 = 4, so plus is tapped three
  // times on top of the first. With less than 100 missing it isn't tapped.
  for (int more = 1; more < missing / 50; ++more) {
    Driver::Tap("ItemUseInfoPopup/plus");
    Driver::Frames(10);
  }
  Tap("ItemUseInfoPopup/bt_use");
  BackToWorld();
}

// Each round rests if health is below 0.9, travels, and lets the hero fight by himself until it is
// enough, health falls below 0.35, he dies or the time is up. After 99 rounds it gives up.
void Newcomer::Hunt(const std::string& map, bool isFar, const std::string& what,
                    const std::function<bool()>& isEnough) {
  for (int rounds = 0; !isEnough(); ++rounds) {
    if (rounds == 99) throw Stuck("hunted in vain: " + what);
    if (Health() < 0.9f) Rest();
    Travel(map, isFar);
    CloseNews();
    Tap("gameActionUI/bt_auto");
    evening.Hurry(16);
    Driver::Until([&] { return isEnough() || Health() < 0.35f || Me().IsDead(); }, 60);
    evening.Hurry(1);
    GetUp();
    // The button switches both ways, so it must be off before the next round taps it, or that tap
    // would stop the fight instead of starting it.
    if (Me().autoRange > 0) Tap("gameActionUI/bt_auto");
  }
}

bool Newcomer::IsFollowed() {
  const auto follows = [&](auto& monster) { return monster->aim.target == Me().id && !monster->IsDead(); };
  return std::ranges::any_of(Me().place->monsters, follows);
}
// In each step death comes first, then thirst, then followers, and walking goes on once nobody
// follows. False means that the hero died on the way and is up again, so the caller has to start
// over; 300 steps without arriving throw.
bool Newcomer::FightWayTo(const std::string& spot, float near) {
  for (int steps = 0; steps < 300; ++steps) {
    if (Me().IsDead()) {
      GetUp();
      return false;
    }
    if (Health() < 0.5f && Mine("POTION")) Drink();
    if (IsFollowed()) {
      CloseNews();
      Driver::Tap("bt_weapon");
      Driver::Frames(60);
      continue;
    }
    const Vec3 at = SpotControl::GetSpotObjectInCurrentPlace(spot)->object->Pos();
    const Vec2 way = Vec2(at.x, at.z) - Here();
    if (glm::length(way) <= near) return true;
    Stick(glm::normalize(way), 12);
  }
  throw Stuck("no way to " + spot);
}
bool Newcomer::Fight(const std::string& spot) {
  Touch(spot);
  Touch(spot);
  const auto isOver = [&] { return Me().IsDead() || !SpotControl::GetSpotObjectInCurrentPlace(spot); };
  const auto isThirsty = [&] { return Health() < 0.6f && Mine("POTION"); };
  for (int potions = 0; potions < 50; ++potions) {
    Wait(spot + " falls", [&] { return isOver() || isThirsty(); }, 300);
    if (isOver()) break;
    Drink();
  }
  // Asked before GetUp, which returns with the hero alive either way.
  const bool isWon = !Me().IsDead();
  GetUp();
  return isWon;
}

// ---------------------------------------------------------------- work

void Newcomer::Brew(int potions) {
  Tap("GameMenuUI/bt_menu");
  Tap("MenuPopup/craft");
  Tap("recipeContainer/\"Potion\"");
  const int before = Mine("POTION");
  // Reckoned at two herbs a potion: for 5 potions, fewer than 10 herbs lead to swapGO.
  if (Mine("HERB") < 2 * potions) Tap("swapGO");
  for (int more = 1; more < potions; ++more) {
    Driver::Tap("CraftItemUI/plus");
    Driver::Frames(5);
  }
  Tap("bt_craft");
  Wait("potions", [=] { return Mine("POTION") > before; });
  BackToWorld();
}
void Newcomer::Train() {
  constexpr int64_t enough = 1400;  // for gear and potions
  Tap("GameMenuUI/bt_stat");
  Say("x10");
  for (bool isTough = false; Gold() >= enough; isTough = !isTough) {
    const int64_t gold = Gold();
    Tap(isTough ? "CharacterStatUI/blocks[CON]/bt_up" : "CharacterStatUI/blocks[STR]/bt_up");
    // The gold must have fallen before the loop looks at it again, or it would buy on an old sum.
    // It is checked before a purchase, so the last one may leave less than 1400.
    Wait("trained", [=] { return Gold() < gold; });
  }
  BackToWorld();
}

void Newcomer::Wear(const std::string& sword, const std::string& coat) {
  Tap("GameMenuUI/bt_menu");
  Tap("MenuPopup/craft");
  Say("Gear");
  for (const std::string& piece : {sword, coat}) {
    const std::string recipe = "recipeContainer/\"" + piece + '"';
    // The recipe may lie outside the visible part of the list, so it is dragged up to nine times
    // until it shows; Tap throws if it still doesn't.
    for (int i = 0; i < 9 && !Driver::Shown(recipe); ++i) Driver::Play("drag 320,200 320,400 10\nframes 60");
    Tap(recipe);
    Tap("bt_craft");
    Wait(piece + " made", [] { return !Driver::Shown("CraftItemUI/bt_stop"); });
  }
  BackToWorld();
  Tap("GameMenuUI/bt_bag");
  Say("Best");
  evening.Picture("in a " + coat);
  BackToWorld();
}
void Newcomer::Forge(const std::string& thing, int level) {
  const auto isThere = [&] {
    return std::ranges::any_of(DataControl::MyLoadData->inventoryData->changeableItemDic,
                               [&](auto& one) { return one.second->key == thing && one.second->lv >= level; });
  };
  Tap("GameMenuUI/bt_bag");
  TapThing("itemContainer", thing);
  Tap("ItemEquipInfoPopup/bt_reinforce");
  TapThing("materialContainer", "STONE_R");
  for (int tries = 0; !isThere() && Mine("STONE_R") && tries < 12; ++tries) {  // it may fail
    const int stones = Mine("STONE_R");
    Tap("InventoryReinforceUI/forge");
    // A blow that fails must cost stones, too, so the wait is for the stones and not for the
    // level. Running out of stones or of the 12 tries doesn't throw: whoever needs the level has
    // to check it.
    Wait("a blow of the hammer", [=] { return Mine("STONE_R") < stones; });
  }
  evening.Picture("forged " + thing);
  BackToWorld();
}

}
