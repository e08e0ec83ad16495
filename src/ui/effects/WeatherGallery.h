// The page Examples/Weather: the squares' pictures with their weather, as many as are asked for.
#pragma once
#include "engine/scene/Component.h"

namespace engine {
class Text;
}

namespace Zantor {

class WeatherGallery : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;

private:
    engine::Ref<engine::Text> squares;  // "bali mosike"; all without any
};

}  // namespace Zantor
