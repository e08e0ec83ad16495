#include "engine/scene/RoutineRunner.h"

#include "engine/core/Clock.h"
#include "engine/scene/Component.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

using detail::Chain;

struct Row {
    Chain* chain;  // none: the row is free
    double time;
    std::uint64_t frame;  // not before this one
    Wait::Kind kind;
};

struct Table {
    std::vector<Row> rows;
    int free = 0;
    int atFrameEnd = 0;
    bool atEnd = false;  // the waits for the frame's end are running now
};

Table& The() {
    static Table table;
    return table;
}

void FreeRow(Chain& chain) {
    if (chain.row < 0) return;
    Row& row = The().rows[chain.row];
    if (row.kind == Wait::Kind::FrameEnd) --The().atFrameEnd;
    row.kind = Wait::Kind::Frame;
    row.chain = nullptr;
    chain.row = -1;
    ++The().free;
}

// Free rows are dropped between walks, so that a walk's positions stay good and the order of age is kept.
void Compact() {
    auto& table = The();
    if (table.free * 4 < static_cast<int>(table.rows.size())) return;
    std::size_t kept = 0;
    for (Row& row : table.rows) {
        if (!row.chain) continue;
        row.chain->row = static_cast<int>(kept);
        table.rows[kept++] = row;
    }
    table.rows.resize(kept);
    table.free = 0;
}

}  // namespace

void detail::AddWait(Chain& chain, const Wait& wait) {
    auto& table = The();
    Row row{&chain, 0, Clock::Frame() + 1, wait.kind};
    if (wait.kind == Wait::Kind::FrameEnd && !table.atEnd) row.frame = Clock::Frame();
    if (wait.kind == Wait::Kind::GameSeconds) row.time = Clock::Time() + wait.seconds;
    if (wait.kind == Wait::Kind::RealSeconds) row.time = Clock::UnscaledTime() + wait.seconds;
    if (wait.kind == Wait::Kind::FrameEnd) ++table.atFrameEnd;
    chain.condition = &wait.condition;
    if (chain.row < 0) {
        chain.row = static_cast<int>(table.rows.size());
        table.rows.push_back(row);
    } else {
        if (table.rows[chain.row].kind == Wait::Kind::FrameEnd) --table.atFrameEnd;
        table.rows[chain.row] = row;
    }
}

// The frames are taken out first: guards that run now may stop, start and destroy anything.
void RoutineRunner::Finish(Chain& chain, RoutineState state) {
    chain.state = state;
    FreeRow(chain);
    if (Component* host = std::exchange(chain.host, nullptr))
        std::erase_if(host->routines_, [&](auto& other) { return other.get() == &chain; });
    if (auto root = std::exchange(chain.root, nullptr)) root.destroy();
}

void RoutineRunner::Settle(Chain& chain) {
    if (chain.state != RoutineState::Running)
        Finish(chain, chain.state);
    else if (chain.root.done())
        Finish(chain, chain.failed ? RoutineState::Failed : RoutineState::Ended);
}

void RoutineRunner::Resume(Chain& chain) {
    auto keep = chain.shared_from_this();
    chain.onStack = true;
    chain.current.resume();
    chain.onStack = false;
    Settle(chain);
}

// A condition may stop the routine that waits for it, may throw into it, and may add rows.
bool RoutineRunner::Holds(Chain& chain) {
    auto keep = chain.shared_from_this();
    chain.onStack = true;
    bool holds = true;
    try {
        holds = (*chain.condition)();
    } catch (...) {
        chain.conditionError = std::current_exception();
    }
    chain.onStack = false;
    if (chain.state == RoutineState::Running) return holds;
    Settle(chain);
    return false;
}

void RoutineHandle::Stop() const {
    RoutineRunner::Stop(chain_);
}

RoutineHandle RoutineRunner::Start(Component& host, Routine routine) {
    auto chain = std::make_shared<Chain>();
    const bool dead = !host.IsAlive() || host.dying_;
    if (!routine.Frame() || dead || !host.Object().IsActiveInHierarchy()) {
        LogWarning("a routine was not started: its host {0} is {1}", host.ClassName(),
                   dead ? "destroyed" : "inactive");
        chain->state = RoutineState::Stopped;
        return RoutineHandle(chain);
    }
    chain->root = chain->current = routine.Release();
    chain->root.promise().chain = chain.get();
    chain->host = &host;
    host.routines_.push_back(chain);
    Resume(*chain);
    return RoutineHandle(chain);
}

void RoutineRunner::Stop(const std::shared_ptr<Chain>& chain) {
    if (!chain || chain->state != RoutineState::Running) return;
    if (chain->onStack) {
        // Its own code is running: it goes on to its next wait, and Resume ends it there.
        chain->state = RoutineState::Stopped;
        return;
    }
    Finish(*chain, RoutineState::Stopped);
}

void RoutineRunner::StopAll(Component& host) {
    auto routines = host.routines_;
    for (auto& chain : routines) Stop(chain);
}

void RoutineRunner::RunFrame() {
    Compact();
    constexpr double Tolerance = 1e-6;  // frame times are sums of rounded steps
    const std::uint64_t frame = Clock::Frame();
    const double game = Clock::Time() + Tolerance, unscaled = Clock::UnscaledTime() + Tolerance;
    auto& rows = The().rows;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        const Row& row = rows[i];
        if (!row.chain || frame < row.frame || row.kind == Wait::Kind::FrameEnd) continue;
        if (row.kind == Wait::Kind::GameSeconds && game < row.time) continue;
        if (row.kind == Wait::Kind::RealSeconds && unscaled < row.time) continue;
        Chain& chain = *row.chain;
        if (row.kind != Wait::Kind::Condition || Holds(chain)) Resume(chain);
    }
}

void RoutineRunner::RunFrameEnd() {
    auto& table = The();
    if (table.atFrameEnd == 0) return;
    table.atEnd = true;
    const std::uint64_t frame = Clock::Frame();
    for (std::size_t i = 0; i < table.rows.size(); ++i) {
        const Row& row = table.rows[i];
        if (row.chain && row.kind == Wait::Kind::FrameEnd && row.frame <= frame) Resume(*row.chain);
    }
    table.atEnd = false;
}

std::size_t RoutineRunner::WaitingCount() {
    return The().rows.size() - The().free;
}

std::vector<Component*> RoutineRunner::Hosts() {
    std::vector<Component*> hosts;
    for (const Row& row : The().rows)
        if (row.chain) hosts.push_back(row.chain->host);
    return hosts;
}

}  // namespace engine
