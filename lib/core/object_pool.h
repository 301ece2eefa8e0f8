// Objects that are used again: copies of templates, handed out and taken back.
#pragma once
#include "engine/app/resources.h"
#include "lib/core/singleton.h"

namespace M {

struct IObjectPoolItem {  // a pooled component that wants to know when it goes back
  virtual ~IObjectPoolItem() = default;
  virtual void OnRecycle() = 0;
};

class MObjectPool : public MSingletonWithComponent<MObjectPool> {
 public:
  struct Pattern {  // a template, or where it lies
    Pattern(Ref<Object> object) : object(object) {}
    Pattern(std::string_view path) : object(Resources::Template(path)) {}
    Pattern(const std::string& path) : Pattern(std::string_view(path)) {}
    Pattern(const char* path) : Pattern(std::string_view(path)) {}
    Ref<Object> object;
  };

  // None: no such template. `copyLocalPosRot`: a used one gets the template's placement back, with its size if wanted.
  static Lease<Object> Spawn(Pattern, Ref<Object> parent = {}, bool copyLocalPosRot = false, bool withScale = false);
  template <class T> static Lease<T> Spawn(Pattern pattern, Ref<Object> parent = {}, bool copyLocalPosRot = false,
                                           bool withScale = false) {
    Lease<Object> spawned = Spawn(pattern, parent, copyLocalPosRot, withScale);
    if (!spawned) return {};
    Ref<T> typed = spawned->Get<T>();
    const Ref<IObjectPoolItem> itself = typed.template As<IObjectPoolItem>();
    if (typed) Listen(*spawned, itself ? itself : typed->object->template Get<IObjectPoolItem>());
    return typed;
  }

  static bool Recycle(Lease<Object>);  // false: it was not out, or has gone back already
  template <std::derived_from<Component> T> static bool Recycle(const Lease<T>& component) {
    return component && Recycle(Lease<Object>(component->object));
  }
  static void RecycleAll(), RecycleAll(Pattern);
  static void CreatePool(Pattern, int initialPoolSize = 0);
  static bool IsSpawned(const Ref<Object>&);
  static int CountPooled(Pattern), CountSpawned(Pattern), CountAllPooled();
  static void DestroyPooled(Pattern), DestroyAll(Pattern), DestroyAll();

  static void Reset();                             // everything goes, also what is out
  static bool (*DisposeItem)(Ref<Object> object);  // of a screen, which must close itself; set by the screens' manager
  FIELDS(MObjectPool, Component)

 private:
  static void Listen(Object&, Ref<IObjectPoolItem>);
};

struct MObjectPoolWarmup : Component {  // fills pools before they are needed
  struct StartupPool {
    int size = 0;
    std::string prefab;
    FIELDS(StartupPool, size, prefab)
  };
  int startupPoolMode = 0;  // 0: at creation; 1: before the first frame; 2: when called
  List<StartupPool> startupPools;
  void CreateStartupPools();
  void Created() override {
    if (startupPoolMode == 0) CreateStartupPools();
  }
  void FirstFrame() override {
    if (startupPoolMode == 1) CreateStartupPools();
  }
  FIELDS(MObjectPoolWarmup, Component, startupPoolMode, startupPools)
};

}
