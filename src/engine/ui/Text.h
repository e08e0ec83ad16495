// Text of any size, crisp at every scale, laid out in its rectangle.
//
// Lines break at spaces, and in Chinese after punctuation; where that would leave half a line empty, between
// any two ideographs, but never before closing or after opening punctuation. <color=#FFC835>, <color=red> ...
// </color> and <br> are understood unless Rich is off.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/render/Font.h"
#include "engine/render/Sprite.h"
#include "engine/ui/Graphic.h"

namespace engine {

enum class TextAlignment {
    TopLeft,
    Top,
    TopRight,
    Left,
    Center,
    Right,
    BottomLeft,
    Bottom,
    BottomRight,
};
enum class TextOverflow {
    Overflow,  // runs over the edge
    Ellipsis,  // ends in "..."
    Truncate,  // ends with what fits
};

class Text : public Graphic {
public:
    const std::string& GetText() const { return text_; }
    void SetText(std::string text);

    const std::shared_ptr<engine::Font>& Font() const { return font_; }  // none = the default font
    void SetFont(std::shared_ptr<engine::Font> font);

    // The size in use, also with automatic size.
    float FontSize();
    void SetFontSize(float size);
    // Takes the largest size between the limits at which everything fits.
    void SetAutoSize(bool automatic);
    float MaxSize() const { return maxSize_; }
    void SetSizeLimits(float min, float max);

    bool Wrap() const { return wrap_; }
    void SetWrap(bool wrap);
    TextOverflow Overflow() const { return overflow_; }
    void SetOverflow(TextOverflow overflow);
    TextAlignment Alignment() const { return alignment_; }
    void SetAlignment(TextAlignment alignment);
    float LineSpacing() const { return lineSpacing_; }  // from baseline to baseline, in font sizes
    void SetLineSpacing(float spacing);
    const Edges& Margins() const { return margins_; }
    void SetMargins(const Edges& margins);
    bool Rich() const { return rich_; }
    void SetRich(bool rich);

    // In units of the canvas; the letters keep their weight, the outline grows outwards. At most a tenth of
    // the font size.
    float OutlineWidth() const { return outlineWidth_; }
    const engine::Color& OutlineColor() const { return outlineColor_; }
    void SetOutline(float width, const engine::Color& color);

    // Copies of all letters beneath them and their outline, the lowest first: shadows, glows, sides of
    // letters that stand out. Colours of tags don't count there; the text's own alpha does.
    struct Layer {
        Vector2 offset{0, 0};
        engine::Color color{0, 0, 0, 1};
        // How far it reaches beyond the letters, and how wide its edge fades. Together they are held to about
        // a tenth of the font size.
        float grown = 0, soft = 0;

        bool operator==(const Layer&) const = default;
        void Bind(Binder& bind);
    };
    const std::vector<Layer>& Layers() const { return layers_; }
    void SetLayers(std::vector<Layer> layers);
    // Without its face a text shows only its layers.
    void SetShowsFace(bool shows);

    // Without any limit to the width; the height it takes at a width.
    float PreferredWidth() override;
    float PreferredHeight(float width) override;
    // What the laid-out letters cover, in the space of the rectangle.
    Rect TextBounds();
    int LineCount();

    // The letters that are shown, in order. Their vertices are in DrawnMesh(), four for each; blanks have
    // none.
    struct Character {
        char32_t code;
        int line;
        Rect place;            // in the space of the rectangle: as wide as its advance, as high as the line
        int firstVertex = -1;  // of its face, if that is shown
    };
    const std::vector<Character>& Characters();

    void BuildMesh(Mesh& mesh) override;
    bool FadesAsOne() const override { return outlineWidth_ > 0 || !layers_.empty(); }
    std::shared_ptr<Texture> MainTexture() const override;
    void OnRectChanged() override;
    void Bind(Binder& bind) override;

private:
    struct Letter {
        char32_t code;
        Color32 color;
        bool colored;  // by a tag
        engine::Font::Character glyph;
    };
    struct Line {
        int first, end;  // letters; blanks at the end are left out
        float width;     // for a size of 1
        bool dots;       // it was cut
    };

    engine::Font& UsedFont() const { return font_ ? *font_ : *engine::Font::Default(); }
    void MarkBeneathDirty();
    template <class Value>
    void Change(Value& field, Value value);
    void MarkLayoutDirty();
    void ReadLetters();
    // Fills lines_ for a width counted in font sizes; false when a word had to be cut.
    bool BreakLines(float width);
    bool Fits(float size, Vector2 room);
    void CutToRoom(float size, Vector2 room);
    float HeightOf(std::size_t lines) const;
    void LayOut();

    std::string text_;
    std::shared_ptr<engine::Font> font_;
    float fontSize_ = 40;
    bool autoSize_ = false;
    float minSize_ = 18, maxSize_ = 72;
    bool wrap_ = true;
    bool rich_ = true;
    TextOverflow overflow_ = TextOverflow::Overflow;
    TextAlignment alignment_ = TextAlignment::Center;
    float lineSpacing_ = 1.4f;
    Edges margins_;
    float outlineWidth_ = 0;
    engine::Color outlineColor_{27 / 255.0f, 21 / 255.0f, 56 / 255.0f, 1};
    std::vector<Layer> layers_;
    bool showsFace_ = true;

    // The layout holds until something it depends on changes, or the font moves its glyphs.
    std::vector<Letter> letters_;
    std::vector<Line> lines_;
    std::vector<Character> characters_;
    std::vector<Letter> shown_;  // what each of the characters is drawn with
    float usedSize_ = 0;
    Rect laidOutIn_;
    unsigned generation_ = 0;  // of the fonts, when the letters were read
    bool lettersDirty_ = true, layoutDirty_ = true;
};

}  // namespace engine
