// Words by the way: bubbles that come and go by themselves while the player goes on.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_item.h"

struct ModelViewerUI;

class SideTalkItemUI : public MUIItem {  // one bubble, as large as its words
 public:
  Ref<Text> tf_message;
  Ref<Rect> messageTrans;
  Vec2 messagePadding{0}, widthMinMax{0}, bgPadding{0};
  void SetData(const std::string& message), SetSize();
  FIELDS(SideTalkItemUI, MUIItem, tf_message, messageTrans, messagePadding, widthMinMax, bgPadding)
};

class SideTalkUI : public MUIItem {
 public:
  Ref<ModelViewerUI> talker;
  Ref<Object> talkerGO, talkContainer;
  float defaultDuration = 2, interval = 0.3f;  // seconds of a bubble; between two
  static Lease<SideTalkUI> Create();
  void SetData(), AddTalk(const std::string& talkKey);
  void OnRecycle() override, EachFrame() override;
  FIELDS(SideTalkUI, MUIItem, talker, talkerGO, talkContainer, defaultDuration, interval)

 private:
  Steps ShowTalks();
  void Stop();
  List<std::string> scriptList;
  Ptr<MCoroutiner> showing;
};
