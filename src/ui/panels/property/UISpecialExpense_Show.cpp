// What is to be seen at a stop: notes fly from the car into the house, which swallows them, and its owner
// rejoices; or a word says why nothing is due.
#include <algorithm>
#include <numbers>

#include "engine/animation/UiTweens.h"
#include "engine/ui/Image.h"
#include "foundation/config/GameConst.h"
#include "foundation/sound/SoundMgr.h"
#include "foundation/sound/SoundPath.h"
#include "game/model/PlayerData.h"
#include "ui/effects/EffectMath.h"
#include "ui/panels/property/UISpecialExpense.h"
#include "ui/widgets/MoneyCounter.h"
#include "ui/widgets/PlayerWithCash.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/SpecailPlotItem.h"

namespace Zantor {

using engine::Ease;
using engine::Routine;
using engine::Seconds;
using engine::Sequence;
using engine::Transform;
using engine::Tween;
using engine::Vector2;
using engine::Vector3;

namespace {

constexpr double NotesLand = 0.46;  // seconds after the first one has left

// One note on its way, in the space of the layer on which they fly.
struct Flight {
    Vector2 start, control, end;
    float tilt;  // degrees

    void Place(engine::Image& note, float t) const {
        Transform& place = note.GetTransform();
        const float way = WayAt(t), scale = ScaleAt(t), left = 1 - way;
        place.SetLocalPosition(Vector3(left * left * start + 2 * way * left * control + way * way * end, 0));
        place.SetLocalScale({scale, scale, 1});
        place.SetLocalAngle((1 - t) * tilt + 3 * std::sin(2 * std::numbers::pi_v<float> * t));
        note.SetAlpha(1 - SmoothStep((t - 0.96f) / 0.04f));
        note.Object().SetActive(true);
    }

