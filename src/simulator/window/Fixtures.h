// What is fixed to the table: squares with their lights, buttons, the charging place, the faces to choose for
// a throw.
#pragma once
#include "engine/ui/Pointer.h"
#include "simulator/window/TableScreen.h"

namespace engine {
class Text;
}

namespace simulator {

class TableSquare : public TablePart {
public:
    void SetTitle(const std::string& name, float fontSize, const std::shared_ptr<engine::Sprite>& icon);

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;

private:
    engine::Ref<engine::Image> rim_, inside_, picture_;
    engine::Ref<engine::Text> caption_;
    std::vector<engine::Ref<engine::Image>> lights_;
};

// The three buttons. The bridge below them presses the outer two at once, the keys 1 to 3 any of them.
class TableButtons : public TablePart, public engine::PressReceiver {
public:
    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;
    void OnPress(const engine::PointerEvent& event) override;
    void OnRelease(const engine::PointerEvent& event) override { touched_ = 0; }

private:
    engine::Ref<engine::SceneObject> row_, both_;
    int touched_ = 0, held_ = 0;  // as bits
};

class TableButton : public TablePart {
public:
    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;

private:
    engine::Ref<engine::Image> cap_, glow_;
    engine::Color dark_;
    float pressed_ = 0, shownFor_ = 0;
};

class TableCharger : public TablePart {
public:
    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;

private:
    engine::Ref<engine::Image> ring_, battery_;
    engine::Ref<engine::Text> level_;
    engine::Color charging_, broken_;
};

// The first click on a face is for the first die, the second one throws both.
class TableFaces : public TablePart {
public:
    void Throw(int secondFace = 0);

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;

private:
    void Choose(int face);

    std::vector<engine::Ref<engine::Image>> marks_;
    int first_ = 0;  // 0 is chance
};

}  // namespace simulator
