// A row of pictures of which one is shown at a time, in the Image or RawImage of the same object.
//
// The others are sent to the graphics card while the first ones are shown, so that none comes late. When the
// next one is due is the matter of whoever calls Show.
#pragma once
#include <memory>
#include <vector>

#include "engine/render/Sprite.h"
#include "engine/scene/Component.h"

namespace engine {

class SpriteFrames : public Component {
public:
    const std::vector<std::shared_ptr<Sprite>>& Frames() const { return frames_; }
    int Count() const { return static_cast<int>(frames_.size()); }
    // Shows nothing new by itself.
    void SetFrames(std::vector<std::shared_ptr<Sprite>> frames);

    int Shown() const { return shown_; }
    void Show(int number);  // the first or last one for a number beyond them
    // Gives the object the size of the frame that is shown.
    void SetNativeSize();

    void Bind(Binder& bind) override;
    void OnCreated() override;

private:
    std::vector<std::shared_ptr<Sprite>> frames_;
    int shown_ = 0;
};

}  // namespace engine
