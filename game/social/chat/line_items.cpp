/*
 * A line is laid out as a coloured mark followed by its message, and a channel as a label with an
 * alarm dot. Lines of players wait for the speaker's name before they are laid out; the others are
 * laid out at once. Both views are filled again by SetData when reused, so what belonged to the
 * last use has to be let go: a late answer, a running tween or a watched profile.
 */
#include "game/social/chat/line_items.h"

#include "game/data/config/colors.h"
#include "game/data/records/chat_data.h"
#include "game/social/chat/chat_cell.h"
#include "lib/app/locale_manager.h"

namespace {

constexpr int withID = ChannelData::SYSTEM_WITH_ID | ChannelData::EVENT_ADD | ChannelData::EVENT_REMOVE |
                       ChannelData::EVENT_OTHER;  // whose sender is a heading, not a player

}

// ---------------------------------------------------------------- a line

void ChatMessageMainItemUI::SetData(const Ptr<ChatData>& line, float maxMessageWidth) {
  _data = line;
  // LayOut reads both _data and _typeStr, so they are set before either way to it.
  _typeStr = NameOf(static_cast<ChannelData::TYPE>(line->type));
  if (line->type & (withID | ChannelData::SYSTEM)) return LayOut(Text::Plain(line->msg), maxMessageWidth);
  const Lease<ChatMessageMainItemUI> use(this);
  UserControl::GetUserInfoData(line->id, [use, line, maxMessageWidth](UserInfoData& speaker) {
    // The view may have been recycled or given another line while the name was looked up. The
    // answer counts only if its line is still the one held.
    if (!use || use->_data != line) return;
    const std::string* hex = ConfigManager::COLOR_HEX_DIC.Find("CHAT_ID_" + use->_typeStr);
    // The whole string is read as rich text, so name and message go through Text::Plain and only
    // the colour tag added here acts as markup. Without a colour for the channel the name is
    // white.
    use->LayOut(
        "<color=#" + (hex ? *hex : "FFFFFF") + ">" + Text::Plain(speaker.name) + "</color> " + Text::Plain(line->msg),
        maxMessageWidth);
  });
}

void ChatMessageMainItemUI::LayOut(const std::string& richText, float maxMessageWidth) {
  constexpr Vec2 anyRoom{1e5f, 0};
  const bool isHeaded = _data->type & withID;
  targetY = 0;
  senderBG->color = ChatCell::ColorOf(_data->type);
  tf_sender->text = isHeaded ? _data->id : MLocaleManager::Get("CHAT_" + _typeStr);
  // With the default paddings, a sender 60 wide gets a mark of 80, and the message starts at 10 +
  // 80 + 20 = 110. A message that wants 500 is wrapped at 450, so the background is 560 wide
  // before messagePadding.
  const float sender = tf_sender->Wants(anyRoom).x + 2 * senderPadding;
  senderBGRectTrans->pos.x = senderPadding;
  senderBGRectTrans->size.x = sender;
  tf_message->text = richText;
  tf_message->color = isHeaded ? ChatCell::ColorOf(_data->type) : Color::Named("white");
  const float width = std::min(maxMessageWidth, tf_message->Wants(anyRoom).x);
  messageRectTrans->pos = {senderPadding + sender + senderSpace, -2};
  messageRectTrans->size = {width, tf_message->Wants({width, 0}).y};
  bgRectTrans->size = Vec2(messageRectTrans->pos.x + width, messageRectTrans->size.y) + messagePadding;
  ShowImmediate();
}

void ChatMessageMainItemUI::Move(float height) {
  // The goal is summed up apart from the present position, so a move cut short loses nothing: two
  // calls with 30 in quick succession end at 60.
  targetY += height;
  if (moving) moving->Kill();
  const Vec3 now = object->LocalPos();
  moving = LocalMoveTo(object, {now.x, targetY, now.z}, {.seconds = moveDuration});
}
void ChatMessageMainItemUI::OnRecycle() {
  MUIItem::OnRecycle();
  // A tween left running would go on moving the object after it has returned to the pool.
  if (auto running = std::exchange(moving, nullptr)) running->Kill();
  _data = nullptr;
}

// ---------------------------------------------------------------- a channel

void ChannelItemUI::SetData(const Ptr<ChannelData>& channel, Clicked clicked) {
  channelData = channel;
  _onClickAction = std::move(clicked);
  _userProfileData = nullptr;
  // The profile of the channel shown before would otherwise go on refreshing this item.
  ClearAllRefreshableData();
  const bool isSecret = channel->type == ChannelData::PRIVATE, isGuild = channel->type == ChannelData::GUILD;
  alarmUI->object->SetActive(isSecret || isGuild);
  if (isGuild) alarmUI->SetData(ChannelData::GUILD_ALRAM_PATH);
  if (isSecret) {
    // Each private channel has an alarm path of its own, while the guild has a single one.
    alarmUI->SetData(ChannelData::PRIVATE_ALRAM_PATH + channel->channel);
    _userProfileData = UserControl::GetUserInfoData(channel->reciver);
    if (_userProfileData) RegistRefreshableData(_userProfileData);
  }
  Refresh();
}
void ChannelItemUI::Refresh() {
  // The label falls back to the channel type's own text as long as there is no profile.
  if (channelData)
    tf_channel->text = _userProfileData ? _userProfileData->name
                                        : MLocaleManager::Get("CHAT_" + std::string(NameOf(channelData->type)));
}
void ChannelItemUI::Select() { image->object->SetActive(true); }
void ChannelItemUI::Diselect() { image->object->SetActive(false); }
void ChannelItemUI::OnClick() { _onClickAction(this); }
