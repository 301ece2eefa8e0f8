// What is known of a kind of monster: its tags, states and skills, and what it leaves behind.
#pragma once
#include "engine/ui/input.h"
#include "game/character/states/stat_lines.h"

struct CharacterUI;
struct MonsterAssetData;

struct MonsterInfoPopupUI : MUIItem {
  static constexpr const char* TAG_CHAR = "#";
  Ref<Scroll> scrollRect;
  Ref<Text> tf_name;
  Ref<CharacterUI> characterViewerUI;
  float figureSize = 1, bossSize = 1;  // units of the screen for one of the world
  Ref<Object> tagContainer, stateContainer, skillContainer, collectableContainer;
  Ref<CharacterAbilityContainerUI> characterAbilityContainerUI;
  static void Open(const std::string& monsterKey);
  void SetData(const std::string& monsterKey), Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(MonsterInfoPopupUI, MUIItem, scrollRect, tf_name, characterViewerUI, tagContainer, stateContainer,
         skillContainer, collectableContainer, characterAbilityContainerUI, figureSize, bossSize)
  METHODS(MonsterInfoPopupUI, Open)

 private:
  Ptr<MonsterAssetData> monsterAssetData;
};
