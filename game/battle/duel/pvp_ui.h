// The duels that I have fought.
#pragma once
#include "engine/ui/draw.h"
#include "game/ui/scenes/page_host.h"

struct BattleData {  // one duel, as the server keeps it
  std::string r;     // "w": I have won
  std::string id;    // against whom: a player, or a monster by its key
  int64_t t = 0;     // when, in ms
  FIELDS(BattleData, r, id, t)
};

struct PvpUI : PageHost<PvpUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::PVP_UI;
  static std::span<const Page> Pages();
  FIELDS(PvpUI, PageHost)
  METHODS(PvpUI, SetUI)
};

struct PvpLogCell : MUIItem {
  Ref<M::Text> tf_time, tf_result, tf_name, tf_guild;
  Ref<Object> wonGO;
  void SetData(const BattleData&), CancelOngoingTasks(), OnClick();
  void OnRecycle() override;
  FIELDS(PvpLogCell, MUIItem, tf_time, tf_result, tf_name, tf_guild, wonGO)
  METHODS(PvpLogCell, OnClick)

 private:
  Task<> ShowOpponent(Cancel, std::string id);
  Cancel asking;
  std::string opponent;  // none: a monster, or gone
};

struct PvpLogUI : MUIItem {
  static constexpr const char* LOG_PATH = "log/";
  Ref<Object> container, emptyGO;
  List<BattleData> battleDatas;
  void SetData(), Refresh();
  void OnRecycle() override;
  FIELDS(PvpLogUI, MUIItem, container, emptyGO)

 private:
  static Task<> Read(Lease<PvpLogUI>);
};
