// What frames a run: its title, its head while it lasts, and what came out of it.
#pragma once
#include "engine/ui/draw.h"
#include "game/game.h"
#include "game/ui/scenes/scene_mode.h"
#include "lib/core/routines/routine.h"
#include "lib/ui/mui_item.h"
#include "lib/ui/widgets/scrolling.h"

struct ExplorationData;
struct MapAssetData;
struct ModelViewerUI;

class ExplorationStartTitleUI : public MUIItem {
 public:
  Ref<Text> tf_title, tf_areaEffect;
  Ref<Object> areaEffectGO;
  void SetData(const MapAssetData&);
  FIELDS(ExplorationStartTitleUI, MUIItem, tf_title, tf_areaEffect, areaEffectGO)
};

class ExplorationUI : public MUIItem {
 public:
  Ref<Text> tf_title;
  void SetData(const Ptr<ExplorationData>&);
  void Refresh(), OnClickUseSkill();
  void Activated() override, Deactivated() override;
  void RefreshLocale() override {
    if (run) Refresh();
  }
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  FIELDS(ExplorationUI, MUIItem, tf_title)
  METHODS(ExplorationUI, OnClickUseSkill)

 private:
  void ShowEnd();
  void OnMode(const SCENE_MODE&);  // wishes have the whole screen
  Ptr<ExplorationData> run;
  int secondsAlone = 0;  // with what ends it: the chest, say, that waits behind the last foe
  float way = 0;         // from my hero to it, a second ago
};

class ExplorationEndUI : public MUIItem {  // its parts appear one by one
 public:
  Ref<Text> tf_map, tf_name, tf_record, tf_advice;
  Ref<Object> completeGO, failGO;
  Ref<ModelViewerUI> hero;  // cheers, if there is a reason
  Ref<MUIItem> recordUI, rewardUI, buttonUI;
  Ref<Object> rewardContainer, battleContainer, partyContainer;  // the last two stay empty
  Ref<MScrollRectTween> scroll;
  void SetData(const Ptr<ExplorationData>&);
  void OnClickOK() { OnBack(); }
  void OnBack() override, OnRecycle() override;
  FIELDS(ExplorationEndUI, MUIItem, tf_map, tf_name, tf_record, tf_advice, completeGO, failGO, hero, recordUI, rewardUI,
         buttonUI, rewardContainer, battleContainer, partyContainer, scroll)
  METHODS(ExplorationEndUI, OnClickOK)

 private:
  Steps Reveal(bool isFailed);
  void Add(const Ref<MUIItem>& part);
  Ptr<MCoroutine> revealing;
};
