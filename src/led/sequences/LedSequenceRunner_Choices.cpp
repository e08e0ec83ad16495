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

struct ForwardRoleColors {
    std::string name;  // as the log calls the card
    RGBColor primary = Path::DarkRed, select = Path::WarningRed, reward = Path::Wealth;
    RGBColor confirm = Path::WealthConfirm;
};

ForwardRoleColors GetForwardRoleColors(int cardId) {
    switch (static_cast<CardType>(cardId)) {
        case CardType::HeiKe:
            return {"HeiKe", Path::ElectronicBlue, Path::ElectronicBluePurple, Path::ElectronicBlue};
        case CardType::QiangKa:
            return {"QiangKa", Path::StealPurpleBlack, Path::ItemBlue, Path::ItemBlue, Path::ItemBlue};
        case CardType::QiangQian:
            return {"QiangQian"};
        case CardType::QiangJie:
            return {"QiangJie"};
        default:
            return {std::to_string(cardId)};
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
    const RGBColor low = LedColorPalette::Scale(colors.primary, 0.18f);
    LogInfo("[灯效][{0}-确认] 开始 施法者={1}, 目标玩家={2}, 目标格={3}", colors.name, caster,
            selected->roleId, target);

    const Squares way = GetPathSquares(caster, target, clockwise);
    const Squares others = GetCandidatePlayerSquares(candidates);
    Squares lit = GetPlotSquares(forwardPlots);
    lit.insert(lit.end(), way.begin(), way.end());
    lit.insert(lit.end(), others.begin(), others.end());
    const Finally restore([lit] { ClearPathSquares(lit); });
    const Finally giveBack = BorrowSquare(caster, "ForwardRole");
    ClearPathSquares(lit);

    SetPathSquares(others, low);
    co_await FlashPathLed(target, colors.select, 2, 0.09f, 0.09f);
    co_await RunningLight(way, colors.primary, low, 0.08f);
    co_await FlashPathLed(target, colors.reward, 3, 0.12f, 0.07f);
    co_await RunningLight(Squares(way.rbegin(), way.rend()), colors.reward,
                          LedColorPalette::Scale(colors.reward, 0.28f), 0.08f);
    for (const RGBColor color : {colors.reward, colors.primary, colors.confirm}) {
        co_await FlashPathLed(caster, color, 1, 0.14f, 0.09f);
    }
    LogInfo("[灯效][{0}-确认] 结束", colors.name);
}

// --- One of the six squares ahead falls.

namespace {

constexpr int ForwardScanCount = 6;

Squares GetForwardScanPath(int casterSquare, bool clockwise) {
    Squares ahead;
    for (int step = 1; step <= ForwardScanCount; ++step) {
        ahead.push_back(LedAddressing::StepSquare(casterSquare, step, clockwise));
    }
    return ahead;
}

bool IsAhead(const char* card, const Squares& candidates, int target) {
    if (engine::Contains(candidates, target)) return true;
    engine::LogWarning("[灯效][{0}] 目标{1}不在前方{2}格范围内", card, target, ForwardScanCount);
    return false;
}

}  // namespace

Routine LedSequenceRunner::ForwardDowngradeSelectTarget(int casterSquare, int targetSquare, bool clockwise) {
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    const Squares candidates = GetForwardScanPath(casterSquare, clockwise);
    if (!IsAhead("前方降级卡-选择", candidates, target)) co_return;
    LogInfo("[灯效][前方降级卡-选择] 刷新 候选=[{0}], 目标={1}", JoinSquares(candidates), target);
    SetSelectPlotCandidateColors(candidates, target);
    co_await engine::NextFrame();
    LogInfo("[灯效][前方降级卡-选择] 结束");
}

Routine LedSequenceRunner::ForwardDowngradeConfirmTarget(int casterSquare, int targetSquare, bool clockwise) {
    const int target = LedAddressing::NormalizeSquare(targetSquare);
    Squares lit = GetForwardScanPath(casterSquare, clockwise);
    if (!IsAhead("前方降级卡-选中", lit, target)) co_return;
    LogInfo("[灯效][前方降级卡-选中] 开始 目标={0}", target);
    const Finally restore([lit] { ClearPathSquares(lit); });
    StopSelectPlotCandidateBlink(false);

    LogInfo("[灯效][前方降级卡] 目标锁定 目标={0}", target);
    SetPathSquares({target}, Path::DarkRed);
    co_await Seconds(0.18f);
    co_await FlashPathLed(target, Path::White, 1, 0.09f, 0.09f);
    SetPathSquares({target}, Path::ExplosionOrangeRed);
    co_await Seconds(0.15f);
    ClearPathSquares(lit);

    LogInfo("[灯效][前方降级卡] 确认脉冲 目标={0}", target);
    co_await FlashPathLed(target, Path::ExplosionOrangeRed, 1, 0.18f, 0.15f);
    LogInfo("[灯效][前方降级卡-选中] 结束");
}

}  // namespace Zantor
