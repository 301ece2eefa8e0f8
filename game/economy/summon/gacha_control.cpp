/*
 * Turns the weights of the sheets into chances. Items are sorted into groups by type, tier, grade
 * and tag, and each box entry gets a tree of options that name either keys or groups. These trees
 * are keyed by running totals, so a thing's weight is the gap between its key and the one before.
 * GetStatistics walks them from option to group to item and multiplies the shares on the way.
 */
#include "game/economy/summon/gacha_control.h"

#include "game/data/sheets/asset_items.h"
#include "lib/core/util/number_text.h"

constinit SortedDict<GachaGroup, GachaControl::Items> GachaControl::_groupTreeMap;

namespace {

// The last running total is the sum of the weights.
template <class T> int Total(const SortedDict<int, T>& tree) {
  return tree.empty() ? 0 : tree.Nth(tree.size() - 1).first;
}
// Weights 3, 5 and 2 get the keys 3, 8 and 10. A weight must be above zero: zero would land on the
// last key and replace what is there.
template <class T> void Add(SortedDict<int, T>& tree, int weight, const T& thing) {
  const int upTo = Total(tree) + weight;
  tree[upTo] = thing;
}
template <class T, class F> void EachShare(const SortedDict<int, T>& tree, F take) {
  const auto total = static_cast<float>(Total(tree));
  int before = 0;
  // Keys 3, 8 and 10 give back 0.3, 0.5 and 0.2. An empty tree never enters the loop, so its total
  // of zero divides nothing.
  for (auto& [upTo, thing] : tree) take(thing, static_cast<float>(upTo - std::exchange(before, upTo)) / total);
}

List<std::string> Listed(const std::string& text) {
  List<std::string> all;
  // Empty text means no entries, not one entry with an empty name.
  if (!text.empty())
    for (std::string_view one : Split(text, ',')) all.emplace_back(one);
  return all;
}

void FindGroups(GachaDataOption& option) {
  if (option.grade.empty()) option.grade = GachaGroup::ALL;
  if (!option.tier) option.tier = -1;
  option.typeList = Listed(option.type);
  option.treeMap.clear();
  for (auto& type : option.typeList.empty() ? List<std::string>{GachaGroup::ALL} : option.typeList) {
    const GachaGroup group(type, *option.tier, option.grade, option.tag);
    // A group weighs as much as it has items, whatever their frequencies: groups of 2 and 6 items
    // get 0.25 and 0.75 of the option. One that nothing belongs to is left out and takes no share.
    if (auto* items = GachaControl::GetGroupTreeMap(group))
      Add(option.treeMap, static_cast<int>(items->size()) * GachaData::DEFAULT_RATE, group);
  }
}

}

std::string GachaGroup::ToString() const {
  return "type : " + type + ", tier : " + std::to_string(tier) + ", grade : " + grade + ", tag : " + tag;
}
std::string GachaDataOption::ToString() const {
  return "GachaDataOption{gachaType=" + std::string(NameOf(gachaType)) + ", key='" + key + "', type='" + type +
         "', tag='" + tag + "', tier=" + (tier ? std::to_string(*tier) : "") + ", grade=" + grade + ", count=" + count +
         ", rate=" + std::to_string(rate) + "}";
}

void GachaData::Init() {
  // Emptied first, so running Init again doesn't add the options twice.
  _optionTreeMap.clear();
  _countFormula = MFormulaValue(count);
  _valueFormula = MFormulaValue(value.empty() ? "0" : value);
  if (count == "0") return;
  for (GachaDataOption& option : data) {
    const bool hasGroup = !option.type.empty() || !option.grade.empty() || !option.tag.empty();
    if (!option.key.empty() && hasGroup) return;  // neither one nor the other: from here on nothing counts
    option.gachaType = option.key.empty() ? GachaDataOption::GROUP : GachaDataOption::KEY;
    option.keyList = Listed(option.key);
    if (option.key.empty()) FindGroups(option);
    if (option.rate == 0) option.rate = DEFAULT_RATE;
    // The tree stores a copy, so keyList, treeMap and the default rate have to be in place before
    // this.
    Add(_optionTreeMap, option.rate, option);
  }
}

Dict<std::string, float> GachaData::GetStatistics() const {
  Dict<std::string, float> chances;
  EachShare(_optionTreeMap, [&](const GachaDataOption& option, float share) {
    // Keys share evenly: an option worth 0.5 with two keys gives each 0.25. A key reached in
    // several ways adds up.
    for (auto& key : option.keyList) chances[key] += share / static_cast<float>(option.keyList.size());
    EachShare(option.treeMap, [&](const GachaGroup& group, float part) {
      // The shares multiply: option 0.5, group 0.75 and item 0.2 make 0.075.
      if (auto* items = GachaControl::GetGroupTreeMap(group))
        EachShare(*items, [&](const Ptr<ItemAssetData>& item, float one) { chances[item->key] += share * part * one; });
    });
  });
  return chances;
}

void GachaControl::Prepare() {
  // Must come first, since Init looks its groups up in what this builds.
  GenerateGroupData();
  for (auto [key, row] : GachaAssetData::dataDic)
    for (GachaData& entry : row->gachaList) Quietly("GachaData.Init " + key, [&] { entry.Init(); });
}

void GachaControl::GenerateGroupData() {
  _groupTreeMap.clear();
  for (auto [key, item] : ItemAssetData::dataDic) {
    // Can't be drawn through a group, though an option may still name it by key.
    if (item->frequency <= 0) continue;
    const auto belongs = [&](const char* type, int tier, const std::string& grade, const std::string& tag) {
      Add(_groupTreeMap[Group(type, tier, grade, tag)], item->frequency, item);
    };
    const char* type = item->type.c_str();
    // Four untagged groups: own tier or any, with own grade or any. Each tag then adds four more,
    // with own type or any and own grade or any.
    for (int tier : {item->tier, -1})
      for (const std::string& grade : {item->grade, std::string(ALL)}) belongs(type, tier, grade, ALL);
    for (auto& tag : Listed(item->tag))
      for (const char* any : {type, ALL})
        for (const std::string& grade : {item->grade, std::string(ALL)}) belongs(any, item->tier, grade, tag);
  }
}

// The pointer leads into the map and lasts only until GenerateGroupData clears it.
const GachaControl::Items* GachaControl::GetGroupTreeMap(const Group& group) { return _groupTreeMap.Find(group); }

List<Dict<std::string, float>> GachaControl::GetGachaStatistics(const std::string& key) {
  List<Dict<std::string, float>> all;
  if (const auto row = GachaAssetData::GetData(key))
    for (const GachaData& entry : row->gachaList) all.push_back(entry.GetStatistics());
  return all;
}
