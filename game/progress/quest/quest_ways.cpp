// Where a quest is done, and how the player gets there.
#include "game/character/actors/mino.h"
#include "game/character/control/mino_control.h"
#include "game/character/control/target_control.h"
#include "game/data/records/character_data.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/place_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_progress.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/condition_asset.h"
#include "game/data/sheets/place_type.h"
#include "game/items/info/item_info_control.h"
#include "game/progress/quest/quest_control.h"
#include "game/progress/quest/quest_ui.h"
#include "game/ui/popups/info_popups.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/exploration/run_screens.h"
#include "game/world/maps/info_control.h"
#include "game/world/maps/map_control.h"
#include "game/world/places/place_control.h"
#include "game/world/spots/spot_control.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/nav_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

using Pair = std::pair<std::string_view, std::string_view>;

// Gives an empty view for an unknown key, so callers test for empty. The views point at literals
// and outlive the call.
template <size_t n> std::string_view Find(const Pair (&all)[n], std::string_view key) {
  const auto* found = std::find_if(std::begin(all), std::end(all), [&](const Pair& pair) { return pair.first == key; });
  return found == std::end(all) ? std::string_view() : found->second;
}

// Missions that are done on a screen, each with the call handed to OpenByName. MoveToQuest looks
// here before its own tests of the mission, so an entry here would hide a branch further down for
// the same mission. STORY gets this far only when NearestFor finds no spot in this place.
constexpr Pair screens[] = {{"STAT", "CharacterStatUI.Open()"},
                            {"ARTIFACT", "ArtifactUI.SetUI(INFO)"},
                            {"REINFORCE", "InventoryUI.SetUI(REINFORCE)"},
                            {"ENCHANT", "InventoryUI.SetUI(ENCHANT)"},
                            {"DISMANTLE", "InventoryUI.SetUI(EQUIP)"},
                            {"BOX", "InventoryUI.SetUI(EQUIP)"},
                            {"SKILL", "SkillUI.SetUI(SKILL_EQUIP)"},
                            {"CRAFT_ITEM", "CraftUI.SetUI(ITEM)"},
                            {"AVATAR", "ShopUI.SetUI(GACHA)"},
                            {"C_KILL", "DungeonUI.SetUI(LEVEL)"},
                            {"STORY", "DungeonUI.SetUI(LEVEL)"},
                            {"MISSION", "SubSceneControl.ShowSceneInvoke(MISSION)"},
                            {"TRADE", "ExchangeUI.SetUI(BUY)"},
                            {"GUILD", "GuildUI.SetUI(GUILD_MAIN)"}};

// A row without conditions gives a default one, so callers can read the wanted value at once and
// need only test it for being empty.
ConditionAssetData FirstCondition(const QuestAssetData& row) {
  return row.condition.empty() ? ConditionAssetData() : row.condition[0];
}

std::string MapOf(const QuestAssetData& row) {  // where it happens; empty: nowhere in particular
  for (auto& wish : row.condition)
    if (wish.key == "MAP") return wish.condition.value;
  return {};
}

Vec3 MyPlace() { return MinoControl::MyMino()->object->Pos(); }
// False as well while there is no current map.
bool IsHere(const std::string& map) {
  const auto& here = PlaceControl::CurrentMapAssetData;
  return here && here->key == map;
}

// Things go before foes. Among the things the first fitting event in the table that has a spot
// here wins, even if another event's spot is nearer. Only without one are all monsters that can
// drop the item gathered, and the nearest of those is taken.
Lease<SpotObject> NearestWith(const std::string& item) {  // a thing or a foe in this place
  for (auto [key, event] : EventAssetData::dataDic)
    if (event->type == "LOOT" && std::ranges::count(event->tag, item) > 0)
      if (auto spot = SpotControl::GetNearestSpotObjectWithLootKey(MyPlace(), key)) return spot;
  List<std::string> owners;
  for (auto [key, monster] : MonsterAssetData::dataDic)
    if (InfoControl::GetLootableItemDic(key).Has(item)) owners.push_back(key);
  return SpotControl::GetNearestMonster(MyPlace(), owners);
}

Lease<SpotObject> NearestThing(const std::string& key) {
  return SpotControl::GetNearestSpotObjectWithLootKey(MyPlace(), key);
}

bool IsFree() {  // in the world, with nothing over it: the title of a run lies where the foe's life is shown
  return PlaceControl::State == PLACE_STATE::IN && SubSceneControl::IsBaseMode(SubSceneControl::state.Current()) &&
         !MUIManager::CurrentPopup() && !QuestUI::IsOpen() && Object::All<ExplorationStartTitleUI>().empty();
}

