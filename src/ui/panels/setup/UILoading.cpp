// While something is made ready, the players run from a giant die. The fuller the bar, the nearer it is.
#include "engine/animation/Tween.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/Clock.h"
#include "engine/ui/Slider.h"
#include "foundation/panels/Arrival.h"
#include "foundation/panels/Farewell.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/PanelFrame.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMgr.h"
#include "ui/panels/setup/LoadingProgress.h"
#include "ui/panels/setup/UILoadingParams.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {
namespace {

// How long each stage of a showing took, in the log.
class LoadingTiming {
public:
    void Begin() {
        static int last = 0;
        id_ = ++last;
        start_ = engine::Clock::RealTime();
        completed = false;
        BeginStage("panel_setup");
    }
    void BeginStage(const char* stage) {
        const double now = engine::Clock::RealTime();
        if (stage_)
            engine::LogInfo("[LoadingTiming] id={0}, stage={1}, elapsed={2:F3}s", id_, stage_,
                            now - stageStart_);
        stage_ = stage;
        stageStart_ = now;
    }
    void JobDone() const {
        engine::LogInfo("[LoadingTiming] id={0}, load_action_ready_after={1:F3}s (within load stage)", id_,
                        engine::Clock::RealTime() - stageStart_);
    }
    void End() {
        if (!stage_) return;
        BeginStage(nullptr);
        engine::LogInfo("[LoadingTiming] id={0}, total={1:F3}s, completed={2}", id_,
                        engine::Clock::RealTime() - start_, completed);
    }

    bool completed = false;

private:
    int id_ = 0;
    double start_ = 0, stageStart_ = 0;
    const char* stage_ = nullptr;
};

constexpr float BetweenRunners = 322, FirstOfFour = 720;
constexpr float DieStart = -70 - 960,
                DieBehind = 550;  // its middle; so far behind the last runner in the end

}  // namespace

class UILoading : public PanelAbout<UILoadingParams> {
public:
    void OnBack() override {}
    void OnUpdate() override {
        if (!_isLoading) return;
        progress.Advance(engine::Clock::UnscaledDelta(), _loadCompleted);
        loadProgress->SetValueSilently(progress.Value());
        const float x = DieStart + (dieEnd - DieStart) * progress.Value();
        die->GetTransform().SetAnchoredPosition({x, dieHeight});
    }

    void Bind(engine::Binder& bind) override {
        bind("loadProgress", loadProgress);
        bind("places", places);
        bind("die", die);
        bind("defaultMinLoadTime", defaultMinLoadTime);
        bind("defaultMinShowTime", defaultMinShowTime);
    }

protected:
    // Without a job there is nothing to wait for, and nobody to answer.
    void Show() override {
        timing.Begin();
        _showStartTime = engine::Clock::UnscaledTime();
        _loadCompleted = false;
        progress = {};
        loadProgress->SetValueSilently(0);
        ShowRunners();
        timing.BeginStage("initial_frame_wait");
        if (!param->loadAction) {
            engine::LogError("[UILoading] loadAction 未设置");
            return CloseSelf();
        }
        _isLoading = true;
        priority = engine::Catalogue::Priority();
        engine::Catalogue::SetPriority(engine::LoadingPriority::Low);
        StartRoutine(Load());
    }
    std::shared_ptr<UILoadingParams> Otherwise() override { return std::make_shared<UILoadingParams>(); }
    void Hide() override {
        StopLoading();
        timing.End();
    }
    // Whoever closes it from outside doesn't get what was to follow.
    void Answer(UILoadingParams&) override {}

private:
    float GetMinLoadTime() const {
        for (const float time :
             {param->minLoadTime, param->minShowTime, defaultMinLoadTime, defaultMinShowTime})
            if (time > 0) return time;
        return 0;
    }

