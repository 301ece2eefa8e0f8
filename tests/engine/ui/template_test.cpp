/*
 * Takes the template language from text to living nodes. The Lines tests parse text alone; the
 * Templates tests write files into a folder of their own, lay it over the resources and open
 * copies, then check values, the binding of nodes to members, method calls, shared files, faults
 * and clips. The small classes list their fields and methods by macro so that templates reach them
 * by name, and several methods leave a trace in told, which is emptied before each Templates test.
 */
#include "engine/ui/markup/template.h"

#include <gmock/gmock.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>

#include "engine/app/frame.h"
#include "engine/app/resources.h"
#include "engine/ui/draw.h"
#include "engine/ui/input.h"

using namespace M;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

std::string told;  // what templates called

ENUM(Mood, CALM, GLAD)
struct Way {
  Mood mood = Mood::CALM;
  float seconds = 0;
  Vec2 from{0};
  // What is listed here can be set by name, from a template as well as from JSON.
  FIELDS(Way, mood, seconds, from)
};
struct Ways : Counted {
  Dict<std::string, Way> ways;
  FIELDS(Ways, ways)
};
struct Page : Component {
  Way opening;
  FIELDS(Page, Component, opening)
};
// Derives from Page, so a template that builds on a frame made for Page can name Shop and keep the
// frame's values.
struct Shop : Page {
  Ref<Text> title;
  Ref<Object> lid;
  // The key stands in brackets in the node's name, as in coins[GOLD]; for the list below it is the
  // index.
  Dict<std::string, Ref<Image>> coins;
  List<Ref<Rect>> star;
  Ref<Object> pattern;
  std::optional<int> limit;
  List<std::string> names;
  void OnBuy() { told += "buy;"; }
  // An argument left out comes as 0: OnShow(GLAD) leaves GLAD0.
  void OnShow(Mood mood, int count) { told += std::string(NameOf(mood)) + std::to_string(count) + ";"; }
  void OnSlide(float value) { told += std::to_string(static_cast<int>(value * 10)) + ";"; }
  static void Open(const std::string& what) { told += "open " + what + ";"; }
  FIELDS(Shop, Page, title, lid, coins, star, pattern, limit, names)
  METHODS(Shop, OnBuy, OnShow, OnSlide, Open)
};
struct Coin : Component {
  Ref<Text> title;
  Ref<Image> picture;
  FIELDS(Coin, Component, title, picture)
};
struct Poem : Component, LineUser {
  std::string verses;
  // Being a LineUser, it is handed the lines below its node, and no child nodes are made of them.
  void Read(const List<Line>& lines) override {
    for (auto& line : lines) verses += std::string(line.name) + "=" + std::string(line.words[0].value) + " ";
  }
  FIELDS(Poem, Component, verses)
};

struct Templates : testing::Test {
  static void SetUpTestSuite() {
    Register<Page, Shop, Coin, Poem>();
    // The process number keeps test runs side by side out of each other's files.
    folder = std::filesystem::temp_directory_path() / ("templates" + std::to_string(getpid()));
  }
  static void TearDownTestSuite() { std::filesystem::remove_all(folder); }
  void SetUp() override {
    std::filesystem::remove_all(folder);
    told.clear();
  }
  void TearDown() override {
    // The roots are copied first, since destroying one changes the list being walked.
    for (auto root : List<Ref<Object>>(Object::Roots())) root->DestroyNow();
    Resources::Unload("");
    FreeDestroyed();
  }
  static void Write(const std::string& path, const std::string& text) {
    std::filesystem::create_directories((folder / path).parent_path());
    std::ofstream(folder / path) << text;
    Resources::Overlay(folder);
  }
  static Ref<Object> Open(const std::string& text) {
    // The path is the same each time: the root is named Open after it, and log lines name
    // T/Open.ui. Handing out a copy leaves the template itself untouched.
    Write("T/Open.ui", text);
    return Object::Copy(Resources::Template("T/Open"));
  }
  static std::filesystem::path folder;
};
std::filesystem::path Templates::folder;

// Gives the message of the parse error, or an empty text if there was none.
std::string Fault(const std::string& text) {
  try {
    ParseLines(text);
  } catch (const Error& error) { return error.what(); }
  return "";
}

}

