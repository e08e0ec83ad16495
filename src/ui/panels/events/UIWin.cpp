#include "ui/panels/events/UIWin.h"

#include <stdexcept>
#include <string_view>

#include "engine/animation/SkeletonGraphic.h"
#include "engine/assets/Catalogue.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/Text.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/config/GameConst.h"
#include "foundation/GameEventMgr.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GameEvents.h"
#include "game/model/PlayerData.h"
#include "game/model/Ring.h"
#include "led/engine/BoardButtonLedController.h"
#include "led/engine/LedColorPalette.h"
#include "led/engine/LedMgr.h"
#include "ui/effects/UIWinConfetti.h"
#include "ui/panels/events/UIPlayAgainParam.h"
#include "ui/widgets/RoleSpinePlayer.h"
#include "ui/widgets/UIBoardButtonFeedback.h"
#include "ui/widgets/UITitleWave.h"

namespace Zantor {

using engine::Ease;
using engine::Tween;
using engine::Vector2;
using engine::Vector3;

namespace {

ZANTOR_CLASS(UIWin, "UIWin");

constexpr int PeriodMs = 1800, AllSquares = Ring::Count, MinBrightness = 35;

struct Victory {
    std::string_view icon;
    const char* color;
    const char* name;  // in the file names of the kit
    const char* file;
    const char* animation;
    float scale;  // so that he stands on his block
};
constexpr Victory Victories[] = {
    {"tiaotiaowa", "75E650", "frog", "tiaotiaowa_vA_4s/frog_celebrate", "celebrate", 0.66f},
    {"dandanya", "FFD044", "duck", "dandanya_vB_4s/bomb_juggle", "bomb_juggle", 0.62f},
    {"fengzhangyu", "FF72BC", "octopus", "fengzhangyu/octopus_victory", "victory_loop", 0.52f},
    {"haiketu", "39BFFF", "rabbit", "haiketu/hacker_celebrate", "celebrate", 0.74f},
};
const Victory* VictoryOf(const PlayerData& player) {
    const RoleItem* role = player.RoleConfig();
    const auto found = std::ranges::find(Victories, role ? role->icon : "", &Victory::icon);
    return found == std::end(Victories) ? nullptr : found;
}

}  // namespace

void UIWin::Show() {
    _replayRequested = false;
    if (!param->winPlayer) {
        engine::LogError("[UIWin] There is no winner.");
        return CloseSelf();
    }
    GameEventMgr::AddListener(this, &UIWin::OnClickBoardBtn);
    GameControlMgr::Instance()->HoldButtons();  // who still presses for the last turn has not seen him yet
    const RoleItem* role = param->winPlayer->RoleConfig();
    const Victory* victory = VictoryOf(*param->winPlayer);
    const std::string name = role && !role->LocalizedName().empty() ? role->LocalizedName()
                                                                    : Localization::GetText("UIWin.text01");
    desc->SetText(Localization::GetText(
        "UIWin.text02",
        "<color=#" + std::string(victory ? victory->color : "FFF1C4") + ">" + name + "</color>"));

    ShowWinner();
    ShowLosers();
    confetti->Play();
    FallIn(*title, -1);
    StartRoutine(jingle_.PlayAboveMusic("Assets/Sounds/short/winCelebration.wav"));
    btnBreath->SetInteractable(true);
    Tween::Scale(btnBreath->GetTransform(), 1.05f, 0.65)
        .SetEase(Ease::InOutSine)
        .SetLoops(-1, engine::Loops::BackAndForth);
    for (int button = 0; button < 3; ++button)
        BoardButtonLedController::SetLight(button, {0, 1, 0}, true, this);
    SoundMgr::Instance()->PlayRoleVoice(param->winPlayer, RoleVoiceEvent::Victory);
    StartWinnerLights();
}

void UIWin::Hide() {
    GameEventMgr::RemoveListener(this, &UIWin::OnClickBoardBtn);
    StopWinnerLights();
    wave->Stop();
    jingle_.Stop();
    BoardButtonLedController::TurnOffAll(this);
}

// The game is over either way: somebody has to say what comes now.
void UIWin::Answer(UIWinParam& last) {
    if (!std::exchange(_replayRequested, false) && last.winPlayer) return;
    auto next = std::make_shared<UIPlayAgainParam>();
    next->onPlayAgain = last.onClose;
    GameUIMgr::Instance()->ShowPanel("UIPlayAgain", next);
}

void UIWin::OnClickBoardBtn(const ClickBoardBtn& event) {
    if (event.btnId == 1 || event.btnId == 2 || event.btnId == 4)
        UIBoardButtonFeedback::Click(this, btnBreath.Get(), [this] { OnClickPlayAgain(); });
}

void UIWin::OnClickPlayAgain() {
    if (!param || !param->winPlayer || std::exchange(_replayRequested, true)) return;
    StopWinnerLights();
    btnBreath->SetInteractable(false);
    CloseWithAni();
}

// --- The players.

void UIWin::ShowWinner() {
    winner->Object().SetActive(false);
    const Victory* victory = VictoryOf(*param->winPlayer);
    if (!victory) {
        const RoleItem* role = param->winPlayer->RoleConfig();
        return engine::LogError("[UIWin] No victory animation is mapped for role {0}",
                                role ? role->icon : "");
    }
    block->SetSprite(engine::Catalogue::Load<engine::Sprite>(
                         engine::Format("Assets/Arts/UI/kit/player_{0}_now.png", victory->name))
                         .Result());
    const std::string address =
        std::string("Assets/Arts/Animation/Spine/roleWin/") + victory->file + "_SkeletonData.asset";
    const auto data = engine::Catalogue::Load<engine::SkeletonData>(address).Result();
    if (!data)
        return engine::LogError("[UIWin] Invalid victory animation: {0}/{1}", address, victory->animation);
    winner->SetData(data);
    winner->Initialize();
    winner->GetTransform().SetLocalScale(Vector3(victory->scale));
    winner->Tracks().Set(0, victory->animation, true);
    winner->Object().SetActive(true);
    FallIn(winner->Object(), 0);
}

void UIWin::ShowLosers() {
    for (std::size_t i = 0; i < loserPlaces.size(); ++i) {
        engine::SceneObject& place = *loserPlaces[i];
        const auto player = i < param->losePlayers.size() ? param->losePlayers[i] : nullptr;
        auto* figure = place.GetInChildren<RoleSpinePlayer>(true);
        place.SetActive(player != nullptr);
        if (!player || !figure->SetPlayerData(player, RoleSpineAnimation::Sad, false)) continue;
        figure->Play(RoleSpineAnimation::Sad, true);
        figure->Play("arms_hold", true, 1, 1);
        figure->Play("eyes_plead", true, 1, 2);
        figure->Play("tear", true, 1, 3);
        if (const Victory* look = VictoryOf(*player))
            for (const char* paw : {"left", "right"})
                if (auto* hand = place.FindBelow(paw))
                    hand->Get<engine::Image>()->SetSprite(
                        engine::Catalogue::Load<engine::Sprite>(
                            engine::Format("Assets/Arts/UI/kit/paw_{0}.png", look->name))
                            .Result());
        FallIn(*place.Find("who"), 0.08 * static_cast<double>(i + 1));
    }
}

// From above, with a squash when they land. The title only drops a little, and then its letters begin to
// wave.
void UIWin::FallIn(engine::SceneObject& object, double delay) {
    engine::Transform& place = object.GetTransform();
    const Vector2 rest = place.AnchoredPosition();
    const Vector3 scale = place.LocalScale();
    engine::Sequence entry;
    if (delay < 0) {
        place.SetAnchoredPosition(rest + Vector2(0, 85));
        place.SetLocalScale(Vector3(0));
        entry.Insert(0.1, Tween::MoveAnchored(place, rest, 0.36).SetEase(Ease::OutCubic));
        entry.Insert(0.1, Tween::Scale(place, scale, 0.36).SetEase(Ease::OutBack));
        entry.InsertCallback(0.46, [this] { wave->Play(); });
    } else {
        const float above = GetTransform().Size().y - 230;  // more on a higher screen
        place.SetAnchoredPosition(rest + Vector2(0, above));
        place.SetLocalScale(scale * 0.65f);
        entry.Insert(delay, Tween::MoveAnchored(place, rest, 0.65).SetEase(Ease::InCubic));
        entry.Insert(delay, Tween::Scale(place, scale, 0.5).SetEase(Ease::OutBack));
        entry.Append(Tween::Scale(place, scale * Vector3(1.13f, 0.87f, 1), 0.09));
        entry.Append(Tween::MoveAnchored(place, rest + Vector2(0, 38), 0.13).SetEase(Ease::OutQuad));
        entry.Join(Tween::Scale(place, scale, 0.13).SetEase(Ease::OutBack));
        entry.Append(Tween::MoveAnchored(place, rest, 0.16).SetEase(Ease::InQuad));
    }
    entry.SetUnscaled().SetTarget(*this);
}

// --- The board. Nobody else writes to it meanwhile.

std::array<int, 2> UIWin::StartWinnerLightCombination(int roleId) {
    if (roleId < 1 || roleId > static_cast<int>(GameConst::PlayerTexColors.size()))
        throw std::out_of_range("roleId");
    LedMgr::Instance()->BoardLedController().StopGlobalAnimation();
    auto& effects = LedBoardEffectAdapter::Instance();
    effects.StopAll();
    const int rainbow =
        effects.StartRainbow(0, AllSquares, LedBoardEffectAdapter::LedType::Property, PeriodMs);
    const int breath = effects.StartBreathPath(0, AllSquares, LedColorPalette::Player::ByRoleId(roleId),
                                               PeriodMs, MinBrightness);
    return {rainbow, breath};
}

void UIWin::StartWinnerLights() {
    _ownsWinnerLights = LedTransport::WinnerDisplayActive = true;
    LedTransport::WriteWinner([this] {
        try {
            const auto [rainbow, breath] = StartWinnerLightCombination(param->winPlayer->roleId);
            rainbow_ = rainbow;
            breath_ = breath;
        } catch (const std::out_of_range&) {
            engine::LogError("[UIWin] The winner has no role: {0}", param->winPlayer->roleId);
            _ownsWinnerLights = LedTransport::WinnerDisplayActive = false;
        }
    });
    if (!_ownsWinnerLights) return;
    engine::LogInfo("[UIWin] 胜利灯效独占开始，两圈无限循环，等待玩家离开。");
    if (!rainbow_ || !breath_)
        engine::LogWarning("[UIWin] 胜利灯效未完整启动，请检查棋盘连接和 actor 分配。");
}

void UIWin::StopWinnerLights() {
    if (!std::exchange(_ownsWinnerLights, false)) return;
    LedTransport::WriteWinner([this] {
        rainbow_.Stop(true);
        breath_.Stop(true);
    });
    rainbow_ = breath_ = {};
    LedTransport::WinnerDisplayActive = false;
    engine::LogInfo("[UIWin] 胜利灯效独占结束。");
}

void UIWin::Bind(engine::Binder& bind) {
    bind("desc", desc);
    bind("title", title);
    bind("wave", wave);
    bind("winner", winner);
    bind("block", block);
    bind("loserPlaces", loserPlaces);
    bind("btnBreath", btnBreath);
    bind("confetti", confetti);
    bind.Method("OnClickPlayAgain", [this] { OnClickPlayAgain(); });
}

}  // namespace Zantor
