/*
 * Checks how a Text lays out and draws its characters: line breaks, tags, preferred and automatic
 * sizes, cutting, alignment, outlines and font changes, and that a baked font survives saving and
 * loading. The fixture gives each test one Text of font size 10 on a canvas. Tests change its
 * settings and read back what it derives from them, either the characters with their line numbers
 * or the vertices of its mesh. At that font size an ideograph is 10 wide, which is what the
 * numbers here rest on.
 */
#include "engine/ui/Text.h"
#include "engine/render/FontData.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Canvas.h"
#include "support/Harness.h"

namespace engine {
namespace {

class TextTest : public EngineTest {
protected:
    // Belongs to the scene object that carries it; the fixture only keeps the address.
    Text* text = nullptr;

    TextTest() {
        SceneObject& canvas = Scene::App().Create("canvas");
        canvas.Add<Canvas>();
        text = &Scene::App().CreateRect("text", &canvas).Add<Text>();
        text->SetFontSize(10);
    }

    // What stands on each line. Ideographs are as wide as the font is large.
    std::u32string Lines() {
        std::u32string lines;
        int line = 0;
        for (auto& character : text->Characters()) {
            for (; line < character.line; ++line) lines += U'|';
            lines += character.code;
        }
        return lines;
    }
};

TEST_F(TextTest, LinesBreakWhereAReaderExpects) {
    // A width of 50 holds five ideographs. Filling lines greedily would make the first case five
    // and one; three and three is wanted instead. Spaces at a break vanish, numbers stay whole,
    // and a single word is split only where it is wider than the line: 13 letters become 5, 5 and
    // 3.
    struct Case {
        const char* text;
        float width;
        const char32_t* lines;
    } const cases[] = {
        {"一二三四五六", 50, U"一二三|四五六"},          // none is left alone
        {"一二三，五六七", 50, U"一二三，|五六七"},      // after punctuation
        {"一，三四五六七", 50, U"一，三四|五六七"},      // not when half the line stays empty
        {"一二三四五，七", 50, U"一二三四|五，七"},      // none begins with a comma
        {"一二三四（六七）", 50, U"一二三四|（六七）"},  // none ends with an opening bracket
        {"一二三的五六七八", 50, U"一二三的|五六七八"},  // words stay whole where that is plain
        {"一二三四五 6 七", 60, U"一二三四|五 6 七"},
        {"一二。三四，五六", 70, U"一二。|三四，五六"},  // rather between sentences
        {"go on go on", 30, U"go on|go on"},
        {"go  on", 16, U"go|on"},
        {"go on to do it", 50, U"go on|to do it"},
        {"a man came by and saw", 60, U"a man came|by and saw"},    // no word is left alone
        {"he is in. we go on now", 70, U"he is in.|we go on now"},  // rather between sentences
        {"extraordinary", 30, U"extra|ordin|ary"},
        {"一\n\n三<br>四", 50, U"一||三|四"},
        {"付 1200 元", 30, U"付|1200|元"},
        {"", 50, U""},
    };
    for (const Case& c : cases) {
        // The height leaves room for all the lines, so only the width decides.
        text->GetTransform().SetSize({c.width, 200});
        text->SetText(c.text);
        EXPECT_EQ(Lines(), c.lines) << c.text;
    }
    // The width is still 50 from the last case, and the seven ideographs need 70, yet they stay on
    // one line.
    text->SetWrap(false);
    text->SetText("一二三四五六七");
    EXPECT_EQ(Lines(), U"一二三四五六七");
}

TEST_F(TextTest, TagsColorLettersUnlessTheyAreSwitchedOff) {
    text->GetTransform().SetSize({400, 50});
    text->SetColor({1, 1, 1, 0.5f});
    text->SetText("a<color=#FF0000>b</color>c <x>");
    // Known tags vanish from the characters, while the unknown <x> stays as text.
    EXPECT_EQ(Lines(), U"abc <x>");
    // Counts the characters shown, not those of the source: b is number 1 although a tag stands
    // before it.
    auto colorOf = [&](std::size_t number) {
        return text->DrawnMesh().vertices[text->Characters()[number].firstVertex].color;
    };
    EXPECT_EQ(colorOf(0), Color32(255, 255, 255, 128));
    // A tag replaces the colour but keeps the text's alpha. Half of 255 is 127.5, which comes out
    // as 128 for the text's own colour and as 127 for a tag's.
    EXPECT_EQ(colorOf(1), Color32(255, 0, 0, 127));
    EXPECT_EQ(colorOf(2), colorOf(0));
    text->SetRich(false);
    EXPECT_EQ(Lines(), U"a<color=#FF0000>b</color>c <x>");
}

TEST_F(TextTest, PreferredSizesAreJustEnough) {
    text->SetText("一二三四五 六七");
    float width = text->PreferredWidth();
    text->GetTransform().SetSize({width, 20});
    EXPECT_EQ(text->LineCount(), 1);
    // One unit less must already break the line, or the preferred width would be more than just
    // enough.
    text->GetTransform().SetSize({width - 1, 20});
    EXPECT_EQ(text->LineCount(), 2);
    EXPECT_FLOAT_EQ(text->PreferredHeight(width), 12);
    // The first line takes 12 and a further one 14, at font size 10.
    EXPECT_FLOAT_EQ(text->PreferredHeight(width - 1), 26);
    // Margins count in both directions: 5 + 5 in width and 1 + 1 in height, so 12 becomes 14. The
    // width passed to PreferredHeight includes them.
    text->SetMargins({5, 1, 5, 1});
    EXPECT_FLOAT_EQ(text->PreferredWidth(), width + 10);
    EXPECT_FLOAT_EQ(text->PreferredHeight(width + 10), 14);
}

TEST_F(TextTest, AutomaticSizeIsTheLargestThatFits) {
    text->SetText("一二三四");
    text->SetAutoSize(true);
    text->SetSizeLimits(10, 50);
    text->GetTransform().SetSize({80, 24});
    // Both sides fit exactly: four ideographs of 20 are 80 wide, and one line is 1.2 * 20 = 24
    // high.
    EXPECT_EQ(text->FontSize(), 20);
    text->GetTransform().SetSize({80, 60});  // two lines
    // Two lines take 2.6 times the font size: 23 gives 59.8 and fits into 60, 24 would give 62.4.
    EXPECT_EQ(text->FontSize(), 23);
    text->GetTransform().SetSize({1000, 1000});
    EXPECT_EQ(text->FontSize(), 50);
    text->GetTransform().SetSize({5, 5});
    // The lower limit holds even where the text does not fit.
    EXPECT_EQ(text->FontSize(), 10);
    text->SetText("extraordinary");  // words stay whole
    text->GetTransform().SetSize({80, 500});
    EXPECT_EQ(text->LineCount(), 1);
}

TEST_F(TextTest, WhatHasNoRoomIsCut) {
    // Two lines need 26 and fit into 27; a third would need 40. So ten of the thirteen ideographs
    // have room.
    text->GetTransform().SetSize({50, 27});
    text->SetText("一二三四五六七八九十百千万");
    text->SetOverflow(TextOverflow::Truncate);
    EXPECT_EQ(Lines(), U"一二三四五|六七八九十");
    text->SetOverflow(TextOverflow::Ellipsis);
    // The last ideograph gives way to the dots, which must fit into its place.
    EXPECT_EQ(Lines(), U"一二三四五|六七八九...");
    text->SetText("一二三四五六七八九十");
    // Exactly ten ideographs fill the room, so nothing is cut and no dots appear.
    EXPECT_EQ(Lines(), U"一二三四五|六七八九十");
}

TEST_F(TextTest, LettersStandWhereTheAlignmentSays) {
    text->SetText("国");
    text->GetTransform().SetSize({100, 60});
    for (int i = 0; i < 9; ++i) {
        // The values run row by row from the top left, three to a row, so remainder and quotient
        // give column and row.
        text->SetAlignment(static_cast<TextAlignment>(i));
        Vector2 center = text->TextBounds().Center();
        const int column = i % 3, row = i / 3;
        // The letter's middle can move (100 - 10) / 2 = 45 to either side and (60 - 12) / 2 = 24
        // up or down. Bounds are measured from the rectangle's centre with y up, hence the turned
        // sign for rows.
        EXPECT_NEAR(center.x, (column - 1) * 45, 0.5) << i;
        EXPECT_NEAR(center.y, (1 - row) * 24, 0.5) << i;
    }
}

TEST_F(TextTest, LayersAndOutlineLieBeneathAllFaces) {
    text->SetText("一<color=green>二</color>");
    text->GetTransform().SetSize({100, 20});
    text->SetColor({1, 1, 1, 1});
    text->SetOutline(0.5f, {1, 0, 0, 1});
    text->SetLayers({{.offset = {3, -5}, .color = {0, 0, 1, 1}, .grown = 0.5f, .soft = 0.5f}});
    auto colors = [&] {
        std::vector<Color32> colors;
        const Mesh& mesh = text->DrawnMesh();
        // A letter is drawn as four vertices, once for each layer, outline and face, so every
        // fourth vertex stands for one such square.
        for (std::size_t i = 0; i < mesh.vertices.size(); i += 4) colors.push_back(mesh.vertices[i].color);
        return colors;
    };
    const Color32 red(255, 0, 0), blue(0, 0, 255), white, green(0, 128, 0);
    // Passes go over both letters in turn: layer, outline, faces. Otherwise the second letter's
    // outline could cover the first one's face. The tag colours only the face.
    EXPECT_EQ(colors(), (std::vector<Color32>{blue, blue, red, red, white, green}));

    // A soft edge needs room around the letter: half of it lies outside.
    const auto& vertices = text->DrawnMesh().vertices;
    // Vertices 0 and 2 are opposite corners of the first letter's layer. Its outline is the third
    // square and so begins at vertex 8.
    const float reach = vertices[2].position.x - vertices[0].position.x;
    const float outlined = vertices[10].position.x - vertices[8].position.x;
    // Layer and outline both grow by 0.5; the soft edge of 0.5 adds half of itself on two sides, 2
    // * 0.25.
    EXPECT_NEAR(reach - outlined, 0.5f, 0.01f);
    // The layer's middle lies 3 to the right of the outline's, as its offset says.
    EXPECT_NEAR(vertices[0].position.x + reach / 2, vertices[8].position.x + outlined / 2 + 3, 0.01f);

    text->SetShowsFace(false);
    EXPECT_EQ(colors(), (std::vector<Color32>{blue, blue, red, red}));
    // firstVertex points at the face, so without one there is nothing to point at.
    EXPECT_EQ(text->Characters()[0].firstVertex, -1);
}

TEST_F(TextTest, ShownTextsFollowTheDefaultFont) {
    FontFile file = FontFile::Chinese();
    auto font = Font::FromData(FontData::Bake(file.path, file.face, U"一二"), "other");
    font->Get(U'二');  // takes the place that 一 has in the first font
    text->SetText("一");
    Canvas::UpdateNow();
    // Comes after an update, so the text already has a mesh from the first font and nothing about
    // the text itself changes now.
    Font::SetDefault(font);
    Scene::App().Create("another canvas").Add<Canvas>();
    Canvas::UpdateNow();
    EXPECT_EQ(text->MainTexture(), font->GetTexture());
    // The texture alone would not prove it: a mesh kept from the first font would show another
    // place of the new texture.
    EXPECT_TRUE(font->Get(U'一').uv.Contains(Vector2(text->DrawnMesh().vertices[0].uv)));
}

TEST_F(TextTest, BakedFontsAreReadBackWhole) {
    FontFile file = FontFile::Chinese();
    std::u32string missing;
    // Five characters, but 国 stands there twice and the last has no glyph in the font, which
    // leaves three glyphs and one reported as missing.
    FontData data = FontData::Bake(file.path, file.face, U"国 A国\uE000", &missing);
    EXPECT_EQ(missing, U"\uE000");
    EXPECT_EQ(data.glyphs.size(), 3u);
    auto bytes = data.Save();
    const FontData again = FontData::Load(bytes).value();
    EXPECT_EQ(again.fields, data.fields);
    EXPECT_EQ(again.glyphs.at(U'国').field, data.glyphs.at(U'国').field);
    // A space keeps its entry although there is nothing to draw.
    EXPECT_EQ(again.glyphs.at(U' ').width, 0);
    // Data short of a single byte must give no font at all rather than part of one.
    bytes.pop_back();
    EXPECT_FALSE(FontData::Load(bytes));

    // Half of a stem's way inwards the field has risen by as much.
    const Glyph& letter = data.glyphs.at(U'国');
    // A glyph's field is an offset into the bytes that all glyphs share, and width * height of
    // them belong to it.
    const std::uint8_t* field = data.fields.data() + letter.field;
    EXPECT_LT(field[0], 20);
    EXPECT_GT(*std::max_element(field, field + letter.width * letter.height), 150);
}

}  // namespace
}  // namespace engine
