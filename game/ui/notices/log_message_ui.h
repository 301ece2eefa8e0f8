// The feed: a short stack of lines that tell of gains and refusals as they happen.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct ChatData;

class LogMessageItemUI : public MUIItem {  // one line
 public:
  Ref<Image> icon;
  Ref<M::Text> tf_message;
  float moveDuration = .25f;
  double hideTime = 0;
  bool isGain = false;  // seen in the world: nobody misses it there
  std::string kind;     // empty: it is never renewed
  void SetData(const std::string& icon, const std::string& message, float height);
  float Height() const { return RectTrans()->Size().y; }
  void Move(float height);
  FIELDS(LogMessageItemUI, MUIItem, icon, tf_message, moveDuration)

 private:
  float targetY = 0;
  Ptr<Tween> moving;
};

class LogMessageUI : public MUIItem {
 public:
  static bool IsEnable;
  Ref<Object> systemMessageContainer;
  float space = 6, duration = 2, delay = .2f;  // between lines; seconds that one stays, and between two new ones
  float overScreens = 0;                       // how far below the upper edge lines begin while a screen is open
  static Lease<LogMessageUI> Create();
  static void Show(const std::string& message);                // localised already
  static void Show(const std::string& item, int64_t howMany);  // "EXP" too
  static void ReciveChatMessage(const Ptr<ChatData>&);         // only what is meant for the feed alone
  // In place of what was told of its kind just now.
  static void ShowLatest(const std::string& icon, const std::string& kind, int64_t value);
  void FixedStep() override, Dispose() override;
  FIELDS(LogMessageUI, MUIItem, systemMessageContainer, space, duration, delay, overScreens)

 private:
  using MUIItem::Show;
  void EndGains(), Release();
  double lastMessageTime = -1;
  List<Lease<LogMessageItemUI>> lines;  // the oldest first
};
