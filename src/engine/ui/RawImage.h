// Shows a texture, or a part of it.
#pragma once
#include <memory>

#include "engine/ui/Graphic.h"

namespace engine {

class RawImage : public Graphic {
public:
    const std::shared_ptr<Texture>& GetTexture() const { return texture_; }
    void SetTexture(std::shared_ptr<Texture> texture);
    const Rect& TextureRect() const { return textureRect_; }  // in coordinates from 0 to 1
    void SetTextureRect(const Rect& rect);

    void BuildMesh(Mesh& mesh) override;
    std::shared_ptr<Texture> MainTexture() const override { return texture_; }
    float PreferredWidth() override;
    float PreferredHeight(float width) override;
    void Bind(Binder& bind) override;

private:
    std::shared_ptr<Texture> texture_;
    Rect textureRect_{0, 0, 1, 1};
};

}  // namespace engine
