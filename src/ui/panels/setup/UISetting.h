// The developers' settings.
#pragma once
#include "ui/panels/ThinPanel.h"

namespace Zantor {

class UISetting : public ThinPanel {
public:
    // It stays open, out of sight.
    void Show() { GetTransform().SetLocalPosition({0, 0, 0}); }
    void Hide() { GetTransform().SetLocalPosition({0, 3000, 0}); }
    bool IsVisible() const;
};

}  // namespace Zantor
