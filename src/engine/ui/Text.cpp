#include "engine/ui/Text.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <utility>

#include "engine/scene/SceneObject.h"
#include "engine/ui/DrawList.h"

namespace engine {
namespace {

ZANTOR_CLASS(Text, "Text");

constexpr float Unlimited = std::numeric_limits<float>::infinity();

// The next character of a UTF-8 text; bytes that are none become "�".
char32_t Next(std::string_view text, std::size_t& at) {
    auto byte = static_cast<unsigned char>(text[at++]);
    if (byte < 0x80) return byte;
    int more = byte >= 0xF0 ? 3 : byte >= 0xE0 ? 2 : byte >= 0xC0 ? 1 : -1;
    if (more < 0) return 0xFFFD;
    char32_t code = byte & (0x3F >> more);
    for (; more > 0; --more) {
        if (at >= text.size() || (static_cast<unsigned char>(text[at]) & 0xC0) != 0x80) return 0xFFFD;
        code = code << 6 | (static_cast<unsigned char>(text[at++]) & 0x3F);
    }
    return code;
}

bool IsBlank(char32_t code) {
    return code == ' ' || code == '\t' || code == 0x3000;
}
bool IsIdeograph(char32_t code) {
    return code >= 0x2E80 && code != 0xFFFD;
}
bool Contains(std::u32string_view list, char32_t code) {
    return list.find(code) != std::u32string_view::npos;
}
bool Closes(char32_t code) {
    return Contains(U"，。、；：？！）》」』】〉〕”’…—～·,.;:?!)]}%℃", code);
}
bool Opens(char32_t code) {
    return Contains(U"（《「『【〈〔“‘([{", code);
}

// Pairs of ideographs that a reader takes as one.
bool IsWord(char32_t first, char32_t second) {
    static constexpr std::u32string_view Words =
        U"卡片地产租金对手休息现金掷骰骰子棋子玩家随机充电这次所有城市没有脚下得到回合全部前方棋盘最近别人"
        U"格子这里那里机会升级自家自己最高整条投资移动出现翻倍下次无主起点角色方向被动技能前进后退掉头炸药"
        U"药包点数可以增加爆炸大家地雷一起银行免费成功开始彩票监狱炸弹路障绊脚脚绳保护护罩等级传送过去看门"
        U"门狗宝藏优先任意原地以外手里必定埋下买下停在走到一位一张一处一个一格一次一轮一条一颗一座一根下一"
        U"三个三张三座两张两处两座六格这条每位每条每人不到不算选一目的的地撞到砸中的人连走查封还是飞过"
        U"剩余条街放在";
    for (std::size_t i = 0; i < Words.size(); i += 2)
        if (Words[i] == first && Words[i + 1] == second) return true;
    return false;
}

// What stays together: a word, or all Chinese up to a pause. As if all stood on one line, and how it ends.
struct Word {
    int first, end;  // letters
    float from, to;
    char32_t last;
};

// Where each of so many lines begins, so that they are about equally long, rather end with a sentence, and
// none has a single word. Nothing when they don't fit.
std::vector<std::size_t> EvenLines(const std::vector<Word>& words, std::size_t count, float width) {
    // The best way to lay the first words on the first lines, and how many stand before the last of these.
    struct Way {
        float cost = Unlimited;
        std::size_t before = 0;
    };
    std::vector<std::vector<Way>> ways(count + 1, std::vector<Way>(words.size() + 1));
    ways[0][0].cost = 0;
    const float square = width * width;
    for (std::size_t line = 1; line <= count; ++line)
        for (std::size_t end = line; end <= words.size(); ++end)
            for (std::size_t before = line - 1; before < end; ++before) {
                const Word& last = words[end - 1];
                const float taken = last.to - words[before].from;
                if (taken > width + 0.001f) continue;
                float cost = ways[line - 1][before].cost + taken * taken;
                if (end - before == 1 && !IsIdeograph(last.last)) cost += square;
                if (Closes(last.last)) cost -= square * (Contains(U",，", last.last) ? 0.02f : 0.1f);
                if (last.last >= '0' && last.last <= '9') cost += square * 0.08f;
                if (cost < ways[line][end].cost) ways[line][end] = {cost, before};
            }
    if (ways[count][words.size()].cost == Unlimited) return {};
    std::vector<std::size_t> begins(count);
    for (std::size_t line = count, end = words.size(); line > 0; --line)
        end = begins[line - 1] = ways[line][end].before;
    return begins;
}

std::optional<Color32> ColorNamed(std::string_view name) {
    static constexpr std::pair<std::string_view, unsigned> Names[] = {
        {"white", 0xFFFFFFFF}, {"black", 0x000000FF},  {"red", 0xFF0000FF},    {"green", 0x008000FF},
        {"blue", 0x0000FFFF},  {"yellow", 0xFFFF00FF}, {"orange", 0xFFA500FF}, {"grey", 0x808080FF}};
    unsigned value = 0;
    if (name.size() > 2 && name.front() == '"' && name.back() == '"') name = name.substr(1, name.size() - 2);
    if (name.starts_with('#') && (name.size() == 7 || name.size() == 9)) {
        auto [end, error] = std::from_chars(name.data() + 1, name.data() + name.size(), value, 16);
        if (error != std::errc() || end != name.data() + name.size()) return std::nullopt;
        if (name.size() == 7) value = value << 8 | 0xFF;
    } else {
        auto found = std::find_if(std::begin(Names), std::end(Names),
                                  [&](auto& entry) { return entry.first == name; });
        if (found == std::end(Names)) return std::nullopt;
        value = found->second;
    }
    auto byte = [&](int shift) { return static_cast<std::uint8_t>(value >> shift); };
    return Color32(byte(24), byte(16), byte(8), byte(0));
}

}  // namespace

// Nothing for an equal value, else a new layout.
template <class Value>
void Text::Change(Value& field, Value value) {
    if (field == value) return;
    field = std::move(value);
    MarkLayoutDirty();
}

void Text::SetText(std::string text) {
    if (text == text_) return;
    text_ = std::move(text);
    lettersDirty_ = true;
    MarkLayoutDirty();
}
void Text::SetFont(std::shared_ptr<engine::Font> font) {
    if (font == font_) return;
    font_ = std::move(font);
    lettersDirty_ = true;
    MarkLayoutDirty();
}
void Text::SetRich(bool rich) {
    if (rich == rich_) return;
    rich_ = rich;
    lettersDirty_ = true;
    MarkLayoutDirty();
}
void Text::SetFontSize(float size) {
    Change(fontSize_, size);
}
void Text::SetAutoSize(bool automatic) {
    Change(autoSize_, automatic);
}
void Text::SetSizeLimits(float min, float max) {
    if (min == minSize_ && max == maxSize_) return;
    minSize_ = min;
    maxSize_ = max;
    MarkLayoutDirty();
}
void Text::SetWrap(bool wrap) {
    Change(wrap_, wrap);
}
void Text::SetOverflow(TextOverflow overflow) {
    Change(overflow_, overflow);
}
void Text::SetAlignment(TextAlignment alignment) {
    Change(alignment_, alignment);
}
void Text::SetLineSpacing(float spacing) {
    Change(lineSpacing_, spacing);
}
void Text::SetMargins(const Edges& margins) {
    Change(margins_, margins);
}
void Text::SetOutline(float width, const engine::Color& color) {
    if (width == outlineWidth_ && color == outlineColor_) return;
    outlineWidth_ = width;
    outlineColor_ = color;
    MarkBeneathDirty();
}

void Text::SetLayers(std::vector<Layer> layers) {
    if (layers == layers_) return;
    layers_ = std::move(layers);
    MarkBeneathDirty();
}

void Text::MarkBeneathDirty() {
    MarkVerticesDirty();
    DrawList::Of(Object().GetScene()).MarkAlphas();
}

void Text::SetShowsFace(bool shows) {
    if (shows == showsFace_) return;
    showsFace_ = shows;
    MarkVerticesDirty();
}

void Text::MarkLayoutDirty() {
    layoutDirty_ = true;
    MarkVerticesDirty();
    TellPreferredSize();
}

void Text::OnRectChanged() {
    layoutDirty_ = true;
    MarkVerticesDirty();
}

void Text::ReadLetters() {
    if (!lettersDirty_ && generation_ == engine::Font::Generation()) return;
    lettersDirty_ = false;
    layoutDirty_ = true;
    engine::Font& font = UsedFont();
    // Looking up glyphs may move those that were looked up before; then they are read again.
    do {
        generation_ = engine::Font::Generation();
        letters_.clear();
        std::vector<Color32> colors;
        for (std::size_t at = 0; at < text_.size();) {
            if (rich_ && text_[at] == '<') {
                std::string_view rest = std::string_view(text_).substr(at);
                std::string_view tag = rest.substr(0, rest.find('>') + 1);
                std::optional<Color32> color;
                if (tag.starts_with("<color=")) color = ColorNamed(tag.substr(7, tag.size() - 8));
                bool understood = true;
                if (tag == "</color>") {
                    if (!colors.empty()) colors.pop_back();
                } else if (tag == "<br>") {
                    letters_.push_back({'\n', {}, false, {}});
                } else if (color) {
                    colors.push_back(*color);
                } else {
                    understood = false;
                }
                if (understood) {
                    at += tag.size();
                    continue;
                }
            }
            char32_t code = Next(text_, at);
            if (code == '\r') continue;
            Letter letter{code, colors.empty() ? Color32() : colors.back(), !colors.empty(), {}};
            if (code >= ' ') letter.glyph = font.Get(code);
            if (code == '\t') letter.glyph.advance = 4 * font.Get(' ').advance;
            letters_.push_back(letter);
        }
    } while (generation_ != engine::Font::Generation());
}

bool Text::BreakLines(float width) {
    lines_.clear();
    bool whole = true;
    auto add = [&](int first, int end) {
        while (end > first && IsBlank(letters_[end - 1].code)) --end;
        float length = 0;
        for (int i = first; i < end; ++i) length += letters_[i].glyph.advance;
        lines_.push_back({first, end, length, false});
    };
    // Widths are sums; a line that fits exactly must not break over the last bit.
    width += 0.001f;

    auto count = static_cast<int>(letters_.size());
    // Where a line may end, the best last: anywhere between ideographs, between words, behind what describes
    // the next word, after punctuation.
    int first = 0, anywhere = -1, atWord = -1, atDescription = -1, atPause = -1;
    float length = 0, lengthAtDescription = 0, lengthAtPause = 0;
    for (int i = 0; i < count; ++i) {
        char32_t code = letters_[i].code;
        if (code == '\n') {
            add(first, i);
            first = i + 1;
            length = 0;
            anywhere = atWord = atDescription = atPause = -1;
            continue;
        }
        if (i > first) {
            char32_t before = letters_[i - 1].code;
            bool between = IsBlank(before) || ((IsIdeograph(before) || IsIdeograph(code)) && !Opens(before));
            if (between && !Closes(code) && !IsBlank(code)) {
                anywhere = i;
                // Chinese has blanks only around its numbers, and "休息 3 轮" belongs together.
                const bool isNumber = IsBlank(before) && i > first + 1 &&
                                      IsIdeograph(code) != IsIdeograph(letters_[i - 2].code);
                if (!isNumber && !IsWord(before, code)) atWord = i;
                if ((IsBlank(before) && !isNumber) || (IsIdeograph(before) && Closes(before))) {
                    atPause = i;
                    lengthAtPause = length;
                } else if (before == U'的' && atWord == i) {
                    atDescription = i;
                    lengthAtDescription = length;
                }
            }
        }
        length += letters_[i].glyph.advance;
        if (length <= width || IsBlank(code) || i == first) continue;

        int end = atPause > 0 && lengthAtPause >= width * 0.42f              ? atPause
                  : atDescription > 0 && lengthAtDescription >= width * 0.6f ? atDescription
                  : atWord > 0                                               ? atWord
                                                                             : anywhere;
        if (end < 0) {
            end = i;
            whole = false;
        }
        add(first, end);
        first = end;
        i = end - 1;
        length = 0;
        anywhere = atWord = atDescription = atPause = -1;
    }
    add(first, count);
    return whole;
}

float Text::HeightOf(std::size_t lines) const {
    return engine::Font::LineHeight + lineSpacing_ * (static_cast<float>(lines) - 1);
}

bool Text::Fits(float size, Vector2 room) {
    bool whole = BreakLines(wrap_ ? room.x / size : Unlimited);
    if (!whole || HeightOf(lines_.size()) * size > room.y + 0.5f) return false;
    return std::all_of(lines_.begin(), lines_.end(),
                       [&](const Line& line) { return line.width * size <= room.x + 0.5f; });
}

// Leaves out the lines that have no room, and ends the last one, and any that is too long, earlier.
void Text::CutToRoom(float size, Vector2 room) {
    std::size_t count = lines_.size();
    while (count > 1 && HeightOf(count) * size > room.y + 0.5f) --count;
    bool shortened = count < lines_.size();
    lines_.resize(count);

    float dots = overflow_ == TextOverflow::Ellipsis ? 3 * UsedFont().Get('.').advance : 0;
    for (std::size_t i = 0; i < lines_.size(); ++i) {
        Line& line = lines_[i];
        bool cut = shortened && i + 1 == lines_.size();
        if (!cut && line.width * size <= room.x + 0.5f) continue;
        while (line.end > line.first &&
               ((line.width + dots) * size > room.x + 0.5f || IsBlank(letters_[line.end - 1].code)))
            line.width -= letters_[--line.end].glyph.advance;
        line.width += dots;
        line.dots = dots > 0;
    }
}

void Text::LayOut() {
    ReadLetters();
    Rect rect = GetTransform().LocalRect();
    if (!layoutDirty_ && rect == laidOutIn_) return;  // hidden texts don't hear that it has changed
    laidOutIn_ = rect;
    rect = {rect.x + margins_.left, rect.y + margins_.bottom, rect.width - margins_.left - margins_.right,
            rect.height - margins_.bottom - margins_.top};
    Vector2 room(std::max(rect.width, 0.0f), std::max(rect.height, 0.0f));

    usedSize_ = std::max(fontSize_, 0.01f);
    if (autoSize_) {
        // The largest half point that fits.
        int low = static_cast<int>(std::ceil(minSize_ * 2)),
            high = static_cast<int>(std::floor(maxSize_ * 2));
        while (low < high) {
            int middle = (low + high + 1) / 2;
            if (Fits(static_cast<float>(middle) / 2, room))
                low = middle;
            else
                high = middle - 1;
        }
        usedSize_ = std::max(static_cast<float>(low) / 2, 0.01f);
    }
    float size = usedSize_;
    float width = wrap_ ? room.x / size : Unlimited;
    const bool whole = BreakLines(width);
    const bool isCentred = static_cast<int>(alignment_) % 3 == 1;
    const bool isChinese = std::ranges::any_of(letters_, IsIdeograph, &Letter::code);
    // Lines that end in the middle of a Chinese phrase are as short as they can be without another one: so
    // none is left with a single ideograph.
    const auto isEven = [this](const Line& line) {
        if (line.end == line.first || line.end >= static_cast<int>(letters_.size())) return true;
        const char32_t last = letters_[line.end - 1].code, next = letters_[line.end].code;
        return next == '\n' || (IsIdeograph(last) && (Closes(last) || IsBlank(next)));
    };
    const bool inPhrase = isChinese && !std::ranges::all_of(lines_, isEven);
    if (whole && isCentred && inPhrase) {
        const std::size_t count = lines_.size();
        for (float narrow = width / 2; width - narrow > 0.1f;) {
            const float middle = (narrow + width) / 2;
            (BreakLines(middle) && lines_.size() == count ? width : narrow) = middle;
        }
        BreakLines(width);
    }
    // Others are set anew, paragraph by paragraph.
    for (std::size_t i = 0, next; whole && isCentred && !inPhrase && i < lines_.size(); i = next) {
        next = i + 1;
        while (next < lines_.size() && letters_[lines_[next].first - 1].code != '\n') ++next;
        if (next == i + 1) continue;
        std::vector<Word> words;
        float length = 0;
        for (int k = lines_[i].first; k < lines_[next - 1].end; ++k) {
            const char32_t code = letters_[k].code;
            const float from = std::exchange(length, length + letters_[k].glyph.advance);
            if (IsBlank(code)) continue;
            const char32_t before = words.empty() ? 0 : words.back().last;
            const bool afterPause = IsIdeograph(before) && Closes(before) && before != U'、' && !Closes(code);
            const bool begins = words.empty() || (isChinese ? afterPause : words.back().end < k);
            if (begins) words.push_back({k, k, from, from, code});
            words.back() = {words.back().first, k + 1, words.back().from, length, code};
        }
        const std::vector<std::size_t> begins = EvenLines(words, next - i, width);
        for (std::size_t line = 0; line < begins.size(); ++line) {
            const Word& from = words[begins[line]];
            const Word& to = words[(line + 1 < begins.size() ? begins[line + 1] : words.size()) - 1];
            lines_[i + line] = {from.first, to.end, to.to - from.from, false};
        }
    }
    if (overflow_ != TextOverflow::Overflow) CutToRoom(size, room);

    int column = static_cast<int>(alignment_) % 3, row = static_cast<int>(alignment_) / 3;
    float height = HeightOf(lines_.size()) * size;
    float top = row == 0 ? rect.Top() : row == 1 ? rect.Center().y + height / 2 : rect.y + height;

    characters_.clear();
    shown_.clear();
    for (std::size_t i = 0; i < lines_.size(); ++i) {
        const Line& line = lines_[i];
        float width = line.width * size;
        float x = column == 0 ? rect.x : column == 1 ? rect.Center().x - width / 2 : rect.Right() - width;
        float low = top - HeightOf(i + 1) * size;
        auto show = [&](const Letter& letter) {
            float advance = letter.glyph.advance * size;
            characters_.push_back(
                {letter.code, static_cast<int>(i), {x, low, advance, engine::Font::LineHeight * size}});
            shown_.push_back(letter);
            x += advance;
        };
        for (int k = line.first; k < line.end; ++k) show(letters_[k]);
        if (!line.dots) continue;
        Letter dot{'.', {}, false, UsedFont().Get('.')};
        if (line.end > line.first) {
            dot.color = letters_[line.end - 1].color;
            dot.colored = letters_[line.end - 1].colored;
        }
        for (int k = 0; k < 3; ++k) show(dot);
    }
    layoutDirty_ = false;
}

// Layer by layer: nothing of one letter covers the face of another.
void Text::BuildMesh(Mesh& mesh) {
    LayOut();
    float size = usedSize_, descent = UsedFont().Descent() * size;
    const float pixels = FontData::FieldSize / size;  // of the letters' fields, for one unit

    // Both in pixels of the field, of whose margin only what is needed is drawn.
    struct Edge {
        float grown = 0, soft = 0;
    };
    auto add = [&](std::size_t number, Vector2 offset, Color32 color, Edge edge) {
        const engine::Font::Character& glyph = shown_[number].glyph;
        if (glyph.uv.width <= 0) return false;
        float spare = std::max(FontData::Spread - 2 - edge.grown - edge.soft / 2, 0.0f) / FontData::FieldSize;
        Vector2 cut = Vector2(spare) / glyph.place.Size();
        const Rect& line = characters_[number].place;
        Rect place{line.x + (glyph.place.x + spare) * size + offset.x,
                   line.y + descent + (glyph.place.y + spare) * size + offset.y,
                   (glyph.place.width - 2 * spare) * size, (glyph.place.height - 2 * spare) * size};
        Rect uv{glyph.uv.x + cut.x * glyph.uv.width, glyph.uv.y + cut.y * glyph.uv.height,
                glyph.uv.width * (1 - 2 * cut.x), glyph.uv.height * (1 - 2 * cut.y)};
        int first = mesh.VertexCount();
        mesh.AddQuad(place, uv, color);
        for (int i = 0; i < 4; ++i) {
            mesh.vertices[first + i].uv.z = edge.grown;
            mesh.vertices[first + i].uv.w = edge.soft;
        }
        return true;
    };
    const float alpha = FadesAsOne() ? 1 : std::clamp(color_.a, 0.0f, 1.0f);
    auto beneath = [&](const Layer& layer) {
        const engine::Color& color = layer.color;
        Edge edge;
        edge.grown = std::min(layer.grown * pixels, 0.1f * FontData::FieldSize);
        edge.soft = std::clamp(layer.soft * pixels, 0.0f, 2 * (FontData::Spread - 0.5f - edge.grown));
        for (std::size_t i = 0; color.a > 0 && i < shown_.size(); ++i) add(i, layer.offset, color, edge);
    };
    for (const Layer& layer : layers_) beneath(layer);
    if (outlineWidth_ > 0) beneath({{0, 0}, outlineColor_, outlineWidth_});

    for (std::size_t i = 0; i < shown_.size(); ++i) {
        Color32 color = color_.WithAlpha(alpha);
        if (shown_[i].colored) {
            color = shown_[i].color;
            color.a = static_cast<std::uint8_t>(static_cast<float>(color.a) * alpha);
        }
        int first = mesh.VertexCount();
        characters_[i].firstVertex = showsFace_ && add(i, {0, 0}, color, {}) ? first : -1;
    }
}

std::shared_ptr<Texture> Text::MainTexture() const {
    return UsedFont().GetTexture();
}

float Text::FontSize() {
    if (!autoSize_) return fontSize_;
    LayOut();
    return usedSize_;
}

float Text::PreferredWidth() {
    ReadLetters();
    layoutDirty_ = true;
    BreakLines(Unlimited);
    float widest = 0;
    for (const Line& line : lines_) widest = std::max(widest, line.width);
    return widest * (autoSize_ ? maxSize_ : fontSize_) + margins_.left + margins_.right;
}

float Text::PreferredHeight(float width) {
    ReadLetters();
    layoutDirty_ = true;
    float size = std::max(autoSize_ ? maxSize_ : fontSize_, 0.01f);
    BreakLines(wrap_ ? std::max(width - margins_.left - margins_.right, 0.0f) / size : Unlimited);
    return HeightOf(lines_.size()) * size + margins_.bottom + margins_.top;
}

Rect Text::TextBounds() {
    LayOut();
    constexpr float Margin = static_cast<float>(FontData::Spread) / FontData::FieldSize;
    float descent = UsedFont().Descent() * usedSize_;
    Vector2 low(Unlimited), high(-Unlimited);
    for (std::size_t i = 0; i < shown_.size(); ++i) {
        const Rect& glyph = shown_[i].glyph.place;
        if (glyph.width <= 0) continue;
        Vector2 pen(characters_[i].place.x, characters_[i].place.y + descent);
        low = glm::min(low, pen + Vector2(glyph.x + Margin, glyph.y + Margin) * usedSize_);
        high = glm::max(high, pen + Vector2(glyph.Right() - Margin, glyph.Top() - Margin) * usedSize_);
    }
    if (low.x > high.x) return {};
    return {low.x, low.y, high.x - low.x, high.y - low.y};
}

int Text::LineCount() {
    LayOut();
    return static_cast<int>(lines_.size());
}

const std::vector<Text::Character>& Text::Characters() {
    DrawnMesh();
    LayOut();
    return characters_;
}

void Text::Bind(Binder& bind) {
    Graphic::Bind(bind);
    bind("text", text_);
    bind("font", font_);
    bind("fontSize", fontSize_);
    bind("autoSize", autoSize_);
    bind("minSize", minSize_);
    bind("maxSize", maxSize_);
    bind("wrap", wrap_);
    bind("rich", rich_);
    bind("overflow", overflow_);
    bind("align", alignment_);
    bind("lineSpacing", lineSpacing_);
    bind("margins", margins_);
    bind("outline", outlineWidth_);
    bind("outlineColor", outlineColor_);
    bind("layer", layers_);
    bind("showsFace", showsFace_);
}

void Text::Layer::Bind(Binder& bind) {
    bind("offset", offset);
    bind("color", color);
    bind("grown", grown);
    bind("soft", soft);
}

}  // namespace engine
