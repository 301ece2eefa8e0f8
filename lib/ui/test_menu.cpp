/*
 * Keeps a developer menu as a dictionary from folder path to entries, and builds rows only for the
 * folder that is open. Buttons can be added before the menu object exists, because Init makes it
 * on first need. A click on a row runs its action, closes the menu, or changes navigateString and
 * rebuilds the rows. Watched numbers are separate: a label with a function that gives its text.
 */
#include "lib/ui/test_menu.h"

#include "engine/app/resources.h"
#include "engine/ui/draw.h"
#include "lib/core/util/number_text.h"

namespace M {

std::string MTest::navigateString;
constinit Ref<MTest> MTest::_instance;
constinit Dict<std::string, List<MTest::ActionData>> MTest::_dataDic;
// By label: a second watch with the same label replaces the first.
constinit Dict<std::string, MWatcher::Look> MWatcher::WatchDic;

namespace {

constexpr Color navigateColor{1, .8f, .6f, 1}, folderColor{.4f, .8f, .6f, 1};

std::string Above(const std::string& folder) {  // A/B/ lies in A/, that in none
  // The search starts before the closing slash. For "A/B/" it starts at 2 and finds the slash at
  // 1, which gives "A/"; for "A/" it finds none.
  const size_t slash = folder.rfind('/', folder.size() - 2);
  return folder.size() < 2 || slash == folder.npos ? "" : folder.substr(0, slash + 1);
}

}

MTest* MTest::Init() {
  if (_instance) return _instance.Get();
  Ref<Object> menu = Object::Copy(Resources::Template("M/Test/MTest"));
  menu->survives = true;
  // Must be set before Show, which uses it unchecked.
  _instance = menu->Get<MTest>();
  Show(false);
  return _instance.Get();
}

void MTest::Show(bool isOpen) {
  _instance->testWatcher->SetActive(isOpen);
  _instance->_bt_openTrans->SetActive(!isOpen);
  _instance->_scrollRectTrans->pos.x = isOpen ? openX : closedX;
}
void MTest::Open() {
  // Comes first because it creates the menu if there is none, and Show needs one.
  Refresh();
  Show(true);
}
void MTest::Close() {
  Init();
  Show(false);
}
void MTest::Exit() {
  // Entries and the open folder stay, so the next menu begins where this one ended.
  if (auto menu = std::exchange(_instance, {})) menu->object->Destroy();
}

void MTest::Refresh() {
  const Ref<Object> container = Init()->_containerTrans;
  for (auto& row : container->Children()) row->Destroy();
  for (const ActionData& entry : Folder(navigateString))
    Object::Copy(Resources::Template("M/Test/MTestItem"), container)->Get<MTestItem>()->SetData(entry);
}
void MTest::Into(const std::string& path) { Navigate(navigateString + path + "/"); }
void MTest::Back() { Navigate(Above(navigateString)); }
void MTest::Navigate(const std::string& path) {
  navigateString = path;
  Refresh();
}

// ---------------------------------------------------------------- entries

List<MTest::ActionData>& MTest::Folder(const std::string& path) {
  // An unknown folder is made along with those above it. "A/B/" first makes "A/" and the root,
  // enters "A" in the root and "B" in "A/", then starts its own list with the way back.
  if (auto* known = _dataDic.Find(path)) return *known;
  if (path.empty()) return _dataDic[path] = {{ActionData::CLOSE, "CLOSE", {}}};
  const std::string above = Above(path);
  Folder(above).push_back({ActionData::FOLDER, path.substr(above.size(), path.size() - above.size() - 1), {}});
  return _dataDic[path] = {{ActionData::BACK, "< BACK", {}}};
}

void MTest::AddButtonInternal(const std::string& path, ActionData entry) {
  // "World/Next day" gives 6: folder "World/", name "Next day". Without a slash npos + 1 wraps to
  // 0, and the button lands in the root. The same path twice makes two rows.
  const size_t name = path.rfind('/') + 1;
  entry.name = path.substr(name);
  Folder(path.substr(0, name)).push_back(std::move(entry));
}
void MTest::AddButton(const std::string& path, Callback<> action) {
  // Wrapped to take a text it ignores, so OnClick can call both kinds alike.
  AddButtonInternal(path, {ActionData::ITEM, "", [action](const std::string&) { action(); }});
}
void MTest::AddButtonWithText(const std::string& path, Callback<const std::string&> action) {
  AddButtonInternal(path, {ActionData::ITEM_TEXT, "", std::move(action)});
}
void MTest::Clear() {
  // Rows on screen stay until the next Refresh; the root with its CLOSE entry is made again when
  // it is next asked for.
  _dataDic.clear();
  navigateString.clear();
}

void MTestItem::SetData(const MTest::ActionData& data) {
  using Entry = MTest::ActionData;
  actionData = data;
  text->text = data.type == Entry::FOLDER ? "[" + data.name + "]" : data.name;
  button->normalColor = data.type == Entry::FOLDER                              ? folderColor
                        : data.type == Entry::CLOSE || data.type == Entry::BACK ? navigateColor
                                                                                : Color();
  // A new normalColor alone wouldn't be seen until the button next changes its state.
  button->image->tint = button->normalColor;
  input->object->SetActive(data.type == Entry::ITEM_TEXT);
}

void MTestItem::OnClick() {
  switch (actionData.type) {
    case MTest::ActionData::CLOSE:
      return MTest::Close();
    case MTest::ActionData::BACK:
      return MTest::Back();
    case MTest::ActionData::FOLDER:
      return MTest::Into(actionData.name);
    default:
      return actionData.action(input->Get());
  }
}

// ---------------------------------------------------------------- watched numbers

void MWatcher::Add(const std::string& label, Look look) { WatchDic[label] = std::move(look); }

std::string MWatcher::Value(void* object, const Type& type, const std::string& field) {
  // FindField gets the pointer's address and may move it, so object is read only afterwards. An
  // unknown field gives an empty text, and the label stands alone.
  const Field* found = type.FindField(field, &object);
  return found ? ": " + ToText(found->of(object), found->type()) : "";
}
std::string MWatcher::Text() {
  std::string all;
  for (auto& [label, look] : WatchDic) all += label + look() + "\n";
  return all;
}
void MTestWatcher::EachFrame() {
  if (displayText) displayText->text = MWatcher::Text();
}

}
