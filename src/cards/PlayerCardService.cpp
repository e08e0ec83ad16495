// A use, from the main screen to its end.
//
//     UseCardFromMainUI         refuses what can't be used now
//     UseCardAfterPanel         waits for the menu, then starts the card's effect
//     the effect                ends the use, by itself or in what it has shown
#include "cards/PlayerCardService.h"

#include <map>

#include "board_link/MessageProcessor.h"
#include "cards/CardUseAfterEffect.h"
#include "engine/core/Log.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/GameEventMgr.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/panels/UIPanelMgr.h"
#include "foundation/save/GameSaveMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PanelRecords.h"
#include "game/model/PlayerData.h"
#include "game/model/PlayerFinanceService.h"
#include "game/model/RoleChargeUtil.h"
#include "game/model/RolePassiveUtil.h"
#include "game/model/TreasureCardService.h"
#include "ui/panels/cards/UICardSpinePresentation.h"
#include "ui/panels/cards/UIDogParam.h"
#include "ui/panels/cards/UIMagicParam.h"
#include "ui/panels/cards/UseCardParam.h"

namespace Zantor {
namespace {

// Their destination is known, or drawn, while the card is shown: the board presents it as soon as the piece
// may move.
constexpr bool PresentsDestination(int cardId) {
    switch (static_cast<CardType>(cardId)) {
        case CardType::WuGui:
        case CardType::ReturnWall:
        case CardType::Banana:
        case CardType::Adventure:
        case CardType::TingLiu:
        case CardType::Slingshot:
        case CardType::FateCoin:
            return true;
        default:
            return false;
    }
}

// A charge prompt holds the turn's state back. It is asked for once more when that has closed, unless the
// turn has gone on by itself.
engine::Routine ReturnToTurnAfterCharge(int version) {
    co_await engine::Until([] { return !GameControlMgr::Instance()->IsChargingInputBlocked(); });
    auto& control = *GameControlMgr::Instance();
    if (control.BotStateVersion() == version)
        control.ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
}

}  // namespace

// --- Before the effect.

void PlayerCardService::UseCardFromMainUI(const CardItem* card, Action onUseDone) {
    _pendingUseCardDoneCallback = std::move(onUseDone);
    if (!card) return NotifyUseCardDoneCallback();
    if (GameControlMgr::Instance()->IsChargingInputBlocked() ||
        card->id == static_cast<int>(CardType::DingShiZhaDan) || IsBlockedByDevil(card->id))
        return RefuseUse(card->id);
    UseCardAfterPanel(card->id);
}

void PlayerCardService::UseCard(const CardItem* card, Action onUseDone) {
    CardUseVoiceRequested = _isResolvingCard = false;
    if (!card) return;
    if (card->id == static_cast<int>(CardType::DingShiZhaDan) ||
        GameControlMgr::Instance()->IsGameplayInputBlocked() || IsBlockedByDevil(card->id)) {
        if (onUseDone) onUseDone();
        return;
    }
    _pendingUseCardDoneCallback = std::move(onUseDone);
    if (std::string video; TryGetRoleSkillVideoPath(card->id, video))
        return ShowRoleSkillUseCardPanel(card, video);
    auto param = std::make_shared<UseCardParam>();
    param->cardItem = card;
    param->onClose = [this, id = card->id] { UseCardAfterPanel(id); };
    UIPanelMgr::ShowUseCardPanle(param);
}

void PlayerCardService::UseCardAfterPanel(int cardId) {
    if (GameControlMgr::Instance()->IsMenuInputBlocked()) {
        CoroutineCaller::Instance()->Call(WaitForMenuBeforeCardEffect(cardId));
        return;
    }
    if (IsBlockedByDevil(cardId)) return RefuseUse(cardId);
    _isResolvingCard = true;
    if (PresentsDestination(cardId)) MessageProcessor::Instance()->BeginCardDestinationPresentation();
    if (!UseRoleSkillCard(cardId)) UseCardAfterPanel(static_cast<CardType>(cardId));
}

// The game may have been left meanwhile, or the turn have passed.
engine::Routine PlayerCardService::WaitForMenuBeforeCardEffect(int cardId) {
    const auto save = GameControlMgr::Instance()->GameSave();
    co_await engine::Until([] { return !GameControlMgr::Instance()->IsMenuInputBlocked(); });
    auto& control = *GameControlMgr::Instance();
    if (save != control.GameSave()) {
        _pendingUseCardDoneCallback = nullptr;
    } else if (control.MainProcedure() == GameMainProcedure::PlayGame && control.CurPlayerData() == _player) {
        UseCardAfterPanel(cardId);
    } else {
        GiveCardBack(cardId);
        NotifyUseCardDoneCallback();
    }
}

void PlayerCardService::UseCardAfterPanel(CardType card) {
    if (ShouldBlockMoveCardUse(card)) return RefuseUse(static_cast<int>(card));
    StartEffect(card);
    SettleUseCardChargeAndPassive(card);
}

// As a transfer: it is no card that he would get for the first time.
void PlayerCardService::GiveCardBack(int cardId) {
    engine::LogInfo("[Card] Given back. roleId={0}, cardId={1}", _player->roleId, cardId);
    _player->FinanceService().UpdateCard(cardId, 1, true);
}

void PlayerCardService::RefuseUse(int cardId) {
    GiveCardBack(cardId);
    UseCardDone();
}

bool PlayerCardService::IsBlockedByDevil(int cardId) const {
    return cardId != static_cast<int>(CardType::Devil) && !RoleChargeUtil::IsRoleSkillCard(cardId) &&
           _player->FinanceService().HasCard(static_cast<int>(CardType::Devil));
}

bool PlayerCardService::ShouldBlockMoveCardUse(CardType card) const {
    if (IsForcedMoveCard(card)) return IsCasterForcedMoveCardBlocked();
    return IsMoveCard(card) && _player->IsMoveCardBlocked();
}

bool PlayerCardService::ShouldSkipUseCardPresentation(int cardId) {
    switch (cardId) {
        case static_cast<int>(CardType::WuGui):
        case static_cast<int>(CardType::QiangMai):
        case static_cast<int>(CardType::ReturnWall):
        case static_cast<int>(CardType::Banana):
        case static_cast<int>(CardType::TingLiu):
        case SkillNextMoveMineCardId:
            return true;
        default:
            return UICardSpinePresentation::Supports(static_cast<CardType>(cardId));
    }
}

// --- The effect.

void PlayerCardService::StartEffect(CardType card) {
    using Self = PlayerCardService;
    struct Effect {
        void (Self::*start)();
        bool isShownFirst = false;  // the card's presentation comes before its effect
    };
    static const std::map<CardType, Effect> effects{
        {CardType::DaChe, {&Self::ChuZuChe, true}},
        {CardType::LuZhang, {&Self::LuZhang, true}},
        {CardType::FanZhuan, {&Self::FanZhuan}},
        {CardType::WuGui, {&Self::WuGui, true}},
        {CardType::SaoZhang, {&Self::SaoZhang, true}},
        {CardType::BaoHuZhao, {&Self::BaoHuZhao, true}},
        {CardType::FreePass, {&Self::FreePass, true}},
        {CardType::PlotUp, {&Self::PlotUp, true}},
        {CardType::PlotDown, {&Self::PlotDown}},
        {CardType::QianFangUp, {&Self::QianFangUp, true}},
        {CardType::QianFangDown, {&Self::QianFangDown}},
        {CardType::StreetUp, {&Self::StreetUp, true}},
        {CardType::StreetDown, {&Self::StreetDown}},
        {CardType::QiangMai, {&Self::QiangMai}},
        {CardType::XieYe, {&Self::StartXieYe}},
        {CardType::BaoLi, {&Self::StartBaoLi}},
        {CardType::QiangQian, {&Self::QiangQian}},
        {CardType::QiangJie, {&Self::QiangJie}},
        {CardType::HeiKe, {&Self::HeiKe}},
        {CardType::QiangKa, {&Self::QiangKa, true}},
        {CardType::PingFen, {&Self::PingFen}},
        {CardType::TouZhiZhaDan, {&Self::TouZhiZhaDan}},
        {CardType::DiLei, {&Self::DiLei}},
        {CardType::DingShiZhaDan, {&Self::UseCardDone}},  // it can't be used from a hand
        {CardType::DaoDan, {&Self::DaoDan}},
        {CardType::YunShi, {&Self::YunShi}},
        {CardType::GuanXing, {&Self::GuanXingChongFeng, true}},
        {CardType::SuiXin, {&Self::ChooseDestination, true}},
        {CardType::ZhaYaoBao, {&Self::ZhaYaoBao}},
        {CardType::ReturnWall, {&Self::ReturnWall, true}},
        {CardType::StepDouble, {&Self::StepDouble, true}},
        {CardType::ChaFeng, {&Self::ChaFeng}},
        {CardType::RandomChuanSong, {&Self::RandomChuanSong}},
        {CardType::Freeze, {&Self::Freeze}},
        {CardType::Sprint, {&Self::Sprint, true}},
        {CardType::Magic, {&Self::ShowMagic}},
        {CardType::Follow, {&Self::Follow}},
        {CardType::Banana, {&Self::Banana, true}},
        {CardType::Devil, {&Self::Devil, true}},
        {CardType::Collision, {&Self::Collision, true}},
        {CardType::Adventure, {&Self::Adventure}},
        {CardType::RentIncrease, {&Self::RentIncrease}},
        {CardType::Lucky, {&Self::Lucky, true}},
        {CardType::TingLiu, {&Self::TingLiu}},
        {CardType::AirDropQiangMai, {&Self::AirDropQiangMai}},
        {CardType::ZhengShou, {&Self::ZhengShou}},
        {CardType::Silence, {&Self::Silence, true}},
        {CardType::BanDao, {&Self::BanDao}},
        {CardType::Slingshot, {&Self::Slingshot}},
        {CardType::Wish, {&Self::Wish, true}},
        {CardType::Pet, {&Self::ShowPet}},
        {CardType::FateCoin, {&Self::FateCoin}},
        {CardType::Treasure, {&Self::BuryTreasure}},
        {CardType::Copy, {&Self::CopyCard, true}},
        {CardType::Tornado, {&Self::Tornado}},
    };
    const auto found = effects.find(card);
    if (found == effects.end()) {
        engine::LogError("[Card] {0} has no effect", card);
        return UseCardDone();
    }
    const auto start = [this, effect = found->second.start] { (this->*effect)(); };
    found->second.isShownFirst ? UICardSpinePresentation::Show(card, start) : start();
}

void PlayerCardService::StartXieYe() {
    CoroutineCaller::Instance()->Call(XieYe());
}
void PlayerCardService::StartBaoLi() {
    CoroutineCaller::Instance()->Call(BaoLi());
}
void PlayerCardService::BuryTreasure() {
    CoroutineCaller::Instance()->Call(TreasureCardService::BuryAndReveal(_player, [this] { UseCardDone(); }));
}
void PlayerCardService::ShowMagic() {
    auto param = std::make_shared<UIMagicParam>();
    param->onClose = [this] { Magic(); };
    GameUIMgr::Instance()->ShowPanel("UIMagic", param);
}
void PlayerCardService::ShowPet() {
    auto param = std::make_shared<UIDogParam>();
    param->onClose = [this] { DeployPet(); };
    GameUIMgr::Instance()->ShowPanel("UIDog", param);
}

// As soon as the effect has begun. Cards that bring a card leave it at that: their own is still to come, and
// the passive must not take its place. A thief may have room for both.
void PlayerCardService::SettleUseCardChargeAndPassive(CardType card) {
    RoleChargeUtil::AddUseCardCharge(_player, static_cast<int>(card));
    if (card == CardType::Lucky) return;
    if (_player->roleId == RoleId::HackerRabbit &&
        (card == CardType::Wish || card == CardType::Copy ||
         (card == CardType::QiangKa && RewardData::IsCardFullBeforeAdd(_player, 1)))) {
        engine::LogInfo("[骇客兔] cardType={0}; 正常结算大招充能，跳过被动判定。", card);
        return;
    }
    RolePassiveUtil::TryGrantHackerRabbitRandomCard(_player, false);
}

// --- The end.

void PlayerCardService::UseCardDone() {
    MessageProcessor::Instance()->CancelCardDestinationPresentation();
    GameEventMgr::BroadcastNow(PlayerBuffChangedEvent(0));
    GameSaveMgr::TrySaveGameData();  // held back until the turn is the player's again

    auto& control = *GameControlMgr::Instance();
    const bool answers = HasPendingUseCardDoneCallback();
    NotifyUseCardDoneCallback();
    if (answers && control.GetCurrentState() != PlayGameProcedure::UseCardDone) return;
    if (showsRoadblock_) return;  // otherwise he could throw, though he is about to move
    control.ChangeGameState(PlayGameProcedure::WaitUsePropOrThrowDice);
    if (control.GetCurrentState() == PlayGameProcedure::UseCardDone && control.IsChargingInputBlocked())
        CoroutineCaller::Instance()->Call(ReturnToTurnAfterCharge(control.BotStateVersion()));
}

void PlayerCardService::NotifyUseCardDoneCallback() {
    CardUseVoiceRequested = _isResolvingCard = false;
    if (Action done = std::exchange(_pendingUseCardDoneCallback, nullptr)) done();
}

void PlayerCardService::FinishCardUseWithAfterEffect(Routine afterEffect) {
    UseCardDone();
    const auto& control = *GameControlMgr::Instance();
    if (control.CurPlayerData() == _player &&
        control.GetCurrentState() == PlayGameProcedure::WaitUsePropOrThrowDice)
        CardUseAfterEffect::Play(std::move(afterEffect));
}

engine::Routine PlayerCardService::WaitUseCardLedThenClose(engine::RoutineHandle lights, Action onClose) {
    co_await lights;
    if (onClose) onClose();
}

void PlayerCardService::RunUseCardPanelCallbacks(const std::shared_ptr<UseCardParam>& param) {
    if (!param) return;
    if (param->onShow) param->onShow();
    if (param->ledCoroutine)
        CoroutineCaller::Instance()->Call(WaitUseCardLedThenClose(param->ledCoroutine, param->onClose));
    else if (param->onClose)
        param->onClose();
}

void PlayerCardService::EndWith(CardType card, Action onClose) {
    auto param = std::make_shared<UseCardParam>();
    param->cardItem = ConfigMgr::Instance()->GetCardItem(static_cast<int>(card));
    param->onClose = std::move(onClose);
    RunUseCardPanelCallbacks(param);
}

}  // namespace Zantor
