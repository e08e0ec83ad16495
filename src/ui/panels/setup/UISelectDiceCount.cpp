// The frog chooses how far it jumps, one to six squares. The board shows each choice meanwhile.
#include "bots/BotLog.h"
#include "bots/BotStrategy.h"
#include "foundation/panels/PanelFrame.h"
#include "foundation/sound/SoundMgr.h"
#include "ui/panels/setup/UISelectDiceCountParam.h"
#include "ui/widgets/SelectDiceCountItem.h"
#include "ui/widgets/UIBoardButtonFeedback.h"

namespace Zantor {

class UISelectDiceCount : public PanelAbout<UISelectDiceCountParam> {
public:
    void OnBack() override {}  // the turn waits for an answer
    // One step to the right, until it is the right one.
    void BotStep(const std::shared_ptr<PlayerData>& bot) override {
        int steps = 1;
        const float score = BotStrategy::FrogSkillPlan(bot, steps);
        const int target = std::clamp(steps - 1, 0, Count - 1);
        if (selectedIndex != target) return UIBoardButtonFeedback::ClickBot(this, "OnRightBtnClick");
        BotLog::Write(bot, engine::Format("大招选步数：{0}，{1:0.#}分", target + 1, score));
        UIBoardButtonFeedback::ClickBot(this, "OnConfirmBtnClick");
    }

    void Bind(engine::Binder& bind) override {
        bind("diceCountItems", diceCountItems);
        bind.Method("OnLeftBtnClick", [this] { Move(-1); });
        bind.Method("OnRightBtnClick", [this] { Move(1); });
        bind.Method("OnConfirmBtnClick", [this] {
            SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonConfirm);
            CloseSelf();
        });
    }

protected:
    void Show() override {
        selectedIndex = 0;
        for (int i = 0; i < static_cast<int>(diceCountItems.size()); ++i) diceCountItems[i]->Init(i, 0);
        Preview();
    }
    // Also when somebody else closes it: the card was used, and the turn goes on with what was shown last.
    void Answer(UISelectDiceCountParam& last) override {
        if (const auto conform = last.conformSelected) conform(selectedIndex);
    }

private:
    static constexpr int Count = 6;

    void Move(int direction) {
        SoundMgr::Instance()->PlayShortSound(ShortSound::ButtonLeftRight);
        selectedIndex = (selectedIndex + direction + Count) % Count;
        for (auto& item : diceCountItems) item->Refresh(selectedIndex);
        Preview();
    }
    void Preview() {
        if (param->switchSelected) param->switchSelected(selectedIndex);
    }

    std::vector<engine::Ref<SelectDiceCountItem>> diceCountItems;
    int selectedIndex = 0;
};
ZANTOR_CLASS(UISelectDiceCount, "UISelectDiceCount");

}  // namespace Zantor
