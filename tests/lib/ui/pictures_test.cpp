// Screens as pictures, compared with those kept in pictures/. After a change that is meant: look at the new one below
// build/ and put it in the old one's place.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>

#include "engine/app/files.h"
#include "engine/app/frame.h"
#include "engine/picture/gpu.h"
#include "engine/ui/classes.h"
#include "lib/ui/classes.h"
#include "lib/ui/mui_manager.h"

namespace M {
namespace {

// A few odd pixels are allowed, a moved letter is not.
void ExpectAsKept(const std::string& name) {
  constexpr int slight = 40, few = 80;
  const std::string shown = PictureOfFrame();
  std::ifstream file("tests/lib/ui/pictures/" + name);
  const std::string kept(std::istreambuf_iterator<char>(file), {});
  int odd = 0, width = 0, height = 0, keptWidth = 0, keptHeight = 0;
  const auto now = ReadPng(shown, width, height);
  const auto before = kept.empty() ? std::vector<uint8_t>() : ReadPng(kept, keptWidth, keptHeight);
  if (now.size() == before.size())
    for (size_t i = 0; i < now.size(); i += 4) {
      int most = 0;
      for (size_t channel = i; channel < i + 3; ++channel)
        most = std::max(most, std::abs(now[channel] - before[channel]));
      odd += most > slight;
    }
  if (now.size() == before.size() && odd <= few) return;
  std::filesystem::create_directories("build/pictures");
  std::ofstream("build/pictures/" + name) << shown;
  ADD_FAILURE() << name << ": " << odd << " pixels differ; see build/pictures/" << name;
}

class PicturesTest : public testing::Test {
 protected:
  PicturesTest() {
    RegisterEngine(), RegisterScreens();
    App::Begin({.window = false, .frame = .05f});
  }
  ~PicturesTest() override { App::End(); }
  static void Pass(int frames) {
    while (frames-- > 0) App::Step();
  }
};

TEST_F(PicturesTest, EveryWidgetInEveryState) {
  auto canvas = Object::New("canvas");
  canvas->Add<Rect>(), canvas->Add<Canvas>();
  Object::Copy(Resources::Template("ui/sheet"), canvas);
  Pass(2);
  ExpectAsKept("widgets.png");
}

TEST_F(PicturesTest, AQuestionInThreeLanguages) {
  struct {
    const char *name, *title, *text, *ok, *cancel;
  } cases[] = {
      {"question_en.png", "Set sail?", "The boat to Coral Reef leaves now.\nYour garden waits until you are back.",
       "Set sail", "Stay"},
      {"question_ko.png", "출항할까요?", "산호초로 가는 배가 지금 떠납니다.\n정원은 당신이 돌아올 때까지 기다립니다.",
       "출항", "머무르기"},
      {"question_th.png", "ออกเรือไหม", "เรือไปแนวปะการังกำลังจะออกแล้ว\nสวนของคุณจะรอจนกว่าคุณจะกลับมา", "ออกเรือ", "อยู่ต่อ"},
  };
  for (auto& [name, title, text, ok, cancel] : cases) {
    MUIManager::ShowConfirm(title, text, ok, cancel, {}, {});
    Pass(15);
    ExpectAsKept(name);
    MUIManager::CloseAllPopup();
  }
}

}
}
