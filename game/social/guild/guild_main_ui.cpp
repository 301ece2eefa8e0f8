/*
 * Fills the home screen of my guild and passes its buttons on to GuildControl. SetData registers
 * for changes to GuildControl::MyGuildData and calls Refresh, which writes the texts and leaves
 * the figures, the master and the list at the side to methods of their own. Changes return as
 * refresh events or as a reply to Changed, and both end in Refresh. Data on members, masters and
 * other guilds may arrive late, so those callbacks hold a Lease and test it, and some also compare
 * what they asked for with what is shown now. The cells for levels and rivals and the donation
 * popup fill themselves from the key or level they are given.
 */
#include "game/social/guild/guild_main_ui.h"

#include "game/character/actors/character_ui.h"
#include "game/data/config/general.h"
#include "game/data/config/names.h"
#include "game/data/config/people.h"
#include "game/data/data_control.h"
#include "game/data/effects/effect_value.h"
#include "game/data/records/mino_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/items/info/ability_text.h"
#include "game/social/guild/guild_control.h"
#include "game/social/guild/guild_make_ui.h"
#include "game/social/guild/guild_spin_ui.h"
#include "game/ui/popups/confirm_popups.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/transform.h"
#include "lib/net/answer.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"

using SUB_TAB = GuildMainUI::SUB_TAB;

void GuildMainUI::SetData() {
  // Without a guild there is nothing to register for, and Refresh returns early as well.
  if (GuildControl::MyGuildData) RegistRefreshableData(GuildControl::MyGuildData);
  GuildControl::CheckAttend();
  if_guild->Set("");
  // ShowFigures stops when the members in front are unchanged; forgetting them makes it load the
  // figures afresh on opening.
  _inFront.clear();
  Refresh();
}
void GuildMainUI::RefreshableDataHandler(RefreshableData<>&, const Events& events) {
  for (auto& event : events)  // who has just joined is here, too
    if (event.type == REFRESH_TYPE::ADD && event.field == "member" && event.key == UserControl::userID())
      GuildControl::CheckAttend();
  Refresh();
}
void GuildMainUI::ShowFigures() {  // I in front, beside me who leads and gives most
  std::multimap<std::tuple<bool, int, int>, std::string, std::greater<>> members;
  if (const auto& guild = GuildControl::MyGuildData)
    for (auto& [id, member] : guild->member)
      members.emplace(std::tuple(id == UserControl::userID(), member.rank, member.tp), id);
  List<std::string> inFront;
  for (auto& [merit, id] : members)
    if (inFront.size() < figures.size()) inFront.push_back(id);
  // Stores the new order and compares the old one with it in one step. If they are equal the
  // figures stay, so a refresh for some other reason doesn't load them again.
  if (std::exchange(_inFront, inFront) == inFront) return;
  for (size_t i = 0; i < figures.size(); ++i) {
    // Emptied first: a place without a member stays blank, and a new member doesn't wear the
    // former one's look while the data is loading.
    figures[i]->SetData(CharacterUI::PLAYER, "");
    if (i < _inFront.size()) ShowFigure(i);
  }
}
void GuildMainUI::ShowFigure(size_t place) {
  const std::string& id = _inFront[place];
  // Place and id are copied, since _inFront may be replaced before the data arrives.
  const Callback<MinoData&> show = [use = Lease<GuildMainUI>(this), place, id](MinoData& mino) {
    // Drops an answer that is out of date: if "a" was asked for place 1 and "b" stands there now,
    // the look of "a" must not appear. The size is tested first, as the list may have become
    // shorter.
    if (!use || place >= use->_inFront.size() || use->_inFront[place] != id) return;
    use->figures[place]->SetData(CharacterUI::PLAYER, mino.preset->AvatarLookKey());
    use->figures[place]->SetLook(mino);
  };
  // My own data is at hand, so it is shown at once and without a request.
  if (id == UserControl::userID()) return show(*DataControl::MyMinoData);
  DataControl::GetMinoData(id, DataControl::RTDB)->GetDataOrWait(show);
}

