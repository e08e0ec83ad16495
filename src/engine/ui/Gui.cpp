#include "engine/ui/Gui.h"

#include <imgui.h>
#include <imgui_internal.h>
#include <SDL.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <fstream>
#include <iterator>
#include <map>
#include <set>

#include "engine/core/Clock.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/render/FontData.h"
#include "engine/scene/Component.h"
#include "engine/scene/Frame.h"
#include "engine/scene/FrameCallbacks.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"

namespace engine {
namespace {

constexpr float AtlasSize = 32;  // of the letters

// One panel is one window of the library, as large as what it drew in the frame before: what lies beside it
// can still be clicked.
struct Panel {
    ImGuiWindow* window = nullptr;
    int depth = 0;
    bool drawn = false;  // in this frame
    ImVec2 min{0, 0}, max{0, 0}, nextMin{0, 0}, nextMax{0, 0};
};

// The library is started by the first panel. Its font holds the characters that panels have shown so far;
// after a new one it is made again for the next frame.
struct Library {
    std::vector<char> fontFile;
    std::set<ImWchar> characters;
    bool fontDirty = true, inFrame = false;
    std::map<int, Panel> panels;  // by the component's object
    Panel* current = nullptr;
    std::shared_ptr<Texture> font;
    std::vector<std::shared_ptr<Texture>> textures;  // of this frame
    Drawing drawing;

