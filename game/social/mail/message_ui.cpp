/*
 * Switches the news screen between tabs. SetData picks the tab, OnTab leads to Refresh, and
 * Refresh closes the open page and spawns a new one. The Lease in page is the only one held, and
 * it is given up on recycling.
 */
#include "game/social/mail/message_ui.h"

#include "game/social/chat/chat_cell.h"
#include "game/social/people/social_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/ui/widgets/tabs.h"
#include "lib/ui/mui_manager.h"

void NoticeUI::RecordReciveHandler(const ChannelData&, const Ptr<ChatData>& record) {
  if (!object->ActiveInTree()) return;
  if (auto cell = MUIManager::Spawn<ChatCell>(recordContainer)) cell->SetData(record);
}

void MessageUI::Created() {
  MUIItem::Created();
  tabUI->TabChange.Add({this, &MessageUI::OnTab});
}
void MessageUI::SetData(const std::string& tab) {
  // The tab is already chosen, so the page is rebuilt directly instead of through a tab change.
  if (tabUI->SelectedTab() == tab) return Refresh();
  tabUI->SetSelectedTab(tab);
}
void MessageUI::Refresh() {
  if (auto open = std::exchange(page, {})) open->Close();
  // Other tabs have no page here, so the container stays without one.
  if (ValueNamed<MESSAGE_TYPE>(tabUI->SelectedTab()) != MESSAGE_TYPE::NOTICE) return;
  page = MUIManager::Spawn<NoticeUI>(container);
  if (page) page->SetData();
}
void MessageUI::OnRecycle() {
  MUIItem::OnRecycle();
  if (auto open = std::exchange(page, {})) open->Close();
}
void MessageUI::OnClickClose() { SubSceneControl::Back(); }
