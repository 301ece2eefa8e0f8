// Mia, whom everybody meets first: she strolls about the village and waves at whoever comes near.
#pragma once
#include "server/village/visitor.h"

namespace server {

class GameServer;

class Mia {
 public:
  explicit Mia(GameServer&);

 private:
  void Hear(const json::object& frame), Befriend(const json::array& calls);
  void Wave(int64_t now), Stroll(), Trade(), Race();
  GameServer& server;
  Visitor visitor;
  Luck luck{1};  // of her own: she takes nobody's draw
  int64_t waved = 0;
  bool inVillage = false;
  std::shared_ptr<Mia> stays{this, [](Mia*) {}};  // ends with her
};

}
