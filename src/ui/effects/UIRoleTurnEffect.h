// Marks the card of the player in turn: the card pops out and breathes, its outline glows, a light with a
// trail runs round it with sparks beside it, and a band of light sweeps across the picture.
//
// It lies on the card's picture, covers it, and sets the picture's scale in every frame: whatever else moves
// the card moves an object above it.
#pragma once
#include <array>

#include "engine/core/Random.h"
#include "engine/ui/MeshGraphic.h"

namespace engine {
class Image;
}

namespace Zantor {

class EffectMesh;
class UIImageSweepLight;

class UIRoleTurnEffect : public engine::MeshGraphic {
public:
    static constexpr int Capacity = 64;

    void ConfigureForRole(int roleId);
    void SetCurrentTurn(bool active);
    int SparkCount() const { return _count; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnUpdate() override;
    void OnDisabled() override;
    void BuildMesh(engine::Mesh& mesh) override;

private:
    struct Spark {
        float age, lifetime, size;
        float phase;  // its place on the outline, from 0 to 1
        float lane;   // how far outside of the outline
        float speed;
    };
    struct OutlinePoint {
        engine::Vector2 at, normal;
    };

    void ShowEffect();
    void HideEffect();
    void StartSweep();
    void UpdateOutline();
    void ApplyScale();
    void MoveSparks(float seconds);
    void Emit(bool entrance);
    float Breath() const;
    float OrbitPhase() const;
    OutlinePoint SampleOutline(float phase) const;
    engine::Color PearlColor(float phase) const;
    void DrawOrbit(EffectMesh& draw) const;
    void DrawSparks(EffectMesh& draw) const;

    engine::Image* _picture = nullptr;  // of the parent, which lives longer
    engine::Vector3 _baseScale{1, 1, 1};
    engine::Color glowColor;
    int _configuredRoleId = 0;
    bool _turnActive = false;
    float _elapsed = 0, _emitRemainder = 0;
    engine::RandomGenerator _random{1};

    static constexpr int CornerPoints = 7;
    std::array<OutlinePoint, 4 * CornerPoints> _outline;  // clockwise from the left side's upper end
    std::array<float, 4 * CornerPoints> _edgeLengths{};
    float _perimeter = 0, _effectScale = 1;
    std::array<Spark, Capacity> _sparks;  // the first of them are alive
    int _count = 0;
};

}  // namespace Zantor
