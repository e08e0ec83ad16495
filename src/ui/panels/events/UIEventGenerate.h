// The news on the event square: what happens, in one picture and one sentence. The board shows it, too; then
// come its results, one panel after the other, and the turn goes on. Nobody is asked anything.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/events/UIEventGenerateParam.h"

namespace engine {
class CanvasGroup;
class Image;
class Text;
}  // namespace engine

namespace Zantor {

class EventEffect;
class RoleSpinePlayer;
class UIEventArtworkFx;

class UIEventGenerate : public PanelAbout<UIEventGenerateParam> {
public:
    static constexpr double EventDisplaySeconds = 3, EventAnimTime = 0.8;

    void OnBack() override;  // not before all has been shown
    void Bind(engine::Binder& bind) override;

protected:
    std::shared_ptr<UIEventGenerateParam> Otherwise() override {
        return std::make_shared<UIEventGenerateParam>();
    }
    void Show() override;
    void Hide() override;
    void Answer(UIEventGenerateParam&) override;

private:
    static const RandomEvent* GetChosenByDeveloper();
    void ShowEvent();
    void ShowReader();
    engine::Routine ReactToNews();

    engine::Routine Tell();
    engine::Routine ShowOnBoard(Action showResult, LedSequenceRunner::Test isSettled);
    engine::Routine ShowPlots(Action showResult, LedSequenceRunner::Test isSettled);
    engine::Routine ShowOwnPlots();
    engine::Routine ShowTreasures();
    engine::Routine ShowResult();

    std::shared_ptr<EventEffect> effect;  // none when nothing can happen
    double readableAt = 0;                // nothing covers the news, or takes it away, before that
    engine::RoutineHandle result;
    LedSequenceRunner::Action giveBoardBack;

    engine::Ref<engine::CanvasGroup> page;  // all that is seen
    engine::Ref<engine::Image> eventIcon, banner;
    engine::Ref<engine::Text> desc, title;
    engine::Ref<UIEventArtworkFx> artworkFx;
    engine::Ref<RoleSpinePlayer> head, feet;
    engine::Ref<engine::SceneObject> sweat;
    std::vector<engine::Ref<engine::Image>> hands;
};

}  // namespace Zantor
