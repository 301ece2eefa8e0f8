/*
 * Gives each social record its one MODEL_HERE, matching the header's MODEL.
 */
#include "game/data/social_data.h"

MODEL_HERE(GuildUserData)
MODEL_HERE(LeagueData)
MODEL_HERE(FriendsData)
MODEL_HERE(ProductSetData)
MODEL_HERE(ShopData)
