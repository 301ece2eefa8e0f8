// Small helpers: waiting for tasks in steps, queries of addresses, lists in order, flags, work for the main thread.
#pragma once
#include <future>
#include <map>

#include "lib/core/routines/steps.h"
#include "lib/core/util/number_text.h"

namespace M {

struct MUtils {
  // One frame at a time until the task has ended; its error is thrown at the co_yield.
  template <class T> static Steps YieldWait(Task<T> task) { return YieldWait(task.GetRun()); }
  static Steps YieldWait(Ptr<Run>);

  // Names and values as written, nothing decoded. A name that occurs twice is an error.
  static Dict<std::string, std::string> ParseQueryString(std::string_view address);

  template <class Map> static std::string ToString(const Map& pairs) {  // {a=7,b=xyz}
    std::string text = "{";
    for (auto& [key, value] : pairs) {
      if (text.size() > 1) text += ',';
      text += ToText(key) + '=' + ToText(value);
    }
    return text + '}';
  }
  template <class T> static void ListFill(List<T>& list, int capacity, const T& fillObject) {
    if (static_cast<int>(list.size()) < capacity) list.resize(capacity, fillObject);
  }
  // Of several equal elements the one nearest the top, which is the list's end. None: there is no such element.
  template <class T> static std::optional<T> Remove(List<T>& stack, const T& element) {
    for (size_t i = stack.size(); i-- > 0;)
      if (stack[i] == element) {
        T removed = std::move(stack[i]);
        stack.erase(stack.begin() + i);
        return removed;
      }
    return {};
  }
  template <class... A> static void AddOnlyOne(Listeners<A...>& source, const Callback<A...>& target) {
    if (!source.Has(target)) source.Add(target);
  }
  template <class Map> static Map MergeWith(Map target, const Map& source) {
    for (auto& [key, value] : source) target[key] += value;
    return target;
  }

 private:
  template <class T> static std::string ToText(const T& value) {
    if constexpr (std::is_arithmetic_v<T>)
      return NumberText(value);
    else
      return std::string(value);
  }
};

template <class T, class F> List<T> Ranked(const List<T>& all, F rank) {  // the highest first, equals as they came
  std::multimap<decltype(rank(all[0])), T, std::greater<>> sorted;
  for (auto& one : all) sorted.emplace(rank(one), one);
  List<T> ranked;
  for (auto& [place, one] : sorted) ranked.push_back(one);
  return ranked;
}

struct MFlags {  // for enumerations whose values are sets of flags
  template <class E> static constexpr bool IsSet(E source, E flag) {
    return (int(source) & int(flag)) != 0;
  }  // any bit
  template <class E> static constexpr void Set(E& source, E flag) { source = E(int(source) | int(flag)); }
  template <class E> static constexpr void Unset(E& source, E flag) { source = E(int(source) & ~int(flag)); }
};

struct MainThreadTask {  // from any thread; the work runs with the next frame
  static void Run(std::function<void()> action) { Post(std::move(action)); }
  template <std::invocable F> static auto RunAsync(F action) {  // its result or error, for a thread that waits
    using Result = std::invoke_result_t<F&>;
    auto work = std::make_shared<std::packaged_task<Result()>>(std::move(action));
    Post([work] { (*work)(); });
    return work->get_future();
  }
};

}
