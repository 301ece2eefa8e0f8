// What routines wait for: a time, a flag, a task, a tween, an answer, a motion, several of them in turn.
#pragma once
#include "engine/app/tween.h"
#include "engine/net/net.h"
#include "lib/core/routines/routine.h"

namespace M {

class MCoroutineTime : public MCoroutine {  // follows the scaled clock
 public:
  explicit MCoroutineTime(float time) : delayTime(time) {}
  static Ptr<MCoroutine> StartCoroutine(float delay, RoutineHandler completeHandler = {}, bool isRegist = true);
  void StartCoroutineInternal(RoutineHandler doneHandler = {}, bool isRegist = true);
  bool IsAutoStart() const override { return true; }
  std::string Name() const override;
  float delayTime;

 protected:
  bool Holds() override;
  void StartAdditional() override;

 private:
  double targetTime = 0;
};

class MCoroutineRealtime : public MCoroutine {  // follows the device's clock, jumps included
 public:
  explicit MCoroutineRealtime(float time) : delayTime(time) {}
  bool IsAutoStart() const override { return true; }
  std::string Name() const override { return "MCoroutineRealtime"; }

 protected:
  bool Holds() override;
  void StartAdditional() override;

 private:
  float delayTime;
  int64_t targetTime = 0;
};

Steps WaitForSecondsRealtime(float seconds);  // no slow motion or pause of the game stretches it

class MCoroutineBool : public MCoroutine {
 public:
  bool value = false;
  void SetTrue() { value = true; }
  void SetFalse() { value = false; }
  bool IsAutoStart() const override { return true; }
  std::string Name() const override { return "MCoroutineBool"; }

 protected:
  bool Holds() override { return value; }
};

class MCoroutineAsync : public MCoroutine {  // any task of the engine: a scene load, the next fixed step
 public:
  explicit MCoroutineAsync(Ptr<Run> operation) : operation(std::move(operation)) {}
  template <class T> explicit MCoroutineAsync(const Task<T>& task) : operation(task.GetRun()) {}
  void Dispose() override;
  std::exception_ptr Error() const override { return operation ? operation->Failure() : nullptr; }
  std::string Name() const override { return "MCoroutineAsync"; }

 protected:
  bool Holds() override { return !operation || !operation->Going(); }

 private:
  Ptr<Run> operation;
};

class MCoroutineTween : public MCoroutine {
 public:
  explicit MCoroutineTween(Ptr<Tween> tweener) : tweener(std::move(tweener)) {}
  std::string Name() const override { return "MCoroutineTween"; }
  const Ptr<Tween> tweener;

 protected:
  bool Holds() override { return !tweener->Playing(); }
};

class MCoroutineWebRequest : public MCoroutine {  // done with any answer: look at www()
 public:
  explicit MCoroutineWebRequest(std::string url) : request{.url = std::move(url)} {}
  MCoroutineWebRequest(std::string url, const Dict<std::string, std::string>& form);
  explicit MCoroutineWebRequest(Request request) : request(std::move(request)) {}
  const Reply& www() const { return answer.Result(); }
  bool IsAutoStart() const override { return true; }
  void Dispose() override;
  std::string Name() const override { return "MCoroutineWebRequest: " + request.url; }

 protected:
  bool Holds() override { return answer.Done(); }
  void StartAdditional() override;
  void StopAdditional() override;

 private:
  Request request;
  Task<Reply> answer;
  bool isSent = false;
};

// With a tag: until a state with it was entered and left again. Else until the state of the start was left.
class MCoroutineAnimator : public MCoroutine {
 public:
  explicit MCoroutineAnimator(Ref<Animator> animator, std::string tag = {});
  static Ptr<MCoroutine> StartCoroutine(Ref<Animator>, std::string tag = {}, RoutineHandler completeHandler = {},
                                        bool isRegist = true);  // none without an animator
  std::string Name() const override { return "MCoroutineAnimator"; }

 protected:
  bool Holds() override;
  void StartAdditional() override;

 private:
  Ref<Animator> animator;
  std::string tag;
  std::optional<uint32_t> watched;  // a state
};

class MCoroutineSequencce : public MCoroutiner {  // one after the other; changes only while it does not run
 public:
  Ptr<MCoroutineSequencce> AddCoroutine(Ptr<MCoroutine>), AddCoroutine(const List<Ptr<MCoroutine>>&),
      RemoveCoroutine(const Ptr<MCoroutine>&), RemoveCoroutineAt(int index), RemoveCoroutineAll(const Ptr<MCoroutine>&);
  Ptr<MCoroutine> currentCoroutine() const { return current; }
  void Dispose() override;
  std::string Name() const override { return "MCoroutineSequencce"; }

 protected:
  void StartAdditional() override;
  void StopAdditional() override;

 private:
  static Steps Walk(MCoroutineSequencce*);
  bool Runs() const { return state() == COROUTINE_STATE::PROCESSING; }
  List<Ptr<MCoroutine>> sequencceList;
  Ptr<MCoroutine> current;
};

class MCoroutineMethod : public MCoroutiner {  // calls its function anew at every start
 public:
  template <class F, class... A> explicit MCoroutineMethod(F method, A... values)
      : method([=]() -> Steps { return std::invoke(method, values...); }) {}
  template <class F, class... A> static Ptr<MCoroutineMethod> StartCoroutine(F method, A... values) {
    auto routine = Make<MCoroutineMethod>(std::move(method), std::move(values)...);
    routine->Start();
    return routine;
  }
  std::string Name() const override { return "MCoroutineMethod"; }

 protected:
  void StartAdditional() override;
  void StopAdditional() override { SetSteps({}); }

 private:
  std::function<Steps()> method;
};

}
