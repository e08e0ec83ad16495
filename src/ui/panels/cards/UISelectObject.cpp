// A square or one of some players, chosen by touch alone.
#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "engine/core/Format.h"
#include "engine/ui/Button.h"
#include "foundation/panels/PanelFrame.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerMgr.h"
#include "ui/widgets/SelectObjectItem.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

// Cells are filled from the front: the square first when selectPlot is set, then the players in
// the order of playerIndexs. Show and BotStep both rely on that order, so a change to one needs
// the same change in the other.
class UISelectObject : public PanelAbout<SelectObjectData> {
public:
    void OnBack() override {}  // a question is answered with its cells

    void BotStep(const std::shared_ptr<PlayerData>& bot) override {
        const auto playerOf = [](int seat) {
            return GameControlMgr::Instance()->PlayerMgr().GetPlayerData(seat);
        };
        const int best = BotStrategy::BestIndex(
            param->playerIndexs, [&](int seat) { return BotStrategy::TargetScore(bot, playerOf(seat)); });
        // Without a player worth choosing, the bot can still take the square; if there is no
        // square either, this step does nothing.
        if (best < 0 && !param->selectPlot) return;
        BotLog::Write(
            bot, best < 0
                     ? engine::Format("选对象：地块{0}", param->plotPos)
                     : "选对象：" +
                           BotLog::Role(playerOf(param->playerIndexs[static_cast<std::size_t>(best)]).get()));
        // The square takes cell 0 and moves the players up by one: player index 2 is in cell 3
        // with a square, in cell 2 without.
        const int cell = best < 0 ? 0 : best + (param->selectPlot ? 1 : 0);
        // Show leaves out players for whom no cell remains, so the best one may have nothing to
        // click.
        if (cell >= static_cast<int>(items.size())) return;
        auto* button = items[static_cast<std::size_t>(cell)]->Object().Get<engine::Button>();
        UIBoardButtonFeedback::ClickBot(this, button, [button] { button->Click(); });
    }

    void Bind(engine::Binder& bind) override { bind("items", items); }

protected:
    void Show() override {
        std::size_t shown = 0;
        if (param->selectPlot) items[shown++]->InitPlot(param->plotPos, param->onSelectPlot);
        for (const int seat : param->playerIndexs)
            if (shown < items.size()) items[shown++]->Init(seat, param->onSelectPlayer);
        for (std::size_t i = 0; i < items.size(); ++i) items[i]->Object().SetActive(i < shown);
        // With no cell on show nobody could answer, since OnBack does nothing.
        if (shown == 0) CloseSelf();
    }
    void Answer(SelectObjectData&) override {}  // the cell has answered

private:
    std::vector<engine::Ref<SelectObjectItem>> items;
};
ZANTOR_CLASS(UISelectObject, "UISelectObject");

}  // namespace Zantor
