// Screens in groups that are covered and uncovered together: only the newest group shows.
#pragma once
#include "lib/ui/mui_item.h"

namespace M {

using Screens = List<Lease<MUIItem>>;

// A restart empties the pool, and with it screens, behind our back.
Screens& Living(Screens&);
bool TakeOut(Screens&, const Lease<MUIItem>&);  // false: it isn't there
void HideAndDispose(Lease<MUIItem>);

class ScreenGroups {
 public:
  void Add(const Lease<MUIItem>&);    // to the newest group
  bool Close(const Lease<MUIItem>&);  // its group ends with the last of it; false: it isn't here
  void Open(bool hidesOther);         // a new group
  void Replace();                     // the newest group: closes it, and a new one begins
  void CloseTop(), DisposeAll();      // Dispose: at once, without a word
  void HideTop(), ShowTop();
  Screens At(size_t fromTop);  // empty without one
  size_t Count();
  Lease<MUIItem> Newest(bool (*is)(const MUIItem&));

 private:
  struct Group {
    Screens items;
    bool covers = false;  // opened over another one: waits for its first lasting screen
    bool lasted = false;  // has had one
    bool hidden = false;
  };
  std::vector<Group>& Living();
  static void Hide(Group&), Show(Group&);
  Screens TakeTop();
  std::vector<Group> groups;
};

}
