/*
 * Keeps at most one damage board open, chosen by the kind of place the player is in. Follow
 * listens for places, and OnPlace closes the old board and opens one for a ranked boss or a guild
 * war. The board then listens to the damage ranking that fits and refills its rows with each
 * update, hiding while it is empty or the world is covered.
 */
#include "game/social/rank/rank_board_ui.h"

#include "game/data/sheets/place_type.h"
#include "game/social/guild/guild_control.h"
#include "game/social/rank/rank_rows.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/account/user_control.h"
#include "lib/ui/widgets/cells.h"

namespace {

// Made with new and never deleted, so no destructor runs for it at exit.
Lease<RankBoardUI>& Shown() {
  static auto& board = *new Lease<RankBoardUI>;
  return board;
}

}

void RankBoardUI::Follow() {
  PlaceControl::Type.AddStateChangeHandler(&RankBoardUI::OnPlace);
  // The place already entered needs a call of its own.
  OnPlace(PlaceControl::Type.Current());
}
void RankBoardUI::OnPlace(const PLACE_TYPE& type) {
  // The slot is emptied before closing, so a place without a board leaves none behind in it.
  if (auto last = std::exchange(Shown(), {})) last->Close();
  const bool isBoss = HasRankedBoss(type);
  if (!isBoss && type != PLACE_TYPE::GUILD_WAR) return;
  Shown() = MUIManager::AddAbsoluteUI<RankBoardUI>();
  if (Shown()) Shown()->SetData(isBoss ? RankType::BOSS : RankType::STATUE);
}

void RankBoardUI::SetData(RankType type) {
  rankType = type;
  rankData.clear();
  auto& news = type == RankType::BOSS ? BattleControl::BossDamageRankUpdate : BattleControl::StatueDamageRankUpdate;
  news.Add({Lease<RankBoardUI>(this), &RankBoardUI::RankDataChangeHandler});
  SubSceneControl::state.AddStateChangeHandler({Lease<RankBoardUI>(this), &RankBoardUI::OnMode});
  Refresh();
}
void RankBoardUI::RankDataChangeHandler(const BattleControl::DamageRank& damage) {
  rankData = damage;
  Refresh();
}
void RankBoardUI::Refresh() {
  FillList<RankBoardItemUI>(itemContainer, MostFirst(rankData), [this](RankBoardItemUI& row, auto& theirs) {
    row.SetData(rankType, theirs.first, theirs.second);
  });
  // New data can make the list empty or fill it, so visibility is decided again.
  OnMode(SubSceneControl::state.Current());
}
void RankBoardUI::OnMode(const SCENE_MODE&) {  // the fight goes on behind a page
  object->SetActive(!rankData.empty() && !SubSceneControl::IsWorldCovered());
}

void RankBoardItemUI::SetData(RankType type, const std::string& key, int value) {
  _key = key;
  tf_score->text = NumberText(value);
  tf_name->text.clear();
  // Names may come late, when the row already shows somebody else; the key tells whether the
  // answer still belongs here.
  const auto show = [use = Lease<RankBoardItemUI>(this), key](const std::string& name) {
    if (use && use->_key == key) use->tf_name->text = name;
  };
  if (type == RankType::BOSS)
    UserControl::GetUserInfoData(key, [show](UserInfoData& player) { show(player.name); });
  else
    GuildControl::GetNameWithCache(key, show);
}
