#include "ui/widgets/ItemGallery.h"

#include "engine/scene/SceneObject.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "ui/widgets/LuckyWheelParent.h"
#include "ui/widgets/PlotInfoItem.h"
#include "ui/widgets/RewardItem.h"
#include "ui/widgets/SelectDiceCountItem.h"
#include "ui/widgets/SelectObjectItem.h"
#include "ui/widgets/SelectPlotItem.h"
#include "ui/widgets/SelectRoleItem.h"
#include "ui/widgets/UIPlotItem.h"
#include "ui/widgets/UseCardItem.h"

namespace Zantor {

ZANTOR_CLASS(ItemGallery, "ItemGallery");

void ItemGallery::OnStarted() {
    auto& game = *GameControlMgr::Instance();
    int index = 0;
    for (auto& item : squares) {
        const auto plot = game.PlotMgr().GetPlotData(1 + index);
        plot->owner = 1;
        plot->level = index % 3;
        plot->isHasLuZhang = index == 3;
        item->Init(index++, plot, false, true, true);
        item->SetPassiveWaOffset(index % 2 ? -1 : 1);
        item->PlayAnim();
    }
    index = 0;
    for (auto& item : cards) {
        const int card[] = {30, 1001, 16, 25};
        item->Init(ConfigMgr::Instance()->GetCardItem(card[index % 4]), index, 0);
        item->IsCanUse = index != 2;
        item->PlayAnim();
        ++index;
    }
    index = 0;
    for (auto& item : roles) {
        item->Init(game.PlayerMgr().GetPlayerData(index), index, index % 2 == 0);
        item->ShowShield(index == 3);
        ++index;
    }
    index = 0;
    for (auto& item : steps) item->Init(index++, -1);
    index = 0;
    for (auto& item : objects) index++ % 2 ? item->InitPlot(index, nullptr) : item->Init(index / 2, nullptr);
    index = 1;
    for (auto& item : map) {
        const auto plot = game.PlotMgr().GetPlotData(index++);
        plot->isHasLuZhang = index % 3 == 0;
        plot->tourismSeasonRound = index % 3 == 1 ? 3 : 0;
        item->Init(plot);
    }
    index = 0;
    for (auto& item : rewards) {
        RewardData reward;
        reward.player = game.PlayerMgr().GetPlayerData(index);
        reward.rewardId = index == 0 ? 0 : 15 + index;
        reward.count = 12890;
        reward.passStartInvest = index == 0;
        reward.cardFull = index == 2;
        item->Init(reward);
        item->PlayAnim();
        ++index;
    }
    if (!changes.empty()) StartRoutine(ChangeSquares());
    if (penalties) StartRoutine(TurnWheels());
    StartRoutine(MoveSelection());
}

engine::Routine ItemGallery::MoveSelection() {
    co_await engine::Seconds(0.5);
    for (auto& item : cards) item->FinishOpening(0);
    for (int selected = 0;; selected = (selected + 1) % 4) {
        for (auto& item : squares) item->Refresh(selected);
        for (auto& item : cards) item->Refresh(selected);
        for (auto& item : roles) item->SetSelected(selected);
        for (auto& item : steps) item->Refresh(selected);
        co_await engine::Seconds(1.5);
    }
}

engine::Routine ItemGallery::TurnWheels() {
    std::vector<const PrisonData*> rows;
    for (const PrisonData& row : ConfigMgr::Instance()->mPrisonDataList->PrisonDatas) rows.push_back(&row);
    for (int cell = 1;; cell = (cell + 1) % 6) {
        penalties->InitLeft_Prison(rows);
        factors->InitRight({0, 1, 1, 2, 2, 3});
        co_await engine::Seconds(1);
        penalties->PiecePickUpAnim();
        factors->PiecePickUpAnim();
        co_await engine::Seconds(1.5);
        penalties->PieceStop(cell + 1, cell);
        factors->PieceStop(6 - cell, 5 - cell);
        co_await engine::Seconds(2);
    }
}

engine::Routine ItemGallery::ChangeSquares() {
    for (;;) {
        int square = 1;
        for (auto& item : changes) {
            const auto plot = GameControlMgr::Instance()->PlotMgr().GetPlotData(square);
            plot->owner = 1 + square % 4;
            item->Init(plot, {.changeType = square == 1 ? UIPlotChangeType::Down : UIPlotChangeType::Up});
            item->ShowOwnerAvatar();
            square += 2;
        }
        for (auto& item : changes) {
            item->PlayAnim();
            co_await engine::Seconds(0.2);
        }
        co_await engine::Seconds(0.6);
        for (auto& item : changes) item->Refresh();
        co_await engine::Seconds(2);
    }
}

void ItemGallery::Bind(engine::Binder& bind) {
    bind.Optional("changes", changes);
    bind.Optional("squares", squares);
    bind.Optional("cards", cards);
    bind.Optional("roles", roles);
    bind.Optional("steps", steps);
    bind.Optional("objects", objects);
    bind.Optional("map", map);
    bind.Optional("rewards", rewards);
    bind.Optional("penalties", penalties);
    bind.Optional("factors", factors);
}

}  // namespace Zantor
