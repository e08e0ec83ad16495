/*
 * Checks figures made of jointed parts: how they are read from JSON, posed by animations and
 * turned into triangles. The fixture reads one small figure, and its Advance lets time pass on the
 * tracks and then writes the result into the Skeleton, which the tests measure. The drawing counts
 * y downward, the figure upward from the point it stands on, so a point (x, y) of the fixture's
 * drawing lies at (x - 50, 100 - y). What the tracks tell on the way is collected in log.
 */
#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Json.h"
#include "engine/scene/Scene.h"
#include "support/Harness.h"

namespace engine {
namespace {

// A trunk of 20 x 100 that stands on (50, 100) of its drawing, an arm that points right from its upper end,
// and a hand at the arm's end.
const char* const Figure = R"({
    "stands": [50, 100],
    "parts": [
        {"name": "hand", "parent": "arm", "joint": [90, 10], "color": "#FF000080", "shows": "open",
         "pictures": [{"name": "open", "box": [90, 0, 20, 20]}, {"name": "fist", "box": [90, 5, 10, 10]}]},
        {"name": "trunk", "joint": [50, 100], "box": [40, 0, 20, 100]},
        {"name": "arm", "parent": "trunk", "joint": [50, 10], "box": [50, 5, 40, 10]}
    ],
    "skins": {"winter": {"hand": [{"name": "open", "file": "glove", "box": [90, -10, 40, 40]}]}},
    "animations": {
        "wave": {
            "seconds": 1,
            "parts": {"arm": {"turn": [[0, 0], [1, 90, "Linear"]]}, "hand": {"shows": [[0, "open"], [0.5, "fist"]]}},
            "events": [{"time": 0, "name": "begin"}, {"time": 0.5, "name": "half", "text": "cue", "number": 7},
                       {"time": 1, "name": "end"}]
        },
        "bow": {"parts": {"trunk": {"turn": [[0, 0], [2, 90, "Linear"]], "move": [[0, 10, 20]]}}},
        "sway": {"seconds": 4, "parts": {"trunk": {"turn": {"swing": 10, "every": 4, "late": 1}}}}
    }
})";

class SkeletonTest : public EngineTest {
protected:
    // files has to stand before data: Read adds to it while data is being made. In the same way
    // data comes before figure, which is built on it.
    std::vector<std::string> files;
    std::shared_ptr<SkeletonData> data = Read(Figure);
    Skeleton figure{data};
    SkeletonTracks tracks;
    std::string log;

    SkeletonTest() { tracks.SetData(data); }

    std::shared_ptr<SkeletonData> Read(std::string json) {
        return SkeletonData::Parse(std::move(json), [this](const std::string& file) {
            files.push_back(file);
            const std::vector<std::uint8_t> pixels(8 * 4 * 4, 255);
            return Sprite::FromTexture(Texture::FromPixels(8, 4, pixels), file);
        });
    }
    void Advance(double seconds) {
        tracks.Advance(static_cast<float>(seconds));
        tracks.Apply(figure);
    }
    // Rounded to tenths, so that results of sines and cosines can be compared exactly.
    Vector2 Hand() { return glm::round(figure.PlaceOf(data->FindPart("hand")) * 10.0f) / 10.0f; }
    // A turn counts against the clock here but with it in the JSON: the arm's 90 in "wave" is read
    // back as -90.
    float Turn(const char* part) { return std::round(figure.At(data->FindPart(part)).turn * 100) / 100; }
    void Listen(SkeletonNotices& notices) {
        // "+name" is a start, "name." a finished run, a bare word an event.
        notices.OnStart([this](TrackEntry& entry) { log += "+" + entry.Name() + " "; });
        notices.OnComplete([this](TrackEntry& entry) { log += entry.Name() + ". "; });
        notices.OnEvent([this](TrackEntry&, const SkeletonEvent& event) { log += event.name + " "; });
    }
};

