#include "ui/panels/property/UIDiceResult.h"

#include "engine/animation/Tween.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/GameConst.h"
#include "game/GameUtil_Art.h"

namespace Zantor {

ZANTOR_CLASS(UIDiceResult, "UIDiceResult");

void UIDiceResult::Bind(engine::Binder& bind) {
    bind("bg", bg);
    bind("bg1", bg1);
    bind("dice1", dice1);
    bind("dice2", dice2);
    bind("tips1", tips1);
    bind("tips2", tips2);
    bind("SmielBg", SmielBg);
    bind("SadBg", SadBg);
    bind("Smielbg1", Smielbg1);
    bind("Sadbg1", Sadbg1);
}

void UIDiceResult::Show() {
    bg->SetSprite(param->isGood ? SmielBg : SadBg);
    bg1->SetSprite(param->isGood ? Smielbg1 : Sadbg1);
    SetSpriteSync(GameUtil::GetDiceIconPathByCount(param->dice1, 0), dice1.Get());
    SetSpriteSync(GameUtil::GetDiceIconPathByCount(param->dice2, 1), dice2.Get());
    tips1->SetText(param->tips1);
    tips2->SetText(param->tips2);
    engine::Tween::Turn(bg1->GetTransform(), 360, 10).SetEase(engine::Ease::Linear).SetLoops(-1);
    CloseWithDelay(static_cast<float>(GameConst::CommonWaitTime()));
}

}  // namespace Zantor
