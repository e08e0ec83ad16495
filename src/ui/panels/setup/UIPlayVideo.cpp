#include "ui/panels/setup/UIPlayVideo.h"

#include <algorithm>
#include <filesystem>
#include <map>

#include "engine/assets/Catalogue.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"
#include "engine/media/AudioSource.h"
#include "engine/media/VideoClip.h"
#include "engine/media/VideoPlayer.h"
#include "engine/platform/Device.h"
#include "engine/render/Texture.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/CanvasGroup.h"
#include "engine/ui/RawImage.h"
#include "foundation/CoroutineCaller.h"
#include "foundation/sound/SoundMgr.h"
#include "game/model/GuideUtil.h"

namespace Zantor {
namespace {

ZANTOR_CLASS(UIPlayVideo, "UIPlayVideo");

constexpr int FirstFrameTimeoutSeconds = 15;

using Film = engine::AssetHandle<engine::VideoClip>;
std::map<std::string, Film> films;
const bool reset = engine::Reset::Also([] { films.clear(); });

engine::Routine TellWhenLoaded(Film film, std::function<void(UIPlayVideo::Clip)> onLoaded) {
    co_await film.Done();
    onLoaded(film.Result());
}

// A relative path lies among the app's own files.
std::string ToVideoUrl(const std::string& path) {
    if (path.find("://") != std::string::npos) return path;
    return (std::filesystem::path(engine::Device::FilesFolder()) / path).string();
}

}  // namespace

bool UIPlayVideo::IsAddressableAssetPath(std::string_view path) {
    return path.size() > 7 && path.substr(0, 6) == "Assets" && (path[6] == '/' || path[6] == '\\');
}

void UIPlayVideo::PreloadVideoClip(const std::string& videoAddress,
                                   const std::function<void(Clip)>& onLoaded) {
    if (!IsAddressableAssetPath(videoAddress)) {
        if (onLoaded) onLoaded(nullptr);
        return;
    }
    Film& film = films[videoAddress];
    if (film.IsDone() && !film.Succeeded())
        film = engine::Catalogue::LoadAsync<engine::VideoClip>(videoAddress);
    if (onLoaded) CoroutineCaller::Instance()->Call(TellWhenLoaded(film, onLoaded));
}

UIPlayVideo::Clip UIPlayVideo::TryGetPreloadedVideoClip(const std::string& videoAddress) {
    const auto film = films.find(videoAddress);
    return film == films.end() ? nullptr : film->second.Result();
}

std::shared_ptr<UIPlayVideoParam> UIPlayVideo::Otherwise() {
    auto any = std::make_shared<UIPlayVideoParam>();
    any->closeOnFinished = defaultCloseOnFinished;
    return any;
}

void UIPlayVideo::Show() {
    _hasShownFirstFrame = false;
    content->SetAlpha(hidePanelUntilFirstFrame ? 0 : 1);
    closeButton->SetActive(false);
    if (ShouldSkipSkillIntroduction() || (param->canPlay && !param->canPlay())) return CloseSelf();
    if (param->muteBackgroundMusic)
        SoundMgr::Instance()->SetTemporaryMusicMute(this, true);
    else
        SoundMgr::Instance()->SetGuideMusicDucking(this, true);
    StartRoutine(GiveUpWithoutPicture());
    StartRoutine(Play());
}

void UIPlayVideo::Hide() {
    if (SoundMgr::haveInstance()) {
        SoundMgr::Instance()->SetTemporaryMusicMute(this, false);
        SoundMgr::Instance()->SetGuideMusicDucking(this, false);
    }
    voice->Stop();
    voice->SetClip(nullptr);
    videoPlayer->onPrepared = videoPlayer->onFrame = videoPlayer->onEnd = nullptr;
    videoPlayer->onError = nullptr;
    videoPlayer->SetClip(nullptr);
    videoPlayer->SetTarget(nullptr);
    videoImage->SetTexture(nullptr);
    for (auto& mirror : mirrors) mirror->SetTexture(nullptr);
    _hasShownFirstFrame = false;
}

// Whoever opened it waits for this one call, whether the film was seen or not.
void UIPlayVideo::Answer(UIPlayVideoParam& last) {
    if (const Action closed = last.onClose) closed();
}

void UIPlayVideo::OnBack() {
    if (!param || !param->canCloseByBack || param->canCloseByBack()) CloseSelf();
}

// An introduction that nobody asked for belongs to the tutorial, and ends with it.
bool UIPlayVideo::ShouldSkipSkillIntroduction() const {
    return !param->manualSkillIntroduction && param->videoUrl.starts_with("Assets/Arts/video/skill/") &&
           !GuideUtil::IsGuideEnabled();
}

engine::Routine UIPlayVideo::Play() {
    // The film and its voice load side by side; either may outlive this showing.
    struct Loads {
        bool hasFilm = false, hasVoice = false;  // have come, even if there is none
        Clip film;
        std::shared_ptr<engine::AudioClip> voice;
    };
    const auto loads = std::make_shared<Loads>();
    const bool isSilent = !param->audioPath.empty();
    if (isSilent)
        SoundMgr::Instance()->GetAudioClip(param->audioPath, [loads](auto clip) {
            if (clip) clip->LoadAudioData();
            loads->voice = clip;
            loads->hasVoice = true;
        });
    const std::string address = param->videoUrl.empty() ? defaultVideo : param->videoUrl;
    const auto take = [loads](const Clip& clip) {
        loads->film = clip;
        loads->hasFilm = true;
    };
    if (param->videoClip)
        take(param->videoClip);
    else
        PreloadVideoClip(address, take);
    co_await engine::Until([loads] { return loads->hasFilm; });

    if (loads->film) {
        videoPlayer->SetClip(loads->film);
    } else if (IsAddressableAssetPath(address)) {
        engine::LogError("[UIPlayVideo] Load addressable video failed: {0}", address);
        CloseSelf();
        co_return;
    } else {
        videoPlayer->SetUrl(ToVideoUrl(address));
    }
    videoPlayer->SetLooping(param->loop || defaultLoop);
    videoPlayer->SetSilent(isSilent);
    videoPlayer->onFrame = [this] { ShowFirstFrame(); };
    videoPlayer->onEnd = [this] {
        if (videoPlayer->IsLooping()) return;
        SoundMgr::Instance()->SetTemporaryMusicMute(this, false);
        if (param->closeOnFinished) CloseSelf();
    };
    videoPlayer->onError = [this](const std::string& message) {
        engine::LogError("[UIPlayVideo] video playback failed: {0}", message);
        CloseSelf();
    };
    FitTexture();
    SynchroniseAudio();
    videoPlayer->Prepare();
    co_await engine::Until([this] { return videoPlayer->IsPrepared(); });
    if (isSilent) {
        co_await engine::Until([loads] {
            return loads->hasVoice &&
                   (!loads->voice || loads->voice->State() != engine::AudioClip::LoadState::Loading);
        });
        if (!loads->voice) engine::LogWarning("[UIPlayVideo] 配音加载失败：{0}", param->audioPath);
        voice->SetClip(loads->voice);
        voice->SetLooping(param->loop || defaultLoop);
    }
    if (ShouldSkipSkillIntroduction() || (param->canPlay && !param->canPlay())) {
        CloseSelf();
        co_return;
    }
    videoPlayer->Play();
}

engine::Routine UIPlayVideo::GiveUpWithoutPicture() {
    co_await engine::RealSeconds(FirstFrameTimeoutSeconds);
    if (_hasShownFirstFrame) co_return;
    engine::LogWarning("[UIPlayVideo] Timed out waiting for the first frame after {0} seconds.",
                       FirstFrameTimeoutSeconds);
    CloseSelf();
}

void UIPlayVideo::ShowFirstFrame() {
    if (std::exchange(_hasShownFirstFrame, true)) return;
    if (voice->Clip()) voice->Play();
    content->SetAlpha(1);
    if (const Action ready = std::exchange(param->onReadyToShow, nullptr)) ready();
}

double UIPlayVideo::PlaybackTime() const {
    return _hasShownFirstFrame ? videoPlayer->Time() : 0;
}

void UIPlayVideo::OnUpdate() {
    if (!param) return;
    if (ShouldSkipSkillIntroduction()) return CloseSelf();
    SynchroniseAudio();
    if (videoPlayer->Target()) FitTexture();
    closeButton->SetActive(_hasShownFirstFrame && param->canCloseByBack && param->canCloseByBack());
}

// As many pixels as the screen has for it. On a narrow strip of a window the layout is very high, and the
// film is not.
void UIPlayVideo::FitTexture() {
    constexpr float MostOnASide = 8192;
    const auto* canvas = Object().GetInParents<engine::Canvas>();
    engine::Vector2 size =
        videoImage->GetTransform().Size() * std::max(canvas ? canvas->ScaleFactor() : 1, 1.0f);
    size *= std::min(1.0f, MostOnASide / std::max(size.x, size.y));
    const int width = std::max(1, static_cast<int>(std::ceil(size.x)));
    const int height = std::max(1, static_cast<int>(std::ceil(size.y)));
    const auto& now = videoPlayer->Target();
    if (now && now->Width() == width && now->Height() == height) return;
    const auto texture = engine::Texture::Create(width, height);
    videoPlayer->SetTarget(texture);
    videoImage->SetTexture(texture);
    MirrorEdges();
}

// A long screen has room at both sides of the film.
void UIPlayVideo::MirrorEdges() {
    constexpr float Shape = 16 / 9.0f;
    const engine::Vector2 size = videoImage->GetTransform().Size();
    const float room = (1 - size.y * Shape / size.x) / 2;
    for (const int side : {0, 1}) {
        engine::RawImage& mirror = *mirrors[static_cast<std::size_t>(side)];
        mirror.Object().SetActive(room > 0.001f);
        mirror.SetTexture(videoImage->GetTexture());
        mirror.SetTextureRect({side == 0 ? 2 * room : 1 - room, 0, -room, 1});
        engine::Transform& place = mirror.GetTransform();
        place.SetSizeDelta({size.x * room, size.y});
        place.SetAnchoredPosition({size.x * (1 - room) * (static_cast<float>(side) - 0.5f), 0});
    }
}

void UIPlayVideo::SynchroniseAudio() {
    const float volume = std::clamp(SoundMgr::Instance()->GetSoundVolume(), 0.0f, 1.0f);
    const bool isMuted = SoundMgr::Instance()->GetSoundMute();
    voice->SetVolume(volume);
    voice->SetMuted(isMuted);
    videoPlayer->SetVolume(volume);
    videoPlayer->SetMuted(isMuted);
}

void UIPlayVideo::Bind(engine::Binder& bind) {
    bind("videoImage", videoImage);
    bind("mirrors", mirrors);
    bind("videoPlayer", videoPlayer);
    bind("voice", voice);
    bind("content", content);
    bind("closeButton", closeButton);
    bind("defaultVideo", defaultVideo);
    bind("defaultLoop", defaultLoop);
    bind("defaultCloseOnFinished", defaultCloseOnFinished);
    bind("hidePanelUntilFirstFrame", hidePanelUntilFirstFrame);
    bind.Method("OnBack", [this] { OnBack(); });
}

}  // namespace Zantor
