/*
 * The window shows lines from the chat's log by the channels chosen for reading, or the list of
 * the banned in their place, and sends what is typed to a channel chosen apart from those. Refresh
 * builds the whole view from the current mode and mask, while OnLine adds single lines as they
 * come. LateFrame then keeps the view at its end if the reader was there. Sending runs through
 * checks first; a private line also waits for its receiver to be looked up, so the callbacks hold
 * leases and the field is cleared only of what went out.
 */
#include "game/social/chat/chat_scene_ui.h"

#include "game/battle/combat/target_popup.h"
#include "game/character/control/mino_control.h"
#include "game/data/config/colors.h"
#include "game/data/config/general.h"
#include "game/data/data_control.h"
#include "game/data/names.h"
#include "game/data/records/mino_data.h"
#include "game/social/chat/chat_cell.h"
#include "game/social/chat/setting_control.h"
#include "game/social/chat/watch_popup.h"
#include "game/social/guild/guild_quest_ui.h"
#include "game/social/rank/league_ui.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/account/user_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"
#include "lib/ui/widgets/cells.h"
#include "lib/ui/widgets/scrolling.h"

namespace {

constexpr ChannelData::TYPE sendChannels[] = {ChannelData::SERVER, ChannelData::REGION, ChannelData::GUILD,
                                              ChannelData::PRIVATE};

constexpr float secretHeight = 92;

}

Lease<ChatSceneUI> ChatSceneUI::Create() {
  const auto cover = MUIManager::AddAbsoluteUI<ChatSceneCoverUI>();
  if (!cover) return {};
  const Lease<ChatSceneUI> window = cover->chatSceneUI;
  // Hidden before it is filled, so the window is not seen until somebody shows it.
  window->HideImmediate();
  window->SetData();
  // Added here and not in Activated, because a private chat may be started while the window is
  // hidden, and it is this handler that shows it.
  ChatControl::OnStartPrivateChannel.Add({window, &ChatSceneUI::OnStartPrivateChat});
  return window;
}

void ChatSceneUI::Created() {
  MUIItem::Created();
  chatInputField->limit = ConfigManager::Number("CHAT_MAX", 100);
  chatInputField->onSubmit.Add({this, &ChatSceneUI::OnSubmit});
}
void ChatSceneUI::SetData() {  // somebody else may have written here before
  _mode = CHAT;
  _secretID.clear();
  chatInputField->Set("");
  if_secretName->Set("");
  OnClickSendChannel(std::string(NameOf(ChannelData::SERVER)));
}

void ChatSceneUI::Activated() {
  MUIItem::Activated();
  MUIManager::CloseAllCurrentAbsoluteUI<TargetPopup>();  // it would lie on the words
  if (auto cover = object->Above<ChatSceneCoverUI>()) cover->takesBack = true;
  // These handlers stay only while the window is active. Lines that come in between are not lost
  // to the view, as the Refresh at the end reads them from the log.
  MUtils::AddOnlyOne(ChatControl::ChatReceiver, {this, &ChatSceneUI::OnLine});
  MUtils::AddOnlyOne(SettingControl::OnBanChange, {this, &ChatSceneUI::Refresh});
  SubSceneControl::state.AddStateChangeHandler({this, &ChatSceneUI::OnSceneMode});
  if (AlarmControl::Count(ChannelData::PRIVATE_ALRAM_PATH)) ReadAgain(ChannelData::PRIVATE);  // its dot led here
  Refresh();
}
void ChatSceneUI::Deactivated() {
  if (auto cover = object->Above<ChatSceneCoverUI>()) cover->takesBack = false;
  ChatControl::ChatReceiver.Remove({this, &ChatSceneUI::OnLine});
  SettingControl::OnBanChange.Remove({this, &ChatSceneUI::Refresh});
  SubSceneControl::state.RemoveStateChangeHandler({this, &ChatSceneUI::OnSceneMode});
  // The next opening begins with the lines, even if the list of the banned was open last.
  _mode = CHAT;
  MUIItem::Deactivated();
}
void ChatSceneUI::OnSceneMode(const SCENE_MODE& mode) {
  // ANIMATION is let through, so a change of scene hides the window only when a mode that is no
  // base mode is reached.
  if (mode != SCENE_MODE::ANIMATION && !SubSceneControl::IsBaseMode(mode)) Hide();
}

// ---------------------------------------------------------------- what is read

