// A template's lines with their styles and templates put in, before objects are made of them.
#pragma once
#include <map>
#include <set>

#include "engine/ui/markup/template.h"

namespace M::Markup {

struct File : TemplateFile {
  List<Line> lines;
};
struct At {  // where something stands, for complaints
  const File* file = nullptr;
  int number = 0;
  operator std::string() const { return file->file + ":" + std::to_string(number); }
};
struct Faults {
  List<std::string>* list = nullptr;  // none: they are logged
  void Add(const At&, std::string_view what) const;
  template <class F> void Guard(const At& at, F action) const {
    try {
      action();
    } catch (const std::exception& error) { Add(at, error.what()); }
  }
};

struct Said : At {
  Word word;
};
struct Node : At {
  std::string name;   // to be bound to a member, unless it is empty
  std::string title;  // the object's name
  std::vector<Said> words;
  std::vector<Node> below;
  const List<Line>* lines = nullptr;  // for a class that reads them itself
  bool flat = true;                   // has a rectangle
  bool open = true;                   // as a slot: lines of a user may still go into it
  Ref<Object> object;
};

class Reader {  // keeps the files alive that its nodes speak of
 public:
  explicit Reader(Faults faults) : faults(faults) {}
  std::vector<Node> Read(const std::string& path);
  const std::set<std::string>& Used() const { return used; }  // templates put into this one

 private:
  struct Inside;
  const File& Open(const std::string& path);
  const File& Styles();
  Node Expand(const Line&, const File&, bool flat);
  void ExpandBelow(const Line&, Node&);
  void PutIn(const List<Word>&, At, Node&);
  void PutInStyle(std::string_view name, Node&);
  void PutInTemplate(const std::string& path, Node&);
  void Close(Node&) const;

  Faults faults;
  std::map<std::string, std::unique_ptr<File>> files;
  std::set<std::string> used;
  std::vector<std::string> within;  // styles and templates that are being put in
};

}
