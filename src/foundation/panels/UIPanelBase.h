// The base of every panel: one component on the panel's own object, named after the panel.
//
// The panel manager calls OnShow at every showing, also of a panel that is still open; OnClose after the
// panel was hidden; OnRemove before it is destroyed. A class that overrides OnShow or OnClose calls the base
// first: the bots and the board's buttons live on what it records. Most panels leave both to PanelFrame.h.
#pragma once
#include <functional>
#include <memory>
#include <string>
#include <utility>

#include "engine/scene/SceneObject.h"
#include "foundation/panels/PanelParam.h"

namespace engine {
class Image;
class RawImage;
class Sprite;
class Texture;
}  // namespace engine

namespace Zantor {

struct PlayerData;

class UIPanelBase : public engine::Component {
public:
    virtual void OnShow(std::shared_ptr<PanelParam> uiParams);
    virtual void OnClose();
    virtual void OnRemove() {}
    virtual void OnBack() { CloseWithAni(); }
    // Parks the panel out of sight, and brings it back.
    virtual void OnStackPush();
    virtual void OnStackPop();
    // At the end of the frame when the panel has a mask, at once without one.
    virtual void CloseWithAni();
    // After so many seconds of game time, unless the panel was closed or shown again meanwhile.
    virtual void CloseWithDelay(float time);

    // What the last showing was opened with; none after the close.
    const std::shared_ptr<PanelParam>& BotParameters() const { return botParameters_; }
    // Rises with every showing and every close.
    int BotShowVersion() const { return botShowVersion_; }
    // The game time of the last showing.
    float BotShownAt() const { return botShownAt_; }

    // What a bot does that is asked here. The bots' runner calls it again and again, with a pause between, as
    // long as the panel stands and no press is under way: so it brings the choice a step nearer, or presses.
    // Panels that ask nothing leave it.
    virtual void BotStep(const std::shared_ptr<PlayerData>&) {}

    // What these load is released with the panel.
    using Finished = std::function<void(bool success)>;
    void GetSpriteAsync(const std::string& spriteName,
                        std::function<void(std::shared_ptr<engine::Sprite>)> finishCallback);
    void SetSpriteAsync(const std::string& spriteName, engine::Image* image, bool isNativeSize = false,
                        Finished finishCallback = nullptr);
    void GetTextureAsync(const std::string& textureName,
                         std::function<void(std::shared_ptr<engine::Texture>)> finishCallback);
    void SetTextureAsync(const std::string& textureName, engine::RawImage* rawImage,
                         bool isNativeSize = false, Finished finishCallback = nullptr);
    std::shared_ptr<engine::Sprite> GetSpriteSync(const std::string& spriteName);
    void SetSpriteSync(const std::string& spriteName, engine::Image* image, bool isNativeSize = false);
    std::shared_ptr<engine::Texture> GetTextureSync(const std::string& textureName);
    void SetTextureSync(const std::string& textureName, engine::RawImage* rawImage,
                        bool isNativeSize = false);

    // For what may call back late, a voice or another panel: the result does nothing once this showing is
    // over.
    //     SoundMgr::Instance()->PlayRoleVoice(player, RoleVoiceEvent::LandBuy, WhileShown([this] { Leave();
    //     }));
    template <class Callback>
    auto WhileShown(Callback callback) {
        return [panel = engine::Ref<UIPanelBase>(this), version = botShowVersion_,
                callback = std::move(callback)]<class... Arguments>(Arguments&&... arguments) {
            if (panel && panel->botShowVersion_ == version && panel->IsActiveAndEnabled())
                callback(std::forward<Arguments>(arguments)...);
        };
    }

protected:
    virtual void CloseSelf();
    // Unless the panel is closed or shown again meanwhile.
    void CloseAfter(engine::Wait wait);

private:
    static engine::Routine CloseLater(engine::Ref<UIPanelBase> panel, engine::Wait wait);

    engine::Vector3 oriPos_{0, 0, 0};
    std::shared_ptr<PanelParam> botParameters_;
    int botShowVersion_ = 0;
    float botShownAt_ = 0;
};

}  // namespace Zantor