TEST(Lines, AreParsedIntoWords) {
  auto lines = ParseLines(
      "// a remark\r\nShop @Prefab/Frame _path=A/B fill\n\n  tf_name[GOLD]: x=1,2 way=(a=\"b c\" d=e)\n"
      "    \"Say: \\\"it\\\"\" #KEY\n  0.3: call=Go(1, 2)\n");
  ASSERT_EQ(lines.size(), 1u);
  EXPECT_EQ(lines[0].words.size(), 4u);
  EXPECT_EQ(lines[0].words[0].kind, Word::Class);
  EXPECT_EQ(lines[0].words[1].kind, Word::Pattern);
  EXPECT_EQ(lines[0].words[2].value, "A/B");
  EXPECT_EQ(lines[0].words[3].kind, Word::Style);
  ASSERT_EQ(lines[0].below.size(), 2u);
  auto& second = lines[0].below[0];
  EXPECT_EQ(second.number, 4);
  // Brackets hold a value together across blanks and quotes.
  EXPECT_EQ(second.words[1].value, "(a=\"b c\" d=e)");
  // Quoted text still has its backslashes at this stage, and the colon in it makes no name.
  EXPECT_EQ(second.below[0].words[0].text, "Say: \\\"it\\\"");
  EXPECT_EQ(second.below[0].words[1].text, "KEY");
  EXPECT_EQ(lines[0].below[1].name, "0.3");
  EXPECT_EQ(lines[0].below[1].words[0].value, "Go(1, 2)");
}

TEST(Lines, TellWhatIsWrongWhere) {
  EXPECT_EQ(Fault("A\n   b"), "line 2: indent by two blanks a level, not by 3");
  EXPECT_EQ(Fault("A\n    b"), "line 2: this stands more than one level below the line above");
  EXPECT_EQ(Fault("A\n\tb"), "line 2: write blanks for the tab");
  EXPECT_EQ(Fault("A \"b"), "line 1: a \" is missing");
  EXPECT_EQ(Fault("A b=(c"), "line 1: a ) is missing");
  EXPECT_EQ(Fault("A b: c"), "line 1: a node's name stands first in its line: b:");
}

TEST_F(Templates, GiveMembersTheirValues) {
  // opening.from adds to the record set just before without clearing it. A bare color goes to a
  // class named before it that has one, here Image rather than Text; Text.color says outright whom
  // it means.
  auto shop = Open(
      "Page Shop opening=(mood=GLAD seconds=0.5) opening.from=1,2 limit=3 names=a,\"b, c\" at=top size=-32,$ui.popup.w "
      "inset=1,2,3,4\n"
      "  Text Image color=honey/50 Text.color=#102030 \"Hello\\n you\" px=$type.px.body at.pivot=0,0 turn=0,0,90 "
      "scale=2\n"
      "  Image color=$text.cream.main off\n");
  EXPECT_EQ(shop->name, "Open");
  EXPECT_EQ(shop->Components().size(), 2u) << "of a class and its base only the derived one stays";
  auto made = shop->Get<Shop>();
  EXPECT_EQ(made->opening.mood, Mood::GLAD);
  EXPECT_EQ(made->opening.seconds, 0.5f);
  EXPECT_EQ(made->opening.from, Vec2(1, 2));
  EXPECT_EQ(made->limit, 3);
  EXPECT_THAT(made->names, ElementsAre("a", "b, c"));
  auto rect = shop->Get<Rect>();
  EXPECT_EQ(rect->at.min, Vec2(0, 1));
  EXPECT_EQ(rect->size, Vec2(-32, 620));
  EXPECT_EQ(rect->inset.b, 4);
  auto first = shop->Children()[0];
  // The 50 behind the slash is a percentage of alpha; below, hex 30, the last pair of #102030, is
  // 48.
  EXPECT_EQ(first->Get<Image>()->color.a, 0.5f);
  EXPECT_EQ(first->Get<Text>()->color.b, 48 / 255.f);
  EXPECT_EQ(first->Get<Text>()->text, "Hello\n you");
  EXPECT_EQ(first->Get<Rect>()->at.pivot, Vec2(0));
  EXPECT_EQ(first->Scale(), Vec3(2));
  EXPECT_NEAR(Angles(first->LocalTurn()).z, 90, 1e-3);
  EXPECT_FALSE(shop->Children()[1]->Active());
}

