/*
 * Flattens the tree of canvases into lists of nodes ready to paint and touch, and converts between
 * pixels and canvas units. ArrangeScreens rebuilds the shared list: it finds the outermost
 * canvases, and EnterRoot and Enter walk down from each, handing matrix, alpha, clip and touch
 * flags from parent to child. Screen canvases are then sorted by order, and those in the world
 * follow. Shown::Holds answers hits from the matrix and clip stored on the way.
 */
#include "engine/ui/shown.h"

#include <glm/gtc/matrix_transform.hpp>

#include "engine/app/app.h"
#include "engine/app/frame.h"
#include "engine/movement/physics.h"
#include "engine/picture/draw.h"
#include "engine/ui/layout.h"

namespace M {

namespace {

constexpr Area everywhere{Vec2(-1e6f), Vec2(2e6f)};
constexpr float overhang = 40;  // how far badges and shadows may stick out of what carries them

std::vector<ShownCanvas> canvases;

Area Common(const Area& one, const Area& other) {
  // An Area is a corner and a size. Areas that don't meet give size 0, never a negative one.
  const Vec2 low = glm::max(one.min, other.min), high = glm::min(one.Max(), other.Max());
  return {low, glm::max(high - low, Vec2(0))};
}

Area Bounds(const Shown& node) {  // upright, also of what is turned
  Vec2 low(1e9f), high(-1e9f);
  for (int corner = 0; corner < 4; ++corner) {
    // The two bits of corner choose the sides: 2 is (0, 1), less the pivot, which is the node's
    // origin.
    const Vec2 share = Vec2(corner & 1, corner >> 1) - node.pivot;
    const Vec2 point(node.matrix * Vec4(share * node.size, 0, 1));
    low = glm::min(low, point);
    high = glm::max(high, point);
  }
  return {low, high - low};
}

bool Apart(const Area& one, const Area& other) {
  // Positive only where there is a gap on that axis: one ending at 100 and another starting at 130
  // give 30, which is still within the overhang.
  const Vec2 gap = glm::max(one.min - other.Max(), other.min - one.Max());
  return gap.x > overhang || gap.y > overhang;
}

struct Above {  // what a node takes over from its parent
  const Shown& node;
  size_t canvas;
  bool clipped = false, flows = false;
};

struct Own {  // what a node says of itself
  Rect* rect = nullptr;
  const Group* group = nullptr;
  const Canvas* canvas = nullptr;
};
// The first component of a kind counts. A disabled Group is passed over, while Rect and Canvas are
// taken either way.
Own OwnOf(Object& object) {
  Own own;
  for (Component* component : object.Components()) {
    if (!own.rect) own.rect = component->As<Rect>();
    if (!own.group && component->Enabled()) own.group = component->As<Group>();
    if (!own.canvas) own.canvas = component->As<Canvas>();
  }
  return own;
}

void PlaceIn(const Shown& above, Object& object, Shown& node) {
  // The matrix comes in as the parent's. Move, turn, scale must stay in this order, or the offset
  // would be turned and scaled as well.
  const Vec2 place = Layout::Place(*node.rect, above.size, above.pivot);
  node.matrix = glm::translate(node.matrix, Vec3(place, node.rect->z));
  if (object.LocalTurn() != Quat(1, 0, 0, 0)) node.matrix *= glm::mat4_cast(object.LocalTurn());
  if (object.Scale() != Vec3(1)) node.matrix = glm::scale(node.matrix, object.Scale());
}

void Enter(Object& object, const Above& above) {
  const auto [rect, group, canvas] = OwnOf(object);
  // Starting from a copy of the parent makes everything inherited; groups then narrow it, so alpha
  // .5 below .5 gives .25.
  Shown node = above.node;
  node.object = &object;
  node.rect = rect;
  if (group) {
    node.alpha *= group->alpha;
    node.takes &= group->takes;
    node.blocks &= group->blocks;
  }
  if (!rect) {
    node.matrix = glm::translate(node.matrix, object.LocalPos()) * glm::mat4_cast(object.LocalTurn());
    node.matrix = glm::scale(node.matrix, object.Scale());
    // A figure ends the walk: its children aren't entered.
    canvases[above.canvas].nodes.push_back(std::move(node));
    return;
  }
  const bool flows = Layout::Settle(*rect, above.node.size, above.flows);
  node.size = Layout::Size(*rect, above.node.size);
  node.pivot = rect->at.pivot;
  // Only a root has no object above it, and EnterRoot starts from a canvas, so canvas isn't null
  // here. A root in the world keeps the unit matrix because FromWorldCanvas adds its place later.
  const bool isMeasuredFromItself = !above.node.object && canvas->world;
  if (!isMeasuredFromItself) PlaceIn(above.node, object, node);

  const bool fixed = node.size.x > 0 && node.size.y > 0;
  if (above.clipped || rect->clips) {
    const Area bounds = Bounds(node);
    // Drops the whole branch, children included. A node without an area is kept, since its bounds
    // say nothing of where its children lie.
    if (above.clipped && fixed && Apart(bounds, node.clip)) return;
    if (rect->clips) node.clip = Common(node.clip, bounds);
  }
  size_t into = above.canvas;
  // A canvas below another gets its own list only if it has an order and isn't inside one in the
  // world; otherwise its nodes stay among the parent's.
  if (canvas && canvas->order && above.node.object && !canvases[into].canvas->world) {
    into = canvases.size();
    canvases.push_back({const_cast<Canvas*>(canvas), *canvas->order, {}});
  }
  // Stored as a copy: the children refer to the local node, because their own push_back may move
  // the vectors. For the same reason the canvas is passed on as an index.
  canvases[into].nodes.push_back(node);
  const Above here{node, into, above.clipped || rect->clips, flows};
  for (auto& child : object.Children())
    if (child->Active()) Enter(*child, here);
}

void EnterRoot(Canvas& canvas) {
  auto rect = canvas.object->Get<Rect>();
  if (!rect) return;
  Shown outside;
  outside.clip = everywhere;
  outside.size = Layout::Outer(*rect);
  // The middle as pivot puts the origin of canvas units at the screen's centre, as ToWorld and
  // ToPixel expect. The missing object marks what follows as a root.
  outside.pivot = Vec2(.5f);
  canvases.push_back({&canvas, canvas.order.value_or(0), {}});
  Enter(*canvas.object, {outside, canvases.size() - 1});
}

// Sibling indices from the root down, so that comparing paths gives the order of the tree: {2}
// comes before {2, 0}, and that before {2, 1}.
std::vector<int> PlaceInTree(const Object& object) {
  std::vector<int> path{object.Index()};
  for (Ref<Object> here = object.Parent(); here; here = here->Parent()) path.push_back(here->Index());
  std::reverse(path.begin(), path.end());
  return path;
}

void FitCameras() {  // who draws screens sees the whole canvas, whatever the screen's size
  for (auto& camera : Object::All<Camera>())
    if (camera->size > 0 && !camera->only && !camera->target && camera->layers == 1u << LayerNamed("UI"))
      camera->size = Ui::Size().y / 2;
}

}

void ArrangeScreens() {
  Layout::Begin();
  canvases.clear();
  std::vector<std::pair<std::vector<int>, Ref<Canvas>>> roots;
  List<Ref<Canvas>> inWorld;
  for (auto& canvas : Object::All<Canvas>()) {
    const Ref<Object> parent = canvas->object->Parent();
    // Enter reaches this one from the canvas above; as a root it would be listed twice.
    if (parent && parent->Above<Canvas>()) continue;
    if (canvas->world)
      inWorld.push_back(canvas);
    else
      roots.emplace_back(PlaceInTree(*canvas->object), canvas);
  }
  std::sort(roots.begin(), roots.end(), [](auto& one, auto& other) { return one.first < other.first; });
  for (auto& [place, canvas] : roots) EnterRoot(*canvas);
  const auto below = [](const ShownCanvas& one, const ShownCanvas& other) { return one.order < other.order; };
  // An insertion sort: each canvas is rotated to behind the last one whose order isn't higher.
  // Those in the world are entered afterwards, so that they stay at the end.
  for (auto one = canvases.begin(); one != canvases.end(); ++one)  // equal ones keep their places
    std::rotate(std::upper_bound(canvases.begin(), one, *one, below), one, one + 1);
  for (auto& canvas : inWorld) EnterRoot(*canvas);
  FitCameras();
}

const std::vector<ShownCanvas>& ShownCanvases() { return canvases; }

glm::mat4 FromWorldCanvas(const Canvas& canvas, const Camera& camera) {
  const Object& object = *canvas.object;
  const Quat turn = canvas.faces ? camera.object->Turn() : object.Turn();
  return glm::scale(glm::translate(glm::mat4(1), object.Pos()) * glm::mat4_cast(turn), object.WorldScale());
}

bool Shown::Holds(Vec2 point) const {
  if (!clip.Holds(point) || !rect) return false;
  const glm::mat4& m = matrix;  // a rectangle stays flat: two by two is enough
  const float area = m[0][0] * m[1][1] - m[1][0] * m[0][1];
  // Scaled to nothing, it can't be hit, and the division below needs an area. The next lines apply
  // the inverse matrix: at scale 2, a point 30 off lies at 15.
  if (area == 0) return false;
  const Vec2 off = point - Vec2(m[3]);
  const Vec2 local{(off.x * m[1][1] - off.y * m[1][0]) / area, (off.y * m[0][0] - off.x * m[0][1]) / area};
  return Area{-pivot * size, size}.Holds(local);
}

Vec2 Ui::design{750, 1334};
float Ui::Factor() {
  const Vec2 share = Device::Screen() / design;
  // The smaller share lets the whole design fit: 1500 × 2000 pixels give min(2, 1.499), so Size is
  // about 1000 × 1334. The lower bound keeps a screen of size 0 from causing a division by 0.
  return std::max(std::min(share.x, share.y), 1e-3f);
}
Vec2 Ui::Size() { return Device::Screen() / Factor(); }
Vec3 Ui::ToWorld(Vec2 pixel, float depth) { return {(pixel - Device::Screen() / 2.f) / Factor(), depth}; }
Vec2 Ui::ToPixel(Vec3 world) { return Vec2(world) * Factor() + Device::Screen() / 2.f; }
Vec2 Ui::ToLocal(const Rect& rect, Vec2 pixel) { return rect.object->ToLocal(ToWorld(pixel)); }

}
