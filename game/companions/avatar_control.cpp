/*
 * Answers questions about looks, link slots and owned weapons from the loaded player data and the
 * sheets, and passes changes on to the server. The questions only read, and a missing sheet row
 * gives an empty string or 0. The changes check nothing themselves: they build a request and hand
 * the reply over to it, so a caller learns the outcome from the reply alone.
 */
#include "game/companions/avatar_control.h"

#include "game/character/control/mino_control.h"
#include "game/data/records/companion_data.h"
#include "game/data/sheets/asset_characters.h"
#include "lib/core/util/number_text.h"

std::string AvatarControl::GetCurrentAvatarPrefabKey(const MinoData& mino) {
  const auto row = AvatarAssetData::GetData(mino.preset->AvatarLookKey());
  return row ? row->prefab : "";
}

bool AvatarControl::IsLinked(const std::string& key) {
  const Keys& linked = Avatars::Set()->link;
  return std::find(linked.begin(), linked.end(), key) != linked.end();
}
bool AvatarControl::IsUnlockWeapon(const std::string& key) {
  const Keys& owned = DataControl::MyLoadData->weapon;
  return std::find(owned.begin(), owned.end(), key) != owned.end();
}

int AvatarControl::GetCurrentMaxLinkCount() {
  const auto row = MinoAssetData::GetDataWithoutError(std::to_string(MinoControl::GetLevel()));
  return row ? row->link : 0;
}
// Takes the first level, in the order of the sheet, whose link count reaches the slot, so the rows
// must rise for this to be the lowest. With counts 1, 1, 2 at levels 1, 2, 3, slot 2 opens at 3.
// No such level gives 0 too.
int AvatarControl::GetLinkOpenLevel(int slot) {
  if (slot <= 1) return 0;
  for (auto [level, row] : MinoAssetData::dataDic)
    if (row->link >= slot) return ParseNumber<int>(level);
  return 0;
}

void AvatarControl::Links(const Keys& keys, Reply reply) { Ask("Avatar.Links", keys)->Send(std::move(reply)); }
void AvatarControl::OpenWeapon(const std::string& key, Reply reply) {
  Ask("Avatar.OpenWeapon", key)->Send(std::move(reply));
}
void AvatarControl::SetWeapon(const std::string& key, Reply reply) {
  Ask("Avatar.SetWeapon", key)->Send(std::move(reply));
}
void AvatarControl::FixWeapon(const std::string& key, Reply reply) {
  using Maybe = std::optional<std::string>;
  // An empty key travels as an empty optional, not as an empty string.
  Ask("Avatar.FixWeapon", key.empty() ? Maybe() : Maybe(key))->Send(std::move(reply));
}
void AvatarControl::HideWeapon(bool isHidden, Reply reply) {
  Ask("Avatar.HideWeapon", isHidden)->Send(std::move(reply));
}
