// One player as the server keeps them: everything the client is shown, and what it never sees.
#pragma once
#include <boost/json/array.hpp>
#include <boost/json/object.hpp>

#include "server/fights/fighter.h"
#include "server/players/fields.h"
#include "server/players/likeness.h"

struct ChangeableItemData;
struct MailData;
struct TradeData;

namespace server {

class Connection;
struct Answer;
struct Guild;
class Undo;

inline constexpr std::string_view guestName = "Guest";  // and four letters, until the player chooses one

struct Player : Fighter {
  json::object state;    // "LoadData", "MinoData", "ShopData", "FriendsData" as in the first push
  json::object account;  // what the sign-in service needs to know them again
  std::string name, pushToken;
  Likeness likeness;  // of the name
  static constexpr int longestToken = 4096;
  json::object coupons;  // when each was redeemed
  int64_t created = 0, seen = 0;
  M::Dict<std::string, M::Ptr<TradeData>> trades;                     // what they have on the exchange, by id
  M::List<M::Ptr<TradeData>> tradeLog;                                // what they sold there last
  M::Dict<std::string, M::Ptr<ChangeableItemData>> collected;         // single things in books, by id, as they were
  M::Dict<std::string, M::Dict<std::string, M::Ptr<MailData>>> mail;  // letters by box and id
  json::object board;                                                 // what guests have left on their island, by id
  int points = 0;                                                     // for it
  int64_t posted = 0;                                                 // when they last left something on another's
  int64_t lastThing = 1;  // the number in the newest id of a single thing: a new player's sword has the first
  bool deleted = false;   // the player asked for it: nothing of them is kept
  json::object garden;    // what grows on their island, by bed
  int duelsWon = 0;
  int power = 0;                      // as the client works it out
  json::object places, placesBefore;  // in the rankings; none: not ranked yet
  Guild* guild = nullptr;
  std::string guildNews;  // what a guild has decided while they were away: a record's type, until they are told
  int64_t nextNews = 0;   // when everybody may hear of them again

  std::shared_ptr<Connection> connection;  // none: away
  void Push(const Answer&) const;          // nobody hears it while they are away
  Undo* undo = nullptr;                    // while they ask for something
  json::object shown;                      // their record in the database, but for the character
  json::object card;                       // what lists of players read there
  float walked = 0;                        // since the last line in the log
  float ahead = 0;                         // of their pace, in seconds
  int64_t stepped = 0;                     // when they last said where they are

  int64_t arrived = 0, fell = 0, recovered = 0;  // in this place; died; got a little better
  int mostMana = 0;

  static constexpr float everywhere = 1000;
  float autoRange = 0;  // more than 0: fights by themselves whoever is so near
  struct Alone {        // what they know of it then
    std::string foe;    // the fight under way
    int64_t drank = 0, fell = 0;
    std::string pause;     // why they don't fight, a text's key; their client says so
    bool returns = false;  // to the fights, wherever they begin, or rise after a fall
    struct Respect {
      int64_t until = 0;
      int power = 0;  // theirs when they fell: with more they dare again
    };
    M::Dict<std::string, Respect> avoids;  // monsters that have felled them
  } alone;

  struct Assist {  // the server plays for them while they are away
    bool isWanted = false;
    float leastHealth = 0;  // a share: with less the hero comes home
    int64_t until = 0;      // 0: it doesn't play
    json::object before;    // what they had when it began, until they are told
  } assist;

  void TakeAccount(const json::object& given);
  void TakeName(const std::string&);
  Stats StatsAt(const Sheets&, int64_t now) const override;
  int LevelOf(const std::string& skill) const override;
  bool IsPlayer() const override { return true; }

  // What the client registers under this name: "LoadData", "Preset", "InventoryData" …
  json::object& Model(std::string_view name);
  const json::object& Model(std::string_view name) const { return const_cast<Player*>(this)->Model(name); }
  // A copy of a field, or of one entry of it, as the client's class has it; none: 0 or empty.
  template <class T, class Value> Value Get(Value T::* field) const {
    Value value{};
    Read(&value, M::TypeOf<Value>(), Model(modelName<T>).if_contains(FieldName(field)));
    return value;
  }
  template <class T, class Entries> ItemOf<Entries> Get(Entries T::* field, std::string_view key) const {
    ItemOf<Entries> value{};
    Read(&value, M::TypeOf<ItemOf<Entries>>(), EntryOf(modelName<T>, FieldName(field), key));
    return value;
  }
  template <class T, class Entries> bool Holds(Entries T::* field, std::string_view key) const {
    return EntryOf(modelName<T>, FieldName(field), key);
  }
  // Untold: for whoever isn't there yet, or whose client follows by itself. Else it is Changes::Set.
  template <class T, class Value> void Set(Value T::* field, const typename Bare<Value>::Type& value) {
    Write(modelName<T>, FieldName(field), Written(value));
  }
  template <class T, class Entries>
  void Set(Entries T::* field, std::string_view key, const BareItemOf<Entries>& value) {
    WriteEntry(modelName<T>, FieldName(field), key, Written(value));
  }
  void Write(std::string_view model, std::string_view field, json::value);
  void WriteEntry(std::string_view model, std::string_view field, std::string_view key, json::value);  // null: deleted
  json::object& Things() { return Model("InventoryData").at("changeableItemDic").as_object(); }  // single ones, by id
  const json::object& Things() const { return const_cast<Player*>(this)->Things(); }
  int Level() const { return Mino().at("level").to_number<int>(); }
  json::object& Mino() { return state.at("MinoData").as_object(); }
  const json::object& Mino() const { return state.at("MinoData").as_object(); }
  using Fighter::Character;
  json::object& Character() override { return Mino().at("characterData").as_object(); }
  std::string Layer(bool byGuild) const;  // who is a friend in a fight

  std::string Save(const json::object& beside = {}) const;  // with what belongs to others, too
  // What a new player has and an older save lacks is completed.
  static Player Load(const std::string& id, const json::object& saved, const json::object& fresh);
  static Player New(const std::string& id, json::object state, const std::string& name, int64_t now);

 private:
  const json::value* EntryOf(std::string_view model, std::string_view field, std::string_view key) const;
  static void Read(void* value, const M::Type&, const json::value* kept);
};

}