// A MAP condition rules a hunt out, so MoveToQuest sends the player to that map and not to the one
// the foe's own row names.
bool IsHunt(const QuestAssetData& row) {  // for one kind of foe, or for whoever comes
  return (row.mission == "UNLOCK" || row.mission == "F_KILL") && MapOf(row).empty();
}

Lease<SpotObject> UnlessBoss(Lease<SpotObject> spot) {  // whoever doesn't ask for him lets him sleep
  const bool isBoss = spot && spot->character && spot->data->character->type == SIMULATE_TYPE::BOSS;
  return isBoss ? Lease<SpotObject>() : spot;
}

// None means that this place has nothing for the quest, and MoveToQuest then goes on to screens
// and maps. A LOOT without a wanted key matches no branch and ends as none too.
Lease<SpotObject> NearestFor(const QuestAssetData& row) {  // whom or what it asks for in this place
  const std::string wanted = FirstCondition(row).condition.value;
  if (row.mission == "STORY") return ExplorationControl::NextSpot();
  if (row.mission == "LOOT" && !wanted.empty()) return NearestThing(wanted);
  if (row.mission == "GIFT" && PlaceControl::IsVisiting())
    return SpotControl::GetNearestSpotObjectWithEventKey(MyPlace(), "BOARD");
  if (!IsHunt(row)) return {};
  const auto foe = SpotControl::GetNearestMonster(MyPlace(), wanted);
  // Only a foe asked for by name may be a boss. If the nearest of all is a boss, the result is
  // none, not the next nearest.
  return wanted.empty() ? UnlessBoss(foe) : foe;
}

// The order is a ranking: NextAskedFor takes the first quest that finds something, so main quests
// go before sub quests and the side quest comes last. questSetData must be there, as it isn't
// tested here.
List<Ptr<QuestData>> AllQuests() {  // the chapter's first
  const QuestSetData& all = *QuestControl::questSetData;
  List<Ptr<QuestData>> quests = all.mainList;
  for (auto& [type, quest] : all.sub) quests.push_back(quest);
  quests.push_back(all.side);
  std::erase(quests, nullptr);  // a server may hold one as null
  return quests;
}

Lease<SpotObject> NextAskedFor() {
  for (auto& quest : AllQuests()) {
    // Goes by CountOf, not by the bare value, so a hand-in leads nowhere once the bag holds
    // enough: with a target of 3 and a count of 3 the quest is passed over.
    const auto row = QuestControl::CountOf(quest) < quest->target ? quest->GetQuestAssetData() : nullptr;
    if (!row) continue;
    const bool isOffer = row->mission == QuestControl::QUEST_OFFER;
    if (const auto spot = isOffer ? UnlessBoss(NearestWith(FirstCondition(*row).condition.value)) : NearestFor(*row))
      return spot;
  }
  const PLACE_TYPE here = PlaceControl::Type.Current();
  // Reached when no quest finds anything here. In the timed places any foe will do, a boss as
  // well.
  if (here == PLACE_TYPE::TIME || here == PLACE_TYPE::TIME_PVP) return SpotControl::GetNearestMonster(MyPlace());
  const bool roams = here == PLACE_TYPE::PUBLIC;  // any other run has an end to reach
  return roams ? Lease<SpotObject>() : ExplorationControl::NextSpot();
}

// Runs on after its caller has returned, so it looks at the world only after both waits. Foes that
// TargetControl offers go before what the quests want.
Task<> AimAtNext(bool isLed = false) {
  co_await Delay(0.5f);  // until the quest has heard of whom he has felled
  co_await Until(&IsFree);
  // Tested after the waits, since the player may have picked a target meanwhile. His own choice
  // and the automatic mode both go before this help.
  const bool hasChosen = TargetControl::SelectedCharacter || TargetControl::SelectedSpotObject();
  if (hasChosen || MinoControl::MyMinoData()->characterData->auto_) co_return;
  if (const auto foe = TargetControl::NextFoe()) co_return TargetControl::AimAt(foe);
  const auto thing = NextAskedFor();
  if (thing && !thing->character) TargetControl::SetCurrentSpotAndEvent(thing->data->spot, "");
  // A foe that only a quest names is targeted just when the player was sent here for one;
  // otherwise he is left alone. A thing, by contrast, is set as the current spot in either case.
  if (thing && thing->character && isLed) TargetControl::SetTarget(thing->character);  // a boss
}

bool GoToMap(const std::string& map) {
  if (map.empty()) {
    Toast("NOT_FOUND_MAP");
    return false;
  }
  QuestControl::CheckAndSetTargetMap(map);
  return true;
}

