/*
 * Blends two pictures pixel by pixel, writes a colour as text and builds the triangle for
 * full-screen drawing.
 */
#include "lib/core/util/picture.h"

namespace M {

Ptr<Picture> MUtilImage::AlphaBlend(const Picture& bottom, const Picture& top) {
  if (bottom.width != top.width || bottom.height != top.height)
    throw Error("AlphaBlend only works with two equal sized images");
  const List<Vec4> below = bottom.Read();
  List<Vec4> blended = top.Read();
  for (size_t i = 0; i < blended.size(); ++i) {
    const Vec4 over = blended[i], under = below[i];
    const float seen = under.a * (1 - over.a), alpha = over.a + seen;
    // Colours are weighted by alpha and divided by the sum. Half over half gives seen 0.25 and
    // alpha 0.75. The test for zero also avoids 0/0 where both are clear.
    blended[i] = over.a == 0 ? under : Vec4((Vec3(over) * over.a + Vec3(under) * seen) / alpha, alpha);
  }
  auto picture = Picture::New(top.width, top.height);
  picture->Write(blended);
  return picture;
}

std::string MHsvColor::ToString() const {
  return "{" + NumberText(H) + "," + NumberText(S) + "," + NumberText(V) + "}";
}

Ptr<Mesh> GenerateFullScreenQuad() {
  auto mesh = Make<Mesh>();
  // The long side passes through (1, 1), where uv is also (1, 1).
  mesh->points = {{-1, -1, 0}, {3, -1, 0}, {-1, 3, 0}};
  mesh->uv = {{0, 0}, {2, 0}, {0, 2}};
  mesh->parts = {{0, 1, 2}};
  return mesh;
}

}
