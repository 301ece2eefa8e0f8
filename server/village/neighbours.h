// Who else lives in the village: ordinary players, by data/neighbours.json, who happen to be away.
#pragma once

namespace server {

class GameServer;

void MoveIn(GameServer&);  // those who aren't there yet; from now on they answer whoever asks them

}