bool GoToCraft(const std::string& thing) {  // by way of what it takes and grows here
  const auto recipe = RecipeAssetData::GetDataWithoutError(thing);
  for (size_t i = 0; recipe && i < recipe->goods.size(); ++i) {
    const std::string& material = recipe->goods[i].front();
    // Only the first entry of each ingredient counts, and goods and count are read side by side,
    // so they must be equally long. With 5 needed, 5 in the bag skips the ingredient, while 4
    // starts a search nearby. If that finds nothing the next ingredient gets its turn, and the
    // craft screen opens only when none is left.
    if (ItemInfoControl::GetItemCountWithLong(material) >= recipe->count[i].front()) continue;
    const auto spot = NearestWith(material);
    if (!spot) continue;
    NavControl::GoTo(*spot);
    return true;
  }
  OpenByName(recipe ? "CraftUI.ShowRecipe(" + thing + ")" : "CraftUI.SetUI(ITEM)");
  return true;
}

bool HandIn(const QuestAssetData& row, const std::string& item) {  // or go where it is found
  // Matched by key, because the caller passes the sheet row and the target stands in the quest.
  // The false after the popup tells QuestUI to keep its panel; setting off for a spot hides it.
  for (auto& quest : AllQuests())
    if (quest->key == row.key && ItemInfoControl::GetItemCountWithLong(item) >= quest->target) {
      QuestControl::ShowQuestPopup(quest);
      return false;
    }
  if (const auto spot = NearestWith(item)) {
    NavControl::GoTo(*spot);
    return true;
  }
  return QuestControl::MoveToItemSource(item);
}

void ShowWorldMap() { SubSceneControl::ShowScene(SCENE_MODE::MAP); }
void ShowRegions() {
  ShowWorldMap();
  OpenByName("MapUI.Create()");
}

// The world map marks groups that one may travel to, and a closed one stands for the way through its gate.
bool IsMarked(const MapAssetData& map) {
  const auto* group = MapControl::MapGroupDic.Find(map.group);
  // One map of the group that can be travelled to is enough to mark them all.
  return group && std::ranges::any_of(group->Keys(), &PlaceControl::IsDirectMoveable);
}
Ptr<MapAssetData> MapBehind(const std::string& gate) {  // none: it is no gate
  for (auto [key, map] : MapAssetData::dataDic)
    if (map->limit == gate) return map;
  return nullptr;
}
void OpenScreenTo(PLACE_TYPE type) {  // all other maps are entered from screens of their own
  using enum PLACE_TYPE;
  if (type == PUBLIC || type == LOCK || type == INSTANT) return ShowRegions();
  // The guild places are tested as a range, so this leans on the order of PLACE_TYPE: a type put
  // between GUILD and GUILD_WAR would open the guild screen as well.
  OpenByName(type >= GUILD && type <= GUILD_WAR ? "GuildUI.SetUI(GUILD_MAIN)" : "DungeonUI.SetUI(LEVEL)");
}

}

std::string QuestControl::foesLand;

bool QuestControl::AsksFor(const std::string& storyMap) {
  if (!questSetData) return false;
  return std::ranges::any_of(questSetData->mainList, [&](auto& quest) {
    // A quest whose value has reached its target no longer asks for its map, whether it has been
    // paid or not.
    const auto row = quest->value < quest->target ? quest->GetQuestAssetData() : nullptr;
    return row && row->mission == "STORY" && FirstCondition(*row).condition.value == storyMap;
  });
}

// Judges by the kind of mission and the MAP condition alone, not by what is near. It has to keep
// step with MoveToQuest: a mission listed here without a branch there ends at the world map, and
// one missing here gets no move button for a main quest.
bool QuestControl::IsMoveable(const QuestAssetData& row) {
  static constexpr std::string_view places[] = {"EXPLORATION_RUIN", "PUBLIC", "LEVEL",  "PLANT", "LOOT", "SHELTER",
                                                "COLLECT_ITEM",     "F_KILL", "UNLOCK", "VISIT", "GIFT", "CRAFT",
                                                QUEST_OFFER};
  return !Find(screens, row.mission).empty() || std::ranges::find(places, row.mission) != std::end(places) ||
         !MapOf(row).empty();
}

Lease<Character> QuestControl::FoeAskedFor() {
  const auto next = NextAskedFor();
  // If the next one is a thing and not a foe, there is no character to give, even if a later quest
  // wants a foe.
  return next ? next->character : Lease<Character>();
}
void QuestControl::OnTargetGone() { AimAtNext(); }
void QuestControl::OnPlaceType(const PLACE_TYPE&) {
  // Taken and cleared on each landing, before the test for a visit, so the request lasts for one
  // journey. If the foe's land is X and he lands in Y, it is forgotten, and reaching X afterwards
  // doesn't count as led.
  const bool isLed = IsHere(std::exchange(foesLand, {}));
  if (!PlaceControl::IsVisiting()) AimAtNext(isLed);  // a guest comes for somebody else
}

