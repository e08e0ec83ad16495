// Shows a sprite in its rectangle; without one a plain area of its colour.
#pragma once
#include <memory>

#include "engine/render/Sprite.h"
#include "engine/ui/Graphic.h"

namespace engine {

enum class ImageType {
    Simple,  // stretched over the rectangle
    Sliced,  // the sprite's borders keep their size
    Filled,  // a part of it
};
enum class FillMethod { Horizontal, Vertical, Radial };

class Image : public Graphic {
public:
    const std::shared_ptr<Sprite>& GetSprite() const { return sprite_; }
    void SetSprite(std::shared_ptr<Sprite> sprite);
    // Shown in place of the sprite while there is one.
    void SetOverrideSprite(std::shared_ptr<Sprite> sprite);
    const std::shared_ptr<Sprite>& ActiveSprite() const {
        return overrideSprite_ ? overrideSprite_ : sprite_;
    }

    ImageType Type() const { return type_; }
    void SetType(ImageType type);

    // Filled images: from the left, from below, or clockwise from the top; reversed from the other side.
    float FillAmount() const { return fillAmount_; }
    void SetFillAmount(float amount);  // kept within 0 and 1
    FillMethod Fill() const { return fillMethod_; }
    void SetFill(FillMethod method, bool reversed = false);

    bool KeepAspect() const { return keepAspect_; }  // simple and filled images
    void SetKeepAspect(bool keep);
    void SetNativeSize();  // the rectangle becomes as large as the sprite

    // The sprite's pixels for one unit: 2 draws borders at half their size.
    void SetPixelsPerUnit(float pixels);

    // Where the sprite is really drawn, in the space of the rectangle.
    Rect DrawnRect() const;
    // By how much borders are drawn smaller or larger than in the sprite: less than 1 where they would not
    // fit.
    float BorderScale() const;

    void BuildMesh(Mesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override;
    float PreferredWidth() override;
    float PreferredHeight(float width) override;
    void Bind(Binder& bind) override;

private:
    void SpriteChanged(const std::shared_ptr<Sprite>& before);
    void BuildSliced(Mesh& mesh, const Sprite& sprite) const;
    void BuildFilled(Mesh& mesh, const Rect& place, const Rect& uv) const;

    std::shared_ptr<Sprite> sprite_, overrideSprite_;
    ImageType type_ = ImageType::Simple;
    FillMethod fillMethod_ = FillMethod::Horizontal;
    bool fillReversed_ = false;
    bool keepAspect_ = false;
    float fillAmount_ = 1;
    float pixelsPerUnit_ = 1;
};

}  // namespace engine
