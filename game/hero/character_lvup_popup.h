// A new level: cheers, and what it has brought.
#pragma once
#include "game/presentation/model_viewer_ui.h"

struct CharacterLvupPopup : MUIItem {
  Ref<Text> tf_level, tf_news;
  Ref<Object> abilityContainer;
  Ref<ModelViewerUI> hero;
  static void Open(int before, int level);
  void SetData(int from, int level);        // several may have waited for their turn
  void ShowNews(const std::string& pages);  // that the menu has from now on
  FIELDS(CharacterLvupPopup, MUIItem, tf_level, tf_news, abilityContainer, hero)
  METHODS(CharacterLvupPopup, Open)
};

struct LevelUpUI : MUIItem {  // the same in one line
  Ref<Text> tf_title, tf_level;
  void SetData(int level);
  FIELDS(LevelUpUI, MUIItem, tf_title, tf_level)
};
