/*
 * Meshes and colliders of scenery areas are checked by counting points, reading indices and moving
 * visitors in and out. The band and the sphere are examined as bare geometry, while the viewer
 * test runs frames so that contacts can be noticed.
 */
#include "lib/presentation/scenery/shape_area.h"
#include "tests/lib/presentation/running.h"

using namespace M;

namespace {

using ShapesTest = Running;

}

TEST_F(ShapesTest, ABandClosesRoundItsArea) {
  Mesh mesh;
  // Four corners give two points each, 8 in all, and four sides of two triangles give 24 indices.
  // The last six join the pair 6, 7 to the pair 0, 1 and so close the ring.
  MPolygon::BuildMesh(mesh, 2, {{0, 0}, {0, 1}, {1, 1}, {1, 0}});
  EXPECT_EQ(mesh.points.size(), 8u);
  ASSERT_EQ(mesh.parts[0].size(), 24u);
  EXPECT_THAT(std::vector(mesh.parts[0].end() - 6, mesh.parts[0].end()), testing::ElementsAre(6, 7, 0, 7, 1, 0));
  auto viewer = Object::New("area")->Add<ShapeAreaViewer>();
  viewer->SetData(7.0f);
  EXPECT_EQ(viewer->GetMesh().points.size(), 32u);
  viewer->SetData(0.0f);
  EXPECT_EQ(viewer->GetMesh().points.size(), 30u);
}

TEST_F(ShapesTest, ItIsRedWhileSomebodyIsInside) {
  auto viewer = Object::New("area")->Add<ColliderViewer>();
  auto band = viewer->ViewerTrans()->Get<ShapeAreaViewer>();
  auto visitor = [] {
    auto made = Object::New("visitor");
    made->SetPos({50, 0, 0});
    made->Add<Collider>();
    made->Add<Body>()->byCode = true;
    return made;
  };
  auto first = visitor(), second = visitor();
  for (bool isRound : {true, false}) {
    if (isRound)
      viewer->SetData(3.0f);
    else
      viewer->SetData({{-3, -3}, {-3, 3}, {3, 3}, {3, -3}});
    viewer->Show();
    Frames(1.2f);
    EXPECT_FALSE(viewer->IsCollision());
    // Two visitors are needed to show that one leaving doesn't end the contact: the colour returns
    // only when the second has gone too.
    first->SetPos({1, 0, 0});
    second->SetPos({-1, 0, 0});
    Frames(0.06f);
    EXPECT_EQ(band->GetColor(), (Color{1, 0, 0, 1}));
    first->SetPos({50, 0, 0});
    Frames(0.06f);
    EXPECT_TRUE(viewer->IsCollision());
    second->SetPos({50, 0, 0});
    Frames(0.06f);
    EXPECT_EQ(band->GetColor(), Color());
  }
  viewer->Hide();
  first->SetPos({1, 0, 0});
  Frames(1.2f);
  EXPECT_FALSE(viewer->object->Active()) << "whoever comes meanwhile doesn't keep it";
}

TEST_F(ShapesTest, SpheresAreAsFineAsAsked) {
  EXPECT_FALSE(IcoSphere(10).mesh);
  EXPECT_EQ(IcoSphere(0).mesh->points.size(), 60u);
  IcoSphere sphere(2);
  const auto& points = sphere.mesh->points;
  // Triangles share no points. The 20 faces split in four at each level, so level 2 has 20 * 16 *
  // 3 = 960 points and level 0 has 60. This lets one corner be scaled while its neighbours stay.
  ASSERT_EQ(points.size(), 960u);
  for (Vec3 point : points) EXPECT_NEAR(glm::length(point), 1, 1e-5f);
  for (size_t i = 0; i < points.size(); i += 3)  // clockwise from outside
    EXPECT_GT(glm::dot(glm::cross(points[i + 1] - points[i], points[i + 2] - points[i]), points[i]), 0);
  sphere.SetRadiusScale(2, 3, 0);
  EXPECT_NEAR(glm::length(points[4]), 1, 1e-5f);
  sphere.SetRadiusScale(2, 1, 0);
  EXPECT_NEAR(glm::length(points[4]), 2, 1e-5f);
  EXPECT_NEAR(glm::length(points[5]), 1, 1e-5f);
}
