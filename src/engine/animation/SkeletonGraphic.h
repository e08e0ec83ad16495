// Shows a figure on a canvas and plays its animations:
//
//     <Skeleton name="role" at="1288 299" size="420 490" data="Assets/.../spineAnim.asset" animation="idle"
//     loop="true"/>
//
//     role->SetData(Catalogue::Load<SkeletonData>(address).Result());
//     role->Tracks().Set(0, "happy", false);
//     role->Tracks().Queue(0, "idle", true);
//
// The figure fits into the rectangle and stands in the middle of its lower edge. With fits="false" it has the
// size of its drawing and stands on the rectangle's pivot.
#pragma once
#include <memory>
#include <string>

#include "engine/animation/Skeleton.h"
#include "engine/animation/SkeletonTracks.h"
#include "engine/ui/Graphic.h"

namespace engine {

class SkeletonGraphic : public Graphic {
public:
    const std::shared_ptr<SkeletonData>& Data() const { return data_; }
    void SetData(std::shared_ptr<SkeletonData> data);  // starts anew when it is another one

    // Makes the figure out of the data and the starting values below. One that is there already is kept,
    // unless it is to be made anew; listeners of the tracks stay in any case. False without data.
    bool Initialize(bool anew = false);

    // None before it was initialised.
    Skeleton* Figure() const { return figure_.get(); }
    SkeletonTracks& Tracks() const { return *tracks_; }

    const std::string& StartingAnimation() const { return startingAnimation_; }
    void SetStartingAnimation(std::string name, bool loop);
    void SetStartingSkin(std::string name) { startingSkin_ = std::move(name); }

    float TimeScale() const { return timeScale_; }
    void SetTimeScale(float scale) { timeScale_ = scale; }
    bool IsFrozen() const { return frozen_; }  // neither moves nor is built again
    void SetFrozen(bool frozen) { frozen_ = frozen; }
    bool IsUnscaled() const { return unscaled_; }  // runs on unscaled time
    void SetUnscaled(bool unscaled) { unscaled_ = unscaled; }
    void SetManual(bool manual);
    bool Fits() const { return fits_; }
    void SetFits(bool fits);

    // Moves on and poses the figure, so that nothing older is drawn from now on. Of 0 seconds: shows what was
    // just changed.
    void Advance(float seconds);

    // Where the figure's own (0, 0) and units lie in the rectangle's space.
    Vector2 FigureOffset() const;
    float FigureScale() const;

    void BuildMesh(Mesh& mesh) override;
    bool FadesAsOne() const override { return true; }
    std::shared_ptr<Texture> MainTexture() const override;
    float PreferredWidth() override;
    float PreferredHeight(float width) override;
    void Bind(Binder& bind) override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;

private:
    std::shared_ptr<SkeletonData> data_;
    std::shared_ptr<Skeleton> figure_;
    std::shared_ptr<SkeletonTracks> tracks_ = std::make_shared<SkeletonTracks>();
    std::string startingAnimation_, startingSkin_;
    float timeScale_ = 1;
    bool startingLoop_ = false, frozen_ = false, unscaled_ = false, manual_ = false, fits_ = true;
};

}  // namespace engine
