// Round buttons on the HUD for what a spot offers: done at once where that needs no screen.
#pragma once
#include "engine/app/tween.h"
#include "engine/ui/draw.h"
#include "game/game.h"
#include "lib/ui/mui_item.h"

class SpotObject;

class GameEventButtonUI : public MUIItem {
 public:
  Ref<Image> icon, coolDownImage;  // coolDownImage: fills the part of the rest that is still to come
  Ref<Object> coolDownGO;
  Ref<M::Text> tf_label;
  virtual void SetData(SpotObject&, const std::string& action, const std::string& eventKey);
  virtual void OnClickButton();
  void OnRecycle() override, RefreshLocale() override;
  FIELDS(GameEventButtonUI, MUIItem, icon, coolDownImage, coolDownGO, tf_label)
  METHODS(GameEventButtonUI, OnClickButton)

 private:
  void StartCoolDown(int whole), EndCoolDown();
  Lease<SpotObject> spotObject;
  std::string action, eventKey;
  int durationTime = 0;
  Ptr<Tween> coolDown;
};

class GameEventInfoButtonUI : public MUIItem {  // shows the event's screen
 public:
  static constexpr const char* INFO_SUFFIX = "_INFO";
  Ref<Image> icon;
  virtual void SetData(SpotObject&, const std::string& action, const std::string& eventKey);
  virtual void OnClickButton();
  FIELDS(GameEventInfoButtonUI, MUIItem, icon)
  METHODS(GameEventInfoButtonUI, OnClickButton)

 private:
  Lease<SpotObject> spotObject;
  std::string eventKey;
};
