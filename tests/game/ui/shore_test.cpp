#include "game/ui/widgets/shore.h"

#include "tests/game/ui/screens.h"

namespace {

struct Coast : ScreensOfGame {};

TEST_F(Coast, TakesTheRoomThatAPageLeaves) {
  const auto screen = MUIManager::AddUI("Prefab/Common/Screen");
  const auto shore = screen->object->Get<Shore>();
  const auto page = Object::New("page", screen->object);
  const auto rect = page->Add<Rect>();
  rect->at = {{0, 1}, {1, 1}, {0.5f, 1}};
  page->Add<Image>()->sprite = "inset";
  const auto words = Object::New("words", page)->Add<Rect>();
  words->at = {{0, 1}, {1, 1}, {0.5f, 1}};
  const auto text = words->object->Add<Text>();
  const float floor = -Ui::Size().y / 2;

  struct {
    float height;
    bool isLand, isSun;
  } rows[] = {{400, true, true}, {1000, true, false}, {1250, true, false}, {1330, false, false}, {400, true, true}};
  for (auto& [height, isLand, isSun] : rows) {
    SCOPED_TRACE(height);
    rect->size.y = height;
    Pass(0.5f);
    EXPECT_EQ(shore->land->Active(), isLand);
    EXPECT_EQ(shore->sun->alpha > 0, isSun);
    const float top = shore->coast->pos.y + shore->coast->size.y;
    if (isLand) EXPECT_LT(floor + top, Ui::Size().y / 2 - height) << "a row lies on grass";
  }

  rect->size.y = 400;
  page->Get<Image>()->Enable(false);
  words->size.y = 1200;  // its line takes little of that
  text->text = "Nobody here yet.";
  text->align = Align::ct;
  Pass(0.2f);
  EXPECT_FLOAT_EQ(shore->coast->pos.y, 0);
  text->align = Align::cb;
  Pass(0.2f);
  EXPECT_LT(shore->coast->pos.y, 0);
}

}
