/*
 * Arriving lines become cells in a short list, and spoken words become bubbles over whoever says
 * them. A line of the region does both. The ways to make a bubble by line, id or text key all end
 * in the Create that takes a target, which writes into that target's open bubble or adds a new
 * one. Open bubbles are found through one shared list of leases, and each closes by a timer that a
 * new message starts afresh.
 */
#include "game/social/chat/chat_main_ui.h"

#include "game/character/actors/character.h"
#include "game/companions/dragons/dragon.h"
#include "game/display/main_menu_control.h"
#include "game/social/chat/chat_cell.h"
#include "game/social/chat/chat_control.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"
#include "lib/core/util/utils.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/object_control.h"

void ChatMainUI::SetData() {
  MUtils::AddOnlyOne(ChatControl::ChatReceiver, {Lease<ChatMainUI>(this), &ChatMainUI::OnLine});
  cells.clear();
  MUtilTransform::RecycleAllChildTransform(chatMessageContainer);
}

void ChatMainUI::OnLine(const Ptr<ChatData>& line) {
  if (line->type == ChannelData::REGION) ChatBoxUI::Create(*line, 3);
  if (line->type == ChannelData::LOG || ChatCell::TellsAgain(cells, line)) return;  // the feed's; or told of already
  const auto cell = MUIManager::Spawn<ChatCell>("ChatShortCell", chatMessageContainer);
  if (!cell) return;
  cell->SetData(line);
  cells.push_back(cell);
  if (static_cast<int>(cells.size()) <= maxChatCount) return;
  MObjectPool::Recycle(cells.front());
  cells.erase(cells.begin());
}

void ChatMainUI::OnClickChat() { MainMenuControl::ShowChatScene(); }
void ChatMainUI::OnClickFriends() { SubSceneControl::ShowScene(SCENE_MODE::FRIENDS); }

// ---------------------------------------------------------------- bubbles

namespace {

constexpr float overHead = 1.25f, dragonHeight = 1, edge = 12, tipFromCorner = 40;

List<Lease<ChatBoxUI>>& Open() {
  // It stays on the heap for good, so no destructor runs on it at exit. Leases whose bubble has
  // gone are swept out on each call, so the callers meet only live ones.
  static auto& open = *new List<Lease<ChatBoxUI>>;
  std::erase_if(open, [](auto& bubble) { return !bubble; });
  return open;
}

}

Lease<ChatBoxUI> ChatBoxUI::Create(const ChatData& line, float duration) {
  return CreateWithMessage(line.id, line.msg, duration);
}
Lease<ChatBoxUI> ChatBoxUI::CreateWithMessage(const std::string& targetID, const std::string& message, float duration) {
  const auto named = ObjectControl::GetObject(targetID);
  const auto dragon = named.As<Dragon>();
  auto speaker = PlaceControl::GetCharacter(targetID);
  // The place is asked first, then the object of that name; a dragon counts only if neither gives
  // a character.
  if (!speaker) speaker = named.As<Character>();
  if (!speaker && !dragon) return {};
  const auto bubble = Create(speaker ? speaker->moveTrans : dragon->hoverTrans, message, duration);
  if (bubble) bubble->targetOffset = {0, overHead + (speaker ? speaker->height : dragonHeight), 0};
  return bubble;
}
void ChatBoxUI::CreateWithMessageKey(const std::string& targetID, const std::string& messageKey, float duration) {
  CreateWithMessage(targetID, MLocaleManager::Get(messageKey), duration);
}
Lease<ChatBoxUI> ChatBoxUI::Create(const Ref<Object>& target, const std::string& message, float duration) {
  if (!target || message.empty()) return {};
  for (auto& bubble : Open())
    if (bubble->targetTrans == Lease<Object>(target)) {
      bubble->SetData(message, duration);
      return bubble;
    }
  const auto bubble = MUIManager::AddBillboard<ChatBoxUI>(target);
  if (!bubble) return {};
  Open().push_back(bubble);
  bubble->SetData(message, duration);
  bubble->Show();
  return bubble;
}

void ChatBoxUI::SetData(const std::string& message, float duration) {
  tf_message->text = message;
  // The text is measured twice, first unwrapped for its width, then at the final width for its
  // height. With maxWidth 300, words that want 420 are wrapped at 300, and words that want 120 get
  // a bubble of 120.
  const float width = std::min(maxWidth, tf_message->Wants({1e5f, 0}).x);
  messageRectTrans->size = {width, tf_message->Wants({width, 0}).y};
  bgRectTrans->size = messageRectTrans->size + padding;
  // The earlier timer must end first, or it would close the bubble in the middle of the new
  // message.
  closing();
  CloseAfter(closing = Cancel(), duration);
}
void ChatBoxUI::PositionUpdate() {
  if (!targetTrans) return Dispose();  // whoever said it has gone, or I have
  MBillboardItem::PositionUpdate();
  Place(object->Pos().x);
}
void ChatBoxUI::Place(float x) {
  // On a canvas 1000 wide a bubble of 200 has half 100 and room 388. A speaker at 450 calls for a
  // shift of -62, but most is 60, so the bubble moves by -60 and its tip by +60.
  const float half = bgRectTrans->Size().x / 2, room = std::max(Ui::Size().x / 2 - half - edge, 0.0f);
  const float most = std::max(half - tipFromCorner, 0.0f);
  const float aside = std::clamp(std::clamp(x, -room, room) - x, -most, most);
  bgRectTrans->pos.x = aside;
  tipTrans->pos.x = -aside;
}
Task<> ChatBoxUI::CloseAfter(Cancel, float duration) {
  co_await Delay(duration, Pace::Real);
  Close();
}
void ChatBoxUI::OnRecycle() {
  // A timer still running would close the bubble in its next use.
  closing();
  MBillboardItem::OnRecycle();
}
