// On a Backdrop: shows the square on which the current player stands, since what happens in his turn happens
// there. Without a game the template's picture stays.
#pragma once
#include "engine/scene/Component.h"

namespace engine {
class Image;
}

namespace Zantor {

class SquareBackdrop : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;

private:
    engine::Ref<engine::Image> picture;
};

}  // namespace Zantor
