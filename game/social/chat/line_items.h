// Smaller views of the chat for screens that want them: a line with its channel's mark, a channel in a list, a vote.
#pragma once
#include "engine/app/tween.h"
#include "engine/base/call.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/account/user_control.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/mui_item.h"

struct ChannelData;
struct ChatData;

class ChatMessageMainItemUI : public MUIItem {
 public:
  Ref<Text> tf_sender, tf_message;
  Ref<Rect> senderBGRectTrans, messageRectTrans, bgRectTrans;
  Ref<Image> senderBG;
  float senderPadding = 10, senderSpace = 20, moveDuration = 0.25f, targetY = 0;
  Vec2 messagePadding{0};
  void SetData(const Ptr<ChatData>&, float maxMessageWidth = 450);
  float Height() const { return bgRectTrans->Size().y; }
  void Move(float height);  // up, to make room for the next one
  void OnRecycle() override;
  FIELDS(ChatMessageMainItemUI, MUIItem, tf_sender, tf_message, senderBGRectTrans, messageRectTrans, bgRectTrans,
         senderBG, senderPadding, senderSpace, moveDuration, messagePadding)

 private:
  void LayOut(const std::string& richText, float maxMessageWidth);
  Ptr<ChatData> _data;
  std::string _typeStr;
  Ptr<Tween> moving;
};

class ChannelItemUI : public MUIItem {
 public:
  using Clicked = Callback<Lease<ChannelItemUI>>;
  Ref<Image> image;  // lit while it is the chosen one
  Ref<Text> tf_channel;
  Ref<MAlarmUI> alarmUI;
  Ptr<ChannelData> channelData;
  void SetData(const Ptr<ChannelData>&, Clicked), Select(), Diselect(), OnClick();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ChannelItemUI, MUIItem, image, tf_channel, alarmUI)
  METHODS(ChannelItemUI, OnClick)

 private:
  void Refresh();
  Clicked _onClickAction;
  Ptr<UserInfoData> _userProfileData;
};

struct VoteItemUI : MUIItem {
  Ref<Image> vote;
  void SetData(const std::string& sprite) { vote->sprite = sprite; }
  FIELDS(VoteItemUI, MUIItem, vote)
};
