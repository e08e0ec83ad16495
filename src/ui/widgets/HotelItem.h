// A round in the hotel, and the throws that lead out of it. No panel has such rows now.
#pragma once
#include "engine/scene/Component.h"
#include "ui/widgets/NumberImages.h"

namespace engine {
class Text;
}

namespace Zantor {

class HotelItem : public engine::Component {
public:
    void Init(int itemRound, const std::vector<int>& numbers);
    void UpdateItem(int currentRound);  // seen only in its own round

    void Bind(engine::Binder& bind) override;

private:
    NumberImages numbers;
    engine::Ref<engine::Text> day;
    int round = 0;
};

}  // namespace Zantor
