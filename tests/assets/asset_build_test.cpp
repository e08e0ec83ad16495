// What the asset build makes of a small tree of drawings, as the catalogue serves it.
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/assets/AssetIndex.h"
#include "engine/assets/PictureFile.h"

namespace engine {
namespace {

namespace fs = std::filesystem;

class AssetBuildTest : public testing::Test {
public:
    void SetUp() override {
        fs::remove_all(tree);
        fs::create_directories(tree);
        setenv("ZANTOR_ASSET_CACHE", (tree / "cache").c_str(), 1);
    }
    void TearDown() override { fs::remove_all(tree); }

    void Write(const std::string& name, const std::string& text) {
        fs::create_directories((tree / "assets" / name).parent_path());
        std::ofstream(tree / "assets" / name) << text;
    }
    void Draw(const std::string& name, const std::string& attributes, const std::string& shapes) {
        Write(name,
              "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xi=\"http://www.w3.org/2001/XInclude\" " +
                  attributes + ">" + shapes + "</svg>");
    }

    // The exit code; what it prints is in `printed`.
    int Build() {
        const fs::path program =
            fs::read_symlink("/proc/self/exe").parent_path() / "tools/build_assets/build_assets";
        // As variables the paths may hold any character.
        setenv("PROGRAM", program.c_str(), 1);
        setenv("TREE", tree.c_str(), 1);
        const int result = std::system(R"("$PROGRAM" "$TREE" >"$TREE/output" 2>&1)");
        std::ifstream stream(tree / "output");
        printed.assign(std::istreambuf_iterator<char>(stream), {});
        std::ifstream index(tree / "build/assets/index.txt");
        entries =
            ParseAssetIndex(std::string(std::istreambuf_iterator<char>(index), {}), tree / "build/assets");
        return WEXITSTATUS(result);
    }

    // Of the picture as it was drawn, from its lower left corner: red, green, blue, alpha.
    std::array<int, 4> PixelAt(const std::string& address, int x, int y) {
        const PicturePlace& place = entries.at(address).picture;
        const PictureFile file = PictureFile::Load(entries.at(address).file);
        const std::size_t column = place.x + x - place.trimmed[0], row = place.y + y - place.trimmed[1];
        const std::uint8_t* pixel = &file.rgba.at((row * file.width + column) * 4);
        return {pixel[0], pixel[1], pixel[2], pixel[3]};
    }