TEST_F(Templates, BindNamesToTheNearestClassThatKnowsThem) {
  Write("T/Cell.ui", "Coin Image\n  title: Text\n");
  Write("T/Frame.ui", "Page size=10,20 opening=(seconds=1)\n  lid: fill\n    slot: at=c\n  title: Text \"frame\"\n");
  // The frame's title lies directly below the Page, so the Shop gets it, while a cell's title goes
  // to its Coin, the nearer class. star[1] is written first, yet the index decides its place.
  auto open = Open(
      "Shop @T/Frame pattern=@T/Cell size=30,40\n"
      "  coins[GOLD]: @T/Cell\n"
      "  coins[TIN]: @T/Cell without=picture\n"
      "  star[1]: at=c\n  star[0]: at=r\n");
  auto shop = open->Get<Shop>();
  EXPECT_EQ(shop->opening.seconds, 1) << "a frame's values reach the derived class";
  EXPECT_EQ(open->Get<Rect>()->size, Vec2(30, 40));
  EXPECT_EQ(shop->title->text, "frame") << "a cell keeps its own title";
  auto slot = shop->lid->Child("slot");
  EXPECT_EQ(shop->coins.At("GOLD")->object->Parent(), slot) << "lines below a frame go into its slot";
  auto coin = slot->Child("coins[GOLD]")->Get<Coin>();
  EXPECT_EQ(coin->title->object->Parent(), coin->object);
  EXPECT_EQ(coin->picture, coin->object->Get<Image>()) << "found beside it";
  EXPECT_FALSE(shop->coins.At("TIN")->picture) << "there shall be none";
  EXPECT_EQ(shop->star[0]->at.min, Vec2(1, .5f));
  EXPECT_EQ(shop->pattern, Resources::Template("t/cell")) << "letter case is ignored";
}

TEST_F(Templates, CallMethodsByName) {
  // The buttons have no such methods, so the search goes up to the Shop. Calls parted by
  // semicolons run in order, and one that isn't found is logged without stopping the next.
  auto open = Open(
      "Shop lid=glow\n"
      "  Button onClick=OnBuy;OnShow(GLAD);OnShow(CALM,7)\n"
      "  glow: off\n"
      "  Slider Button onChange=OnSlide onClick=glow.SetActive(true);Shop.Open(x);Missing;OnBuy\n");
  std::vector<std::string> log;
  // Set after opening, so the one entry caught must come from the calls.
  LogTo([&](Level, std::string_view line) { log.emplace_back(line); });
  open->Children()[0]->Get<Button>()->onClick();
  EXPECT_EQ(told, "buy;GLAD0;CALM7;");
  told.clear();
  open->Children()[2]->Get<Slider>()->onChange(0.5f);
  open->Children()[2]->Get<Button>()->onClick();
  LogTo({});
  EXPECT_EQ(told, "5;open x;buy;");
  EXPECT_TRUE(open->Child("glow")->Active()) << "a copy speaks to its own nodes";
  EXPECT_FALSE(Resources::Template("T/Open")->Child("glow")->Active());
  ASSERT_EQ(log.size(), 1u);
  EXPECT_THAT(log[0], HasSubstr("T/Open.ui:4] error : no class from here upwards has a method Missing"));
}

TEST_F(Templates, ServeManyNamesWithOneFile) {
  // A file named _ serves names in its folder that have no file of their own, with {} standing for
  // the name asked for.
  Write("Item/_.world", "Collider tag={} scale=2 pos=1,2,3\n  Canvas world=true\n    Text \"{}\"\n");
  Write("Item/Sword.world", "Collider tag=own\n");
  auto bow = Resources::Template("Item/Bow");
  EXPECT_EQ(bow->name, "Bow");
  EXPECT_EQ(bow->tag, "Bow");
  EXPECT_EQ(bow->LocalPos(), Vec3(1, 2, 3));
  EXPECT_FALSE(bow->Get<Rect>()) << "things of the world have rectangles only on a canvas";
  EXPECT_EQ(bow->Children()[0]->Children()[0]->Get<Rect>()->object->Get<Text>()->text, "Bow");
  EXPECT_EQ(Resources::Template("Item/Sword")->tag, "own");
  // Names with a file of their own are listed, but neither _ nor the Bow that it served.
  EXPECT_THAT(Resources::Names("Item"), ElementsAre("Sword"));
  LogTo([](Level, std::string_view) {});
  // Paths that climb with .., start with a slash or name an unknown folder give nothing.
  for (auto path : {"../Item/Bow", "/Item/Bow", "Item/../Item/Bow", "Nowhere/Bow"})
    EXPECT_FALSE(Resources::Template(path));
  LogTo({});
}

TEST_F(Templates, ReadRecordsAsFarAsTheyFit) {
  Write("Ways.json", R"({"ways": {"out": {"mood": "SILLY"}, "back": {"seconds": 2}}})");
  LogTo([](Level, std::string_view text) { told = text; });
  const auto read = Resources::Load<Ways>("Ways");
  LogTo({});
  ASSERT_TRUE(read);
  // The unknown mood is logged, and the other record is still read.
  EXPECT_EQ(read->ways.At("back").seconds, 2);
  EXPECT_THAT(told, HasSubstr("SILLY"));
}

