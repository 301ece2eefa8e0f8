/*
 * Checks the rules and pages of avatars, pets, artifacts, collection books and dragons: what can
 * be merged, drawn, linked or paid for, and what the screens then show. The fixture sets up the
 * player's data afresh for each test and loads the sheets again afterwards, since a test may
 * replace them. Tests put records straight into that data, call Refresh where an open page should
 * hear of it, and read the result back from cells, texts and toasts. Some also let time pass and
 * take pictures.
 */
#include <boost/json.hpp>
#include <cmath>
#include <set>

#include "engine/app/resources.h"
#include "game/character/actors/bodies.h"
#include "game/companions/artifacts/artifact_control.h"
#include "game/companions/avatar_control.h"
#include "game/companions/cards/card_pages.h"
#include "game/companions/collections/collection_control.h"
#include "game/companions/companion_pages.h"
#include "game/companions/companion_popups.h"
#include "game/companions/dragons/dragon_screens.h"
#include "game/companions/link_page.h"
#include "game/companions/pet_control.h"
#include "game/companions/thumbnails.h"
#include "game/data/config/companions.h"
#include "game/data/sheets/asset_economy.h"
#include "game/data/sheets/asset_items.h"
#include "lib/core/util/format.h"
#include "tests/game/ui/screens.h"

namespace {

struct Companions : ScreensOfGame {
  Companions() {
    DataControl::Init();
    DataControl::MyMinoData->exp = 500;  // opens three slots
  }
  ~Companions() override {
    DataControl::Dispose();
    LoadAllSheets();
  }
  // Puts a new record in place of the former one and tells nobody: pages learn of it by Refresh,
  // and whoever holds the old record doesn't see the new values in it.
  template <class Kind> static void Own(const std::string& key, int count, int level) {
    auto one = Make<typename Kind::Data>();
    one->id = key;
    one->count = count;
    one->lv = level;
    Kind::Set()->data[key] = one;
  }
};

}

TEST_F(Companions, MergeWhileALevelAndTheCopiesAreThere) {
  struct Row {
    const char* key;
    int count, level;
    bool can;
  };
  // One copy is enough for AVA_3 at level 0 but not at level 1, and at level 4 even 99 copies
  // don't help. AVA_7 needs only one at level 3, and a level of -1 still counts as mergeable.
  const Row rows[] = {{"AVA_3", 0, 0, false}, {"AVA_3", 1, 0, true},   {"AVA_3", 1, 1, false},
                      {"AVA_3", 8, 3, true},  {"AVA_3", 99, 4, false}, {"AVA_99", 99, 0, false},
                      {"AVA_7", 1, 3, true},  {"AVA_7", 99, -1, true}};
  for (auto& [key, count, level, can] : rows) {
    AvatarData data;
    data.id = key;
    data.count = count;
    data.lv = level;
    EXPECT_EQ(AvatarControl::IsMergeable(data), can) << key << " " << count << " " << level;
  }
}

TEST_F(Companions, ShareTheChancesOfTheirGrade) {
  // The shares are 60 / 3 = 20 for each common avatar and 20 / 2 = 10 for each legend, and AVA_2
  // adds its own 10 to that. G:NONE gives its 10 to no avatar, so the five add up to 90.
  OddsAssetData::SetData(boost::json::parse(R"([{"key":"1","type":"T","result":"G:COMMON","frequency":60},
    {"key":"2","type":"T","result":"G:LEGEND","frequency":20},{"key":"3","type":"T","result":"AVA_2","frequency":10},
    {"key":"4","type":"T","result":"G:NONE","frequency":10}])")
                             .as_array(),
                         1);
  const auto avatars = AvatarControl::GetGachaStatistics("T");
  EXPECT_EQ(avatars.size(), 5u) << "three common ones, two legends";
  EXPECT_FLOAT_EQ(avatars.At("AVA_1"), 20);
  EXPECT_FLOAT_EQ(avatars.At("AVA_3"), 20);
  EXPECT_FLOAT_EQ(avatars.At("AVA_2"), 20) << "its grade's and its own";
  EXPECT_FLOAT_EQ(PetControl::GetGachaStatistics("T").At("PET_1"), 20);
}

