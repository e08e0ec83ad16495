// What lies on the table and can be taken into the hand: pieces and dice. They hang in the air while they are
// held or carried, glide to their places, fall there and bounce.
#pragma once
#include "engine/ui/Pointer.h"
#include "simulator/window/TableScreen.h"

namespace simulator {

class Toy : public TablePart, public engine::DragReceiver, public engine::ClickReceiver {
public:
    float Nearness() const { return (dragged_ || height_ > 20 ? 5000.0f : 0.0f) - ground_.y; }

    void Bind(engine::Binder& bind) override;
    void OnStarted() override;
    void OnUpdate() override;
    void OnDragBegan(const engine::PointerEvent& event) override;
    void OnDrag(const engine::PointerEvent& event) override;
    void OnDragEnded(const engine::PointerEvent& event) override;

protected:
    struct Rest {
        engine::Vector2 place;
        float size = 1;
        bool lifted = false;
    };
    virtual Rest WhereTo() = 0;
    virtual void Lift() = 0;
    virtual void LetGo(engine::Vector2 point) = 0;
    virtual void Aim(engine::Vector2 point) {}

    void Hop(float speed);  // upwards, when it stands
    void ShowBattery(const TableView::Thing& thing, bool still = true);
    static bool IsOverCharger(engine::Vector2 point);

    engine::Ref<engine::Image> body_;
    float angle_ = 0;         // what the body is turned by, besides its swaying
    float softness_ = 0.22f;  // how flat it becomes when it falls hard
    bool dragged_ = false;

private:
    void Move(const Rest& rest, float time);

    engine::Ref<engine::Image> shadow_, battery_;
    engine::Vector2 home_{0, 0};  // of the body in its object
    engine::Vector2 ground_{0, 0}, hand_{0, 0};
    float height_ = 0, speed_ = 0, size_ = 1, sway_ = 0;
    float impact_ = 0, sinceImpact_ = 0;
    bool placed_ = false;
};

class TablePiece : public Toy {
public:
    void OnClick(const engine::PointerEvent& event) override { Hop(320); }
    void OnUpdate() override;

protected:
    Rest WhereTo() override;
    void Lift() override;
    void LetGo(engine::Vector2 point) override;
    void Aim(engine::Vector2 point) override;

private:
    int Number() const;

    Rest last_;
};

// A click throws both; one that is dragged is shaken, and thrown where it is let go.
class TableDie : public Toy {
public:
    TableDie() { softness_ = 0.07f; }
    void Bind(engine::Binder& bind) override;
    void OnClick(const engine::PointerEvent& event) override;
    void OnUpdate() override;

protected:
    Rest WhereTo() override;
    void Lift() override;
    void LetGo(engine::Vector2 point) override;

private:
    int Number() const;

    std::vector<std::shared_ptr<engine::Sprite>> faces_;
    engine::Ref<engine::Image> light_;
    float spin_ = 0, untilNextFace_ = 0;
    int shown_ = 0;
};

}  // namespace simulator
