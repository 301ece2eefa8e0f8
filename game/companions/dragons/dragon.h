// A dragon hovers: on the island, beside its owner, or in a preview.
#pragma once
#include "game/data/records/companion_data.h"
#include "lib/core/object_pool.h"
#include "lib/presentation/animation_base.h"

// A pooled actor whose type settles how it shows its record and whether it flies. SetData gives it
// a user and a record, later changes come in through OnChange, and SetSkill draws it away from its
// owner.
struct Mino;

class Dragon : public AnimationBase, public IObjectPoolItem {
 public:
  static constexpr const char *MODEL_NAME = "VANTOR", *DEFAULT_MODEL = "DR_1", *BODY_PATH = "Prefab/Dragon/";
  enum TYPE { STRUCTURE, AVATAR, PRESENTATION } type = STRUCTURE;
  Ref<Object> hoverTrans;  // carries the body
  float hoverStart = 0, hoverEnd = 0.5f, hoverPosDuration = 1.5f;
  void SetData(const std::string& userID, const Ptr<DragonData>&), Refresh();
  void SetSkill(const Lease<Object>&);  // flies there until it has gone
  void Eat() { PlayAnimation("EAT"); }
  void ActionEnd() {
    PlayAnimation("ACTION_END");
    PlayAnimation("IDLE");
  }
  void Activated() override, Deactivated() override, FixedStep() override;
  void OnRecycle() override;
  NAMES(TYPE, STRUCTURE, AVATAR, PRESENTATION)
  FIELDS(Dragon, AnimationBase, type, hoverTrans, hoverStart, hoverEnd, hoverPosDuration)

 protected:
  const AnimationTable& Animations() const override;

 private:
  void RefreshAvatar(), RefreshPresentation();
  void OnChange(RefreshableData<>&, const Events&) { Refresh(); }
  void ShowBody(const std::string& model, int layer), ReleaseBody(), Face(Vec3 from, Vec3 to);
  Ptr<Tween> hovering;
  // _model is the name last asked for in ShowBody. RefreshAvatar compares it with the record's id
  // to keep a body that still fits.
  std::string _userID, _model;
  Ptr<DragonData> _data;
  // The body is this dragon's to recycle; the target is merely followed.
  Lease<Object> _body, _target;
  Lease<Mino> _owner;
  // Carried from one FixedStep to the next, and zeroed by SetSkill so that a new flight starts
  // from rest.
  Vec3 _velocity{0};
};
