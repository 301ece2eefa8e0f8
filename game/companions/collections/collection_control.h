// Books of slots: what is put in gives strength as long as it stays there.
#pragma once
#include "game/game.h"
#include "lib/assets/key_value_data.h"
#include "lib/net/request.h"

struct CollectionControl {
  static constexpr const char* SOURCE = "COLLECT";
  using Reply = Callback<JSONResponse&>;
  // The first with a free slot in which `id` doesn't lie yet; empty: none.
  static std::string GetEmptyCollectionKey(int tab, const std::string& grade, const std::string& type,
                                           const std::string& id = {});
  // `id`: of a single thing; a stack's key.
  static void Add(const std::string& book, const std::string& type, const std::string& id, Reply);
  static void Remove(const std::string& book, const std::string& type, const std::string& id, Reply);

  using Collected = Dict<std::string, KeyValueData>;  // by id: key and level
  static const Collected& In(const std::string& book, const std::string& type);
};
