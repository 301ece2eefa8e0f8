/*
 * Checks how a piece of gear is compared with what is worn, first as a line of text with a colour,
 * then as the alert that greets a better piece. The line is taken from the exchange's buy cell and
 * fed pieces that are not in the bag.
 */
#include "engine/app/resources.h"
#include "game/data/records/inventory_data.h"
#include "game/data/sheets/asset_items.h"
#include "game/items/info/gear_change.h"
#include "game/items/inventory/inventory_control.h"
#include "tests/game/items/bag.h"

namespace {

TEST_F(Bag, ComparesGearWithWhatIWear) {
  MLocaleManager::SetISOCode("en");
  const auto cell = Object::Copy(Resources::Template("Prefab/UI/economy/exchange/ExchangeBuyCell"));
  const auto change = cell->Below<GearChange>().front();
  const Color usual = change->text->color;
  Gear("s", "SWORD");
  Wear("WEAPON", "s");
  Gear("r", "RING");
  Wear("RING1", "r");

  // A sword at level 0 is worn, so the same sword changes nothing and keeps the usual colour. The
  // ring is measured against the free RING2, hence from 0.
  const struct {
    const char* key;
    int lv;
    const char* says;
    Color color;
  } cases[] = {{"SWORD", 0, "Attack 10 → 10", usual},
               {"SWORD", 2, "Attack 10 → 15  Critical 0% → 1%", change->betterColor},
               {"WAND", 0, "Attack 10 → 8", change->worseColor},
               {"RING", 0, "Health 0 → 10", change->betterColor}};  // beside the other one
  for (auto& [key, lv, says, color] : cases) {
    SCOPED_TRACE(key);
    const auto piece = Make<ChangeableItemData>();
    piece->key = key;
    piece->lv = lv;
    EXPECT_TRUE(change->SetData(InvenItemData(piece)));
    std::string words = change->text->text;
    // A no-break space takes two bytes in UTF-8, so two are replaced by one plain space.
    for (size_t at; (at = words.find("\u00A0")) != words.npos;) words.replace(at, 2, " ");
    EXPECT_EQ(words, says);
    EXPECT_EQ(change->text->color, color);
  }
  EXPECT_FALSE(change->SetData(InvenItemData("POTION", 1)));

  Pass(3);
  // The wand's attack of 8 is below the worn 10, so no alert may come.
  Gear("w", "WAND");
  Pass(0.3f);
  EXPECT_FALSE(Driver::Shown("DisappearAlertUI"));
  Gear("t", "SWORD", 1);
  Pass(0.3f);
  EXPECT_TRUE(Driver::Text("DisappearAlertUI/tf_title").ends_with(": better than what you wear!"));
}

}
