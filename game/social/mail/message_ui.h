// News for the player, by tabs: what the operators tell, and what was recorded about him.
#pragma once
#include "game/game.h"
#include "lib/ui/mui_item.h"

class TabUI;
struct ChannelData;
struct ChatData;

class NoticeUI : public MUIItem {  // the notices' page
 public:
  Ref<Object> noticeContainer, recordContainer;
  void SetData() {}
  void RecordReciveHandler(const ChannelData&, const Ptr<ChatData>&);
  FIELDS(NoticeUI, MUIItem, noticeContainer, recordContainer)
};

class MessageUI : public MUIItem {
 public:
  Ref<TabUI> tabUI;
  Ref<Object> container;
  void SetData(const std::string& tab), OnClickClose();
  void Created() override, OnRecycle() override;
  FIELDS(MessageUI, MUIItem, tabUI, container)
  METHODS(MessageUI, OnClickClose)

 private:
  void Refresh();
  void OnTab(const std::string&) { Refresh(); }
  Lease<NoticeUI> page;
};
