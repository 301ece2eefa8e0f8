// Cameras, lights, meshes, materials.
#pragma once
#include "engine/app/object.h"

namespace M {

struct Ray {
  Vec3 from, along;
};
struct Box {
  Vec3 min{0}, max{0};
};
struct Picture : Counted {  // a sprite's row or a file by path, or what a camera draws into
  static Ptr<Picture> New(int width, int height);
  int width = 0, height = 0;
  std::string sprite;       // drawn by that name; empty: made of pixels
  List<Vec4> Read() const;  // rows from below
  void Write(std::span<const Vec4>);
  mutable Ptr<Counted> pixels;  // picture.cpp
};
struct Camera : Component {  // looks along +z
  float fov = 60;            // degrees, upright
  float size = 0;            // not 0: no perspective, half the height seen
  float nearest = 0.3f, farthest = 1000;
  int order = 0;
  uint32_t layers = ~0u;
  Ref<Object> only;  // nothing but this tree
  enum Clear : uint8_t { Everything, Depth } clear = Everything;
  Color background;
  Ptr<Picture> target;                                        // none: the screen
  Vec3 ToPixel(Vec3 world) const, ToWorld(Vec3 pixel) const;  // pixel.z: distance along the view
  Ray RayAt(Vec2 pixel) const;
  NAMES(Clear, Everything, Depth)
  FIELDS(Camera, Component, fov, size, nearest, farthest, order, layers, only, clear, background)
};
struct Light : Component {  // a sun, aimed by its object
  Color color;
  float power = 1;
  uint32_t layers = ~0u;
  FIELDS(Light, Component, color, power, layers)
};
struct Shape;
struct Mesh : Counted {  // built by code; say Changed() after writing
  List<Vec3> points, normals;
  List<Vec2> uv;
  List<Color> colors;
  List<List<uint32_t>> parts;  // triangles, clockwise
  void Normals(), Changed();
  Box Bounds() const;
  const List<Ptr<const Shape>>& Shapes() const;  // one a part, as the chip takes them

 private:
  mutable List<Ptr<const Shape>> shapes;
};
uint32_t Id(std::string_view name);  // of a property, a parameter, a tag: worked out once
struct Material : Counted {          // resources/M/Materials/<name>.json
  std::string name, shader = "lit";
  Ptr<Picture> picture;
  float Get(uint32_t id) const;
  void Set(uint32_t id, float), Set(uint32_t id, std::span<const Vec4>), Switch(uint32_t id, bool);
  static void SetForAll(uint32_t id, std::span<const Vec4>);
  const std::vector<Vec4>* Find(uint32_t id) const;  // of this material, else set for all; none: never set
  bool IsOn(uint32_t id) const { return Get(id) != 0; }
  static Ptr<Material> Named(std::string_view name);
  FIELDS(Material, name, shader)

 private:
  std::map<uint32_t, std::vector<Vec4>> values;
};
struct Drawn;
struct Renderer : Component {
  Ptr<Mesh> mesh;
  List<Ptr<Material>> shared;  // one a part; writing here changes every user of the material
  List<Ptr<Material>>& Own();  // copies for this renderer alone, made at the first call
  virtual Box Bounds() const;
  virtual void Show(List<Drawn>&);  // once a frame; here the mesh
  FIELDS(Renderer, Component)

 private:
  bool ownsMaterials = false;
};

}