    Library();
    void BeginFrame();
    void EndFrame();
    void MakeFont();
    void Learn(const std::string& text);
};

std::unique_ptr<Library>& Started() {
    static std::unique_ptr<Library> library;
    return library;
}
Library& The() {
    if (!Started()) Started() = std::make_unique<Library>();
    return *Started();
}

const bool joined = [] {
    Frame::On(Phase::Draw, [] {
        FrameCallbacks::Run(FrameCallbacks::Gui);
        if (Started()) Started()->EndFrame();
    });
    return Reset::Also([] {
        if (!Started()) return;
        ImGui::DestroyContext();
        Started() = nullptr;
    });
}();

Library::Library() {
    ImGui::CreateContext();
    ImGuiIO& io = ImGui::GetIO();
    io.IniFilename = nullptr;
    ImVec4* colors = ImGui::GetStyle().Colors;
    colors[ImGuiCol_ScrollbarBg] = ImVec4(0.08f, 0.10f, 0.29f, 1);
    colors[ImGuiCol_ScrollbarGrab] = ImVec4(0.60f, 0.65f, 0.94f, 1);
    const std::pair<ImGuiKey, KeyCode> keys[] = {{ImGuiKey_Tab, KeyCode::Tab},
                                                 {ImGuiKey_LeftArrow, KeyCode::Left},
                                                 {ImGuiKey_RightArrow, KeyCode::Right},
                                                 {ImGuiKey_UpArrow, KeyCode::Up},
                                                 {ImGuiKey_DownArrow, KeyCode::Down},
                                                 {ImGuiKey_Home, KeyCode::Home},
                                                 {ImGuiKey_End, KeyCode::End},
                                                 {ImGuiKey_Delete, KeyCode::Delete},
                                                 {ImGuiKey_Backspace, KeyCode::Backspace},
                                                 {ImGuiKey_Enter, KeyCode::Return},
                                                 {ImGuiKey_Escape, KeyCode::Escape},
                                                 {ImGuiKey_Space, KeyCode::Space}};
    for (auto& [theirs, ours] : keys) io.KeyMap[theirs] = static_cast<int>(ours);
    std::ifstream file(FontFile::Chinese().path, std::ios::binary);
    fontFile.assign(std::istreambuf_iterator<char>(file), {});
    for (ImWchar code = ' '; code < 0x7F; ++code) characters.insert(code);
}

void Library::Learn(const std::string& text) {
    for (const char* at = text.data(); at < text.data() + text.size();) {
        unsigned code = 0;
        at += std::max(ImTextCharFromUtf8(&code, at, text.data() + text.size()), 1);
        if (code >= ' ' && code <= 0xFFFF && characters.insert(static_cast<ImWchar>(code)).second)
            fontDirty = true;
    }
}

void Library::MakeFont() {
    fontDirty = false;
    ImFontAtlas& atlas = *ImGui::GetIO().Fonts;
    atlas.Clear();
    ImVector<ImWchar> ranges;
    for (ImWchar code : characters) {
        ranges.push_back(code);
        ranges.push_back(code);
    }
    ranges.push_back(0);
    ImFontConfig config;
    config.FontDataOwnedByAtlas = false;
    config.FontNo = FontFile::Chinese().face;
    config.OversampleH = 1;
    if (fontFile.empty()) {
        atlas.AddFontDefault();
    } else {
        atlas.AddFontFromMemoryTTF(fontFile.data(), static_cast<int>(fontFile.size()), AtlasSize, &config,
                                   ranges.Data);
    }
    unsigned char* pixels;
    int width, height;
    atlas.GetTexDataAsRGBA32(&pixels, &width, &height);
    font = Texture::FromPixels(width, height, {pixels, static_cast<std::size_t>(width) * height * 4});
    atlas.SetTexID(font.get());
}

void Library::BeginFrame() {
    if (inFrame) return;
    inFrame = true;
    if (fontDirty) MakeFont();
    textures.assign(1, font);

    ImGuiIO& io = ImGui::GetIO();
    const Input& input = Input::App();
    const Vector2 screen = Screen::App().Size();
    io.DisplaySize = {screen.x, screen.y};
    io.DeltaTime = std::max(Clock::UnscaledDelta(), 0.0001f);
    io.MousePos = {input.PointerPosition().x, screen.y - input.PointerPosition().y};
    std::fill(std::begin(io.MouseDown), std::end(io.MouseDown), false);
    for (const Touch& touch : input.Touches())
        if (touch.phase != TouchPhase::Ended && touch.phase != TouchPhase::Cancelled && touch.button < 3)
            io.MouseDown[touch.button] = true;
    io.MouseWheel = input.Wheel();
    for (int key = 0; key <= static_cast<int>(KeyCode::Z); ++key)
        io.KeysDown[key] =
            input.KeyHeld(static_cast<KeyCode>(key)) || input.KeyPressed(static_cast<KeyCode>(key));
    if (!input.Typed().empty()) io.AddInputCharactersUTF8(input.Typed().c_str());
    ImGui::NewFrame();
}

void Library::EndFrame() {
    Drawing& result = drawing;
    result.positions.clear();
    result.looks.clear();
    result.indices.clear();
    result.batches.clear();
    if (!result.pieces.empty()) ++result.version;
    result.pieces.clear();
    if (!std::exchange(inFrame, false)) {
        panels.clear();
        return;
    }

    std::erase_if(panels, [](const auto& entry) { return !entry.second.drawn; });
    std::vector<std::pair<int, Panel*>> order;  // the deepest first
    for (auto& [number, panel] : panels) order.emplace_back(-panel.depth, &panel);
    std::sort(order.begin(), order.end());
    for (auto& [depth, panel] : order) {
        ImGui::BringWindowToDisplayFront(panel->window);
        panel->drawn = false;
        panel->min = panel->nextMin;
        panel->max = panel->nextMax;
    }
    ImGui::Render();

    const ImDrawData& data = *ImGui::GetDrawData();
    const float height = data.DisplaySize.y;
    for (int i = 0; i < data.CmdListsCount; ++i) {
        const ImDrawList& list = *data.CmdLists[i];
        const auto firstVertex = static_cast<std::uint32_t>(result.positions.size());
        const auto firstIndex = static_cast<int>(result.indices.size());
        for (const ImDrawVert& vertex : list.VtxBuffer) {
            Color32 color;
            std::memcpy(&color, &vertex.col, sizeof color);
            result.positions.emplace_back(vertex.pos.x, height - vertex.pos.y);
            result.looks.push_back({{vertex.uv.x, vertex.uv.y, 0, 0}, color, {}});
        }
        for (ImDrawIdx index : list.IdxBuffer) result.indices.push_back(firstVertex + index);
        for (const ImDrawCmd& command : list.CmdBuffer) {
            if (command.ElemCount == 0) continue;
            Drawing::Batch& batch = result.batches.emplace_back();
            batch.textures[0] =
                *std::ranges::find(textures, command.GetTexID(), [](auto& texture) { return texture.get(); });
            batch.textureCount = 1;
            const ImVec4& clip = command.ClipRect;
            auto pixel = [](float place) { return static_cast<int>(std::lround(place)); };
            batch.clip = 0;
            batch.clipRect = {pixel(clip.x), pixel(height - clip.w), pixel(clip.z), pixel(height - clip.y)};
            batch.firstPiece = static_cast<int>(result.pieces.size());
            batch.pieceCount = 1;
            Drawing::Piece& piece = result.pieces.emplace_back();
            piece.owner = command.GetTexID();
            piece.bounds = batch.clipRect;
            piece.firstIndex = firstIndex + static_cast<int>(command.IdxOffset);
            piece.indexCount = static_cast<int>(command.ElemCount);
            for (int k = piece.firstIndex; k < piece.firstIndex + piece.indexCount; ++k) {
                const std::uint32_t vertex = result.indices[k];
                const Drawing::Look& look = result.looks[vertex];
                piece.look = Mix(piece.look, std::bit_cast<std::uint64_t>(result.positions[vertex]));
                piece.look = Mix(piece.look, std::bit_cast<std::uint64_t>(Vector2(look.uv.x, look.uv.y)));
                piece.look = Mix(piece.look, std::bit_cast<std::uint32_t>(look.color));
            }
        }
    }
    ++result.positionsVersion;
    ++result.looksVersion;
    ++result.indicesVersion;
}

std::string& OwnClipboard() {
    static std::string text;
    return text;
}

constexpr ImU32 ActiveButton = IM_COL32(217, 140, 26, 255);

ImU32 Packed(const Color32& color) {
    return IM_COL32(color.r, color.g, color.b, color.a);
}
ImVec2 Min(const Rect& rect) {
    return {rect.x, rect.y};
}
ImVec2 Max(const Rect& rect) {
    return {rect.Right(), rect.Top()};
}

// The library makes fields and boxes as high as their text with its padding.
struct Height {
    explicit Height(float pixels) {
        const float padding = std::max((pixels - ImGui::GetFontSize()) / 2, 0.0f);
        ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, {std::min(padding, 8.0f), padding});
    }
    ~Height() { ImGui::PopStyleVar(); }
};

}  // namespace