// ---------------------------------------------------------------- what it shows

void GuildMainUI::Refresh() {
  // A copy of the pointer, which keeps this record alive to the end of the method even if
  // MyGuildData is replaced meanwhile.
  const Ptr<GuildData> guild = GuildControl::MyGuildData;
  if (!guild) return;
  ShowFigures();
  // Capped so that gauge and text stop at full: a value of 1.3 becomes 1 and reads "100%".
  const float share = std::min(GuildControl::GetExpValue(), 1.0f);
  tf_name->text = guild->name;
  tf_message->text = guild->msg;
  tf_notice->text = guild->noti.empty() ? MLocaleManager::Get("GUILD_NO_NOTICE") : guild->noti;
  tf_level->text = NumberText(GuildControl::GetLevel());
  GuildControl::SetFlagUI(flagContainer, guild->flag);
  expGauge->amount = share;
  tf_exp->text = NumberText(share * 100, "F0") + "%";
  tf_rank->text = NumberText(guild->rank) + MLocaleManager::Get("RANK");
  tf_member->text = NumberText(guild->member.size()) + "/" + NumberText(GuildControl::GetMaxMemberCount(*guild));
  tf_power->text = NumberText(guild->power, "N0");
  tf_auto->text = MLocaleManager::Get(guild->auto_ ? "GUILD_JOIN_AUTO" : "GUILD_JOIN_APPROVAL");
  ShowMaster();
  FillList();
}

void GuildMainUI::ShowMaster() {
  // Until the master's data arrives, re-election counts as not allowed; a former master's result
  // must not linger.
  _isReelection = false;
  tf_master->text = "";
  reelectionBG->color = disableBGColor;
  // A copy, to compare on arrival: if the guild has another leader by then, the answer is about
  // the wrong person and is dropped.
  const std::string leader = GuildControl::MyGuildData->leader;
  UserControl::GetUserInfoData(leader, [use = Lease<GuildMainUI>(this), leader](UserInfoData& master) {
    const auto& guild = GuildControl::MyGuildData;
    if (!use || !guild || guild->leader != leader) return;
    use->tf_master->text = master.name;
    // Strictly longer than the limit: with a limit of 100, a master last seen 100 ago stays, and
    // one last seen 101 ago may be voted out.
    use->_isReelection = TimeControl::ServerUTCTime() - master.last > ConfigManager::GUILD_REELECTION_TIME;
    use->reelectionBG->color = use->_isReelection ? use->enableBGColor : use->disableBGColor;
  });
}

void GuildMainUI::OnClickTab(const std::string& subTab) {
  const auto tab = ValueNamed<SUB_TAB>(subTab);
  // A name that isn't in SUB_TAB leaves the current tab as it is.
  if (tab) {
    _subTab = *tab;
    FillList();
  }
}
void GuildMainUI::FillList() {
  const auto& guild = GuildControl::MyGuildData;
  const bool isOfGuilds = _subTab == SUB_TAB::ENEMY || _subTab == SUB_TAB::ALLIENCE;
  for (auto& [tab, mark] : tabMarks) mark->SetActive(tab == _subTab);
  List<std::string> enemies;
  // The guild is tested here because a click on a tab comes straight to this method, without the
  // test in Refresh.
  if (_subTab == SUB_TAB::ENEMY && guild) enemies = guild->enemy;
  std::erase(enemies, "");                         // a deleted one
  searchGO->SetActive(_subTab == SUB_TAB::ENEMY);  // whoever is found becomes a rival
  // After the erase, so that a list holding nothing but deleted entries counts as empty.
  emptyGO->SetActive(isOfGuilds && enemies.empty());
  // Called on the buff tabs as well, with an empty list. It must come before the loop below, which
  // adds its cells to the same container.
  M::FillList<GuildListSlotCell>(rightContainer, enemies);
  // The number of buff cells: none on the tabs about guilds, one for each entry of the level list,
  // or one for each step of the story. Counting starts at 1, so the cell's number is the level
  // itself.
  const int levels = isOfGuilds                 ? 0
                     : _subTab == SUB_TAB::BUFF ? static_cast<int>(GuildControl::EXP_LIST().size())
                                                : GuildControl::GetStoryMax();
  for (int level = 1; level <= levels; ++level)
    if (auto cell = MUIManager::Spawn<GuildBuffCell>(rightContainer)) cell->SetData(_subTab, level);
}

