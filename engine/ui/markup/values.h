// How the words of a template become values of members.
#pragma once
#include "engine/app/object.h"

namespace M::Markup {

std::string Token(std::string_view path);  // "ui.popup.w": a number, text or colour of the look. Error: no such
std::string Guess(std::string_view wrong, const List<std::string_view>& known);  // "; is it …?", or nothing

// The parts of "a,b", "a b" or "a;b"; blanks and marks within ( ) and " " belong to a part.
List<std::string_view> Split(std::string_view text, char mark);

// `near` is the node from which names are looked up. Error: the value does not fit, with the reason.
void ReadValue(void* value, const Type&, std::string_view text, const Ref<Object>& near);

struct Spot {  // where a member's value lies; without a type: nowhere
  void* value = nullptr;
  const Type* type = nullptr;
  explicit operator bool() const { return type; }
};
// "size", "transition.showDuration", "patterns[Header]": makes what is missing on the way.
Spot FindSpot(void* self, const Type&, std::string_view path);
// Of anything that a line names by its class. Error: there is no such member, or the value does not fit.
void ReadMember(void* self, const Type&, std::string_view path, std::string_view text, const Ref<Object>& near);
std::string_view FirstStep(std::string_view path);

struct ObjectMember {  // what an object has without any component
  std::string_view name;
  TypeFunction type;
  void (*get)(const Object&, void* value);
  void (*set)(Object&, const void* value);
};
const ObjectMember* FindObjectMember(std::string_view name);

struct Member {  // of a node: of a component, or the object's own
  Ref<Object> node;
  Spot spot;
  const ObjectMember* own = nullptr;
  const Type& GetType() const { return own ? own->type() : *spot.type; }
  void Get(void* value) const, Set(const void* value) const;  // both nothing when the node is gone
  void Read(std::string_view text) const;
};
// Of the last of these components that has it, then of the object. "Image.color" names the class. Error: there is none.
Member FindMember(const Ref<Object>& node, const std::vector<Component*>& asked, std::string_view path);
List<std::string_view> MemberNames(const Type&);

// The nearest node of that name: below this one, else below one further up.
Ref<Object> NodeNear(const Ref<Object>& here, std::string_view name);
// The component of a node that a reference of this type takes, or the node itself.
void* FaceOf(const Ref<Object>& node, const Type& link, const Component* except = nullptr);

// "OnClickShowScene(MAP); glow.SetActive(true)": the nearest class upwards that lists the method, a named node, or a
// class and its static method.
struct Calls : Counted {
  std::string where, text;               // "Prefab/UI/economy/shop/ShopUI.ui:12"
  std::span<const TypeFunction> brings;  // the event's own values
  void Run(const Ref<Object>& here, void* const* values) const;
  List<std::string> Faults(const Ref<Object>& here) const;
};

}
