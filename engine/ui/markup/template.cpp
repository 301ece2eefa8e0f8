/*
 * Builds a dormant tree of objects from a template's nodes, and can build and check the templates
 * under ui and world in one go. Builder works in passes whose order matters: objects and
 * components are made, named nodes are bound to members of classes above them, words set members,
 * links still unfilled look for a component on their own node, and last the components that read
 * their own lines get them. `bound`, `entries` and `leftOut` tell later steps which links are
 * taken or left out. Faults inside the tree are reported and the rest is still built; a template
 * that cannot be read throws.
 */
#include "engine/ui/markup/template.h"

#include "engine/app/resources.h"
#include "engine/ui/classes.h"
#include "engine/ui/draw.h"
#include "engine/ui/markup/node.h"
#include "engine/ui/markup/values.h"

namespace M {

using namespace Markup;

namespace {

constexpr std::string_view localised = "MLocaleConnect";  // the class behind #KEY

// A base class stands among the fields as one without a name, so this climbs through nameless
// fields; a class counts as its own base.
bool IsBase(const Type& base, const Type& type) {
  if (base.id == type.id) return true;
  for (const Field& field : type.fields)
    if (field.name.empty() && IsBase(base, field.type())) return true;
  return false;
}

// Of a class and its base only the derived one stays.
void AddClass(std::vector<const Type*>& classes, const Type& type) {
  for (const Type*& each : classes) {
    if (IsBase(type, *each)) return;
    if (IsBase(*each, type)) {
      // The derived class takes the base's place in the order.
      each = &type;
      return;
    }
  }
  classes.push_back(&type);
}

struct EventCalls : CallsFromTemplate {
  Ptr<Calls> calls;
  Ref<Object> here;
  void Run(void* const* values) override { calls->Run(here, values); }
  // The copy shares the calls but has its own `here`, whose address relink gets so that it can
  // point it at another object.
  Ptr<Counted> CopyFor(Relink relink) const override {
    auto copy = Make<EventCalls>();
    copy->calls = calls;
    copy->here = here;
    relink(TypeOf<Ref<Object>>(), &copy->here);
    return copy;
  }
};

class Builder {
 public:
  // Members are made in the order they are declared, so `faults` is ready when `reader` copies it.
  Builder(std::string path, List<std::string>* list) : path(std::move(path)), faults{list}, reader(faults) {}

  Ref<Object> Build() {
    const bool scene = path.starts_with("Scene/");  // has several roots
    auto roots = reader.Read(path);
    if (!scene && roots.size() != 1) throw Error(path + " should have one line that is not indented");
    auto top = Object::NewPattern(path.substr(path.rfind('/') + 1));
    for (Node& root : roots) {
      // A scene's roots hang below `top`; any other template has one root, which is `top` itself
      // and takes its name from the path.
      root.object = scene ? Object::New(root.title, top) : top;
      MakeObjects(root);
      // Names and values may speak of any node, so the whole tree stands before.
      BindNames(root);
      ReadWords(root);
      FindBeside(root);
      ReadOwnLines(root);
    }
    return top;
  }
  void CheckCalls() const {
    for (auto& [said, calls] : events)
      for (auto& fault : calls->calls->Faults(calls->here)) faults.Add(said, fault);
  }
  const std::string& Path() const { return path; }
  const std::set<std::string>& Used() const { return reader.Used(); }

 private:
  void MakeObjects(Node& node) {
    std::vector<const Type*> classes;
    if (node.flat) classes.push_back(&TypeOf<Rect>());
    for (const Said& said : node.words) {
      if (said.word.kind != Word::Class && said.word.kind != Word::Key) continue;
      const std::string_view name = said.word.kind == Word::Key ? localised : said.word.text;
      if (const Type* type = TypeNamed(name); type && type->more)
        AddClass(classes, *type);
      else
        faults.Add(said, "there is no component class " + std::string(name) + "; does its room register it?");
    }
    for (const Type* type : classes) faults.Guard(node, [&] { node.object->Add(*type); });
    for (Node& each : node.below) {
      each.object = Object::New(each.title, node.object);
      MakeObjects(each);
    }
  }

