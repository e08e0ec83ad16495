// A small scene in space, drawn into a texture that a RawImage shows:
//
//     Stage stage(1024, 1024);
//     image.SetTexture(stage.Picture());
//     image.SetTextureRect(stage.Draw(*rig, {.target = {0, 0.5f, 0}, .pitch = 56, .part = {-2, -2, 4, 4}}));
//
// What is seen are the solids below the given object, its own place and activity left out. x is right, y up
// and z away from the viewer; there is no perspective. The drawing itself is done when a window shows the
// texture, and only after something has moved.
//
// A shader for bodies is a function like that of a graphic (Shader.h). Its colour, with straight alpha, may
// use:
//     vec2 uv, vec3 normal   of the surface, as it stands on the stage
//     vec3 facing            the same in the body's own space, from which mat4 place leads to the stage
//     vec3 light             the way towards the light
// Its textures are their colours times their alpha. With a property _Grow the surface lies so many pixels
// further out, with _Inside one sees the far side from within: both together draw an outline. With _Blend it
// is drawn after all others, and hides nothing.
#pragma once
#include <memory>

#include "engine/core/Vectors.h"
#include "engine/render/Texture.h"

namespace engine {

class SceneObject;

struct StageCamera {
    Vector3 target{0, 0, 0};  // what it looks at
    float pitch = 0;          // how far it looks down, in degrees
    Rect part;                // what it sees of the plane through the target, which lies at 0 0
    float density = 100;      // pixels for one unit; fewer when the texture is too small
    float line = 0.01f;       // how thick a line of 1 is
    float depth = 20;         // so far before and behind the target
    Vector3 light{-0.2932f, 0.8377f, 0.4607f};  // the way towards it
};

class Stage {
public:
    Stage(int width, int height);

    const std::shared_ptr<Texture>& Picture() const { return picture_; }

    // Gives back which part of the texture it fills, in coordinates from 0 to 1.
    Rect Draw(const SceneObject& root, const StageCamera& camera);
    void Clear();

private:
    std::shared_ptr<Texture> picture_;
};

}  // namespace engine
