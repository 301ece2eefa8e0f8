// Framework routines: whatever takes several frames, started, stopped and restarted at will. Registered ones are
// stepped once per frame by the manager, the others by the routine that yielded them.
#pragma once
#include "lib/core/routines/steps.h"
#include "lib/core/singleton.h"

namespace M {

ENUM(COROUTINE_STATE, NONE = 0, PROCESSING, DONE, STOP)

// Gets the routine that is done, or nothing: {this, &QuestUI::Revealed}.
struct RoutineHandler : Callback<MCoroutine&> {
  using Callback::Callback;
  template <class T, class B, class R>
    requires std::derived_from<T, B>
  RoutineHandler(T* target, R (B::*method)())
      : Callback([held = Target<T>(target), method](MCoroutine&) {
          if (auto here = held) (here.Get()->*method)();
        }) {}
  template <std::invocable F> RoutineHandler(F function)
      : Callback([function = std::move(function)](MCoroutine&) mutable { function(); }) {}
};

class MCoroutine : public Counted {
 public:
  RoutineHandler DoneHandler;
  COROUTINE_STATE state() const { return now; }
  bool IsRegisted() const { return isRegisted; }
  virtual bool IsAutoStart() const { return false; }  // whoever it is yielded to starts it, again and again

  Ptr<MCoroutine> OnComplete(RoutineHandler);  // replaces an earlier one
  Ptr<MCoroutine> Start(bool regist = true);   // the first step runs inside the call; its error comes out here
  virtual Ptr<MCoroutine> ReStart();
  virtual void Stop();                                          // calls nobody
  virtual void Dispose();                                       // and forgets its handler
  virtual bool Step();                                          // false: it is done
  virtual std::exception_ptr Error() const { return nullptr; }  // what ended it
  virtual std::string Name() const = 0;                         // for the log

 protected:
  virtual bool Holds() = 0;  // what it waits for
  virtual void StartAdditional() {}
  virtual void StopAdditional() {}
  bool Complete();

 private:
  friend class MCoroutineManager;
  COROUTINE_STATE now = COROUTINE_STATE::NONE;
  bool isRegisted = false, isListed = false;
};

class MCoroutiner : public MCoroutine {  // runs a step function
 public:
  static Ptr<MCoroutiner> StartCoroutine(Steps, RoutineHandler completeHandler = {}, bool isRegist = true);
  template <class T>
  static Ptr<MCoroutiner> StartCoroutine(Task<T> operation, RoutineHandler completeHandler = {}, bool isRegist = true) {
    return StartCoroutine(Await(operation.GetRun()), std::move(completeHandler), isRegist);
  }
  static Ptr<MCoroutiner> CreateCoroutine(Steps, RoutineHandler completeHandler = {});
  void StartCoroutineInternal(Steps, RoutineHandler completeHandler = {}, bool isRegist = true);

  bool Step() override;
  void Stop() override;
  Ptr<MCoroutine> ReStart() override { return this; }  // what has run can't run again
  void Dispose() override;
  std::exception_ptr Error() const override { return error; }
  std::string Name() const override;

 protected:
  bool Holds() override { return false; }
  void StartAdditional() override { error = thrown = nullptr; }
  void SetSteps(Steps next) { steps = std::move(next); }

 private:
  static Steps Await(Ptr<Run>);
  bool StepChild(bool starts);
  Steps steps;
  Ptr<MCoroutine> child;
  std::exception_ptr error, thrown;  // its own; its child's, on the way to the co_yield
};

class MCoroutineManager : public MSingletonWithComponent<MCoroutineManager> {
 public:
  static constexpr int order = 1;
  static void AddCoroutiner(const Ptr<MCoroutine>&), RemoveCoroutine(const Ptr<MCoroutine>&);
  int TotalCount() const;
  void UpdateCoroutine();
  void EachFrame() override { UpdateCoroutine(); }
  void Destroyed() override;  // with the program
};

}