    engine::Routine Load() {
        const float atLeast = GetMinLoadTime();
        co_await engine::NextFrame();
        co_await engine::NextFrame();
        co_await engine::RealSeconds(0.2);
        timing.BeginStage("card_presentation_prewarm");
        co_await GameUIMgr::Instance()->PrewarmCardPresentations();
        timing.BeginStage("load_action_and_minimum_wait");
        while (!IsJobDone()) co_await engine::NextFrame();
        timing.JobDone();
        co_await engine::Until(
            [this, atLeast] { return engine::Clock::UnscaledTime() - _showStartTime >= atLeast; });
        _loadCompleted = true;
        timing.BeginStage("progress_bar_catchup");
        co_await engine::Until([this] { return progress.Value() >= 1; });
        timing.BeginStage("finish_hold");
        for (auto& place : places) {  // the die has got them
            engine::Transform& runner = RunnerAt(*place).GetTransform();
            engine::Tween::MoveAnchored(runner, runner.AnchoredPosition() + engine::Vector2(0, 190), 0.15)
                .SetUnscaled();
        }
        co_await engine::RealSeconds(0.15);
        timing.BeginStage("completion_callback");
        StopLoading();
        // For the eye it goes first: then the banner of the first turn sweeps in over what is left of it.
        Farewell::Show(Object());
        Object().GetOrAdd<Arrival>().SetAlpha(0);
        try {
            param->Complete();
        } catch (const std::exception& error) {
            engine::LogError("[UILoading] 完成回调异常: {0}", std::string(error.what()));
        }
        timing.completed = true;
        CloseSelf();
    }

    bool IsJobDone() const {
        try {
            return param->loadAction() >= 1;
        } catch (const std::exception& error) {
            engine::LogError("[UILoading] 加载过程异常: {0}", std::string(error.what()));
            return true;
        }
    }

    void StopLoading() {
        if (std::exchange(_isLoading, false)) engine::Catalogue::SetPriority(priority);
    }

    static RoleSpinePlayer& RunnerAt(engine::SceneObject& place) {
        return *place.GetInChildren<RoleSpinePlayer>(true);
    }

    // The first player runs in front and thinks that he is winning; each is half a step behind the one
    // before. A step takes as long as a square needs to pass.
    void ShowRunners() {
        constexpr float Pace = 1.43f;
        const auto& players = GameControlMgr::Instance()->PlayerMgr().PlayerDatas();
        std::vector<std::shared_ptr<PlayerData>> running;
        for (auto& player : players)
            if (player && player->roleId > 0 && running.size() < places.size()) running.push_back(player);
        const int count = static_cast<int>(running.size());
        const float last = FirstOfFour + (count == 3 ? 70.0f : count == 2 ? 180.0f : 0.0f);
        for (int i = 0; i < static_cast<int>(places.size()); ++i) {
            places[i]->SetActive(i < count);
            if (i >= count) continue;
            RoleSpinePlayer& runner = RunnerAt(*places[i]);
            engine::Transform& place = places[i]->GetTransform();
            const float x = last + BetweenRunners * static_cast<float>(count - 1 - i) - 960;
            place.SetAnchoredPosition({x, place.AnchoredPosition().y});
            runner.SetPlayerData(running[i], RoleSpineAnimation::Move);
            if (const auto steps = runner.Play(RoleSpineAnimation::Move, true, Pace))
                steps->SetTrackTime(steps->Length() / 4 * static_cast<float>(i));
            runner.Play(i == 0 ? "eyes_closed" : "eyes_wide", true, 1, 1);
            if (i > 0) runner.Play(i % 2 ? "mouth_gasp" : "mouth_wave", true, 1, 2);
        }
        dieEnd = last - 960 - DieBehind;
        dieHeight = die->GetTransform().AnchoredPosition().y;
    }

    engine::Ref<engine::Slider> loadProgress;
    std::vector<engine::Ref<engine::SceneObject>> places;  // of the runners
    engine::Ref<engine::SceneObject> die;
    float defaultMinLoadTime = 0, defaultMinShowTime = 0;

    LoadingTiming timing;
    LoadingProgress progress;
    double _showStartTime = 0;
    bool _isLoading = false, _loadCompleted = false;
    engine::LoadingPriority priority = engine::LoadingPriority::Normal;
    float dieEnd = 0, dieHeight = 0;
};
ZANTOR_CLASS(UILoading, "UILoading");

}  // namespace Zantor
