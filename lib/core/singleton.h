// Managers with one instance, made when it is first asked for. None is made while the program quits.
#pragma once
#include "engine/app/app.h"
#include "engine/app/object.h"

namespace M {

std::string SingletonName(std::string_view fullClassName);  // [M.MUIManager]

template <class T> class MSingleton {
 public:
  static T* instance() {
    static T* held = nullptr;
    if (held || App::Quitting()) return held;
    held = new T();
    held->InternalInit();
    return held;
  }
  virtual ~MSingleton() = default;
  virtual void InternalInit() {}
};

template <class T> class MSingletonWithComponent : public Component {  // on an object that survives scenes
 public:
  static constexpr std::string_view SINGLETON_TAG = "Singleton";
  static Ref<T> Instance() {
    if (held || App::Quitting()) return held;
    if ((held = Object::Any<T>())) return held;  // one that a scene has brought
    Ref<Object> object = Object::New(SingletonName(FullName<T>()));
    object->tag = SINGLETON_TAG;
    held = object->Add<T>();
    held->InternalInit();
    return held;
  }
  virtual void InternalInit() {}

  // A derived class that has a hook of its own calls this one first. False: another one is there already.
  void Created() override { Claim(); }

 protected:
  bool Claim() {
    if (held && held.Get() != this) {
      object->Destroy();
      return false;
    }
    object->survives = true;
    return true;
  }

 private:
  static constinit inline Ref<T> held;
};

}
