// What a step function returns. It waits with co_yield and is run by a routine:
//   Steps QuestUI::Reveal(List<Ptr<QuestData>> quests) {      // arguments by value
//     auto wait = Make<MCoroutineTime>(0.2f);
//     for (auto& quest : quests) { AddRow(quest); co_yield wait; }  // the same wait, restarted
//     co_yield nullptr;                                       // one frame
//     co_yield FadeIn();                                      // another step function
//   }
//   reveal = MCoroutiner::StartCoroutine(Reveal(quests), {this, &QuestUI::Revealed});
// An error in what was yielded is thrown at the co_yield. The body starts inside Start; it ends before it runs again
// once its scene object is destroyed, while a counted owner stays alive.
#pragma once
#include "engine/base/task.h"

namespace M {

class MCoroutine;
struct Animator;
struct Request;
struct Tween;

class Steps {
 public:
  struct promise_type;
  Steps() = default;
  // Runs up to the next co_yield, where `thrown` appears first. False: it had ended. Its error comes out here.
  bool Advance(std::exception_ptr thrown = nullptr);
  Ptr<MCoroutine> Yielded() const;  // none: waits for the next step
  bool StartsYielded() const;       // a routine that is no auto-start was started by someone else, or never is
  bool OwnerGone() const;
  std::string_view OwnerName() const;
  explicit operator bool() const { return bool(frame); }
  bool operator==(const Steps&) const = default;

 private:
  struct Frame;
  explicit Steps(Ptr<Frame> frame) : frame(std::move(frame)) {}
  Ptr<Frame> frame;  // freed after the running step has returned
};

struct Steps::Frame : Counted {
  explicit Frame(promise_type& body) : body(body) {}
  ~Frame() override;
  promise_type& body;
  bool inside = false;
};

struct Steps::promise_type {
  Owner owner;
  Ptr<MCoroutine> yielded;
  bool starts = false;
  std::exception_ptr thrown, error;

  promise_type() = default;
  template <class First, class... More> explicit promise_type(First& first, More&...) { owner.Set(first); }

  struct Wait {
    std::exception_ptr& thrown;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<>) const {}
    void await_resume() const {
      if (auto error = std::exchange(thrown, nullptr)) std::rethrow_exception(error);
    }
  };
  Wait yield_value(std::nullptr_t) { return {thrown}; }
  Wait yield_value(Ptr<MCoroutine>);
  template <std::derived_from<MCoroutine> R> Wait yield_value(const Ptr<R>& routine) {
    return yield_value(Ptr<MCoroutine>(routine));
  }
  Wait yield_value(Steps), yield_value(Ptr<Run>), yield_value(Ptr<Tween>), yield_value(Request),
      yield_value(Ref<Animator>);
  template <class T> Wait yield_value(const Task<T>& task) { return yield_value(task.GetRun()); }
  void await_transform() = delete;  // a step function yields, a task awaits

  Steps get_return_object() { return Steps(Make<Frame>(*this)); }
  std::suspend_always initial_suspend() const { return {}; }
  std::suspend_always final_suspend() const noexcept { return {}; }
  void unhandled_exception() { error = std::current_exception(); }
  void return_void() const {}

 private:
  Wait StartAndWait(Ptr<MCoroutine>);
};

}