const Drawing& Gui::Drawn() {
    static const Drawing nothing;
    return Started() ? Started()->drawing : nothing;
}

Gui::Gui(const Component& owner, int depth, Vector2 canvas) {
    Library& library = The();
    library.BeginFrame();
    const Vector2 screen = Screen::App().Size();
    if (canvas.x > 0 && canvas.y > 0) scale_ = std::min(screen.x / canvas.x, screen.y / canvas.y);
    spaces_.push_back({{0, 0}, false});

    const int number = owner.Object().Id();
    Panel& panel = library.panels[number];
    panel.depth = depth;
    panel.drawn = true;
    panel.nextMin = {screen.x, screen.y};
    panel.nextMax = {0, 0};
    library.current = &panel;
    const bool known = panel.max.x > panel.min.x;
    const ImVec2 min = known ? panel.min : ImVec2(0, 0), max = known ? panel.max : ImVec2(screen.x, screen.y);
    ImGui::SetNextWindowPos(min);
    ImGui::SetNextWindowSize({max.x - min.x, max.y - min.y});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {0, 0});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowBorderSize, 0);
    ImGui::PushStyleVar(ImGuiStyleVar_WindowMinSize, {1, 1});
    ImGui::Begin(("panel " + std::to_string(number)).c_str(), nullptr,
                 ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove | ImGuiWindowFlags_NoSavedSettings |
                     ImGuiWindowFlags_NoBackground | ImGuiWindowFlags_NoBringToFrontOnFocus |
                     ImGuiWindowFlags_NoNav | ImGuiWindowFlags_NoScrollWithMouse);
    ImGui::PopStyleVar(3);
    panel.window = ImGui::GetCurrentWindow();
}

