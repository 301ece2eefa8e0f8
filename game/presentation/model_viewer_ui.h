// Shows a model inside a screen: a player, a monster, an item. A finger turns it.
#pragma once
#include "engine/ui/draw.h"
#include "engine/ui/input.h"
#include "game/character/actors/mino.h"
#include "game/data/records/character_data.h"
#include "lib/ui/mui_item.h"

struct DragonData;
struct ItemAssetData;

ENUM(VIEWER_TYPE, MINO, DR_AGON, PT_MODEL, ITEM, ARMOR)

struct ModelViewerUI : MUIItem, PointerUser {
  static constexpr const char *USER = "USER", *ARMOR = "ARMOR", *PT_MODEL_PATH = "Prefab/Presentation/PT_",
                              *ITEM_MODEL_PATH = "Prefab/Item/";
  Ref<Image> rawImage;  // shows what the camera sees
  Vec3 modelContainerRot{0}, cameraLocalPos{0, 0.4f, -2.5f}, cameraLocalRot{0}, maxSize{1};
  float FOV = 30, itemContainerRotateSpeed = 0;
  bool isDragable = true;
  float textureResolution = 1.4f;  // pixels in a unit of the layout
  Vec2 textureSize{200};           // units of the layout
  FIELDS(ModelViewerUI, MUIItem, PointerUser, rawImage, modelContainerRot, cameraLocalPos, cameraLocalRot, maxSize, FOV,
         itemContainerRotateSpeed, isDragable, textureResolution, textureSize)

  void SetData();  // an empty stage
  void SetData(const Ptr<MinoData>&), SetData(const Ptr<DragonData>&);
  void SetData(const std::string& presentationKey);  // "USER": my own character
  void SetData(const ItemAssetData&);                // an armour is worn by a dummy
  void Cheer();                                      // my character, glad
  void Gesture(int number) const;                    // 1: waves … as figure.states has them; 0: stands at rest
  void Move(const std::string& clip) const;          // once, on top of that
  void Clear(), SetOn(), SetOff();
  VIEWER_TYPE viewerType() const { return _viewerType; }
  Ref<Object> modelContainer() const { return _modelContainer; }
  Lease<Object> modelGO() const { return _model; }

  void Created() override, Destroyed() override;
  void Activated() override, Deactivated() override;  // films only while it is shown
  void EachFrame() override;
  void OnRecycle() override;
  bool Takes(Act) const override;
  void On(Act, const Pointer&) override;  // code may pass the drags of another area on

 private:
  void ShowMino(const Ptr<MinoData>&, VIEWER_TYPE), Put(VIEWER_TYPE, Lease<Object>), Turn(float degrees);
  void CreateRenderTexture();
  VIEWER_TYPE _viewerType = VIEWER_TYPE::MINO;
  Ref<Object> _modelContainer;
  Ref<Camera> _camera;
  Lease<Object> _model;
};

float SizeFitter(Object&, Vec3 size);  // the scale at which its collider fits into a box; 1 without one

struct ItemModelData : Counted {  // the point of each item's model that stands in the middle
  Dict<std::string, Vec3> center;
  FIELDS(ItemModelData, center)
};

struct EmotionContainer : Component {  // one mark over a head at a time
  Dict<std::string, Ref<Object>> emotionDic;
  FIELDS(EmotionContainer, Component, emotionDic)
  void Created() override;
  void SetEmotion(EMOTION_TYPE);
  EMOTION_TYPE currentEmotion = EMOTION_TYPE::NONE;

 private:
  Ref<Object> Mark(EMOTION_TYPE) const;
};

struct MotionButtonItemUI : MUIItem {  // a motion in a list of them
  Ref<Text> tf_title;
  std::string motionKey;
  Callback<const std::string&> OnClickMotion;
  FIELDS(MotionButtonItemUI, MUIItem, tf_title)
  METHODS(MotionButtonItemUI, OnClickItem)
  void SetData(const std::string& motionKey);
  void OnClickItem() { OnClickMotion(motionKey); }
};