    // It shoots out of the car, drifts, and is drawn into the house.
    static float WayAt(float t) {
        if (t < 0.22f) {
            const float u = 1 - t / 0.22f;
            return (1 - u * u) * 0.25f;
        }
        if (t < 0.65f) return 0.25f + 0.31f * (t - 0.22f) / 0.43f;
        const float u = (t - 0.65f) / 0.35f;
        return 0.56f + 0.44f * std::min(1.0f, u * u);
    }
    static float ScaleAt(float t) {
        if (t < 0.22f) {
            const float u = 1 - t / 0.22f;
            return 0.45f + 0.69f * (1 - u * u * u);
        }
        if (t < 0.42f) return 1.14f - 0.14f * SmoothStep((t - 0.22f) / 0.2f);
        if (t < 0.72f) return 1;
        const float u = (t - 0.72f) / 0.28f;
        return 1 - 0.72f * std::min(1.0f, u * u);
    }
};

Vector2 MiddleOf(const Transform& rect, const Transform& seenFrom) {
    return Vector2(seenFrom.ToLocal(rect.ToWorld(Vector3(rect.LocalRect().Center(), 0))));
}

}  // namespace

int UISpecialExpense::GetNoteCount(int amount) {
    constexpr int Worth = 200;
    return std::clamp((std::max(0, amount) + Worth - 1) / Worth + 2, 3, 12);
}

Routine UISpecialExpense::PlaySingleExpenseAnim(std::size_t stop) {
    const Entry& entry = expenseEntries[stop];
    giveRole->role->Play(RoleSpineAnimation::Sad);
    countPlate->SetActive(true);
    count->Number()->SetColor(GameConst::HexToColor("#FFBB04"));
    count->Show(0);
    count->CountTo(entry.Amount, CashMoveToCenterSeconds);
    totalPaid += entry.Amount;
    // What the investment pays leaves the purse empty.
    giveRole->cash->CountTo(std::max(0, param->GiveRole->cash - totalPaid), CashMoveToCenterSeconds);

    if (stop >= specailPlotItems.size()) {
        SoundMgr::Instance()->PlayShortSound(SoundPath::Shorts::SpecialExpenseCoin);
        PlayReceiverPulse(entry.Owner);
        co_await Seconds(CashMoveToCenterSeconds + CashMoveToReceiverSeconds);
        co_return;
    }
    Sequence flight = FlyCash(*specailPlotItems[stop], entry.Amount);
    flight.InsertCallback(NotesLand, [this, owner = entry.Owner] {
        SoundMgr::Instance()->PlayShortSound(SoundPath::Shorts::SpecialExpenseCoin);
        PlayReceiverPulse(owner);
    });
    co_await flight.Done();
    for (auto& note : notes) note->Object().SetActive(false);
}

Sequence UISpecialExpense::FlyCash(SpecailPlotItem& item, int amount) {
    Transform& house = item.plotImage->GetTransform();
    const Transform& layer = notes.front()->Object().Parent()->GetTransform();
    const Vector2 start = MiddleOf(roleCar->GetTransform(), layer), end = MiddleOf(house, layer);
    const int count = std::min(GetNoteCount(amount), static_cast<int>(notes.size()));

    Sequence flight;
    flight.SetTarget(*this);
    for (int i = 0; i < count; ++i) {
        const float late = static_cast<float>(i) / static_cast<float>(count - 1);
        const Flight way{start,
                         {(start.x + end.x) / 2, std::max(start.y, end.y) + 300 + 72 * late},
                         end,
                         i % 2 ? 8.0f : -8.0f};
        engine::Image* note = notes[i].Get();
        flight.Insert(0.24 * late, Tween::Value([] { return 0.0f; }, [=](float t) { way.Place(*note, t); },
                                                1.0f, NotesLand + 0.02 * (i % 3))
                                       .SetEase(Ease::Linear)
                                       .SetTarget(*this));
    }

    flight.Insert(0.46, Tween::Scale(house, {1.25f, 1.3f, 1}, 0.16).SetEase(Ease::OutQuad));
    flight.Insert(0.62, Tween::Scale(house, {1.08f, 0.92f, 1}, 0.12).SetEase(Ease::InOutSine));
    flight.Insert(0.74, Tween::Scale(house, 1, 0.32).SetEase({Ease::OutBack, 1.4f}));
    Transform& bubble = item.roleBg->GetTransform();
    flight.Insert(0.46, Tween::Scale(bubble, 1.28f, 0.18).SetEase({Ease::OutBack, 1.5f}));
    flight.Insert(0.74, Tween::Scale(bubble, 0.96f, 0.14).SetEase(Ease::InOutSine));
    flight.Insert(0.88, Tween::Scale(bubble, 1, 0.18).SetEase({Ease::OutBack, 1.4f}));
    return flight;
}

void UISpecialExpense::RestReceivers() {
    receiverPulse.Kill();
    for (auto& figure : getRoleSpines) {
        if (!figure->PlayerData()) continue;
        const float scale = 0.34f * RoleSpinePlayer::EvenScale(figure->PlayerData()->roleId);
        figure->GetTransform().SetLocalScale({scale, scale, 1});
    }
}

// He grows over his neighbours, also while the car drives on.
void UISpecialExpense::PlayReceiverPulse(const std::shared_ptr<PlayerData>& owner) {
    RestReceivers();
    RoleSpinePlayer* figure = FigureOf(owner);
    if (!figure) return;
    figure->Play(RoleSpineAnimation::Happy);
    figure->Object().SetAsLastSibling();
    Transform& place = figure->GetTransform();
    const float rest = place.LocalScale().x;
    Sequence pulse;
    pulse.Append(Tween::Scale(place, rest * 1.5f, 0.25).SetEase(Ease::OutCubic));
    pulse.AppendInterval(0.55);
    pulse.Append(Tween::Scale(place, rest * 0.96f, 0.18).SetEase(Ease::InOutSine));
    pulse.Append(Tween::Scale(place, rest, 0.32).SetEase({Ease::OutBack, 1.4f}));
    receiverPulse = pulse;
}

Routine UISpecialExpense::PlayInsufficientCashAnim(int amount) {
    const engine::Color red = GameConst::HexToColor("#FF2F32");  // that of the cash is too dark here
    SoundMgr::Instance()->PlaySystemVoice(SystemVoice::NoCanPass);
    giveRole->role->Play(RoleSpineAnimation::Sad);
    giveRole->cash->Number()->SetColor(GameConst::HexToColor("#B82500"));
    countPlate->SetActive(true);
    count->Number()->SetColor(red);
    count->Show(amount);
    Transform& icon = cashIcon->GetTransform();
    const Vector3 place = icon.Position();
    icon.SetPosition(giveRole->role->GetTransform().Position());
    cashIcon->Object().SetActive(true);
    co_await Tween::Move(icon, place, CashMoveToCenterSeconds).SetEase(Ease::OutCubic).Done();
    cashIcon->Object().SetActive(false);
    giveRole->cash->CountTo(param->GiveRole->cash - totalPaid - amount, CashMoveToReceiverSeconds);
    co_await Seconds(CashMoveToReceiverSeconds);
}

// It pops up where the amount would stand.
void UISpecialExpense::ShowReason(const std::string& reason) {
    tips->SetText(reason);
    tipsPlate->SetActive(true);
    Transform& place = tips->GetTransform();
    const float rest = place.AnchoredPosition().y;
    place.SetAnchoredPosition(place.AnchoredPosition() - Vector2(0, 14));
    place.SetLocalScale({0.45f, 0.45f, 1});
    tips->SetAlpha(0);
    Sequence pop;
    pop.Append(Tween::Scale(place, 1.1f, 0.16).SetEase(Ease::OutCubic));
    pop.Join(Tween::MoveAnchoredY(place, rest, 0.22).SetEase(Ease::OutCubic));
    pop.Join(engine::Fade(*tips, 1, 0.1));
    pop.Append(Tween::Scale(place, 1, 0.08).SetEase(Ease::OutSine));
}

void UISpecialExpense::PlayOpenRoadTween() {
    Transform& place = road->GetTransform();
    const float rest = place.AnchoredPosition().y;
    place.SetAnchoredPosition(place.AnchoredPosition() + Vector2(0, RoadStartOffsetY));
    Tween::MoveAnchoredY(place, rest, OpenRoadMoveSeconds).SetEase(Ease::OutCubic);
}

}  // namespace Zantor