TEST_F(SkeletonTest, IsReadFromJson) {
    // In the order of the JSON, with the skins last. Without a "file" the picture's own name is
    // asked for, and for a part without a list of pictures the part's.
    EXPECT_EQ(files, (std::vector<std::string>{"open", "fist", "trunk", "arm", "glove"}));
    // The trunk begins at -10 and the open hand ends at 60, which makes 70. The glove would reach
    // to 80, but its skin isn't worn.
    EXPECT_EQ(data->Box(), (Rect{-10, 0, 70, 100}));
    EXPECT_EQ(Hand(), Vector2(40, 90));
    const SkeletonAnimation* wave = data->FindAnimation("wave");
    ASSERT_TRUE(wave);
    EXPECT_EQ(wave->seconds, 1);
    EXPECT_EQ(wave->FindEvent("half")->text, "cue");
    EXPECT_EQ(wave->FindEvent("half")->number, 7);
    // Without "seconds" the last key tells the length.
    EXPECT_EQ(data->FindAnimation("bow")->seconds, 2);
    EXPECT_FALSE(data->FindAnimation("fly"));
    EXPECT_GT(Read(R"({"parts": [{"name": "nothing"}]})")->Box().width, 0);
}

TEST_F(SkeletonTest, MistakesAreToldWithTheirPlace) {
    struct Case {
        const char *json, *error;
    } const cases[] = {
        {R"({"parts": [{"name": "a"}, {"name": "a"}]})", "parts[1]: there is another part a"},
        {R"({"parts": [{"name": "a", "parent": "b"}]})", "parts[0].parent: there is no part b"},
        {R"({"parts": [{"name": "a", "parent": "b"}, {"name": "b", "parent": "a"}]})", "ring"},
        {R"({"parts": [{"name": "a", "boks": [1, 2, 3, 4]}]})", "parts[0].boks: nothing is known"},
        {R"({"parts": [{"name": "a", "box": [1, 2, 3]}]})", "parts[0].box: needs 4 numbers"},
        {R"({"parts": [{"name": "a", "shows": "x"}]})", "part a has no picture x"},
        {R"({"parts": [{"name": "a"}], "animations": {"run": {"parts": {"a": {"turn": [[0, 1], [1]]}}}}})",
         "animations.run.parts.a.turn[1]: a key here has a time and 1 value"},
        {R"({"parts": [{"name": "a"}], "animations": {"run": {"parts": {"a": {"turn": [[0, 1, "Slow"]]}}}}})",
         "there is no ease Slow"},
    };
    for (auto& test : cases) {
        try {
            Read(test.json);
            ADD_FAILURE() << "no error: " << test.error;
        } catch (const JsonError& error) {
            EXPECT_THAT(error.what(), testing::HasSubstr(test.error));
        }
    }
}

TEST_F(SkeletonTest, PartsFollowTheirParents) {
    // In "wave" the hand is 40 to the right of the shoulder at (0, 90) and ends 40 below it. In
    // "bow" the whole figure turns clockwise about (0, 0), which takes (40, 90) to (90, -40), and
    // the move of 10, 20 goes right and down as in the drawing: (100, -60). "sway" is a second
    // late, so it passes 0 at 1 s and reaches its 10 degrees a quarter of 4 s later.
    struct Case {
        const char* animation;
        double time;
        Vector2 hand;
    } const cases[] = {
        {"wave", 0, {40, 90}},  // an arm that turns clockwise points down in the end
        {"wave", 1, {0, 50}},
        {"wave", 9, {0, 50}},
        {"bow", 2, {100, -60}},
        {"sway", 1, {40, 90}},
        {"sway",
         2,
         {std::round((40 * std::cos(glm::radians(10.f)) + 90 * std::sin(glm::radians(10.f))) * 10) / 10,
          std::round((90 * std::cos(glm::radians(10.f)) - 40 * std::sin(glm::radians(10.f))) * 10) / 10}},
    };
    // The cases run on one figure without a reset: "bow" has to find the arm straight again after
    // "wave" has turned it.
    for (auto& test : cases) {
        tracks.Set(0, test.animation, false);
        Advance(test.time);
        EXPECT_EQ(Hand(), test.hand) << test.animation << " " << test.time;
    }
}

