// Something that happens in a component, to which a template may wire methods as it does to a button's click:
// onComplete="ShowResult". Code can add one listener.
#pragma once
#include <functional>
#include <vector>

#include "engine/core/Log.h"
#include "engine/ui/Button.h"

namespace Zantor {

struct LayoutEvent {
    std::vector<engine::ClickBinding> wired;
    std::function<void()> listener;

    void Tell() const {
        const LayoutEvent now = *this;  // who hears it may change it
        for (auto& binding : now.wired) engine::Guarded("layout event", [&] { binding.Call(); });
        if (now.listener) engine::Guarded("layout event", now.listener);
    }
};

}  // namespace Zantor
