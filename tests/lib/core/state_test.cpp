/*
 * Checks when and in which order a state object tells its handlers of a change, by letting them
 * append the names of the states to a text.
 */
#include "lib/core/state.h"

#include <gtest/gtest.h>

namespace M {

namespace {

struct Hears : Counted {
  MState<MStateCommon>* state;
  std::string text;
  void OnState(MStateCommon now) {
    text += std::string(NameOf(now)) + " ";
    if (now == MStateCommon::WORKING) state->SetState(MStateCommon::DONE);
  }
  void OnChange(MStateCommon now, MStateCommon before) {
    text += std::string(NameOf(now)) + "<" + std::string(NameOf(before)) + " ";
  }
};

}

TEST(States, TellEachChangeOnce) {
  MState<MStateCommon> state(MStateCommon::READY), always(MStateCommon::READY, true);
  auto hears = Make<Hears>();
  hears->state = &state;
  EXPECT_EQ(state.Prev(), MStateCommon::NONE);
  state.AddStateChangeHandler({hears.Get(), &Hears::OnState});
  // Adding the same method of the same object again has no effect: ERROR is heard once below.
  state.AddStateChangeHandler({hears.Get(), &Hears::OnState});
  state.AddStateChangeWithPrevHandler({hears.Get(), &Hears::OnChange});
  state.SetState(MStateCommon::READY);
  EXPECT_EQ(hears->text, "");
  state.SetState(MStateCommon::ERROR);
  EXPECT_EQ(std::exchange(hears->text, ""), "ERROR ERROR<READY ");
  state.SetState(MStateCommon::WORKING);
  // OnState sets DONE while WORKING is still being told. The inner change tells both handlers
  // first; then the outer one goes on to OnChange, which gets the present states and so writes
  // DONE<WORKING a second time.
  EXPECT_EQ(hears->text, "WORKING DONE DONE<WORKING DONE<WORKING ");

  always.AddStateChangeWithPrevHandler({hears.Get(), &Hears::OnChange});
  hears->text = "";
  always.SetState(MStateCommon::READY);
  EXPECT_EQ(hears->text, "READY<READY ");
}

TEST(States, GiveAHandlerItsOwner) {
  MState<std::string, MStateCommon> state("a popup", MStateCommon::READY);
  std::string text;
  const Callback<MState<std::string, MStateCommon>&> handler = [&](auto& state) {
    text += state.target() + std::string(NameOf(state.prev()));
  };
  state.addStateChangeHandler(handler);
  // Here the same callback added twice is called twice.
  state.addStateChangeHandler(handler);
  state.setState(MStateCommon::DONE);
  EXPECT_EQ(text, "a popupREADYa popupREADY");
}

}
