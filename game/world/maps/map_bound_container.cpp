/*
 * Shows map outlines as upright bands. The first Show builds a viewer for each fitting outline in
 * the shared config; later calls just switch the viewers on and off.
 */
#include "game/world/maps/map_bound_container.h"

#include "game/data/sheets/asset_texts.h"

namespace {

constexpr Vec3 below{0, -300, 0};  // a band is as high as a tower
constinit Ref<MapBoundContainer> shown;

}

void MapBoundContainer::Show() {
  if (!shown) {
    shown = Object::New("MapBoundContainer")->Add<MapBoundContainer>();
    List<MapData> outlines;
    // Without the row the container is still made, only empty, and later calls don't read the
    // config again.
    if (const auto row = ShareConfigAssetData::GetData("MAP_DATA")) FromText(outlines, row->value);
    shown->SetData(outlines);
  }
  for (auto& viewer : shown->viewers) viewer->Show();
}
void MapBoundContainer::Hide() {
  if (shown)
    for (auto& viewer : shown->viewers) viewer->Hide();
}

void MapBoundContainer::SetData(const List<MapData>& outlines) {
  for (auto& outline : outlines) {
    if (outline.type != "P") continue;
    auto viewer = Object::New("MapBoundViewer", object)->Add<ColliderViewer>();
    viewer->SetData(GetVector2FromPoints(outline.points));
    viewer->ViewerTrans()->SetLocalPos(below);
    viewers.push_back(viewer);
  }
}

List<Vec2> MapBoundContainer::GetVector2FromPoints(const List<float>& points) {
  List<Vec2> corners;
  // Numbers are taken in pairs, and an odd one at the end is dropped: five give two corners.
  for (size_t i = 0; i + 1 < points.size(); i += 2) corners.push_back({points[i], points[i + 1]});
  return corners;
}
