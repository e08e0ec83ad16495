// A callback that must run exactly once, such as the end of a step in a turn: a lost one would stop the game,
// and a second call would run a turn twice. Copies share the one call. The log names the place where it was
// made when the last copy goes without a call, and when it is called again, which then does nothing.
#pragma once
#include <concepts>
#include <functional>
#include <memory>
#include <source_location>
#include <utility>

namespace engine {

namespace detail {
class OnceGuard {
public:
    explicit OnceGuard(std::source_location where) : where_(where) {}
    ~OnceGuard();
    bool Take();  // false and an error in the log when it was taken before
    void Cancel() { done_ = true; }

private:
    std::source_location where_;
    bool done_ = false;
};
}  // namespace detail

template <class... Arguments>
class OnceCallback {
public:
    // An empty one may be called any number of times and does nothing.
    OnceCallback() = default;
    OnceCallback(std::nullptr_t) {}

    template <class Function>
        requires(std::invocable<Function&, Arguments...> &&
                 !std::same_as<std::decay_t<Function>, OnceCallback>)
    OnceCallback(Function function, std::source_location where = std::source_location::current()) {
        if constexpr (std::constructible_from<bool, Function&>)
            if (!static_cast<bool>(function)) return;
        call_ = std::make_shared<Call>(where, std::move(function));
    }

    void operator()(Arguments... arguments) const {
        if (!call_ || !call_->guard.Take()) return;
        auto function = std::exchange(call_->function, nullptr);
        function(std::forward<Arguments>(arguments)...);
    }

    explicit operator bool() const { return call_ != nullptr; }

    // The call is no longer wanted: nothing runs, nothing is reported.
    void Cancel() {
        if (!call_) return;
        call_->guard.Cancel();
        call_->function = nullptr;
        call_ = nullptr;
    }

private:
    struct Call {
        Call(std::source_location where, std::function<void(Arguments...)> function)
            : guard(where), function(std::move(function)) {}
        detail::OnceGuard guard;
        std::function<void(Arguments...)> function;
    };
    std::shared_ptr<Call> call_;
};

}  // namespace engine
