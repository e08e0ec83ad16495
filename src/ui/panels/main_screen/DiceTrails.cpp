#include "ui/panels/main_screen/DiceTrails.h"

#include "dice_view/views/MainUIDice3DView.h"
#include "engine/core/Clock.h"
#include "ui/effects/EffectMesh.h"

namespace Zantor {

ZANTOR_CLASS(DiceTrails, "DiceTrails");

namespace {

constexpr double Seconds = 0.12;  // so long a stroke stays
constexpr engine::Color White(1, 1, 1, 0.75f);
constexpr float Width = 0.06f, Apart = 0.3f;  // of the die

}  // namespace

void DiceTrails::OnLateUpdate() {
    const double now = engine::Clock::Time();
    for (int i = 0; i < 2; ++i) {
        auto& way = ways.at(static_cast<std::size_t>(i));
        while (!way.empty() && now - way.back().time > Seconds) way.pop_back();
        const engine::Transform* die = dice ? dice->PictureOf(i) : nullptr;
        if (!die) continue;
        const engine::Vector3 place = GetTransform().ToLocal(die->Position());
        const float size = GetTransform().VectorToLocal(die->VectorToWorld({die->Size().x, 0, 0})).x;
        way.push_front({now, {place.x, place.y}, size / MainUIDice3DView::PictureSize});
    }
    MarkVerticesDirty();
}

void DiceTrails::OnDisabled() {
    for (auto& way : ways) way.clear();
    MeshGraphic::OnDisabled();
}

void DiceTrails::BuildMesh(engine::Mesh& mesh) {
    EffectMesh draw(mesh);
    const double now = engine::Clock::Time();
    for (const auto& way : ways) {
        if (way.size() < 2) continue;
        for (const float stroke : {-Apart, 0.f, Apart}) {
            const int first = draw.Count();
            for (std::size_t i = 0; i < way.size(); ++i) {
                const engine::Vector2 flight = way[i == 0 ? 0 : i - 1].place - way[i == 0 ? 1 : i].place;
                const float length = glm::length(flight);
                const engine::Vector2 side =
                    length > 0.01f ? engine::Vector2(-flight.y, flight.x) / length : engine::Vector2(0, 0);
                const float size = way[i].size, age = static_cast<float>((now - way[i].time) / Seconds);
                const engine::Color color = White.WithAlpha(White.a * std::max(1 - age, 0.f));
                draw.Vertex(way[i].place + side * size * (stroke - Width / 2), color);
                draw.Vertex(way[i].place + side * size * (stroke + Width / 2), color);
            }
            draw.JoinRows(first, 2);
        }
    }
}

}  // namespace Zantor
