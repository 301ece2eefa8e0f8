#include "game/companions/avatar_control.h"

#include "game/data/sheets/asset_characters.h"

std::string AvatarControl::GetCurrentAvatarPrefabKey(const MinoData& mino) {
  const auto row = AvatarAssetData::GetData(mino.preset->AvatarLookKey());
  return row ? row->prefab : "";
}
