// A companion in a list, and a line that tells what it gives.
#pragma once
#include "engine/ui/draw.h"
#include "game/character/actors/character_ui.h"
#include "game/companions/companions.h"

struct AbilityLine;

template <class Kind> constexpr CharacterUI::TYPE figureOf = CharacterUI::PLAYER;  // how it stands in a screen
template <> inline constexpr CharacterUI::TYPE figureOf<Pets> = CharacterUI::PET;

struct MergeStars : Component {  // lit for each level that was merged; another one comes with the friend
  List<Ref<Image>> star;
  Color starOn, starOff;
  void Show(int level);
  FIELDS(MergeStars, Component, star, starOn, starOff)
};

struct AvatarAbilityCell : MUIItem {  // of pets, too
  enum TYPE { KEEP, LINK, EQUIP };    // for good, star by star; from a slot; while it is worn
  Ref<Image> icon;
  Ref<Text> tf_name, tf_value;
  Color enableColor, disableColor, equipColor;
  void SetData(TYPE, const KeyValueData& effect, bool isOn);
  void SetEnable(bool);
  FIELDS(AvatarAbilityCell, MUIItem, icon, tf_name, tf_value, enableColor, disableColor, equipColor)
};

// Puts the lines of everything that a companion gives in place of what lies in `container`.
template <class Kind>
void ShowAbilities(const typename Kind::Row&, const typename Kind::Data&, const Ref<Object>& container);
// The grade's word in its colour, as it reads on a dark plate or on a light panel.
void ShowGrade(const std::string& grade, const Ref<Text>&, bool isOnPlate);
// A button for each soul that the companion has, locked until it is opened.
using SoulButtons = Dict<std::string, Ref<Object>>;  // "3", "4", "5"
void ShowSouls(const Dict<std::string, std::string>& souls, const List<std::string>& opened, const SoulButtons& buttons,
               const SoulButtons& locks);
// What a list of effects gives together: a line for each stat.
void ShowSums(const List<std::string>& effects, const std::string& source, const Ref<Object>& container);
AbilityLine LinkAbility(const AvatarAssetData&, int level);                                // what it lends in a slot
KeyValueData EffectAt(const KeyValueData& ability, const List<float>& values, int level);  // beyond the list: its last

template <class Kind> class CompanionCell : public MUIItem {
 public:
  enum MODE { COUNT, LINK, SUMMON, PERCENT };
  static constexpr const char* FRAME = "FRAME_AVA_";
  using Data = typename Kind::Data;
  using Handler = Callback<const std::string&>;
  Ref<Image> boarder, image;
  Ref<Text> tf_star, tf_count, tf_ability;
  Ref<Object> starGO, countGO, abilityGO, selectGO, mergeGO, wornGO, legendGO, mythicGO;
  void SetData(MODE, const Ptr<Data>&), SetPercent(const std::string& key, float percent);
  void SetSelect(bool isSelect) { selectGO->SetActive(isSelect); }
  void SetOnClickEvent(Handler handler) { _onClickEvent = std::move(handler); }
  void OnClick();
  const Ptr<Data>& GetData() const { return _data; }
  FIELDS(CompanionCell, MUIItem, boarder, image, tf_star, tf_count, tf_ability, starGO, countGO, abilityGO, selectGO,
         mergeGO, wornGO, legendGO, mythicGO)
  METHODS(CompanionCell, OnClick)

 private:
  void Look(MODE, const std::string& key);
  MODE _mode = COUNT;
  Ptr<Data> _data;
  Handler _onClickEvent;
};
struct AvatarFrameMiniCell : CompanionCell<Avatars> {
  FIELDS(AvatarFrameMiniCell, CompanionCell)
};
struct PetFrameMiniCell : CompanionCell<Pets> {
  FIELDS(PetFrameMiniCell, CompanionCell)
};
template <class Kind> using FrameMiniCell =
    std::conditional_t<std::is_same_v<Kind, Avatars>, AvatarFrameMiniCell, PetFrameMiniCell>;
