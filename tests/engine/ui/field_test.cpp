/*
 * Types into a text field the way keyboards, input methods and fingers do, frame by frame. Type
 * and Play both turn their short notation into strokes for Send, which puts them into the device's
 * input together with the text still being composed and runs a frame. What came of it is read from
 * the field and from told, which collects its messages in order. A field takes strokes after it
 * was tapped or given the focus.
 */
#include "engine/ui/draw.h"
#include "tests/engine/ui/screen.h"

namespace M {
namespace {

// Keeps the writing when a finger presses something else, where a plain TextField gives it up.
struct LastingField : TextField {
  bool Stays() const override { return true; }
  FIELDS(LastingField, TextField)
};

class FieldTest : public ScreenTest {
 protected:
  FieldTest() {
    auto box = Node("field", screen, {300, 88});
    field = box->object->Add<TextField>();
    field->text = Node("text", box, {300, 40})->object->Add<Text>();
    field->holder = Node("holder", box)->object->Add<Text>();
    field->onChange.Add([&](const std::string& text) { told.push_back(text); });
    // The "!" tells a submitted text from a changed one, so a single list shows the order of both.
    field->onSubmit.Add([&](const std::string& text) { told.push_back(text + "!"); });
    Frame();
  }
  // Within the one frame the text comes first and the keys after it.
  void Type(std::string typed, List<std::string> editing = {}, std::string composing = "") {
    List<Stroke> strokes;
    if (!typed.empty()) strokes.push_back({.text = typed});
    for (auto& key : editing) strokes.push_back({.key = key});
    Send(strokes, composing);
  }
  void Send(const List<Stroke>& strokes, std::string composing = "") {
    TheDeviceInput().typed = strokes;
    TheDeviceInput().composing = composing;
    Frame();
  }
  // What a keyboard sends, "/" after each frame: "<" takes a letter back, ">" and "^" are the keys to the right and to
  // the beginning, "!" the enter key, [한] is shown by an input method.
  void Play(std::string_view sent) {
    List<Stroke> strokes;
    std::string composing;
    const std::map<char, const char*> keys{{'<', "backspace"}, {'>', "right"}, {'^', "home"}, {'!', "enter"}};
    for (size_t i = 0; i < sent.size(); ++i) {
      // Exchange empties both, so a frame gets its own strokes and no others. Text being composed
      // has to be written again for each frame that shows it.
      if (sent[i] == '/') {
        Send(std::exchange(strokes, {}), std::exchange(composing, ""));
      } else if (sent[i] == '[') {
        const size_t end = sent.find(']', i);
        composing = sent.substr(i + 1, end - i - 1);
        i = end;
      } else if (auto key = keys.find(sent[i]); key != keys.end()) {
        strokes.push_back({.key = key->second});
      } else {
        // Neighbouring letters share one stroke, and a key, whose text is empty, ends it. This
        // also keeps the bytes of a letter such as é together, since they are appended one by one.
        if (strokes.empty() || strokes.back().text.empty()) strokes.emplace_back();
        strokes.back().text += sent[i];
      }
    }
    // What follows the last "/" gets a frame too, even if it is empty.
    Send(strokes, composing);
  }
  void Tap(Vec2 at) {
    Do({{Touch::Down, 1, at}});
    Do({{Touch::Up, 1, at}});
  }
  Ref<TextField> field;
  List<std::string> told;
};

TEST_F(FieldTest, TakesWhatIsTypedOnceItIsTapped) {
  Type("lost");
  EXPECT_EQ(field->Get(), "");
  EXPECT_TRUE(field->holder->object->Active());
  Tap({0, 0});
  Type("ab");
  // Puts the caret between a and b, so what follows is written in the middle.
  Type("", {"left"});
  Type("ก็");
  Type("", {"backspace"});  // a Thai letter goes with its sign
  EXPECT_EQ(field->Get(), "ab");
  Type("ㅎ");
  Type("", {"backspace"});
  EXPECT_EQ(field->text->text, "ab");
  EXPECT_FALSE(field->holder->object->Active());
  // The caret stands behind the a. Home and delete take that letter away, end and enter submit the
  // rest: "b", then "b!".
  Type("", {"home", "delete", "end", "enter"});
  EXPECT_EQ(told, (List<std::string>{"ab", "aก็b", "ab", "aㅎb", "ab", "b", "b!"}));
  Tap({0, 0});
  // A tap outside ends the writing, so the next word is lost.
  Tap({0, 300});
  Type("lost");
  EXPECT_EQ(field->Get(), "b");
}

TEST_F(FieldTest, TellsNothingWhileAnInputMethodComposes) {
  field->Focus();
  Type("", {}, "ㅎ");
  Type("", {}, "하");
  Type("", {}, "한");
  EXPECT_EQ(field->text->text, "한");
  EXPECT_TRUE(told.empty());
  // Set tells its change as well and so calls this handler again from within. The second Set finds
  // the same text and tells nothing, which ends the circle.
  field->onChange.Add([&](const std::string&) { field->Set("글"); });  // a handler may set the text
  Type("한");
  EXPECT_EQ(field->Get(), "글");
  EXPECT_EQ(told, (List<std::string>{"한", "글"}));
}

TEST_F(FieldTest, ReadsWhatKeyboardsSend) {
  // With a limit of 2, "도윤" has no room for ㅁ, but the keyboard believes it was written. The
  // backspace that comes together with 마 is therefore meant for ㅁ and must leave 윤 alone, while a
  // backspace without new text takes 윤.
  struct {
    int limit;
    const char *sent, *kept, *why;
  } cases[] = {
      {0, "ㄷ/<도/<됴/<동/<도유/<윤", "도윤", "a phone's keyboard replaces the syllable that grows"},
      {0, "teh/<<he /cat", "the cat", "and corrects words"},
      {2, "도/ㅇ/<유/<윤/ㅁ/<마/<만", "도윤", "letters without room are replaced first"},
      {2, "도/윤/ㅁ/</</민", "민", "but a backspace alone takes one that is seen"},
      {3, "abc/^/x", "abc", "a full field stays as it is"},
      {4, "abc/^/xyz", "xabc", "or takes what it has room for"},
      {0, "cafe\u0301/<<é", "café", "an accent is a letter of its own for them"},
      {0, "war/^/T/h/e/ ", "The war", "in the middle, too"},
      {0, "[마]/마[크]/[크]!", "마크!", "what an input method shows is written"},
      {0, "a!/b", "a!", "and the enter key ends the writing"},
  };
  for (auto& [limit, sent, kept, why] : cases) {
    field->limit = limit;
    field->Set("");
    field->Focus();
    // Emptying the field may have told something, so the list is cleared after it.
    told.clear();
    Play(sent);
    // An expected text with "!" is compared with the last message, which shows that it was
    // submitted. The others are compared with the field.
    EXPECT_EQ(std::string_view(kept).ends_with('!') ? told.back() : field->Get(), kept) << why;
    field->Leave();
  }
}

TEST_F(FieldTest, WritesWhatIsShownWhenAFingerLeavesIt) {
  auto other = Node("other", screen, {300, 88});
  other->pos = {0, 300};
  auto next = other->object->Add<TextField>();
  auto ok = Node("ok", screen, {300, 88});
  ok->pos = {0, -300};
  std::string read;
  ok->object->Add<Button>()->onClick.Add([&] { read = field->Get(); });
  Frame();
  Tap({0, 0});
  // 마 is written, 크 is still being composed. Finger down and up then come in one frame, and the
  // button's handler must already read both.
  Send({{.text = "마"}}, "크");
  Do({{Touch::Down, 1, {0, -300}}, {Touch::Up, 1, {0, -300}}});
  EXPECT_EQ(read, "마크") << "a quick tap, too";

  Tap({0, 0});
  Send({}, "요");
  field->Leave();
  // Even this much later the input method may hand out the 요 that Leave has written. The field
  // tapped meanwhile must not take it for its own.
  for (int i = 0; i < 100; ++i) Frame();
  Tap({0, 300});
  Send({{.text = "요"}});
  EXPECT_EQ(field->Get(), "마크요");
  EXPECT_EQ(next->Get(), "") << "it was handed out once more";
}

TEST_F(FieldTest, WritesWhatIsShownWhenAFingerPressesSomethingElseMeanwhile) {
  auto lasting = Node("lasting", screen, {300, 88})->object->Add<LastingField>();
  lasting->Focus();
  Send({{.text = "한"}}, "국");
  Do({{Touch::Down, 1, {0, 300}}});
  EXPECT_EQ(lasting->Get(), "한국");
  // This 국 was already written when the finger came down, so it is dropped. The new syllable
  // composed beside it must go on undisturbed.
  Send({{.text = "국"}}, "ㅅ");
  Send({}, "사");
  EXPECT_EQ(lasting->Get(), "한국") << "it was handed out once more, or the finger split what came next";
  Do({{Touch::Up, 1, {0, 300}}});
  Send({{.text = "사"}});
  EXPECT_EQ(lasting->Get(), "한국사");
}

TEST_F(FieldTest, WritesWhatIsShownBeforeALineEndsOrANoticeCoversIt) {
  field->lines = 3;
  field->Focus();
  // Enter writes the 글 being composed and, with three lines allowed, begins a new line. The 글 of
  // the next frame is the same one again and is dropped; 둘 is merely shown until the field is
  // hidden.
  Play("[한]/[글]!/글/[둘]");
  EXPECT_EQ(field->Get(), "글\n");
  field->object->SetActive(false);
  field->object->SetActive(true);
  EXPECT_EQ(field->Get(), "글\n둘");
}

TEST_F(FieldTest, PutsTheCaretWhereAFingerTaps) {
  auto& text = *field->text;
  text.align = Align::lt;
  text.wrap = true;
  field->lines = 4;
  for (auto& object : {field->object, text.object}) object->Get<Rect>()->size = {300, 180};
  // Aims just right of the left edge of the letter at this place and at half its height, so the
  // caret should land before it.
  const auto tapAt = [&](size_t place) {
    const Area at = text.Before(place);
    Tap(at.min + Vec2(2, at.size.y / 2));
  };
  field->Set("words that are too wide for it\n\nand on");
  Frame();
  ASSERT_LT(text.Before(28).min.y, text.Before(2).min.y) << "they need two lines";
  // 28 begins the second line, 30 is its end, 31 the empty line, 32 the start of the last line and
  // 38 the end of the text.
  for (size_t place : {0, 3, 28, 30, 31, 32, 38}) {
    tapAt(place);
    Type("|");
    EXPECT_EQ(field->Get().find('|'), place);
    Type("", {"backspace"});
  }
}

TEST_F(FieldTest, KeepsToItsLimits) {
  // The limit counts 𝄞 as two: "ab𝄞" needs 4 and loses the sign at 3. A line break too many is
  // left out while the letters behind it stay, and of emoji just what is a plain sign remains,
  // such as the 1 of a keycap.
  struct {
    int limit, lines;
    bool digits;
    const char *typed, *kept;
  } cases[] = {
      {0, 1, false, "a\nb\tc", "abc"},   {0, 2, false, "a\nb", "a\nb"},
      {3, 1, false, "abcd", "abc"},      {3, 1, false, "ab𝄞", "ab"},
      {4, 1, false, "ab𝄞", "ab𝄞"},       {0, 1, true, "1a2", "12"},
      {0, 2, false, "a\nb\nc", "a\nbc"}, {0, 1, false, "👍🏽♥️1️⃣★👨‍👩‍👧♪", "♥1★♪"}};
  for (auto& [limit, lines, digits, typed, kept] : cases) {
    field->Set("");
    field->limit = limit;
    field->lines = lines;
    field->digits = digits;
    field->Set(typed);
    EXPECT_EQ(field->Get(), kept);
  }
}

}
}
