// The last two lines, above the menu; and what is said nearby, over the speakers' heads.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/widgets/billboards.h"

class ChatCell;
struct ChatData;

class ChatMainUI : public MUIItem {
 public:
  Ref<Object> chatMessageContainer;
  int maxChatCount = 2;
  void SetData();
  void OnClickChat(), OnClickFriends();
  FIELDS(ChatMainUI, MUIItem, chatMessageContainer, maxChatCount)
  METHODS(ChatMainUI, OnClickChat, OnClickFriends)

 private:
  void OnLine(const Ptr<ChatData>&);
  List<Lease<ChatCell>> cells;
};

class ChatBoxUI : public MBillboardItem {  // a speech bubble
 public:
  Ref<Text> tf_message;
  Ref<Rect> messageRectTrans, bgRectTrans, tipTrans;
  float maxWidth = 300;
  Vec2 padding{0};

  // None: nobody is there to say it. A new one takes the place of the speaker's last.
  static Lease<ChatBoxUI> Create(const ChatData&, float duration);
  static Lease<ChatBoxUI> Create(const Ref<Object>& target, const std::string& message, float duration);
  static Lease<ChatBoxUI> CreateWithMessage(const std::string& targetID, const std::string& message, float duration);
  static void CreateWithMessageKey(const std::string& targetID, const std::string& messageKey, float duration);
  void PositionUpdate() override, OnRecycle() override;
  void Place(float x);  // on the canvas, from its middle: at an edge the bubble gives way, its tip doesn't
  FIELDS(ChatBoxUI, MBillboardItem, tf_message, messageRectTrans, bgRectTrans, tipTrans, maxWidth, padding)
  METHODS(ChatBoxUI, CreateWithMessageKey)

 private:
  void SetData(const std::string& message, float duration);
  Task<> CloseAfter(Cancel, float duration);
  Cancel closing;
};
