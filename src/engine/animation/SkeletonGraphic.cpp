/*
 * Shows a cut-up figure as one graphic and lets animations pose it. Initialize joins the shared
 * data, a figure_ of this graphic's own that holds the pose, and tracks_, which outlive a change
 * of data. Advance moves the tracks on, poses the figure and marks the vertices, which BuildMesh
 * then writes from that pose. While active and enabled the graphic is listed in a FrameList; a
 * manual one is not, and someone has to call Advance on it.
 */
#include "engine/animation/SkeletonGraphic.h"

#include <algorithm>

#include "engine/animation/FrameList.h"
#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

namespace engine {
namespace {

ZANTOR_CLASS(SkeletonGraphic, "Skeleton");

}  // namespace

void SkeletonGraphic::SetData(std::shared_ptr<SkeletonData> data) {
    if (data == data_) return;
    data_ = std::move(data);
    Initialize(true);
}

bool SkeletonGraphic::Initialize(bool anew) {
    if (figure_ && !anew) return true;
    tracks_->SetData(data_);
    figure_ = data_ ? std::make_shared<Skeleton>(data_) : nullptr;
    // Comes before the early return, so that a figure taken away by null data is also marked and
    // its old size is not kept.
    MarkAllDirty();
    TellPreferredSize();
    if (!figure_) return false;
    if (!startingSkin_.empty() && !figure_->SetSkin(startingSkin_))
        LogWarning("the skeleton of {0} has no skin \"{1}\"", Object().Name(), startingSkin_);
    if (!startingAnimation_.empty()) tracks_->Set(0, startingAnimation_, startingLoop_);
    tracks_->Apply(*figure_);
    return true;
}

void SkeletonGraphic::SetStartingAnimation(std::string name, bool loop) {
    startingAnimation_ = std::move(name);
    startingLoop_ = loop;
}

void SkeletonGraphic::SetFits(bool fits) {
    if (fits == fits_) return;
    fits_ = fits;
    MarkVerticesDirty();
}

void SkeletonGraphic::Advance(float seconds) {
    if (!figure_ || frozen_) return;
    // Listeners may replace the data.
    const auto tracks = tracks_;
    // The local pointer keeps the tracks alive during the call even if a listener destroys this
    // graphic. For the same reason IsAlive and figure_ are asked again afterwards.
    tracks->Advance(seconds * timeScale_);
    if (IsAlive() && figure_ && tracks->Apply(*figure_)) MarkVerticesDirty();
}

float SkeletonGraphic::FigureScale() const {
    if (!fits_ || !data_) return 1;
    // The smaller ratio wins, so that the whole box fits: a 420 by 490 rectangle and a 210 by 490
    // box give 2 and 1, hence 1.
    const Vector2 room = GetTransform().Size() / data_->Box().Size();
    return std::min(room.x, room.y);
}

Vector2 SkeletonGraphic::FigureOffset() const {
    if (!fits_ || !data_) return {0, 0};
    const Rect rect = GetTransform().LocalRect(), box = data_->Box();
    return Vector2(rect.Center().x, rect.y) - Vector2(box.Center().x, box.y) * FigureScale();
}

void SkeletonGraphic::BuildMesh(Mesh& mesh) {
    if (figure_) figure_->Build(mesh, color_.WithAlpha(1), FigureOffset(), FigureScale());
}

std::shared_ptr<Texture> SkeletonGraphic::MainTexture() const {
    return data_ ? data_->GetTexture() : nullptr;
}

float SkeletonGraphic::PreferredWidth() {
    return data_ ? data_->Box().width : -1;
}
float SkeletonGraphic::PreferredHeight(float width) {
    return data_ ? data_->Box().height : -1;
}

void SkeletonGraphic::Bind(Binder& bind) {
    Graphic::Bind(bind);
    bind("data", data_);
    bind("animation", startingAnimation_);
    bind("loop", startingLoop_);
    bind("skin", startingSkin_);
    bind("timeScale", timeScale_);
    bind("frozen", frozen_);
    bind("unscaled", unscaled_);
    bind("fits", fits_);
}

void SkeletonGraphic::OnCreated() {
    Initialize();
}
void SkeletonGraphic::OnEnabled() {
    Graphic::OnEnabled();
    if (!manual_) FrameList<SkeletonGraphic>::Add(*this);
}
void SkeletonGraphic::OnDisabled() {
    Graphic::OnDisabled();
    FrameList<SkeletonGraphic>::Remove(*this);
}

void SkeletonGraphic::SetManual(bool manual) {
    if (std::exchange(manual_, manual) == manual || !IsActiveAndEnabled()) return;
    manual ? FrameList<SkeletonGraphic>::Remove(*this) : FrameList<SkeletonGraphic>::Add(*this);
}

}  // namespace engine
