// What the ruins wish for: goods, for experience. Whoever brings them, or gives up, waits for the next wish.
#pragma once
#include "server/requests/request.h"

namespace server {

void FillWishes(const World&, Player&);         // who has none yet, or too few
void GiveUpWish(Request&), MeetWish(Request&);  // its place

}
