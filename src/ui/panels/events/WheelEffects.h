// What glows on the lucky wheel: the bulbs in its rim, and the sparks that fly from its pointer.
#pragma once
#include <vector>

#include "engine/ui/MeshGraphic.h"

namespace Zantor {

// Lights run round the rim; for a prize all are lit.
class WheelBulbs : public engine::MeshGraphic {
public:
    void SetSpeed(float stepsPerSecond) { speed_ = stepsPerSecond; }
    void Celebrate(bool celebrates);

    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    float speed_ = 0, at_ = 0;
    bool celebrates_ = false;
};

// As many as the wheel is fast. Those in flight fall to their end.
class WheelSparks : public engine::MeshGraphic {
public:
    void SetStrength(float strength) { strength_ = strength; }
    void Clear();

    void OnUpdate() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    struct Spark {
        engine::Vector2 place, speed;
        float width, life, age;
    };

    std::vector<Spark> sparks_;
    float strength_ = 0, due_ = 0;
};

}  // namespace Zantor
