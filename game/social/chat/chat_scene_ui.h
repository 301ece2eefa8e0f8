// The chat's window over the world: what was said, by channel, and what I say.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/chat_data.h"
#include "game/social/chat/chat_control.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/buttons.h"

class ChatCell;

class ChatSceneUI : public MUIItem {
 public:
  using TYPE = ChannelData::TYPE;
  enum MODE : int { CHAT, BAN } _mode = CHAT;
  Dict<TYPE, Ref<MButton>> channelButtonDic;  // what is read
  Ref<Text> tf_sendChannel;
  Ref<Object> chatTabGO, chatPanelGO, secretGO, banTabGO, banPanelGO;
  Ref<Object> chatMessageItemContainer, banContainer, bt_down;
  Ref<Scroll> chatScroll;
  Ref<TextField> chatInputField, if_secretName;
  int loadCount = 40;
  static constexpr int mostCells = 100;

  static Lease<ChatSceneUI> Create();  // hidden; none: there is no template
  void OnClickChannel(const std::string& type), OnClickSendChannel(const std::string& type), OnClickNextSendChannel();
  void OnClickSend(), OnClickBanList(), OnClickWatch(), OnClickClose(), ScrollDown();
  void Created() override, Activated() override, Deactivated() override, LateFrame() override;
  void RefreshLocale() override { OnClickSendChannel(std::string(NameOf(_sendChannelType))); }
  NAMES(MODE, CHAT, BAN)
  FIELDS(ChatSceneUI, MUIItem, channelButtonDic, tf_sendChannel, chatTabGO, chatPanelGO, secretGO, banTabGO, banPanelGO,
         chatMessageItemContainer, banContainer, bt_down, chatScroll, chatInputField, if_secretName, loadCount)
  METHODS(ChatSceneUI, OnClickChannel, OnClickSendChannel, OnClickNextSendChannel, OnClickSend, OnClickBanList,
          OnClickWatch, OnClickClose, ScrollDown)

 private:
  void SetData(), Refresh(), ReadAgain(TYPE), AddLine(const Ptr<ChatData>&), OnLine(const Ptr<ChatData>&);
  bool LeadsDown() const;
  void OnSubmit(const std::string&) { OnClickSend(); }
  void OnSceneMode(const SCENE_MODE&), OnStartPrivateChat(const std::string& userID, const ChatControl::Channel&);
  void LieOnTop() const, SendPrivate(const std::string& text), Sent(const std::string& text);
  TYPE _sendChannelType = ChannelData::SERVER;
  std::string _secretID;  // who was written to last
  List<Lease<ChatCell>> cells;
  float shownRoom = 0;  // by which the lines are higher than their window
  bool isAtEnd = true;
};

struct ChatSceneCoverUI : MUIItem {  // holds the window; the back key closes that alone
  Ref<ChatSceneUI> chatSceneUI;
  void OnBack() override { chatSceneUI->OnClickClose(); }
  FIELDS(ChatSceneCoverUI, MUIItem, chatSceneUI)
};