void ChatSceneUI::Refresh() {
  const bool isChat = _mode == CHAT;
  chatTabGO->SetActive(isChat);
  chatPanelGO->SetActive(isChat);
  banTabGO->SetActive(!isChat);
  banPanelGO->SetActive(!isChat);
  if (!isChat) {
    // This way out comes before MarkRead, so lines arriving behind the list of the banned stay
    // unread. OnLine skips them too, and the Refresh on the way back brings them in.
    FillList<ChatBanCell>(banContainer, SettingControl::BanData.BanSet());
    return;
  }
  ChatControl::MarkRead();
  for (auto& [type, button] : channelButtonDic) button->SetSelect(ChatControl::ChatReceiverType() & type);
  cells.clear();
  MUtilTransform::RecycleAllChildTransform(chatMessageItemContainer);
  if (ChatControl::ChatLogger)
    for (auto& line : ChatControl::ChatLogger->GetLog(ChatControl::ChatReceiverType(), loadCount)) AddLine(line);
  ScrollDown();
}

void ChatSceneUI::AddLine(const Ptr<ChatData>& line) {
  const auto cell = MUIManager::Spawn<ChatCell>(chatMessageItemContainer);
  if (!cell) return;
  cell->SetData(line);
  cells.push_back(cell);
  if (static_cast<int>(cells.size()) <= mostCells) return;
  // The oldest cell goes back to the pool before its lease is dropped; with mostCells at 100, the
  // 101st line pushes out the first.
  MObjectPool::Recycle(cells.front());
  cells.erase(cells.begin());
}
void ChatSceneUI::OnLine(const Ptr<ChatData>& line) {
  if (_mode != CHAT) return;
  ChatControl::MarkRead();
  if (ChatCell::TellsAgain(cells, line)) return;
  AddLine(line);
  ScrollDown();
}

void ChatSceneUI::ScrollDown() {
  isAtEnd = true;
  // The -1 makes a height that has not changed count as new, so the next LateFrame goes to the end
  // at once.
  shownRoom = -1;
}
// A speaker's name comes later, a line opens its menu, the field for a name takes its place: who reads the last line
// goes on seeing it.
void ChatSceneUI::LateFrame() {
  const float room = chatMessageItemContainer->Get<Rect>()->Size().y - chatScroll->object->Get<Rect>()->Size().y;
  // The scroll position is trusted only in a frame where the height stayed the same, since growth
  // alone moves the end away from the reader. If room goes from 200 to 240 while isAtEnd is set,
  // this frame scrolls down, and the next one, with 240 again, reads the position anew.
  if (std::exchange(shownRoom, room) == room)
    isAtEnd = room <= 0 || chatScroll->Share().y < 0.001f;
  else if (isAtEnd)
    ShowFrom(chatMessageItemContainer, {0, 0});
  bt_down->SetActive(LeadsDown());
}
bool ChatSceneUI::LeadsDown() const {  // while the last line is out of sight; it would lie on an open menu
  if (isAtEnd || cells.empty()) return false;
  // The share is 0 at the bottom. A share of 0.25 with a room of 400 leaves 100 below: the button
  // shows if the last cell is 60 high, but not if it is 150.
  const float below = chatScroll->Share().y * shownRoom;
  return below > cells.back()->object->Get<Rect>()->Size().y &&
         std::ranges::none_of(cells, [](auto& cell) { return cell->menuGO->Active(); });
}

void ChatSceneUI::ReadAgain(TYPE type) {  // whoever has hidden it by a tap finds it by using it
  // Without this check the toggle would hide a channel that is being read already.
  if (ChatControl::ChatReceiverType() & type) return;
  ChatControl::ChatReceiverTypeToggle(type);
  if (object->ActiveInTree()) Refresh();
}
void ChatSceneUI::OnClickChannel(const std::string& type) {
  const auto toggled = ValueNamed<TYPE>(type);
  if (!toggled) return;
  ChatControl::ChatReceiverTypeToggle(*toggled);
  Refresh();
}
void ChatSceneUI::OnClickBanList() {
  _mode = _mode == CHAT ? BAN : CHAT;
  Refresh();
}
void ChatSceneUI::OnClickWatch() {
  if (auto popup = MUIManager::ShowPopup<WatchPopup>()) popup->SetData();
}
void ChatSceneUI::OnClickClose() {
  chatInputField->Leave();
  if_secretName->Leave();
  Hide();
}

// ---------------------------------------------------------------- what I say

