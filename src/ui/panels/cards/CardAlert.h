// A card that shows itself with one animation and one sound, for at least so long. Two cards do; each has a
// panel of its own, which knows no more than what it plays.
#pragma once
#include "engine/core/Log.h"
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/cards/PresentationFigure.h"

namespace Zantor {

template <class Param>
class CardAlert : public PanelAbout<Param> {
public:
    void OnBack() override {}

protected:
    struct Played {
        const char* AnimationName;
        const char* SoundPath;
        double PresentationDuration;  // at least
        const char* missing;          // what the log says when the figure can't play it
    };
    explicit CardAlert(const Played& played) : played_(played) {}

    void Show() override {
        if (!figure_.Play(played_.AnimationName)) engine::LogWarning(played_.missing);
        figure_.PlaySound(played_.SoundPath);
        this->StartRoutine(CloseAtTheEnd());
    }
    void Hide() override { figure_.Stop(); }

private:
    engine::Routine CloseAtTheEnd() {
        const double animation = figure_.Track() ? figure_.Track()->Length() : 0;
        const double duration = std::max(animation, played_.PresentationDuration);
        co_await engine::Until([this, duration] { return figure_.Elapsed() >= duration; });
        this->CloseSelf();
    }

    Played played_;
    PresentationFigure figure_{*this};
};

}  // namespace Zantor