TEST_F(SkeletonTest, BuildsTrianglesInTheOrderOfParts) {
    Mesh mesh;
    figure.SetColor("trunk", {1, 1, 1, 0});
    // Half the alpha, 1000 to the right and twice the size: the hand's upper left corner (40, 100)
    // comes to (2 * 40 + 1000, 2 * 100), and its alpha of 128 to 64. The hand is drawn first
    // because it stands first in the JSON, whatever its parent.
    figure.Build(mesh, {1, 1, 1, 0.5f}, {1000, 0}, 2);
    ASSERT_EQ(mesh.VertexCount(), 8) << "hand and arm; a clear part is left out";
    EXPECT_EQ(mesh.triangles.size(), 12u);
    EXPECT_EQ(mesh.vertices[0].position, Vector2(1080, 200));  // upper left corner of the hand
    EXPECT_EQ(mesh.vertices[0].color, Color32(255, 0, 0, 64));
    EXPECT_TRUE(figure.SetSkin("winter"));
    EXPECT_FALSE(figure.SetSkin("summer"));
    // The glove spans 40 to 80 across and 70 to 110 upward, the arm begins at 0; the clear trunk
    // isn't counted.
    EXPECT_EQ(figure.Box(), (Rect{0, 70, 80, 40}));
    EXPECT_TRUE(figure.SetPicture("hand", ""));
    EXPECT_FALSE(figure.SetPicture("hand", "foot"));
    EXPECT_EQ(figure.Box(), (Rect{0, 85, 40, 10}));
    figure.SetFlip({-1, 1});
    EXPECT_EQ(figure.Box(), (Rect{-40, 85, 40, 10}));
    // Colour and picture go back, the skin and the flip stay: the glove lies on the left, and the
    // trunk counts again with its 10 to the right.
    figure.SetToSetupPose();
    EXPECT_EQ(figure.Box(), (Rect{-80, 0, 90, 110}));
}

// Whatever is laid over a picture of a figure follows its corners and takes its place.
TEST_F(SkeletonTest, TellsWhereAPictureLiesAndLeavesItOut) {
    const int hand = data->FindPart("hand");
    tracks.Set(0, "wave", false);
    Advance(0);
    using Corners = std::array<Vector2, 4>;
    // The corners begin at the lower left and go round clockwise. They keep their order when the
    // picture turns: the fist's first corner below, (-5, 50), is its upper left one by then.
    EXPECT_EQ(figure.CornersOf(hand), (Corners{{{40, 80}, {40, 100}, {60, 100}, {60, 80}}}));
    Advance(1);  // the arm points down, in the hand is the fist
    Corners corners = *figure.CornersOf(hand);
    for (Vector2& corner : corners) corner = glm::round(corner);
    EXPECT_EQ(corners, (Corners{{{-5, 50}, {5, 50}, {5, 40}, {-5, 40}}}));

    const auto drawn = [&] {
        Mesh mesh;
        figure.Build(mesh, {});
        return mesh.VertexCount() / 4;
    };
    // What is left out is one picture of the part, not the part; -1 ends it.
    figure.LeaveOut(hand, data->Parts()[hand].FindPicture("open"));
    EXPECT_EQ(drawn(), 3) << "the fist is another picture";
    figure.SetPicture("hand", "open");
    EXPECT_EQ(drawn(), 2);
    figure.LeaveOut(hand, -1);
    EXPECT_EQ(drawn(), 3);
    figure.SetPicture("hand", "");
    EXPECT_FALSE(figure.CornersOf(hand));
}

