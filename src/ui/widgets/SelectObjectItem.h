// A player or a square that can be touched to choose it; that closes "UISelectObject". The piece of the same
// name.
#pragma once
#include <functional>

#include "engine/scene/Component.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class SelectObjectItem : public engine::Component {
public:
    using Selected = std::function<void(int index)>;

    void Init(int seat, Selected onSelect);
    void InitPlot(int position, Selected onSelect);

    void Bind(engine::Binder& bind) override;

private:
    void Show(const std::string& picture, const std::string& caption);
    void OnClickSelect();

    engine::Ref<engine::Image> icon;
    engine::Ref<engine::Text> name;
    Selected onSelect;
    bool selectPot = false;  // a square
    int index = 0;
};

}  // namespace Zantor
