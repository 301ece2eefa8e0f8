/*
 * Turns a mesh's plain arrays into shapes that can be drawn, one for each part, and lists them for
 * a renderer. The shapes are built when first asked for and kept until Changed(), so whoever
 * alters points, normals, colours, uv or parts must call it before the next drawing. Materials are
 * matched to parts by their place in the list.
 */
#include <glm/geometric.hpp>

#include "engine/picture/models/model.h"
#include "engine/picture/models/shapes.h"

namespace M {

void Mesh::Normals() {
  // Each triangle adds to these sums, so they start at zero. A point that no triangle uses stays
  // at zero, and the length test below keeps it from being divided by zero.
  normals.assign(points.size(), Vec3(0));
  for (auto& part : parts)
    for (size_t i = 0; i + 2 < part.size(); i += 3) {
      const Vec3 a = points[part[i]], b = points[part[i + 1]], c = points[part[i + 2]];
      for (size_t k : {i, i + 1, i + 2}) normals[part[k]] += glm::cross(b - a, c - a);  // large triangles count more
    }
  for (Vec3& normal : normals)
    if (glm::length(normal) > 0) normal = glm::normalize(normal);
}
void Mesh::Changed() { shapes.clear(); }
Box Mesh::Bounds() const {
  if (points.empty()) return {};
  Box box{points[0], points[0]};
  for (Vec3 point : points) {
    box.min = glm::min(box.min, point);
    box.max = glm::max(box.max, point);
  }
  return box;
}

const List<Ptr<const Shape>>& Mesh::Shapes() const {
  if (!shapes.empty()) return shapes;
  List<Corner> corners;
  for (size_t i = 0; i < points.size(); ++i) {
    Corner& corner = corners.emplace_back(Corner{.pos = points[i]});
    if (i < normals.size()) {
      Direct(corner.normal, normals[i]);
      Direct(corner.hull, normals[i]);
    }
    if (i < colors.size()) Paint(corner.color, colors[i]);
    // Clamped first, as a float outside the range of uint8_t has no defined result; 0.5 becomes
    // 127, the fraction being cut off.
    if (i < uv.size())
      for (int k = 0; k < 2; ++k) corner.uv[k] = static_cast<uint8_t>(glm::clamp(uv[i][k], 0.f, 1.f) * 255);
  }
  for (auto& part : parts) {
    auto shape = Make<Shape>();
    // Every shape gets all corners, so the part's indices hold as they are.
    shape->corners = corners;
    shape->bounds = Bounds();
    shape->triangles.assign(part.begin(), part.end());
    shapes.push_back(shape);
  }
  return shapes;
}

List<Ptr<Material>>& Renderer::Own() {
  // The old flag comes back, so only the first call makes copies.
  if (std::exchange(ownsMaterials, true)) return shared;
  if (shared.empty()) shared.push_back(nullptr);  // the usual one
  for (Ptr<Material>& material : shared) material = material ? Make<Material>(*material) : Make<Material>();
  return shared;
}
Box Renderer::Bounds() const {
  return mesh ? Moved(mesh->Bounds(), object->Matrix()) : Box{object->Pos(), object->Pos()};
}
void Renderer::Show(List<Drawn>& drawn) {
  if (!mesh) return;
  const auto& shapes = mesh->Shapes();
  for (size_t i = 0; i < shapes.size(); ++i) {
    Drawn& part = drawn.emplace_back();
    part.shape = shapes[i];
    part.object = object.Get();
    part.matrix = object->Matrix();
    part.bounds = Moved(shapes[i]->bounds, part.matrix);
    // The last material serves the parts left over: 2 materials on 4 parts give 0, 1, 1, 1.
    if (!shared.empty()) part.material = shared[std::min(i, shared.size() - 1)].Get();
  }
}

}
