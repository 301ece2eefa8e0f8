// On the model of every item.
#pragma once
#include "engine/picture/draw.h"
#include "game/game.h"

struct InvenItem : Component {
  static constexpr std::string_view OBJECT_MATERIAL = "ObjectMaterialNoLightmap";  // what `SetMaterial` replaces
  List<Ref<Renderer>> renderList;                                                  // without any, all below
  void SetMaterial(const Ptr<Material>&), Recycle();
  FIELDS(InvenItem, Component, renderList)

  static Lease<InvenItem> Spawn(const std::string& itemKey, const Ref<Object>& parent = {});  // none: it has no model
};