Gui::~Gui() {
    while (spaces_.size() > 1) EndSpace();
    ImGui::End();
}

Vector2 Gui::ScreenSize() const {
    return Screen::App().Size() / scale_;
}

Rect Gui::Reserve(const Rect& place) {
    const Vector2 corner = spaces_.back().corner + Vector2(place.x, place.y) * scale_;
    const Rect pixels{corner.x, corner.y, place.width * scale_, place.height * scale_};
    Library& library = The();
    Panel& panel = *library.current;
    panel.nextMin = {std::min(panel.nextMin.x, pixels.x), std::min(panel.nextMin.y, pixels.y)};
    panel.nextMax = {std::max(panel.nextMax.x, pixels.Right()), std::max(panel.nextMax.y, pixels.Top())};
    ImGui::SetCursorScreenPos(Min(pixels));
    ImGui::SetWindowFontScale(fontSize_ * scale_ / AtlasSize);
    return pixels;
}

std::string Gui::Named(const std::string& text, std::string name) {
    The().Learn(text);
    if (name.empty()) name = std::to_string(++spaces_.back().controls);
    return text + "###" + name;
}

void Gui::Box(const Rect& place, const std::string& text) {
    const Rect pixels = Reserve(place);
    ImDrawList& list = *ImGui::GetWindowDrawList();
    list.AddRectFilled(Min(pixels), Max(pixels), ImGui::GetColorU32(ImGuiCol_WindowBg), 6 * scale_);
    list.AddRect(Min(pixels), Max(pixels), ImGui::GetColorU32(ImGuiCol_Border), 6 * scale_);
    if (!text.empty()) Label({place.x + 8, place.y + 4, place.width - 16, place.height - 8}, text);
}

void Gui::Fill(const Rect& place, const Color& color) {
    const Rect pixels = Reserve(place);
    ImGui::GetWindowDrawList()->AddRectFilled(Min(pixels), Max(pixels), Packed(color));
}

void Gui::Label(const Rect& place, const std::string& text, Vector2 align) {
    const Rect pixels = Reserve(place);
    The().Learn(text);
    const ImVec4 clip(pixels.x, pixels.y, pixels.Right(), pixels.Top());
    ImVec2 corner = Min(pixels);
    if (align.x > 0 || align.y > 0) {
        const Vector2 size = TextSize(text, place.width) * scale_;
        corner.x += std::max(pixels.width - size.x, 0.0f) * align.x;
        corner.y += std::max(pixels.height - size.y, 0.0f) * align.y;
    }
    ImGui::GetWindowDrawList()->AddText(ImGui::GetFont(), fontSize_ * scale_, corner, Packed(color_),
                                        text.data(), text.data() + text.size(), pixels.width, &clip);
}

bool Gui::Button(const Rect& place, const std::string& text, const ButtonLook& look) {
    const Rect pixels = Reserve(place);
    if (look.active) ImGui::PushStyleColor(ImGuiCol_Button, ActiveButton);
    ImGui::BeginDisabled(!look.enabled);
    const bool clicked = ImGui::Button(Named(text, look.name).c_str(), {pixels.width, pixels.height});
    ImGui::EndDisabled();
    if (look.active) ImGui::PopStyleColor();
    if (look.picture) {
        const float side = std::min(place.width, place.height) * 0.7f;
        const float x = text.empty() ? (place.width - side) / 2 : (place.height - side) / 2;
        Picture({place.x + x, place.y + (place.height - side) / 2, side, side}, look.picture,
                look.enabled ? 1 : 0.4f);
    }
    return clicked;
}

