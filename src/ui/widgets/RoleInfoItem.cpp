#include "ui/widgets/RoleInfoItem.h"

#include <algorithm>

#include "engine/animation/UiTweens.h"
#include "engine/core/Clock.h"
#include "engine/core/Format.h"
#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/Slider.h"
#include "engine/ui/Text.h"
#include "foundation/assets/ResourceMgr.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameControlData.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "game/model/RoleChargeUtil.h"
#include "ui/effects/UIRoleTurnEffect.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/UIImageSweepLight.h"
#include "ui/widgets/UIStatusBubbleLoop.h"

namespace Zantor {

ZANTOR_CLASS(RoleInfoItem, "RoleInfoItem");

namespace {

constexpr int DefaultMisfortuneTollIncreasePercent = 30;
constexpr float LongestLineOnSign = 190, RoomForBadge = 80;

// What the dice won't decide in this turn. The first that holds is told.
struct ForcedDice {
    int PlayerData::* rounds;
    const char* icon;
    const char* text;
};
constexpr ForcedDice ForcedDiceTips[] = {
    {&PlayerData::BananaRound, "xiangjiao", "UIMainUI.text02"},
    {&PlayerData::ReturnWallRound, "huitan", "UIMainUI.text03"},
    {&PlayerData::StayRound, "pause", "UIMainUI.text04"},
    {&PlayerData::WuGuiRound, "wugui", "UIMainUI.text01"},
    {&PlayerData::FanZhuanRound, "zhuanxiang", "UIMainUI.text05"},
};

bool IsBeforeThrow(PlayGameProcedure state) {
    return state == PlayGameProcedure::EnterRound || state == PlayGameProcedure::WuGuiRound ||
           state == PlayGameProcedure::WaitUsePropOrThrowDice || state == PlayGameProcedure::PickUpDices;
}

void Show(const engine::Ref<engine::SceneObject>& object, bool shown) {
    if (object) object->SetActive(shown);
}

// What goes on for ever goes on; what is played once begins anew.
void PlayMood(RoleSpinePlayer& figure, bool rests) {
    const auto mood = rests ? RoleSpineAnimation::Sad : RoleSpineAnimation::Idle;
    if (rests || figure.CurrentAnimationName() != RoleSpinePlayer::GetAnimationName(mood)) figure.Play(mood);
}

}  // namespace

void RoleInfoItem::OnCreated() {
    GameEventMgr::AddListener<UpdateCashEvent>(this, &RoleInfoItem::OnCash);
    GameEventMgr::AddListener<UpdateRoleChargeEvent>(this, &RoleInfoItem::OnRoleCharge);
}

void RoleInfoItem::OnEnabled() {
    GameEventMgr::AddListener<PlayerBuffChangedEvent>(this, &RoleInfoItem::OnBuff);
    GameEventMgr::AddListener<UpdateRoundEvent>(this, &RoleInfoItem::OnRound);
    GameEventMgr::AddListener<UpdateCardsEvent>(this, &RoleInfoItem::OnCards);
    GameEventMgr::AddListener<PlotInfoChange>(this, &RoleInfoItem::OnPlot);
}

void RoleInfoItem::OnDisabled() {
    GameEventMgr::RemoveListener<PlayerBuffChangedEvent>(this, &RoleInfoItem::OnBuff);
    GameEventMgr::RemoveListener<UpdateRoundEvent>(this, &RoleInfoItem::OnRound);
    GameEventMgr::RemoveListener<UpdateCardsEvent>(this, &RoleInfoItem::OnCards);
    GameEventMgr::RemoveListener<PlotInfoChange>(this, &RoleInfoItem::OnPlot);
    if (_isCur) roleSpine->StopAll();
    SuspendValuePresentations();
}

void RoleInfoItem::OnDestroyed() {
    GameEventMgr::RemoveListener<UpdateCashEvent>(this, &RoleInfoItem::OnCash);
    GameEventMgr::RemoveListener<UpdateRoleChargeEvent>(this, &RoleInfoItem::OnRoleCharge);
}

bool RoleInfoItem::IsBoundTo(const Player& player) const {
    return player && player == playerData && player->roleId == boundRoleId;
}
const engine::Transform& RoleInfoItem::FigurePlace() const {
    return roleSpine->GetTransform();
}

void RoleInfoItem::GiveWay(bool gone) {
    if (std::exchange(hasGivenWay, gone) == gone) return;
    engine::Fade(*smallBg->Object().Get<engine::CanvasGroup>(), gone ? 0 : 1, 0.2).SetUnscaled();
}

int RoleInfoItem::RoleId() const {
    return playerData ? playerData->roleId : 0;
}

int RoleInfoItem::MisfortuneRemaining() const {
    return playerData ? playerData->misfortuneRemainRound : 0;
}
int RoleInfoItem::MisfortuneTollIncreasePercent() const {
    const int percent = playerData ? playerData->misfortuneTollIncreasePercent : 0;
    return percent < 1 ? DefaultMisfortuneTollIncreasePercent : percent;
}
engine::SceneObject* RoleInfoItem::MisfortuneBuffParent() const {
    for (const auto* look : {&bigBg, &smallBg})
        if (*look && (*look)->Object().IsActiveSelf()) return (*look)->Object().Find("buffs");
    return nullptr;
}

void RoleInfoItem::Init(const Player& player) {
    BindPlayerData(player);
    ShowRole();
    if (!playingCashChange) RefreshCashText();
    Refresh();
}

void RoleInfoItem::BindPlayerData(const Player& player) {
    if (IsBoundTo(player)) {
        ObserveCash();
        ObserveSkillCharge();
        return;
    }
    turnEffect->SetCurrentTurn(false);
    playerData = player;
    boundRoleId = player->roleId;
    ResetValuePresentations();
}

void RoleInfoItem::ShowRole() {
    const RoleItem* role = playerData->RoleConfig();
    if (!role) return;
    const auto show = [&](const char* address, const engine::Ref<engine::Image>& image) {
        ResourceMgr::Instance()->SetSpriteSync(engine::Format(address, role->icon), image, &Object());
    };
    show("Assets/Arts/UI/common/bg_role_small_{0}.png", smallBg);
    show("Assets/Arts/UI/common/bg_role_{0}.png", bigBg);
    show("Assets/Arts/UI/common/icon_skill_{0}.png", skillIcon);

    const std::size_t number = boundRoleId - 1;
    if (number < GameConst::PlayerTexColors2.size())
        for (auto* text : {&smallCash, &smallCardCount, &smallPlotCount})
            (*text)->SetColor(GameConst::PlayerTexColors2[number]);
    if (number < figures.size()) {
        const Figure& figure = figures[number];
        roleSpine->GetTransform().SetLocalScale({figure.scale, figure.scale, 1});
        smallHead->GetTransform().SetLocalScale({figure.headScale, figure.headScale, 1});
        smallHead->GetTransform().SetAnchoredPosition({figure.headFeet.x, -figure.headFeet.y});
    }
    roleSpine->SetPlayerData(playerData);
    smallHead->SetPlayerData(playerData);
}

bool RoleInfoItem::IsCurrentPlayer() const {
    const auto game = GameControlMgr::Instance()->GameControlData();
    return game && game->curPlayerIndex == playerData->index;
}

void RoleInfoItem::Refresh() {
    if (!playerData) {
        for (auto* mark : {&bigRobot, &smallRobot, &forceDiceGo}) Show(*mark, false);
        turnEffect->SetCurrentTurn(false);
        return;
    }
    const bool current = IsCurrentPlayer();
    Show(bigRobot, playerData->isBot && current);
    Show(smallRobot, playerData->isBot && !current);
    bigBg->Object().SetActive(current);
    smallBg->Object().SetActive(!current);
    RefreshFigures(current);

    turnEffect->ConfigureForRole(playerData->roleId);
    turnEffect->SetCurrentTurn(current);

    // The list gives each card the room of the look that is seen.
    GetTransform().SetSizeDelta((current ? bigBg : smallBg)->GetTransform().SizeDelta());
    if (!playingCashChange) RefreshCashText();
    RefreshSmallCounts();
    RefreshSkillDesc();
    RefreshSkillCharge();
    RefreshBuffs();
    RefreshForceDiceTips();
}

void RoleInfoItem::RefreshFigures(bool current) {
    const bool rests = playerData->TotalRestRound(true) >= 1;
    if (_isCur && !current) roleSpine->StopAll();
    _isCur = current;
    if (current) PlayMood(*roleSpine, rests);
    RefreshRestState();
}

void RoleInfoItem::RefreshRestState() {
    if (playerData) PlayMood(*smallHead, playerData->TotalRestRound(true) >= 1);
}

void RoleInfoItem::RefreshSmallCounts() {
    if (!playerData) return;
    smallCardCount->SetText(std::to_string(playerData->FinanceService().GetNormalCardCount()));
    const auto& squares = GameControlMgr::Instance()->PlotMgr().PlotDatas();
    const auto owned = std::ranges::count_if(
        squares, [this](const auto& square) { return square && square->owner == playerData->roleId; });
    smallPlotCount->SetText(std::to_string(squares.empty() ? playerData->plots.size() : owned));
}

void RoleInfoItem::RefreshSkillDesc() {
    const RoleItem* role = playerData ? playerData->RoleConfig() : nullptr;
    if (skillDesc && role)
        skillDesc->SetText(
            engine::Format(role->LocalizedSkillDesc(), RoleChargeUtil::GetChargeLimit(playerData)));
}

void RoleInfoItem::RefreshBuffs() {
    const bool shielded = playerData->BaoHuZhaoRound > 0, free = playerData->FreePassRound > 0;
    Show(smallBaohuZhao, shielded);
    Show(smallFreePass, free);
    Show(baohuZhao, shielded && _isCur);
    Show(freepass, free && _isCur);
    // The badge of his misfortune hangs over the end of a long amount.
    engine::Edges margins = smallCash->Margins();
    margins.right = MisfortuneRemaining() > 0 ? RoomForBadge : 0;
    smallCash->SetMargins(margins);
}

void RoleInfoItem::RefreshForceDiceTips() {
    if (!forceDiceGo) return;
    const auto game = GameControlMgr::Instance();
    const ForcedDice* tip = nullptr;
    if (game->CurPlayerData() == playerData && playerData->needStayPrisonRound <= 0 &&
        IsBeforeThrow(game->GetCurrentState())) {
        const auto* found = std::ranges::find_if(
            ForcedDiceTips, [this](const ForcedDice& forced) { return (*playerData).*forced.rounds >= 1; });
        if (found != std::end(ForcedDiceTips)) tip = found;
    }
    forceDiceGo->SetActive(tip != nullptr);
    if (tip) HangSign(tip->icon, tip->text);
}

void RoleInfoItem::HangSign(const std::string& icon, const std::string& textKey) {
    const std::string address = "Assets/Arts/UI/common/tag_tips_" + icon + ".png";
    ResourceMgr::Instance()->SetSpriteSync(address, forceDiceImg, &Object());
    // The sign is as wide as its lines.
    forceDiceText->SetText(Localization::GetText(textKey));
    forceDiceText->GetTransform().SetSizeAlong(0, LongestLineOnSign);
    forceDiceText->GetTransform().SetSizeAlong(0, forceDiceText->TextBounds().width + 8);
    forceDiceGo->GetOrAdd<UIStatusBubbleLoop>();
    forceDiceGo->SetActive(true);
}

void RoleInfoItem::OnBuff(const PlayerBuffChangedEvent& event) {
    if (event.roleId == 0 || event.roleId == RoleId()) Refresh();
}
void RoleInfoItem::OnRound(const UpdateRoundEvent& event) {
    Refresh();
}
void RoleInfoItem::OnCards(const UpdateCardsEvent& event) {
    if (event.roleId == RoleId()) RefreshSmallCounts();
}
void RoleInfoItem::OnPlot(const PlotInfoChange& event) {
    RefreshSmallCounts();
}

void RoleInfoItem::OnUpdate() {
    if (!_isCur || !quan || !quan->IsActiveInHierarchy()) return;
    auto& ring = quan->GetTransform();
    ring.SetLocalAngle(ring.LocalAngle() - quanRotateSpeed * engine::Clock::UnscaledDelta());
}

void RoleInfoItem::Figure::Bind(engine::Binder& bind) {
    bind("scale", scale);
    bind("headScale", headScale);
    bind("headFeet", headFeet);
}

void RoleInfoItem::Bind(engine::Binder& bind) {
    bind("smallBg", smallBg);
    bind("smallHead", smallHead);
    bind("smallCash", smallCash);
    bind("smallCardCount", smallCardCount);
    bind("smallPlotCount", smallPlotCount);
    bind.Optional("smallSkillSlider", smallSkillSlider);
    bind.Optional("smallNewEnergy", smallNewEnergy);
    bind.Optional("smallRobot", smallRobot);
    bind.Optional("smallBaohuZhao", smallBaohuZhao);
    bind.Optional("smallFreePass", smallFreePass);
    bind("bigBg", bigBg);
    bind("turnEffect", turnEffect);
    bind.Optional("quan", quan);
    bind("quanRotateSpeed", quanRotateSpeed);
    bind("roleSpine", roleSpine);
    bind("bigCash", bigCash);
    bind("skillIcon", skillIcon);
    bind.Optional("skillDesc", skillDesc);
    bind.Optional("skillSlider", skillSlider);
    bind.Optional("bigNewEnergy", bigNewEnergy);
    bind.Optional("sweepLight", sweepLight);
    bind.Optional("bigRobot", bigRobot);
    bind.Optional("baohuZhao", baohuZhao);
    bind.Optional("freepass", freepass);
    bind.Optional("forceDiceGo", forceDiceGo);
    bind.Optional("forceDiceImg", forceDiceImg);
    bind.Optional("forceDiceText", forceDiceText);
    bind("figure", figures);
}

}  // namespace Zantor
