/*
 * Opens, hides and closes screens, popups, covers and toasts through the static calls of
 * MUIManager and checks who is seen, who hears events and who gets the back key. Tests build small
 * patterns of their own, hand them to the manager and let time pass, since much of the work is
 * done in later frames. The manager's state is shared by all tests, so the fixture's destructor
 * empties it before the app ends. What is checked right after a call, with no time between, has to
 * happen within that call.
 */
#include <gtest/gtest.h>

#include "engine/app/files.h"
#include "engine/app/frame.h"
#include "engine/picture/draw.h"
#include "engine/ui/classes.h"
#include "engine/ui/draw.h"
#include "lib/app/android_control.h"
#include "lib/app/property.h"
#include "lib/ui/classes.h"
#include "lib/ui/covers.h"
#include "lib/ui/mui_manager.h"
#include "lib/ui/popups.h"

namespace M {
namespace {

struct Page : MUIItem {  // a screen that hears a model
  int heard = 0, missed = 0;
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { ++heard; }
  void Missed() override { ++missed; }
  FIELDS(Page, MUIItem)
};
struct Duel : MUIItem {
  FIELDS(Duel, MUIItem)
};
struct Shop : MUIItem {  // a screen that hears an event
  // Static, so it counts over all shops and outlives them; a test sets it to 0 before it counts.
  static inline int heard = 0;
  void OnGold() { ++heard; }
  FIELDS(Shop, MUIItem)
};
struct Island : RefreshableData<Island> {
  int huts = 0;
  FIELDS(Island, huts)
};

class ScreensTest : public testing::Test {
 protected:
  static void SetUpTestSuite() {
    RegisterEngine();
    RegisterScreens();
    Register<Page, Duel, Shop>();
  }
  ScreensTest() { App::Begin({.window = false, .frame = .05f}); }
  // The test's body has returned by now and its locals are gone, so handlers that hold references
  // to them must go before the closing calls, which could still fire them.
  ~ScreensTest() override {
    MUIManager::OnCloseAllPopup.Clear();
    MUIManager::OnAllPopupClosed.Clear();  // they speak of the test's own things
    MUIManager::CloseAllUIImmediately();
    MUIManager::CloseAllAbsoluteUIContainer();
    App::End();
  }
  // Names the pattern after its type, which is how Popups() can tell the screens apart. With hides
  // above 0 the screen fades out for that many seconds when it closes; with 0 its transition stays
  // as it was made.
  template <class T> static Ref<Object> Pattern(float hides = 0) {
    auto pattern = Object::NewPattern(std::string(TypeName<T>()));
    pattern->Add<Rect>()->size = {100, 100};
    auto& transition = pattern->Add<T>()->transition;
    if (hides > 0) {
      transition.hideMotionType = TRANSITION_TYPE::ALPHA;
      transition.hideDuration = hides;
    }
    return pattern;
  }
  static void Pass(float seconds) {
    // The .001 absorbs the rounding of the summed steps: .5 seconds are ten frames, whether the
    // sum ends just below .5 or just above.
    for (float time = 0; time < seconds - .001f; time += .05f) App::Step();
  }
  static std::string Popups() {  // those that are seen, from the back to the front
    std::string names;
    for (auto& child : MUIManager::Instance()->PopupCanvasTrans->object->Children())
      if (child->Active()) names += child->name + " ";
    return names;
  }
  // Waits two frames, so that the node has its place and covers have had their chance to come or
  // go, then puts press and release into one single frame.
  static void Tap(Ref<Object> node) {
    Pass(.1f);
    const Vec2 at = Ui::ToPixel(node->Pos());
    TheDeviceInput().touches = {{Touch::Down, 0, at}, {Touch::Up, 0, at}};
    App::Step();
  }
};

TEST_F(ScreensTest, TheDimLiesBeneathTheTopPopup) {
  std::string told;
  MUIManager::OnAllPopupClosed.Add([&] { told += "none "; });
  MUIManager::OnCloseAllPopup.Add([&] { told += "all "; });
  auto first = MUIManager::ShowPopup(Pattern<Page>()), second = MUIManager::ShowPopup(Pattern<Duel>());
  Pass(.5f);
  // The dim is a child of the same canvas, so its place in the list shows what it darkens: Page
  // behind it, Duel before it.
  EXPECT_EQ(Popups(), "Page Dim Duel ");
  EXPECT_EQ(MUIManager::CurrentPopup(), second);
  EXPECT_EQ(MUIManager::PrevPopup(), first);
  EXPECT_EQ(second->Depth(), 2);

  first->Close();  // not the top one
  Pass(.5f);
  EXPECT_EQ(Popups(), "Dim Duel ");
  second->OnDimClick();
  Pass(.5f);
  EXPECT_EQ(Popups(), "");
  // Closing one by one tells "none" when the last popup goes, but not "all", which belongs to
  // CloseAllPopup.
  EXPECT_EQ(std::exchange(told, ""), "none ");

  MUIManager::CloseAllPopup();
  MUIManager::ShowPopup(Pattern<Page>());
  MUIManager::ShowPopup(Pattern<Duel>());
  // One of the two popups outlasts this call, so "none" has to wait for the closing call after it.
  MUIManager::CloseAllPopup<Duel>();
  EXPECT_EQ(MUIManager::PopupCount(), 1);
  MUIManager::CloseAllPopup();
  EXPECT_EQ(told, "all all none ");
}

TEST_F(ScreensTest, AreDrawnForTheScreenOfTheSettings) {
  // Ends the app that the fixture began and begins another with these settings; the fixture's
  // destructor ends the last one. The properties are forgotten in between, so that values read
  // earlier don't stand in for the new ones.
  const auto widthFor = [](const char* width, const char* height) {
    App::End();
    MProperty::Forget();
    App::Begin({.window = false, .frame = .05f, .set = {{"ScreenWidth", width}, {"ScreenHeight", height}}});
    const auto camera = MUIManager::Instance()->UICamera;
    EXPECT_EQ(camera->size, Ui::design.y / 2);
    return Ui::Size().x;
  };
  // Both screens have the same proportions, the second being half of the first each way. The width
  // still follows the setting, 1500 and then 750, while the camera keeps half the design height.
  EXPECT_EQ(widthFor("1500", "2668"), 1500);
  EXPECT_EQ(widthFor("750", "1334"), 750);
  // The sizes set here must not reach the tests that follow.
  MProperty::Forget();
}

TEST_F(ScreensTest, TheDimLiesRightWhileAnotherPopupIsClosing) {
  // Its fade takes .2 seconds, so it is still in the canvas when the next two open, and gone when
  // the order is checked.
  auto closing = MUIManager::ShowPopup(Pattern<Shop>(.2f));
  Pass(.1f);
  closing->Close();
  MUIManager::ShowPopup(Pattern<Page>());
  MUIManager::ShowPopup(Pattern<Duel>());
  Pass(.5f);
  EXPECT_EQ(Popups(), "Page Dim Duel ");
}

TEST_F(ScreensTest, APhonesBackKeyClosesTheNewestPopup) {
  bool isLeft = false;
  // Added before the popups, this handler stands for the app's own answer to the key and must not
  // be reached while a popup is there to take it.
  AndroidControl::AddBackButtonEvent([&] { isLeft = true; });
  auto first = MUIManager::ShowPopup(Pattern<Page>());
  MUIManager::ShowPopup(Pattern<Duel>());
  MUIManager::ShowPopup(Pattern<Page>());
  // The oldest goes first, out of order. Two presses then close the newest Page and the Duel, and
  // the third must reach the handler instead of being spent on the popup that closed by itself.
  first->Close();
  Pass(.5f);
  for (const char* left : {"Dim Duel ", ""}) {
    AndroidControl::OnClickBackButton();
    Pass(.5f);
    EXPECT_EQ(Popups(), left);
  }
  EXPECT_FALSE(isLeft);
  AndroidControl::OnClickBackButton();
  EXPECT_TRUE(isLeft) << "whoever has closed waits for no key";
}

TEST_F(ScreensTest, APopupThatOpensWhileAllCloseStays) {
  auto popup = MUIManager::ShowPopup(Pattern<Page>());
  int none = 0;
  MUIManager::OnAllPopupClosed.Add([&] { ++none; });
  Lease<MUIItem> next;
  // Runs in the midst of CloseAllPopup. The popup opened here must neither be swept away with the
  // others nor be overlooked when the manager decides whether all are closed.
  popup->OnRemoveEvent.Add([&] { next = MUIManager::ShowPopup(Pattern<Duel>()); });
  MUIManager::CloseAllPopup();
  EXPECT_TRUE(next);
  EXPECT_EQ(MUIManager::CurrentPopup(), next);
  EXPECT_EQ(none, 0);
  next->OnBack();
  // Only now is the last popup gone, so the event comes once and not a second time for the earlier
  // call.
  EXPECT_EQ(none, 1);
}

TEST_F(ScreensTest, APopupHiddenWithItsSceneLeavesDimAndBackKeyToOthers) {
  auto covered = MUIManager::ShowPopup(Pattern<Page>());
  // Hidden is not closed: the popup can come back, but until then it gets neither the dim nor the
  // back key.
  covered->Hide();
  Pass(.5f);
  EXPECT_EQ(Popups(), "");
  EXPECT_FALSE(MUIManager::TakesBack());

  auto question = MUIManager::ShowPopup(Pattern<Duel>());
  Pass(.5f);
  EXPECT_EQ(Popups(), "Dim Duel ");
  question->Close();
  Pass(.5f);
  EXPECT_EQ(Popups(), "") << "it doesn't come forward";
  covered->Show();
  Pass(.5f);
  EXPECT_EQ(Popups(), "Dim Page ");
  EXPECT_EQ(MUIManager::TakesBack(), covered);
}

TEST_F(ScreensTest, TheBackKeyClosesWhatLiesOnTop) {
  // It doesn't set takesBack, so the key passes it by: TakesBack() is empty at the end although
  // this one is still open.
  MUIManager::AddAbsoluteUI(Pattern<Duel>());  // the head-up display
  auto talk = MUIManager::AddAbsoluteUI(Pattern<Page>());
  talk->takesBack = true;
  auto question = MUIManager::ShowPopup(Pattern<Duel>());
  Pass(.1f);
  EXPECT_EQ(MUIManager::TakesBack(), question);
  question->OnBack();
  EXPECT_EQ(MUIManager::TakesBack(), talk);
  // The talk is still open and still has takesBack set, but while the absolute screens are
  // switched off it can't be given the key.
  MUIManager::SetActiveAbsoluteUI(false);
  EXPECT_FALSE(MUIManager::TakesBack());
  MUIManager::SetActiveAbsoluteUI(true);
  talk->OnBack();
  EXPECT_FALSE(MUIManager::TakesBack());
}

TEST_F(ScreensTest, WhoComesBackIsToldOnceOfWhatHeMissed) {
  auto model = Make<Island>();
  auto shop = MUIManager::AddUI<Page>(Pattern<Page>());
  shop->RegistRefreshableData(model);
  // The first round changes nothing, so there is nothing to tell. The second makes two changes
  // while the page is hidden and expects one call of Missed(), not two.
  for (const int changes : {0, 2}) {
    shop->Hide();
    Pass(.1f);
    for (int i = 0; i < changes; ++i) model->Refresh();
    shop->Show();
    Pass(.1f);
    EXPECT_EQ(shop->missed, changes ? 1 : 0);
  }
  // What came while it was hidden is not delivered later as single changes.
  EXPECT_EQ(shop->heard, 0);
}

TEST_F(ScreensTest, APooledScreenHearsEachEventOnceWithNothingRemoved) {
  Shop::heard = 0;
  const auto pattern = Pattern<Shop>();
  Event<> gold;
  for (int i = 0; i < 3; ++i) {
    auto shop = MUIManager::AddUI<Shop>(pattern);
    // Each round adds a handler for its shop and removes none. If the one of the round before were
    // still alive, the second round would take the count from 1 to 3 instead of 2; after three
    // rounds the event holds one.
    gold.Add({shop, &Shop::OnGold});
    gold();
    EXPECT_EQ(Shop::heard, i + 1);
    shop->Close();
    Pass(.1f);
    gold();
    EXPECT_EQ(Shop::heard, i + 1) << "silent in the pool";
  }
  EXPECT_EQ(gold.Count(), 1u);
}

TEST_F(ScreensTest, GroupsCoverEachOther) {
  auto model = Make<Island>();
  auto shop = MUIManager::AddUI<Page>(Pattern<Page>());
  shop->RegistRefreshableData(model);
  Pass(.1f);
  model->Refresh();
  EXPECT_EQ(shop->heard, 1);

  // The new group lies over the one with the shop, which goes inactive but keeps its registration:
  // it hears the model again, for a count of 2, once the group above has ended.
  MUIManager::OpenNewUIContainer();
  Pass(.1f);
  model->Refresh();
  EXPECT_EQ(shop->heard, 1) << "a covered screen hears nothing";
  DisappearAlertUI::Create("Saved");  // comes and goes, and must not end the group
  Pass(3);
  EXPECT_EQ(MUIManager::UIContainerCount(), 2);
  auto duel = MUIManager::AddUI(Pattern<Duel>());
  Pass(.1f);
  EXPECT_FALSE(shop->object->Active());
  duel->Close();  // its last lasting screen
  Pass(.1f);
  EXPECT_EQ(MUIManager::UIContainerCount(), 1);
  ASSERT_TRUE(shop);
  EXPECT_TRUE(shop->object->Active());
  model->Refresh();
  EXPECT_EQ(shop->heard, 2);

  MUIManager::SwitchUI(Pattern<Duel>());
  // Each switch replaces what the group holds instead of opening another, so the count stays at 1
  // and the handle to the shop is empty.
  MUIManager::SwitchUI(Pattern<Page>());
  EXPECT_EQ(MUIManager::UIContainerCount(), 1);
  EXPECT_FALSE(shop);
}

TEST_F(ScreensTest, WhoWasHiddenForItsOwnReasonsStaysHidden) {
  auto hud = MUIManager::AddAbsoluteUI(Pattern<Page>()), duel = MUIManager::AddAbsoluteUI(Pattern<Duel>());
  Pass(.1f);
  duel->Hide();
  Pass(.1f);
  // The order matters: duel is hidden by its own call before all are hidden, so showing all may
  // bring back hud but not duel.
  MUIManager::HideAllUI();
  Pass(.1f);
  EXPECT_FALSE(hud->object->Active());
  MUIManager::ShowAllUI();
  Pass(.1f);
  EXPECT_TRUE(hud->object->Active());
  EXPECT_FALSE(duel->object->Active());
}

TEST_F(ScreensTest, APooledScreenStartsAnew) {
  auto pattern = Pattern<Page>(.3f);
  auto model = Make<Island>();
  auto page = MUIManager::AddUI<Page>(pattern);
  int shown = 0;
  page->OnShowEvent.Add([&] { ++shown; });
  page->RegistRefreshableData(model);
  Pass(.1f);
  EXPECT_EQ(shown, 1);

  page->Close();
  Pass(.1f);
  // The fade takes .3 seconds and .1 have passed, so this catches the page before it is removed.
  // It has to stay alive past the moment when the fade would have ended.
  page->Show();  // before it was gone: it lives on, unknown to the manager
  Pass(.5f);
  ASSERT_TRUE(page);
  EXPECT_EQ(page->UIState(), UI_STATE::SHOW);
  // Kept to compare addresses: the handle empties when the page closes, while its object waits in
  // the pool.
  Object* const object = page->object.Get();
  page->Close();
  Pass(.5f);
  EXPECT_FALSE(page);

  auto again = MUIManager::AddUI<Page>(pattern);
  EXPECT_EQ(again->object.Get(), object) << "from the pool";
  Pass(.1f);
  model->Refresh();
  EXPECT_EQ(again->heard, 0);
  // The first showing and the one during the fade make two. The third, out of the pool, isn't
  // counted, because neither the handler nor the model's registration came along with the object.
  EXPECT_EQ(shown, 2);
}

TEST_F(ScreensTest, APooledListBeginsAtItsTop) {
  auto pattern = Pattern<Page>();
  auto rows = Object::New("rows", pattern)->Add<Rect>();
  rows->size = {100, 500};
  pattern->Add<Scroll>()->content = rows;
  // The parameter's type is deduced, so Get needs the word template before it to be read as a
  // template and not as a comparison.
  const auto place = [](const auto& page) { return page->object->template Get<Scroll>()->content->pos; };
  auto page = MUIManager::AddUI(pattern);
  Pass(1);
  const Vec2 top = place(page);
  // A share of 0 is the bottom end. The rows are 500 high and the screen 100, so there is far more
  // than 100 to scroll.
  page->object->Get<Scroll>()->SetShare({0, 0});
  EXPECT_GT(place(page).y, top.y + 100);
  page->Close();
  Pass(.1f);
  auto again = MUIManager::AddUI(pattern);
  Pass(1);
  EXPECT_EQ(place(again), top);
}

TEST_F(ScreensTest, ARemovalMayOpenTheSameScreen) {
  auto pattern = Pattern<Page>();
  auto model = Make<Island>();
  auto page = MUIManager::AddUI<Page>(pattern);
  Lease<Page> next;
  // Runs while the page is being removed. The new page comes from the same pattern and must not
  // lose its registration to the clearing up of the old one; a count of 1 shows that it is neither
  // lost nor doubled.
  page->OnRemoveEvent.Add([&] {
    next = MUIManager::AddUI<Page>(pattern);
    next->RegistRefreshableData(model);
  });
  page->Dispose();
  Pass(.1f);
  ASSERT_TRUE(next);
  model->Refresh();
  EXPECT_EQ(next->heard, 1);
}

TEST_F(ScreensTest, AnswersMayOpenFurtherQuestions) {
  std::string said;
  // The word is kept as a pointer, which is fine for the literals passed here, as they live as
  // long as the program.
  const auto say = [&](const char* word) { return [&said, word] { said += std::string(word) + " "; }; };
  MUIManager::ShowConfirm("1", say("ok"), [&] { MUIManager::ShowConfirm("2", say("second"), say("no")); });
  Pass(.5f);
  MUIManager::CurrentPopup()->OnBack();  // the back key is a no
  Pass(.5f);
  ASSERT_EQ(MUIManager::PopupCount(), 1);
  auto second = MUIManager::GetPopup<MConfirm>();
  EXPECT_EQ(second->tf_description->text, "2") << "a title alone has no ribbon";
  EXPECT_FALSE(second->titleGO->Active());
  Tap(second->tf_ok->object);
  Tap(second->tf_ok->object);  // while it fades, it takes no second answer
  Pass(.5f);
  EXPECT_EQ(said, "second ");
  EXPECT_EQ(MUIManager::PopupCount(), 0);

  MUIManager::ShowConfirm("3",
                          [] {
                            // Closes the very question that is being answered. When the answer
                            // returns, the question must not take the alert opened after it down
                            // as well.
                            MUIManager::CloseAllPopup();
                            MUIManager::ShowAlert("4", "", {});
                          },
                          {});
  MUIManager::GetPopup<MConfirm>()->OnOK();
  Pass(.5f);
  ASSERT_TRUE(MUIManager::GetPopup<MAlert>()) << "what an answer opens stays";
  EXPECT_EQ(MUIManager::GetPopup<MAlert>()->tf_description->text, "4");

  MUIManager::CloseAllPopup();
  // While this is set an alert isn't opened at all. The flag is static, so it is put back at once
  // for the tests to come.
  MUIManager::IgnoreAlert = true;
  MUIManager::ShowAlert("5", "", say("never"));
  MUIManager::IgnoreAlert = false;
  EXPECT_EQ(MUIManager::PopupCount(), 0);
}

TEST_F(ScreensTest, TheTermsAreAgreedToOnce) {
  // The agreement is stored persistently, so one from an earlier run would answer the first
  // question unasked.
  MProperty::Get("ApplicationManager", MProperty::PERSISTANT).Remove(ConfirmConditionPopup::CONDITIONS_KEY);
  std::string answers;
  const Callback<bool> ask = [&](bool agreed) { answers += agreed ? "yes " : "no "; };
  const auto popup = [] { return MUIManager::GetPopup<ConfirmConditionPopup>(); };
  ConfirmConditionPopup::CheckCondition(ask);
  // A no is answered but not remembered, so the next check asks again. The yes is remembered: the
  // third check answers without a popup, which gives "no yes yes".
  popup()->OnClickCancel();
  ConfirmConditionPopup::CheckCondition(ask);
  ASSERT_TRUE(popup());
  popup()->OnClickOK();
  ConfirmConditionPopup::CheckCondition(ask);
  EXPECT_FALSE(popup());
  EXPECT_EQ(answers, "no yes yes ");
}

TEST_F(ScreensTest, CoversCatchTouchesAtOnce) {
  auto button = Object::New("button", MUIManager::Instance()->UICanvasTrans->object);
  button->Add<Rect>()->size = {100, 100};
  int taps = 0;
  button->Add<Button>()->onClick.Add([&] { ++taps; });
  // Returns the taps since the last look and sets them back to 0, so each expectation stands for
  // itself.
  const auto tap = [&] {
    Tap(button);
    return std::exchange(taps, 0);
  };
  EXPECT_EQ(tap(), 1);
  // A curtain that can't be seen and takes no time to come must still keep touches from the
  // button.
  MUIManager::ShowCurtain({0, 0, 0, 0}, 0);
  EXPECT_EQ(tap(), 0);
  MUIManager::CloseCurtain(0);
  EXPECT_EQ(tap(), 1);
  MUIManager::showLoading(5, true);
  EXPECT_EQ(tap(), 0);
  MUIManager::ShowAlert("Connection lost", "", [&] { ++taps; });
  Pass(.5f);
  Tap(MUIManager::GetPopup<MAlert>()->tf_ok->object);
  EXPECT_EQ(std::exchange(taps, 0), 1) << "an alert can be answered whatever else is waited for";
  Pass(.5f);
  // Answering the alert doesn't end the loading beneath it, so the button is still covered.
  EXPECT_EQ(tap(), 0);
  const auto ring = Object::All<MLoading>()[0]->ring;
  EXPECT_TRUE(ring->ActiveInTree());
  MUIManager::hideLoading();
  EXPECT_FALSE(ring->ActiveInTree()) << "it would lie on the answer";
  Pass(.3f);
  EXPECT_EQ(tap(), 1);
  DisappearAlertUI::Create("A line above all, but out of the way");
  EXPECT_EQ(tap(), 1);
}

TEST_F(ScreensTest, ACoverThatComesAndGoesCostsNoButtonItsTap) {
  const std::pair<std::function<void()>, std::function<void()>> covers[] = {
      {[] { MUIManager::ShowCurtain({0, 0, 0, 0}, 0); }, [] { MUIManager::CloseCurtain(.2f); }},
      {[] { MUIManager::showLoading(0, true); }, [] { MUIManager::hideLoading(); }}};
  for (auto& [cover, uncover] : covers) {
    int taps = 0;
    const auto button = [](Callback<> click) {
      auto made = Object::New("button", MUIManager::Instance()->UICanvasTrans->object);
      made->Add<Rect>()->size = {100, 100};
      made->Add<Button>()->onClick.Add(std::move(click));
      return made;
    };
    // Declared first because the first button's click refers to it; it is filled before anything
    // is tapped. Both buttons lie at the same place.
    Ref<Object> opened;
    const Ref<Object> opens = button([&] { opened->SetActive(true); });
    opened = button([&] { ++taps; });
    opened->SetActive(false);
    Tap(opens);
    cover();  // as a page does that asks for what it shows
    Tap(opens);
    uncover();
    // With the two frames that Tap waits, .25 seconds lie between uncovering and the touch, more
    // than the .2 the curtain needs to go. The cover must not make the button count as newly
    // shown.
    Pass(.15f);
    Tap(opened);
    EXPECT_EQ(taps, 1) << "it has been there long enough for a thumb that taps on";
    opened->DestroyNow();
    opens->DestroyNow();
    Pass(.5f);
  }
}

TEST_F(ScreensTest, AToastStaysOnTheScreen) {
  for (auto [text, lines] :
       {std::pair("Saved", 1), {"The server goes down in five minutes: please find a safe place for the night.", 2}}) {
    const auto toast = DisappearAlertUI::Create(text);
    Pass(.3f);
    const auto& shown = *toast->tf_title;
    EXPECT_LT(shown.object->Get<Rect>()->Size().x, Ui::Size().x - 60);
    // The height the text asks for, divided by the height of a line, tells how many lines it is
    // broken into: one for the short text, two for the long.
    EXPECT_NEAR(shown.Wants(shown.object->Get<Rect>()->Size()).y, shown.px * shown.line * static_cast<float>(lines), 2);
  }
}

TEST_F(ScreensTest, ToastsStandBelowEachOther) {
  const auto older = DisappearAlertUI::Create("Saved"), newer = DisappearAlertUI::Create("Sent");
  Pass(.3f);
  EXPECT_LT(older->tf_title->object->Pos().y, newer->tf_title->object->Pos().y - 60);
  const float place = older->tf_title->object->Pos().y;
  // Repeats the newer text, so the toast that showed it goes within the call and the new one takes
  // its place; the older one must not move a second time.
  DisappearAlertUI::Create("Sent");
  EXPECT_FALSE(newer->tf_title->object->ActiveInTree()) << "what is said again is said once";
  Pass(.1f);
  EXPECT_NEAR(older->tf_title->object->Pos().y, place, 1) << "and pushes nobody away";
}

TEST_F(ScreensTest, SeesToItsTransitions) {
  auto pattern = Pattern<Page>();
  auto& transition = pattern->Get<Page>()->transition;
  transition.showMotionType = TRANSITION_TYPE::SCALE;
  transition.showDuration = .2f;
  transition.transitionEndVector = Vec3(1);
  auto page = MUIManager::AddUI(pattern);
  // It begins tiny and transparent, so that it isn't seen at full size before the transition has
  // had its first frame.
  EXPECT_EQ(page->object->Scale(), Vec3(.01f));
  EXPECT_EQ(page->canvasGroup()->alpha, 0);
  Pass(.05f);
  EXPECT_EQ(page->canvasGroup()->alpha, 1);
  bool done = false;
  Pass(.4f);
  EXPECT_EQ(page->object->Scale(), Vec3(1));
  page->Show([&] { done = true; });  // is shown: nothing moves
  EXPECT_TRUE(done);
  // Unlike Show, this starts the transition over even on a screen that is already shown.
  page->ShowForce();
  EXPECT_EQ(page->object->Scale(), Vec3(.01f));
}

TEST_F(ScreensTest, AScreenThatIsWantedAgainWhileItFadesIsSeen) {
  // With a fade of .3 seconds, .1 catches the page in the middle of it and .5 after its end.
  // Either way no rest of the fade may pull the alpha down again.
  for (float hidden : {.1f, .5f}) {
    auto page = MUIManager::AddUI(Pattern<Page>(.3f));
    Pass(.1f);
    page->Hide();
    Pass(hidden);
    EXPECT_TRUE(page->ShowImmediate());
    Pass(.5f);
    EXPECT_EQ(page->canvasGroup()->alpha, 1) << hidden;
  }
}

TEST_F(ScreensTest, EveryTemplateIsSound) {
  for (auto& [name, path] : Dict<std::string, std::string>{{"Alert", "MAlert"},
                                                           {"Confirm", "MConfirm"},
                                                           {"Loading", "MLoading"},
                                                           {"DisappearAlert", "DisappearAlertUI"}})
    EXPECT_TRUE(MUIManager::GetUI(name)) << path;
}

}
}