// ---------------------------------------------------------------- its buttons

void GuildMainUI::Changed(JSONResponse& answer) {
  // A failed change leaves the screen as it was, still showing the stored values.
  if (answer.IsSuccess()) Refresh();
}

void GuildMainUI::OnClickFlag() {
  if (!GuildControl::MaySet()) return;
  // Made now and copied into the popup's callback; it holds a Lease because this screen may be
  // gone by the time a flag is chosen.
  const GuildControl::Reply changed{Lease<GuildMainUI>(this), &GuildMainUI::Changed};
  if (auto popup = MUIManager::ShowPopup<GuildMarkPopup>())
    popup->SetData([changed](const std::string& flag) { GuildControl::ChangeFlag(flag, changed); },
                   GuildControl::MyGuildData->flag);
}
void GuildMainUI::OnClickAuto() {
  if (GuildControl::MaySet())
    GuildControl::ChangeAuto(!GuildControl::MyGuildData->auto_, {Lease<GuildMainUI>(this), &GuildMainUI::Changed});
}
void GuildMainUI::OnClickMessage() {
  if (!GuildControl::MaySet()) return;
  const GuildControl::Reply changed{Lease<GuildMainUI>(this), &GuildMainUI::Changed};
  ConfirmTextPopup::Create(GuildControl::MyGuildData->msg, 5, ConfigManager::Number("GUILD_NOTI_MAX"),
                           [changed](const std::string& text) { GuildControl::ChangeMessage(text, changed); }, {});
}
void GuildMainUI::OnClickNotice() {
  if (!GuildControl::MaySet()) return;
  const GuildControl::Reply changed{Lease<GuildMainUI>(this), &GuildMainUI::Changed};
  ConfirmTextPopup::Create(GuildControl::MyGuildData->noti, 3, ConfigManager::Number("GUILD_NOTI_MAX"),
                           [changed](const std::string& text) { GuildControl::ChangeNotice(text, changed); }, {});
}
void GuildMainUI::OnClickDonate() {
  if (auto popup = MUIManager::ShowPopup<GuildDonationPopup>()) popup->SetData();
}
void GuildMainUI::OnClickWheel() {
  if (auto popup = MUIManager::ShowPopup<GuildSpinUI>()) popup->SetData();
}
void GuildMainUI::OnClickReelection() {
  // Also false while ShowMaster waits for the master's data, so an early click gets this message,
  // too.
  if (!_isReelection) return Toast("NOT_YET_REELECTION");
  GuildControl::Reelection([use = Lease<GuildMainUI>(this)](JSONResponse& answer) {
    if (!answer.IsSuccess()) return;
    // Shown even if the screen has been closed meanwhile; the refresh after it needs the screen.
    Toast("SUCCESS_REELECTION");
    if (use) use->Refresh();
  });
}
void GuildMainUI::OnClickSearch() {
  const std::string name(Trim(if_guild->Get()));
  if (!GuildControl::MaySet()) return;
  if (name.empty()) return Toast("ENTER_THE_TEXT");
  // My own guild can't become its own rival. This is settled before any request is sent.
  if (name == GuildControl::MyGuildData->name) return Toast("CANNOT_BE_REGISTERED");
  // If several guilds answer to the name, the first key in the result is taken. The callback
  // captures nothing of the screen, so it also works after that is closed.
  GuildControl::GetGuildDataWithName(name, [](const GuildControl::Guilds& found) {
    if (found.empty())
      Toast("NOT_FOUND_GUILD");
    else
      GuildControl::AddEnemy(found.begin()->first);
  });
}

