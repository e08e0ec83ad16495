// What nearly every panel has in common. A panel is opened about something, shows it for a while, and answers
// when it has closed:
//
//     class UIPriceUp : public PanelAbout<UUIPriceUpParam> {
//     protected:
//         void Show() override {
//             desc->SetText(Localization::GetText("UIPriceUp.extra01", param->upValue));
//             CloseWithDelay(2);
//         }
//     };
//
// What always holds:
// - Each showing begins with one Show and ends once: closed, destroyed, or replaced, because somebody opened
//   the panel anew. Then its routines have ended and Hide has run, and everything is back where the template
//   has it. The tweens that moved it have ended, too; a widget's own ones, which have it as target, go on.
// - Each showing is answered at most once, after the close. One that was replaced is not answered, unless the
//   panel says so in Replaced.
// - What was wrapped in WhileShown does nothing once its showing has ended.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <type_traits>
#include <utility>

#include "engine/ui/AsDrawn.h"
#include "foundation/panels/UIPanelBase.h"

namespace Zantor {

class PanelFrame : public UIPanelBase {
public:
    void OnShow(std::shared_ptr<PanelParam> uiParams) final;
    void OnClose() final;
    void OnEnabled() final;
    void OnDisabled() final;

protected:
    virtual void Show() = 0;
    // Gives back what Show borrowed and no routine's guard holds: lights, softer music.
    virtual void Hide() {}

    // Until what `say` begins to say was heard, but no longer than this: a voice may be dropped without a
    // word.
    //     co_await VoiceEnd(10, [](Action heard) {
    //         SoundMgr::Instance()->PlaySystemVoice(SystemVoice::Success, heard);
    //     });
    static engine::Routine VoiceEnd(double atMost, std::function<void(Action heard)> say);

    // Plays a state of the panel's animator from its start. A missing one is a warning, and all goes on.
    bool PlayState(const std::string& state);
    // Until that state, which plays already, is over. So many seconds when the panel has no such state.
    engine::Routine StateEnd(std::string state, double otherwise = 0);

    enum class Ending { Closed, Replaced, Dropped };

private:
    virtual bool Take(const std::shared_ptr<PanelParam>& uiParams) = 0;  // false: it can't be shown
    virtual void Finish(Ending ending) = 0;

    engine::AsDrawn asDrawn_;
    bool remembers_ = false;
    bool showing_ = false;
};

// Param is what the panel is opened with. Opened with anything else, or with nothing, it closes at once,
// unless it has Otherwise. Without a Param it shows whatever it is given.
template <class Param = PanelParam>
class PanelAbout : public PanelFrame {
protected:
    std::shared_ptr<Param> param;  // none between two showings

    // The default runs the opener's callback, and makes the first choice if there is one to make: a panel in
    // which people choose has its own. It may open this panel again: nothing of the panel is touched after
    // it.
    virtual void Answer(Param& last) { last.Complete(); }
    virtual void Replaced(Param& earlier) {}
    // What to show in place of a missing parameter.
    virtual std::shared_ptr<Param> Otherwise() {
        if constexpr (std::is_same_v<Param, PanelParam>) return std::make_shared<PanelParam>();
        return nullptr;
    }

private:
    bool Take(const std::shared_ptr<PanelParam>& uiParams) final {
        param = std::dynamic_pointer_cast<Param>(uiParams);
        if (!param) param = Otherwise();
        return param != nullptr;
    }
    void Finish(Ending ending) final {
        const auto last = std::exchange(param, nullptr);
        if (!last || ending == Ending::Dropped) return;
        ending == Ending::Closed ? Answer(*last) : Replaced(*last);
    }
};

}  // namespace Zantor
