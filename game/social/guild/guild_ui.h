// The guild's screen: lists and founding for whoever has none, else the guild with its people and its dungeons.
#pragma once
#include "game/ui/scenes/page_host.h"

struct GuildUI : PageHost<GuildUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::GUILD;
  static std::span<const Page> Pages();
  static const Page& First();
  static void SetUI(const std::string& tab);
  static void RefreshOpen();  // the open one, after a change of guild or of its people
  void Refresh();             // turns between the pages of a guild and those of whoever has none
  FIELDS(GuildUI, PageHost)
  METHODS(GuildUI, SetUI)
};

struct GuildMasterUI : MUIItem {
  FIELDS(GuildMasterUI, MUIItem)
};
struct GuildDungeonUI : MUIItem {  // its template holds a cell for each dungeon
  void Created() override;
  FIELDS(GuildDungeonUI, MUIItem)
};
