/*
 * Holds what a player has equipped and reached, and tells of changes in it. SetData takes over a
 * whole model, while the handler turns changed fields into events.
 */
#include "game/data/load_data.h"

constinit Event<const std::string&> LoadData::OnEffectChange;

LoadData::LoadData(TYPE type) : type(type) {
  // Only my own model raises OnEffectChange, which is shared by all of them.
  if (type == MY) SubscribeFirst(Weak(this, &LoadData::FirstRefreshDataHandler));
}

void LoadData::SetData(Ptr<const LoadData> data) {
  // The old fields stay and no Refresh follows; only the state says that there is no data.
  if (!data) return void(refreshableDataState = REFRESHABLE_DATA_STATE::NONE);
  refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  TakeOver(*data, {"dailyLeague"});  // which comes by itself
  Refresh();
}

int LoadData::GetEffect(const std::string& key) const {
  const int* level = effect.Find(key);
  return level ? *level : 0;
}

void LoadData::FirstRefreshDataHandler(RefreshableData<>&, const Events& events) {
  static constexpr std::string_view sources[] = {"avatar", "pet", "weapon", "charm", "core", "effect"};
  for (auto& event : events) {
    // These fields bring effects with them, and the event names the one to rebuild.
    if (std::find(std::begin(sources), std::end(sources), event.field) != std::end(sources))
      OnEffectChange(event.field);
    if (event.field == "dead") DeadChangeEvent();
  }
}

MODEL_HERE(LoadData)