    const fs::path tree = fs::temp_directory_path() / ("asset_build_" + std::to_string(getpid()));
    std::string printed;
    AssetIndex entries;
};

constexpr std::array<int, 4> Red = {255, 0, 0, 255}, Lime = {0, 255, 0, 255}, Blue = {0, 0, 255, 255};

TEST_F(AssetBuildTest, ServesEachSourceAtItsAddress) {
    Write("Configs/Table.json", "{}");
    Write("Configs/README.md", "Notes");
    for (const char* name : {".Table.json.swp", "Table.json~", "#Table.json#"})
        Write("Configs/" + std::string(name), "An editor has the table open");
    Write("Prefabs/Panel.xml", "<Panel/>");
    Write("Resources/UIEffects/Glow.json", "{}");
    Draw("Arts/UI/kit/frames/none.svg", "width='8' height='8'", "");
    Draw("Arts/UI/kit/big.svg", "width='600' height='10'", "<rect width='600' height='10' fill='red'/>");
    ASSERT_EQ(Build(), 0) << printed;

    ASSERT_EQ(entries.size(), 4u);
    EXPECT_EQ(entries.at("Assets/Configs/Table.asset").kind, AssetKind::Text);
    EXPECT_EQ(entries.at("Assets/Prefabs/Panel.prefab").kind, AssetKind::Template);
    EXPECT_TRUE(entries.contains("UIEffects/Glow"));
    for (auto& [address, entry] : entries) EXPECT_TRUE(fs::exists(entry.file)) << address;
}

TEST_F(AssetBuildTest, PacksPicturesTrimmedAndRightSideUp) {
    // Red above, lime below, with clear margins of 5 (left), 3 (below), 7 (right) and 4 (above).
    Draw("Arts/UI/kit/flag.svg", "width='22' height='17'",
         "<rect x='5' y='4' width='10' height='5' fill='red'/><rect x='5' y='9' width='10' height='5' "
         "fill='lime'/>");
    Draw("Arts/UI/kit/full.svg", "width='8' height='8'", "<rect width='8' height='8' fill='red'/>");
    Draw("Arts/UI/kit/arch.svg", "width='20' height='30'",
         "<rect width='20' height='60' rx='10' fill='red'/>");
    Draw("Arts/UI/kit/frame.svg", "width='30' height='20' data-nine='4 3 2 1'",
         "<rect x='1' y='1' width='28' height='18' fill='blue'/>");
    ASSERT_EQ(Build(), 0) << printed;

    const AssetEntry& flag = entries.at("Assets/Arts/UI/kit/flag.png");
    const AssetEntry& frame = entries.at("Assets/Arts/UI/kit/frame.png");
    EXPECT_EQ(flag.file, frame.file);
    EXPECT_EQ(flag.picture.trimmed, (std::array{3, 1, 5, 2})) << "two clear pixels stay on each side";
    EXPECT_EQ(flag.picture.width, 14);
    EXPECT_EQ(flag.picture.height, 14);
    EXPECT_EQ(PixelAt(flag.address, 5, 3), Lime);
    EXPECT_EQ(PixelAt(flag.address, 14, 12), Red);
    EXPECT_EQ(PixelAt("Assets/Arts/UI/kit/full.png", 8, 4), Red) << "the edge is repeated on the page";

    // What fills its drawing gets its clear edge outside, but not where another picture may go on.
    EXPECT_EQ(entries.at("Assets/Arts/UI/kit/arch.png").picture.trimmed, (std::array{-2, 0, -2, -2}));
    EXPECT_EQ(entries.at("Assets/Arts/UI/kit/full.png").picture.trimmed, (std::array{0, 0, 0, 0}));

    // A sliced picture stays whole: left, bottom, right, top.
    EXPECT_EQ(frame.picture.border, (std::array{4, 1, 2, 3}));
    EXPECT_EQ(frame.picture.width, 30);
    EXPECT_EQ(PixelAt(frame.address, 0, 0), (std::array{0, 0, 255, 0})) << "clear, in its neighbour's colour";
}

TEST_F(AssetBuildTest, MakesOnlyWhatChanged) {
    const std::string size = "width='8' height='8'";
    Draw("Arts/a.svg", size, "<xi:include href=\"parts/ground.svg\"/>");
    Draw("Arts/b.svg", size, "<rect width='8' height='8' fill='lime'/>");
    Draw("Arts/parts/ground.svg", size, "<rect width='8' height='8' fill='red'/>");
    ASSERT_EQ(Build(), 0) << printed;
    EXPECT_TRUE(printed.starts_with("2 of 2 ")) << printed;
    EXPECT_EQ(PixelAt("Assets/Arts/a.png", 4, 4), Red);
    ASSERT_EQ(Build(), 0);
    EXPECT_EQ(printed, "");

    Draw("Arts/parts/ground.svg", size, "<rect width='8' height='8' fill='blue'/>");
    ASSERT_EQ(Build(), 0) << printed;
    EXPECT_TRUE(printed.starts_with("1 of 2 ")) << printed;
    EXPECT_EQ(PixelAt("Assets/Arts/a.png", 4, 4), Blue);
    EXPECT_EQ(PixelAt("Assets/Arts/b.png", 4, 4), Lime);

    // A change that broke something and is taken back leaves no gap.
    Draw("Arts/b.svg", size, "<use href='parts/nowhere.svg#tree'/>");
    EXPECT_EQ(Build(), 1);
    EXPECT_EQ(entries.size(), 1u);
    Draw("Arts/b.svg", size, "<rect width='8' height='8' fill='lime'/>");
    ASSERT_EQ(Build(), 0) << printed;
    EXPECT_EQ(entries.size(), 2u);

    // A fresh clone finds everything made.
    fs::remove_all(tree / "build");
    ASSERT_EQ(Build(), 0) << printed;
    EXPECT_TRUE(printed.starts_with("0 of 2 ")) << printed;
    EXPECT_EQ(PixelAt("Assets/Arts/a.png", 4, 4), Blue);
}

// Their pages are equal, too, and are made at the same time.
TEST_F(AssetBuildTest, TakesEqualPicturesInManyFolders) {
    for (const char folder : std::string("abcdefgh"))
        Draw(std::string("Arts/") + folder + "/same.svg", "width='250' height='250'",
             "<rect width='250' height='250' fill='red'/>");
    ASSERT_EQ(Build(), 0) << printed;
    for (auto& [address, entry] : entries) EXPECT_EQ(PixelAt(address, 125, 125), Red) << address;
}

TEST_F(AssetBuildTest, MendsWhatACrashLeftBehind) {
    Draw("Arts/a.svg", "width='600' height='8'", "<rect width='600' height='8' fill='lime'/>");
    Write("Resources/Board.firmware", "version 0.9.0.3\nmain 6272\nrf 5005\n");
    ASSERT_EQ(Build(), 0) << printed;
    std::map<fs::path, std::uintmax_t> sizes;
    for (auto& [address, entry] : entries) sizes[entry.file] = fs::file_size(entry.file);
    ASSERT_EQ(sizes.size(), 4u);

    // In the cache files are empty or not finished; in the build folder a copy was cut short.
    for (auto& file : fs::directory_iterator(tree / "cache")) fs::resize_file(file, 0);
    fs::create_directories(tree / "cache/making-it/parts");
    const fs::path unused = tree / "cache" / (std::string(32, 'a') + ".pix"),
                   foreign = tree / "cache/diary.txt";
    for (const fs::path& file : {unused, foreign}) {
        std::ofstream(file) << "old";
        fs::last_write_time(file, fs::file_time_type::clock::now() - std::chrono::days(31));
    }
    const fs::path copy = entries.at("Assets/Arts/a.png").file;
    fs::remove(copy);
    std::ofstream(copy) << "PIX1";
    fs::remove(tree / "build/assets/stamp");
    ASSERT_EQ(Build(), 0) << printed;
    for (auto& [file, size] : sizes) EXPECT_EQ(fs::file_size(file), size) << file;
    EXPECT_EQ(PixelAt("Assets/Arts/a.png", 4, 4), Lime);
    EXPECT_FALSE(fs::exists(tree / "cache/making-it"));
    EXPECT_FALSE(fs::exists(unused));
    EXPECT_TRUE(fs::exists(foreign));
}

TEST_F(AssetBuildTest, SeeksPartsBesideADrawingThenBesideTheFoldersAbove) {
    const std::string size = "width='8' height='8'", ground = "<xi:include href=\"parts/ground.svg\"/>";
    Draw("Arts/parts/ground.svg", size, "<rect width='8' height='8' fill='red'/>");
    Draw("Arts/UI/event/parts/ground.svg", size, "<rect width='8' height='8' fill='lime'/>");
    Draw("Arts/UI/event/own.svg", size, ground);
    Draw("Arts/UI/common/shared.svg", size, ground);
    ASSERT_EQ(Build(), 0) << printed;
    EXPECT_EQ(PixelAt("Assets/Arts/UI/event/own.png", 4, 4), Lime);
    EXPECT_EQ(PixelAt("Assets/Arts/UI/common/shared.png", 4, 4), Red);
}

TEST_F(AssetBuildTest, CutsFourPicturesOutOfAScene) {
    // The ground has the colour of the look; the landmark stands at the right, half of it in the card's
    // window.
    for (auto& [look, colour] : {std::pair{"classic", "red"}, {"new", "blue"}})
        Write("Arts/UI/squares/parts/look_" + std::string(look) + ".svg",
              "<svg xmlns='http://www.w3.org/2000/svg'><style>.sky{fill:" + std::string(colour) +
                  "}</style><linearGradient id='dim'/></svg>");
    Write("Arts/UI/squares/parts/things.svg", "<svg xmlns='http://www.w3.org/2000/svg'/>");
    const std::string shapes =
        "><g id='far'><rect class='sky' width='1920' height='1080'/></g>"
        "<g id='thing'><rect x='1400' y='100' width='200' height='900' fill='lime'/></g></svg>";
    const std::string scene = "<svg xmlns='http://www.w3.org/2000/svg'";
    Write("Arts/UI/squares/town.scene",
          scene + " data-card='1100 0 600' data-window='100 900 1500'" + shapes);
    Write("Arts/UI/squares/cell.scene", scene + shapes);
    ASSERT_EQ(Build(), 0) << printed;

    EXPECT_EQ(entries.size(), 5u) << "a scene without a card is only a background of the new look";
    EXPECT_TRUE(entries.contains("Assets/Arts/UI/plotBg2/bg_cell.png"));
    const std::string ui = "Assets/Arts/UI/";
    for (auto& [two, sky] : {std::pair{"", Red}, {"2", Blue}}) {
        const std::string background = ui + "plotBg" + two + "/bg_town.png",
                          card = ui + "plots" + two + "/plot_town.png";
        EXPECT_EQ(PixelAt(background, 100, 500), sky);
        EXPECT_EQ(PixelAt(background, 1500, 500), Lime);
        // The window begins at 100 and shows 1100; a hundred of the scene take 133 of the card.
        EXPECT_EQ(PixelAt(card, 300, 500), sky);
        EXPECT_EQ(PixelAt(card, 600, 500), Lime);
        EXPECT_EQ(PixelAt(card, 920, 500), (std::array{0xFF, 0xF4, 0xDC, 255})) << "the card's face";
    }

    for (const std::string lost : {"<g id='fat'/>", "<xi:include href='parts/things.svg'/>"}) {
        Write("Arts/UI/squares/cell.scene", scene + ">" + lost + "<g id='far'/><g id='thing'/></svg>");
        EXPECT_EQ(Build(), 1);
        EXPECT_NE(printed.find("cell.scene: only the groups"), std::string::npos) << printed;
    }
}

TEST_F(AssetBuildTest, ServesTheClipsThatAreBaked) {
    Write("Sounds/Spoken.speech",
          "[voices]\n"
          "game | 1 1 1 1 0 | 150 1 1 1 | treble 8\n"
          "frog | 1 1 1 1 0 | 150 1 1 1 | treble 8\n"
          "[game]\n"
          "systems/go.MP3 | 走！ | Go!\n"
          "[every role]\n"
          "roles/{voice}/{icon}.mp3 | {name} | {name2} | CardList\n");
    Write("Configs/CardList.json", R"([{"icon": "taxi", "name": "打车", "name2": "Taxi"}])");
    Write("Sounds/baked/systems/go.ogg", "Chinese");
    Write("Sounds/baked/roles/frog/EN/taxi.ogg", "English");
    Write("Sounds/baked/systems/old.ogg", "nobody wants it");
    EXPECT_EQ(Build(), 0) << printed;
    const auto text = [&](const std::string& address) {
        std::ifstream file(entries.at(address).file);
        return std::string(std::istreambuf_iterator<char>(file), {});
    };
    EXPECT_EQ(text("Assets/Sounds/systems/go.MP3"), "Chinese");
    EXPECT_EQ(text("Assets/Sounds/roles/frog/EN/taxi.mp3"), "English");
    EXPECT_EQ(entries.size(), 3u) << "with the table";

    // Nothing but a new clip brings it into the index.
    Write("Sounds/baked/systems/EN/go.ogg", "Go!");
    EXPECT_EQ(Build(), 0) << printed;
    EXPECT_EQ(text("Assets/Sounds/systems/EN/go.MP3"), "Go!");
}

TEST_F(AssetBuildTest, HearsNothingOfWhatTheMachineComplainsOf) {
    Write("Sounds/Effects.score", "instrument bell synth 0.5 sine {1}\nshort/a.mp3\n    bell 1 C5\n");
    ASSERT_EQ(Build(), 0) << printed;
    const auto size = fs::file_size(entries.at("Assets/Sounds/short/a.mp3").file);

    fs::remove_all(tree / "cache");
    fs::remove_all(tree / "build");
    setenv("LD_PRELOAD", "libnothing.so", 1);  // every program says that it isn't there
    const int result = Build();
    unsetenv("LD_PRELOAD");
    ASSERT_EQ(result, 0) << printed;
    EXPECT_EQ(fs::file_size(entries.at("Assets/Sounds/short/a.mp3").file), size);
}

TEST_F(AssetBuildTest, NamesWhatIsWrongAndMakesTheRest) {
    const std::string size = "width='8' height='8'", lime = "<rect width='8' height='8' fill='lime'/>";
    Draw("Arts/good.svg", size, lime);
    Draw("Arts/lost.svg", size, "<use href=\"parts/nowhere.svg#tree\"/>");
    Draw("Arts/nine.svg", size + " data-nine=\"1 2\"", lime);
    Write("Arts/broken.svg", "<svg><rect");
    Write("Arts/strange.xyz", "");
    Write("Sounds/odd.music",
          "instrument flute program 73\nbgms/a.mp3 form A\n    A:\n    flute 1 C4 D4\n    flute 1 C4\n");
    Write("Sounds/bare.music", "bgms/b.mp3 step 0.1 gain\n");
    Write("Sounds/loud.score", "instrument bell synth 1 sine {1}\na.mp3\n    bell C4 G4\n");
    Write("Sounds/bare.score", "instrument bell synth 1 sine {1}\na.mp3 step\n");
    Write("Configs/Odd.json", "[{]");
    Write("Sounds/Odd.speech",
          "[voices]\ngame | 1 1 1 1 0 | 150 1 1 1 | treble 8\n[game]\n{a}.mp3 | {b} | {c} | Odd\n");
    for (int run = 0; run < 2; ++run) {
        EXPECT_EQ(Build(), 1) << "run " << run;
        for (const char* part :
             {"nowhere.svg", "nine.svg: data-nine", "broken.png", "strange.xyz", "lines of A differ",
              "a number is missing after gain", "loud.score: a word or a number is missing in \"bell C4 G4\"",
              "bare.score: a word", "Odd.json: "})
            EXPECT_NE(printed.find(part), std::string::npos) << part << " in: " << printed;
        EXPECT_EQ(PixelAt("Assets/Arts/good.png", 4, 4), Lime);
        EXPECT_EQ(entries.size(), 2u) << "with the table, which the app reads as it lies";
    }
}

// Inkscape adds elements, attributes and properties that nobody else knows.
TEST_F(AssetBuildTest, TakesWhatADrawingProgramHasSaved) {
    const std::string begin = R"(<?xml version="1.0" encoding="UTF-8" standalone="no"?>
<svg width="8" height="8" version="1.1" sodipodi:docname="a.svg" xmlns="http://www.w3.org/2000/svg"
   xmlns:inkscape="http://www.inkscape.org/namespaces/inkscape" xmlns:xlink="http://www.w3.org/1999/xlink"
   xmlns:sodipodi="http://sodipodi.sourceforge.net/DTD/sodipodi-0.dtd">
  <sodipodi:namedview inkscape:pageopacity="0.0"><inkscape:grid type="xygrid"/></sodipodi:namedview>
  <defs>
    <color-profile xlink:href="../.local/share/icc/screen.icc" name="screen"/>
    <linearGradient id="red" inkscape:collect="always"><stop style="stop-color:#ff0000"/></linearGradient>
    <linearGradient id="dawn" xlink:href="#red" x1="0"/>
  </defs>)",
                      shape = R"(width="1920" height="1080"
     style="font-variant-ligatures:normal;solid-color:#000000;fill:url(#dawn);-inkscape-stroke:none"/>)";
    Write("Arts/a.svg", begin + "<rect " + shape + "</svg>");
    for (const char* part : {"look_new", "things"})
        Write("Arts/UI/squares/parts/" + std::string(part) + ".svg", begin + "<g id='dim'/></svg>");
    Write("Arts/UI/squares/cell.scene", begin + "<g id='far'><rect " + shape + "</g><g id='thing'/></svg>");
    ASSERT_EQ(Build(), 0) << printed;
    EXPECT_EQ(PixelAt("Assets/Arts/a.png", 4, 4), Red);
    EXPECT_EQ(PixelAt("Assets/Arts/UI/plotBg2/bg_cell.png", 4, 4), Red);
}

