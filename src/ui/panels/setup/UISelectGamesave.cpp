// Go on with the saved game, or begin a new one? Whoever works on the board's lights can stop them here.
#include <charconv>
#include <optional>

#include "engine/ui/TextField.h"
#include "foundation/panels/PanelFrame.h"
#include "game/flow/GameControlMgr.h"
#include "led/engine/LedMgr.h"
#include "ui/widgets/SpineAnimPlayer.h"

namespace Zantor {
namespace {

// What stands there, or this when nothing does; none when it is no number.
template <class Number>
std::optional<Number> NumberIn(const engine::Ref<engine::TextField>& field, Number otherwise) {
    const std::string& text = field->GetText();
    if (text.empty()) return otherwise;
    Number number{};
    const char* end = text.data() + text.size();
    const auto [read, error] = std::from_chars(text.data(), end, number);
    return error == std::errc() && read == end ? std::optional(number) : std::nullopt;
}

}  // namespace

class UISelectGamesave : public PanelAbout<> {
public:
    void OnClickLoadOld() {
        GameControlMgr::Instance()->LoadOldGame();
        CloseSelf();
    }
    void OnClickNewStart() {
        GameControlMgr::Instance()->NewGame();
        CloseSelf();
    }

    // What the fields say about lights: from this square up to that one, which is left out, and how fast.
    std::optional<int> testId1() const { return NumberIn(inputLedId, 1); }
    std::optional<int> testId2() const { return NumberIn(inputLedId2, 8); }
    std::optional<double> testInterval() const { return NumberIn(inputLedId3, 0.2); }
    void StopTest() {
        const auto first = testId1(), end = testId2();
        if (!first || !end) return;
        auto& lights = LedMgr::Instance()->BoardLedController();
        lights.StopGlobalAnimation();
        for (int square = *first; square < *end; ++square) lights.StopPlotAnim(square);
    }

    void OnBack() override {}

    void Bind(engine::Binder& bind) override {
        bind("inputLedId", inputLedId);
        bind("inputLedId2", inputLedId2);
        bind("inputLedId3", inputLedId3);
        bind.Method("OnClickLoadOld", [this] { OnClickLoadOld(); });
        bind.Method("OnClickNewStart", [this] { OnClickNewStart(); });
        bind.Method("StopTest", [this] { StopTest(); });
    }

protected:
    void Show() override {}
    void Hide() override {
        for (auto* figure : Object().GetAllInChildren<SpineAnimPlayer>(true)) figure->PreCleanup();
    }

private:
    engine::Ref<engine::TextField> inputLedId, inputLedId2, inputLedId3;
};
ZANTOR_CLASS(UISelectGamesave, "UISelectGamesave");

}  // namespace Zantor