// ---------------------------------------------------------------- what a level gives

namespace {

// Ties the name of a gain to a function that reads its column, so GainsAt can go through a table
// instead of naming fields.
struct Gain {
  const char* what;
  float (*of)(const MinoAssetData&);
};
// The lambda captures nothing and so converts to a plain function pointer, which lets the tables
// be constexpr. The cast gives all columns one return type.
#define GAIN(field) [](const MinoAssetData& row) { return static_cast<float>(row.field); }
// TextOf recognises this by its address, not its letters, so the table must use this constant and
// not a second "MEMBER" literal.
constexpr const char* MEMBER = "MEMBER";
// The order of the entries is the order in which the gains are read in a cell.
constexpr Gain byLevel[] = {{MEMBER, GAIN(g_member)}, {"MAX_HP", GAIN(g_maxHP)},      {"ATTACK", GAIN(g_attack)},
                            {"ARMOR", GAIN(g_armor)}, {"ACCURACY", GAIN(g_accuracy)}, {"EXP", GAIN(g_expA)},
                            {"P_MP", GAIN(g_mpP)}};
constexpr Gain byStory[] = {{"MAX_HP", GAIN(gs_maxHP)},
                            {"ATTACK", GAIN(gs_attack)},
                            {"ARMOR", GAIN(gs_armor)},
                            {"CRIT_RES", GAIN(gs_critRes)},
                            {"EXP", GAIN(gs_expA)}};
#undef GAIN

std::string TextOf(const char* what, float more) {
  // Places for members have a text of their own; the other names are looked up as abilities.
  if (what == MEMBER) return MLocaleManager::Get(MEMBER) + " +" + NumberText(more);
  const AbilityLine line = AbilityText::GetAbility(what, EFFECT_METHOD::ADD, more);
  return line.description + " +" + line.value;
}
// Tells what one level adds, not the total: if a column holds 10 at level 3 and 15 at level 4, the
// text for level 4 says 5.
std::string GainsAt(std::span<const Gain> gains, int level) {
  const auto row = [](int at) {
    // A missing row is replaced by a fresh record, so both sides can be read without a null test.
    // Level 1 asks for row 0, which may be such a case.
    const auto found = MinoAssetData::GetDataWithoutError(std::to_string(at));
    return found ? found : Make<MinoAssetData>();
  };
  const auto before = row(level - 1), now = row(level);
  std::string all;
  // Columns that stay equal or fall are left out, and the comma is put only between gains that are
  // shown; a level that adds nothing gives an empty string.
  for (auto& gain : gains)
    if (const float more = gain.of(*now) - gain.of(*before); more > 0)
      all += (all.empty() ? "" : ", ") + TextOf(gain.what, more);
  return all;
}

}

void GuildBuffCell::SetData(SUB_TAB type, int level) {
  const bool isStory = type == SUB_TAB::STORY_BUFF;
  tf_level->text = MLocaleManager::Get(isStory ? "GUILD_STAGE" : "GUILD_LEVEL") + " " + NumberText(level);
  tf_buff->text = isStory ? GainsAt(byStory, level) : GainsAt(byLevel, level);
  // Levels up to and including the current one are ours: at level 3, cells 1 to 3 are bright and
  // marked as done, and cell 4 is half transparent.
  const bool isOurs = level <= (isStory ? GuildControl::GetStory() : GuildControl::GetLevel());
  cg->alpha = isOurs ? 1 : 0.5f;
  doneGO->SetActive(isOurs);
}

// ---------------------------------------------------------------- a marked guild

