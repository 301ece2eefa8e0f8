#include "engine/ui/draw.h"
#include "tests/engine/ui/screen.h"

namespace M {
namespace {

class FieldTest : public ScreenTest {
 protected:
  FieldTest() {
    auto box = Node("field", screen, {300, 88});
    field = box->object->Add<TextField>();
    field->text = Node("text", box, {300, 40})->object->Add<Text>();
    field->holder = Node("holder", box)->object->Add<Text>();
    field->onChange.Add([&](const std::string& text) { told.push_back(text); });
    field->onSubmit.Add([&](const std::string& text) { told.push_back(text + "!"); });
    Frame();
  }
  void Type(std::string typed, List<std::string> editing = {}, std::string composing = "") {
    TheDeviceInput().typed = typed, TheDeviceInput().editing = editing, TheDeviceInput().composing = composing;
    HandOutPointers();
    TheDeviceInput() = {};
    Frame();
  }
  void Tap(Vec2 at) { Do({{Touch::Down, 1, at}}), Do({{Touch::Up, 1, at}}); }
  Ref<TextField> field;
  List<std::string> told;
};

TEST_F(FieldTest, TakesWhatIsTypedOnceItIsTapped) {
  Type("lost");
  EXPECT_EQ(field->Get(), "");
  EXPECT_TRUE(field->holder->object->Active());
  Tap({0, 0});
  Type("ab"), Type("", {"left"}), Type("ก็"), Type("", {"backspace"});  // a Thai letter goes with its sign
  EXPECT_EQ(field->Get(), "ab");
  Type("ㅎ"), Type("", {"backspace"});
  EXPECT_EQ(field->text->text, "ab");
  EXPECT_FALSE(field->holder->object->Active());
  Type("", {"home", "delete", "end", "enter"});
  EXPECT_EQ(told, (List<std::string>{"ab", "aก็b", "ab", "aㅎb", "ab", "b", "b!"}));
  Tap({0, 0}), Tap({0, 300}), Type("lost");
  EXPECT_EQ(field->Get(), "b");
}

TEST_F(FieldTest, TellsNothingWhileAnInputMethodComposes) {
  field->Focus();
  Type("", {}, "ㅎ"), Type("", {}, "하"), Type("", {}, "한");
  EXPECT_EQ(field->text->text, "한");
  EXPECT_TRUE(told.empty());
  field->onChange.Add([&](const std::string&) { field->Set("글"); });  // a handler may set the text
  Type("한");
  EXPECT_EQ(field->Get(), "글");
  EXPECT_EQ(told, (List<std::string>{"한", "글"}));
}

TEST_F(FieldTest, KeepsToItsLimits) {
  struct {
    int limit, lines;
    bool digits;
    const char *typed, *kept;
  } cases[] = {{0, 1, false, "a\nb\tc", "abc"}, {0, 2, false, "a\nb", "a\nb"}, {3, 1, false, "abcd", "abc"},
               {3, 1, false, "ab😀", "ab"},     {4, 1, false, "ab😀", "ab😀"}, {0, 1, true, "1a2", "12"}};
  for (auto& [limit, lines, digits, typed, kept] : cases) {
    field->Set("");
    field->limit = limit, field->lines = lines, field->digits = digits;
    field->Set(typed);
    EXPECT_EQ(field->Get(), kept);
  }
}

}
}
