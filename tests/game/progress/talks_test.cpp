/*
 * Plays small talks from a text table and checks the script shown after each tap. A talk starts
 * with Show, moves on by OnClickNext, may branch at a choice into the talk of another key, and at
 * its end runs the callback given to Show. Only one runs at a time, so the fixture closes whatever
 * is left before the data goes.
 */
#include "game/data/data_control.h"
#include "game/presentation/model_viewer_ui.h"
#include "game/progress/talk/talk_control.h"
#include "game/progress/talk/talking_ui.h"
#include "tests/game/ui/screens.h"

namespace {

struct Talks : ScreensOfGame {
  Talks() {
    DataControl::Init();
    // Lines that begin with @ name a speaker and a side, those with # offer a choice: the key of
    // the talk to go on with, then its label. What stands after the choices is not reached.
    TalkControl::Set(R"([
      {"key":"HI","en":["@ELDER,L","One.","Two.","Three.","#YES,Of course",
                        "#LATER,Not before I have seen what the tide has left on the beach","#NO,Not now","never said"],
                  "ko":["@ELDER,L","하나."]},
      {"key":"#YES","en":["@USER,R","Thank you."]}])");
  }
  ~Talks() override {
    TalkControl::Close();
    DataControl::Dispose();
  }
  void Next(float after = 0.5f) {
    Pass(after);
    if (TalkControl::talkingUI) TalkControl::talkingUI->OnClickNext(false);
  }
  static std::string Said() {
    const auto boxes = TalkControl::talkingUI->talkingBoxContainer->Children();
    return boxes.empty() ? "" : boxes.back()->Get<TalkingBox>()->tf_script->text;
  }
};

TEST_F(Talks, GoOnWithEachTapAndBranch) {
  int ended = 0;
  ASSERT_TRUE(TalkControl::Show("HI", [&] { ++ended; }));
  EXPECT_FALSE(TalkControl::Show("HI", [&] { ended += 10; })) << "one at a time";
  const auto talk = TalkControl::talkingUI;
  EXPECT_EQ(Said(), "One.") << "with the speaker before it";
  EXPECT_TRUE(talk->leftFigure->object->Active()) << "who is seen, for nobody is painted";
  Pass(1);
  Picture("talk");
  Next();
  EXPECT_EQ(Said(), "Two.");
  Next(0.3f);
  EXPECT_EQ(Said(), "Two.") << "too quick";
  // An ignored tap does not start the wait anew: 0.3 + 0.15 = 0.45 seconds after the last tap that
  // counted, this one is taken.
  Next(0.15f);
  EXPECT_EQ(Said(), "Three.");
  Pass(1);
  EXPECT_EQ(talk->talkingBoxContainer->Children().size(), 2u);
  Next();
  EXPECT_EQ(talk->choiceContainer->Children().size(), 3u);
  Next();
  EXPECT_EQ(talk->state, TalkingUI::CHOICE);
  Pass(0.5f);
  Picture("talk_choice");
  EXPECT_GE(Driver::Where("choiceScrollViewGO").min.y, Driver::Where("\"Two.\"").Max().y) << "it can still be read";
  EXPECT_GT(Driver::Where("choiceScrollViewGO").min.x, 375) << "and the face is free";
  // The picked branch belongs to the same talk, so ended stays 0 until the branch's own last line
  // has been tapped away.
  talk->choiceContainer->Children()[0]->Get<TalkingChoiceItemUI>()->OnClickItem();
  Pass(0.1f);
  EXPECT_EQ(Said(), "Thank you.");
  EXPECT_EQ(ended, 0);
  Next();
  EXPECT_EQ(ended, 1);
  EXPECT_FALSE(TalkControl::talkingUI);
}

TEST_F(Talks, SpeakTheLanguageOfNow) {
  for (auto [language, said] : {std::pair("KO", "하나."), {"DE", "One."}}) {
    MLocaleManager::SetISOCode(language);
    TalkControl::Show("HI", {});
    EXPECT_EQ(Said(), said) << "English where there is nothing else";
    TalkControl::Close();
  }
  // The language outlives the fixture, so it is put back for the tests that follow.
  MLocaleManager::SetISOCode("EN");
}

TEST_F(Talks, EndAtOnceWithoutLines) {
  int ended = 0, told = 0;
  LogTo([&](Level, std::string_view line) { told += line.ends_with("not found key : NOBODY"); });
  EXPECT_TRUE(TalkControl::Show("NOBODY", [&] { ++ended; }));
  // The listener holds a reference to told and must be gone before the test returns.
  LogTo({});
  EXPECT_EQ(ended, 1);
  EXPECT_EQ(told, 1);
  EXPECT_FALSE(TalkControl::talkingUI);
}

}
