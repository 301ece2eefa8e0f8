// A menu for developers, with folders by path, and numbers that are watched while the game runs:
//   MTest::AddButton("World/Next day", &NextDay);
//   MWatcher::AddWatch("Gold", propertyData, "gold");
#pragma once
#include "lib/ui/widgets/buttons.h"

namespace M {

struct Text;
class MTestWatcher;

class MTest : public Component {
 public:
  struct ActionData {
    enum Type : int { NONE, CLOSE, BACK, FOLDER, ITEM, ITEM_TEXT } type = NONE;
    std::string name;
    Callback<const std::string&> action;  // with the text that was written, if it takes one
    NAMES(Type, NONE, CLOSE, BACK, FOLDER, ITEM, ITEM_TEXT)
  };
  static constexpr float openX = -140, closedX = 400;
  static std::string navigateString;  // the open folder, with its slash
  Ref<Object> _bt_openTrans, _containerTrans, testWatcher;
  Ref<Rect> _scrollRectTrans;

  static void Open(), Close(), Exit(), Refresh();
  static void Into(const std::string& path), Back(), Navigate(const std::string& path);
  static void AddButton(const std::string& path, Callback<> action);
  static void AddButtonWithText(const std::string& path, Callback<const std::string&> actionWithString);
  static void Clear();
  FIELDS(MTest, Component, _bt_openTrans, _containerTrans, testWatcher, _scrollRectTrans)
  METHODS(MTest, Open, Close)

 private:
  static MTest* Init();
  static void AddButtonInternal(const std::string& path, ActionData);
  static List<ActionData>& Folder(const std::string& path);
  static void Show(bool isOpen);
  static Ref<MTest> _instance;
  static Dict<std::string, List<ActionData>> _dataDic;
};

class MTestItem : public Component {  // a row
 public:
  Ref<MButton> button;
  Ref<Text> text;
  Ref<TextField> input;
  void SetData(const MTest::ActionData&), OnClick();
  FIELDS(MTestItem, Component, button, text, input)
  METHODS(MTestItem, OnClick)

 private:
  MTest::ActionData actionData;
};

class MWatcher {
 public:
  template <class T> static void AddWatch(const std::string& label, Ptr<T> object, const std::string& field) {
    Add(label, [object, field] { return Value(object.Get(), TypeOf<T>(), field); });
  }
  static std::string Text();  // a line for each

 private:
  using Look = std::function<std::string()>;
  static void Add(const std::string& label, Look);
  static std::string Value(void* object, const Type&, const std::string& field);
  static Dict<std::string, Look> WatchDic;
};

class MTestWatcher : public Component {
 public:
  Ref<M::Text> displayText;
  void EachFrame() override;
  FIELDS(MTestWatcher, Component, displayText)
};

}
