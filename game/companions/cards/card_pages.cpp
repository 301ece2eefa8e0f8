/*
 * Fills the card pages and handles their clicks. One template serves both books: CardPage asks its
 * Kind for the count, the figure and the completing request, and does the rest itself. SetData
 * resets the choice, then Refresh rebuilds the cells, the total and the detail from the player's
 * data. Picking a card, chapter or price changes the page's state first and redraws after it.
 * Server replies return through leases and lead back to Refresh.
 */
#include "game/companions/cards/card_pages.h"

#include "game/character/control/mino_control.h"
#include "game/companions/companion_cells.h"
#include "game/companions/pet_control.h"
#include "game/companions/thumbnails.h"
#include "game/data/config/colors.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/grade.h"
#include "game/economy/summon/odds_control.h"
#include "game/items/cells/inventory_item_cell.h"
#include "game/items/info/item_info_control.h"
#include "game/items/info/item_information.h"
#include "game/world/maps/info_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/format.h"
#include "lib/core/util/number_text.h"
#include "lib/net/answer.h"
#include "lib/ui/popups.h"

namespace {

constexpr const char *SOURCE = "CORE", *ODDS = "MONSTER_CARD";

// Several monsters can share a card, and they refer to it by its name, not its key. The result
// keeps the order of the sheet, and FigureOf takes the first.
List<Ptr<MonsterAssetData>> MonstersOf(const IllustrationAssetData& card) {
  List<Ptr<MonsterAssetData>> monsters;
  for (auto [key, monster] : MonsterAssetData::dataDic)
    if (monster->illustration == card.name) monsters.push_back(monster);
  return monsters;
}

// Gives "effect:number", the form that both the sums and the value lines take. The place counts
// from 0 and is handed to AtLevel as the level.
std::string EffectOf(const IllustrationAssetData& card, int value) {  // the place comes from the server
  return card.effect + ":" + NumberText(AtLevel(card.effectValue, value));
}
// Null means that the card isn't completed yet. Place 0 is a real result, so test the pointer and
// not the number.
const int* DrawnFor(const IllustrationAssetData& card) { return DataControl::MyLoadData->core.Find(card.key); }

List<Ptr<IllustrationAssetData>> CardsOf(ILLUST_TYPE type, int chapter) {  // grade by grade, as the sheet begins them
  List<GRADE> grades;
  List<Ptr<IllustrationAssetData>> all, sorted;
  for (auto [key, card] : IllustrationAssetData::dataDic) {
    if (card->type != type || card->chapter != chapter) continue;
    all.push_back(card);
    if (std::find(grades.begin(), grades.end(), card->grade) == grades.end()) grades.push_back(card->grade);
  }
  // One pass for each grade keeps the order of the sheet within it. Cards b1, a1, b2 of grades B,
  // A, B come out as b1, b2, a1.
  for (const GRADE grade : grades)
    std::copy_if(all.begin(), all.end(), std::back_inserter(sorted), [&](auto& card) { return card->grade == grade; });
  return sorted;
}

}

// ---------------------------------------------------------------- the two kinds

int MonsterCards::Count(const std::string& card) {
  // A card without an entry has no kills yet and counts as 0.
  const int* kills = DataControl::MyLoadData->kill.Find(card);
  return kills ? *kills : 0;
}
std::string MonsterCards::FigureOf(const IllustrationAssetData& card) {
  const auto monsters = MonstersOf(card);
  return monsters.empty() ? "" : monsters.front()->key;
}
void MonsterCards::Complete(const std::string& card, int costType, Callback<JSONResponse&> reply) {
  MinoControl::ActiveCore(card, costType, std::move(reply));
}

int PetCards::Count(const std::string& card) {
  const auto pet = PetControl::Find(card);
  return pet ? pet->count : 0;
}
void PetCards::Complete(const std::string& card, int costType, Callback<JSONResponse&> reply) {
  PetControl::ActiveCore(card, costType, std::move(reply));
}

// ---------------------------------------------------------------- cells

