/*
 * Checks how XML templates become scene objects: fields filled from attributes and children,
 * rectangles placed, clicks bound, pieces inserted, text keys resolved and mistakes told. The
 * fixture's Make parses a string and instantiates it under a shared canvas; the tests then look up
 * the made objects by name and compare them. Deal and Effect are the classes that the templates
 * fill, and their Bind functions say under which names. Pieces are registered with AddPiece before
 * a template uses them. The last test takes a finished panel from the catalogue instead.
 */
#include "engine/ui/Template.h"
#include "engine/animation/Ease.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Files.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/Pointer.h"
#include "engine/ui/Text.h"
#include "support/Harness.h"

namespace engine {
namespace {

enum class Mood { Happy, Sad };

// Not a component but an element of Deal's list: one effect child in the XML fills one of these
// through its Bind. The names given there are those of the XML, so the field words is filled by
// elements called word, one string from each.
struct Effect {
    std::string icon;
    int amount = 0;
    std::vector<std::string> words;
    Ref<Text> label;
    void Bind(Binder& bind) {
        bind("icon", icon);
        bind("amount", amount);
        bind("word", words);
        // Optional, since an effect may go without a label, as the second one in the first test
        // does, and that must not count as a mistake.
        bind.Optional("label", label);
    }
};

class Deal : public Component {
public:
    Ref<Text> price;
    std::vector<Ref<Image>> stars;
    // No template here has an object of this name. TellsMistakes compares the number of problems
    // exactly, so a field that was not optional would add one to its Deal cases.
    Ref<SceneObject> absent;
    Mood mood = Mood::Happy;
    float duration = 0.3f;
    Color glow;
    Vector2 way{0, 0};
    std::vector<int> steps;
    Curve curve;
    Ease ease;
    std::vector<Effect> effects;
    // Written by the two bound methods and not bound itself, so it holds only the clicks that
    // reached this very object, in their order.
    std::vector<std::string> calls;

    void Bind(Binder& bind) override {
        bind("price", price);
        bind("stars", stars);
        bind.Optional("absent", absent);
        bind("mood", mood);
        bind("duration", duration);
        bind("glow", glow);
        bind("way", way);
        bind("steps", steps);
        bind("curve", curve);
        bind("ease", ease);
        bind("effect", effects);
        bind.Method("OnClickBtn1", [this] { calls.push_back("btn1"); });
        // The whole text between the brackets arrives as one string: Select(2, 3) is recorded as
        // "select 2, 3".
        bind.Method("Select", [this](const std::string& which) { calls.push_back("select " + which); });
    }
};
ZANTOR_CLASS(Deal, "Tests.Deal");

class TemplateTest : public EngineTest {
public:
    // The members below are initialised before this body runs, so the canvas object is there
    // already.
    TemplateTest() { canvas.Add<Canvas>(); }

    // The path serves for messages, where the file's bare name appears: a mistake in this template
    // is told as Test with its line.
    SceneObject& Make(const std::string& xml) {
        SceneObject* made =
            Template::Parse(xml, "Assets/Prefabs/Panels/Test.prefab")->Instantiate(scene, &canvas);
        EXPECT_TRUE(made);
        return *made;
    }
    // The piece becomes usable as an element called name because it is catalogued in PiecesFolder
    // under that name. Its text lives in a memory file, so nothing has to lie on disk.
    void AddPiece(const std::string& name, const std::string& xml) {
        const std::string file = JoinPath(Files::MemoryFolder, name + ".xml");
        Files::Write(file, xml);
        Catalogue::AddFile(Template::PiecesFolder + name + ".prefab", AssetKind::Template, file);
    }

