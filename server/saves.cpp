// What outlives the game server: the file of its players, whole on the disk or not at all, and its way back.
#include <fcntl.h>
#include <fmt/chrono.h>
#include <fmt/format.h>
#include <sys/stat.h>
#include <unistd.h>

#include <boost/json.hpp>
#include <cstring>
#include <filesystem>
#include <fstream>

#include "engine/base/hold.h"
#include "server/file.h"
#include "server/game_server.h"
#include "server/requests/mail.h"
#include "server/requests/people.h"
#include "server/requests/trade.h"

namespace server {

namespace {

namespace files = std::filesystem;

constexpr int64_t saveWithin = 1000, tryAgainAfter = 10'000;

[[noreturn]] void Fail(const std::string& file, const char* what) {
  throw M::Error(fmt::format("{} {}: {}", file, what, std::strerror(errno)));
}

void Force(const std::string& path) {  // onto the disk: a power cut may come
  const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
  const bool isKept = file >= 0 && fsync(file) == 0;
  const int why = errno;
  if (file >= 0) close(file);
  if (errno = why; !isKept) Fail(path, "can't be kept on the disk");
}

// Each day's last save stays for a week, under the day's name: "players.Wednesday.json".
void KeepDay(const files::path& saves) {
  struct stat last;
  if (stat(saves.c_str(), &last)) return;  // the first one
  const std::tm day = fmt::localtime(last.st_mtime), today = fmt::localtime(std::time(nullptr));
  if (day.tm_yday == today.tm_yday && day.tm_year == today.tm_year) return;
  const files::path kept =
      files::path(saves).replace_extension(fmt::format("{:%A}{}", day, saves.extension().string()));
  files::remove(kept);
  files::create_hard_link(saves, kept);
}

// The disk may take its time: the game goes on meanwhile.
void Write(const std::string& saves, const List<std::string>& players) {
  const std::string fresh = saves + ".new";
  std::ofstream file(fresh, std::ios::binary);
  files::permissions(fresh, files::perms::owner_read | files::perms::owner_write);
  std::string_view before = "{";
  for (auto& player : players) file << std::exchange(before, ",\n") << player;
  file << (players.empty() ? "{}" : "}");
  file.close();
  if (!file) Fail(fresh, "can't be written");
  Force(fresh);
  M::Quietly("KeepDay", [&] { KeepDay(saves); });
  files::rename(fresh, saves);
  Force(files::absolute(saves).parent_path().string());
}

}

// ---------------------------------------------------------------- back

// Without a save that can be read there is no start: an empty world would take everybody's place.
void GameServer::Load() {
  newPlayer = ReadObject(options.data + "/new_player.json");
  if (options.saves.empty()) return;
  const files::path folder = files::absolute(options.saves).parent_path();
  files::create_directories(folder);
  if (access(folder.c_str(), W_OK)) Fail(folder.string(), "can't be written");
  if (!files::exists(options.saves)) return;
  json::object all = ReadObject(options.saves);
  for (auto& [id, saved] : all) try {
      LoadPlayer(std::string(id), saved.as_object());
    } catch (const std::exception& error) {
      const std::string_view why = error.what();  // and where in which library
      M::Log(M::Level::Error, fmt::format("{} can't play: their record in {} can't be read and is left alone: {}",
                                          std::string_view(id), options.saves, why.substr(0, why.find(" ["))));
      unreadable[std::string(id)] = std::move(saved);
    }
  BindGuilds(world);
  NamePlayers();
}

void GameServer::LoadPlayer(const std::string& id, json::object& saved) {
  if (saved.at("account").as_object().empty()) return;  // a load test's: nobody comes back to them
  if (auto* guild = saved.if_contains("guild")) {
    LoadGuild(world, guild->as_object());
    saved.erase("guild");
  }
  auto player = std::make_unique<Player>(Player::Load(id, saved, newPlayer));
  if (auto* leagues = saved.if_contains("leagues")) LoadLeagues(world, id, leagues->as_object());
  world.players[id] = std::move(player);
}

// A sign-in service that has started anew knows nobody. Devices forget a guest whom it doesn't know.
void GameServer::NamePlayers() {
  json::array accounts;
  for (auto& [id, player] : world.players) accounts.push_back(player->account);
  for (auto& [id, saved] : unreadable) {
    const json::object* player = saved.if_object();
    const json::value* account = player ? player->if_contains("account") : nullptr;
    const bool isWhole = account && account->is_object() && TextIn(account->get_object(), "localId") == id;
    accounts.push_back(isWhole ? *account : json::object{{"localId", id}});
  }
  world.cloud.Restore(accounts);
}

// ---------------------------------------------------------------- there

// A text each: to copy all that many players have would stop the game for a second.
List<std::string> GameServer::AllPlayers() {
  Dict<std::string, json::object> beside;  // what is kept with somebody's record, by their id
  for (auto& [key, guild] : world.guilds) beside[TextIn(guild->record, "leader")]["guild"] = guild->Save();
  SaveLeagues(world, beside);
  List<std::string> all;
  for (auto& [id, player] : world.players) {
    if (player->place) player->KeepPosition(world.clock.Now());
    if (player->assist.until)
      player->assist.before["end"] = world.clock.Now();  // or later, if nothing stops the server
    const json::object* more = beside.Find(id);
    all.push_back(json::serialize(id) + ":" + player->Save(more ? *more : json::object()));
  }
  for (auto& [id, saved] : unreadable) {
    json::value whole = saved;
    for (auto& [name, value] : beside[id]) whole.as_object()[name] = value;
    all.push_back(json::serialize(id) + ":" + json::serialize(whole));
  }
  return all;
}

void GameServer::SaveWhatChanged() {
  const auto isDone = [this](auto&& step) {
    const bool did = M::Quietly("Saving all players", step);
    if (!did) unsaved = true;
    return did;
  };
  if (saving.valid() && !isDone([this] { saving.get(); }) && !stopped) return;  // tries again later
  if (std::exchange(unsaved, false) && !options.saves.empty())
    isDone([this] { saving = std::async(std::launch::async, Write, options.saves, AllPlayers()); });
  if (stopped && saving.valid()) isDone([this] { saving.get(); });
}

void GameServer::SaveInTime() {
  const bool isBusy = saving.valid() && saving.wait_for(std::chrono::seconds(0)) != std::future_status::ready;
  if (!isBusy) SaveWhatChanged();
  world.clock.After(unsaved ? tryAgainAfter : saveWithin, [this] { SaveInTime(); });
}

}
