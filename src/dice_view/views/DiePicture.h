// The picture of one die and its shadow, drawn in space and laid into the user interface.
//
// A die flies far, and fills little of the room it flies in: only what holds die and shadow is drawn, at the
// size in which it is seen. Every frame given to AddImage shows that room whole.
#pragma once
#include <vector>

#include "engine/core/Vectors.h"
#include "engine/render/Stage.h"
#include "engine/scene/SceneObject.h"

namespace engine {
class RawImage;
}

namespace Zantor {

class SmartDiceRoller;

class DiePicture {
public:
    struct View {
        float pitch;  // how far one looks down, in degrees
        float width;  // of the room that a frame shows, in edges of the die
    };

    void Show(SmartDiceRoller& die) { die_ = &die; }
    void AddImage(engine::SceneObject& frame);

    void Draw(const View& view);
    void Hide();  // until it is drawn again

    static constexpr float Size = 1.5f;      // of the picture, in edges of the die
    const engine::Transform* Shown() const;  // where one sees it; none while it is hidden

private:
    struct Images {  // in one frame
        engine::Ref<engine::RawImage> shadow, body;
    };
    engine::StageCamera CameraFor(const View& view) const;

    engine::Ref<SmartDiceRoller> die_;
    engine::Stage stage_{1024, 1024};
    std::vector<Images> images_;
};

}  // namespace Zantor
