/*
 * Fills the list entry and the skill line from their data, and plays the hatching as a timed
 * coroutine. SummonAvatarUI::SetData writes the texts, stops a hatching still under way and starts
 * Hatch, which shows the egg, then the dragon, then the words and the button. Recycling the screen
 * stops it too and empties the model container.
 */
#include "game/companions/dragons/dragon_screens.h"

#include "engine/app/tween.h"
#include "engine/movement/physics.h"
#include "game/battle/skills/skill_popups.h"
#include "game/companions/dragons/dragon.h"
#include "game/companions/thumbnails.h"
#include "game/data/config/names.h"
#include "game/presentation/model_viewer_ui.h"
#include "lib/app/locale_manager.h"
#include "lib/core/util/transform.h"

void AvatarItemUI::SetData(const Ptr<DragonData>& data, Handler onClick) {
  dragonData = data;
  _onClick = std::move(onClick);
  tf_name->text = MLocaleManager::Get(data->id);
  // The same path from which Dragon spawns its body, so the picture matches the model.
  ShowThumbnail(*image, Dragon::BODY_PATH + data->id);
}

void AvatarSkillInfoUI::SetData(const SkillData& skill) {
  _skill = skill;
  icon->sprite = "ICON_SKILL_" + skill.key;
  tf_name->text = "Lv." + std::to_string(skill.level) + " " + MLocaleManager::Get(skill.key);
  tf_description->text = MLocaleManager::Get(skill.key + ConfigManager::DESCRIPTION);
}
void AvatarSkillInfoUI::OnClick() { SkillInfoPopup::Open(_skill); }

// ---------------------------------------------------------------- hatching

void SummonAvatarUI::SetData(int eggStep, const std::string& dragonKey) {
  tf_close->text = MLocaleManager::Get("CLOSE");
  tf_name->text = MLocaleManager::Get(dragonKey);
  hatching();
  // A used token is spent, so the new run gets a fresh one. Without the stop, two runs would fill
  // the same container.
  hatching = Cancel();
  Hatch(this, eggStep, dragonKey, hatching);
}
void SummonAvatarUI::OnRecycle() {
  MUIItem::OnRecycle();
  // Stopped before the container is emptied, or the coroutine could put a dragon into a screen
  // that is back in the pool.
  hatching();
  hatching = Cancel();
  MUtilTransform::RecycleAllChildTransform(modelContainer);
}

// The key is taken by value because the coroutine outlives its caller's strings. Title and info
// come at 2.3 seconds, the button at 2.6, fully grown at 2.8.
Task<> SummonAvatarUI::Hatch(Lease<SummonAvatarUI> screen, int eggStep, std::string dragonKey, Cancel) {
  for (auto& part : {screen->titleGO, screen->infoGO, screen->buttonGO}) part->SetActive(false);
  MUtilTransform::RecycleAllChildTransform(screen->modelContainer);
  const std::string egg = ModelViewerUI::ITEM_MODEL_PATH + std::string(EGG_ITEM_PREFIX) + std::to_string(eggStep);
  if (const auto model = MObjectPool::Spawn(egg, screen->modelContainer)) {
    model->SetScale(Vec3(screen->eggSize));
    model->LayerTree(LayerNamed("Presentation"));
  }
  screen->effectGO->SetActive(true);
  co_await Delay(2);
  screen->effectGO->SetActive(false);
  MUtilTransform::RecycleAllChildTransform(screen->modelContainer);
  screen->ShowDragon(dragonKey);
  co_await Delay(0.3f);
  screen->titleGO->SetActive(true);
  screen->infoGO->SetActive(true);
  co_await Delay(0.3f);
  screen->buttonGO->SetActive(true);
  // Shrunk to nothing first, so that the tween has something to grow from.
  screen->buttonGO->SetScale(Vec3(0));
  ScaleTo(screen->buttonGO, Vec3(1), {.seconds = 0.2f, .ease = Ease::outQuart});
}
void SummonAvatarUI::ShowDragon(const std::string& key) {
  const auto dragon = MObjectPool::Spawn<Dragon>(ModelViewerUI::PT_MODEL_PATH + std::string("DR_AGON"), modelContainer);
  if (!dragon) return;
  // A record made on the spot with just an id, enough for Dragon to choose a body; the empty user
  // means that there is no owner.
  const auto data = Make<DragonData>();
  data->id = key;
  dragon->SetData("", data);
}