void ChatSceneUI::OnClickSendChannel(const std::string& type) {
  const auto chosen = ValueNamed<TYPE>(type);
  if (!chosen) return;
  _sendChannelType = *chosen;
  // One key serves both the label and the colour: GUILD gives CHAT_GUILD.
  const std::string key = "CHAT_" + type;
  tf_sendChannel->text = MLocaleManager::Get(key);
  tf_sendChannel->color = ColorNamed(key, tf_sendChannel->color);
  const bool isSecret = *chosen == ChannelData::PRIVATE;
  // The inset is changed by a difference, so it may move only when the field for the name appears
  // or goes. Choosing PRIVATE twice, or a change of language, would otherwise take the 92 again.
  // The comparison therefore has to come before SetActive.
  if (secretGO->Active() != isSecret)
    chatScroll->object->Get<Rect>()->inset.b += isSecret ? secretHeight : -secretHeight;
  secretGO->SetActive(isSecret);
}
void ChatSceneUI::OnClickNextSendChannel() {
  size_t next = 0;
  while (sendChannels[next] != _sendChannelType) ++next;
  // The remainder leads from the last channel back to the first: PRIVATE is at 3, and (3 + 1) % 4
  // is 0, which is SERVER.
  OnClickSendChannel(std::string(NameOf(sendChannels[(next + 1) % std::size(sendChannels)])));
}

void ChatSceneUI::OnStartPrivateChat(const std::string& userID, const ChatControl::Channel&) {
  const Lease<ChatSceneUI> window(this);
  UserControl::GetUserInfoData(userID, [window](UserInfoData& other) {
    if (!window) return;
    window->OnClickSendChannel(std::string(NameOf(ChannelData::PRIVATE)));
    window->if_secretName->Set(other.name);
    // Show alone would not bring the lines back if the window is already open on the list of the
    // banned.
    if (std::exchange(window->_mode, CHAT) == BAN) window->Refresh();
    window->Show();
  });
  LieOnTop();  // at once: what opens until the name is there stays
}
void ChatSceneUI::LieOnTop() const {  // on whatever led to this person: a board stays below
  MUIManager::CloseAllPopup();
  MUIManager::CloseAllCurrentAbsoluteUI<DailyLeagueUI>();  // the back key would close it first
  MUIManager::CloseAllCurrentAbsoluteUI<GuildQuestUI>();
  const auto cover = object->Above<ChatSceneCoverUI>()->object;
  cover->SetIndex(static_cast<int>(cover->Parent()->Children().size()));
}

void ChatSceneUI::OnClickSend() {
  const std::string text = chatInputField->Get();
  if (!text.empty()) chatInputField->Focus();  // the next words follow
  // Each refusal returns before ReadAgain and Sent, so the words stay in the field and the
  // channels being read do not change. The private way branches off before the check for empty
  // text because it makes that check itself, after the receiver is found.
  if (BanControl::IsBanWord(text)) return Toast("CAN_NOT_USE_BAN_WORD");
  if (_sendChannelType == ChannelData::PRIVATE) return SendPrivate(text);
  const std::string& guild = DataControl::MyMinoData->guild;
  if (_sendChannelType == ChannelData::GUILD && guild.empty()) return Toast("NOT_EXIST_GUILD");
  const int level = ConfigManager::Number("SERVER_CHAT_LEVEL", 1);
  if (_sendChannelType == ChannelData::SERVER && MinoControl::GetLevel() < level)
    return void(DisappearAlertUI::Create(Format(MLocaleManager::Get("SERVER_CHAT_LEVEL"), level)));
  if (text.empty()) return Toast("ENTER_THE_TEXT");
  ReadAgain(_sendChannelType);
  if (_sendChannelType == ChannelData::GUILD)
    ChatControl::SendGuildChat(ChatControl::GetGuildChannelName(guild), text);
  else
    ChatControl::Send(_sendChannelType, text);
  Sent(text);
}

// To whom is looked up first: what was written by then goes out, and what is written meanwhile stays.
void ChatSceneUI::SendPrivate(const std::string& text) {
  const std::string name = if_secretName->Get();
  if (name.empty()) return Toast("NOT_FOUND_USER");
  const Lease<ChatSceneUI> window(this);
  // The lambda has its own copy of the text, and only the steps that touch the window ask whether
  // it is still there. The line goes out even if the window has gone meanwhile.
  UserControl::GetSimpleUserDataOnce(name, [window, text](const Dict<std::string, Ptr<UserInfoData>>& found) {
    // The result is keyed by user id and only its first entry is used. My own id is answered as if
    // nobody had been found.
    if (found.empty() || found.begin()->first == UserControl::userID()) return Toast("NOT_FOUND_USER");
    const auto& [id, other] = *found.begin();
    if (other->state != "ON") return Toast("OFFLINE_USER");
    if (window) window->_secretID = id;
    if (text.empty()) return Toast("ENTER_THE_TEXT");
    if (window) window->ReadAgain(ChannelData::PRIVATE);
    ChatControl::SendPrivateChat(id, text);
    if (window) window->Sent(text);
  });
}
void ChatSceneUI::Sent(const std::string& text) {
  const std::string now = chatInputField->Get();
  // Only the part that was sent is cut off the front: after "hello" went out, "hello you" leaves "
  // you". If the field begins with something else by now, it is left alone.
  if (now.starts_with(text)) chatInputField->Set(now.substr(text.size()));
}
