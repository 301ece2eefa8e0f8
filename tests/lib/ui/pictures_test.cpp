/*
 * Lets the interface run for some frames without a window and then hands the path of a kept
 * picture to ExpectAsKept, once for the widget sheet and once for each language of a question. The
 * fixture registers the classes before it begins the app, and Pass moves it on by .05 seconds a
 * frame.
 */
#include "engine/app/resources.h"
#include "engine/ui/classes.h"
#include "lib/ui/classes.h"
#include "lib/ui/mui_manager.h"
#include "tests/kept.h"

namespace M {
namespace {

class PicturesTest : public testing::Test {
 protected:
  PicturesTest() {
    RegisterEngine();
    RegisterScreens();
    App::Begin({.window = false, .frame = .05f});
  }
  ~PicturesTest() override { App::End(); }
  static void Pass(int frames) {
    while (frames-- > 0) App::Step();
  }
};

TEST_F(PicturesTest, EveryWidgetInEveryState) {
  auto canvas = Object::New("canvas");
  canvas->Add<Rect>();
  canvas->Add<Canvas>();
  Object::Copy(Resources::Template("ui/sheet"), canvas);
  Pass(2);
  ExpectAsKept("tests/lib/ui/pictures/widgets.png");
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
    ExpectAsKept(std::string("tests/lib/ui/pictures/") + name);
    // The next question would otherwise open over this one, and both would be in its picture.
    MUIManager::CloseAllPopup();
  }
}

}
}
