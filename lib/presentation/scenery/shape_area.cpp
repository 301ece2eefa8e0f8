/*
 * Builds meshes by code and keeps track of who stands in an area. ColliderViewer gives the same
 * outline to a collider and to a ShapeAreaViewer on a child object; enter and leave events change
 * the list of those inside and with it the colour of the band. The band has one colour tween at a
 * time, and setting a colour at once ends it. The scrolling texture and the sphere stand by
 * themselves.
 */
#include "lib/presentation/scenery/shape_area.h"

#include <glm/gtc/constants.hpp>

#include "engine/app/app.h"

namespace M {

void MPolygon::BuildMesh(Mesh& mesh, float height, const List<Vec2>& points) {
  mesh.points.clear();
  mesh.uv.clear();
  mesh.parts = {{}};
  const uint32_t count = static_cast<uint32_t>(points.size()) * 2;
  for (Vec2 point : points) {
    mesh.points.push_back({point.x, height, point.y});
    mesh.uv.push_back({1, 1});
    mesh.points.push_back({point.x, 0, point.y});
    mesh.uv.push_back({0, 0});
  }
  // Points lie in pairs, the upper at an even index, the lower after it. The last side leads back
  // to the first pair: with 3 points count is 6, and top 4 gives the triangles 4, 5, 0 and 5, 1,
  // 0. Without points the part stays empty.
  for (uint32_t top = 0; top < count; top += 2) {
    const uint32_t next = (top + 2) % count;
    mesh.parts[0].insert(mesh.parts[0].end(), {top, top + 1, next, top + 1, next + 1, next});
  }
  mesh.Normals();
  mesh.Changed();
}

// ---------------------------------------------------------------- the band

namespace {
const uint32_t& TintId() {
  static const uint32_t id = Id("_TintColor");
  return id;
}
}

void ShapeAreaViewer::Created() {
  // A mesh and a material of its own, so that a tint reaches this band alone.
  _mesh = Make<Mesh>();
  _material = Make<Material>();
  _material->shader = "additive";
  auto renderer = object->Add<Renderer>();
  renderer->mesh = _mesh;
  renderer->shared = {_material};
}

void ShapeAreaViewer::SetData(float radius) {
  // A radius of 100 gives 15 + 20 = 35 sides. The first point isn't repeated at the end, since
  // BuildMesh closes the ring.
  const int sides = minimunSlide + static_cast<int>(radius / 5);
  List<Vec2> points;
  for (int i = 0; i < sides; ++i) {
    const float angle = glm::two_pi<float>() * static_cast<float>(i) / static_cast<float>(sides);
    points.push_back(Vec2(std::cos(angle), std::sin(angle)) * radius);
  }
  SetData(points);
}
void ShapeAreaViewer::SetData(const List<Vec2>& pointsArray) { MPolygon::BuildMesh(*_mesh, height, pointsArray); }

Color ShapeAreaViewer::GetColor() const {
  const auto* found = _material->Find(TintId());
  return found && !found->empty() ? Color{(*found)[0].x, (*found)[0].y, (*found)[0].z, (*found)[0].w} : Color();
}
void ShapeAreaViewer::SetColor(Color color) {
  if (auto tween = std::exchange(_colorTween, nullptr)) tween->Kill();
  const Vec4 tint(color.r, color.g, color.b, color.a);
  _material->Set(TintId(), {&tint, 1});
}
void ShapeAreaViewer::SetColor(Color color, float duration, Callback<> hideComplete) {
  if (_colorTween) _colorTween->Kill();
  // The start colour is read after the old tween has ended, so a change halfway goes on from the
  // colour reached.
  _colorTween = Play(object,
                     [this, from = GetColor(), color](float share) {
                       const Color now = Between(from, color, share);
                       const Vec4 tint(now.r, now.g, now.b, now.a);
                       _material->Set(TintId(), {&tint, 1});
                     },
                     {.seconds = duration, .done = std::move(hideComplete)});
}
void ShapeAreaViewer::Show() {
  SetColor({1, 1, 1, 0});
  SetColor({1, 1, 1, 1}, 1);
}
void ShapeAreaViewer::Hide(Callback<> hideComplete) {
  // Only alpha goes to 0, so a red band fades as red.
  Color gone = GetColor();
  gone.a = 0;
  SetColor(gone, 1, std::move(hideComplete));
}

// ---------------------------------------------------------------- who is inside

void ColliderViewer::Created() {
  object->Add<Body>()->byCode = true;
  _shapeAreaViewer = Object::New("Collider2DViewer", object)->Add<ShapeAreaViewer>();
  _collider = object->Add<Collider>();
  _collider->passes = true;
  _collider->onEnter.Add({this, &ColliderViewer::Entered});
  _collider->onLeave.Add({this, &ColliderViewer::Left});
  // Off until SetData has given it a form.
  _collider->Enable(false);
}
void ColliderViewer::SetData(float radius) {
  _shapeAreaViewer->SetData(radius);
  _collider->size = {2 * radius, 200, 2 * radius};
  Watch(Collider::Capsule);
}
void ColliderViewer::SetData(const List<Vec2>& pointsArray) {
  _shapeAreaViewer->SetData(pointsArray);
  _collider->outline = pointsArray;
  Watch(Collider::Shape);
}
void ColliderViewer::Watch(Collider::Form form) {
  // Whoever stood in the old shape is forgotten while the collider is off, so the list counts for
  // the new one alone.
  Clear();
  _collider->form = form;
  _collider->Enable(true);
}
void ColliderViewer::Clear() {
  _collider->Enable(false);
  collisionGOList.clear();
}
void ColliderViewer::Show() {
  isGoing = false;
  object->SetActive(true);
  _shapeAreaViewer->Show();
}
void ColliderViewer::Hide() {
  isGoing = true;
  _shapeAreaViewer->Hide({this, &ColliderViewer::Hidden});
}
void ColliderViewer::Tint(Color color) {
  if (!isGoing) _shapeAreaViewer->SetColor(color);  // it would end the fade, and the band stayed
}

void ColliderViewer::Entered(Ref<Collider> other) {
  collisionGOList.push_back(other->object);
  Tint(collisionColor);
}
void ColliderViewer::Left(Ref<Collider> other) {
  if (other) std::erase(collisionGOList, other->object);
  std::erase_if(collisionGOList, [](auto& one) { return !one; });  // it was destroyed inside
  // With two inside, the first to leave changes nothing.
  if (collisionGOList.empty()) Tint(normalColor);
}

// ---------------------------------------------------------------- others

void MScrollingTexture::LateFrame() {
  // Counted on while the renderer is off too, so the texture goes on as if it had been running.
  uvOffset += uvAnimationRate * Time::Frame();
  auto renderer = object->Get<Renderer>();
  if (!renderer || !renderer->Enabled()) return;
  const Vec4 offset(uvOffset, 0, 0);
  renderer->Own()[static_cast<size_t>(materialIndex)]->Set(Id(textureName), {&offset, 1});
}

IcoSphere::IcoSphere(int recursionLevel) : recursionLevel(recursionLevel) {
  // Level 9 has 60 · 4^9 = 15,728,640 points, and each further level four times as many. From 10
  // on there is no mesh, and SetRadiusScale refuses.
  if (recursionLevel < 10) {
    mesh = Create(recursionLevel);
    vertices = mesh->points;
  } else
    Log(Level::Warning, "[IcoSphereCreator] CreateMesh() too many recursionLevel : " + NumberText(recursionLevel));
}

Ptr<Mesh> IcoSphere::Create(int recursionLevel) {
  // a² + b² = 1, so the twelve corners lie on the unit sphere.
  constexpr float a = 0.5257311f, b = 0.8506508f;
  const Vec3 corners[] = {{-a, 0, b}, {a, 0, b},   {-a, 0, -b}, {a, 0, -b}, {0, b, a},  {0, b, -a},
                          {0, -b, a}, {0, -b, -a}, {b, a, 0},   {-b, a, 0}, {b, -a, 0}, {-b, -a, 0}};
  constexpr uint8_t faces[][3] = {{0, 4, 1}, {0, 9, 4},  {9, 5, 4},  {4, 5, 8},  {4, 8, 1},  {8, 10, 1}, {8, 3, 10},
                                  {5, 3, 8}, {5, 2, 3},  {2, 7, 3},  {7, 10, 3}, {7, 6, 10}, {7, 11, 6}, {11, 0, 6},
                                  {0, 1, 6}, {6, 1, 10}, {9, 0, 11}, {9, 11, 2}, {9, 2, 5},  {7, 2, 11}};
  List<Vec3> points;
  for (auto& face : faces)
    for (int i : {0, 2, 1}) points.push_back(corners[face[i]]);
  // Each pass makes four triangles of one: 20, 80, 320. At level 0 or below the twenty faces stay
  // as they are.
  while (recursionLevel-- > 0) {
    List<Vec3> finer;
    for (size_t i = 0; i < points.size(); i += 3) {
      const Vec3 p = points[i], q = points[i + 1], r = points[i + 2];
      // The sum points the same way as the middle, so normalising it puts the new point on the
      // sphere without halving.
      const Vec3 pq = getSphereVertex(p + q), qr = getSphereVertex(q + r), rp = getSphereVertex(r + p);
      // The old corners p, q and r land at 0, 4 and 8 of these twelve, where the step of 4 in
      // SetRadiusScale meets them.
      finer.insert(finer.end(), {p, pq, rp, pq, q, qr, rp, qr, r, pq, qr, rp});
    }
    points = std::move(finer);
  }
  auto mesh = Make<Mesh>();
  mesh->points = std::move(points);
  mesh->parts = {{}};
  // Triangles share no points, so the indices simply count up.
  for (uint32_t i = 0; i < mesh->points.size(); ++i) mesh->parts[0].push_back(i);
  mesh->Normals();
  mesh->Changed();
  return mesh;
}

void IcoSphere::SetRadiusScale(float scale, int level, int) {
  if (level < 0 || level > recursionLevel || !mesh)
    return Log(Level::Error,
               "out of range recursionLevel ( " + NumberText(recursionLevel) + " )   : " + NumberText(level));
  // Scales from the kept points, so calls don't add up: 2 and then 3 gives 3, not 6. The index
  // limit is 60 at level 0 and 240 at level 1.
  for (size_t i = 0; i < static_cast<size_t>(getMaxIndexRecursionLevel(level)); i += 4)
    mesh->points[i] = vertices[i] * scale;
  mesh->Normals();
  mesh->Changed();
}

}
