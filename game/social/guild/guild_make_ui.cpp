/*
 * Runs the founding form, the screen that asks for another guild name, and the popup in which a
 * flag is picked. Names and messages are cut back while they are typed and judged again when sent,
 * and what passes goes to GuildControl trimmed. The form hands the popup a callback and the popup
 * hands its cells one of its own, so the key of a touched flag travels from cell to popup to form.
 * A locked cell stays out of that path and offers a purchase or shows its condition instead.
 */
#include "game/social/guild/guild_make_ui.h"

#include "game/data/config/general.h"
#include "game/data/config/people.h"
#include "game/data/data_control.h"
#include "game/data/names.h"
#include "game/data/records/load_data.h"
#include "game/data/records/social_data.h"
#include "game/economy/shop/shop_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/time_control.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/core/util/text.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"

namespace {

// limit is the key of a setting, looked up again at each change. The listener keeps the bare
// pointer, so it has to outlive the field; the callers pass literals.
void KeepClean(const Ref<TextField>& field, const char* limit, bool mayHaveBlanks) {
  field->onChange.Add([field, limit, mayHaveBlanks](const std::string& text) {
    const std::string clean = MUtilString::ParseToName(text, ConfigManager::Number(limit), mayHaveBlanks);
    // Text that is already clean isn't set again, so a Set that reports a change can't go round in
    // circles over it.
    if (clean != text) field->Set(clean);
  });
}

bool IsGoodName(const std::string& name) {  // else it has said why not
  std::string invalid;
  if (BanControl::IsBanWord(name)) {
    Toast("CAN_NOT_USE_BAN_WORD");
    return false;
  }
  if (!ConfigManager::NAME_VALIDATOR.Validate(name, invalid)) {
    DisappearAlertUI::Create(MLocaleManager::Get("INVALID_WORD") + " [" + invalid + "]");
    return false;
  }
  // The first character equals the whole name only if nothing follows it: "A" is turned down, "AB"
  // passes.
  if (MUtilString::SubstringEx(name, 0, 1) == name) {
    Toast("INPUT_NICKNAME_MIN");
    return false;
  }
  return true;
}

}

// ---------------------------------------------------------------- founding

void GuildMakeUI::Created() {
  MUIItem::Created();
  KeepClean(if_name, "GUILD_NAME_MAX", false);
  KeepClean(if_message, "GUILD_NOTI_MAX", true);
}
// Only MODIFY starts from my guild's flag, name and message; without guild data it falls back to
// the default flag and empty fields, as CREATE does. The setters are used so that what is shown
// and what is sent later agree.
void GuildMakeUI::SetData(STATE newState) {
  state = newState;
  const auto& guild = state == MODIFY ? GuildControl::MyGuildData : nullptr;
  OnSelectFlag(guild ? guild->flag : DEFAULT_FLAG);
  if_name->Set(guild ? guild->name : "");
  if_message->Set(guild ? guild->msg : "");
  tf_costCash->text = NumberText(ConfigManager::Number("GUILD_CREATE_CASH"), "N0");
  tf_costGold->text = NumberText(ConfigManager::Number("GUILD_CREATE_GOLD"), "N0");
  SetAuto(true);
  SetCost("CASH");
}
void GuildMakeUI::SetAuto(bool isAuto) {
  _isAuto = isAuto;
  tf_auto->text = MLocaleManager::Get(isAuto ? "GUILD_JOIN_AUTO" : "GUILD_JOIN_APPROVAL");
}
void GuildMakeUI::OnClickAutoToggle() { SetAuto(!_isAuto); }
// Both buttons are set from the one string, so choosing either clears the other.
void GuildMakeUI::SetCost(const std::string& cost) {
  _cost = cost;
  bt_costCash->SetSelect(cost == "CASH");
  bf_costGold->SetSelect(cost == "GOLD");
}
void GuildMakeUI::OnClickFlag() {
  if (auto popup = MUIManager::ShowPopup<GuildMarkPopup>())
    popup->SetData({Lease<GuildMakeUI>(this), &GuildMakeUI::OnSelectFlag}, _flag);
}
void GuildMakeUI::OnSelectFlag(const std::string& flag) {
  _flag = flag;
  GuildControl::SetFlagUI(flagContainer, flag);
}

void GuildMakeUI::OnClickCreate() {
  const std::string name = if_name->Get(), message = if_message->Get();
  // The server's clock counts here, not the device's. Founding is possible from the very moment
  // next is reached.
  if (TimeControl::ServerUTCTime() < DataControl::MyLoadData->guild->next) return Toast("GUILD_TIME_LIMIT");
  // The message may be empty or short, so it is tested for banned words alone; the name has
  // stricter rules in IsGoodName.
  if (BanControl::IsBanWord(message)) return Toast("CAN_NOT_USE_BAN_WORD");
  if (IsGoodName(name))
    GuildControl::Create(std::string(Trim(name)), _flag, std::string(Trim(message)), _isAuto, _cost);
}