    // Stands before canvas because members are initialised in the order of declaration, and canvas
    // is created from scene.
    Scene& scene = Scene::App();
    SceneObject& canvas = scene.CreateRect("CanvasRoot");
};

TEST_F(TemplateTest, FillsFieldsOfEveryType) {
    SceneObject& made = Make(R"(
        <Deal mood="Sad" duration="0.5" glow="gold 0.5" way="3 -4" steps="1, 2, 3"
              curve="0 0 0 3, 1 1" ease="OutBack 0">
            <effect icon="coin" amount="300" label="price"/>
            <effect icon="star" amount="-1"><word>one, two</word><word>three</word></effect>
            <Node name="card">
                <Text name="price" size="200 60" text="1200" fontSize="60"/>
                <Node name="stars"><Image repeat="4" name="star{i}" size="60 60"/></Node>
            </Node>
        </Deal>)");
    auto& deal = *made.Get<Deal>();
    EXPECT_EQ(deal.mood, Mood::Sad);
    EXPECT_EQ(deal.duration, 0.5f);
    // A colour's name may be followed by its alpha; without one the alpha is 1, as
    // PutsPiecesInPlace shows for plain gold.
    EXPECT_EQ(deal.glow, (Color{1, 200 / 255.0f, 53 / 255.0f, 0.5f}));
    EXPECT_EQ(deal.way, Vector2(3, -4));
    EXPECT_EQ(deal.steps, (std::vector{1, 2, 3}));

    // The first key has time 0, value 0 and the slopes 0 and 3, the second only time 1 and value
    // 1, with slope 0. Half way a cubic Hermite curve gives 0.5 * 1 + 0.125 * 3 = 0.875.
    EXPECT_FLOAT_EQ(deal.curve.At(0.5f), 0.875f);
    // The 0 is the overshoot, and without any OutBack is a plain cubic: 1 - 0.5 * 0.5 * 0.5 =
    // 0.875.
    EXPECT_FLOAT_EQ(deal.ease(0.5f), 0.875f);

    // References without an attribute are found by the field's name.
    ASSERT_TRUE(deal.price);
    EXPECT_EQ(deal.price->GetText(), "1200");
    EXPECT_EQ(deal.price->FontSize(), 60);
    ASSERT_EQ(deal.stars.size(), 4u);
    // The list keeps the order of the children, and {i} counts from 1, so index 3 holds star4.
    EXPECT_EQ(deal.stars[3]->Object().Name(), "star4");

    ASSERT_EQ(deal.effects.size(), 2u);
    EXPECT_EQ(deal.effects[0].amount, 300);
    // Here the attribute names the object to look for, and a lookup from within an effect reaches
    // the same Text as Deal's own field.
    EXPECT_EQ(deal.effects[0].label, deal.price);
    // A word element is taken whole, comma included, whereas the attribute steps="1, 2, 3" is
    // split at its commas.
    EXPECT_EQ(deal.effects[1].words, (std::vector<std::string>{"one, two", "three"}));
}

// The place is that on the screen for which the template is drawn; anchors say what it keeps to on others.
TEST_F(TemplateTest, PlacesRectangles) {
    // Templates measure from the top with y down, the expected rectangles from the parent's lower
    // left corner with y up: 1080 - 50 - 200 = 830. Of 400 more in width, a child without an
    // anchor moves by half, to 300, one kept right by all of it, to 500, and a wide one grows from
    // 300 to 700. The four numbers of fill are the margins left, top, right and bottom: 1920 - 10
    // - 30 = 1880.
    struct {
        const char* attributes;
        Rect before, wider;  // on 1920 x 1080, and with 400 more in width
    } cases[] = {
        {"at='100 50' size='300 200'", {100, 830, 300, 200}, {300, 830, 300, 200}},
        {"at='100 50' size='300 200' anchor='left'", {100, 830, 300, 200}, {100, 830, 300, 200}},
        {"at='100 50' size='300 200' anchor='top right'", {100, 830, 300, 200}, {500, 830, 300, 200}},
        {"at='100 50' size='300 200' anchor='wide'", {100, 830, 300, 200}, {100, 830, 700, 200}},
        {"center='960 540' size='100 100'", {910, 490, 100, 100}, {1110, 490, 100, 100}},
        {"size='100 100'", {910, 490, 100, 100}, {1110, 490, 100, 100}},
        {"fill='-24'", {-24, -24, 1968, 1128}, {-24, -24, 2368, 1128}},
        {"fill='10 20 30 40'", {10, 40, 1880, 1020}, {10, 40, 2280, 1020}},
        {"", {0, 0, 1920, 1080}, {0, 0, 2320, 1080}},
        {"at='100 50' size='300 200' pivot='0 1'", {100, 830, 300, 200}, {300, 830, 300, 200}},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.attributes);
        SceneObject& made = Make("<Node><Node " + std::string(test.attributes) + "/></Node>");
        // Off the canvas the outer node has just the size set below, so only the inner node's
        // anchors decide what changes.
        made.SetParent(nullptr);
        // Corner 0 is the lower left and corner 2 the upper right. Taking off the parent's corner
        // makes the result independent of where the parent itself lies.
        auto place = [&] {
            auto corners = made.Children()[0]->GetTransform().WorldCorners();
            const Vector3 origin = made.GetTransform().WorldCorners()[0];
            return Rect{corners[0].x - origin.x, corners[0].y - origin.y, corners[2].x - corners[0].x,
                        corners[2].y - corners[0].y};
        };
        made.GetTransform().SetSize({1920, 1080});
        EXPECT_EQ(place(), test.before);
        made.GetTransform().SetSize({2320, 1080});
        EXPECT_EQ(place(), test.wider);
    }
}

TEST_F(TemplateTest, BindsClicksToTheNearestMethod) {
    // Both Deals carry a price and a star because those fields are not optional. The comma within
    // Select's brackets does not end the binding, the one after them does, and "outer:" sends the
    // second call past the nearer Deal.
    SceneObject& made = Make(R"(
        <Deal name="outer">
            <Text name="price"/>
            <Node name="stars"><Image/></Node>
            <Node.Button name="a" click="OnClickBtn1"/>
            <Deal name="inner">
                <Text name="price"/>
                <Node name="stars"><Image/></Node>
                <Node.Button name="b" click="Select(2, 3), outer:OnClickBtn1"/>
            </Deal>
        </Deal>)");
    auto& outer = *made.Get<Deal>();
    auto& inner = *made.Find("inner")->Get<Deal>();
    auto& button = *made.FindBelow("b")->Get<Button>();
    int heard = 0;
    // Notes how many calls outer has at the moment the listener runs: 1 if the binding came first,
    // 0 if it had yet to come.
    button.AddListener([&] { heard = static_cast<int>(outer.calls.size()); });

    button.Click();
    EXPECT_EQ(inner.calls, std::vector<std::string>{"select 2, 3"});
    EXPECT_EQ(outer.calls, std::vector<std::string>{"btn1"});
    EXPECT_EQ(heard, 1) << "listeners come after the bindings";
    made.Find("a")->Get<Button>()->Click();
    EXPECT_EQ(outer.calls.size(), 2u);

    // The bindings of a copy call the copy.
    SceneObject& copy = scene.Clone(made, &canvas);
    copy.Find("a")->Get<Button>()->Click();
    // The original stays at 2, and the copy started with an empty list, so its 1 is the click made
    // on the copy.
    EXPECT_EQ(outer.calls.size(), 2u);
    EXPECT_EQ(copy.Get<Deal>()->calls.size(), 1u);
}

TEST_F(TemplateTest, PutsPiecesInPlace) {
    // The attributes of Piece are its parameters with their defaults. An empty caption makes the
    // if fail and leaves the Text out. Content marks where the children of the using element go.
    AddPiece("Plate", R"(
        <Piece color="cream" caption="">
            <Image color="{color}" size="300 100">
                <Text if="{caption}" name="caption" text="{caption} {0}"/>
                <Node name="inside"><Content/></Node>
            </Image>
        </Piece>)");
    // Has no Content of its own, yet the child given to it must arrive in the Plate inside: the
    // wrapped piece passes it on and adds no object between.
    AddPiece("GoldPlate", R"(<Piece><Plate color="gold" caption="gold"/></Piece>)");
    SceneObject& made = Make(R"(
        <Node>
            <Plate/>
            <GoldPlate.Button name="second" at="10 20" size="200 80"><Text name="own"/></GoldPlate.Button>
        </Node>)");

    // Without a name attribute the object is called after its element.
    SceneObject* plain = made.Find("Plate");
    ASSERT_TRUE(plain);
    EXPECT_EQ(plain->GetTransform().Size(), Vector2(300, 100));
    EXPECT_FALSE(plain->Find("caption"));

    SceneObject* second = made.Find("second");
    ASSERT_TRUE(second);
    // A size written where the piece is used wins over the 300 by 100 written within it.
    EXPECT_EQ(second->GetTransform().Size(), Vector2(200, 80));
    EXPECT_EQ(second->Get<Image>()->Color(), (Color{1, 200 / 255.0f, 53 / 255.0f, 1}));
    EXPECT_TRUE(second->Get<Button>());
    EXPECT_TRUE(second->Find("inside/own"));
    // Braces that are no parameter belong to the text.
    EXPECT_EQ(second->Find("caption")->Get<Text>()->GetText(), "gold {0}");
}

TEST_F(TemplateTest, ShowsTextsByKey) {
    // The handler receives the key without its @ and decides what is shown.
    Template::OnTextKey([](Text& text, const std::string& key) { text.SetText("text of " + key); });
    EXPECT_EQ(Make("<Text text='@UIBuyPlot.text01'/>").Get<Text>()->GetText(), "text of UIBuyPlot.text01");
    // The handler belongs to Template as a whole, not to one template. With none set, the bare key
    // is shown.
    Template::OnTextKey(nullptr);
    EXPECT_EQ(Make("<Text text='@UIBuyPlot.text01'/>").Get<Text>()->GetText(), "UIBuyPlot.text01");
}

// Each mistake is told with file, line, object and field, and costs no more than itself.
TEST_F(TemplateTest, TellsMistakes) {
    // Contains itself, so it has to be recognised as endless instead of being unfolded.
    AddPiece("Endless", "<Piece><Endless/></Piece>");
    struct {
        const char* xml;
        // Parts of the messages, in the order and number in which they are expected. A Deal case
        // about one mistake therefore supplies price and stars, while the bare Deal is told of
        // both.
        std::vector<std::string> told;
    } cases[] = {
        {"<Node>\n<Image name='a' colour='gold'/></Node>",
         {"Test:2: Node/a: there is no field 'colour' but"}},
        {"<Image color='golden'/>", {"Image: color: 'golden' is not a colour"}},
        {"<Image maskable='yes'/>", {"maskable: 'yes' is neither true nor false"}},
        {"<Text fontSize='big'/>", {"fontSize: 'big' is not a number"}},
        {"<Text align='Middle'/>", {"'Middle' is none of TopLeft, Top, "}},
        {"<Node><Imag/></Node>", {"Node/Imag: there is no component or piece 'Imag'"}},
        {"<Deal ease='Custom'><Text name='price'/><Node name='stars'><Image/></Node></Deal>",
         {"ease: 'Custom' is no ease"}},
        {"<Node at='1 2'/>", {"has a place but no size"}},
        {"<Node at='1 2 3' size='1 1'/>", {"at: '1 2 3' should be 2 numbers"}},
        {"<Node anchor='upper'/>", {"anchor: 'upper' is none of"}},
        {"<Node.Button click='Fly'/>", {"click: nobody has a method 'Fly'"}},
        {"<Node.Button click=':Fly'/>", {"click: ':Fly' names no single object"}},
        {"<Deal price='title'><Node name='title'/><Node name='stars'><Image/></Node></Deal>",
         {"Deal: price: there is no Text named 'title'"}},
        {"<Deal/>", {"price: there is no Text named 'price'", "stars: there is no Image named 'stars/*'"}},
        {"<Deal steps='1, two'><Text name='price'/><Node name='stars'><Image/></Node></Deal>",
         {"steps: 'two' is not a number"}},
        {"<Deal><effect icn='a'/><Text name='price'/><Node name='stars'><Image/></Node></Deal>",
         {"there is no field 'icn' but icon, "}},
        {"<Node><Endless/></Node>", {"Endless lies within itself"}},
        {"<Node><Image></Node>", {"Test:1: "}},
    };
    for (auto& test : cases) {
        SCOPED_TRACE(test.xml);
        // Even XML that is not well formed gives a template here, whose Check then tells the error
        // with its line.
        auto problems = Template::Parse(test.xml, "Assets/Test.prefab")->Check();
        // Stops at a wrong number, which also keeps the index below within told.
        ASSERT_EQ(problems.size(), test.told.size());
        for (std::size_t i = 0; i < problems.size(); ++i)
            EXPECT_NE(problems[i].find(test.told[i]), std::string::npos) << problems[i];
    }

    // Instantiating logs the mistake and goes on: the bad fontSize is dropped, the text beside it
    // still arrives.
    ExpectLog("[Template] Test:1: Node/a: fontSize");
    SceneObject& made = Make("<Node><Text name='a' fontSize='x' text='still here'/></Node>");
    EXPECT_EQ(made.Find("a")->Get<Text>()->GetText(), "still here");
}

// The panel that README.md explains, worked as a person would.
TEST_F(TemplateTest, TheExampleSells) {
    SceneObject* panel = Catalogue::Instantiate("Assets/Prefabs/Examples/BuyExample.prefab", &canvas);
    ASSERT_TRUE(panel);
    // Looks the sprite up anew at each call, since buying exchanges it.
    auto star = [&] { return panel->FindBelow("star1")->Get<Image>()->GetSprite()->Name(); };
    EXPECT_EQ(star(), "star_empty");
    EXPECT_TRUE(Pointer::Click(scene, "BuyExample/yes"));
    EXPECT_EQ(panel->FindBelow("cash")->Get<Text>()->GetText(), "11280");
    EXPECT_EQ(star(), "star_full");
    EXPECT_TRUE(Pointer::Click(scene, "BuyExample/no"));
    // The panel is only switched off, not destroyed, so the pointer can still be asked.
    EXPECT_FALSE(panel->IsActiveSelf());
}

}  // namespace
}  // namespace engine
