// A conversation over the world: a tap brings the next line, a choice another talk. Its lines are
//   @ELDER,L,M1    who speaks, on which side, and with which gesture; "USER" is the player
//   Will you help? what is said
//   #YES,Of course a choice and, after the comma, what it says; the talk "#YES" goes on from there
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

struct ModelViewerUI;

class TalkingBox : public MUIItem {  // one thing that was said
 public:
  static constexpr const char* USER = "USER";
  Ref<Text> tf_title, tf_script;
  Ref<Object> nextGO;  // a tap goes on
  void SetData(const std::string& title, const std::string& script), Shirink(float toSide);
  void OnRecycle() override;
  FIELDS(TalkingBox, MUIItem, tf_title, tf_script, nextGO)
};

class TalkingChoiceItemUI : public MUIItem {
 public:
  Ref<Text> tf_choice;
  std::string talkKey;
  void SetData(const std::string& choiceScript, Callback<Lease<TalkingChoiceItemUI>> onClickEvent), OnClickItem();
  FIELDS(TalkingChoiceItemUI, MUIItem, tf_choice)
  METHODS(TalkingChoiceItemUI, OnClickItem)

 private:
  Callback<Lease<TalkingChoiceItemUI>> onClickEvent;
};

class TalkingUI : public MUIItem {
 public:
  enum STATE : int { NONE, MODEL, TALK, CHOICE };
  static constexpr const char *TALK_SOUND = "TALK_", *LEFT = "L", *RIGHT = "R";
  static constexpr char MODEL_PREFIX = '@', CHOICE_PREFIX = '#';
  Ref<Image> leftIllust, rightIllust;
  Ref<ModelViewerUI> leftFigure, rightFigure;  // of whoever has no picture
  Ref<Object> talkingBoxContainer, choiceScrollViewGO, choiceContainer;
  float TalkInterval = 0.4f;  // seconds that a line stays at least

  std::string key, id, side, motion;  // of the talk; of who speaks
  List<std::string> scriptList;
  STATE state = NONE;
  size_t index = 0;  // of the next line

  void SetData(const std::string& key, Callback<> completeHandler), Clear();
  void OnClickNext(bool ignoreTimeLimit), OnClickChoiceItem(Lease<TalkingChoiceItemUI>);
  void OnClickSkip() {}
  void OnBack() override {}  // it has to be heard
  void Dispose() override;
  FIELDS(TalkingUI, MUIItem, leftIllust, rightIllust, leftFigure, rightFigure, talkingBoxContainer, choiceScrollViewGO,
         choiceContainer, TalkInterval)
  METHODS(TalkingUI, OnClickNext, OnClickSkip)

 private:
  void Begin(const std::string& key), End(), ShowChoices(), ShowSpeaker(const std::string& line);
  void ShowSide(bool isShown, const Ref<Image>&, const Ref<ModelViewerUI>&) const;
  void Say(const std::string& line);
  float BesideSpeaker(float width) const;  // from the middle to the edge of the box
  Lease<TalkingBox> prevBox, currentBox;
  Callback<> completeHandler;
  double lastClickedTime = 0;
};
