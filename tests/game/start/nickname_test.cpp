/*
 * Checks what the nickname field makes of typed text and that it is ready for typing without a
 * click. The fixture starts the app without a window and opens the screen. Typed then feeds a text
 * to the field in one go or character by character, and both ways must end in the same name.
 */
#include <gtest/gtest.h>

#include "engine/app/app.h"
#include "engine/app/driver.h"
#include "game/data/config/people.h"
#include "game/start/nickname_ui.h"
#include "game/start/prepare.h"
#include "game/world/needs.h"
#include "lib/ui/mui_manager.h"

namespace {

struct Nickname : testing::Test {
  Nickname() {
    PrepareGame();
    App::Begin({.window = false, .frame = .05f});
    // With these limits "A very long name" is cut after 12 characters, and the blank then left at
    // the end goes too. Seven Korean syllables are cut to six.
    ConfigManager::ASCII_NICK_MAX = 12;
    ConfigManager::UNICODE_NICK_MAX = 6;
    screen = MUIManager::AddAbsoluteUI<NickNameUI>();
  }
  ~Nickname() override { App::End(); }
  std::string Typed(std::string_view text, bool atOnce) {
    TextField& field = *screen->if_nickname;
    field.Set("");
    if (atOnce) {
      field.Set(text);
      return field.Get();
    }
    for (size_t i = 0, length; i < text.size(); i += length) {
      // Steps over whole UTF-8 characters: one byte for ASCII, otherwise three, which is right for
      // Korean syllables. Test texts with characters of two or four bytes would be torn apart.
      length = static_cast<unsigned char>(text[i]) < 0x80 ? 1 : 3;
      field.Set(field.Get() + std::string(text.substr(i, length)));
    }
    return field.Get();
  }
  Lease<NickNameUI> screen;
};

TEST_F(Nickname, KeepsOneBlankBetweenWordsAndNoMoreThanFits) {
  const struct {
    const char *typed, *name;
  } cases[] = {{"Big", "Big"},
               {"  Big   Name  ", "Big Name"},
               {"A very long name", "A very long"},
               {"가나다라마바사", "가나다라마바"},
               {"Big 가나", "Big 가나"},
               {"   ", ""}};
  for (auto& [typed, name] : cases)
    for (bool atOnce : {true, false}) EXPECT_EQ(Typed(typed, atOnce), name) << typed << atOnce;
}

TEST_F(Nickname, IsWrittenWithoutAClickIntoTheField) {
  WorldNeeds::tutorialStep = [] { return 0; };
  screen->SetData();
  EXPECT_TRUE(screen->if_nickname->Focused());
  Driver::Tap("375,100");
  Driver::Frames(2);
  EXPECT_TRUE(screen->if_nickname->Focused()) << "also after a tap that was still meant for a talk";
}

}
