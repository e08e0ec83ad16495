#include "ui/panels/setup/UIRoleSkill.h"

#include <set>

#include "board_link/MessageProcessor.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "foundation/config/ConfigRecords.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/Localization.h"
#include "foundation/panels/GameUIMgr.h"
#include "foundation/sound/SoundMgr.h"
#include "game/flow/GameControlMgr.h"
#include "game/model/GuideUtil.h"
#include "game/model/PlayerData.h"
#include "led/engine/BoardButtonLedController.h"
#include "ui/panels/setup/UIPlayVideo.h"
#include "ui/panels/setup/UISwipeCardTips.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIRoleSkill, "UIRoleSkill");

constexpr double SkippableAfter = 2;  // seconds of the film
constexpr const char* IntroductionRoles[] = {"tiaotiaowa", "haiketu", "fengzhangyu", "dandanya"};

std::set<TextLanguage> preloading;
const bool reset = engine::Reset::Also([] { preloading.clear(); });

std::string FilmOf(const std::string& icon) {
    return "Assets/Arts/video/skill/skill_" + icon + ".mp4";
}

// Empty when there is nobody to introduce.
std::string IconOf(const UIRoleSkillParam& param) {
    const auto player = param.playerData ? param.playerData : GameControlMgr::Instance()->CurPlayerData();
    const RoleItem* role = player && player->roleId > 0 ? player->RoleConfig() : nullptr;
    return role ? role->icon : "";
}

engine::Routine Preload(TextLanguage language) {
    const engine::Finally done([language] { preloading.erase(language); });
    for (const std::string icon : IntroductionRoles) {
        const auto loaded = std::make_shared<bool>(false);
        UIPlayVideo::PreloadVideoClip(FilmOf(icon), [loaded](const auto&) { *loaded = true; });
        co_await engine::Until([loaded] { return *loaded; });
        co_await SoundMgr::Instance()->PrewarmSound(UIRoleSkill::GetSkillAudioPath(icon));
        co_await engine::NextFrame();
    }
}

}  // namespace

bool UIRoleSkill::IsShowing() {
    return GameUIMgr::haveInstance() && GameUIMgr::Instance()->IsLoadingOrActive("UIRoleSkill");
}
bool UIRoleSkill::IsBindingInputBlocked() {
    return GameControlMgr::haveInstance() &&
           GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::BindPiece && IsShowing();
}

void UIRoleSkill::ShowIntroduction(const std::shared_ptr<UIRoleSkillParam>& param) {
    if ((!param->manualRequest && !GuideUtil::IsGuideEnabled()) || IsShowing()) return param->Complete();
    if (IconOf(*param).empty()) {
        engine::LogWarning("[角色技能] 缺少角色配置，跳过介绍");
        return param->Complete();
    }
    ++introductionVersion;
    if (param->pauseRoundInput) MessageProcessor::Instance()->CancelDiceForMainCardUse();
    if (GameControlMgr::Instance()->MainProcedure() == GameMainProcedure::BindPiece)
        SoundMgr::Instance()->ResetVoiceRuntimeState();

    const auto shown = std::make_shared<UIRoleSkillParam>(*param);
    const auto isOver = std::make_shared<bool>(false);
    shown->onClose = [isOver, onClose = param->onClose] {
        if (!std::exchange(*isOver, true) && onClose) onClose();
    };
    GameUIMgr::Instance()->ShowPanel("UIRoleSkill", shown);
    if (!IsShowing()) shown->onClose();  // the panel could not open
}

void UIRoleSkill::ShowForCurrentTurn(const std::shared_ptr<PlayerData>& player, const Action& onClose) {
    if (UISwipeCardTips::BlocksRoleSkill() || IsRoundInputBlocked()) return;
    auto param = std::make_shared<UIRoleSkillParam>();
    param->playerData = player;
    param->pauseRoundInput = param->manualRequest = true;
    param->onClose = onClose;
    ShowIntroduction(param);
}

void UIRoleSkill::PreloadIntroductions() {
    const TextLanguage language = Localization::Language();
    if (GuideUtil::IsGuideEnabled() && preloading.insert(language).second)
        CoroutineCaller::Instance()->Call(Preload(language));
}

std::string UIRoleSkill::GetSkillAudioPath(const std::string& icon) {
    const char* folder = Localization::Language() == TextLanguage::EN ? "EN/" : "";
    return engine::Format("Assets/Sounds/roleSkill/{0}{1}.mp3", folder, icon);
}

void UIRoleSkill::Show() {
    if (param->pauseRoundInput) InputHolds::BeginIntroduction();
    const std::string icon = IconOf(*param);
    if (icon.empty()) engine::LogWarning("UIRoleSkill: missing role configuration.");
    if (icon.empty() || (!param->manualRequest && !GuideUtil::IsGuideEnabled())) return CloseSelf();

    BoardButtonLedController::TurnOffAll();  // none of them does anything before the film may be skipped
    engine::LogInfo("[角色技能] 播放介绍：{0}", icon);
    film_ = std::make_shared<UIPlayVideoParam>();
    film_->videoUrl = FilmOf(icon);
    film_->manualSkillIntroduction = param->manualRequest;
    film_->audioPath = GetSkillAudioPath(icon);
    film_->muteBackgroundMusic = true;
    film_->canPlay = [self = engine::Ref<UIRoleSkill>(this), version = BotShowVersion()] {
        return self && self->IsActiveAndEnabled() && self->BotShowVersion() == version;
    };
    film_->canCloseByBack = [] {
        const auto* video = GameUIMgr::Instance()->GetPanel<UIPlayVideo>();
        return video && video->PlaybackTime() >= SkippableAfter;
    };
    film_->onClose = WhileShown([this] { CloseSelf(); });
    GameUIMgr::Instance()->ShowPanel("UIPlayVideo", film_);
}

void UIRoleSkill::Hide() {
    if (param->pauseRoundInput) ReleaseRoundInput();
}

void UIRoleSkill::Answer(UIRoleSkillParam& last) {
    // Closed by somebody else, the film goes, too.
    const auto film = std::exchange(film_, nullptr);
    const auto* video = GameUIMgr::Instance()->GetPanel("UIPlayVideo");
    if (film && video && video->BotParameters() == film) GameUIMgr::Instance()->ClosePanel("UIPlayVideo");
    last.Complete();
}

void UIRoleSkill::ResetIntroductionState() {
    InputHolds::ForgetIntroduction();
    ++introductionVersion;
}

}  // namespace Zantor
