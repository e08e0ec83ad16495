#include "ui/panels/property/UICollectMoney.h"

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/Localization.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/GameUtil_Art.h"
#include "game/model/PlayerData.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/MoneySign.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/RoleSpinePlayer.h"

namespace Zantor {

ZANTOR_CLASS(UICollectMoney, "UICollectMoney");

using engine::Ease;
using engine::Routine;
using engine::Seconds;
using engine::Tween;

void UICollectMoney::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("sign", sign);
    bind("giveRoleSpines", giveRoleSpines);
    bind("getRole", getRole);
    bind("pig", pig);
    bind("mouth", mouth);
    bind("cash", cash);
}

void UICollectMoney::Show() {
    collection = MoneyCollection(*param);
    if (!param->GetRole || collection.Targets().empty()) return CloseSelf();
    InitView();
    StartRoutine(PlayCollectMoneyAnim());
}

void UICollectMoney::InitView() {
    const auto current = GameControlMgr::Instance()->CurPlayerData();
    if (current) GameUtil::ApplyPlotBackgroundStyle(bg.Get(), GameUtil::GetPlotBgPathById(current->curPos));
    sign->SetTitle(param->title.empty() ? Localization::GetText("UICollectMoney.extra01") : param->title);
    sign->ShowNothing();
    getRole->Show(param->GetRole);
    const auto stand = [](RoleSpinePlayer& figure, const PlayerData& player, float width, float height) {
        const float scale = RoleSpinePlayer::EvenScale(player.roleId);
        figure.GetTransform().SetLocalScale({width * scale, height * scale, 1});
    };
    stand(*getRole->role, *param->GetRole, 0.6f, 0.6f);
    const auto& targets = collection.Targets();
    for (std::size_t i = 0; i < giveRoleSpines.size(); ++i) {
        const bool stands = i < targets.size() && giveRoleSpines[i]->SetPlayerData(targets[i].GiveRole);
        giveRoleSpines[i]->Object().SetActive(stands);
        if (stands) stand(*giveRoleSpines[i], *targets[i].GiveRole, -0.56f, 0.56f);
    }
}

Routine UICollectMoney::PlayCollectMoneyAnim() {
    co_await Seconds(WaitBeforeStartSeconds);
    for (std::size_t i = 0; i < collection.Targets().size(); ++i) {
        co_await PlayCollectMoneyAtIndex(i);
        co_await Seconds(PayIntervalSeconds);
    }
    co_await Seconds(0.4);
    CloseSelf();
}

Routine UICollectMoney::PlayCollectMoneyAtIndex(std::size_t index) {
    const UICollectMoneyTarget& target = collection.Targets()[index];
    sign->ShowAmount(target.Count, false);
    sign->TearOff();
    if (collection.GetAvailablePayment(*target.GiveRole) < target.Count) {
        sign->Print(Localization::GetText("UIGiveMoney.text01"), true);
        SoundMgr::Instance()->PlaySystemVoice(SystemVoice::NoCanPass);
    } else if (target.GiveRole->cash < target.Count) {
        sign->Print(Localization::GetText("UIGiveMoney.text02"), false);
    }

    engine::Transform& money = cash->GetTransform();
    const engine::Vector3 place = money.Position();
    if (index < giveRoleSpines.size()) {
        RoleSpinePlayer& payer = *giveRoleSpines[index];
        payer.Play(RoleSpineAnimation::Sad);
        money.SetPosition(payer.GetTransform().ToWorld({0, 300, 0}));
    }
    cash->SetAlpha(1);
    cash->Object().SetActive(true);
    SoundMgr::Instance()->PlayShortSound(ShortSound::Coin);
    co_await Tween::Move(money, place, CashMoveSeconds).Done();

    if (const int amount = collection.ApplyPayment(); amount > 0) {
        getRole->cash->CountTo(getRole->cash->Shown() + amount, CashMoveSeconds);
        getRole->role->Play(RoleSpineAnimation::Happy);
    }
    engine::Fade(*cash, 0, CashMoveSeconds).SetEase(Ease::InCubic);
    co_await Tween::Move(money, mouth->GetTransform().Position(), CashMoveSeconds)
        .SetEase(Ease::InQuad)
        .Done();
    cash->Object().SetActive(false);
    money.SetPosition(place);
    Tween::Scale(pig->GetTransform(), {1.05f, 0.95f, 1}, 0.1).SetLoops(2, engine::Loops::BackAndForth);
}

void UICollectMoney::Answer(UICollectMoneyParam& last) {
    MoneyCollection over = std::exchange(collection, {});
    over.Close(last);
}

}  // namespace Zantor
