// "Setting/BuiltInSettings": one file, each member of it read by whoever it belongs to, into a type of its own.
#pragma once
#include "engine/base/type.h"

namespace M {

struct BuiltInControl {
  // What the constructor made, while there is no such member.
  template <class T> static T Read(std::string_view member) {
    T value{};
    Read(member, &value, TypeOf<T>());
    return value;
  }

 private:
  static void Read(std::string_view member, void* value, const Type&);
};

}
