// Keeps a text in step with the language: it shows the text of a key. In a template: text="@UIMenu.text01".
//
// A panel that writes the text itself disables this, or gives it an empty key.
#pragma once
#include <string>

#include "engine/scene/Component.h"

namespace engine {
class Text;
}

namespace Zantor {

class ShowText : public engine::Component {
public:
    void SetTextKey(std::string key);
    void Refresh();

    void Bind(engine::Binder& bind) override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::string textKey;
    int listening_ = 0;
};

}  // namespace Zantor
