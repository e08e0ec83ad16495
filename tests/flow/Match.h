// Plays whole matches through the game controller: binds pieces, throws, lifts and puts down like people, by
// a seed.
#pragma once
#include "engine/core/Random.h"
#include "flow/Books.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/MessageCenterMgr.h"
#include "game/model/PlayerMovementService.h"
#include "support/ModelTest.h"
#include "ui/panels/setup/UISwipeCardTips.h"

namespace Zantor {

class FlowTest : public GameTest {
protected:
    static constexpr double Frame = 0.1;

    GameControlMgr& control = *GameControlMgr::Instance();

    FlowTest() { GameSaveMgr::Instance()->LoadGameData(); }

    GameControlData& Data() const { return *control.GameControlData(); }

    // From the selection to the first turn, as the panels do it.
    void Begin(int people, int bots = 0) {
        control.NewGame();
        Data().robotCount = bots;
        control.SwitchMainProcedure(GameMainProcedure::BindPiece);
        ASSERT_TRUE(StepUntil(
            2, [&] { return control.BindPieceProcedure() == BindPieceProcedure::WaitPiecePlacedCharge; },
            Frame));
        auto center = MessageCenterMgr::Instance();
        for (int piece = 0; piece < people; ++piece) {
            center->OnPiecePlacedCharge(0, piece, 60);
            center->OnPieceChargeDone(piece);
        }
        // The seat that was opened for one more goes again.
        if (control.BindPieceProcedure() == BindPieceProcedure::WaitPiecePlacedCharge)
            control.PlayerMgr().RemovePlayer(Data().curPlayerIndex);
        control.SwitchBindPieceProcedure(BindPieceProcedure::WaitPlaceStart);
        control.PlayerMgr().GiveDefaultCards();
        control.SwitchBindPieceProcedure(BindPieceProcedure::StartGame);
        ASSERT_EQ(control.MainProcedure(), GameMainProcedure::PlayGame);
    }

    // What the current player does next, if it is for him to do something.
    void Act() {
        using enum PlayGameProcedure;
        const auto player = control.CurPlayerData();
        if (player && UISwipeCardTips::TryConsumeRoleCard(player->roleId)) return;  // he was asked for it
        const auto state = control.GetCurrentState();
        if (state == WaitUsePropOrThrowDice || state == InPrison ||
            GameUIMgr::Instance()->IsActive("UIPrison")) {
            const int dice1 = engine::Random::Range(1, 7), dice2 = engine::Random::Range(1, 7);
            control.MainProcedureDiceResult(dice1, dice2);
        } else if (state == WaitMovePiece) {
            control.ChangeGameState(PickUpPiece);
            control.CurMovementService()->PutdownPiece();
        }
    }

    bool PlayUntil(double limit, const std::function<bool()>& condition) {
        return StepUntil(
            limit,
            [&] {
                if (condition()) return true;
                Act();
                return condition();
            },
            Frame);
    }

    void CheckBooks() { ExpectBooksBalance(); }

    bool HasEnded() const { return control.MainProcedure() == GameMainProcedure::GameEnded; }
};

}  // namespace Zantor
