// The page Examples/Widgets, which shows what panels are made of, moving: gives its players somebody to show
// and its money something to count.
#pragma once
#include <vector>

#include "engine/scene/Component.h"

namespace Zantor {

class MoneyCounter;
class PlayerWithCash;

class WidgetGallery : public engine::Component {
public:
    void Bind(engine::Binder& bind) override;
    void OnStarted() override;

private:
    engine::Routine Pay();

    engine::Ref<PlayerWithCash> payer, payee;
};

}  // namespace Zantor
