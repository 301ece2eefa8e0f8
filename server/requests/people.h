// Friends, and the boards on their islands.
#pragma once
#include "server/world.h"

namespace server {

void PublishBoards(World&);                      // anew, after a start
void WelcomeHome(World&, Player&);               // the first word on a new board
void TellOfWords(const Player&, int64_t since);  // that others have left there

// The model that the client keeps of them. Requests that came while they were away follow as news: each raises a dot.
void TellFriends(const Player&, Answer&);
void LeaveFriends(World&, const Player&);  // for good, with what they asked and wrote

}
