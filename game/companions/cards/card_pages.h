// Two books of cards: one for each kind of monster, paid with kills, and one for each pet, paid with copies. A
// completed card gives one of five values for good; luck decides which.
#pragma once
#include "game/character/actors/character_ui.h"
#include "game/companions/companions.h"
#include "game/data/sheets/asset_characters.h"
#include "game/ui/scenes/page_host.h"
#include "lib/ui/widgets/cells.h"

struct MonsterAssetData;

struct MonsterCards {
  static constexpr ILLUST_TYPE type = ILLUST_TYPE::MON;
  static constexpr CharacterUI::TYPE figure = CharacterUI::MONSTER;
  static constexpr const char* counted = "CARD_KILLS";
  static int Count(const std::string& card);
  static std::string FigureOf(const IllustrationAssetData&);  // the key of whoever stands for all on the card
  static void Complete(const std::string& card, int costType, Callback<JSONResponse&>);
};
struct PetCards {
  static constexpr ILLUST_TYPE type = ILLUST_TYPE::PET;
  static constexpr CharacterUI::TYPE figure = CharacterUI::PET;
  static constexpr const char* counted = "COPIES";
  static int Count(const std::string& card);
  static std::string FigureOf(const IllustrationAssetData& card) { return card.key; }
  static void Complete(const std::string& card, int costType, Callback<JSONResponse&>);
};

template <class Kind> class CardCell : public MUIItem {
 public:
  using Handler = Callback<Lease<CardCell>>;
  Ref<Image> boarder, image, gradeMark;
  Ref<Text> tf_count;
  Ref<Object> selectGO, readyGO;
  Ptr<IllustrationAssetData> card;
  void SetData(const Ptr<IllustrationAssetData>&, Handler);
  void OnClick() { _onClick(this); }
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  FIELDS(CardCell, MUIItem, boarder, image, gradeMark, tf_count, selectGO, readyGO)
  METHODS(CardCell, OnClick)

 private:
  Handler _onClick;
};
struct MonsterCardCell : CardCell<MonsterCards> {
  FIELDS(MonsterCardCell, CardCell)
};
struct PetCardCell : CardCell<PetCards> {
  FIELDS(PetCardCell, CardCell)
};

struct CardValue : MUIItem {  // one of the five, and how likely it is
  Ref<Text> tf_name, tf_value, tf_odds;
  Ref<Object> markGO;
  void SetData(const std::string& effect, bool isMine);
  FIELDS(CardValue, MUIItem, tf_name, tf_value, tf_odds, markGO)
};

template <class Kind> class CardPage : public MUIItem {
 public:
  using Cell = std::conditional_t<std::is_same_v<Kind, MonsterCards>, MonsterCardCell, PetCardCell>;
  Ref<CharacterUI> characterUI;
  float figureSize = 1, bossSize = 1;  // units of the screen for one of the world
  Ref<Text> tf_name, tf_count, tf_cost;
  Ref<Image> costIcon, bt_complete;
  Color lessColor, enoughColor;  // of the price
  Ref<Object> detailGO, abilityContainer, cardContainer, bt_source;
  List<Ref<CardValue>> values;
  List<Ref<Object>> chapterGO;  // marks of the tabs, from chapter 1 on
  void SetData(), Refresh(), RefreshTotalAbility(), RefreshSelectedCore();
  void OnClickChapter(int chapter), OnClickCostType(), OnClickComplete(), OnClickSource();
  void Missed() override { Refresh(); }
  FIELDS(CardPage, MUIItem, characterUI, figureSize, bossSize, tf_name, tf_count, tf_cost, costIcon, bt_complete,
         lessColor, enoughColor, detailGO, abilityContainer, cardContainer, bt_source, values, chapterGO)
  METHODS(CardPage, OnClickChapter, OnClickCostType, OnClickComplete, OnClickSource)

 private:
  enum COST { COUNT = 1, ITEM };
  bool IsEnough() const;
  void Select(Lease<CardCell<Kind>>), Counted(JSONResponse&), Completed(JSONResponse&);
  Cells<Cell> cells;
  Ptr<IllustrationAssetData> _selected;
  int _chapter = 1, _costType = COUNT;
  std::string _figure;  // who stands on the stage
};
struct MonsterCardUI : CardPage<MonsterCards> {
  FIELDS(MonsterCardUI, CardPage)
};
struct PetCardUI : CardPage<PetCards> {
  FIELDS(PetCardUI, CardPage)
};

struct MonsterCoreUI : PageHost<MonsterCoreUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::MONSTER_CORE;
  static std::span<const Page> Pages();
  FIELDS(MonsterCoreUI, PageHost)
  METHODS(MonsterCoreUI, SetUI)
};

struct IllustrationUI : PageHost<IllustrationUI> {  // bare: it lists nothing
  static constexpr SCENE_MODE MODE = SCENE_MODE::ILLUSTRATION;
  static std::span<const Page> Pages();
  FIELDS(IllustrationUI, PageHost)
  METHODS(IllustrationUI, SetUI)
};

struct MonsterSourcePopup : MUIItem {  // the places where a card's monsters live
  Ref<Object> sourceContainer;
  void SetData(const List<Ptr<MonsterAssetData>>&);
  FIELDS(MonsterSourcePopup, MUIItem, sourceContainer)
};
