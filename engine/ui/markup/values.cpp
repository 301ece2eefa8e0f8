/*
 * Writes the texts of a template into typed members, and finds those members by path. ReadValue
 * replaces a $token by its text and picks a reader by the type's kind; records, lists, maps and
 * holders call it again for their parts. FindSpot walks a path such as a.b[2] to an address and a
 * type, adding list items and held values on the way. FindMember decides whose member a word
 * means, and its Member writes to such a spot or through a setter of the object. Unfit texts
 * throw, and what was written before stays.
 */
#include "engine/ui/markup/values.h"

#include <boost/json.hpp>
#include <charconv>

#include "engine/app/resources.h"
#include "engine/movement/physics.h"
#include "engine/ui/rect.h"

namespace M::Markup {

// ---------------------------------------------------------------- words

std::string Guess(std::string_view wrong, const List<std::string_view>& known) {
  // The edit distance in one row: row[j] is the number of changes from the letters of `wrong` read
  // so far to the first j letters of `each`. Upper and lower case count as equal.
  std::string_view best;
  // "colr" has 4 letters, so `least` starts at 3 and one or two changes are allowed; "color" needs
  // one.
  size_t least = wrong.size() / 3 + 2;  // more changes than that are another word
  for (std::string_view each : known) {
    std::vector<size_t> row(each.size() + 1);
    for (size_t i = 0; i < row.size(); ++i) row[i] = i;
    for (size_t i = 0; i < wrong.size(); ++i) {
      // `before` keeps the old row[j], which is already overwritten when row[j + 1] needs it for a
      // replaced letter.
      size_t before = std::exchange(row[0], i + 1);
      for (size_t j = 0; j < each.size(); ++j) {
        const bool same = std::tolower(wrong[i]) == std::tolower(each[j]);
        before = std::exchange(row[j + 1], std::min({row[j + 1] + 1, row[j] + 1, before + !same}));
      }
    }
    if (row.back() < least) {
      least = row.back();
      best = each;
    }
  }
  return best.empty() ? "" : "; is it " + std::string(best) + "?";
}

// Cuts at marks outside of quotes and brackets: "a=(b=1)" by = gives "a" and "(b=1)". The parts
// are views into `text`, without blanks at their ends.
List<std::string_view> Split(std::string_view text, char mark) {
  List<std::string_view> parts;
  int depth = 0;
  bool quoted = false;
  size_t start = 0;
  const auto add = [&](size_t end) {
    std::string_view part = text.substr(start, end - start);
    while (part.starts_with(' ')) part.remove_prefix(1);
    while (part.ends_with(' ')) part.remove_suffix(1);
    // Empty parts count between commas, where the place matters: "1,,3" has three. Between blanks
    // they vanish, so "a  b" has two; "a=" has just one side and is refused by callers that want
    // two.
    if (!part.empty() || mark == ',') parts.push_back(part);
    start = end + 1;
  };
  if (text.empty()) return parts;
  for (size_t i = 0; i < text.size(); ++i) {
    const char letter = text[i];
    if (quoted && letter == '\\')
      ++i;
    else if (letter == '"')
      quoted = !quoted;
    else if (!quoted && letter == '(')
      ++depth;
    else if (!quoted && letter == ')')
      --depth;
    else if (!quoted && !depth && letter == mark)
      add(i);
  }
  add(text.size());
  return parts;
}

namespace {

std::string Unquoted(std::string_view text) {
  if (text.size() >= 2 && text.starts_with('"') && text.ends_with('"')) text = text.substr(1, text.size() - 2);
  std::string plain;
  for (size_t i = 0; i < text.size(); ++i) {
    // A backslash at the very end stays, as there is no letter after it.
    if (text[i] != '\\' || i + 1 == text.size()) {
      plain += text[i];
      continue;
    }
    ++i;
    plain += text[i] == 'n' ? '\n' : text[i];
  }
  return plain;
}

std::string_view Inside(std::string_view text) {  // of ( )
  return text.starts_with('(') && text.ends_with(')') ? text.substr(1, text.size() - 2) : text;
}

double ReadNumber(std::string_view text) {
  double number = 0;
  // from_chars takes no leading +, so it is stepped over.
  const bool plus = text.starts_with('+');
  auto [end, fault] = std::from_chars(text.begin() + plus, text.end(), number);
  if (fault != std::errc() || end != text.end()) throw Error("\"" + std::string(text) + "\" is no number");
  return number;
}

void WriteWhole(void* value, const Type& type, int64_t number) {
  // Unsigned types share the signed cases, since the bits are the same: 200 in one byte is stored
  // as -56 and reads back as 200.
  switch (type.size) {
    case 1:
      *static_cast<int8_t*>(value) = static_cast<int8_t>(number);
      break;
    case 2:
      *static_cast<int16_t*>(value) = static_cast<int16_t>(number);
      break;
    case 4:
      *static_cast<int32_t*>(value) = static_cast<int32_t>(number);
      break;
    default:
      *static_cast<int64_t*>(value) = number;
  }
}

void ReadWhole(void* value, const Type& type, std::string_view text) {
  int64_t number = 0;
  auto [end, fault] = std::from_chars(text.begin(), text.end(), number);
  if (fault != std::errc() || end != text.end()) throw Error("\"" + std::string(text) + "\" is no whole number");
  const int bits = static_cast<int>(type.size) * 8;
  const int64_t least = type.isSigned ? -(int64_t{1} << (bits - 1)) : 0;
  const int64_t most = bits == 64 ? INT64_MAX : (int64_t{1} << (bits - type.isSigned)) - 1;
  // One signed byte holds -128 to 127, an unsigned one 0 to 255. Without this test the cast in
  // WriteWhole would drop the upper bits.
  if (bits < 64 && (number < least || number > most)) throw Error(std::string(text) + " is too large");
  WriteWhole(value, type, number);
}

void ReadChoice(void* value, const Type& type, std::string_view text) {
  if (!type.choices) return ReadWhole(value, type, text);
  auto number = type.choices->Value(text);
  if (!number) {
    List<std::string_view> known;
    std::string all;
    for (auto& [name, each] : type.choices->all) {
      known.push_back(name);
      all += (all.empty() ? "" : ", ") + std::string(name);
    }
    std::string guess = Guess(text, known);
    throw Error("\"" + std::string(text) + "\" is no " + std::string(type.name) +
                (guess.empty() && known.size() < 20 ? "; there are " + all : guess));
  }
  WriteWhole(value, type, *number);
}

// "1,2,3"; one number stands for all.
void ReadNumbers(float* to, int count, std::string_view text, const Ref<Object>& near) {
  const auto parts = Split(Inside(text), ',');
  if (parts.size() != 1 && parts.size() != static_cast<size_t>(count))
    throw Error("\"" + std::string(text) + "\" should be " + std::to_string(count) + " numbers, parted by commas");
  // Writes `count` floats from `to` on, so the members must lie next to each other. Each part goes
  // through ReadValue, so a single one may be a token: "$gap,4".
  for (int i = 0; i < count; ++i) ReadValue(to + i, TypeOf<float>(), parts[parts.size() == 1 ? 0 : i], near);
}

bool ReadAnchor(Anchor& anchor, std::string_view name) {
  static const std::map<std::string_view, Anchor> named = {{"tl", {{0, 1}, {0, 1}, {0, 1}}},
                                                           {"t", {{.5f, 1}, {.5f, 1}, {.5f, 1}}},
                                                           {"tr", {{1, 1}, {1, 1}, {1, 1}}},
                                                           {"l", {{0, .5f}, {0, .5f}, {0, .5f}}},
                                                           {"c", {}},
                                                           {"r", {{1, .5f}, {1, .5f}, {1, .5f}}},
                                                           {"bl", {{0, 0}, {0, 0}, {0, 0}}},
                                                           {"b", {{.5f, 0}, {.5f, 0}, {.5f, 0}}},
                                                           {"br", {{1, 0}, {1, 0}, {1, 0}}},
                                                           {"top", {{0, 1}, {1, 1}, {.5f, 1}}},
                                                           {"bottom", {{0, 0}, {1, 0}, {.5f, 0}}},
                                                           {"left", {{0, 0}, {0, 1}, {0, .5f}}},
                                                           {"right", {{1, 0}, {1, 1}, {1, .5f}}},
                                                           {"fill", {{0, 0}, {1, 1}, {.5f, .5f}}}};
  auto found = named.find(name);
  if (found != named.end()) {
    anchor = found->second;
    return true;
  }
  // With one of these signs the text is a record's and ReadRecord goes on with it; any other word
  // must be a known place.
  if (name.find_first_of("=(,") != name.npos) return false;
  List<std::string_view> known;
  for (auto& [each, value] : named) known.push_back(each);
  throw Error("\"" + std::string(name) + "\" is no place" + Guess(name, known));
}

void ReadSpecial(void* value, const Type& type, std::string_view text, const Ref<Object>& near) {
  if (type.id == &identity<Color>) {
    *static_cast<Color*>(value) = Color::Named(Unquoted(text));
  } else if (type.id == &identity<Vec2>) {
    ReadNumbers(&static_cast<Vec2*>(value)->x, 2, text, near);
  } else if (type.id == &identity<Vec3>) {
    ReadNumbers(&static_cast<Vec3*>(value)->x, 3, text, near);
  } else if (type.id == &identity<Vec4>) {
    ReadNumbers(&static_cast<Vec4*>(value)->x, 4, text, near);
  } else if (type.id == &identity<Quat>) {
    Vec3 angles;
    ReadNumbers(&angles.x, 3, text, near);
    *static_cast<Quat*>(value) = FromAngles(angles);
  } else {
    type.read(value, boost::json::value(Unquoted(text)));
  }
}

// "(a=1 b=2)", or the members' values in their order: "32,32,32,140".
void ReadRecord(void* value, const Type& type, std::string_view text, const Ref<Object>& near) {
  if (type.id == &identity<Anchor> && ReadAnchor(*static_cast<Anchor*>(value), text)) return;
  const auto parts = Split(Inside(text), ' ');
  // One part without an = means values by position: "32,32" sets the first two members and leaves
  // the others as they were. Too many are an error. Such values stand without blanks between them,
  // because a blank parts the member=value pairs.
  if (parts.size() == 1 && Split(parts[0], '=').size() == 1) {
    const auto values = Split(parts[0], ',');
    if (values.size() > type.fields.size())
      throw Error(std::string(type.name) + " has only " + std::to_string(type.fields.size()) + " members");
    for (size_t i = 0; i < values.size(); ++i)
      ReadValue(type.fields[i].of(value), type.fields[i].type(), values[i], near);
    return;
  }
  for (std::string_view part : parts) {
    const auto sides = Split(part, '=');
    if (sides.size() != 2) throw Error("\"" + std::string(part) + "\" should be member=value");
    Spot spot = FindSpot(value, type, sides[0]);
    if (!spot) {
      throw Error(std::string(type.name) + " has no member " + std::string(sides[0]) +
                  Guess(sides[0], MemberNames(type)));
    }
    ReadValue(spot.value, *spot.type, sides[1], near);
  }
}

// The value replaces what was there: old items go first, from the end. A list does not pass
// through Inside, because "(0,1),(2,3)" begins with the bracket of one item and ends with that of
// another.
void ReadItems(void* value, const Type& type, std::string_view text, const Ref<Object>& near) {
  while (type.items->count(value)) type.items->remove(value, type.items->count(value) - 1);
  if (type.kind == Type::Map) {
    for (std::string_view part : Split(Inside(text), ' ')) {
      const auto sides = Split(part, '=');
      if (sides.size() != 2) throw Error("\"" + std::string(part) + "\" should be key=value");
      // The key goes through FindSpot as a path of one step, which reads it in the map's own key
      // type.
      const std::string path = "[" + std::string(sides[0]) + "]";
      ReadValue(FindSpot(value, type, path).value, type.item(), sides[1], near);
    }
    return;
  }
  // Items with commas of their own stand in ( ): "(0,1),(2,3)".
  for (std::string_view part : Split(text, ',')) ReadValue(type.items->add(value, nullptr), type.item(), part, near);
}

void ReadLink(void* value, const Type& type, std::string_view text, const Ref<Object>& near) {
  if (text.empty() || text == "none") return type.bind(value, nullptr, nullptr);
  const bool pattern = text.starts_with('@');
  auto node = pattern ? Resources::Template(text.substr(1)) : NodeNear(near, text);
  if (!node)
    throw Error(pattern ? "there is no template " + std::string(text.substr(1))
                        : "there is no node " + std::string(text) + " around");
  void* face = FaceOf(node, type);
  if (!face) throw Error(std::string(text) + " has no component of the class that is wanted");
  type.bind(value, face, node->GetLife());
}

}

void ReadValue(void* value, const Type& type, std::string_view text, const Ref<Object>& near) {
  // Has to return before the token step, whose text lives in a local string and would be gone once
  // the view is used.
  if (type.id == &identity<std::string_view>) {  // of a method; the caller keeps the text
    *static_cast<std::string_view*>(value) = text;
    return;
  }
  std::string token;
  // With a comma, "$gap,4" is left whole here, and the reader of the parts looks up $gap by
  // itself. `token` is declared outside since `text` views it through the switch.
  if (text.starts_with('$') && text.find(',') == text.npos && type.kind != Type::Event) {
    token = Token(text.substr(1));
    text = token;
  }
  switch (type.kind) {
    case Type::Flag:
      if (text != "true" && text != "false") throw Error("\"" + std::string(text) + "\" should be true or false");
      *static_cast<bool*>(value) = text == "true";
      return;
    case Type::Whole:
      return ReadWhole(value, type, text);
    case Type::Real:
      if (type.size == sizeof(float))
        *static_cast<float*>(value) = static_cast<float>(ReadNumber(text));
      else
        *static_cast<double*>(value) = ReadNumber(text);
      return;
    case Type::Text:
      *static_cast<std::string*>(value) = Unquoted(text);
      return;
    case Type::Choice:
      return ReadChoice(value, type, text);
    case Type::Record:
      return ReadRecord(value, type, text, near);
    case Type::List:
    case Type::Map:
      return ReadItems(value, type, text, near);
    case Type::Holder:
      // A null from `add` means that the holder cannot be filled from a text.
      if (void* item = type.items->add(value, nullptr)) return ReadValue(item, type.item(), text, near);
      throw Error("a template can't set it");
    case Type::Link:
      return ReadLink(value, type, text, near);
    case Type::Event:
      throw Error("an event takes calls");
    case Type::Special:
      return ReadSpecial(value, type, text, near);
  }
}

// ---------------------------------------------------------------- members

std::string_view FirstStep(std::string_view path) { return path.substr(0, path.find_first_of(".[")); }

// Has side effects: it fills empty holders and adds missing list items on its way, even if a later
// step fails. An empty Spot means that a step leads nowhere. The address of a list item holds only
// until that list grows. star[0].pos runs through the steps star, 0 and pos.
Spot FindSpot(void* self, const Type& type, std::string_view path) {
  Spot spot{self, &type};
  while (!path.empty()) {
    // A holder is stepped through only while there is path left; at the end the spot is the holder
    // itself, which ReadValue then fills.
    while (spot.type->kind == Type::Holder) {
      const Items& items = *spot.type->items;
      spot = {items.count(spot.value) ? items.at(spot.value, 0) : items.add(spot.value, nullptr), &spot.type->item()};
      if (!spot.value) return {};
    }
    const bool bracket = path.starts_with('[');
    if (bracket || path.starts_with('.')) path.remove_prefix(1);
    // Within [ ] only the ] ends a step, so a key may have dots; the `+ bracket` below removes the
    // ] as well.
    const std::string_view step = path.substr(0, path.find_first_of(bracket ? "]" : ".["));
    path.remove_prefix(std::min(step.size() + bracket, path.size()));
    if (spot.type->kind == Type::Map) {
      const Type& keyType = spot.type->key();
      // Owned, so that the key is dropped even if its text does not fit and ReadValue throws.
      std::unique_ptr<void, void (*)(void*)> key(keyType.make(), keyType.drop);
      ReadValue(key.get(), keyType, step, {});
      spot = {spot.type->items->add(spot.value, key.get()), &spot.type->item()};
    } else if (spot.type->kind == Type::List) {
      const size_t place = static_cast<size_t>(ReadNumber(step));
      // star[2] on an empty list adds three items; this limit keeps a mistyped number from adding
      // a huge count of them.
      if (place > 999) return {};
      while (spot.type->items->count(spot.value) <= place) spot.type->items->add(spot.value, nullptr);
      spot = {spot.type->items->at(spot.value, place), &spot.type->item()};
    } else {
      // FindField can move `owner` to the base that declares the member, and the field's address
      // counts from there.
      void* owner = spot.value;
      const Field* field = spot.type->FindField(step, &owner);
      if (!field) return {};
      spot = {field->of(owner), &field->type()};
    }
  }
  return spot;
}

List<std::string_view> MemberNames(const Type& type) {
  List<std::string_view> names;
  for (const Field& field : type.fields) {
    if (!field.name.empty()) {
      names.push_back(field.name);
      continue;
    }
    for (std::string_view name : MemberNames(field.type())) names.push_back(name);
  }
  return names;
}

namespace {

// `get` and `set` are template arguments, so the lambdas capture nothing and can stand as plain
// function pointers in a constexpr table.
template <class T, auto get, auto set> constexpr ObjectMember MemberOf(std::string_view name) {
  return {name, &TypeOf<T>, [](const Object& object, void* value) { *static_cast<T*>(value) = get(object); },
          [](Object& object, const void* value) { set(object, *static_cast<const T*>(value)); }};
}

}

const ObjectMember* FindObjectMember(std::string_view name) {
  static constexpr ObjectMember all[] = {
      MemberOf<bool, [](auto& o) { return o.Active(); }, [](auto& o, bool on) { o.SetActive(on); }>("active"),
      MemberOf<bool, [](auto& o) { return o.survives; }, [](auto& o, bool on) { o.survives = on; }>("survives"),
      MemberOf<std::string, [](auto& o) { return o.tag; }, [](auto& o, auto& tag) { o.tag = tag; }>("tag"),
      MemberOf<std::string, [](auto& o) { return std::to_string(o.layer); },
               [](auto& o, auto& layer) { o.LayerTree(LayerNamed(layer)); }>("layer"),
      MemberOf<Vec3, [](auto& o) { return o.LocalPos(); }, [](auto& o, Vec3 pos) { o.SetLocalPos(pos); }>("pos"),
      MemberOf<Vec3, [](auto& o) { return Angles(o.LocalTurn()); },
               [](auto& o, Vec3 angles) { o.SetLocalTurn(FromAngles(angles)); }>("turn"),
      MemberOf<Vec3, [](auto& o) { return o.Scale(); }, [](auto& o, Vec3 scale) { o.SetScale(scale); }>("scale")};
  // Names are compared whole, so pos is set at once and pos.x is not found.
  for (auto& member : all)
    if (member.name == name) return &member;
  return nullptr;
}

namespace {

[[noreturn]] void ThrowNoMember(const std::vector<Component*>& asked, std::string_view path) {
  List<std::string_view> known;
  std::string classes;
  for (const Component* component : asked) {
    for (std::string_view name : MemberNames(component->GetType())) known.push_back(name);
    classes += std::string(component->GetType().name) + ", ";
  }
  throw Error("no class named before it (" + classes + "the node) has a member " + std::string(path) +
              Guess(path, known));
}

Member MemberOf(const Ref<Object>& node, void* self, const Type& type, std::string_view path) {
  const Spot spot = FindSpot(self, type, path);
  if (!spot)
    throw Error(std::string(type.name) + " has no member " + std::string(path) + Guess(path, MemberNames(type)));
  return {node, spot};
}

}

void ReadMember(void* self, const Type& type, std::string_view path, std::string_view text, const Ref<Object>& near) {
  const Spot spot = MemberOf(near, self, type, path).spot;
  ReadValue(spot.value, *spot.type, text, near);
}

Member FindMember(const Ref<Object>& node, const std::vector<Component*>& asked, std::string_view path) {
  const std::string_view first = FirstStep(path);
  if (first.empty()) throw Error("a member's name is missing");
  // Text.text asks that class alone, whether or not it was named before.
  if (first[0] >= 'A' && first[0] <= 'Z' && path.substr(first.size()).starts_with('.')) {
    const Type* type = TypeNamed(first);
    void* self = type ? FaceOf(node, *type) : nullptr;
    if (!self) throw Error("this node has no " + std::string(first));
    return MemberOf(node, self, *type, path.substr(first.size() + 1));
  }
  // From the last named class back. The first that has the first step decides: if the rest of the
  // path fails there, that throws and no other class is asked. The object's own members come
  // after, so a component's pos would hide the node's.
  for (size_t i = asked.size(); i-- > 0;)
    if (const Type& type = asked[i]->GetType(); type.FindField(first)) return MemberOf(node, asked[i], type, path);
  if (const ObjectMember* own = FindObjectMember(path)) return {node, {}, own};
  ThrowNoMember(asked, path);
}

// `value` must point to an object of the member's type; a Member without a node does nothing.
void Member::Get(void* value) const {
  if (!node) return;
  if (own)
    own->get(*node, value);
  else
    spot.type->assign(value, spot.value);
}
void Member::Set(const void* value) const {
  if (!node) return;
  if (own)
    own->set(*node, value);
  else
    spot.type->assign(spot.value, value);
}
void Member::Read(std::string_view text) const {
  if (!own) return ReadValue(spot.value, *spot.type, text, node);
  // An object's member has no address to write to, so the text is read into a value of its type
  // and then handed to the setter. If reading throws, the node is unchanged and the value is
  // dropped.
  const std::unique_ptr<void, void (*)(void*)> value(GetType().make(), GetType().drop);
  ReadValue(value.get(), GetType(), text, node);
  Set(value.get());
}

}
