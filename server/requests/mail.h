// Letters, most of them with gifts. Each waits until its reader takes it; the client watches the boxes in the cloud's
// database, which forgets all with its process: the players keep them here.
#pragma once
#include "lib/assets/key_value_data.h"
#include "lib/core/util/calendar.h"
#include "server/world.h"

namespace server {

struct Letter {
  std::string kind;                       // its title: the text of "MAIL_" and this; in the shop's box a product
  M::List<M::KeyValueData> gifts;         // {"ADD_ITEM", "GOLD", 50}
  std::string sender = {}, message = {};  // a player, or the league that it tells of; what its screen needs
  int64_t lives = 7 * M::Calendar::DAY;   // 0: for ever
};

constexpr const char *letterBox = "mail", *shopBox = "shop";

// A reader is shown the latest twenty: those that can't be taken any more would hide a gift.
void ThrowAwayExpired(World&, Player& reader);
void SendMail(World&, Player& reader, const Letter&, const std::string& box = letterBox);
void PublishMail(World&);  // anew, after a start

}