bool Gui::Tap(const Rect& place) {
    const Rect pixels = Reserve(place);
    return ImGui::InvisibleButton(Named("").c_str(), {pixels.width, pixels.height});
}

bool Gui::Toggle(const Rect& place, const std::string& text, bool on) {
    const Height height(Reserve(place).height);
    ImGui::Checkbox(Named(text).c_str(), &on);
    return on;
}

float Gui::Slider(const Rect& place, float value, float min, float max) {
    const Rect pixels = Reserve(place);
    const Height height(pixels.height);
    ImGui::SetNextItemWidth(pixels.width);
    ImGui::SliderFloat(Named("").c_str(), &value, min, max, "%.1f");
    return value;
}

std::string Gui::TextField(const Rect& place, std::string text, int maxLength) {
    const Rect pixels = Reserve(place);
    The().Learn(text);
    // A character takes up to four bytes.
    std::vector<char> buffer(std::max<std::size_t>(static_cast<std::size_t>(maxLength) * 4, text.size()) + 1);
    std::copy(text.begin(), text.end(), buffer.begin());
    const Height height(pixels.height);
    ImGui::SetNextItemWidth(pixels.width);
    const std::string name = "###field " + std::to_string(++spaces_.back().fields);
    if (!ImGui::InputText(name.c_str(), buffer.data(), buffer.size())) return text;
    std::string result = buffer.data();
    int length = 0;
    for (std::size_t i = 0; i < result.size(); ++i)
        if ((result[i] & 0xC0) != 0x80 && ++length > maxLength) result.resize(i);
    return result;
}

void Gui::Picture(const Rect& place, const std::shared_ptr<Sprite>& sprite, float alpha) {
    if (!sprite) return;
    const Rect pixels = Reserve(place);
    auto& textures = The().textures;
    textures.push_back(sprite->GetTexture());
    const Vector2 stretch = pixels.Size() / sprite->Size();
    const Edges &margin = sprite->TrimmedMargins(), &border = sprite->Border();
    const Rect &uv = sprite->Uv(), &part = sprite->TextureRect();

    // Borders keep their width: three columns and rows, or one when there are none. Between the borders half
    // a pixel is left out, or they would run into what is stretched.
    const Vector2 pixel = uv.Size() / part.Size();
    const float x[] = {pixels.x + margin.left * stretch.x, pixels.x + border.left * scale_,
                       pixels.Right() - border.right * scale_, pixels.Right() - margin.right * stretch.x};
    const float y[] = {pixels.y + margin.top * stretch.y, pixels.y + border.top * scale_,
                       pixels.Top() - border.bottom * scale_, pixels.Top() - margin.bottom * stretch.y};
    const float u[] = {uv.x, uv.x + border.left * pixel.x, uv.Right() - border.right * pixel.x, uv.Right()};
    const float v[] = {uv.Top(), uv.Top() - border.top * pixel.y, uv.y + border.bottom * pixel.y, uv.y};
    const int step = border == Edges() ? 3 : 1;
    for (int row = 0; row < 3; row += step) {
        for (int column = 0; column < 3; column += step) {
            const Vector2 inset(step == 1 && column == 1 ? pixel.x / 2 : 0,
                                step == 1 && row == 1 ? pixel.y / 2 : 0);
            ImGui::GetWindowDrawList()->AddImage(
                textures.back().get(), {x[column], y[row]}, {x[column + step], y[row + step]},
                {u[column] + inset.x, v[row] - inset.y},
                {u[column + step] - inset.x, v[row + step] + inset.y}, Packed(Color(1, 1, 1, alpha)));
        }
    }
}

void Gui::Tooltip(const std::string& text) {
    The().Learn(text);
    if (!ImGui::IsItemHovered()) return;
    ImGui::BeginTooltip();
    ImGui::SetWindowFontScale(fontSize_ * scale_ / AtlasSize);
    ImGui::TextUnformatted(text.data(), text.data() + text.size());
    ImGui::EndTooltip();
}

