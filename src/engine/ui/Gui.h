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
    void Fill(const Rect& place, const Color& color);

    // Breaks its lines at the right edge. It begins in the upper left corner; {0.5, 0.5} is the middle,
    // {1, 1} the lower right corner.
    void Label(const Rect& place, const std::string& text, Vector2 align = {0, 0});

    // The picture stands before the text, or alone in the middle.
    struct ButtonLook {
        std::shared_ptr<Sprite> picture = nullptr;
        bool active = false;    // it stands for what is chosen or goes on
        bool enabled = true;    // else it is pale and never clicked
        std::string name = {};  // keeps a press while controls come and go before the button
    };
    bool Button(const Rect& place, const std::string& text, const ButtonLook& look);
    bool Button(const Rect& place, const std::string& text) { return Button(place, text, {}); }
    bool Tap(const Rect& place);  // a button of which nothing is seen, over what was drawn there
    bool Toggle(const Rect& place, const std::string& text,
                bool on);  // gives what it is now, as the next ones do
    float Slider(const Rect& place, float value, float min, float max);
    std::string TextField(const Rect& place, std::string text, int maxLength = 255);
    void Picture(const Rect& place, const std::shared_ptr<Sprite>& sprite, float alpha = 1);

    // What the control before is for, shown while the pointer is over it.
    void Tooltip(const std::string& text);

    // How large a text is; with a width its lines break there.
    Vector2 TextSize(const std::string& text, float width = 0) const;

    // Rows that lay themselves out: each place follows the one before to the right, a new row begins below.
    void BeginRows(const Rect& area, float spacing = 4);
    Rect Next(float width, float height);
    void NewRow();

    // Up to the end places count from the content's corner. Gives the position scrolled to. Bars stand where
    // the content is larger than the view; 0 is for none.
    Vector2 BeginScroll(const Rect& view, Vector2 content, Vector2 position, float barWidth = 48);
    void EndScroll() { EndSpace(); }

    // A window with a title that can be dragged. Gives its place; up to the end places count from its corner.
    Rect BeginWindow(Rect place, const std::string& title);

    // What people paste elsewhere. Without a window it stays within the app.
    static void SetClipboard(const std::string& text);
    static std::string Clipboard();

    // No text field has the keyboard any more.
    static void ClearFocus();

    // What was drawn in this frame; for the window that shows the app.
    static const Drawing& Drawn();

private:
    Rect Reserve(const Rect& place);  // in pixels; remembers how far the panel reaches
    std::string Named(const std::string& text, std::string name = {});  // each control needs one of its own

    // Where places count from, in pixels: the screen's corner, then those of the scroll views and windows
    // that are open. Each counts its own controls, and its text fields apart: a field keeps its name, and so
    // the keyboard, while rows or buttons before it come and go.
    struct Space {
        Vector2 corner;
        bool scrolls;
        int controls = 0, fields = 0;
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
