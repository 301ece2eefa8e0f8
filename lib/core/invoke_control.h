// Calls by name: the server, the database's mailbox and our own code name a method, "ModelControl.UpdateField".
#pragma once
#include "engine/base/type.h"

namespace M {

class InvokeData {  // InvokeData("ModelControl.UpdateField").AddParam("LoadData").AddParam("CA").AddParam(true)
 public:
  std::string key;  // class and method
  std::string s;    // the session of the frame that brought the call

  InvokeData() = default;
  explicit InvokeData(std::string key, std::string session = {}) : key(std::move(key)), s(std::move(session)) {}
  InvokeData& AddParam(const char* value) { return AddParam(std::string(value)); }
  InvokeData& AddParam(std::string_view value) { return AddParam(std::string(value)); }
  template <class T> InvokeData& AddParam(const T& value) {
    Add(&value, TypeOf<T>());
    return *this;
  }
  const List<boost::json::value>& Args() const;

 private:
  friend struct SpecialOf<InvokeData>;
  void Add(const void* value, const Type&);  // plain values and lists as they are, any other object as its JSON text
  Ptr<struct InvokeArguments> args;          // copies share them until one adds another
};
M_SPECIAL(InvokeData)

struct InvokeDataWithFirebase {  // a call in a player's mailbox
  InvokeData invoke;
  std::string sender;
  int64_t time = 0;
  FIELDS(InvokeDataWithFirebase, invoke, sender, time)
};

class InvokeControl {
 public:
  enum REQUESTER { ALL = 1, FRIENDS = 2, SERVER = 4 };  // who may call: anyone, other players too; the game server
  struct InvokableData {
    int requester = SERVER;
    const Type* type = nullptr;
    const Method* method = nullptr;
  };

  static List<void (*)()> Collections;  // each registers the methods of one room; the application names them
  static void Init();
  static void Dispose() {}  // the next Init replaces all

  // The listed methods of a class, or those given, also of its bases. A key that is taken is an error.
  template <class T> static void Regist(int requester = SERVER, std::initializer_list<std::string_view> names = {}) {
    Regist(TypeOf<T>(), requester, names);
  }

  // Who can't be called is dropped. An error of the call is logged; the next call runs.
  static void Invoke(const boost::json::value& node, std::string_view session = {});  // throws when it is no call
  static void Invoke(const InvokeData&);
  static void Invoke(const InvokeDataWithFirebase&);
  static const std::string& CurrentInvokeSender() { return _sender; }  // the player whose mailbox call is running

  static Dict<std::string, InvokableData> InvokableDataDic;  // in the order of registration
  static Dict<std::string, List<std::string>> InvokeKeyDic;  // by class

 private:
  static void Regist(const Type&, int requester, std::initializer_list<std::string_view> names);
  static void Run(const InvokeData&, int requester), Call(const Method&, const InvokeData&);
  static std::string _sender;
};

}
