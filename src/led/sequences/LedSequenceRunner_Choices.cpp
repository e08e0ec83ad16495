// Whom or what a card takes from the squares ahead. Once the choice is made, the light goes there.
#include "engine/core/Lists.h"
#include "game/model/PlayerData.h"
#include "led/engine/LedAddressing.h"
#include "led/engine/LedAppEffectRunner.h"
#include "led/sequences/LedSequenceRunner.h"

namespace Zantor {

using engine::Finally;
using engine::LogInfo;
using engine::Routine;
using engine::Seconds;
using Path = LedColorPalette::Path;
using Squares = LedSequenceRunner::Squares;

// --- Somebody ahead loses something: a light runs to him, and what he loses comes back with it.

namespace {

std::string GetForwardRoleCardName(int cardId) {
    return engine::Format("{0}", static_cast<CardType>(cardId));
}

struct ForwardRoleColors {
    RGBColor primary = Path::DarkRed, select = Path::WarningRed, reward = Path::Wealth;
    RGBColor confirm = Path::WealthConfirm;
};

ForwardRoleColors GetForwardRoleColors(int cardId) {
    switch (static_cast<CardType>(cardId)) {
        case CardType::HeiKe:
            return {Path::ElectronicBlue, Path::ElectronicBluePurple, Path::ElectronicBlue};
        case CardType::QiangKa:
            return {Path::StealPurpleBlack, Path::ItemBlue, Path::ItemBlue, Path::ItemBlue};
        default:
            return {};
    }
}

}  // namespace

// The card has its effect meanwhile, and that may move somebody.
Routine LedSequenceRunner::ForwardRoleTargetConfirmRole(int cardId, int casterSquare, Plots forwardPlots,
                                                        Players candidates, Player selected, bool clockwise) {
    if (!selected) co_return;
    const int caster = LedAddressing::NormalizeSquare(casterSquare);
    const int target = LedAddressing::NormalizeSquare(selected->curPos);
    const ForwardRoleColors colors = GetForwardRoleColors(cardId);
    const std::string name = GetForwardRoleCardName(cardId);
    const RGBColor low = LedColorPalette::Scale(colors.primary, 0.18f);
    LogInfo("[灯效][{0}-确认] 开始 施法者={1}, 目标玩家={2}, 目标格={3}", name, caster, selected->roleId,
            target);

    const Squares way = GetPathSquares(caster, target, clockwise);
    const Squares others = GetCandidatePlayerSquares(candidates);
    Squares lit = GetPlotSquares(forwardPlots);
    lit.insert(lit.end(), way.begin(), way.end());
    lit.insert(lit.end(), others.begin(), others.end());
    const Finally alone = HideAmbientLights(lit);
    const Finally restore([lit] { ClearPathSquares(lit); });
    const Finally giveBack = BorrowSquare(caster, "ForwardRole");
    RestoreForwardRoleTargetState(caster, forwardPlots, candidates);

    SetPathSquares(others, low);
    co_await FlashPathLed(target, colors.select, 2, 0.09f, 0.09f);
    co_await RunningLight(way, colors.primary, low, 0.08f);
    co_await FlashPathLed(target, colors.reward, 3, 0.12f, 0.07f);
    co_await RunningLight(Squares(way.rbegin(), way.rend()), colors.reward,
                          LedColorPalette::Scale(colors.reward, 0.28f), 0.08f);
    for (const RGBColor color : {colors.reward, colors.primary, colors.confirm}) {
        co_await FlashPathLed(caster, color, 1, 0.14f, 0.09f);
    }
    LogInfo("[灯效][{0}-确认] 结束", name);
}

void LedSequenceRunner::RestoreForwardRoleTargetState(int casterSquare, const Plots& forwardPlots,
                                                      const Players& candidates) {
    Squares lit = GetPlotSquares(forwardPlots);
    for (const int square : GetCandidatePlayerSquares(candidates)) lit.push_back(square);
    lit.push_back(casterSquare);
    RestorePlotAndPropertyStatesBySquares(lit);
}

Routine LedSequenceRunner::ForwardRoleTargetUseCard(int cardId, int casterSquare, Plots forwardPlots) {
    const int caster = LedAddressing::NormalizeSquare(casterSquare);
    const Squares ahead = GetPlotSquares(forwardPlots);
    const ForwardRoleColors colors = GetForwardRoleColors(cardId);
    const std::string name = GetForwardRoleCardName(cardId);
    const RGBColor low = LedColorPalette::Scale(colors.primary, 0.2f);
    LogInfo("[灯效][{0}-使用] 开始 施法者={1}, 扫描=[{2}]", name, caster, JoinSquares(ahead));
    Finally restore([ahead] { ClearPathSquares(ahead); });
    const Finally giveBack = BorrowSquare(caster, "ForwardRole.Use");
    co_await FlashPathLed(caster, colors.primary, 2, 0.11f, 0.09f);
    co_await RunningLight(ahead, colors.primary, low, 0.1f);
    restore.Dismiss();
    SetPathSquares(ahead, low);
    LogInfo("[灯效][{0}-使用] 结束", name);
}

Routine LedSequenceRunner::ForwardRoleTargetSelectRole(int cardId, Players candidates, Player selected) {
    const ForwardRoleColors colors = GetForwardRoleColors(cardId);
    SetPathSquares(GetCandidatePlayerSquares(candidates), LedColorPalette::Scale(colors.primary, 0.38f));
    if (engine::Contains(candidates, selected)) {
        SetPathSquares(GetCandidatePlayerSquares({selected}), colors.select);
    }
    co_await engine::NextFrame();
}

// --- One of the six squares ahead rises or falls.

namespace {

constexpr int ForwardScanCount = 6;
constexpr const char *ForwardUpgradeName = "前方升级卡", *ForwardDowngradeName = "前方降级卡";
constexpr RGBColor ForwardUpgradeGoldTail = {38, 36, 24}, ForwardDowngradeTail = {26, 2, 5};

Squares GetForwardScanPath(int casterSquare, bool clockwise) {
    Squares ahead;
    for (int step = 1; step <= ForwardScanCount; ++step) {
        ahead.push_back(LedAddressing::StepSquare(casterSquare, step, clockwise));
    }
    return ahead;
}

bool IsAhead(const char* card, const char* stage, const Squares& ahead, int target) {
    if (engine::Contains(ahead, target)) return true;
    engine::LogWarning("[灯效][{0}-{1}] 目标{2}不在前方{3}格范围内", card, stage, target, ForwardScanCount);
    return false;
}

Routine CastAhead(const char* card, int casterSquare, bool clockwise, RGBColor pulse, RGBColor head,
                  RGBColor tail) {
    const int caster = LedAddressing::NormalizeSquare(casterSquare);
    const Squares ahead = GetForwardScanPath(caster, clockwise);
    LogInfo("[灯效][{0}-使用] 开始 施法者={1}, 顺时针={2}", card, caster, clockwise);
    Finally restore([ahead] { LedSequenceRunner::ClearPathSquares(ahead); });
    const Finally giveBack = LedSequenceRunner::BorrowSquare(caster, "Forward.Use");
    LogInfo("[灯效][{0}] 施法者白色呼吸 位置={1}", card, caster);
    co_await LedSequenceRunner::TurnBreath(caster);
    LogInfo("[灯效][{0}] 施法脉冲 位置={1}", card, caster);
    co_await LedSequenceRunner::FlashPathLed(caster, pulse, 2, 0.15f, 0.12f);
    LogInfo("[灯效][{0}] 扫描路径 [{1}]", card, LedSequenceRunner::JoinSquares(ahead, " -> "));
    co_await LedSequenceRunner::RunningLight(ahead, head, tail, 0.12f);
    restore.Dismiss();
    LedSequenceRunner::SetSelectPlotCandidateColors(ahead, ahead.front());
    LogInfo("[灯效][{0}-使用] 结束", card);
}

Routine SelectAhead(const char* card, int casterSquare, int targetSquare, bool clockwise) {
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    const Squares ahead = GetForwardScanPath(casterSquare, clockwise);
    if (!IsAhead(card, "选择", ahead, target)) co_return;
    LogInfo("[灯效][{0}-选择] 刷新 候选=[{1}], 目标={2}", card, LedSequenceRunner::JoinSquares(ahead),
            target);
    LedSequenceRunner::SetSelectPlotCandidateColors(ahead, target);
    co_await engine::NextFrame();
    LogInfo("[灯效][{0}-选择] 结束", card);
}

Routine LockFallingSquare(int target) {
    LedSequenceRunner::SetPathSquares({target}, Path::DarkRed);
    co_await Seconds(0.18f);
    co_await LedSequenceRunner::FlashPathLed(target, Path::White, 1, 0.09f, 0.09f);
    LedSequenceRunner::SetPathSquares({target}, Path::ExplosionOrangeRed);
    co_await Seconds(0.15f);
}

Routine ConfirmAhead(const char* card, int casterSquare, int targetSquare, bool clockwise, Routine lock,
                     RGBColor confirm) {
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    Squares lit = GetForwardScanPath(casterSquare, clockwise);
    if (!IsAhead(card, "选中", lit, target)) co_return;
    LogInfo("[灯效][{0}-选中] 开始 目标={1}", card, target);
    for (const int side : LedSequenceRunner::GetNeighbours(target)) engine::AddOnce(lit, side);
    const Finally alone = LedSequenceRunner::HideAmbientLights(lit);
    const Finally restore([lit] { LedSequenceRunner::ClearPathSquares(lit); });
    LedSequenceRunner::StopSelectPlotCandidateBlink(false);
    LogInfo("[灯效][{0}] 目标锁定 目标={1}", card, target);
    co_await std::move(lock);
    LedSequenceRunner::ClearPathSquares(lit);
    LogInfo("[灯效][{0}] 确认脉冲 目标={1}", card, target);
    co_await LedSequenceRunner::FlashPathLed(target, confirm, 1, 0.18f, 0.15f);
    LogInfo("[灯效][{0}-选中] 结束", card);
}

}  // namespace

Routine LedSequenceRunner::ForwardDowngradeSelectTarget(int casterSquare, int targetSquare, bool clockwise) {
    return SelectAhead(ForwardDowngradeName, casterSquare, targetSquare, clockwise);
}

Routine LedSequenceRunner::ForwardDowngradeConfirmTarget(int casterSquare, int targetSquare, bool clockwise) {
    return ConfirmAhead(ForwardDowngradeName, casterSquare, targetSquare, clockwise,
                        LockFallingSquare(targetSquare), Path::ExplosionOrangeRed);
}

Routine LedSequenceRunner::ForwardUpgradeSelectTarget(int casterSquare, int targetSquare, bool clockwise) {
    return SelectAhead(ForwardUpgradeName, casterSquare, targetSquare, clockwise);
}

Routine LedSequenceRunner::ForwardUpgradeConfirmTarget(int casterSquare, int targetSquare, bool clockwise) {
    return ConfirmAhead(
        ForwardUpgradeName, casterSquare, targetSquare, clockwise,
        LockSquare(targetSquare, Path::Gold, ForwardUpgradeGoldTail, Path::BuildGoldWhite, 0.15f, 0.12f),
        Path::Gold);
}

Routine LedSequenceRunner::ForwardUpgradeUseCard(int casterSquare, bool clockwise) {
    return CastAhead(ForwardUpgradeName, casterSquare, clockwise, Path::Gold, Path::BuildGoldWhite,
                     ForwardUpgradeGoldTail);
}

Routine LedSequenceRunner::ForwardDowngradeUseCard(int casterSquare, bool clockwise) {
    return CastAhead(ForwardDowngradeName, casterSquare, clockwise, Path::DarkRed, Path::DarkRed,
                     ForwardDowngradeTail);
}

}  // namespace Zantor
