/*
 * Keeps the look of the player's own avatar, weapon and pet as text among the remembered
 * properties, and dresses the greeting figures in it later. Remember writes the three entries;
 * Created reads them back, and figures for which nothing usable was kept stay as they were.
 */
#include "game/character/actors/greeters.h"

#include "engine/picture/models/model.h"
#include "game/character/actors/bodies.h"
#include "game/character/actors/mino.h"
#include "game/data/records/mino_data.h"
#include "lib/app/game_control.h"
#include "lib/app/property.h"

namespace {

struct FigureLook {
  List<std::string> model, wears;
  Dict<std::string, Color> tint;
  FIELDS(FigureLook, model, wears, tint)
};

void Keep(std::string_view key, const Ref<Figure>& figure) {
  const std::string look = figure ? ToText(FigureLook{figure->model, figure->wears, figure->tint}) : "";
  // Written only when the look has changed. A missing figure is kept as empty text, which Dress
  // takes as nothing to wear.
  if (Remembered().GetString(key).value_or("") != look) Remembered().SetProperty(key, look);
}
bool Dress(const Ref<Figure>& figure, std::string_view key) {
  const std::string kept = Remembered().GetString(key).value_or("");
  if (kept.empty()) return false;
  FigureLook look;
  FromText(look, kept);
  // Checked before the figure is touched, so a look that no longer resolves does not leave it half
  // dressed.
  if (!ChooseModel(look.model, look.tint, look.wears)) return false;  // the look has lost it since
  figure->model = look.model;
  figure->wears = look.wears;
  figure->tint = look.tint;
  return true;
}

Ref<Figure> FirstIn(const Lease<Object>& object) {
  if (!object) return {};
  // Hidden figures are passed over; only what is in view counts as the look.
  for (auto& figure : object->Below<Figure>())
    if (figure->object->ActiveInTree()) return figure;
  return {};
}

}

void Greeters::Remember(const Mino& me) {
  if (!me.minoBody || !me.characterData || me.MinoData()->type != MinoData::MY) return;
  Keep("heroLook", me.minoBody->Body());
  Keep("weaponLook", FirstIn(me.minoBody->rightHandTrans));
  Keep("petLook", me.petBody ? FirstIn(me.petBody->object) : Ref<Figure>());
}

void Greeters::Created() {
  Dress(pet, "petLook");
  // The weapon depends on the hero: once the hero is dressed, it is shown only if its own look
  // could be restored. If the hero is not dressed, the weapon is left alone.
  if (Dress(hero, "heroLook")) weapon->object->SetActive(Dress(weapon, "weaponLook"));
}
