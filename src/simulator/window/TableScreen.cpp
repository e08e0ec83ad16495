/*
 * Copies the simulated table's state once a frame and draws lamps, card reader and link from it,
 * while the parts read the same copy through View. Open has to come first: without a simulator
 * OnUpdate leaves everything as it is. Texts and square titles change only in SetEnglish. After
 * the toys have moved, OnLateUpdate puts them in drawing order.
 */
#include "simulator/window/TableScreen.h"

#include <algorithm>
#include <cmath>

#include "engine/assets/Catalogue.h"
#include "engine/assets/TextAsset.h"
#include "engine/core/Json.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "simulator/window/Fixtures.h"
#include "simulator/window/Ring.h"
#include "simulator/window/Toys.h"

namespace simulator {

using namespace engine;

namespace {

// What the table shows of a row of the game's squares.
struct SquareRow {
    std::string name, name2, icon;
    template <class Visitor>
    void Members(Visitor& visit) {
        visit("name", name);
        visit("name2", name2);
        visit("icon", icon);
    }
};

}  // namespace

void Shine(Graphic& light, Rgb color, float strength) {
    constexpr float Bright = 0.8f;  // from here on a colour is shown as it is
    const float most = static_cast<float>(std::max({color.r, color.g, color.b})) / 255;
    Color shown{0, 0, 0, 0};
    if (most > 0) {
        const float full = 255 * std::min(most / Bright, 1.0f);
        shown = {static_cast<float>(color.r) / full, static_cast<float>(color.g) / full,
                 static_cast<float>(color.b) / full, strength * std::pow(full / 255, 0.6f)};
    }
    if (light.Color() != shown) light.SetColor(shown);
}

void TableScreen::Icon::Bind(Binder& bind) {
    bind("square", square);
    bind("sprite", sprite);
    // Without it the string stays empty, and SetEnglish takes the game's name2.
    bind.Optional("english", english);
}

void TableScreen::Bind(Binder& bind) {
    bind("icon", icons_);
    bind("batteries", batteries_);
    bind("faces", faces);
    bind("squares", squares_);
    bind("glows", glows_);
    bind("toys", toys_);
    bind("reader", reader_);
    bind("link", link_);
}

// Only the address is kept, so the simulator must outlive the updates of this screen. Both lists
// are in the order of the square numbers, and glows_ needs at least as many entries as squares_.
void TableScreen::Open(Simulator& simulator) {
    simulator_ = &simulator;
    for (std::size_t i = 0; i < squares_.size(); ++i) {
        const Vector2 center = SquareCenter(static_cast<int>(i));
        squares_[i]->GetTransform().SetAnchoredPosition(center);
        glows_[i]->GetTransform().SetAnchoredPosition(center);
    }
}

void TableScreen::SetEnglish(bool english) {
    for (TableCaption* caption : Object().GetAllInChildren<TableCaption>(true)) caption->SetEnglish(english);

    const auto table = Catalogue::Load<TextAsset>("Assets/Configs/PlotItemList.asset").Result();
    // The captions have changed by now; only the squares keep their old titles.
    if (!table) return;
    const auto rows = FromJson<std::vector<SquareRow>>(Json::Parse(table->text));
    // Rows belong to squares by position. If the lists differ in length, the surplus of the longer
    // one is left out.
    for (std::size_t i = 0; i < std::min(rows.size(), squares_.size()); ++i) {
        const auto icon = std::find_if(icons_.begin(), icons_.end(),
                                       [&](const Icon& known) { return known.square == rows[i].icon; });
        const bool known = icon != icons_.end();
        // In English the short name from icons_ goes before name2; a row whose icon is not listed
        // there gets name2 and no picture.
        const std::string& name = !english                          ? rows[i].name
                                  : known && !icon->english.empty() ? icon->english
                                                                    : rows[i].name2;
        squares_[i]->SetTitle(name, english ? 30 : 34, known ? icon->sprite : nullptr);
    }
}

Vector2 TableScreen::ToTable(Vector2 screenPoint) const {
    return Vector2(GetTransform().ToLocal(Vector3(screenPoint, 0)));
}

const std::shared_ptr<Sprite>& TableScreen::BatteryPicture(int percent) const {
    // Whole-number division makes the steps: up to 4 percent is picture 0, 5 to 29 is 1, 30 to 54
    // is 2, 55 to 79 is 3, and from 80 on 4. So batteries_ must hold five pictures.
    return batteries_[static_cast<std::size_t>(std::clamp((percent + 20) / 25, 0, 4))];
}

void TableScreen::OnUpdate() {
    if (!simulator_) return;
    view_ = simulator_->View();
    // Weak enough for the dark between two lit squares to be seen.
    for (std::size_t i = 0; i < glows_.size(); ++i) Shine(*glows_[i], view_.Seen(static_cast<int>(i)), 0.27f);
    Shine(*reader_, view_.Seen(CardReader));
    const float alpha = view_.connected ? 1 : 0.25f;
    if (link_->Color().a != alpha) link_->SetAlpha(alpha);
}

// What stands further down is nearer, what is in the air the nearest.
void TableScreen::OnLateUpdate() {
    // The Id decides between equally near toys; otherwise they could change places from frame to
    // frame and flicker.
    std::sort(toys_.begin(), toys_.end(), [](const Ref<Toy>& a, const Ref<Toy>& b) {
        return std::pair(a->Nearness(), a->Object().Id()) < std::pair(b->Nearness(), b->Object().Id());
    });
    // Going upwards matters: placing toy i leaves the ones before it where they are.
    for (std::size_t i = 0; i < toys_.size(); ++i)
        if (toys_[i]->Object().SiblingIndex() != static_cast<int>(i))
            toys_[i]->Object().SetSiblingIndex(static_cast<int>(i));
}

// Looked up at the first call and then kept. The part must hang somewhere below a TableScreen, as
// the result is used unchecked.
TableScreen& TablePart::Screen() {
    if (!screen_) screen_ = Object().GetInParents<TableScreen>();
    return *screen_;
}

void TableCaption::SetEnglish(bool english) {
    Object().Get<Text>()->SetText(english ? english_ : chinese_);
}

void TableCaption::Bind(Binder& bind) {
    bind("chinese", chinese_);
    bind("english", english_);
}

ZANTOR_CLASS(TableScreen, "TableScreen");
ZANTOR_CLASS(TableCaption, "TableCaption");

}  // namespace simulator
