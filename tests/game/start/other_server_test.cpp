// What the pages show with another server, whose things, skills and lands have other names.
#include <regex>

#include "engine/ui/paint/sprites.h"
#include "game/battle/combat/dead_popup.h"
#include "game/battle/skills/skill_control.h"
#include "game/battle/skills/skill_equip_ui.h"
#include "game/character/stats/effect_value_control.h"
#include "game/companions/cards/card_pages.h"
#include "game/data/config/hero.h"
#include "game/data/config/people.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/place_data.h"
#include "game/data/records/social_data.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "game/data/sheets/asset_skills.h"
#include "game/data/sheets/asset_world.h"
#include "game/economy/shop/shop_event_popup.h"
#include "game/economy/summon/summon_results.h"
#include "game/hero/character_customizing_ui.h"
#include "game/hero/character_potion_ui.h"
#include "game/items/cells/item_material_ui.h"
#include "game/items/craft/craft_control.h"
#include "game/items/craft/craft_ui.h"
#include "game/items/info/ability_text.h"
#include "game/items/info/item_info_control.h"
#include "game/items/inventory/inventory_control.h"
#include "game/progress/dungeon/dungeon_guild_cell.h"
#include "game/progress/dungeon/dungeon_ui.h"
#include "game/social/guild/guild_main_ui.h"
#include "game/social/guild/guild_ui.h"
#include "game/social/war/guild_war_ui.h"
#include "game/ui/scenes/side_menu_ui.h"
#include "game/world/events/event_buttons.h"
#include "game/world/spots/spot_object.h"
#include "game/world/travel/world_map.h"
#include "lib/core/time_control.h"
#include "tests/game/ui/screens.h"

using testing::ElementsAre;

