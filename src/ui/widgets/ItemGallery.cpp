#include "ui/widgets/ItemGallery.h"

#include "engine/render/Material.h"
#include "engine/ui/Button.h"
#include "foundation/config/ConfigMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/PlayerMgr.h"
#include "game/model/PlotData.h"
#include "game/model/PlotMgr.h"
#include "ui/panels/main_screen/HandCard.h"
#include "ui/widgets/GetRoleItem.h"
#include "ui/widgets/HotelItem.h"
#include "ui/widgets/LotteryItem.h"
#include "ui/widgets/LuckyWheelParent.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/PlotInfoItem.h"
#include "ui/widgets/RewardItem.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/SelectDiceCountItem.h"
#include "ui/widgets/SelectObjectItem.h"
#include "ui/widgets/SelectPlotItem.h"
#include "ui/widgets/SelectRoleItem.h"
#include "ui/widgets/ShoppingPlazaItem.h"
#include "ui/widgets/SpecialDiceSelectionView.h"
#include "ui/widgets/UIBoardButtonFeedback.h"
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
    constexpr int Cards[] = {30, 1001, 16, 25};
    index = 0;
    for (auto& item : cards) {
        item->Init(ConfigMgr::Instance()->GetCardItem(Cards[index % 4]), index, 0);
        item->IsCanUse = index != 2;
        item->PlayAnim();
        ++index;
    }
    index = 0;
    const auto greyed = engine::Material::Default()->Clone();
    greyed->SetFloat("_Saturation", 0.5f);
    for (auto& item : hand) {
        item->Show(ConfigMgr::Instance()->GetCardItem(Cards[index % 4]));
        item->SetAvailable(index++ != 2, greyed);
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
    index = 0;
    for (auto& item : tickets) item->Init(index++, 0);
    if (hotel) hotel->Init(3, {2, 4, 6});
    if (getter) getter->Init(game.PlayerMgr().GetPlayerData(1), -300);
    if (plaza) plaza->Init(1200, {3, 5});
    if (payer) StartRoutine(Pay());
    if (!buttons.empty()) StartRoutine(PressButtons());
    if (!changes.empty()) StartRoutine(ChangeSquares());
    if (penalties) StartRoutine(TurnWheels());
    if (smartDice) SpecialDiceSelectionView::Create(*smartDice, nullptr).Show();
    StartRoutine(MoveSelection());
}

engine::Routine ItemGallery::Pay() {
    const auto& players = GameControlMgr::Instance()->PlayerMgr();
    payer->Show(players.GetPlayerData(0));
    payee->Show(players.GetPlayerData(1));
    figure->SetPlayerData(players.GetPlayerData(3));
    figure->Play("eyes_wide", true, 1, 1);
    for (int paid = 630;; paid = -paid) {
        co_await engine::Seconds(1);
        payer->role->Play(paid > 0 ? RoleSpineAnimation::Sad : RoleSpineAnimation::Happy2);
        payee->role->Play(paid > 0 ? RoleSpineAnimation::Happy2 : RoleSpineAnimation::Sad);
        payer->cash->CountTo(payer->cash->Shown() - paid);
        payee->cash->CountTo(payee->cash->Shown() + paid);
        amount->CountTo(paid > 0 ? paid : 0);
    }
}

engine::Routine ItemGallery::PressButtons() {
    for (;;)
        for (const auto& button : buttons) {
            co_await engine::Seconds(0.6);
            UIBoardButtonFeedback::Click(this, button.Get(), [] {});
        }
}

engine::Routine ItemGallery::MoveSelection() {
    co_await engine::Seconds(0.5);
    for (auto& item : cards) item->FinishOpening(0);
    for (int selected = 0;; selected = (selected + 1) % 4) {
        for (auto& item : squares) item->Refresh(selected);
        for (auto& item : cards) item->Refresh(selected);
        for (int i = 0; i < static_cast<int>(hand.size()); ++i) {
            hand[i]->SetSelected(i == selected);
            const auto corners = GetTransform().WorldCorners();
            hand[i]->KeepBubbleWithin(corners[0].x, corners[2].x);
        }
        for (auto& item : roles) item->SetSelected(selected);
        for (auto& item : steps) item->Refresh(selected);
        for (auto& item : tickets) item->Refresh(selected);
        if (getter) getter->PlayCashIn(GetTransform().Position(), 400, 0.5f);
        if (entering) {
            entering->SetActive(false);
            entering->SetActive(true);
        }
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
    bind.Optional("payer", payer);
    bind.Optional("payee", payee);
    bind.Optional("amount", amount);
    bind.Optional("figure", figure);
    bind.Optional("getter", getter);
    bind.Optional("entering", entering);
    bind.Optional("buttons", buttons);
    bind.Optional("changes", changes);
    bind.Optional("squares", squares);
    bind.Optional("cards", cards);
    bind.Optional("hand", hand);
    bind.Optional("roles", roles);
    bind.Optional("steps", steps);
    bind.Optional("objects", objects);
    bind.Optional("map", map);
    bind.Optional("rewards", rewards);
    bind.Optional("tickets", tickets);
    bind.Optional("hotel", hotel);
    bind.Optional("plaza", plaza);
    bind.Optional("penalties", penalties);
    bind.Optional("factors", factors);
    bind.Optional("smartDice", smartDice);
}

}  // namespace Zantor
