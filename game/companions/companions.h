// Avatars and pets are two collections with one set of rules: what either kind is called, and where it lies, stands
// here.
#pragma once
#include "game/data/config/companions.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"
#include "game/data/records/mino_data.h"
#include "lib/core/util/utils.h"
#include "lib/net/request.h"

struct AvatarAssetData;
struct AvatarData;
struct AvatarSetData;
struct PetAssetData;
struct PetData;
struct PetSetData;

struct Avatars {
  using Data = AvatarData;
  using Row = AvatarAssetData;
  static constexpr const char* word = "AVATAR";                          // begins texts, and pays souls
  static constexpr const char *service = "Avatar", *wear = "SetAvatar";  // on the server
  static Ptr<AvatarSetData> Set() { return DataControl::MyLoadData->avatar; }
  static std::string Worn() { return DataControl::MyMinoData->preset->AvatarKey(); }
  static std::string Fixed() { return DataControl::MyMinoData->preset->fix; }
  static const auto& Merges() { return ConfigManager::AVATAR_MERGE; }
  static const auto& Exchanges() { return ConfigManager::AVATAR_EXCHANGE; }
  static void Rebuild();  // the stats that they give
};
struct Pets {
  using Data = PetData;
  using Row = PetAssetData;
  static constexpr const char *word = "PET", *service = "Pet", *wear = "SetPet";
  static Ptr<PetSetData> Set() { return DataControl::MyLoadData->pet; }
  static std::string Worn() { return DataControl::MyMinoData->preset->PetKey(); }
  static std::string Fixed() { return DataControl::MyMinoData->preset->petFix; }
  static const auto& Merges() { return ConfigManager::PET_MERGE; }
  static const auto& Exchanges() { return ConfigManager::PET_EXCHANGE; }
  static void Rebuild();
};

template <class Kind> class CompanionControl {  // of my own; the server decides
 public:
  using Data = typename Kind::Data;
  using Row = typename Kind::Row;
  using Reply = Callback<JSONResponse&>;
  using Keys = List<std::string>;

  static void Init(), Dispose();

  static Ptr<Data> Find(const std::string& key);  // none: I don't have it
  static Ptr<Data> First();                       // as they came; none: I have nobody
  static List<Ptr<Data>> GetList();               // the highest grade first
  static bool IsMergeable(const Data&);           // enough copies, and a level is left
  static const List<int>& MergeCosts(const Row&);
  static Dict<std::string, float> GetGachaStatistics(const std::string& gachaKey);  // per cent, by key
  static void CheckNew(const Keys& drawn);  // tells, once the draw is over, what new ones give for good

  static void Wear(const std::string& key, Reply);
  static void SetFix(const std::string& key, Reply);  // empty: as worn
  static void Merge(const std::string& key, Reply);
  static void Exchange(const std::string& key, const std::string& item, int count, Reply);
  static void SoulOpen(const std::string& key, const std::string& soul, const std::string& costType, Reply);

 protected:
  static std::string Address(const char* method) { return std::string(Kind::service) + "." + method; }
};
