// What a panel is opened with: plain data, and the callbacks through which it answers.
#pragma once
#include <functional>
#include <memory>

namespace Zantor {

using Action = std::function<void()>;

struct PanelParam {
    virtual ~PanelParam() = default;

    // Answers as a panel that decides nothing by itself: takes the first choice there is, or none, and runs
    // the callback with which the opener goes on. For panels that could not be shown.
    virtual void Complete() {}

protected:
    // Runs a callback that may be empty.
    template <class Callback, class... Arguments>
    static void Run(const Callback& callback, Arguments&&... arguments) {
        // The callback may replace itself.
        if (Callback copy = callback) copy(std::forward<Arguments>(arguments)...);
    }
};

// Most panels answer with one callback, when they have closed.
struct ClosingParam : PanelParam {
    Action onClose;

    void Complete() override { Run(onClose); }
};

}  // namespace Zantor
