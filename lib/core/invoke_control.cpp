/*
 * Turns a key and JSON arguments into a call of a registered method. Init clears the tables and
 * runs the functions in Collections, which are to fill them through Regist. Invoke hands a call to
 * Run, which looks up the key and checks the requester, and Call builds the typed arguments.
 * Copies of an InvokeData share one argument list until one of them adds to it.
 */
#include "lib/core/invoke_control.h"

#include <boost/json.hpp>

namespace M {

namespace json = boost::json;

struct InvokeArguments : Counted {
  List<json::value> all;
};

const List<json::value>& InvokeData::Args() const {
  // Made once and never deleted, so the reference stays valid even while statics are destroyed at
  // exit.
  static const auto& none = *new List<json::value>;
  return args ? args->all : none;
}

void InvokeData::Add(const void* value, const Type& type) {
  // More than one holder means that another InvokeData shares this list, so it is copied before
  // the new argument goes in.
  if (!args)
    args = Make<InvokeArguments>();
  else if (args->holders > 1)
    args = Make<InvokeArguments>(*args);
  json::value& added = args->all.emplace_back();
  ToJson(value, type, added);
  const bool isObject = type.kind == Type::Record || type.kind == Type::Map || type.kind == Type::Holder;
  // A map with a = 1 is stored as the string {"a":1}, which Convert parses again for the
  // parameter's type. A null stays null.
  if (isObject && added.is_structured()) added = json::value(json::serialize(added));
}

void SpecialOf<InvokeData>::Read(void* value, const json::value& from) {
  // The target is emptied first, so fields that the JSON lacks stay empty and null gives an empty
  // call.
  InvokeData& data = *static_cast<InvokeData*>(value) = {};
  if (from.is_null()) return;
  const json::object* object = from.if_object();
  if (!object) throw Error("no call: " + json::serialize(from).substr(0, 60));
  if (auto* key = object->if_contains("key")) data.key = PlainText(*key);
  if (auto* session = object->if_contains("s")) data.s = PlainText(*session);
  if (auto* args = object->if_contains("args"); args && args->is_structured()) {  // from the database: keys 0, 1 …
    data.args = Make<InvokeArguments>();
    FromJson(data.args->all, *args);
  }
}
void SpecialOf<InvokeData>::Write(const void* value, json::value& to) {
  const InvokeData& data = *static_cast<const InvokeData*>(value);
  json::object object;
  if (!data.key.empty()) object["key"] = data.key;
  object["args"] = json::array(data.Args().begin(), data.Args().end());
  if (!data.s.empty()) object["s"] = data.s;
  to = std::move(object);
}

constinit List<void (*)()> InvokeControl::Collections;
constinit Dict<std::string, InvokeControl::InvokableData> InvokeControl::InvokableDataDic;
constinit Dict<std::string, List<std::string>> InvokeControl::InvokeKeyDic;
std::string InvokeControl::_sender;

void InvokeControl::Init() {
  // Both tables must be empty before the functions run again, or add would throw "registered
  // twice" at the first known key.
  InvokableDataDic.clear();
  InvokeKeyDic.clear();
  for (auto regist : Collections) regist();
}

void InvokeControl::Regist(const Type& type, int requester, std::initializer_list<std::string_view> names) {
  auto add = [&](std::string_view name, const Method* method) {
    // The key carries the name of the registered type, even when FindMethod finds the method in a
    // base.
    const std::string owner(type.name), key = owner + '.' + std::string(name);
    if (!method) throw Error("no such method: " + key);
    if (InvokableDataDic.Has(key)) throw Error("registered twice: " + key);
    InvokableDataDic[key] = {requester, &type, method};
    InvokeKeyDic[owner].push_back(key);
  };
  for (std::string_view name : names) add(name, type.FindMethod(name));
  if (names.size() == 0)
    for (const Method& method : type.methods) add(method.name, &method);
}

namespace {

void Convert(const json::value& argument, void* value, const Type& type) {
  // Text is taken as it is, before the test for brackets, so a string parameter may itself begin
  // with "{".
  if (type.kind == Type::Text) {
    *static_cast<std::string*>(value) = PlainText(argument);
    return;
  }
  // Our own code writes records as JSON text, the server as JSON.
  const bool isRaw = type.id == &identity<json::value>;
  // A parameter that is itself a json::value keeps its string unparsed.
  if (const json::string* text = isRaw ? nullptr : argument.if_string(); text && text->starts_with('{'))
    return FromText(value, type, *text);
  else if (text && text->starts_with('['))
    return FromText(value, type, *text);
  FromJson(value, type, argument);
}

}

void InvokeControl::Call(const Method& method, const InvokeData& data) {
  if (!method.alone) throw Error(data.key + " needs an object");
  // Surplus arguments are ignored.
  if (data.Args().size() < method.takes.size()) throw Error(data.key + " lacks arguments");
  // The shared pointers own the made values and drop them after the call, or when a conversion
  // throws; pointers holds their bare addresses in the same order.
  List<std::shared_ptr<void>> values;
  List<void*> pointers;
  for (TypeFunction takes : method.takes) {
    const Type& type = takes();
    if (!type.make) throw Error(data.key + ": no value can be made for an argument");
    auto& value = values.emplace_back(type.make(), type.drop);
    // One pointer is added each round, so pointers.size() is the index of the current argument.
    Convert(data.Args()[pointers.size()], value.get(), type);
    pointers.push_back(value.get());
  }
  method.call(nullptr, pointers.data());
}

void InvokeControl::Run(const InvokeData& data, int requester) {
  const InvokableData* found = InvokableDataDic.Find(data.key);
  // The two sets of bits must overlap. A method registered with SERVER (4) is refused to a mailbox
  // call, which comes with ALL (1): 4 & 1 is 0. The other Invoke passes ~0, which overlaps with
  // any nonzero set.
  if (!found || !(found->requester & requester))
    return Log(Level::Info, "[InvokeControl] not called: " + data.key.substr(0, 80));
  // The method pointer is copied into the lambda, so the running call does not depend on the
  // table's entry.
  Quietly(data.key, [&, method = found->method] { Call(*method, data); });
}

void InvokeControl::Invoke(const json::value& node, std::string_view session) {
  InvokeData data;
  FromJson(data, node);
  // A session given by the caller replaces the one inside the JSON.
  if (!session.empty()) data.s = session;
  Invoke(data);
}
void InvokeControl::Invoke(const InvokeData& data) { Run(data, ~0); }
void InvokeControl::Invoke(const InvokeDataWithFirebase& record) {
  // Set just for the length of the call, since the called method reads it through
  // CurrentInvokeSender.
  _sender = record.sender;
  Run(record.invoke, ALL);
  _sender.clear();
}

}
