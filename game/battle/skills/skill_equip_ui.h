// The skills that my character can learn: what they do, what they take, and which lie on its buttons.
#pragma once
#include "game/battle/skills/skill_control.h"
#include "game/items/cells/goods_choice.h"
#include "game/ui/scenes/page_host.h"
#include "lib/ui/alarm_control.h"
#include "lib/ui/guide_control.h"
#include "lib/ui/widgets/buttons.h"

namespace M {
class JSONResponse;
}
class ItemMaterialUI;

struct SkillUI : PageHost<SkillUI> {
  static constexpr SCENE_MODE MODE = SCENE_MODE::SKILL;
  static std::span<const Page> Pages();
  FIELDS(SkillUI, PageHost)
  METHODS(SkillUI, SetUI)
};

struct SkillCell : MUIItem {
  enum MODE { LIST, EQUIP, INFO };  // to choose from, on a button, only shown
  using Handler = Callback<Lease<SkillCell>>;
  Ref<Image> icon, rim;                      // the rim tells the grade
  Ref<M::Text> tf_title, tf_name, tf_equip;  // a title: only in the passive skills' list
  Ref<Object> selectGO, equipGO, lockGO, equipedGO;
  Ref<MAlarmUI> alarmUI;
  Ref<MGuideSource> equipGuid;
  Ptr<MinoSkillAssetData> row;  // none: an empty cell
  void SetData(const Ptr<MinoSkillAssetData>&, int level, MODE);
  void SetSelect(bool isSelect), SetClickEvent(Handler click, Handler equip), ShowAlarm();
  void OnClickCell(), OnClickEquip();
  FIELDS(SkillCell, MUIItem, icon, rim, tf_title, tf_name, tf_equip, selectGO, equipGO, lockGO, equipedGO, alarmUI,
         equipGuid)
  METHODS(SkillCell, OnClickCell, OnClickEquip)

 private:
  int level = -1;
  MODE mode = INFO;
  Handler onClick, onEquip;
};

struct SkillMaterialCell : MUIItem {  // one material, perhaps instead of another
  Ref<ItemMaterialUI> itemCell;
  Ref<Object> bt_swap;
  void SetData(const MinoSkillAssetData&, int level, int materialIndex);
  void Refresh(), OnClickSwap();
  bool HasMaterial() const { return goods.IsEnough(); }
  int UserIndex() const { return goods.Index(); }
  FIELDS(SkillMaterialCell, MUIItem, itemCell, bt_swap)
  METHODS(SkillMaterialCell, OnClickSwap)

 private:
  GoodsChoice goods;
};

struct SkillPointUI : MUIItem {  // how much of a stat is used: 3/5
  Ref<Image> icon;
  Ref<M::Text> tf_title, tf_value;
  void SetData(const std::string& effectType, int currentValue);
  FIELDS(SkillPointUI, MUIItem, icon, tf_title, tf_value)
};

struct SkillEquipUI : MUIItem {
  enum MODE { ACTIVE, PASSIVE } mode = ACTIVE;
  using Row = Ptr<MinoSkillAssetData>;
  Ref<MButton> bt_active, bt_passive;
  Ref<SkillCell> currentSkillCell, nextSkillCell;
  Ref<M::Text> tf_name, tf_description, tf_learn, tf_set;
  Ref<Object> abilityContainer, materialContainer, selectSkillContainer, setGO;
  Dict<std::string, Ref<Object>> gradeContainers, gradeGOs;  // by grade; the second ones with their headings
  Ref<Scroll> contentsTrans;
  std::string selectActiveSkill, selectPassiveSkill;  // shown first, where the server has them
  Ref<Image> bt_learn;                                // golden once it can be done
  List<Ref<Image>> presetIcons;                       // one for each set
  Color presetEnableColor, presetDisableColor;

  void SetData() { SetMode("ACTIVE"); }
  void SetMode(const std::string&), Refresh(), ShowWhetherItGrows();
  void OnSelectSkill(Lease<SkillCell>), OnEquipToggle(Lease<SkillCell>), OnClickEmpty(Lease<SkillCell>);
  void OnClickLearn(), OnClickPrevPreset(), OnClickNextPreset();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { ShowWhetherItGrows(); }
  void Activated() override, Deactivated() override;
  NAMES(MODE, ACTIVE, PASSIVE)
  FIELDS(SkillEquipUI, MUIItem, bt_active, bt_passive, currentSkillCell, nextSkillCell, tf_name, tf_description,
         tf_learn, bt_learn, tf_set, abilityContainer, materialContainer, selectSkillContainer, setGO, gradeContainers,
         gradeGOs, contentsTrans, selectActiveSkill, selectPassiveSkill, presetIcons, presetEnableColor,
         presetDisableColor)
  METHODS(SkillEquipUI, SetMode, OnClickLearn, OnClickPrevPreset, OnClickNextPreset)

 private:
  void ShowSelected(), ShowPassiveRows(), ShowMaterials(), ShowList(), ShowSlots(), ShowSets();
  Lease<SkillCell> AddCell(const Ref<Object>& parent, const Row&, int level, SkillCell::MODE,
                           const char* templateName = "SkillCell");
  bool IsListed(const MinoSkillAssetData&) const;
  Row First() const;
  void Learn(const Row&, int level, const char* doneKey), OnLearned(JSONResponse&);
  Row selected;
  int level = -1;  // learned; −1: not yet
  bool isMaxLevel = false, canEvolve = false;
  const char* done = "";  // what a success says
  List<Lease<SkillMaterialCell>> materials;
};
