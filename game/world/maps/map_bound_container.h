// Draws the outlines that the shared configuration holds as MAP_DATA, for whoever looks for a wall.
#pragma once
#include "game/game.h"
#include "lib/presentation/scenery/shape_area.h"

struct MapData {
  std::string type;    // P: a polygon; others aren't drawn
  List<float> points;  // x and y in turns
  FIELDS(MapData, type, points)
};

class MapBoundContainer : public Component {
 public:
  static void Show(), Hide();
  static List<Vec2> GetVector2FromPoints(const List<float>&);
  void SetData(const List<MapData>&);
  FIELDS(MapBoundContainer, Component)
  METHODS(MapBoundContainer, Show, Hide)

 private:
  List<Ref<ColliderViewer>> viewers;
};
