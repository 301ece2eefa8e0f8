/*
 * Queues messages from anywhere in the game and lets them out one by one as lines on the screen.
 * The static calls only fill the queue, so they work without a feed. FixedStep then drops gains
 * nobody needs, releases at most one message and closes the lines whose time is up. A message with
 * a sum is a gain that may be merged or dropped; one with a kind replaces or renews its like.
 */
#include "game/ui/notices/log_message_ui.h"

#include <deque>

#include "engine/app/app.h"
#include "game/data/records/chat_data.h"
#include "game/ui/scenes/sub_scene_control.h"
#include "lib/core/util/number_text.h"
#include "lib/ui/mui_manager.h"

bool LogMessageUI::IsEnable = true;

namespace {
struct Message {
  std::string icon, text;
  int64_t sum = 0;        // what was gained or lost
  std::string kind = {};  // of these only the latest counts
};
constexpr size_t few = 4;         // lines that wait: from then on those of one kind are told together
std::deque<Message>& Waiting() {  // also while there is no feed
  // On the heap and never freed, so it outlasts every feed and can still be used while the program
  // ends.
  static auto& waiting = *new std::deque<Message>;
  return waiting;
}
// Merging begins only with a full queue. With four waiting, one of them +100 of an item, another
// 50 of it makes that line +150 and adds none. The pointer holds only until the queue changes.
Message* GainOf(const std::string& icon) {  // none: it gets a line of its own
  if (Waiting().size() < few) return nullptr;
  const auto same =
      std::ranges::find_if(Waiting(), [&](const Message& old) { return old.icon == icon && old.sum != 0; });
  return same == Waiting().end() ? nullptr : &*same;
}
std::string Gain(int64_t howMany) { return (howMany < 0 ? "" : "+") + NumberText(howMany); }
constexpr std::string_view gainIcon = "LOG_";
// A fight goes on behind a page, a window or the chat, and covers none of them.
bool IsWorldSeen() { return !SubSceneControl::IsWorldCovered() && !MUIManager::TakesBack(); }
}

// ---------------------------------------------------------------- a line

void LogMessageItemUI::SetData(const std::string& sprite, const std::string& message, float height) {
  // Lines come from a pool: a movement left from the last use would drag this one away from its
  // new place.
  if (moving) moving->Kill();
  RectTrans()->pos = Vec2(0, targetY = height);
  icon->object->SetActive(!sprite.empty());
  icon->sprite = sprite;
  tf_message->text = message;
  // Arranged now because Release reads the height right after, to make room.
  RectTrans()->Arrange();
}

void LogMessageItemUI::Move(float height) {
  // Adds to the target and not to the present place, so a push in mid-movement loses nothing: two
  // of 40 end at 80, even if the second comes when the line has reached 10.
  targetY += height;
  if (moving) moving->Kill();
  moving = To(RectTrans(), &Rect::pos, Vec2(RectTrans()->pos.x, targetY), {.seconds = moveDuration});
}

// ---------------------------------------------------------------- the feed

Lease<LogMessageUI> LogMessageUI::Create() { return MUIManager::AddAbsoluteUI<LogMessageUI>(); }

void LogMessageUI::Show(const std::string& message) {
  // The text serves as its own kind, so a refusal repeated by impatient tapping waits only once.
  const bool waits = std::ranges::any_of(Waiting(), [&](const Message& old) { return old.kind == message; });
  if (IsEnable && !waits) Waiting().push_back({"", message, 0, message});
}
void LogMessageUI::Show(const std::string& item, int64_t howMany) {
  if (!IsEnable || !IsWorldSeen()) return;
  const std::string icon = std::string(gainIcon) + item;
  if (Message* same = GainOf(icon)) {
    same->sum += howMany;
    same->text = Gain(same->sum);
  } else
    Waiting().push_back({icon, Gain(howMany), howMany});
}

void LogMessageUI::ShowLatest(const std::string& icon, const std::string& kind, int64_t value) {
  if (!IsEnable) return;
  // The older value is dropped and the new one goes to the back of the queue.
  std::erase_if(Waiting(), [&](const Message& old) { return old.kind == kind; });
  Waiting().push_back({icon, kind + std::to_string(value), 0, kind});
}

void LogMessageUI::ReciveChatMessage(const Ptr<ChatData>& line) {
  if (!IsEnable || line->type != ChannelData::LOG) return;
  if (line->data.empty()) return Show(line->msg);
  const auto& [item, howMany] = line->data.Nth(0);
  // The sum stays 0, so this line is neither merged with gains nor dropped by EndGains.
  Waiting().push_back({std::string(gainIcon) + item, "+" + PlainText(howMany)});
}

void LogMessageUI::EndGains() {  // but for those that the server tells
  std::erase_if(Waiting(), [](const Message& message) { return message.sum != 0; });
  // A time of 0 is long past, so FixedStep closes these lines in the same step.
  for (auto& line : lines)
    if (line && line->isGain) line->hideTime = 0;
}

void LogMessageUI::FixedStep() {
  // Before the release, or a gain could still come out over a page.
  if (!IsWorldSeen()) EndGains();
  if (Time::Real() > lastMessageTime + delay && !Waiting().empty()) Release();
  for (auto& line : lines)
    if (line && line->hideTime <= Time::Real()) std::exchange(line, {})->Close();
  std::erase_if(lines, [](auto& line) { return !line; });
}

void LogMessageUI::Release() {
  const Message message = std::move(Waiting().front());
  Waiting().pop_front();
  // Set even if no line can be made, so the delay holds in any case.
  lastMessageTime = Time::Real();
  for (auto& older : lines)
    if (older && !message.kind.empty() && older->kind == message.kind) {
      older->tf_message->text = message.text;
      // A line of the same kind is on screen: it gets the new text and its full time again, and no
      // second line appears.
      return void(older->hideTime = lastMessageTime + duration);
    }
  auto line = MUIManager::Spawn<LogMessageItemUI>(systemMessageContainer, true);
  if (!line) return;
  line->SetData(message.icon, message.text,
                SubSceneControl::CurrentSceneData ? RectTrans()->Size().y - overScreens : 0);
  line->hideTime = lastMessageTime + duration;
  line->isGain = message.sum != 0;
  line->kind = message.kind;
  // The older lines move before the new one joins the list, or it would push itself up too.
  for (auto& older : lines)
    if (older) older->Move(line->Height() + space);
  lines.push_back(line);
}

void LogMessageUI::Dispose() {
  Waiting().clear();  // whoever plays next on this device has gained nothing of it
  for (auto& line : std::exchange(lines, {})) MObjectPool::Recycle(line);
  MUIItem::Dispose();
}
