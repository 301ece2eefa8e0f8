/*
 * Turns a text into a tree of lines by indentation, two blanks a level. ParseLines strips and
 * checks each line; ReadLine then takes off a leading name and cuts the rest into words, which
 * ReadWord sorts by their first letter or by an = outside of brackets. The tree holds views into
 * the text it was given, so that text must outlive the tree and stay where it is. The first fault
 * ends the parse with an Error that names the line.
 */
#include "engine/ui/markup/template.h"

namespace M {

namespace {

[[noreturn]] void Fail(int number, const std::string& what) {
  throw Error("line " + std::to_string(number) + ": " + what);
}

// The end of a word: the next blank, or one of `ends`, outside of ( ) and " ".
size_t EndOf(std::string_view text, size_t from, std::string_view ends, int number) {
  int depth = 0;
  bool quoted = false;
  for (size_t i = from; i < text.size(); ++i) {
    const char letter = text[i];
    if (quoted) {
      // The letter after a backslash is passed over, so \" does not end the text.
      if (letter == '\\')
        ++i;
      else if (letter == '"')
        quoted = false;
    } else if (letter == '"') {
      quoted = true;
    } else if (!depth && ends.find(letter) != ends.npos) {
      return i;
    } else if (letter == '(') {
      ++depth;
    } else if (letter == ')' && depth-- == 0) {
      Fail(number, "a ) without its (");
    }
  }
  if (quoted) Fail(number, "a \" is missing");
  if (depth) Fail(number, "a ) is missing");
  return text.size();
}

Word ReadWord(std::string_view text, int number) {
  const char first = text[0];
  if (first == '"') {
    if (text.size() < 2 || EndOf(text, 0, " ", number) != text.size() || text.back() != '"')
      Fail(number, "a text ends with its \"");
    return {Word::Say, text.substr(1, text.size() - 2), {}};
  }
  if (first == '#') return {Word::Key, text.substr(1), {}};
  if (first == '@') return {Word::Pattern, text.substr(1), {}};
  // Only the first = outside of brackets counts: pad=(a=1 b=2) is the member pad with the value
  // (a=1 b=2).
  if (const size_t equals = EndOf(text, 0, "=", number); equals < text.size()) {
    if (equals == 0) Fail(number, "a member's name is missing before =");
    return {Word::Setting, text.substr(0, equals), text.substr(equals + 1)};
  }
  if (text.back() == ':') Fail(number, "a node's name stands first in its line: " + std::string(text));
  return {first >= 'A' && first <= 'Z' ? Word::Class : Word::Style, text, {}};
}

size_t NameEnd(std::string_view text) {  // of "tf_name:", "star[0]:" or "0.3:"; none: the line has no name
  for (size_t i = 0; i < text.size(); ++i) {
    const char letter = text[i];
    // A colon counts only before a blank or at the end: "a:b" has no name, and "x=a: b" stops at
    // its = before it gets to the colon.
    if (letter == ':') return i + 1 == text.size() || text[i + 1] == ' ' ? i : text.npos;
    if (letter == ' ' || letter == '=' || letter == '"' || letter == '(') break;
  }
  return text.npos;
}

Line ReadLine(std::string_view text, int number) {
  Line line;
  line.number = number;
  if (const size_t end = NameEnd(text); end != text.npos) {
    if (end == 0) Fail(number, "a name is missing before :");
    line.name = text.substr(0, end);
    text.remove_prefix(end + 1);
  }
  for (size_t i = 0; (i = text.find_first_not_of(' ', i)) != text.npos;) {
    const size_t end = EndOf(text, i, " ", number);
    line.words.push_back(ReadWord(text.substr(i, end - i), number));
    i = end;
  }
  return line;
}

}

List<Line> ParseLines(std::string_view file) {
  List<Line> roots;
  std::vector<List<Line>*> levels{&roots};  // the lists that the next line may join
  int number = 0;
  if (file.starts_with("\xEF\xBB\xBF")) file.remove_prefix(3);
  while (!file.empty()) {
    const size_t end = std::min(file.find('\n'), file.size());
    std::string_view text = file.substr(0, end);
    file.remove_prefix(std::min(end + 1, file.size()));
    ++number;
    while (!text.empty() && (text.back() == ' ' || text.back() == '\r')) text.remove_suffix(1);
    const size_t indent = text.find_first_not_of(' ');
    if (indent == text.npos || text.substr(indent).starts_with("//")) continue;
    if (text.find('\t') != text.npos) Fail(number, "write blanks for the tab");
    if (indent % 2) Fail(number, "indent by two blanks a level, not by " + std::to_string(indent));
    if (indent / 2 >= levels.size()) Fail(number, "this stands more than one level below the line above");
    // Indent 4 keeps levels 0 to 2, and the line joins the last of them. Deeper pointers have to
    // go: they lead into the siblings above, which may move when this list grows. The lists that
    // are kept stand still, as their parents do not grow meanwhile.
    levels.resize(indent / 2 + 1);
    auto& siblings = *levels.back();
    siblings.push_back(ReadLine(text.substr(indent), number));
    levels.push_back(&siblings.back().below);
  }
  return roots;
}

}