TEST_F(Companions, FillTheirSlots) {
  // AVA_6 has level 0 and AVA_3 level 2, yet AVA_6 gets the slot: the grade decides before the
  // level.
  for (auto [key, level] : {std::pair("AVA_2", 1), {"AVA_5", 4}, {"AVA_6", 0}, {"AVA_3", 2}})
    Own<Avatars>(key, 0, level);
  auto page = Open<AvatarLinkUI>();
  // Reads the selection from the cells of the list, so the keys come in the order of the cells and
  // not in that of the slots.
  const auto linked = [&] {
    std::string keys;
    for (auto& cell : page->itemContainer->Below<AvatarFrameMiniCell>())
      if (cell->selectGO->Active()) keys += cell->GetData()->id + " ";
    return keys;
  };
  page->OnClickAutoLink();
  EXPECT_EQ(linked(), "AVA_2 AVA_6 AVA_5 ") << "the highest grades";
  page->LinkToggle("AVA_3");
  EXPECT_TRUE(Toasts("NOT_ENOUGH_LINK_SLOT"));
  EXPECT_EQ(linked(), "AVA_2 AVA_6 AVA_5 ");
  // Full slots refuse another avatar instead of pushing one out, so one has to leave first.
  page->LinkToggle("AVA_6");
  page->LinkToggle("AVA_3");
  EXPECT_EQ(linked(), "AVA_2 AVA_5 AVA_3 ");
  EXPECT_TRUE(Avatars::Set()->link.empty()) << "the stats count only what the server has taken";
  const auto slots = page->linkContainer->Below<AvatarLinkCell>();
  slots[0]->OnClickCell();
  EXPECT_EQ(linked(), "AVA_5 AVA_3 ") << "whoever stands there leaves";
  // Two are left after the click on the first slot, and they have moved up: the third slot is now
  // the free one, which answers with a hint.
  slots[2]->OnClickCell();
  EXPECT_TRUE(Toasts("LINK_HINT"));
  slots[3]->OnClickCell();
  EXPECT_FALSE(Toasts("LINK_HINT")) << "the fourth opens later";
  page->OnClickRemoveAll();
  EXPECT_EQ(linked(), "");
}

TEST_F(Companions, AreOnTheirPageAfterADraw) {
  const auto page = Open<PetInfoUI>();
  EXPECT_TRUE(page->emptyGO->Active());
  page->object->SetActive(false);  // the shop covers it
  Own<Pets>("PET_1", 0, 0);
  // Comes while the page is hidden, so the page must catch up when it is shown again.
  Pets::Set()->Refresh();
  page->object->SetActive(true);
  EXPECT_FALSE(page->emptyGO->Active());
  const auto popup = MUIManager::ShowPopup<PetUpgradePopup>();
  popup->SetData(Pets::Set()->data.At("PET_1"));
  // Replaces the record that the popup was given, so the popup can show level 1 only by fetching
  // the new one.
  Own<Pets>("PET_1", 7, 1);
  Pets::Set()->Refresh();  // told anew
  EXPECT_EQ(page->tf_count->text, Format(MLocaleManager::Get("COPIES_LEFT"), 7));
  EXPECT_EQ(popup->tf_level->text, MLocaleManager::Get("PET_LV") + " 1");
}

TEST_F(Companions, OfferOnlyToTheirOwnerWhatTheyCanDo) {
  Own<Avatars>("AVA_3", 0, 0);
  for (const bool isMine : {true, false}) {
    // Carries only a key, so the popup has to look among the owned records to know whether this
    // one is mine.
    const auto shown = Make<AvatarData>();  // as a list of chances knows it
    shown->id = isMine ? "AVA_3" : "AVA_5";
    const auto popup = MUIManager::ShowPopup<AvatarInfoPopup>();
    popup->SetData(shown);
    Pass(0.5f);
    Picture(isMine ? "mine" : "stranger");
    EXPECT_EQ(popup->actionGO->Active(), isMine);
    EXPECT_EQ(popup->strangeGO->Active(), !isMine);
    popup->Close();
    Pass(0.5f);
  }
}

TEST_F(Companions, ArtifactsCostMoreTheMoreIsLocked) {
  EXPECT_EQ(ArtifactControl::GetCost("A1").At("WOOD"), 5) << "to open it";
  // The lookup itself creates the entry, still without options.
  ArtifactData& mine = DataControl::MyLoadData->artifact["A1"];
  EXPECT_EQ(ArtifactControl::GetCost("A1").At("WOOD"), 5) << "without options it reads like one that isn't owned";
  mine.effect.resize(2);
  // With two options the price of 5 grows by another 5 for the lock, which makes 10. With both
  // locked the cost is empty, read as 0 below. An empty list of locks counts as nothing locked.
  const std::pair<List<bool>, int> rows[] = {{{}, 5}, {{false, false}, 5}, {{true, false}, 10}, {{true, true}, 0}};
  for (auto& [locks, price] : rows) {
    mine.loc = locks;
    const auto cost = ArtifactControl::GetCost("A1");
    EXPECT_EQ(cost.empty() ? 0 : cost.At("WOOD"), price);
  }
  EXPECT_TRUE(ArtifactControl::GetCost("A9").empty());
}

