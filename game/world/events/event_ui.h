// An event with its choices: what each costs and gives.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/core/routines/steps.h"
#include "lib/ui/mui_item.h"

class SpotObject;
struct ChatData;
struct EventResultSetAssetData;
struct KeyValueAssetData;

// Lives from SetData on with one spot and one event key, and looks up the event's row again
// whenever it needs it. Its buttons are rebuilt each time it is activated.
class EventUI : public MUIItem {
 public:
  // Seconds before each button appears.
  float buttonShowDelay = 0.6f;
  Ref<Object> buttonContainer;
  Ref<Text> tf_title;
  void SetData(SpotObject&, const std::string& eventKey);
  void OnClickHandler(int index), OnClickUseItemHandler(int index), OnClickClose();
  void Activated() override, Deactivated() override;
  FIELDS(EventUI, MUIItem, buttonShowDelay, buttonContainer, tf_title)
  METHODS(EventUI, OnClickUseItemHandler, OnClickClose)

 private:
  Steps ShowButtons();
  // The path of a choice once it needs no more confirming.
  void Choose(int index);
  void StartShowing(), StopShowing();
  Lease<SpotObject> spotObject;
  std::string eventKey;
  // The running reveal; StopShowing empties it.
  Ptr<MCoroutine> showing;
};

// A pooled button with a label, an optional help mark and lines for costs and results. Each
// SetData clears the former content first, and OnClick hands choiceIndex to the callback.
class EventChoiceButtonUI : public MUIItem {
 public:
  static constexpr const char *CHOICE = "CHOICE_", *HELP = "HELP_";
  Ref<Object> labelTrans, messageContainer, helpGO;
  Ref<Text> tf_label;
  // The place in the event's resultList; -1 for a label that was given no index.
  int choiceIndex = -1;
  void SetData(const EventResultSetAssetData&, int index, Callback<int> onClick);
  void SetData(const EventResultSetAssetData&, Callback<int> onClick);  // what comes out, to be confirmed
  void SetData(const std::string& label, Callback<int> onClick) { SetData(label, -1, std::move(onClick)); }
  void SetData(const std::string& label, int index, Callback<int> onClick);
  // Hides without giving up the button's place.
  void SetSeen(bool);
  void OnClick(), OnClickHelp(), Clear();
  void OnRecycle() override;
  FIELDS(EventChoiceButtonUI, MUIItem, labelTrans, messageContainer, helpGO, tf_label)
  METHODS(EventChoiceButtonUI, OnClick, OnClickHelp)

 private:
  void AddLines(const List<KeyValueAssetData>&), SetLabel(const std::string&), SetHelp(const std::string& choice);
  // Emptied on recycling.
  Callback<int> _onClick;
  std::string helpID;  // empty: the choice explains itself
};

class EventMessageItemUI : public MUIItem {  // one line of it
 public:
  Ref<Text> tf_sender, tf_message;
  void SetData(const ChatData&);
  FIELDS(EventMessageItemUI, MUIItem, tf_sender, tf_message)
};
