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
    std::array<Spark, Capacity> sparks;  // the first of them are alive
    int count = 0;
    float strength = 0, emissionRemainder = 0;
    engine::Vector2 contact{0, 0};
};

}  // namespace Zantor