TEST_F(Companions, BooksFillInTheirOrder) {
  ConfigManager::COLLECTION.clear();
  // B stands before A in the text, so a search in the order of the sorted keys would fail below.
  FromText(ConfigManager::COLLECTION, R"({"B":{"tab":0,"grade":"COMMON","slot":{"WEAPON":1}},
    "A":{"tab":0,"grade":"COMMON","slot":{"WEAPON":2,"MATERIAL":1}},"R":{"tab":1,"grade":"RARE","slot":{"WEAPON":1}}})");
  const auto free = [](int tab, const char* grade, const char* type) {
    return CollectionControl::GetEmptyCollectionKey(tab, grade, type);
  };
  auto& collected = DataControl::MyLoadData->collect;
  EXPECT_EQ(free(0, "COMMON", "WEAPON"), "B");
  EXPECT_EQ(free(0, "COMMON", "MATERIAL"), "A");
  EXPECT_EQ(free(1, "RARE", "WEAPON"), "R");
  EXPECT_EQ(free(0, "RARE", "WEAPON"), "");
  // This takes B's only place for weapons, so the search goes on to A. After A's two places are
  // filled as well, the answer is an empty key.
  collected["B"]["WEAPON"]["i1"] = {};
  EXPECT_EQ(free(0, "COMMON", "WEAPON"), "A");
  collected["A"]["WEAPON"]["i2"] = {};
  collected["A"]["WEAPON"]["i3"] = {};
  EXPECT_EQ(free(0, "COMMON", "WEAPON"), "");
}

TEST_F(Companions, ADragonHatches) {
  auto screen = MUIManager::ShowPopup<SummonAvatarUI>();
  screen->SetData(1, "DR_1");
  Pass(1);
  Picture("egg");
  EXPECT_FALSE(screen->infoGO->Active());
  // Three seconds in all since the start: after one the info was still hidden, now the name and
  // the button are there.
  Pass(2);
  Picture("dragon");
  EXPECT_EQ(screen->tf_name->text, MLocaleManager::Get("DR_1"));
  EXPECT_TRUE(screen->buttonGO->Active());
  EXPECT_EQ(screen->modelContainer->Children().size(), 1u) << "the egg has gone";
}

TEST_F(Companions, EachHasAFaceOfItsOwn) {
  List<std::string> paths;
  for (auto& key : AvatarAssetData::GetKeyList()) paths.push_back(CharacterUI::PathOf(CharacterUI::PLAYER, key));
  for (auto& key : PetAssetData::GetKeyList()) paths.push_back(CharacterUI::PathOf(CharacterUI::PET, key));
  for (auto [key, card] : IllustrationAssetData::dataDic)
    if (card->type == ILLUST_TYPE::MON)
      paths.push_back(CharacterUI::PathOf(CharacterUI::MONSTER, MonsterCards::FigureOf(*card)));
  for (auto& key : WeaponAssetData::GetKeyList())
    paths.push_back(MinoBody::WEAPON_PATH + WeaponAssetData::GetData(key)->prefab);
  const auto sheet = MUIManager::AddUI("Prefab/Common/PopupSheet")->object;
  sheet->Get<Rect>()->size = {750, 1334};
  Dict<std::string, Ref<Image>> faces;
  for (auto& path : paths) {
    const auto cell = Object::Copy(Resources::Template("Prefab/Common/ImageItemUI"), sheet);
    const auto image = cell->Below<Image>().front();
    // At this point faces holds only the earlier pictures, so its size is the index of this one.
    // With five in a row, index 7 lands in column 2 and row 1, at x 0 and y 422.
    const auto place = static_cast<float>(faces.size());
    const auto rect = cell->Get<Rect>();
    rect->size = {126, 126};
    rect->pos = {-276 + 138 * std::fmod(place, 5.0f), 560 - 138 * std::floor(place / 5)};
    ShowThumbnail(*image, path);
    faces[path] = image;
  }
  Pass(0.3f);
  Picture("thumbnails");
  std::set<std::vector<float>> different;
  for (auto& [path, image] : faces) {
    // Pixels that are at most half opaque count as 0, so differences in what can hardly be seen
    // don't make two pictures different.
    std::vector<float> reds;
    for (const Vec4 pixel : image->picture->Read()) reds.push_back(pixel.a > 0.5f ? pixel.r : 0);
    // Has to run before reds is moved into the set. A picture left blank fails here, while two
    // equal ones fail at the insertion, which compares the whole list of values.
    EXPECT_GT(std::count_if(reds.begin(), reds.end(), [](float red) { return red > 0; }), 3000) << path;
    EXPECT_TRUE(different.insert(std::move(reds)).second) << path << " looks like another";
  }
}
