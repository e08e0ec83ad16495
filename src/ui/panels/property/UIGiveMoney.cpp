#include "ui/panels/property/UIGiveMoney.h"

#include <algorithm>

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/PlayerData.h"
#include "ui/panels/property/TollPayment.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/MoneySign.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UIGiveMoney, "UIGiveMoney");

using engine::Ease;
using engine::Routine;
using engine::Seconds;
using engine::Tween;

namespace {
constexpr double CashMove = 0.5;
}

void UIGiveMoney::Bind(engine::Binder& bind) {
    bind("sign", sign);
    bind("giveRole", giveRole);
    bind("getRole", getRole);
    bind("cashTag", cashTag);
    bind("pull", pull);
}

void UIGiveMoney::Show() {
    isPaid = false;
    if (!param->GiveRole || !param->GetRole) return CloseSelf();
    realCount = std::min(param->Count, TollPayment::GetAvailablePayment(*param->GiveRole));
    goBroke = realCount < param->Count;
    giveRole->Show(param->GiveRole);
    getRole->Show(param->GetRole);
    sign->SetTitle(param->title);
    if (param->startTips.empty())
        sign->ShowAmount(0, goBroke);
    else
        sign->ShowWords(param->startTips, sign->color);
    StartRoutine(PlayGiveMoneyAnim());
    if (param->OnShow) param->OnShow();
}

Routine UIGiveMoney::PlayGiveMoneyAnim() {
    co_await Seconds(1);
    SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
    sign->ShowAmount(0, goBroke)->CountTo(realCount, CashMove);
    const int cash = std::max(0, param->GiveRole->cash);
    if (goBroke)
        sign->Print(Localization::GetText("UIGiveMoney.text01"), true);
    else if (cash < param->Count)
        sign->Print(Localization::GetText("UIGiveMoney.text02"), false);
    giveRole->role->Play(RoleSpineAnimation::Sad);
    giveRole->cash->CountTo(std::max(0, cash - realCount), CashMove);

    // Out of the purse, as far as the magnet draws it, and there it trembles.
    engine::Transform& money = cashTag->GetTransform();
    const engine::Vector3 place = money.Position();
    cashTag->SetActive(true);
    money.SetPosition(giveRole->cash->GetTransform().Position());
    money.SetLocalScale({0.4f, 0.4f, 1});
    Tween::Scale(money, 1, CashMove).SetEase(Ease::OutBack);
    Tween::Move(money, place, CashMove).OnComplete([&money] {
        Tween::MoveAnchoredX(money, money.AnchoredPosition().x + 3, 0.05)
            .SetLoops(-1, engine::Loops::BackAndForth);
    });
    pull->SetActive(true);
    Tween::Scale(pull->GetTransform(), 1.15f, 0.3)
        .SetEase(Ease::InOutSine)
        .SetLoops(-1, engine::Loops::BackAndForth);

    co_await Seconds(1);
    if (!goBroke) {
        co_await GiveMoney();
    } else {
        const auto about = param;  // whoever hears of it may close the panel
        RealGiveMoney(*about);
        co_await Seconds(1);
    }
    CloseSelf();
}

// The magnet wins. The loser says what he thinks of it, and is heard out.
Routine UIGiveMoney::GiveMoney() {
    const auto about = param;
    getRole->cash->CountTo(about->GetRole->cash + realCount, CashMove);
    sign->ShowWords(about->endTips, about->endTipsColor);
    SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
    getRole->role->Play(RoleSpineAnimation::Happy);

    engine::Transform& money = cashTag->GetTransform();
    Tween::KillOn(money);
    Tween::Move(money, getRole->cash->GetTransform().Position(), CashMove).SetEase(Ease::InCubic);
    Tween::Rotate(money, -10, CashMove);
    engine::Fade(*cashTag->Get<engine::Image>(), 0, CashMove).SetEase(Ease::InCubic);

    const auto angry = about->AngryVoiceRole ? about->AngryVoiceRole : about->GiveRole;
    const auto voice = StartRoutine(VoiceEnd(AngryVoiceFallbackSeconds, [angry](Action heard) {
        SoundMgr::Instance()->PlayRequiredRoleVoice(angry, RoleVoiceEvent::TollPay, heard, 1);
    }));
    RealGiveMoney(*about);
    co_await Seconds(CashMove);
    pull->SetActive(false);
    co_await Seconds(1);
    co_await voice;
}

void UIGiveMoney::RealGiveMoney(const UIGiveMoneyParam& about) {
    isPaid = true;
    payment = GiveMoneyRules::RealGiveMoney(about);
    if (about.OnPaySuccessWithAmount) about.OnPaySuccessWithAmount(payment.amount);
}

// Closed early, the money moves all the same.
void UIGiveMoney::Answer(UIGiveMoneyParam& last) {
    if (!last.GiveRole || !last.GetRole) return last.Complete();
    if (!isPaid) RealGiveMoney(last);
    GiveMoneyRules::Close(last, std::exchange(payment, {}));
}

}  // namespace Zantor
