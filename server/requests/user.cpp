#include "engine/base/hold.h"
#include "game/data/records/mino_data.h"
#include "server/economy/goods.h"
#include "server/net/connection.h"
#include "server/players/looks.h"
#include "server/requests/people.h"
#include "server/requests/request.h"
#include "server/social/chat.h"

namespace server {

namespace {

constexpr size_t longestName = 36;  // bytes; the client counts letters by its own rules

bool IsVillagers(const std::string& name) {  // who are no players
  static const Likeness villagers[] = {Likeness("Bram"), Likeness("Old Bram"), Likeness("브람"),
                                       Likeness("브람 할아버지")};
  return std::ranges::any_of(villagers, [wanted = Likeness(name)](auto& villager) { return villager.IsOf(wanted); });
}

std::string FreeName(const Request& request, const std::string& wanted) {
  std::string name = Name(request.world.sheets, wanted, longestName);
  if (name.empty() || name.size() > longestName) throw Refusal{"WRONG_ARGUMENT"};
  if (IsVillagers(name) || request.world.Named(name, &request.player)) throw Refusal{"USED_NAME"};
  return name;
}
void TakeName(Request& request, const std::string& name) {
  request.player.TakeName(name);
  request.world.WriteUser(request.player, true);
  request.world.changed();
}

// Whoever still has the name that every guest gets takes one of their own; later on it costs a tag.
void ChangeName(Request& request) {
  const std::string name = FreeName(request, request.Text(0));
  if (name == request.player.name) return;
  if (!request.player.name.starts_with(guestName)) Pay(request.world, request.changes, {{"NAME_TAG", 1}});
  TakeName(request, name);
}

void Delete(Request& request) { request.player.deleted = true; }  // gone once the answer is out

}

void Rename(Request& request, const std::string& wanted) { TakeName(request, FreeName(request, wanted)); }

void SetLook(Request& request, const Look& look) {
  CheckLook(look, request.world.sheets);
  request.changes.Set(&MinoData::customData, look);
}

std::span<const Address> UserRequests() {
  static constexpr Address all[] = {
      {"User.ChangeName", ChangeName, {someWords}}, {"Mino.SetNick", ChangeName, {someWords}}, {"User.Delete", Delete}};
  return all;
}

}
