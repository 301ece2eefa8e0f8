// A dragon in a list, what it can do, and how one hatches.
#pragma once
#include "engine/ui/draw.h"
#include "game/data/records/character_data.h"
#include "lib/ui/mui_item.h"

// Three pieces of interface around dragons. The list entry reports a click by passing itself to
// the handler from SetData, the skill line keeps its skill for the popup it opens, and the
// hatching screen runs by itself from SetData until it ends or is recycled.
struct DragonData;

struct AvatarItemUI : MUIItem {
  using Handler = Callback<Lease<AvatarItemUI>>;
  Ref<Image> image;
  Ref<Text> tf_name;
  Ptr<DragonData> dragonData;
  void SetData(const Ptr<DragonData>&, Handler);
  void SetSelect(bool) {}  // it bears no mark
  void OnClick() { _onClick(this); }
  FIELDS(AvatarItemUI, MUIItem, image, tf_name)
  METHODS(AvatarItemUI, OnClick)

 private:
  Handler _onClick;
};

struct AvatarSkillInfoUI : MUIItem {
  Ref<Image> icon;
  Ref<Text> tf_name, tf_description;
  void SetData(const SkillData&), OnClick();
  FIELDS(AvatarSkillInfoUI, MUIItem, icon, tf_name, tf_description)
  METHODS(AvatarSkillInfoUI, OnClick)

 private:
  SkillData _skill;
};

class SummonAvatarUI : public MUIItem {
 public:
  static constexpr const char* EGG_ITEM_PREFIX = "DR_EGG_";
  Ref<Object> modelContainer, titleGO, infoGO, buttonGO, effectGO;  // effectGO: plays while the egg stands there
  Ref<Text> tf_name, tf_close;
  // Scales the egg alone; the dragon that follows keeps its own size.
  float eggSize = 1;
  void SetData(int eggStep, const std::string& dragonKey);
  void OnRecycle() override;
  FIELDS(SummonAvatarUI, MUIItem, modelContainer, titleGO, infoGO, buttonGO, effectGO, tf_name, tf_close, eggSize)

 private:
  // Static, so the coroutine holds the screen by a lease and not by a bare this across its waits.
  static Task<> Hatch(Lease<SummonAvatarUI>, int eggStep, std::string dragonKey, Cancel);
  void ShowDragon(const std::string& key);
  Cancel hatching;
};