namespace {

// The tests change the sheets or the configuration first and then open a page, which has to cope
// with names it has not met before.
struct OtherServer : ScreensOfGame {
  OtherServer() { DataControl::Init(); }
  ~OtherServer() override {
    // End is called here because the base's own destructor would run only after this body, and so
    // after the data has been disposed of.
    End();
    DataControl::Dispose();
  }
  using Changes = std::vector<std::pair<const char*, const char*>>;
  // Starts from the sheets as they are read, not from what an earlier call made of them, so the
  // changes of two calls don't add up. Within one call they do: each pattern works on the result
  // of the one before.
  static void Say(const Changes& changes) {  // in all sheets
    for (auto& [sheet, text, version] : ReadAllSheets()) {
      std::string changed = text;
      // The patterns run over the raw text of a sheet. An underscore counts as part of a word, so
      // \bCAVE_1\b leaves TIME_CAVE_1 alone.
      for (auto& [ours, theirs] : changes) changed = std::regex_replace(changed, std::regex(ours), theirs);
      sheet->SetDataFromText(changed, version);
    }
  }
  // Of a new page, whatever lies in the pool.
  template <class Cell> static List<std::string> Shown(const char* page, std::string Cell::* key) {
    // The cells have to fill themselves when the template is copied, since nothing else is called
    // on the page before they are read.
    const auto fresh = Object::Copy(Resources::Template(page));
    List<std::string> keys;
    for (auto& cell : fresh->Below<Cell>())
      if (cell->object->Active()) keys.push_back((*cell).*key);
    // Destroyed at once, so that the copy is no longer found when the test goes on to look for
    // objects.
    fresh->DestroyNow();
    return keys;
  }
};

TEST_F(OtherServer, SkillsBeginWithTheFirst) {
  // $1 stands for the word that was matched: SLASH becomes MY_SLASH and TOUGH becomes MY_TOUGH.
  Say({{R"(\b(SLASH|TOUGH)\b)", "MY_$1"}});
  const auto page = Open<SkillEquipUI>();
  EXPECT_EQ(page->currentSkillCell->row->key, "MY_SLASH");
  page->SetMode("PASSIVE");
  EXPECT_EQ(page->currentSkillCell->row->key, "MY_TOUGH");
}

TEST_F(OtherServer, IslesAreTheLandsThatThereAre) {
  const auto shown = [] { return Shown("Prefab/GameScene/WorldMap", &WorldMapItem::mapKey); };
  EXPECT_THAT(shown(), ElementsAre("VILLIGE", "ISLAND", "FOREST_1", "VILLIGE", "FOREST_2", "CAVE_1", "SHORE_1",
                                   "MARSH_1", "RIDGE_1"));
  // Renamed lands keep their place in the list. MARSH_1 loses its group and with it its cell, and
  // RIDGE_1 moves up.
  Say({{R"(\b(FOREST_1|CAVE_1)\b)", "MY_$1"}, {R"("group":"MARSH_1")", R"("group":"")"}});
  EXPECT_THAT(shown(), ElementsAre("VILLIGE", "ISLAND", "MY_FOREST_1", "VILLIGE", "FOREST_2", "MY_CAVE_1", "SHORE_1",
                                   "RIDGE_1"));
  // The dashes in the raw string's delimiter are needed because the pattern itself contains a
  // bracket followed by a quote, which would end a plain one. FOREST and REEF become open lands
  // with a group of their own and are added behind the others; the names changed above are back.
  Say({{R"-("key":"(FOREST|REEF)","type":"\w+")-", R"-("key":"$1","type":"OPEN","group":"$1")-"}});
  EXPECT_THAT(shown(), ElementsAre("VILLIGE", "ISLAND", "FOREST_1", "VILLIGE", "FOREST_2", "CAVE_1", "SHORE_1",
                                   "MARSH_1", "RIDGE_1", "REEF", "FOREST"));
}

TEST_F(OtherServer, FightsWaitInThePlacesThatThereAre) {
  const auto shown = [] { return Shown("Prefab/UI/progress/dungeon/DungeonLevelUI", &DungeonCell::key); };
  EXPECT_THAT(shown(), ElementsAre("ISLAND", "FOREST", "TIME_CAVE_1", "SINGLE_GROVE", "MOON_GLADE", "REEF"));
  // The cell follows the region of its stories, so FOREST turns into WOODS at the same place. With
  // OPEN_BOSS gone from the sheets, MOON_GLADE has no cell any more.
  Say({{R"(STORY_FOREST_)", "STORY_WOODS_"},
       {R"("region":"FOREST")", R"("region":"WOODS")"},
       {R"("key":"REEF")", R"("key":"MY_REEF")"},
       {R"("OPEN_BOSS")", R"("OPEN")"}});
  EXPECT_THAT(shown(), ElementsAre("ISLAND", "WOODS", "TIME_CAVE_1", "SINGLE_GROVE", "MY_REEF"));
}

TEST_F(OtherServer, GuildsFightInThePlacesThatThereAre) {
  const auto shown = [] { return Shown("Prefab/UI/social/guild/GuildDungeonUI", &DungeonGuildCell::key); };
  EXPECT_THAT(shown(), ElementsAre("GUILD_STORY_1", "GUILD_BOSS_1", "GUILD_BOSS_2", "GUILD_BOSS_3", "GUILD_BOSS_4",
                                   "GUILD_PVP_1"));
  // The first pattern renames two bosses in the middle, which stay between the first and the
  // fourth. The second includes the quotes, so it hits the value GUILD_PVP but not the key
  // GUILD_PVP_1.
  Say({{R"(GUILD_BOSS_([23]))", "GIANT_$1"}, {R"("GUILD_PVP")", R"("TEST")"}});
  EXPECT_THAT(shown(), ElementsAre("GUILD_STORY_1", "GUILD_BOSS_1", "GIANT_2", "GIANT_3", "GUILD_BOSS_4"));
}

TEST_F(OtherServer, GiftsShowWhatTheyTake) {
  // Just one of the two gifts is changed, so the icons show that each follows its own price.
  ConfigManager::DONATE["D1"].cost = "CASH";
  const auto popup = MUIManager::ShowPopup<GuildDonationPopup>();
  popup->SetData();
  EXPECT_EQ(popup->icon_D1->sprite, "ICON_CASH");
  EXPECT_EQ(popup->icon_D2->sprite, "ICON_GOLD");
}

TEST_F(OtherServer, StrengthComesBackForWhateverIsTaken) {
  // One death on record gives the popup something to win back; without it there would be no price
  // to show.
  DataControl::MyLoadData->dead["1767268800000"] = {.exp = 1000};
  const auto popup = MUIManager::ShowPopup<DeadPopup>();
  struct {
    Dict<std::string, List<float>> prices;
    const char *first, *second;  // what it costs, also after a tap on the other price
  } cases[] = {{{{"CASH", {5, 1}}, {"GOLD", {70, 1}}}, "3 free today", "70"}, {{{"GOLD", {70, 1}}}, "70", ""}};
  for (auto& [prices, first, second] : cases) {
    ConfigManager::DEAD_RESTORE = prices;
    // Asked for anew in each round. The second case has no price in CASH, so Refresh has to turn
    // to GOLD by itself and show 70.
    popup->type = DeadPopup::PROPERTY_TYPE::CASH;
    popup->Refresh();
    const auto cost = popup->cellContainer->Below<DeadCell>()[0]->tf_cost;
    EXPECT_EQ(cost->text, first);
    // *second is the first character of the text and zero if the text is empty, so a case without
    // a second price expects no button for switching.
    EXPECT_EQ(popup->bt_type->Active(), *second != 0);
    if (!popup->bt_type->Active()) continue;
    popup->OnClickType();
    EXPECT_EQ(cost->text, second);
  }
  // Both prices are offered again, so the button for switching can now be missing only because no
  // death is left.
  ConfigManager::DEAD_RESTORE = cases[0].prices;
  DataControl::MyLoadData->dead.clear();
  popup->Refresh();
  EXPECT_TRUE(popup->bt_ok->Active() && !popup->bt_type->Active()) << "all is won back: there is nothing to pay for";
}

TEST_F(OtherServer, AnOfferIsSoldWhateverItsPageIsCalled) {
  Say({{R"("key":"TP_1")", R"("key":"MORNING")"}});
  // The offer's end is kept under the key of the pack, so it has to be entered under the new name.
  // One hour from the server's time leaves it running during the test.
  DataControl::shopData->timePack["MORNING"] = TimeControl::ServerUTCTime() + TimeControl::HOUR_TIMESTAMP;
  const auto popup = MUIManager::AddUI<ShopTimeSalePopup>();
  popup->SetData("");
  const auto sold = popup->object->Below<PackageTimer>()[0];
  EXPECT_EQ(sold->packageKey, "MORNING");
  EXPECT_TRUE(sold->btn_buy->Active());
  EXPECT_FALSE(sold->tf_about->object->Active()) << "this server tells no more of it";
}

TEST_F(OtherServer, WhatIsAlwaysOnOfferIsSoldWhateverItsPictureIsCalled) {
  // Only the path of the picture changes. The entry must still be found by its key, ads, and show
  // its price.
  Say({{R"(Shop/EVENT_ads)", "Shop/NEVER_DRAWN"}});
  const auto popup = MUIManager::AddUI<ShopEventPopup>();
  popup->SetData();
  const auto sold = popup->object->Below<ShopConnect>()[0];
  EXPECT_EQ(sold->shopKey, "ads");
  EXPECT_TRUE(sold->price->object->ActiveInTree() && !sold->limitGO->Active());
  Pass(0.5f);
  Picture("always_on_offer");
}

TEST_F(OtherServer, EachBattleHasItsCell) {
  auto& battles = ConfigManager::GUILD_BATTLE;
  // A copy, so that it outlives the clearing of the table it comes from.
  const auto ours = battles.At("GUILD_WAR_1");
  battles.clear();
  battles["BRIDGE"] = ours;
  battles["TOWER"] = ours;
  EXPECT_THAT(Shown("Prefab/UI/social/war/GuildWarMainUI", &GuildWarCell::bidKey), ElementsAre("BRIDGE", "TOWER"));
}

TEST_F(OtherServer, AFaultyCardIsPaidWithCreaturesAlone) {
  const auto page = MUIManager::AddUI<MonsterCardUI>();
  page->Refresh();
  page->OnClickCostType();
  // The cost type is switched while the cards still have their second cost; then it is taken from
  // them, and the effect becomes a text that can't be read.
  for (auto [key, card] : IllustrationAssetData::dataDic) {
    card->cost2.clear();
    card->effect = "?";
  }
  // Refreshing the chosen card throws, but the page must stay usable: the click that follows still
  // answers with a toast.
  EXPECT_ANY_THROW(page->RefreshSelectedCore());
  page->OnClickComplete();
  EXPECT_TRUE(Toasts("NOT_ENOUGH_MATERIAL"));
}

TEST_F(OtherServer, PotionsTellHowStrongIBrewThem) {
  // With the type renamed, the text can't depend on the word POTION there. It has to come from the
  // strength set below: 60 gives "+60".
  Say({{R"("type":"POTION")", R"("type":"DRINK")"}});
  // A reference to the field itself, so that the new set lands in the player's record, where the
  // text looks for it.
  auto& strength = DataControl::MyMinoData->effectValueSetData;
  strength = Make<EffectValueSetData>();
  EffectValueControl::SetAppliedEffectValue(*strength, "P_HP", 60);
  const auto parent = Object::New("abilities");
  AbilityText::SetAbilityUI(*ItemAssetData::GetData("POTION"), parent, 1);
  EXPECT_EQ(parent->Below<Text>().back()->text, "+60");
  parent->DestroyNow();
}

TEST_F(OtherServer, ThingsLookLikeTheirKind) {
  // A picture counts together with its own colours. Equal pairs fall together in the set, so its
  // size matches the number of pieces only if no two of them look the same.
  std::set<std::pair<const SpriteRow*, std::vector<std::string>>> gear;
  size_t pieces = 0;
  for (auto [key, row] : ItemAssetData::dataDic) {
    if (row->category != "EQUIP") continue;
    const Sprite* picture = Sprite::Named("TH_" + key);
    gear.emplace(picture->row, picture->own);
    ++pieces;
  }
  EXPECT_EQ(gear.size(), pieces) << "each piece of ours has a picture or colours of its own";
  // WOLF and POTION are changed only where they are keys, the latter along with its type; the
  // other words change wherever they stand alone.
  Say({{R"(\b(COAT|WAND)_(\d))", "MY_$1_$2"},
       {R"("key":"WOLF")", R"("key":"MY_WOLF")"},
       {R"(\bSTONE_R\b)", "MY_STONE"},
       {R"(\b(WOOD|HERB)\b)", "MY_$1"},
       {R"("key":"POTION","category":"ITEM","type":"POTION")", R"("key":"DRINK","category":"ITEM","type":"DRINK")"}});
  // Has to run again after the sheets have changed, so that the new names get their pictures.
  ItemInfoControl::Init();
  // Compares the drawing and leaves the colours aside, so things of one kind match even if they
  // are tinted differently.
  const auto looksLike = [](const char* key, const char* icon) {
    return Sprite::Named(std::string("TH_") + key)->row == Sprite::Named(icon)->row;
  };
  EXPECT_TRUE(looksLike("MY_WOLF", "paw"));
  EXPECT_TRUE(looksLike("MY_COAT_3", "armour"));
  EXPECT_TRUE(looksLike("MY_WAND_2", "sword"));
  EXPECT_TRUE(looksLike("MY_STONE", "ingot"));
  EXPECT_TRUE(looksLike("WAND_2", "staff")) << "drawn";
  EXPECT_TRUE(looksLike("DRINK", "potion")) << "it heals";
  EXPECT_TRUE(looksLike("POTION_2", "potion"));
  EXPECT_TRUE(looksLike("OLD_BREAD", "bread"));
  // The letters of "ore" occur in FOREST, yet only a whole word between underscores may decide the
  // picture.
  EXPECT_FALSE(looksLike("FOREST_WINE", "ore")) << "a word, not letters within it";
  EXPECT_TRUE(Sprite::Named("TH_POTION_2")->own.empty()) << "not as red as ours";
  std::set<const SpriteRow*> pictures;
  for (const std::string_view kind : InventoryControl::SORT_ORDER_FROM_TYPE)
    pictures.insert(Sprite::Named("TYPE_" + std::string(kind))->row);
  EXPECT_EQ(pictures.size(), std::size(InventoryControl::SORT_ORDER_FROM_TYPE)) << "of all kinds of gear";
}

TEST_F(OtherServer, SkillsDontLookAlike) {
  Say({{R"(\b(FIRE|HASTE|WAVE)\b)", "X$1"}});
  // Must follow the renaming, as it gives pictures to the skills that are in the sheets now. The
  // set below keeps equal pictures once, so three entries mean three different ones.
  SkillControl::DrawApart();
  std::set<const SpriteRow*> pictures;
  for (const char* key : {"XFIRE", "XHASTE", "XWAVE"})
    pictures.insert(Sprite::Named(std::string("ICON_SKILL_") + key)->row);
  EXPECT_EQ(pictures.size(), 3);
}

TEST_F(OtherServer, EveryDeedHasAWord) {
  const auto button = Object::Copy(Resources::Template("Prefab/Event/GameEventButtonUI"))->Get<GameEventButtonUI>();
  const auto spot = Object::New("spot")->Add<SpotObject>();
  spot->data = Make<SpotData>();
  // The first pair settles the type of the list, which is why the second can be written with bare
  // braces.
  for (auto [action, word] : {std::pair("MARKET_DIMENSION", "Pearls"), {"FISHING", "Open"}}) {
    button->SetData(*spot, action, "MY_SPOT");
    EXPECT_EQ(button->tf_label->text, word);
  }
  button->SetData(*spot, "GET", "HERBS");
  // The label names the deed, while the icon shows the thing: HERBS at the spot leads to the
  // picture of HERB.
  EXPECT_EQ(Sprite::Named(button->icon->sprite)->row, Sprite::Named("TH_HERB")->row) << "what one gets";
  button->object->DestroyNow();
  spot->data = nullptr;
  spot->object->DestroyNow();
}

TEST_F(OtherServer, ALookWithoutAButtonCanBeClosed) {
  // No button stands for 99, so the toggle group has nothing to select and must bear that.
  DataControl::MyMinoData->customData = {{"HAIR", 99}};
  const auto screen = MUIManager::AddUI<CharacterCustomizingUI>();
  screen->SetData();
  EXPECT_FALSE(screen->tgc_m_hair->selectedToggleButton);
  EXPECT_TRUE(screen->genderPannel->Active());
  // Clicking the gender that is already chosen must not reset the look, so 99 is still there
  // afterwards.
  screen->OnClickGenderItem(0);  // which is lit
  EXPECT_EQ(screen->minoData->GetCustomData("HAIR"), 99);
}

TEST_F(OtherServer, EachKindOfRecipeHasItsEntry) {
  SideMenuControl::Init();
  for (const char* kind : {"SEASON", "CHARM"}) {
    // Puts the recipes into a single category, so the side menu has exactly one entry to show. The
    // rows are changed in place, and the second round overwrites the first.
    for (auto [key, recipe] : RecipeAssetData::dataDic) recipe->category = kind;
    // Reads the categories anew and so has to come before the menu is shown.
    CraftControl::Init();
    SideMenuControl::ShowSideMenu(SCENE_MODE::CRAFT, "", true);
    Pass(1);
    const auto entries = Object::All<GameSideMenuItemUI>();
    ASSERT_EQ(entries.size(), 1u);
    EXPECT_EQ(entries[0]->data->key, std::string("CRAFT_") + kind);
    EXPECT_TRUE(entries[0]->IsSelect);
    EXPECT_EQ(CraftUI::First().tab, kind) << "whatever the door has asked for";
  }
  SideMenuControl::Dispose();
}

TEST_F(OtherServer, WishesShowWhomeverTheClientHas) {
  // The figures in the templates still ask for models by their old names. Each must find some
  // model that can be animated instead of staying empty.
  Say({{R"("key":"(AVA|PET)_)", R"("key":"MY_$1_)"}});
  for (const char* picture : {"SUM_AVA", "SUM_PET", "wide_AVA", "wide_PET"}) {
    const auto fresh = Object::Copy(Resources::Template(std::string("Prefab/Gacha/") + picture));
    for (auto& figure : fresh->Below<SummonFigure>()) EXPECT_TRUE(figure->figure->animator) << figure->model;
    fresh->DestroyNow();
  }
}

TEST_F(OtherServer, PotionsAreBrewedWithWhatItTakes) {
  // The slot no longer finds the herb it is paid with and hides the cost instead of showing a
  // wrong one.
  Say({{R"(\bHERB\b)", "MY_HERB"}});
  const auto slot = MUIManager::AddAbsoluteUI<CharacterPotionUI>()->object->Below<PotionSlotCell>()[0];
  EXPECT_FALSE(slot->cost->object->Active()) << "the server alone knows";
}

}
