#include "engine/base/hold.h"
#include "server/looks.h"
#include "server/net/connection.h"
#include "server/requests/people.h"
#include "server/requests/request.h"
#include "server/social/chat.h"

namespace server {

namespace {

constexpr size_t longestName = 36;  // bytes; the client counts letters by its own rules

void ChangeName(Request& request) { Rename(request, request.Text(0)); }

void Delete(Request& request) { request.player.deleted = true; }  // gone once the answer is out

}

void Rename(Request& request, const std::string& wanted) {
  const std::string name = Words(request.world.sheets, wanted, longestName);
  if (name.empty() || name.size() > longestName) throw Refusal{"WRONG_ARGUMENT"};
  Player* holder = request.world.Named(name);
  if (holder && holder != &request.player) throw Refusal{"USED_NAME"};
  request.player.name = name;
  request.world.WriteUser(request.player, true);
  request.world.changed();
}

void SetLook(Request& request, const json::object& customData) {
  CheckLook(customData, request.world.sheets);
  request.changes.Field("MinoData", "customData", customData);
}

std::span<const Address> UserRequests() {
  static constexpr Address all[] = {
      {"User.ChangeName", ChangeName, {someWords}}, {"Mino.SetNick", ChangeName, {someWords}}, {"User.Delete", Delete}};
  return all;
}

}
