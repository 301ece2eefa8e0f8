#include <cstdlib>
#ifdef __GLIBC__
#include <malloc.h>
#endif

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/app/resources.h"

namespace M {

namespace {

struct Request {
  std::string name;
  Later<> done;
  bool alone;  // what is there makes room
};
std::vector<Request>& Requests() {
  static auto& requests = *new std::vector<Request>;
  return requests;
}

Task<> Ask(std::string_view name, bool alone) {
  if (alone)
    for (auto& earlier : std::exchange(Requests(), {})) earlier.done.task.End();
  return Requests().emplace_back(Request{std::string(name), {}, alone}).done.task;
}

void DestroyScene() {
  for (auto& root : List<Ref<Object>>(Object::Roots()))
    if (root && !root->survives) root->DestroyNow();
}

// Pages that come and go leave the heap full of holes, which would stay the program's: half as much again in an hour.
void GiveBackHoles() {
#ifdef __GLIBC__
  malloc_trim(0);
#endif
}

void Open(const Request& request) {
  auto scene = Resources::Template("Scene/" + request.name);
  if (!scene) return request.done.Fail("there is no scene " + request.name);
  if (request.alone) {
    DestroyScene();
    GiveBackHoles();
  }
  for (auto& root : List<Ref<Object>>(scene->Children())) Object::Copy(root);
  request.done.Finish();
}

}

Task<> Scene::Load(std::string_view name) { return Ask(name, true); }
Task<> Scene::Add(std::string_view name) { return Ask(name, false); }

void ChangeScene() {
  for (size_t count = Requests().size(); count-- && !Requests().empty();) {  // who waited may ask for another scene
    const Request request = std::move(Requests().front());
    Requests().erase(Requests().begin());
    Open(request);
  }
}

void DestroyEverything() {
  for (auto& request : std::exchange(Requests(), {})) request.done.task.End();
  for (int round = 0; round < 9; ++round)  // last words may make new objects
    for (auto& root : List<Ref<Object>>(Object::Roots()))
      if (root) root->DestroyNow();
  Resources::Unload("");
  FreeDestroyed();
}

}
