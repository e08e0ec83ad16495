// A film fills the screen: an introduction, or an ultimate. Nothing is seen before its first picture, and it
// gives up when none comes. With a voice of its own the film waits for it, and both begin together.
#pragma once
#include "foundation/panels/PanelFrame.h"
#include "ui/panels/setup/UIPlayVideoParam.h"

namespace engine {
class AudioSource;
class CanvasGroup;
class RawImage;
class VideoPlayer;
}  // namespace engine

namespace Zantor {

class UIPlayVideo : public PanelAbout<UIPlayVideoParam> {
public:
    using Clip = std::shared_ptr<engine::VideoClip>;

    // Loads a film that will be shown soon, once and for good, then calls back with it, or with none.
    static void PreloadVideoClip(const std::string& videoAddress,
                                 const std::function<void(Clip)>& onLoaded = nullptr);
    static bool IsAddressableAssetPath(std::string_view path);  // else it is a file or a URL

    // Nothing in the game calls this. None until it has loaded.
    static Clip TryGetPreloadedVideoClip(const std::string& videoAddress);

    // Seconds into the film; 0 before its first picture.
    double PlaybackTime() const;

    void OnBack() override;
    void OnUpdate() override;
    void Bind(engine::Binder& bind) override;

protected:
    void Show() override;
    void Hide() override;
    void Answer(UIPlayVideoParam& last) override;
    void Replaced(UIPlayVideoParam& earlier) override { Answer(earlier); }
    std::shared_ptr<UIPlayVideoParam> Otherwise() override;

private:
    bool ShouldSkipSkillIntroduction() const;
    engine::Routine Play();
    engine::Routine GiveUpWithoutPicture();
    void ShowFirstFrame();
    void FitTexture();
    void MirrorEdges();
    void SynchroniseAudio();

    engine::Ref<engine::RawImage> videoImage;
    std::vector<engine::Ref<engine::RawImage>> mirrors;  // of its left and its right edge
    engine::Ref<engine::VideoPlayer> videoPlayer;
    engine::Ref<engine::AudioSource> voice;
    engine::Ref<engine::CanvasGroup> content;
    engine::Ref<engine::SceneObject> closeButton;
    std::string defaultVideo;
    bool defaultLoop = false;            // every film
    bool defaultCloseOnFinished = true;  // one that nobody asked for
    bool hidePanelUntilFirstFrame = true;

    bool _hasShownFirstFrame = false;
};

}  // namespace Zantor