// Pictures of two textures are brought together, each pixel for pixel.
TEST_F(SkeletonTest, PicturesComeTogetherInOneTexture) {
    const std::uint8_t red[] = {255, 0, 0, 255, 0, 0, 0, 255}, blue[] = {0, 0, 255, 255};
    auto two = SkeletonData::Parse(
        R"({"parts": [{"name": "red", "box": [0, 0, 2, 1]}, {"name": "blue", "box": [0, 0, 1, 1]}]})",
        [&](const std::string& file) {
            return Sprite::FromTexture(file == "red" ? Texture::FromPixels(2, 1, red)
                                                     : Texture::FromPixels(1, 1, blue));
        });
    const auto pixelAt = [&](int part, Vector2 within) {
        const Texture& texture = *two->GetTexture();
        const SkeletonPicture& picture = *two->Picture(0, part, 0);
        // Found through the picture's own uv, wherever it was put in the common texture. In the
        // red one, 0.2 of 2 pixels is 0.4, the first pixel, and 0.8 is 1.6, the second.
        const Vector2 from = picture.points[3].uv, to = picture.points[1].uv;  // lower left, upper right
        const Vector2 place = (from + (to - from) * within) * Vector2(texture.Width(), texture.Height());
        return texture.PixelAt(static_cast<int>(place.x), static_cast<int>(place.y));
    };
    EXPECT_EQ(pixelAt(0, {0.2f, 0.5f}), Color32(255, 0, 0));
    EXPECT_EQ(pixelAt(0, {0.8f, 0.5f}), Color32(0, 0, 0));
    EXPECT_EQ(pixelAt(1, {0.5f, 0.5f}), Color32(0, 0, 255));

    const std::uint8_t green[] = {0, 255, 0, 255};
    // One pixel takes the place of two, so 0.8 of the width must be green as well.
    two = two->WithPicture("red", Sprite::FromTexture(Texture::FromPixels(1, 1, green)));
    EXPECT_EQ(pixelAt(0, {0.8f, 0.5f}), Color32(0, 255, 0));
    EXPECT_EQ(pixelAt(1, {0.5f, 0.5f}), Color32(0, 0, 255));
}

// An arm that bends keeps its shoulder where it is and carries its end along.
TEST_F(SkeletonTest, PicturesBendBetweenParts) {
    auto bending = Read(R"({"stands": [0, 0], "parts": [
        {"name": "upper", "joint": [0, 0], "box": [0, -5, 200, 10], "bends": ["upper", "lower"], "ends": [200, 0]},
        {"name": "lower", "parent": "upper", "joint": [100, 0]}]})");
    Skeleton arm(bending);
    // The one picture is 200 long with the elbow at 100. Its end goes from (200, 0) to (100, 100),
    // so the top comes near 100. A width near 200 would mean that nothing has bent.
    arm.Change(1).turn = 90;
    const Rect box = arm.Box();
    EXPECT_NEAR(box.x, 0, 0.5);
    EXPECT_NEAR(box.Top(), 100, 0.5);
    EXPECT_LT(box.width, 125);
}

TEST_F(SkeletonTest, TracksTellWhatHappens) {
    Listen(tracks);
    TrackEntryPtr wave = tracks.Set(0, "wave", true);
    const int removed = wave->OnComplete([this](TrackEntry&) { log += "never "; });
    // The count lives in the listener and survives between calls. At the second end the track is
    // given another animation from within its own notice.
    wave->OnComplete([&, number = 0](TrackEntry& entry) mutable {
        if (++number == 2) tracks.Set(0, "bow", false);
    });
    wave->RemoveListener(removed);
    EXPECT_EQ(log, "");
    // Set alone tells nothing; an advance by 0 is enough for the start and the event at 0.
    Advance(0);
    EXPECT_EQ(log, "+wave begin ");
    Advance(0.75);
    EXPECT_EQ(log, "+wave begin half ");
    // From 0.75 to 1.25, across the end of the loop: the event at the end comes before the notice
    // of completion, and then the next round's first event.
    Advance(0.5);
    EXPECT_EQ(log, "+wave begin half end wave. begin ");
    log.clear();
    // From 1.25 to 4.25 three ends are passed, at 2, 3 and 4. Only the first is told, as the
    // listener has set "bow" by then.
    Advance(3);
    EXPECT_EQ(log, "half end wave. ") << "the second loop's end set another animation";
    Advance(1);
    Advance(1);
    Advance(1);
    EXPECT_EQ(log, "half end wave. +bow bow. ");
    EXPECT_TRUE(tracks.Current(0)->IsComplete());
    EXPECT_EQ(wave->TrackTime(), 4.25f);
}

