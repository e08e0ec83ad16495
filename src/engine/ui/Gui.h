// Plain controls for developers' panels, drawn above all canvases of the app. They are not kept anywhere:
// what OnGui draws is there for this frame, and a control answers inside the call.
//
//     void LightTest::OnGui() {
//         Gui gui(*this, 0, {900, 680});
//         gui.Box({0, 0, 900, 680});
//         gui.Label({20, 12, 650, 40}, "棋盘灯效测试");
//         if (gui.Button({710, 10, 170, 45}, "关闭")) Close();
//         color = gui.TextField({20, 80, 200, 45}, color, 6);
//     }
//
// Places count from the upper left corner, y down. A canvas size given at the start is fitted into the
// screen; without one the units are pixels. Of two panels that overlap the one with the smaller depth is in
// front.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/render/Drawing.h"
#include "engine/render/Sprite.h"

namespace engine {

class Component;

class Gui {
public:
    explicit Gui(const Component& owner, int depth = 0, Vector2 canvas = {0, 0});
    ~Gui();
    Gui(const Gui&) = delete;

    Vector2 ScreenSize() const;                            // in its units
    void SetFontSize(float size) { fontSize_ = size; }     // 24 at first
    void SetColor(const Color& color) { color_ = color; }  // of labels; white at first

    void Box(const Rect& place, const std::string& text = {});
    void Label(const Rect& place, const std::string& text);  // breaks its lines at the right edge
    bool Button(const Rect& place, const std::string& text);
    bool Toggle(const Rect& place, const std::string& text,
                bool on);  // gives what it is now, as the next ones do
    float Slider(const Rect& place, float value, float min, float max);
    std::string TextField(const Rect& place, std::string text, int maxLength = 255);
    void Picture(const Rect& place, const std::shared_ptr<Sprite>& sprite);

    // How large a text is; with a width its lines break there.
    Vector2 TextSize(const std::string& text, float width = 0) const;

    // Rows that lay themselves out: each place follows the one before to the right, a new row begins below.
    void BeginRows(const Rect& area, float spacing = 4);
    Rect Next(float width, float height);
    void NewRow();

    // Up to the end places count from the content's corner. Gives the position scrolled to.
    Vector2 BeginScroll(const Rect& view, Vector2 content, Vector2 position);
    void EndScroll() { EndSpace(); }

    // A window with a title that can be dragged. Gives its place; up to the end places count from its corner.
    Rect BeginWindow(Rect place, const std::string& title);
    void EndWindow() { EndSpace(); }

    // No text field has the keyboard any more.
    static void ClearFocus();

    // What was drawn in this frame; for the window that shows the app.
    static const Drawing& Drawn();

private:
    Rect Reserve(const Rect& place);                   // in pixels; remembers how far the panel reaches
    std::string Named(const std::string& text) const;  // each control needs a name of its own

    // Where places count from, in pixels: the screen's corner, then those of the scroll views and windows
    // that are open.
    struct Space {
        Vector2 corner;
        bool scrolls;
    };
    void EndSpace();

    float scale_ = 1, fontSize_ = 24;
    Color color_;
    std::vector<Space> spaces_;
    Rect rows_;
    Vector2 cursor_{0, 0};
    float rowHeight_ = 0, spacing_ = 0;
};

}  // namespace engine
