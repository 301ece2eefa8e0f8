/*
 * Takes in a user's guild record, keeping the old one when no data comes.
 */
#include "game/data/records/social_data.h"

void GuildUserData::SetData(Ptr<const GuildUserData> data) {
  if (data) RefreshableData::SetData(std::move(data));
}

MODEL_HERE(GuildUserData)
MODEL_HERE(LeagueData)
MODEL_HERE(FriendsData)
MODEL_HERE(ProductSetData)
MODEL_HERE(ShopData)
