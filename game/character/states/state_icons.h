// States as icons with the time that is left. A finger on one lets it tell what it does.
#pragma once
#include "engine/ui/input.h"
#include "game/game.h"
#include "lib/core/refreshable_data.h"
#include "lib/ui/mui_item.h"

namespace M {
struct Image;
struct MTooltipUI;
struct Text;
}
struct CharacterData;

struct CharacterStatePopupUI : MUIItem {  // what one state does, beside its icon
  static constexpr const char *STATE = "STATE_", *ACTIVE_TYPE = "ACTIVE_TYPE_";
  Ref<Image> icon;
  Ref<Text> tf_title, tf_activeType, tf_turn, tf_description;
  Ref<MTooltipUI> tooltipUI;
  void SetData(const std::string& key, int64_t time, const Ref<Object>& target);
  void CloseOrReservation();  // once it is seen: a short touch shows it, too
  void StateChangeHandler(State&) override;
  FIELDS(CharacterStatePopupUI, MUIItem, icon, tf_title, tf_activeType, tf_turn, tf_description, tooltipUI)

 private:
  bool isReservatedClose = false;
};

class HeldStateUI : public MUIItem, public PointerUser {  // what both kinds of icons are
 public:
  Ref<Image> icon;
  Ref<Text> tf_time;
  bool Takes(Act act) const override { return act == Act::Down || act == Act::Up; }
  void On(Act, const Pointer&) override;
  void Deactivated() override;
  int64_t Time() const { return shownEnd; }  // when the state ends, or how long it lasts. 0: no end
  void UpdateTime();
  FIELDS(HeldStateUI, MUIItem, PointerUser, icon, tf_time)

 protected:
  void Follow(const std::string& key, const Ptr<CharacterData>&);  // as long as that one carries it
  void Tell(const std::string& key, int64_t duration);
  virtual void OnTimeChange(int64_t /*difference*/) {}

 private:
  int64_t Left() const;
  std::string stateKey;
  Ptr<CharacterData> bearer;  // none: the icon tells of the state as such
  int64_t shownEnd = 0;
  Lease<CharacterStatePopupUI> characterStatePopupUI;
};

struct StateListItemUI : HeldStateUI {
  Vec3 applyValueOffset{0};  // of the time that it gains or loses, seen for a moment
  static Lease<StateListItemUI> Create(const Ref<Object>& parent, const std::string& key, const Ptr<CharacterData>&,
                                       Vec3 offset);
  static Lease<StateListItemUI> Create(const Ref<Object>& parent, const std::string& key, int64_t duration);
  void SetData(const std::string& key, const Ptr<CharacterData>&), SetData(const std::string& key, int64_t duration);
  FIELDS(StateListItemUI, HeldStateUI)

 private:
  void ShowIcon(const std::string& key);
  void OnTimeChange(int64_t difference) override;
};

struct BuffCell : HeldStateUI {  // with its name
  Ref<Text> tf_name;
  void SetData(const std::string& key, const Ptr<CharacterData>&);
  FIELDS(BuffCell, HeldStateUI, tf_name)
};

class StatesUI : public MUIItem {  // an icon for each state of one character, in the order in which they came
 public:
  Ptr<CharacterData> characterData;
  void SetData(const Ptr<CharacterData>&);
  virtual void Refresh();
  void RefreshableDataHandler(RefreshableData<>&, const Events&) override { Refresh(); }
  void Activated() override, Deactivated() override;
  FIELDS(StatesUI, MUIItem)

 protected:
  virtual Lease<HeldStateUI> Add(const std::string& key) = 0;
  virtual Ref<Object> Container() const = 0;  // holds nothing but these icons

 private:
  void UpdateTimes();
  Dict<std::string, Lease<HeldStateUI>> icons;  // by state
};

struct CharacterBattleStatusUI : StatesUI {
  Ref<Object> stateContainer;
  Vec3 stateListItemApplyValueOffset{0};
  void OnClickSkill();  // all that this character can do
  void Refresh() override;
  FIELDS(CharacterBattleStatusUI, StatesUI, stateContainer, stateListItemApplyValueOffset)
  METHODS(CharacterBattleStatusUI, OnClickSkill)

 private:
  Lease<HeldStateUI> Add(const std::string& key) override;
  Ref<Object> Container() const override { return stateContainer; }
};

struct BuffPopup : StatesUI {
  Ref<Object> buffContainer, emptyGO;
  static void Open();  // of mine
  void Refresh() override;
  FIELDS(BuffPopup, StatesUI, buffContainer, emptyGO)
  METHODS(BuffPopup, Open)

 private:
  Lease<HeldStateUI> Add(const std::string& key) override;
  Ref<Object> Container() const override { return buffContainer; }
};
