/*
 * Fetches an item's model from the pool, gives it back, and swaps the shared object material on
 * its renderers.
 */
#include "game/items/motion/inven_item.h"

#include "game/items/info/item_info_control.h"
#include "lib/core/object_pool.h"

void InvenItem::SetMaterial(const Ptr<Material>& material) {
  if (!material) return;
  const auto all = renderList.empty() ? object->Below<Renderer>(true) : renderList;
  // Slots are matched by the material's name, so others on the same model, such as effects, keep
  // theirs.
  for (auto& renderer : all)
    for (auto& used : renderer->shared)
      if (used && used->name == OBJECT_MATERIAL) used = material;
}

Lease<InvenItem> InvenItem::Spawn(const std::string& itemKey, const Ref<Object>& parent) {
  return MObjectPool::Spawn<InvenItem>(ItemInfoControl::ITEM_MODEL_PATH + itemKey, parent);
}
void InvenItem::Recycle() { MObjectPool::Recycle(Lease<Object>(object)); }
