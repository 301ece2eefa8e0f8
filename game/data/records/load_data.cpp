/*
 * Builds the save's nested models, takes over server data and turns field changes into narrower
 * events. Only a save of type MY subscribes to itself, so the other types raise neither
 * OnEffectChange nor DeadChangeEvent from here.
 */
#include "game/data/records/load_data.h"

#include "game/data/records/companion_data.h"
#include "game/data/records/inventory_data.h"
#include "game/data/records/place_data.h"
#include "game/data/records/quest_data.h"
#include "game/data/records/social_data.h"

constinit Event<const std::string&> LoadData::OnEffectChange;

LoadData::LoadData(TYPE type)
    : type(type),
      propertyData(Make<PropertyData>()),
      inventoryData(Make<InventoryData>()),
      avatar(Make<AvatarSetData>()),
      pet(Make<PetSetData>()),
      explorationSetData(Make<ExplorationSetData>()),
      missionSetData(Make<MissionSetData>()),
      questSetData(Make<QuestSetData>()),
      guild(Make<GuildUserData>()),
      explorationData(Make<ExplorationData>()) {
  if (type == MY) SubscribeFirst(Weak(this, &LoadData::FirstRefreshDataHandler));
}

void LoadData::SetData(Ptr<const LoadData> data) {
  // Null only marks the state as NONE: the old fields stay and no refresh is sent.
  if (!data) return void(refreshableDataState = REFRESHABLE_DATA_STATE::NONE);
  refreshableDataState = REFRESHABLE_DATA_STATE::SETTED_DATA;
  TakeOver(*data, {"dailyLeague"});  // which comes by itself
  Refresh();
}

// A missing key reads as level 0, the same as a stored 0.
int LoadData::GetEffect(const std::string& key) const {
  const int* level = effect.Find(key);
  return level ? *level : 0;
}

void LoadData::FirstRefreshDataHandler(RefreshableData<>&, const Events& events) {
  static constexpr std::string_view sources[] = {"avatar", "pet", "weapon", "charm", "core", "effect"};
  for (auto& event : events) {
    // OnEffectChange is raised once per matching event, so two changed sources in one batch give
    // two calls.
    if (std::find(std::begin(sources), std::end(sources), event.field) != std::end(sources))
      OnEffectChange(event.field);
    if (event.field == "dead") DeadChangeEvent();
  }
}

MODEL_HERE(LoadData)
