// Sparks that fly from where the pointer touches the lucky wheel's rim: as many as the wheel is fast. They
// lie on an object over the wheel, which they may leave.
#pragma once
#include <array>

#include "engine/ui/MeshGraphic.h"

namespace Zantor {

class UIWheelSparks : public engine::MeshGraphic {
public:
    static constexpr int Capacity = 128;

    void SetSpinStrength(float strength);  // 0 to 1
    void Stop(bool clearImmediately);      // otherwise those in flight fall to their end
    int Count() const { return count; }

    void Bind(engine::Binder& bind) override;
    void OnLateUpdate() override;
    void OnDisabled() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    struct Spark {
        engine::Vector2 position, velocity;
        float age, lifetime, size;
    };

    void Emit();

    engine::Ref<engine::SceneObject> pointer;
    // Where on the pointer they begin: a share of its rectangle, and so much beside that.
    engine::Vector2 contactPoint{0.5f, 0}, contactOffset{0, 0};
    float emissionRate = 85;  // a second, at full speed
    // From the least to the most.
    engine::Vector2 speedRange{130, 340}, lifetimeRange{0.25f, 0.65f}, sizeRange{1.5f, 3.5f};
    float spreadAngle = 45;  // to either side of the horizontal
    float gravity = 380;
    float trailLength = 14, contactGlowSize = 15;
    engine::Color hotColor{1, 0.95f, 0.62f, 1}, emberColor{1, 0.25f, 0.015f, 1};

    std::array<Spark, Capacity> sparks;  // the first of them are alive
    int count = 0;
    float strength = 0, emissionRemainder = 0;
    engine::Vector2 contact{0, 0};
};

}  // namespace Zantor
