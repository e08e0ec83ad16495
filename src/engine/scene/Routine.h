// Routines: work that goes on over several frames.
//
//     Routine Blink(Ref<Lamp> lamp) {
//         Finally off([lamp] { if (lamp) lamp->Set(false); });
//         for (;;) {
//             lamp->Toggle();
//             co_await Seconds(0.5);
//         }
//     }
//     RoutineHandle blinking = component.StartRoutine(Blink(lamp));
//
// - Calling a routine runs nothing. StartRoutine runs it at once up to its first wait.
// - Every way to end one (its handle, its host, its object) destroys its frames, innermost first, so guards
//   always run, exactly once. A body that never began has nothing to clean up.
// - It may be stopped from inside itself: the code runs on to its next wait, and the frames go then.
// - An exception is logged and ends that routine; whoever awaits it goes on.
// - Parameters are taken by value. A lambda is never itself a routine; it may call one.
#pragma once
#include <coroutine>
#include <exception>
#include <functional>
#include <memory>
#include <utility>

#include "engine/core/Log.h"

namespace engine {

class Component;
class Routine;

enum class RoutineState { None, Running, Ended, Failed, Stopped };

// What a routine can wait for. Zero or negative seconds wait for the next frame; a condition is asked at once
// and then in every frame, and costs no frame when it holds at once.
struct Wait {
    enum class Kind : unsigned char { Frame, FrameEnd, GameSeconds, RealSeconds, Condition };
    Kind kind = Kind::Frame;
    double seconds = 0;
    std::function<bool()> condition;
};

inline Wait NextFrame() {
    return {Wait::Kind::Frame};
}
inline Wait FrameEnd() {
    return {Wait::Kind::FrameEnd};
}
inline Wait Seconds(double seconds) {
    return {Wait::Kind::GameSeconds, seconds};
}
inline Wait RealSeconds(double seconds) {
    return {Wait::Kind::RealSeconds, seconds};
}
inline Wait Until(std::function<bool()> condition) {
    return {Wait::Kind::Condition, 0, std::move(condition)};
}

namespace detail {

struct Promise;

// One started routine with everything it awaits. `current` is the innermost frame, the one to resume; the
// frames own each other from the outermost inwards.
struct Chain : std::enable_shared_from_this<Chain> {
    std::coroutine_handle<Promise> root;
    std::coroutine_handle<Promise> current;
    RoutineState state = RoutineState::Running;
    bool onStack = false;
    bool failed = false;
    int row = -1;  // its place in the table of waits
    const std::function<bool()>* condition = nullptr;
    std::exception_ptr conditionError;
    Component* host = nullptr;
};

void AddWait(Chain& chain, const Wait& wait);

struct FinalAwaiter {
    bool await_ready() noexcept { return false; }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> frame) noexcept;
    void await_resume() noexcept {}
};

struct WaitAwaiter {
    Wait wait;
    Chain* chain;

    bool await_ready() {
        return chain->state == RoutineState::Running && wait.kind == Wait::Kind::Condition &&
               wait.condition();
    }
    void await_suspend(std::coroutine_handle<>) {
        if (chain->state == RoutineState::Running) AddWait(*chain, wait);
    }
    void await_resume() {
        if (chain->conditionError) std::rethrow_exception(std::exchange(chain->conditionError, nullptr));
    }
};

struct NestedAwaiter;

}  // namespace detail

// A handle may be kept, copied, dropped and used after the end; an empty one is harmless. Dropping it stops
// nothing.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::shared_ptr<detail::Chain> chain) : chain_(std::move(chain)) {}

    RoutineState State() const { return chain_ ? chain_->state : RoutineState::None; }
    bool IsRunning() const { return State() == RoutineState::Running; }
    void Stop() const;

    explicit operator bool() const { return chain_ != nullptr; }
    bool operator==(const RoutineHandle&) const = default;

private:
    std::shared_ptr<detail::Chain> chain_;
};

class [[nodiscard]] Routine {
public:
    using promise_type = detail::Promise;

    explicit Routine(std::coroutine_handle<detail::Promise> frame) : frame_(frame) {}
    Routine(Routine&& other) noexcept : frame_(std::exchange(other.frame_, nullptr)) {}
    Routine& operator=(Routine other) noexcept {
        std::swap(frame_, other.frame_);
        return *this;
    }
    ~Routine() {
        if (frame_) frame_.destroy();
    }

    std::coroutine_handle<detail::Promise> Frame() const { return frame_; }
    std::coroutine_handle<detail::Promise> Release() { return std::exchange(frame_, nullptr); }

private:
    std::coroutine_handle<detail::Promise> frame_;
};

namespace detail {

struct NestedAwaiter {
    Routine inner;
    Chain* chain;

    bool await_ready() { return !inner.Frame(); }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<Promise> outer);
    void await_resume() {}
};

struct Promise {
    Chain* chain = nullptr;
    std::coroutine_handle<Promise> outer;

    Routine get_return_object() { return Routine(std::coroutine_handle<Promise>::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    FinalAwaiter final_suspend() noexcept { return {}; }
    void return_void() {}
    void unhandled_exception() {
        LogCurrentException("a routine ended");
        if (!outer) chain->failed = true;
    }

    WaitAwaiter await_transform(Wait wait) { return {std::move(wait), chain}; }
    WaitAwaiter await_transform(RoutineHandle handle) {
        return {Until([handle] { return !handle.IsRunning(); }), chain};
    }
    NestedAwaiter await_transform(Routine inner) { return {std::move(inner), chain}; }
};

inline std::coroutine_handle<> FinalAwaiter::await_suspend(std::coroutine_handle<Promise> frame) noexcept {
    auto outer = frame.promise().outer;
    Chain& chain = *frame.promise().chain;
    if (!outer) return std::noop_coroutine();
    chain.current = outer;
    if (chain.state != RoutineState::Running) return std::noop_coroutine();
    return outer;
}

inline std::coroutine_handle<> NestedAwaiter::await_suspend(std::coroutine_handle<Promise> outer) {
    if (chain->state != RoutineState::Running) return std::noop_coroutine();
    auto frame = inner.Frame();
    frame.promise().chain = chain;
    frame.promise().outer = outer;
    chain->current = frame;
    return frame;
}

}  // namespace detail

// Runs a clean-up when the scope is left, however it is left. The clean-up may find managers gone; what it
// throws is logged.
class [[nodiscard]] Finally {
public:
    explicit Finally(std::function<void()> cleanUp) : cleanUp_(std::move(cleanUp)) {}
    Finally(Finally&& other) noexcept : cleanUp_(std::exchange(other.cleanUp_, nullptr)) {}
    ~Finally() { Run(); }

    // Runs it now, and not again.
    void Run() {
        if (auto cleanUp = std::exchange(cleanUp_, nullptr)) Guarded("clean-up", cleanUp);
    }
    void Dismiss() { cleanUp_ = nullptr; }

private:
    std::function<void()> cleanUp_;
};

}  // namespace engine
