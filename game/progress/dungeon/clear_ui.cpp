/*
 * Names the cleared map, then reveals the screen in steps: the buttons appear after a pause, the
 * list scrolls to its end and is stopped after another. Leaving the place closes it.
 */
#include "game/progress/dungeon/clear_ui.h"

#include "game/data/sheets/asset_world.h"
#include "game/data/sheets/place_type.h"
#include "game/world/exploration/exploration_control.h"
#include "game/world/places/place_control.h"
#include "lib/app/locale_manager.h"
#include "lib/core/routines/routine_kinds.h"

void ClearUI::SetData(const std::string& mapKey) {
  const auto map = MapAssetData::GetDataWithoutError(mapKey);
  const bool isStory = map && (map->type == PLACE_TYPE::GUILD_STORY || map->type == PLACE_TYPE::STORY);
  // "GUILD_STORY_12" gives "12". A key without digits at its end gives an empty string.
  const std::string number = mapKey.substr(mapKey.find_last_not_of("0123456789") + 1);
  tf_map->text =
      isStory ? MLocaleManager::Get(std::string(NameOf(map->type))) + " " + number : MLocaleManager::Get(mapKey);
  PlaceControl::OnPlaceOut.Add({Lease<ClearUI>(this), &ClearUI::Close});
  revealing = MCoroutiner::StartCoroutine(Reveal());
}
Steps ClearUI::Reveal() {
  constexpr float pause = 0.5f;
  buttonContainerUI->HideImmediate();
  co_yield Make<MCoroutineTime>(pause);
  buttonContainerUI->Show();
  scrollRectTween->ScrollToBottom();
  co_yield Make<MCoroutineTime>(pause);
  scrollRectTween->StopScroll();
}
void ClearUI::OnBack() {
  Close();
  ExplorationControl::ClearExploration();
}
void ClearUI::OnRecycle() {
  // The coroutine must end first, or it would go on moving widgets of a recycled screen.
  if (auto running = std::exchange(revealing, nullptr)) running->Dispose();
  MUIItem::OnRecycle();
}