void GuildListSlotCell::SetData(const std::string& guildKey) {
  // Kept before the guild arrives, so OnClickRemove also works for a guild that can't be found.
  _guildKey = guildKey;
  // A reused cell would otherwise show its former guild while waiting, or for good if the answer
  // is null.
  for (auto& text : {tf_name, tf_level, tf_master}) text->text = "";
  MUtilTransform::RecycleAllChildTransform(guildContainer);
  GuildControl::GetGuildData(guildKey, {Lease<GuildListSlotCell>(this), &GuildListSlotCell::ShowGuild});
}
void GuildListSlotCell::ShowGuild(const Ptr<GuildData>& guild) {
  if (!guild) return;
  GuildControl::SetFlagUI(guildContainer, guild->flag);
  tf_name->text = guild->name;
  tf_level->text = NumberText(GuildControl::GetLevel(guild->exp));
  UserControl::GetUserInfoData(guild->leader, [use = Lease<GuildListSlotCell>(this)](UserInfoData& master) {
    if (use) use->tf_master->text = master.name;
  });
}
void GuildListSlotCell::OnClickRemove() { GuildControl::RemoveEnemy(_guildKey); }

// ---------------------------------------------------------------- donations

void GuildDonationPopup::SetData() {
  // Holds references to the popup's own members, so one loop can fill all three columns in place.
  struct Tier {
    const char* key;
    Ref<Text>&point, &coin, &cost;
    Ref<Image>& icon;
  };
  for (auto& tier :
       {Tier{"D1", tf_D1Point, tf_D1Coin, tf_D1Cost, icon_D1}, Tier{"D2", tf_D2Point, tf_D2Coin, tf_D2Cost, icon_D2},
        Tier{"D3", tf_D3Point, tf_D3Coin, tf_D3Cost, icon_D3}}) {
    const DonateData* row = ConfigManager::DONATE.Find(tier.key);
    // A tier missing from the configuration leaves its column untouched, and the others are still
    // filled.
    if (!row) continue;
    tier.point->text = NumberText(row->point);
    tier.coin->text = NumberText(row->coin);
    tier.cost->text = NumberText(row->val);
    // The cost column names what is paid with and so picks the icon, while val is the amount.
    tier.icon->sprite = ConfigManager::ICON + row->cost;
  }
  ShowTitle();
}
void GuildDonationPopup::ShowTitle() {
  const auto* mine = GuildControl::GetMyMemberData();
  // Without a member record of mine the count reads 0.
  tf_title->text = Format(MLocaleManager::Get("GUILD_DONATE_TITLE"), mine ? mine->dc : 0, ConfigManager::DONATE_MAX);
}

void GuildDonationPopup::OnClickDonate(const std::string& donateKey) {
  const auto* mine = GuildControl::GetMyMemberData();
  const DonateData* row = ConfigManager::DONATE.Find(donateKey);
  if (!mine || !row) return;
  // Copied, because the reply comes later and the member record may have been replaced by then.
  const int given = mine->dc, coin = row->coin;
  // Checked before the request, so nothing is sent once the limit is reached.
  if (given >= ConfigManager::DONATE_MAX) return Toast("DONATE_MAX");
  GuildControl::Donate(donateKey, [use = Lease<GuildDonationPopup>(this), given, coin](JSONResponse& answer) {
    auto* now = answer.IsSuccess() && GuildControl::MyGuildData
                    ? GuildControl::MyGuildData->member.Find(UserControl::userID())
                    : nullptr;
    if (!now) return;
    // Set from the count before the request and not raised by one: with 2 given, this writes 3
    // even if the database has already made it 3, where adding would give 4.
    now->dc = given + 1;  // the database tells it later
    DisappearAlertUI::Create(Format(MLocaleManager::Get("GET_GUILD_COIN"), coin));
    // Follows the new count, so the reminder goes away with the last donation allowed.
    if (now->dc >= ConfigManager::DONATE_MAX) AlarmControl::RemoveAlarm(GuildControl::DONATE_ALARM, true);
    // Count, message and alarm are dealt with even if the popup has been closed; its title needs
    // it open.
    if (use) use->ShowTitle();
  });
}
