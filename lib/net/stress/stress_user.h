// One simulated player of the load test.
#pragma once
#include "lib/core/invoke_control.h"
#include "lib/net/http_request.h"

namespace M {

struct StressToolItem {  // a request that is sent again and again
  enum TYPE : int { STRING, NUMBER };
  InvokeData invokeData;  // its key is the address: Game/GetTimestamp
  List<TYPE> paramsTypeList;
  List<std::string> paramsList;
  void SetInvokeArgs();  // from the two lists
  NAMES(TYPE, STRING, NUMBER)
  FIELDS(StressToolItem, invokeData, paramsTypeList, paramsList)
};

struct StressCounts {
  int login = 0, work = 0, pause = 0, error = 0;  // players in each state
  int request = 0, success = 0, fail = 0;
  int responseTime = 0, longest = 0;  // ms
};

class StressUser : public Counted {
 public:
  enum class STATE { READY, LONIN, WORKING, PAUSE, STOP, ERROR };
  using State = MState<StressUser*, STATE>;
  static List<StressToolItem> RequestItems;
  static float RequestInterval;  // seconds
  static StressCounts Counts;

  explicit StressUser(std::string id);
  Task<> Login(int num);  // players begin one after the other, by their number
  void Play(int num), Pause(), Stop();
  STATE Current() const { return state.current(); }

  const std::string id;

 private:
  Task<> Enter(std::string method), PlayStart(Task<> before, int num, int turn);
  Task<> Ask(InvokeData);
  void SetState(STATE);
  JSONRequest::Headers headers;
  State state{this, STATE::READY};
  Task<> playing;
  int requestIndex = 0, turn = 0;  // turn: of playing; a pause ends it
};

}
