// Numbers, texts and colours of the look, by name.
#include <boost/json.hpp>
#include <charconv>

#include "engine/app/resources.h"
#include "engine/ui/markup/values.h"

namespace M {

using Markup::Guess;
using Markup::Token;

namespace {

// Parsed at first use and then kept to the end of the program. Without the file there are no
// tokens, and looking one up throws. A file that cannot be parsed throws here and is tried again
// at the next call, because a static whose initialiser throws stays unset.
const boost::json::value& Tokens() {
  static const boost::json::value& tokens =
      *new boost::json::value(boost::json::parse(Resources::Text("look/tokens.json").value_or("{}")));
  return tokens;
}

Color FromHex(std::string_view digits) {
  uint32_t bits = 0;
  auto [end, fault] = std::from_chars(digits.begin(), digits.end(), bits, 16);
  if (fault != std::errc() || end != digits.end() || (digits.size() != 6 && digits.size() != 8))
    throw Error("a colour has 6 or 8 hexadecimal digits, not #" + std::string(digits));
  // FF8000 becomes FF8000FF, an opaque colour whose parts are 1, about 0.5, 0 and 1.
  if (digits.size() == 6) bits = bits << 8 | 0xFF;
  const auto part = [&](int shift) { return static_cast<float>(bits >> shift & 0xFF) / 255; };
  return {part(24), part(16), part(8), part(0)};
}

Color ReadColor(std::string_view name) {
  if (name.starts_with('$')) return Color::Named(Token(name.substr(1)));
  // The slash is looked for before the #, so #FF8000/50 works too: the colour is read alone and
  // its alpha of 1 becomes 0.5.
  if (const size_t slash = name.find('/'); slash != name.npos) {
    Color color = Color::Named(name.substr(0, slash));
    color.a *= static_cast<float>(std::atof(std::string(name.substr(slash + 1)).c_str())) / 100;
    return color;
  }
  if (name.starts_with('#')) return FromHex(name.substr(1));
  const auto* colors = Tokens().as_object().if_contains("colors");
  const auto* found = colors ? colors->as_object().if_contains(name) : nullptr;
  if (found) return Color::Named(std::string_view(found->as_string()));
  List<std::string_view> known;
  if (colors)
    for (auto& entry : colors->as_object()) known.push_back(entry.key());
  throw Error("there is no colour " + std::string(name) + Guess(name, known));
}

}

Color Color::Named(std::string_view name) {
  static auto& known = *new std::map<std::string, Color, std::less<>>;
  if (auto found = known.find(name); found != known.end()) return found->second;
  // The right side runs first, so a name that throws leaves no entry behind.
  return known[std::string(name)] = ReadColor(name);
}

std::string Markup::Token(std::string_view path) {
  const boost::json::value* here = &Tokens();
  // With gap: [4, 8, 16], the path gap.2 goes to the array, then to its third item, and gives
  // "16". A step into a plain value gives null, which throws below.
  for (std::string_view rest = path; here && !rest.empty();) {
    const std::string_view step = rest.substr(0, rest.find('.'));
    rest.remove_prefix(std::min(step.size() + 1, rest.size()));
    if (here->is_object()) {
      auto& object = here->get_object();
      here = object.if_contains(step);
      List<std::string_view> known;
      for (auto& entry : object) known.push_back(entry.key());
      if (!here) throw Error("there is no token $" + std::string(path) + Guess(step, known));
    } else if (here->is_array()) {
      size_t place = 0;
      std::from_chars(step.begin(), step.end(), place);
      here = here->get_array().if_contains(place);
    } else {
      here = nullptr;
    }
  }
  if (!here || here->is_structured()) throw Error("$" + std::string(path) + " is no single value");
  // A string comes without its JSON quotes, so that ReadValue can read it like written text.
  return here->is_string() ? std::string(here->get_string()) : boost::json::serialize(*here);
}

}