TEST_F(SkeletonTest, QueueKeepsItsTimes) {
    struct Case {
        const char* name;
        std::function<void(SkeletonTracks&)> play;
        std::vector<std::pair<std::string, float>> playing;  // after each half second: what, and for how long
    } const cases[] = {
        {"at the end",
         [](auto& t) {
             t.Set(0, "wave", false);
             t.Queue(0, "bow", false);
         },
         {{"wave", 0.5f}, {"bow", 0}, {"bow", 0.5f}}},
        {"at the end of a loop",
         [](auto& t) {
             t.Set(0, "wave", true);
             t.Queue(0, "bow", false);
         },
         {{"wave", 0.5f}, {"bow", 0}, {"bow", 0.5f}}},
        {"after a time",
         [](auto& t) {
             t.Set(0, "wave", false);
             // The time counts from the start of "wave", which holds its end from 1 s to 1.25.
             t.Queue(0, "bow", false, 1.25f);
         },
         {{"wave", 0.5f}, {"wave", 1}, {"bow", 0.25f}}},
        {"two in a row",
         [](auto& t) {
             t.Set(0, "bow", false);
             // "wave" cuts in after 0.25 s and ends at 1.25, where "sway" follows; at 1.5 that has
             // played 0.25.
             t.Queue(0, "wave", false, 0.25f);
             t.Queue(0, "sway", true);
         },
         {{"wave", 0.25f}, {"wave", 0.75f}, {"sway", 0.25f}}},
        {"on an empty track",
         [](auto& t) { t.Queue(0, "wave", false, 0.75f); },
         {{"wave", 0}, {"wave", 0.25f}, {"wave", 0.75f}}},
        {"slowly",
         [](auto& t) {
             // At half speed "wave" needs 2 s. The speed is its own: "bow" runs at the full one.
             t.Set(0, "wave", false)->SetTimeScale(0.5f);
             t.Queue(0, "bow", false);
         },
         {{"wave", 0.25f}, {"wave", 0.5f}, {"wave", 0.75f}, {"bow", 0}, {"bow", 0.5f}}},
    };
    for (auto& test : cases) {
        tracks.Clear();
        test.play(tracks);
        std::vector<std::pair<std::string, float>> playing;
        for (std::size_t i = 0; i < test.playing.size(); ++i) {
            Advance(0.5);
            playing.emplace_back(tracks.Current(0)->Name(),
                                 std::round(tracks.Current(0)->TrackTime() * 100) / 100);
        }
        EXPECT_EQ(playing, test.playing) << test.name;
    }
    ExpectLog("no animation \"fly\"");
    tracks.Clear();
    EXPECT_FALSE(tracks.Set(0, "fly", true));
    EXPECT_FALSE(tracks.Current(0));
}

TEST_F(SkeletonTest, TracksLieOverEachOther) {
    tracks.Set(0, "wave", false);
    tracks.Set(1, "bow", false);
    Advance(1);
    EXPECT_EQ(Turn("arm"), -90);
    EXPECT_EQ(Turn("trunk"), -45);

    // Another animation takes back what it doesn't move itself; a cleared track leaves things as they are.
    tracks.Set(1, "wave", false);
    tracks.Clear(0);
    Advance(0.5);
    EXPECT_EQ(Turn("trunk"), 0);
    EXPECT_EQ(Turn("arm"), -45);
    tracks.Clear();
    Advance(1);
    EXPECT_EQ(Turn("arm"), -45);
    figure.SetToSetupPose();
    EXPECT_EQ(Turn("arm"), 0);

    // One fades into the other.
    tracks.Set(0, "wave", false);
    Advance(1);
    tracks.SetMix("wave", "bow", 1);
    tracks.Set(0, "bow", false);
    // Half of the fade is over. "wave" holds its end at 90, of which half is left; "bow" has come
    // to 22.5, of which half counts: 11.25.
    Advance(0.5);
    EXPECT_EQ(Turn("arm"), -45);
    EXPECT_EQ(Turn("trunk"), -11.25);
    Advance(0.5);
    EXPECT_EQ(Turn("arm"), 0);
    EXPECT_EQ(Turn("trunk"), -45);
    // "bow" is stopped so that its turn of 45 changes by the fade alone: half is left after 0.25
    // of 0.5 s.
    tracks.Current(0)->SetTimeScale(0);
    tracks.SetEmpty(0, 0.5f);
    Advance(0.25);
    EXPECT_NEAR(Turn("trunk"), -22.5, 0.01);
    Advance(1);
    EXPECT_EQ(Turn("trunk"), 0);
}