  void BindNames(const Node& node) {
    for (const Node& each : node.below) {
      if (!each.name.empty() && each.name != "slot") faults.Guard(each, [&] { BindName(each); });
      BindNames(each);
    }
  }
  // A named node belongs to the nearest class above it that has a member of that name.
  void BindName(const Node& node) {
    const std::string_view member = FirstStep(node.name);
    // The search starts at the parent, so a node is never bound to its own components. If no class
    // above has a fitting member, the name stays a mere title and nothing is reported.
    for (auto owner = node.object->Parent(); owner; owner = owner->Parent()) {
      for (Component* component : owner->Components()) {
        const Type& type = component->GetType();
        const Field* field = type.FindField(member);
        // For star[2] the member is star, shorter than the name, so the field must be a list or
        // map of links; FindSpot then grows the list to at least three items.
        const bool isEntry = member.size() < node.name.size();
        if (!field || !TakesNode(field->type(), isEntry)) continue;
        const std::string full = std::string(type.name) + "." + node.name;
        const Spot spot = FindSpot(component, type, node.name);
        if (isEntry ? entries.contains({component, node.name}) : bound.contains(spot.value))
          throw Error(full + " has two nodes; give decoration no names");
        void* face = FaceOf(node.object, *spot.type);
        if (!face) throw Error(full + " wants a component that this node lacks");
        spot.type->bind(spot.value, face, node.object->GetLife());
        if (isEntry)
          entries.emplace(component, node.name);
        else
          bound.insert(spot.value);
        return;
      }
    }
  }
  static bool TakesNode(const Type& type, bool keyed) {
    if (!keyed) return type.kind == Type::Link;
    return (type.kind == Type::List || type.kind == Type::Map) && type.item().kind == Type::Link;
  }

  void ReadWords(const Node& node) {
    std::vector<Component*> named;  // the last one is asked first
    // The rectangle goes in first and is therefore asked last, unless a class word moves it.
    if (auto rect = node.object->Get<Rect>()) named.push_back(rect.Get());
    for (const Said& said : node.words) faults.Guard(said, [&] { ReadWord(said, node, named); });
    for (const Node& each : node.below) ReadWords(each);
  }
  void ReadWord(const Said& said, const Node& node, std::vector<Component*>& named) {
    const Word& word = said.word;
    if (word.kind == Word::Class) {
      // Naming a class again moves its component to the end, so the following words reach it
      // first. A base's name finds the derived component as well.
      const Type* type = TypeNamed(word.text);
      for (Component* component : node.object->Components())
        if (type && IsBase(*type, component->GetType())) {
          std::erase(named, component);
          named.push_back(component);
        }
    } else if (word.kind == Word::Say) {
      // The quotes go back on, so that ReadValue does not take a text such as "$5" for a token.
      SetMember(said, node, named, "Text.text", "\"" + std::string(word.text) + "\"");
    } else if (word.kind == Word::Key) {
      // If the class is not registered, MakeObjects has already reported it.
      if (TypeNamed(localised)) SetMember(said, node, named, std::string(localised) + ".key", word.text);
    } else {
      SetMember(said, node, named, word.text, word.value);
    }
  }

