/*
 * Lists guilds from the strongest down, as a ranking or as guilds to join. GuildListUI::SetData
 * empties the list and asks for the powerful guilds; that answer and a search by name both end in
 * Found, which keeps the result for Draw. Later changes to my own record or the language draw
 * again from the kept result, with no new request. Two members guard the waiting: _isSearching
 * holds back a search while another request runs, and _drawing tells late answers from current
 * ones. A join cell stores its state when it is filled, and a click acts on that state.
 */
#include "game/social/guild/guild_list_ui.h"

#include "game/data/config/general.h"
#include "game/data/data_control.h"
#include "game/data/names.h"
#include "game/data/records/load_data.h"
#include "game/data/records/social_data.h"
#include "game/social/guild/guild_info_ui.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/core/util/transform.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace {

const std::string& AskedGuild() { return DataControl::MyLoadData->guild->request; }

}

// ---------------------------------------------------------------- rows

void GuildRow::OnClickInfo() {
  if (auto popup = MUIManager::ShowPopup<GuildInfoPopup>()) popup->SetData(_guildKey);
}
void GuildRow::ShowGuild(const std::string& guildKey, const GuildData& guild) {
  _guildKey = guildKey;
  GuildControl::SetFlagUI(guildContainer, guild.flag);
  tf_name->text = guild.name;
  tf_level->text = NumberText(GuildControl::GetLevel(guild.exp));
  tf_notes->text = MUtilString::OneLine(guild.msg);
  tf_power->text = NumberText(guild.power, "N0");
  tf_memberCount->text = NumberText(guild.member.size());
  // Blanked first, because the name comes through a callback and a reused row would show the
  // previous guild's master until then.
  tf_master->text = "";
  UserControl::GetUserInfoData(guild.leader, [use = Lease<GuildRow>(this)](UserInfoData& master) {
    if (use) use->tf_master->text = master.name;
  });
}

void GuildRankCell::SetData(const std::string& guildKey, const GuildData& guild, int rank) {
  tf_rank->text = NumberText(rank);
  mineGO->SetActive(guildKey == GuildControl::MyGuildID());
  ShowGuild(guildKey, guild);
}

void GuildListCell::SetData(const std::string& guildKey, const GuildData& guild) {
  const std::string& asked = AskedGuild();
  const char* state = asked == guildKey ? "WAIT" : !asked.empty() ? "FULL" : guild.auto_ ? "TRUE" : "FALSE";
  _state = GUILD_JOIN_STATE_ + std::string(state);
  tf_condition->text = MLocaleManager::Get(_state);
  bt_join->SetIsDisable(!asked.empty() && asked != guildKey);
  ShowGuild(guildKey, guild);
}
void GuildListCell::OnClickJoin() {
  // Cuts the prefix off again: "GUILD_JOIN_STATE_WAIT" leaves "WAIT". SetData must have run
  // before, as substr throws on a string shorter than the prefix.
  const std::string_view state = std::string_view(_state).substr(std::string_view(GUILD_JOIN_STATE_).size());
  if (state == "TRUE") return GuildControl::Request(_guildKey);
  // The key is copied into the callback, because the row may be recycled or refilled while the
  // message is being written.
  if (state == "FALSE")
    return GuildJoinMessage::Create([key = _guildKey](const std::string& text) { GuildControl::Request(key, text); });
  // FULL matches none of these tests, so such a click does nothing.
  if (state == "WAIT")
    MUIManager::ShowConfirm(MLocaleManager::Get("GUILD_JOIN_CANCEL"), [] { GuildControl::Cancel(); }, {});
}

void GuildJoinMessage::Create(Callback<const std::string&> onClickOK) {
  if (auto popup = MUIManager::ShowPopup<GuildJoinMessage>()) popup->SetData(std::move(onClickOK));
}
void GuildJoinMessage::SetData(Callback<const std::string&> onClickOK) {
  _onClickOK = std::move(onClickOK);
  if_message->Set("");
}
void GuildJoinMessage::OnClickOK() {
  const std::string text = MUtilString::ParseToName(if_message->Get(), ConfigManager::Number("GUILD_NOTI_MAX"), true);
  // Returns before the callback is taken out, so the popup stays open and the text can be
  // corrected.
  if (BanControl::IsBanWord(text)) return Toast("CAN_NOT_USE_BAN_WORD");
  // Taken out before Close, so that the callback doesn't depend on what closing does to the
  // popup's members.
  const auto answer = std::exchange(_onClickOK, {});
  Close();
  answer(text);
}