template <class Kind> void CardCell<Kind>::SetData(const Ptr<IllustrationAssetData>& shown, Handler onClick) {
  card = shown;
  _onClick = std::move(onClick);
  boarder->sprite = PetFrameMiniCell::FRAME + std::string(NameOf(card->grade));
  const std::string key = Kind::FigureOf(*card);
  // A card that no monster belongs to has an empty figure key and gets an empty path, so none is
  // built from it.
  ShowThumbnail(*image, key.empty() ? "" : CharacterUI::PathOf(Kind::figure, key));
  const int* value = DrawnFor(*card);
  gradeMark->object->SetActive(value);
  // The drawn place is read as a grade, so the numbering of GRADE decides which colour each place
  // gets.
  if (value) gradeMark->color = ColorNamed(std::string(NameOf(static_cast<GRADE>(*value))), gradeMark->color);
  const int count = Kind::Count(card->key);
  tf_count->text = std::to_string(count);
  // Looks at the price in kills or copies alone, even if the card could also be paid with an item.
  readyGO->SetActive(count >= card->cost1);
}
// The members are defined in this file, so both kinds must be instantiated here for other files to
// link. A new kind needs its own line, here and for CardPage below.
template class CardCell<MonsterCards>;
template class CardCell<PetCards>;

void CardValue::SetData(const std::string& effect, bool isMine) {
  const AbilityLine line = AbilityText::GetAbility(KeyValueData{std::string(KeyValueData::SET_EFFECT), effect});
  tf_name->text = line.description;
  tf_value->text = "+" + line.value;
  canvasGroup()->alpha = isMine ? 1 : 0.5f;
  markGO->SetActive(isMine);
}

// ---------------------------------------------------------------- a page

template <class Kind> void CardPage<Kind>::SetData() {
  // Clearing the figure makes RefreshSelectedCore set it anew even if the same card comes up
  // again. The chapter isn't reset, so the page shows the one seen last.
  _costType = COUNT;
  _selected = {};
  _figure.clear();
  RegistRefreshableData(DataControl::MyLoadData);
  const auto odds = OddsControl::GetPercent(ODDS);
  for (size_t i = 0; i < values.size(); ++i) {
    // The odds are keyed by the place as text, from "0" on, and a place without an entry shows 0%.
    // They are written only here, as a refresh leaves them alone.
    const float* percent = odds.Find(std::to_string(i));
    values[i]->tf_odds->text = NumberText(percent ? *percent : 0, "0.##") + "%";
  }
  // Shows what is already loaded first, then asks for the kills; Counted draws again when they
  // arrive.
  Refresh();
  const Lease<CardPage> use(this);
  MinoControl::GetKill({use, &CardPage::Counted});
}
template <class Kind> void CardPage<Kind>::Counted(JSONResponse&) { Refresh(); }

template <class Kind> void CardPage<Kind>::Refresh() {
  const auto cards = CardsOf(Kind::type, _chapter);
  // Picks a card only if none is chosen, so a refresh after completing one stays on it. An empty
  // chapter leaves the choice null.
  if (!_selected && !cards.empty()) _selected = cards.front();
  const Lease<CardPage> use(this);
  cells.Fill(cardContainer, cards, [&](Cell& cell, const Ptr<IllustrationAssetData>& card) {
    cell.SetData(card, {use, &CardPage::Select});
    if (card == _selected) cells.Choose(&cell);
  });
  for (size_t i = 0; i < chapterGO.size(); ++i) chapterGO[i]->SetActive(static_cast<int>(i) + 1 == _chapter);
  RefreshTotalAbility();
  RefreshSelectedCore();
}

template <class Kind> void CardPage<Kind>::RefreshTotalAbility() {
  List<std::string> effects;
  // Completed cards of both books lie in the same table, so the type sorts out those of this page.
  // The sum covers all chapters, not just the open one, and skips keys that the sheet doesn't
  // know.
  for (auto& [key, value] : DataControl::MyLoadData->core)
    if (const auto card = IllustrationAssetData::GetData(key); card && card->type == Kind::type)
      effects.push_back(EffectOf(*card, value));
  ShowSums(effects, SOURCE, abilityContainer);
}

// Needs a selected card and, when paying with an item, an entry in cost2, of which only the first
// counts. RefreshSelectedCore sees to the second by falling back to COUNT.
template <class Kind> bool CardPage<Kind>::IsEnough() const {
  if (_costType == COUNT) return Kind::Count(_selected->key) >= _selected->cost1;
  const auto& [item, amount] = *_selected->cost2.begin();
  return ItemInfoControl::GetItemCountWithLong(item) >= amount;
}

