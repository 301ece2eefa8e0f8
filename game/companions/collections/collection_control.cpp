/*
 * Finds what lies in the books and asks the server to put things in or take them out. The lookups
 * join the configured slots with the player's data. Add and Remove change nothing here themselves.
 */
#include "game/companions/collections/collection_control.h"

#include "game/data/config/companions.h"
#include "game/data/data_control.h"
#include "game/data/records/load_data.h"

const CollectionControl::Collected& CollectionControl::In(const std::string& book, const std::string& type) {
  // Made once and never freed, so the returned reference stays valid even for an unknown book or
  // type.
  static const auto& nothing = *new Collected;
  const auto* types = DataControl::MyLoadData->collect.Find(book);
  const Collected* found = types ? types->Find(type) : nullptr;
  return found ? *found : nothing;
}

std::string CollectionControl::GetEmptyCollectionKey(int tab, const std::string& grade, const std::string& type,
                                                     const std::string& id) {
  for (auto& [key, book] : ConfigManager::COLLECTION) {
    // A book of another tab or grade, or without this type, is passed over. With 3 slots and 2
    // things inside a book fits, unless one of them is this id.
    const int* slots = book.tab == tab && book.grade == grade ? book.slot.Find(type) : nullptr;
    if (slots && static_cast<int>(In(key, type).size()) < *slots && !In(key, type).Has(id)) return key;
  }
  return "";
}

void CollectionControl::Add(const std::string& book, const std::string& type, const std::string& id, Reply reply) {
  Ask("Item.CollectAdd", book, type, id)->Send(std::move(reply));
}
void CollectionControl::Remove(const std::string& book, const std::string& type, const std::string& id, Reply reply) {
  Ask("Item.CollectRemove", book, type, id)->Send(std::move(reply));
}
