/*
 * Swaps the picture of the Image and RawImage on its own object by frame number. SetFrames, which
 * OnCreated runs again on the list that Bind filled, keeps the number within the list and sends
 * the textures ahead; the picture changes in Show.
 */
#include "engine/ui/SpriteFrames.h"

#include <algorithm>

#include "engine/scene/SceneObject.h"
#include "engine/ui/Image.h"
#include "engine/ui/RawImage.h"

namespace engine {
namespace {
ZANTOR_CLASS(SpriteFrames, "SpriteFrames");
}

void SpriteFrames::SetFrames(std::vector<std::shared_ptr<Sprite>> frames) {
    frames_ = std::move(frames);
    // Count() - 1 is -1 for an empty list, and clamp needs its bounds in order, so the upper one
    // is raised to 0.
    shown_ = std::clamp(shown_, 0, std::max(Count() - 1, 0));
    for (auto& frame : frames_)
        if (frame) Texture::SendAhead(frame->GetTexture());
}

void SpriteFrames::Show(int number) {
    if (frames_.empty()) return;
    shown_ = std::clamp(number, 0, Count() - 1);
    const std::shared_ptr<Sprite>& frame = frames_[shown_];
    if (auto* image = Object().Get<Image>()) image->SetSprite(frame);
    if (auto* raw = Object().Get<RawImage>()) {
        // A null frame clears the texture and sets the rectangle back to 0, 0, 1, 1.
        raw->SetTexture(frame ? frame->GetTexture() : nullptr);
        raw->SetTextureRect(frame ? frame->Uv() : Rect{0, 0, 1, 1});
    }
}

void SpriteFrames::SetNativeSize() {
    if (frames_.empty() || !frames_[shown_]) return;
    Transform& transform = GetTransform();
    transform.SetAnchors(transform.AnchorMin(), transform.AnchorMin());
    transform.SetSizeDelta(frames_[shown_]->Size());
}

void SpriteFrames::Bind(Binder& bind) {
    bind("frames", frames_);
}
void SpriteFrames::OnCreated() {
    SetFrames(std::move(frames_));
}

}  // namespace engine
