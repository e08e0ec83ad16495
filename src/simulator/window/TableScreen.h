// The table as it is drawn: it looks at the simulated one in every frame, and its parts follow. What hands do
// to them goes to the simulated table at once.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "engine/render/Sprite.h"
#include "engine/scene/SceneObject.h"
#include "simulator/Simulator.h"

namespace engine {
class Graphic;
class Image;
}  // namespace engine

namespace simulator {

class TableFaces;
class TableSquare;
class Toy;

// Shows a lamp's colour with a white picture that lies over a dark one: a dim lamp is see-through.
void Shine(engine::Graphic& light, Rgb color, float strength = 1);

class TableScreen : public engine::Component {
public:
    static constexpr int UpdateOrder = -1;  // its parts draw what it has seen

    void Open(Simulator& simulator);
    void SetEnglish(bool english);

    const TableView& View() const { return view_; }
    template <class Action>
    void With(Action action) {
        if (simulator_) simulator_->With(action);
    }

    engine::Vector2 ToTable(engine::Vector2 screenPoint) const;
    const std::shared_ptr<engine::Sprite>& BatteryPicture(int percent) const;

    int aimedAt = -1;  // the square above which a piece is held
    engine::Ref<TableFaces> faces;

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;
    void OnLateUpdate() override;

private:
    struct Icon {
        std::string square;  // its icon in the table of squares
        std::shared_ptr<engine::Sprite> sprite;
        std::string english;  // a shorter name than the game's, where that has no room
        void Bind(engine::Binder& bind);
    };

    Simulator* simulator_ = nullptr;
    TableView view_;
    std::vector<Icon> icons_;
    std::vector<std::shared_ptr<engine::Sprite>> batteries_;
    std::vector<engine::Ref<TableSquare>> squares_;
    std::vector<engine::Ref<engine::Image>> glows_;
    std::vector<engine::Ref<Toy>> toys_;
    engine::Ref<engine::Image> reader_, link_;
};

// A part of the table's picture.
class TablePart : public engine::Component {
protected:
    TableScreen& Screen();

private:
    engine::Ref<TableScreen> screen_;
};

// A caption in both languages.
class TableCaption : public engine::Component {
public:
    void SetEnglish(bool english);
    void Bind(engine::Binder& bind) override;

private:
    std::string chinese_, english_;
};

}  // namespace simulator