// ---------------------------------------------------------------- the list

void GuildListUI::Created() {
  MUIItem::Created();
  if_search->onSubmit.Add([this](const std::string&) { OnReturnSearch(); });
}

// Any name but "GUILD_RANK" opens the list for joining.
void GuildListUI::SetData(const std::string& tab) { SetData(tab == "GUILD_RANK" ? TYPE::RANK : TYPE::JOIN); }
void GuildListUI::SetData(TYPE type) {
  _type = type;
  _searchingDic.clear();
  // Makes an answer still on its way to AddAsked out of date, so it can't put a row into the
  // emptied list.
  ++_drawing;
  MUtilTransform::RecycleAllChildTransform(guildContainer);
  rankLabelGO->SetActive(type == TYPE::RANK);
  joinLabelGO->SetActive(type == TYPE::JOIN);
  emptyGO->SetActive(false);
  if_search->Set("");
  RegistRefreshableData(DataControl::MyLoadData->guild);
  // Raised before the request: if the answer came at once, raising it afterwards would undo Found
  // and block searches.
  _isSearching = true;
  const Lease<GuildListUI> use(this);
  // The second callback is for failure. It lowers the flag, or no search could start afterwards.
  GuildControl::GetPowerGuildDataOnce({use, &GuildListUI::Found}, [use](const std::string&) {
    if (use) use->_isSearching = false;
  });
}
void GuildListUI::OnReturnSearch() {
  const std::string name(Trim(MUtilString::ParseToName(if_search->Get(), ConfigManager::Number("GUILD_NAME_MAX"))));
  // The first fetch from SetData counts as a search, too, so a name entered before it ends is
  // dropped without a message.
  if (_isSearching) return;
  if (name.empty()) return Toast("ENTER_THE_TEXT");
  _isSearching = true;
  const Lease<GuildListUI> use(this);
  GuildControl::FindGuildDataOnce(name, {use, &GuildListUI::Found}, [use](const std::string&) {
    if (use) use->_isSearching = false;
  });
}
void GuildListUI::Found(const GuildControl::Guilds& guilds) {
  // Lowered before Draw, which shows the empty notice only when no search is running.
  _isSearching = false;
  _searchingDic = guilds;
  Draw();
}

void GuildListUI::Draw() {
  ++_drawing;
  MUtilTransform::RecycleAllChildTransform(guildContainer);
  // A multimap, since guilds may be equally strong: powers 300, 500 and 300 are listed as 500,
  // 300, 300 and get ranks 1, 2 and 3. Null guilds are left out.
  std::multimap<int, std::pair<std::string, Ptr<GuildData>>, std::greater<>> byPower;
  for (auto& [key, guild] : _searchingDic)
    if (guild) byPower.emplace(guild->power, std::pair(key, guild));
  // With nothing asked there is no guild to add, so this starts as true and AddAsked isn't called.
  bool hasAsked = AskedGuild().empty();
  for (int rank = 1; auto& [power, found] : byPower) {
    const auto& [key, guild] = found;
    if (_type == TYPE::RANK) {
      if (auto cell = MUIManager::Spawn<GuildRankCell>(guildContainer)) cell->SetData(key, *guild, rank++);
      continue;
    }
    const auto cell = AddJoinCell(key, *guild);
    if (cell && key == AskedGuild()) {
      // Moves my pending request to the top, whatever its strength.
      cell->object->SetIndex(0);
      hasAsked = true;
    }
  }
  emptyGO->SetActive(byPower.empty() && !_isSearching);
  if (!hasAsked) AddAsked();
}
Lease<GuildListCell> GuildListUI::AddJoinCell(const std::string& key, const GuildData& guild) {
  auto cell = MUIManager::Spawn<GuildListCell>(guildContainer);
  if (cell) cell->SetData(key, guild);
  return cell;
}
void GuildListUI::AddAsked() {  // the guild that I have asked isn't among those found
  // Key and drawing number are copied now and compared on arrival: an answer asked for in drawing
  // 4 is dropped if the list is at 5, where it could add the guild twice.
  GuildControl::GetGuildData(AskedGuild(), [use = Lease<GuildListUI>(this), drawing = _drawing,
                                            key = AskedGuild()](const Ptr<GuildData>& guild) {
    if (!guild || !use || use->_drawing != drawing) return;
    if (auto cell = use->AddJoinCell(key, *guild)) cell->object->SetIndex(0);
  });
}