// Tries the nearest way first: a spot in this place, then a screen, then the missions with a way
// of their own. A MAP condition follows, so it can't divert a CRAFT or a PLANT. Only after that
// does the map come from the row of the loot or the foe.
bool QuestControl::MoveToQuest(const QuestAssetData& row) {
  if (const auto spot = NearestFor(row)) {
    NavControl::GoTo(*spot);
    return true;
  }
  if (auto screen = Find(screens, row.mission); !screen.empty()) {
    OpenByName(std::string(screen));
    return true;
  }
  const std::string wanted = FirstCondition(row).condition.value;
  if (row.mission == "CRAFT") return GoToCraft(wanted);
  if (row.mission == "COLLECT_ITEM") return MoveToItemSource(wanted);
  if (row.mission == QUEST_OFFER) return HandIn(row, wanted);
  if (row.mission == "PLANT") return NavControl::MoveTo(NAV_TARGET_TYPE::EVENT, "PRODUCTIVE_LAND");
  if (const std::string map = MapOf(row); !map.empty()) return GoToMap(map);
  if (row.mission == "LOOT" && !wanted.empty()) {
    const auto loot = LootAssetData::GetDataWithoutError(wanted);
    return GoToMap(loot ? loot->map : "");
  }
  if (IsHunt(row) && !wanted.empty()) {
    const auto monster = MonsterAssetData::GetDataWithoutError(wanted);
    // Kept before he leaves, so that OnPlaceType can tell whether he has landed where this foe
    // lives. A foe without a row leaves it empty, and GoToMap then shows its message and answers
    // false.
    foesLand = monster ? monster->map : "";
    return GoToMap(foesLand);
  }
  // What is left has no place of its own. A mission that IsMoveable doesn't know opens nothing,
  // the others get a map to choose from.
  if (!IsMoveable(row)) return false;
  if (row.mission == "VISIT" || row.mission == "GIFT")
    ShowRegions();
  else
    ShowWorldMap();  // any will do
  return true;
}

void QuestControl::CheckAndSetTargetMap(const std::string& mapKey) {
  if (IsHere(mapKey)) return Toast("ALREADY_IN_MAP");
  const auto map = MapAssetData::GetDataWithoutError(mapKey);
  if (!map) return Toast("NOT_FOUND_MAP");
  // A gate that isn't marked is replaced by the map that names it as its limit. If gate G limits
  // map M and only M is marked, M becomes the target.
  const auto shown = IsMarked(*map) ? map : MapBehind(mapKey);
  // Goes by the type of the map asked for, not of the one behind it, which may be null here.
  if (!shown || !IsMarked(*shown)) return OpenScreenTo(map->type);
  // Both are written before the world map is shown, so the target is in place when it opens.
  MapTarget::TargetMap = shown->key;
  MapTarget::TargetMapGroup = shown->group;
  ShowWorldMap();
}

void QuestControl::ShowSource(const std::string& mapKey, const std::string& itemKey) {
  // The search covers the present place only, so it makes sense just when the wanted map is this
  // one. In another map, or with no spot left here, the way to the map is shown instead.
  const auto spot = IsHere(mapKey) ? NearestWith(itemKey) : Lease<SpotObject>();
  if (!spot) return CheckAndSetTargetMap(mapKey);
  SubSceneControl::ShowBaseScene(true);
  NavControl::PointAt(spot);
}

bool QuestControl::MoveToItemSource(const std::string& itemKey) {
  // What has a recipe is made, not found, so no popup opens for it. The answer is false on every
  // path, also after the popup has opened, so callers can't read it as a failure.
  if (RecipeAssetData::GetDataWithoutError(itemKey)) return false;
  const auto item = ItemAssetData::GetData(itemKey);
  if (!item) return false;
  if (auto popup = MUIManager::ShowPopup<WherePopup>()) popup->SetData(*item);
  return false;
}

// Looks only at the present place and changes no map. LOOT goes to the nearest spot with the
// wanted key, MAP_BATTLE to the nearest foe of any kind, SPOT_STATE to the wanted spot. Other
// missions, a null quest or a missing row do nothing.
void QuestControl::ShowGuide(const Ptr<QuestData>& quest) {
  const auto row = quest ? quest->GetQuestAssetData() : nullptr;
  if (!row) return;
  const std::string wanted = FirstCondition(*row).condition.value;
  const Vec3 me = MyPlace();
  if (row->mission == "LOOT") NavControl::PointAt(SpotControl::GetNearestSpotObjectWithLootKey(me, wanted));
  if (row->mission == "MAP_BATTLE") NavControl::PointAt(SpotControl::GetNearestMonster(me));
  if (row->mission == "SPOT_STATE") NavControl::PointAt(SpotControl::GetSpotObjectInCurrentPlace(wanted));
}