Vector2 Gui::TextSize(const std::string& text, float width) const {
    The().Learn(text);
    const ImVec2 size =
        ImGui::GetFont()->CalcTextSizeA(fontSize_, FLT_MAX, width, text.data(), text.data() + text.size());
    return {size.x, size.y};
}

void Gui::BeginRows(const Rect& area, float spacing) {
    rows_ = area;
    spacing_ = spacing;
    cursor_ = {area.x, area.y};
    rowHeight_ = 0;
}

Rect Gui::Next(float width, float height) {
    if (cursor_.x > rows_.x && cursor_.x + width > rows_.Right()) NewRow();
    const Rect place{cursor_.x, cursor_.y, width, height};
    cursor_.x += width + spacing_;
    rowHeight_ = std::max(rowHeight_, height);
    return place;
}

void Gui::NewRow() {
    cursor_ = {rows_.x, cursor_.y + rowHeight_ + spacing_};
    rowHeight_ = 0;
}

Vector2 Gui::BeginScroll(const Rect& view, Vector2 content, Vector2 position, float barWidth) {
    const Rect pixels = Reserve(view);
    const float step = 3 * fontSize_;
    ImGui::SetNextWindowContentSize({content.x * scale_, content.y * scale_});
    ImGui::SetNextWindowScroll({position.x * scale_, position.y * scale_});
    ImGui::PushStyleVar(ImGuiStyleVar_ScrollbarSize, barWidth * scale_);
    ImGui::SetWindowFontScale(1);  // the texts within are scaled by both
    ImGui::BeginChild(Named("").c_str(), {pixels.width, pixels.height}, false,
                      (barWidth > 0 ? ImGuiWindowFlags_HorizontalScrollbar : ImGuiWindowFlags_NoScrollbar) |
                          ImGuiWindowFlags_NoScrollWithMouse | ImGuiWindowFlags_NoNav);
    ImGui::PopStyleVar();
    const Vector2 scrolled(ImGui::GetScrollX(), ImGui::GetScrollY());
    spaces_.push_back({Vector2(pixels.x, pixels.y) - scrolled, true});
    Vector2 result = scrolled / scale_;
    if (ImGui::IsWindowHovered()) result.y = std::max(result.y - ImGui::GetIO().MouseWheel * step, 0.0f);
    return result;
}

Rect Gui::BeginWindow(Rect place, const std::string& title) {
    const float bar = fontSize_ * 1.5f;
    Box(place);
    const Rect pixels = Reserve({place.x, place.y, place.width, bar});
    const std::string name = Named("");
    ImGui::InvisibleButton(name.c_str(), {pixels.width, pixels.height});
    if (ImGui::IsItemActive()) {
        place.x += ImGui::GetIO().MouseDelta.x / scale_;
        place.y += ImGui::GetIO().MouseDelta.y / scale_;
    }
    ImGui::GetWindowDrawList()->AddRectFilled(Min(pixels), Max(pixels),
                                              ImGui::GetColorU32(ImGuiCol_TitleBgActive));
    Label({place.x + 8, place.y + 4, place.width - 16, bar - 4}, title);
    ImGui::PushID(name.c_str());
    spaces_.push_back({spaces_.back().corner + Vector2(place.x, place.y) * scale_, false});
    return place;
}

void Gui::EndSpace() {
    if (spaces_.size() < 2) return;
    spaces_.back().scrolls ? ImGui::EndChild() : ImGui::PopID();
    spaces_.pop_back();
}

void Gui::SetClipboard(const std::string& text) {
    OwnClipboard() = text;
    if (SDL_WasInit(SDL_INIT_VIDEO)) SDL_SetClipboardText(text.c_str());
}

std::string Gui::Clipboard() {
    if (!SDL_WasInit(SDL_INIT_VIDEO)) return OwnClipboard();
    const std::unique_ptr<char, decltype(&SDL_free)> text(SDL_GetClipboardText(), SDL_free);
    return text ? text.get() : "";
}

void Gui::ClearFocus() {
    if (Started()) ImGui::ClearActiveID();
}

}  // namespace engine