template <class Kind> void CardPage<Kind>::RefreshSelectedCore() {
  detailGO->SetActive(bool(_selected));  // a chapter may have no cards of this kind
  if (!_selected) return;
  if (_selected->cost2.empty()) _costType = COUNT;  // first of all: a faulty card's values can't be shown
  const std::string shown = Kind::FigureOf(*_selected);
  // The exchange stores the new key and gives back the old one, so the figure is set only when it
  // changes. Switching the price, for one, leaves it standing.
  if (std::exchange(_figure, shown) != shown) characterUI->SetData(Kind::figure, shown);
  const auto monster = Kind::figure == CharacterUI::MONSTER ? MonsterAssetData::GetDataWithoutError(shown) : nullptr;
  characterUI->object->SetScale(Vec3(monster && monster->type == "BOSS" ? bossSize : figureSize));
  bt_source->SetActive(!MonstersOf(*_selected).empty());
  const int* mine = DrawnFor(*_selected);
  // At most one line is marked as the player's own: with place 2 drawn it is the third, and before
  // completion it is none.
  for (size_t i = 0; i < values.size(); ++i)
    values[i]->SetData(EffectOf(*_selected, static_cast<int>(i)), mine && *mine == static_cast<int>(i));
  tf_name->text = MLocaleManager::Get(_selected->name);
  tf_count->text = Format(MLocaleManager::Get(Kind::counted), Kind::Count(_selected->key));
  costIcon->object->SetActive(_costType == ITEM);
  if (_costType == ITEM) {
    const auto& [item, amount] = *_selected->cost2.begin();
    ItemInfoControl::SetIconSprite(item, costIcon);
    tf_cost->text = std::to_string(amount);
  } else {
    tf_cost->text = Format(MLocaleManager::Get(Kind::counted), _selected->cost1);
  }
  tf_cost->color = IsEnough() ? enoughColor : lessColor;
  bt_complete->sprite = IsEnough() ? "key" : "soft";
}

// ---------------------------------------------------------------- what one can do

template <class Kind> void CardPage<Kind>::Select(Lease<CardCell<Kind>> cell) {
  _selected = cell->card;
  cells.Choose(cell.template As<Cell>());
  RefreshSelectedCore();
}
template <class Kind> void CardPage<Kind>::OnClickChapter(int chapter) {
  _chapter = chapter;
  // Without this the detail would go on showing a card of the chapter just left; now Refresh takes
  // the first of the new one.
  _selected = {};
  Refresh();
}
template <class Kind> void CardPage<Kind>::OnClickCostType() {
  // For a card without an item price the refresh turns this back to COUNT at once.
  _costType = _costType == COUNT ? ITEM : COUNT;
  RefreshSelectedCore();
}
template <class Kind> void CardPage<Kind>::OnClickComplete() {
  if (!_selected) return;
  if (!IsEnough()) return Toast("NOT_ENOUGH_MATERIAL");
  const Lease<CardPage> use(this);
  // The kind of price goes along as a plain number, 1 for the count and 2 for the item.
  Kind::Complete(_selected->key, _costType, {use, &CardPage::Completed});
}
template <class Kind> void CardPage<Kind>::Completed(JSONResponse& answer) {
  // Refresh also redraws the total, which a new value changes. After a failure the page stays as
  // it was.
  if (answer.IsSuccess()) Refresh();
}
template <class Kind> void CardPage<Kind>::OnClickSource() {
  if (!_selected) return;
  if (auto popup = MUIManager::ShowPopup<MonsterSourcePopup>()) popup->SetData(MonstersOf(*_selected));
}
template class CardPage<MonsterCards>;
template class CardPage<PetCards>;

std::span<const MonsterCoreUI::Page> MonsterCoreUI::Pages() {
  // Static, because the span only points to the array and a local one would be gone on return.
  static constexpr Page all[] = {{"CORE", &Open<MonsterCardUI>}};
  return all;
}

std::span<const IllustrationUI::Page> IllustrationUI::Pages() {
  static constexpr Page all[] = {{"ILLUST", nullptr}};
  return all;
}

// ---------------------------------------------------------------- where they live

void MonsterSourcePopup::SetData(const List<Ptr<MonsterAssetData>>& monsters) {
  MUtilTransform::RecycleAllChildTransform(sourceContainer);
  // Monsters of one card may share a map, so the maps already listed are remembered and each gets
  // a single row, in the order found.
  List<std::string> added;
  for (auto& monster : monsters)
    if (const auto* maps = InfoControl::GetRegionListFromMonster(monster->key))
      for (auto& map : *maps) {
        if (std::find(added.begin(), added.end(), map->key) != added.end()) continue;
        added.push_back(map->key);
        if (auto row = MUIManager::Spawn<ItemSourceCell>(sourceContainer)) row->SetData(SOURCE_TYPE::MAP, map->key);
      }
}