TEST_F(Templates, LetClassesReadTheirOwnLines) {
  auto open = Open("Poem\n  0: rose=red\n  0.5: violet=blue\n");
  EXPECT_EQ(open->Get<Poem>()->verses, "0=red 0.5=blue ");
  EXPECT_TRUE(open->Children().empty());
}

TEST_F(Templates, NameEveryFaultWithItsLineAndAnotherWay) {
  Write("T/Bad.ui",
        "Shop titel=x lid=nothing opening=(mood=HAPPY) without=pattern\n"
        "  title: Image\n"
        "  Shopp color=hony size=1,2,3\n"
        "  bodi onClick=1\n"
        "  Text px=$type.px.bdy hits=yes Image.px=1\n"
        "  Button onClick=OnBye\n"
        "  star[0]: at=middle\n  star[0]: at=c\n"
        "  @T/Bad\n  @T/None\n");
  std::vector<std::string> faults;
  for (auto& fault : CheckTemplates())
    if (fault.starts_with("T/Bad.ui:")) faults.push_back(fault.substr(9));
  EXPECT_THAT(faults, testing::UnorderedElementsAre(
                          "1: no class named before it (Rect, Shop, the node) has a member titel; is it title?",
                          "1: there is no node nothing around", "1: \"HAPPY\" is no Mood; there are CALM, GLAD",
                          "1: Shop.title has no node; name one so, or write without=title",
                          "1: Shop.lid has no node; name one so, or write without=lid",
                          "2: Shop.title wants a component that this node lacks",
                          "3: there is no component class Shopp; does its room register it?",
                          "3: no class named before it (Rect, the node) has a member color",
                          "3: \"1,2,3\" should be 2 numbers, parted by commas",
                          "4: there is no style bodi in ui/styles.ui; is it body?",
                          "4: no class named before it (Rect, the node) has a member onClick",
                          "5: there is no token $type.px.bdy; is it body?", "5: \"yes\" should be true or false",
                          "5: this node has no Image", "6: no class from here upwards has a method OnBye",
                          "7: \"middle\" is no place", "8: Shop.star[0] has two nodes; give decoration no names",
                          "9: T/Bad puts in itself", "10: there is no template T/None"));
}

TEST_F(Templates, PlayClips) {
  auto open = Open(
      "Shop lid=head star[0]=head\n"
      "  head: pos=5,5 \n"
      "  anim: Clips plays=show\n"
      "    show:\n"
      "      0: head.pos=0,100 head.active=true call=OnShow(CALM,1)\n"
      "      0.2: call=OnShow(CALM,2)\n"
      "      0.4: head.pos=0,0 head.active=false ease=linear call=anim.Play(turn)\n"
      "    turn: loop=true\n"
      "      0: head.scale=1 call=OnBuy\n"
      "      0.2: head.scale=3\n");
  auto clips = open->Child("anim")->Get<Clips>();
  auto head = open->Child("head")->Get<Rect>();
  EXPECT_TRUE(clips->Playing());
  EXPECT_EQ(head->pos, Vec2(0, 100)) << "the first values show at once";
  // The first step shows time 0, so step n stands at (n - 1) * 0.1: after two steps a quarter of
  // the way from 100 to 0 is done, which is 75.
  StartClock(0.1f);
  auto step = [] {
    AdvanceClock();
    StepClips();
  };
  step();
  step();
  EXPECT_EQ(head->pos, Vec2(0, 75));
  EXPECT_EQ(told, "CALM1;");
  step();
  step();
  // At 0.3 the true from time 0 still holds; it changes only when 0.4 is reached, which also
  // starts turn.
  EXPECT_TRUE(head->object->Active());
  step();
  EXPECT_FALSE(head->object->Active());
  EXPECT_EQ(told, "CALM1;CALM2;");
  step();
  step();
  // turn is at 0.1, halfway from 1 to 3.
  EXPECT_EQ(head->object->Scale(), Vec3(2));
  step();
  step();
  EXPECT_EQ(told, "CALM1;CALM2;buy;buy;") << "a loop begins again";
  // A name that no clip has stops what was running.
  clips->Play("nothing");
  EXPECT_FALSE(clips->Playing());
  clips->Play("show");
  open->SetActive(false);
  EXPECT_FALSE(clips->Playing()) << "deactivation stops them";
}
