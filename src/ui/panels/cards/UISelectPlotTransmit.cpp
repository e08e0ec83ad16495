// To which of a few squares? The current player goes there at once.
#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "engine/core/Format.h"
#include "engine/ui/Button.h"
#include "foundation/Localization.h"
#include "foundation/panels/PanelFrame.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerMovementService.h"
#include "game/model/PlotData.h"
#include "ui/panels/cards/UISelectPlotTransmitParam.h"
#include "ui/widgets/ChoiceFrame.h"
#include "ui/widgets/SelectPlotItem.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

// The choice takes effect here and not in a callback of the opener: the middle button sets the
// player's destination, changes the game state and closes. Indexes are those of plots, the panel's
// own copy, which is cut to the number of cells.
class UISelectPlotTransmit : public PanelAbout<UISelectPlotTransmitParam> {
public:
    void OnClickBtnLeft() { Move(-1); }
    void OnClickBtnRight() { Move(1); }
    void OnClickBtnMiddle() {
        const auto player = GameControlMgr::Instance()->CurPlayerData();
        // The destination is set before the state changes to WaitMovePiece, so that it is known
        // once the move is awaited.
        player->MovementService().SetCardDestinationByShortestPath(Selected()->id);
        PlayLedMoveAnim();
        CloseSelf();
    }
    // No light is touched here directly; all it does is change the game state.
    static void PlayLedMoveAnim() {
        GameControlMgr::Instance()->ChangeGameState(PlayGameProcedure::WaitMovePiece);
    }
    void OnBack() override {}  // a question is answered with its buttons

    void BotStep(const std::shared_ptr<PlayerData>& bot) override {
        const auto score = [&](auto& plot) { return BotStrategy::TeleportScore(bot, plot); };
        // The bot goes to its choice by the right button, one click a step, and around the end if
        // need be: with five squares, from 4 to 1 it passes 0. Once there, it clicks the middle
        // button.
        const int best = BotStrategy::BestIndex(plots, score);
        if (best >= 0 && best != curSelectIndex)
            return UIBoardButtonFeedback::ClickBot(this, btnRight.Get(), [this] { OnClickBtnRight(); });
        BotLog::Write(bot, engine::Format("传送目标：{0}，{1:0.#}分", Selected()->id, score(Selected())));
        UIBoardButtonFeedback::ClickBot(this, btnGreen.Get(), [this] { OnClickBtnMiddle(); });
    }

    void Bind(engine::Binder& bind) override {
        bind("frame", frame);
        bind("choose", btnGreen);
        bind("next", btnRight);
        bind("plotItems", plotItems);
        bind.Method("OnClickBtnLeft", [this] { OnClickBtnLeft(); });
        bind.Method("OnClickBtnMiddle", [this] { OnClickBtnMiddle(); });
        bind.Method("OnClickBtnRight", [this] { OnClickBtnRight(); });
    }

protected:
    void Show() override {
        plots = param->plots;
        // The cells are bound and not copied on demand, so squares beyond them are dropped: of six
        // squares with four cells, the first four can be chosen, by a bot as well.
        plots.resize(std::min(plots.size(), plotItems.size()));
        // Selected and Move both need at least one square; with none, Move would divide by zero.
        if (plots.empty()) return CloseSelf();
        curSelectIndex = 0;
        frame->Ask(GameControlMgr::Instance()->CurPlayerData(),
                   Localization::GetText("UISelectPlot.extra01"));
        for (std::size_t i = 0; i < plotItems.size(); ++i) {
            plotItems[i]->Object().SetActive(i < plots.size());
            if (i >= plots.size()) continue;
            plotItems[i]->Init(static_cast<int>(i), plots[i]);
            plotItems[i]->PlayAnim();
        }
        // A step of 0 leaves the index alone and only lets the cells show which one is selected.
        Move(0);
    }

private:
    const std::shared_ptr<PlotData>& Selected() const {
        return plots[static_cast<std::size_t>(curSelectIndex)];
    }
    void Move(int step) {
        const int count = static_cast<int>(plots.size());
        // Adding count before the remainder keeps a step to the left from going negative: with
        // four squares, 0 - 1 + 4 gives 3.
        curSelectIndex = (curSelectIndex + step + count) % count;
        for (std::size_t i = 0; i < plots.size(); ++i) plotItems[i]->Refresh(curSelectIndex);
    }

    engine::Ref<ChoiceFrame> frame;
    engine::Ref<engine::Button> btnGreen, btnRight;
    std::vector<engine::Ref<SelectPlotItem>> plotItems;
    std::vector<std::shared_ptr<PlotData>> plots;
    int curSelectIndex = 0;
};
ZANTOR_CLASS(UISelectPlotTransmit, "UISelectPlotTransmit");

}  // namespace Zantor