  void SetMember(const Said& said, const Node& node, const std::vector<Component*>& named, std::string_view path,
                 std::string_view value) {
    if (path == "without") return LeaveOut(node, value);
    const Member member = FindMember(node.object, named, path);
    const Type::Kind kind = member.GetType().kind;
    if (kind == Type::Event) return SetCalls(said, node, member.spot, value);
    member.Read(value);
    // This also holds for `none`: the link then stays empty, as FindBeside passes over bound ones.
    if (kind == Type::Link) bound.insert(member.spot.value);
    if (faults.list && path == "sprite" && node.object->Get<Image>() && !value.empty() && !Sprites::Size(value))
      throw Error("there is no sprite " + std::string(value));
  }
  void SetCalls(const Said& said, const Node& node, const Spot& event, std::string_view text) {
    auto calls = Make<EventCalls>();
    calls->here = node.object;
    // The text is just stored here; its faults are asked for later, in CheckCalls, which Build
    // does not call.
    calls->calls = Make<Calls>();
    calls->calls->where = said;
    calls->calls->text = text;
    calls->calls->brings = event.type->takes;
    event.type->calls(event.value) = calls;
    events.emplace_back(said, calls);
  }
  void LeaveOut(const Node& node, std::string_view members) {
    for (std::string_view member : Split(members, ',')) leftOut.emplace(node.object.Get(), member);
  }
  // A member without a node takes the component of its type on its own node: a button finds its image.
  void FindBeside(const Node& node) {
    for (Component* component : node.object->Components()) FindBeside(node, component, component->GetType(), component);
    for (const Node& each : node.below) FindBeside(each);
  }
  void FindBeside(const Node& node, Component* component, const Type& type, void* self) {
    for (const Field& field : type.fields) {
      const Type& wanted = field.type();
      void* value = field.of(self);
      // A nameless field is a base: its members are searched at the address of that part of the
      // component.
      if (field.name.empty()) FindBeside(node, component, wanted, value);
      if (wanted.kind != Type::Link || bound.contains(value)) continue;
      if (leftOut.contains({node.object.Get(), std::string(field.name)})) continue;
      // An object or rectangle is not picked by type, since a node would simply find its own; such
      // a link needs a name or a word.
      const bool bare = wanted.id == &identity<Object> || wanted.id == &identity<Rect>;
      if (void* face = bare ? nullptr : FaceOf(node.object, wanted, component))
        wanted.bind(value, face, node.object->GetLife());
      else if (faults.list && !IsOfEngine(type))
        faults.Add(node, std::string(type.name) + "." + std::string(field.name) +
                             " has no node; name one so, or write without=" + std::string(field.name));
    }
  }

  // Comes last, when the tree is bound and its members are set. The lines view texts that the
  // Builder owns, so a component must copy what it keeps.
  void ReadOwnLines(const Node& node) {
    if (node.lines)
      for (Component* component : node.object->Components())
        if (auto* user = component->As<LineUser>()) faults.Guard(node, [&] { user->Read(*node.lines); });
    for (const Node& each : node.below) ReadOwnLines(each);
  }

  std::string path;
  Faults faults;
  Reader reader;
  std::set<const void*> bound;                                 // references that a name or a word has filled
  std::set<std::pair<const Component*, std::string>> entries;  // and those in lists, which move as the lists grow
  std::set<std::pair<const Object*, std::string>> leftOut;     // on purpose
  std::vector<std::pair<Said, Ptr<EventCalls>>> events;
};

}

Ref<Object> BuildTemplate(std::string_view path, List<std::string>* faults) {
  RegisterEngine();
  return Builder(std::string(path), faults).Build();
}

List<std::string> CheckTemplates() {
  RegisterEngine();
  List<std::string> faults;
  std::vector<std::unique_ptr<Builder>> builders;
  std::vector<Ref<Object>> built;
  std::set<std::string> used;
  auto paths = Resources::Files("ui");
  for (auto& path : Resources::Files("world")) paths.push_back(path);
  for (auto& path : paths) {
    if (path == "ui/styles") continue;
    try {
      auto builder = std::make_unique<Builder>(path, &faults);
      built.push_back(builder->Build());
      used.insert(builder->Used().begin(), builder->Used().end());
      // The builder is kept because its events point to files in its reader, and CheckCalls names
      // them. That check waits until all templates are read, as only then `used` is complete.
      builders.push_back(std::move(builder));
    } catch (const std::exception& error) { faults.push_back(error.what()); }
  }
  // A frame's buttons call the screen that uses it: alone it has none.
  for (auto& builder : builders)
    if (!used.contains(builder->Path())) builder->CheckCalls();
  // Destroyed only now, since CheckCalls looks at the built objects.
  for (auto& object : built) object->DestroyNow();
  return faults;
}

}
