// Bands of light round areas, red while something stands inside; and other shapes built by code.
#pragma once
#include "engine/app/tween.h"
#include "engine/movement/physics.h"

namespace M {

struct MPolygon {
  static void BuildMesh(Mesh&, float height, const List<Vec2>& points);  // a wall along the points, seen from above
};

struct ShapeAreaViewer : Component {
  static constexpr float height = 500;
  static constexpr int minimunSlide = 15;  // sides of a small circle
  void Created() override;
  void SetData(float radius), SetData(const List<Vec2>& pointsArray);
  Color GetColor() const;
  void SetColor(Color);  // at once
  void SetColor(Color, float duration, Callback<> hideComplete = {});
  void Show(), Hide(Callback<> hideComplete = {});
  const Mesh& GetMesh() const { return *_mesh; }

 private:
  Ptr<Mesh> _mesh;
  Ptr<Material> _material;
  Ptr<Tween> _colorTween;
};

struct ColliderViewer : Component {
  Color normalColor, collisionColor{1, 0, 0, 1};
  FIELDS(ColliderViewer, Component, normalColor, collisionColor)
  void Created() override;
  void SetData(float radius), SetData(const List<Vec2>& pointsArray);
  void Clear(), Show(), Hide();
  Ref<Collider> GetCollider() const { return _collider; }
  Ref<Object> ViewerTrans() const { return _shapeAreaViewer->object; }
  bool IsCollision() const { return !collisionGOList.empty(); }

 private:
  void Entered(Ref<Collider>), Left(Ref<Collider>);
  void Hidden() { object->SetActive(false); }
  void Tint(Color), Watch(Collider::Form);
  bool isGoing = false;
  Ref<Collider> _collider;
  Ref<ShapeAreaViewer> _shapeAreaViewer;
  List<Ref<Object>> collisionGOList;  // who is inside
};

struct MeshViewer : Component {  // for developers: how heavy the shape beside it is
  int verticesCount = 0;
  void FirstFrame() override { _filter = object->Get<Renderer>(); }
  void EachFrame() override {
    verticesCount = _filter && _filter->mesh ? static_cast<int>(_filter->mesh->points.size()) : 0;
  }
  FIELDS(MeshViewer, Component, verticesCount)

 private:
  Ref<Renderer> _filter;
};

struct MScrollingTexture : Component {  // of the renderer beside it
  Vec2 uvAnimationRate{1, 0};           // a second
  int materialIndex = 0;
  std::string textureName = "_MainTex";
  FIELDS(MScrollingTexture, Component, uvAnimationRate, materialIndex, textureName)
  void LateFrame() override;

 private:
  Vec2 uvOffset{0};
};

class IcoSphere {
 public:
  explicit IcoSphere(int recursionLevel);
  Ptr<Mesh> mesh;  // none: too fine
  static Ptr<Mesh> Create(int recursionLevel);
  static Vec3 getSphereVertex(Vec3 p) { return glm::normalize(p); }
  static int getMaxIndexRecursionLevel(int level) { return 60 << 2 * level; }
  void SetRadiusScale(float scale, int recursionLevel, int index);

 private:
  int recursionLevel;
  List<Vec3> vertices;  // before any scale
};

}