// rsvg-convert would go on without them: black, at another place, or with nothing to see.
TEST_F(AssetBuildTest, NamesTheWordsOfADrawingThatMeanNothing) {
    const std::string size = "width='8' height='8'";
    const std::string known =
        "<style>.sky\n{fill:url(#dawn)}</style><linearGradient id='dawn'/><xi:include "
        "href='parts/things.svg'/>"
        "<rect class='sky' width='8' height='8'/>";
    const std::pair<const char*, const char*> mistakes[] = {
        {"<rect class='sky dusk'/>", "class dusk"},
        {"<use href='#tre'/>", "#tre"},
        {"<use href='parts/things.svg#bush'/>", "#bush"},
        {"<g clip-path='url(#window)'/>", "#window"},
        {"<use href='#tree' transform='matrix(0.9659 0.2588 -0.2588 0.9659 120.5 O)'/>", "120.5 O)"},
        {"<rect fill='rde'/>", "rde"},
        {"<path d='M0 0L4'/>", "parse path"},
        {"<polygon points='0 0 4 4 8'/>", ".svg"},  // followed by the shape's name or the attribute's
        {"<rect style='fill:rde'/>", "fill:rde"},
        {"<style>.night fill:red}</style><rect class='night'/>", ".night fill"},
    };
    Draw("Arts/parts/things.svg", "", "<g id='tree'><circle r='4'/></g>");
    Draw("Arts/right.svg", size,
         known + "<use href='#tree' transform='translate(4 4), scale(.5)' fill='url(\"#dawn\")'/>");
    const auto name = [&](auto& mistake) { return "wrong" + std::to_string(&mistake - mistakes); };
    for (auto& mistake : mistakes) Draw("Arts/" + name(mistake) + ".svg", size, known + mistake.first);
    EXPECT_EQ(Build(), 1);
    EXPECT_EQ(entries.size(), 1u) << "the right one";
    for (auto& mistake : mistakes)
        EXPECT_NE(printed.find(mistake.second, printed.find(name(mistake))), std::string::npos)
            << mistake.first << " in: " << printed;
}

}  // namespace
}  // namespace engine
