/*
 * Reads the player's currency balances out of the loaded records and compares them with a price.
 * The getters go through Mine, which gives an empty record until the player's data is loaded, so
 * they can be called early. GetProperty picks a getter by type or by name, and CheckSpend builds
 * on it. Nothing here changes a balance.
 */
#include "game/economy/shop/property_control.h"

#include "game/data/data_control.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/load_data.h"
#include "game/data/records/social_data.h"
#include "lib/ui/popups.h"

namespace {

const PropertyData& Mine() {
  // Made on the heap and never deleted, so the reference stays valid even while other statics are
  // destroyed at exit.
  static const PropertyData& none = *new PropertyData;
  return DataControl::MyLoadData ? *DataControl::MyLoadData->propertyData : none;
}

}

int64_t PropertyControl::Gold() { return Mine().gold; }
int PropertyControl::Cash() { return Mine().cash; }
int PropertyControl::DCash() { return Mine().dcash; }
int PropertyControl::Mile() { return Mine().mile; }
int PropertyControl::Map() { return Mine().map; }
int PropertyControl::GP() { return DataControl::MyGuildData ? DataControl::MyGuildData->p : 0; }

int64_t PropertyControl::GetProperty(PROPERTY_TYPE type) {
  switch (type) {
    case PROPERTY_TYPE::GOLD:
      return Gold();
    case PROPERTY_TYPE::CASH:
      return Cash();
    case PROPERTY_TYPE::DCASH:
      return DCash();
    case PROPERTY_TYPE::MILE:
      return Mile();
    case PROPERTY_TYPE::GP:
      return GP();
    // A type without a case above counts as a balance of 0, so CheckSpend refuses any positive
    // price in it.
    default:
      return 0;
  }
}
int64_t PropertyControl::GetProperty(const std::string& name) {
  const auto type = ValueNamed<PROPERTY_TYPE>(name);
  // A misspelt name throws here rather than passing for an empty purse.
  if (!type) throw Error("no currency: " + name);
  return GetProperty(*type);
}
// A balance equal to the price is enough. This only asks and warns; the balance stays as it is.
bool PropertyControl::CheckSpend(PROPERTY_TYPE type, int value) {
  if (GetProperty(type) >= value) return true;
  Toast("NOT_ENOUGH_PROPERTY");
  return false;
}