TEST_F(SkeletonTest, TrackTimeIsWritten) {
    Listen(tracks);
    TrackEntryPtr wave = tracks.Set(0, "wave", false);
    // A jump forward tells what it passes, as if the time had been played.
    wave->SetTrackTime(1);
    Advance(0);
    EXPECT_EQ(Turn("arm"), -90);
    EXPECT_EQ(log, "+wave begin half end wave. ");
    wave->SetTrackTime(0);
    Advance(0);
    EXPECT_EQ(Turn("arm"), 0);
    wave->SetBackward(true);
    // Backward, 0.25 s of track time shows the animation at 0.75, and 0.75 * 90 is 67.5.
    Advance(0.25);
    EXPECT_EQ(Turn("arm"), -67.5);
}

TEST_F(SkeletonTest, GraphicPlaysByItself) {
    SceneObject& canvas = Scene::App().CreateRect("canvas");
    SceneObject& object = Scene::App().CreateRect("figure", &canvas);
    SkeletonGraphic& graphic = object.Add<SkeletonGraphic>();
    EXPECT_FALSE(graphic.Initialize());
    // The listeners and the starting animation are given before there is any data; both must hold
    // once it comes.
    Listen(graphic.Tracks());
    graphic.SetStartingAnimation("wave", true);
    graphic.SetData(data);
    const auto turn = [&] { return std::round(graphic.Figure()->At(data->FindPart("arm")).turn); };

    Step(0.5);
    EXPECT_EQ(turn(), -45);
    EXPECT_EQ(log, "+wave begin half ");
    Mesh mesh;
    graphic.BuildMesh(mesh);
    EXPECT_EQ(mesh.VertexCount(), 12);

    // The cases build on one another and mustn't change places. From 0.5 s the animation goes to
    // 0.625 at half speed (56 degrees), stands while frozen, comes to 0.875 (79), stands with the
    // clock, and on unscaled time passes its end to 0.125 (11). Initialize(true) starts it from 0
    // again, so 0.25 s make 22.5.
    struct Case {
        const char* name;
        std::function<void()> set;
        float turn;  // a quarter of a second later
    } const cases[] = {
        {"slower", [&] { graphic.SetTimeScale(0.5f); }, -56},
        {"frozen", [&] { graphic.SetFrozen(true); }, -56},
        {"thawed",
         [&] {
             graphic.SetFrozen(false);
             graphic.SetTimeScale(1);
         },
         -79},
        {"the game clock stands", [&] { Clock::SetScale(0); }, -79},
        {"on unscaled time", [&] { graphic.SetUnscaled(true); }, -11},
        {"inactive", [&] { object.SetActive(false); }, -11},
        {"made anew",
         [&] {
             object.SetActive(true);
             graphic.Initialize(true);
         },
         -23},
    };
    for (auto& test : cases) {
        test.set();
        Step(0.25);
        EXPECT_NEAR(turn(), test.turn, 1) << test.name;
    }
    EXPECT_TRUE(graphic.Initialize());
    EXPECT_NE(turn(), 0) << "kept as it was";

    object.GetTransform().SetSize({70, 50});
    graphic.Tracks().Clear();
    // In the setup pose the figure's box is 70 x 100. To fit a height of 50 it is halved, to 35 in
    // width, and it lies around the middle: 17.5 to each side, 25 up and down.
    graphic.Figure()->SetToSetupPose();
    mesh.Clear();
    graphic.BuildMesh(mesh);
    for (auto& vertex : mesh.vertices) {
        EXPECT_GE(vertex.position.y, -25);
        EXPECT_LE(vertex.position.y, 25);
        EXPECT_LE(std::abs(vertex.position.x), 17.5f);
    }
}

}  // namespace
}  // namespace engine
