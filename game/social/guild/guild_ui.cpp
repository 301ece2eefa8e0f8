/*
 * Decides which pages a player sees by whether they have a guild, where an empty guild ID means
 * none. All pages stand in one table, and the mode given to Show separates those for everybody
 * from a guild's own. When the player joins or loses a guild, Refresh closes the pages that no
 * longer fit. The dungeon page hands its cells over to have maps found for them.
 */
#include "game/social/guild/guild_ui.h"

#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/progress/dungeon/dungeon_guild_cell.h"
#include "game/social/guild/guild_control.h"
#include "game/social/guild/guild_list_ui.h"
#include "game/social/guild/guild_main_ui.h"
#include "game/social/guild/guild_make_ui.h"
#include "game/social/guild/guild_people_ui.h"
#include "game/world/maps/map_control.h"

namespace {

constexpr std::string_view join = "GUILD_JOIN", make = "GUILD_MAKE", mainView = "GUILD_MAIN";

bool IsForAll(std::string_view tab) { return tab == join || tab == make; }  // the others are a guild's own

}

std::span<const GuildUI::Page> GuildUI::Pages() {
  // The main view has to stay in front, since First() takes the front page for whoever has a
  // guild. The table is static because the returned span only points to it.
  static constexpr Page all[] = {{mainView, &Open<GuildMainUI>},
                                 {"GUILD_LIST", &Open<GuildUserListUI>},
                                 {"GUILD_REQUEST", &Open<GuildRequestListUI>},
                                 {"GUILD_RANK", &Open<GuildListUI>},
                                 {"GUILD_MASTER", &Open<GuildMasterUI>},
                                 {"GUILD_DUNGEON", &Open<GuildDungeonUI>},
                                 {join, &Open<GuildListUI>},
                                 {make, &Open<GuildMakeUI>}};
  return all;
}

const GuildUI::Page& GuildUI::First() {
  return GuildControl::MyGuildID().empty() ? *std::ranges::find(Pages(), join, &Page::tab) : Pages().front();
}

void GuildUI::SetUI(const std::string& tab) {
  // Only the main view is swapped for the join page; other tabs are opened as asked.
  const bool isLost = tab == mainView && GuildControl::MyGuildID().empty();
  const std::string shown(isLost ? join : std::string_view(tab));
  Show(IsForAll(shown) ? SCENE_MODE::GUILD_FIRST : MODE, shown);
}

void GuildUI::RefreshOpen() {
  if (const Lease<GuildUI> open = MainUI) open->Refresh();
}
void GuildUI::Refresh() {
  const bool hasGuild = !GuildControl::MyGuildID().empty();
  // Unequal means the open page still fits. With a guild now and GUILD_JOIN open both are true, so
  // the player has to be moved.
  if (IsForAll(tab) != hasGuild) return PageHost::Refresh();
  MUIManager::CloseAllPopup();  // they are of the pages that end here
  SubSceneControl::PopAllScene(true);
  // Whoever has lost their guild is left at what lies beneath instead.
  if (hasGuild) SetUI(std::string(mainView));
}

void GuildDungeonUI::Created() {
  MUIItem::Created();
  using enum PLACE_TYPE;
  // The order is the meaning of a cell's type: 0 for PVP, 1 for a boss, 2 for a story. A type
  // outside 0 to 2 has no entry.
  static constexpr bool (*fits[])(const MapAssetData&) = {&IsOneOf<GUILD_PVP>, &IsOneOf<GUILD_BOSS>,
                                                          &IsOneOf<GUILD_STORY>};  // by a cell's type
  List<MapControl::Card> cards;
  for (auto& cell : object->Below<DungeonGuildCell>()) cards.push_back({cell->key, cell->object, fits[cell->type]});
  // Called once, with the cards of all cells together.
  MapControl::FindMaps(cards);
}
