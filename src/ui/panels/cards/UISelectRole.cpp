// Who gets it? The squares of all candidates are lit on the board, and that of the chosen one blinks.
#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "engine/core/Format.h"
#include "engine/ui/Button.h"
#include "engine/ui/LayoutGroup.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerData.h"
#include "led/sequences/LedSequenceRunner.h"
#include "ui/panels/cards/UISelectRoleParam.h"
#include "ui/widgets/ChoiceFrame.h"
#include "ui/widgets/SelectRoleItem.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {
namespace {

// What a shield stops.
bool StopsAtShield(const CardItem* card) {
    // A question without a card never shows a shield.
    if (!card) return false;
    // The card's id is itself the value of its CardType.
    const auto type = static_cast<CardType>(card->id);
    return type == CardType::ChaFeng || type == CardType::DaoDan || type == CardType::TouZhiZhaDan;
}

}  // namespace

// Show picks the first candidate, and Move changes the index and has RefreshView bring the cells,
// the texts and the board's lights in line. The middle button only keeps the chosen player and
// closes; Answer then passes him on. chooseIndex counts in playerList, and the cells stand in the
// same order.
class UISelectRole : public PanelAbout<UISelectRoleParam> {
public:
    void OnClickBtn1() { Move(-1); }
    void OnClickBtn3() { Move(1); }
    void OnClickBtn2() {
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
        // Answer reads this when the panel closes. A close that didn't come from this button
        // leaves it null, and OnChooseAction is not called.
        chosen = Selected();
        CloseSelf();
    }
    void OnBack() override {}  // a question is answered with its buttons

    void BotStep(const std::shared_ptr<PlayerData>& bot) override {
        const auto score = [&](auto& player) {
            return BotStrategy::TargetScore(bot, player, param->cardItem);
        };
        // One click to the right for each step until the best candidate is reached, then the
        // middle button: from index 0 to 2 that takes two clicks before the choice.
        const int best = BotStrategy::BestIndex(param->playerList, score);
        // He has to choose somebody, whatever he thinks of them.
        if (best >= 0 && best != chooseIndex)
            return UIBoardButtonFeedback::ClickBot(this, btn3.Get(), [this] { OnClickBtn3(); });
        BotLog::Write(
            bot, engine::Format("选角色：{0}，{1:0.#}分", BotLog::Role(Selected().get()), score(Selected())));
        UIBoardButtonFeedback::ClickBot(this, btn2.Get(), [this] { OnClickBtn2(); });
    }

    void Bind(engine::Binder& bind) override {
        bind("frame", frame);
        bind("previous", btn1);
        bind("choose", btn2);
        bind("next", btn3);
        bind("chooseText", chooseText);
        bind("roleItemContainer", roleItemContainer);
        bind("roleItems", roleItems);
        bind.Method("OnClickBtn1", [this] { OnClickBtn1(); });
        bind.Method("OnClickBtn2", [this] { OnClickBtn2(); });
        bind.Method("OnClickBtn3", [this] { OnClickBtn3(); });
    }

protected:
    void Show() override {
        // Cleared before the list is tested, so that a panel closing at once can't report the
        // choice of an earlier question.
        chosen = nullptr;
        if (param->playerList.empty()) return CloseSelf();
        LedSequenceRunner::PauseCurrentPlayerPositionBreathForSelection();
        const auto player = GameControlMgr::Instance()->CurPlayerData();
        const auto own = std::ranges::find(param->playerList, player);
        // The selection starts at the current player if he is a candidate, otherwise at the first
        // one.
        chooseIndex = own == param->playerList.end() ? 0 : static_cast<int>(own - param->playerList.begin());
        // The text is empty for now; RefreshView sets it, as it may depend on who is selected.
        frame->Ask(player, "");
        // The cells get their players before RefreshView marks one of them.
        InitView();
        RefreshView();
        // The opener is told last, when the first candidate is already selected and lit.
        if (param->onShow) param->onShow();
    }

    void Hide() override {
        for (auto& item : roleItems) item->OnClose();
        LedSequenceRunner::RestoreSelectRoleCandidateState(param->playerList);
        LedSequenceRunner::ResumeCurrentPlayerPositionBreathAfterSelection();
    }

    void Answer(UISelectRoleParam& last) override {
        // The member is emptied before the callbacks run, so that a question they open doesn't
        // meet the old choice. The close is told before the choice, the same order as in Complete.
        const auto player = std::exchange(chosen, nullptr);
        if (last.onClose) last.onClose();
        if (player && last.OnChooseAction) last.OnChooseAction(player);
    }

private:
    const std::shared_ptr<PlayerData>& Selected() const {
        return param->playerList[static_cast<std::size_t>(chooseIndex)];
    }

    void InitView() {
        const auto& players = param->playerList;
        const bool canHelp = StopsAtShield(param->cardItem);
        // The loop runs over the cells, so those without a player are turned off.
        for (std::size_t i = 0; i < roleItems.size(); ++i) {
            roleItems[i]->Object().SetActive(i < players.size());
            if (i >= players.size()) continue;
            // The number of cards is shown by either of two requests: the flag, or from being 1.
            roleItems[i]->Init(players[i], static_cast<int>(i), param->showCardCount || param->from == 1);
            // A shield appears only if the card is of a kind it stops and the player's protection
            // still has rounds left.
            roleItems[i]->ShowShield(canHelp && players[i]->BaoHuZhaoRound > 0);
        }
        // Four or more cells stand closer together: three get a spacing of 56, four get 24.
        roleItemContainer->SetSpacing(players.size() > 3 ? 24 : 56);
    }

    void RefreshView() {
        for (auto& item : roleItems) item->SetSelected(chooseIndex);
        const std::string name = Selected()->RoleConfig()->LocalizedName();
        chooseText->SetText(name);
        // A given title goes before the card's tip. With neither, the title is the name of the
        // selected player and changes with every move.
        frame->Say(!param->titleOverride.empty() ? param->titleOverride
                   : param->cardItem             ? param->cardItem->LocalizedTips()
                                                 : name);
        LedSequenceRunner::SetSelectRoleCandidateState(param->playerList, Selected());
    }

    void Move(int step) {
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
        const int count = static_cast<int>(param->playerList.size());
        // Adding count keeps the left side from going negative: with three candidates, a step left
        // from 0 gives (0 - 1 + 3) % 3 = 2.
        chooseIndex = (chooseIndex + step + count) % count;
        RefreshView();
        // Only moves are reported. The first selection isn't, because Show calls RefreshView
        // directly.
        if (param->OnSwitchAction) param->OnSwitchAction(Selected());
    }

    engine::Ref<ChoiceFrame> frame;
    engine::Ref<engine::Button> btn1, btn2, btn3;
    engine::Ref<engine::Text> chooseText;
    engine::Ref<engine::HorizontalLayoutGroup> roleItemContainer;
    std::vector<engine::Ref<SelectRoleItem>> roleItems;
    int chooseIndex = 0;
    std::shared_ptr<PlayerData> chosen;
};
ZANTOR_CLASS(UISelectRole, "UISelectRole");

}  // namespace Zantor