// ---------------------------------------------------------------- another name

SubSceneControl::Screens GuildNameUI::Open() {
  auto screen = MUIManager::AddAbsoluteUI<GuildNameUI>();
  if (!screen) return {};
  screen->SetData();
  return {screen};
}
void GuildNameUI::Created() {
  MUIItem::Created();
  KeepClean(if_guildname, "GUILD_NAME_MAX", false);
}
void GuildNameUI::SetData() {
  tf_title->text = MLocaleManager::Get("INPUT_GUILD_NAME");
  tf_placeholder->text = MLocaleManager::Get("INPUT_GUILD_NAME_HOLDER");
  tf_tip->text = MLocaleManager::Get("INPUT_GUILD_NAME_TIP");
  tf_ok->text = MLocaleManager::Get("OK");
  if_guildname->Set("");
  bt_cancel->SetActive(true);
}
void GuildNameUI::OnClickOK() {
  const std::string name = if_guildname->Get();
  // Tested before IsGoodName, so that an empty field gets a message of its own.
  if (name.empty()) return Toast("ENTER_THE_TEXT");
  if (!IsGoodName(name)) return;
  GuildControl::ChangeGuildName(std::string(Trim(name)), [](JSONResponse& answer) {
    // After a failure the screen stays, with the typed name still in it.
    if (answer.IsSuccess()) SubSceneControl::ShowBaseScene(true);
  });
}
void GuildNameUI::OnClickCancel() { SubSceneControl::Back(); }

// ---------------------------------------------------------------- flags

void GuildMarkPopup::SetData(Callback<const std::string&> onSelectFlag, const std::string& selectKey) {
  _onSelectFlag = std::move(onSelectFlag);
  _selectKey = selectKey;
  Refresh();
}
void GuildMarkPopup::Refresh() {
  const Lease<GuildMarkPopup> use(this);
  cells.Fill(container, ConfigManager::FLAG.Keys(), [&](GuildMarkCell& cell, const std::string& key) {
    cell.SetData(key, {use, &GuildMarkPopup::OnClickFlag});
    // Takes the first cell that fits while none is chosen. With keys 0, 1, 2 and "1" selected, the
    // first is passed over and the second chosen; without a selected key the first one is.
    if (!cells.Chosen() && (_selectKey.empty() || key == _selectKey)) cells.Choose(&cell);
  });
}
void GuildMarkPopup::OnClickFlag(Lease<GuildMarkCell> cell) {
  cells.Choose(cell);
  _selectKey = cell->FlagKey();
  // The callback and the key are copied out first, because the popup's own fields can't be relied
  // on after Close().
  const auto answer = _onSelectFlag;
  const std::string chosen = _selectKey;
  Close();
  answer(chosen);
}

void GuildMarkCell::SetData(const std::string& flagKey, Handler onSelectFlag) {
  _flagKey = flagKey;
  _onSelectFlag = std::move(onSelectFlag);
  GuildControl::SetFlagUI(flagContainer, flagKey);
  Refresh();
}
void GuildMarkCell::Refresh() {
  using STATE = GuildControl::FLAG_STATE;
  // The state is kept, and OnClickCell goes by it, so what a touch does matches what the cell
  // shows.
  _state = GuildControl::GetFlagState(_flagKey);
  const bool isLocked = _state == STATE::LOCK_LEVEL || _state == STATE::LOCK_SHOP;
  selectGO->SetActive(_state == STATE::OPEN);
  lockGO->SetActive(isLocked);
  const FlagData* flag = ConfigManager::FLAG.Find(_flagKey);
  // Each state has a text of its own, into which the flag's level is put; an unknown flag counts
  // as level 0.
  tf_name->text = Format(MLocaleManager::Get(std::string(NameOf(_state))), flag ? flag->level : 0);
}
void GuildMarkCell::OnClickCell() {
  using STATE = GuildControl::FLAG_STATE;
  if (_state == STATE::OPEN) return _onSelectFlag(Lease<GuildMarkCell>(this));
  SetSelect(_isSelected);  // the touch has marked it
  if (_state != STATE::LOCK_SHOP) return void(DisappearAlertUI::Create(tf_name->text));
  // The answer comes later, when the cell may be gone, hence the Lease and its test. Refresh asks
  // for the state anew, whatever the answer was.
  ShopControl::Buy(ConfigManager::FLAG.Find(_flagKey)->shop, false, [use = Lease<GuildMarkCell>(this)](JSONResponse&) {
    if (use) use->Refresh();
  });
}
