// A body in space: a mesh and how it is coloured, at its object's place. Only a stage shows it.
//
//     <Solid cube="0.2" look="Dice/Body, _ColLit #FFF9EA, _Grow 0.5" picture="dice/white"/>
//
// The look is a shader for bodies, Stage.h tells of them, and values for its properties.
#pragma once
#include <memory>
#include <string>

#include "engine/render/Material.h"
#include "engine/render/SolidMesh.h"
#include "engine/scene/Component.h"

namespace engine {

class Solid : public Component {
public:
    // A cube rounded by so much, or a square while that is negative.
    std::shared_ptr<const SolidMesh> Mesh() const {
        return cube_ < 0 ? SolidMesh::Square() : SolidMesh::Cube(cube_);
    }

    void SetCube(float rounding) { cube_ = rounding; }

    const std::shared_ptr<engine::Material>& Material();
    void SetMaterial(std::shared_ptr<engine::Material> material) { look_.material = std::move(material); }

    void Bind(Binder& bind) override;

private:
    struct Look {
        std::shared_ptr<engine::Material> material;
        void Read(const FieldSource& source);
    };

    float cube_ = -1;
    Look look_;
    std::shared_ptr<Texture> picture_;  // on its way into the material
};

}  // namespace engine
