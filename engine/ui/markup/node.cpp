/*
 * Expands a template's lines into nodes: the words of styles, and the words and children of other
 * templates, go in where they are named. Reader::Read expands each root line; Expand gathers the
 * words, and ExpandBelow adds the line's own children, in the innermost open slot if a template
 * brought one. Files are parsed once and kept in the Reader, because nodes and words point into
 * them. A fault in one word is reported and the rest goes on, while a missing or unparsable root
 * template throws.
 */
#include "engine/ui/markup/node.h"

#include "engine/app/resources.h"
#include "engine/ui/markup/values.h"

namespace M::Markup {

namespace {

std::string_view LastPart(std::string_view path) { return path.substr(path.rfind('/') + 1); }

void Append(auto& to, auto& from) { std::move(from.begin(), from.end(), std::back_inserter(to)); }

// Finds out by making one component of the class and casting it; the answer is kept per type, so
// this happens once. A type without `more` gives false.
bool ReadsLines(const Type& type) {
  static auto& known = *new std::map<const Type*, bool>;
  auto [found, first] = known.emplace(&type, false);
  if (first && type.more) {
    std::unique_ptr<Component> example(static_cast<const ClassFacts*>(type.more)->make());
    found->second = dynamic_cast<LineUser*>(example.get());
  }
  return found->second;
}

Node* SlotIn(std::vector<Node>& nodes) {  // the innermost: a frame within a frame
  for (Node& node : nodes) {
    if (Node* slot = SlotIn(node.below)) return slot;
    if (node.name == "slot" && node.open) return &node;
  }
  return nullptr;
}
void CloseAll(std::vector<Node>& nodes) {
  for (Node& node : nodes) {
    node.open = false;
    CloseAll(node.below);
  }
}

void Parse(File& file) {
  try {
    file.lines = ParseLines(file.text);
  } catch (const Error& error) { throw Error(file.file + ", " + error.what()); }
}

constexpr std::string_view styles = "ui/styles";

}

void Faults::Add(const At& at, std::string_view what) const {
  const std::string line = std::string(at) + ": " + std::string(what);
  if (list)
    list->push_back(line);
  else
    Log(Level::Error, "[Template] error : " + line);
}

std::vector<Node> Reader::Read(const std::string& path) {
  const File& file = Open(path);
  std::vector<Node> roots;
  within = {path};
  for (const Line& line : file.lines) roots.push_back(Expand(line, file, file.flat));
  return roots;
}

const File& Reader::Open(const std::string& path) {
  auto& file = files[path];
  if (file) return *file;
  auto source = FindTemplate(path);
  if (!source) throw Error("there is no template " + path);
  // The File gets its final place before it is parsed: its lines view its text, and moving a short
  // string would leave them pointing at the old place. `files` takes it only after the parse, so a
  // failed one is tried again next time.
  auto read = std::make_unique<File>(File{std::move(*source), {}});
  Parse(*read);
  file = std::move(read);
  return *file;
}

const File& Reader::Styles() {
  auto& file = files[std::string(styles)];
  if (file) return *file;
  file = std::make_unique<File>(File{{std::string(styles), "ui/styles.ui", Resources::Text(styles).value_or("")}, {}});
  Parse(*file);
  return *file;
}

Node Reader::Expand(const Line& line, const File& file, bool flat) {
  Node node;
  node.file = &file;
  node.number = line.number;
  node.name = line.name;
  node.flat = flat;
  PutIn(line.words, node, node);
  bool readsLines = false;
  for (const Said& said : node.words) {
    if (said.word.kind != Word::Class) continue;
    const Type* type = TypeNamed(said.word.text);
    readsLines |= type && ReadsLines(*type);
    node.flat |= said.word.text == "Canvas" || said.word.text == "Rect";
    // The title is the name if there is one, else the last part of the first template's path,
    // which PutIn has set by now, else the first class.
    if (node.title.empty()) node.title = said.word.text;
  }
  if (!node.name.empty()) node.title = node.name;
  if (readsLines)
    node.lines = &line.below;
  else
    ExpandBelow(line, node);
  return node;
}

void Reader::ExpandBelow(const Line& line, Node& node) {
  // Each child is closed before it goes in, and `own` stays apart until the slot is found, so only
  // slots that this node's templates brought are open to its lines.
  std::vector<Node> own;
  for (const Line& each : line.below) {
    own.push_back(Expand(each, *node.file, node.flat));
    Close(own.back());
  }
  Node* slot = SlotIn(node.below);
  Append(slot ? slot->below : node.below, own);
}

// Words of styles and templates count where they stand, like any others.
void Reader::PutIn(const List<Word>& words, At at, Node& node) {
  for (const Word& word : words) {
    faults.Guard(at, [&] {
      if (word.kind == Word::Style)
        PutInStyle(word.text, node);
      else if (word.kind == Word::Pattern)
        PutInTemplate(std::string(word.text), node);
      else
        node.words.push_back({at, word});
    });
  }
}

struct Reader::Inside {  // guards against styles and templates that put in themselves
  std::vector<std::string>& within;
  Inside(std::vector<std::string>& within, std::string what) : within(within) {
    // A throw here comes before the push, and no destructor runs for a half-made guard, so
    // `within` stays balanced.
    if (std::find(within.begin(), within.end(), what) != within.end()) throw Error(what + " puts in itself");
    within.push_back(std::move(what));
  }
  ~Inside() { within.pop_back(); }
};

void Reader::PutInStyle(std::string_view name, Node& node) {
  const Inside inside(within, std::string(name));
  const File& file = Styles();
  List<std::string_view> known;
  for (const Line& line : file.lines) {
    if (line.name == name) return PutIn(line.words, {&file, line.number}, node);
    known.push_back(line.name);
  }
  throw Error("there is no style " + std::string(name) + " in ui/styles.ui" + Guess(name, known));
}

void Reader::PutInTemplate(const std::string& path, Node& node) {
  const Inside inside(within, path);
  const File& file = Open(path);
  if (file.lines.size() != 1) throw Error(path + " should have one line that is not indented");
  used.insert(path);
  Node root = Expand(file.lines[0], file, file.flat);
  if (node.title.empty()) node.title = LastPart(path);
  Append(node.words, root.words);
  Append(node.below, root.below);
}

// A template that is put in further down keeps its slots to itself.
void Reader::Close(Node& node) const {
  // A word from another file that is not the styles shows that a template was put in.
  for (const Said& said : node.words)
    if (said.file != node.file && said.file->path != styles) return CloseAll(node.below);
}

}
