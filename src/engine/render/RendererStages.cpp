// Bodies in space, each stage into its texture.
#include <GLES3/gl3.h>

#include <algorithm>
#include <cstddef>

#include "engine/render/Renderer.h"
#include "engine/render/StageDrawing.h"

namespace engine {
namespace {

// OpenGL ES 3 promises at least four samples for the colour and depth formats used here.
constexpr int Samples = 4;  // for a pixel

// The three locations must match the attribute numbers in Upload. Growth is added after place and
// along a normal of length one, so a body's own scale doesn't change how far it grows.
constexpr const char* VertexShader = R"(#version 300 es
layout(location = 0) in vec3 aPlace;
layout(location = 1) in vec3 aNormal;
layout(location = 2) in vec2 aUv;
uniform mat4 place;
uniform mat4 camera;
uniform float grow;
out vec2 uv;
out vec3 normal;
out vec3 facing;
void main() {
    uv = aUv;
    facing = aNormal;
    normal = normalize(mat3(place) * aNormal);
    gl_Position = camera * (place * vec4(aPlace, 1.0) + vec4(normal * grow, 0.0));
}
)";

// The shader's own text follows and has to define Paint(). With highp, place has the same
// precision as in the vertex shader, without which the two wouldn't link.
constexpr const char* FragmentStart = R"(#version 300 es
precision highp float;
in vec2 uv;
in vec3 normal;
in vec3 facing;
out vec4 result;
uniform mat4 place;
uniform vec3 light;
)";

}  // namespace

// DrawStage clears the mark first, so a texture found in several batches is drawn once.
void Renderer::DrawStages(const Drawing& drawing) {
    for (const Drawing::Batch& batch : drawing.batches)
        for (int i = 0; i < batch.textureCount; ++i)
            if (batch.textures[i]->stageDirty_) DrawStage(*batch.textures[i]);
}

// Draws the bodies into the shared multisampled room, then resolves its corner into the texture's
// own card. The texture must have a stage.
void Renderer::DrawStage(Texture& texture) {
    const StageDrawing& stage = *texture.stage_;
    texture.stageDirty_ = false;
    const unsigned card = StageCard(texture);
    auto& room = stageRoom_;
    // The room only grows, each side for itself: one of 512 by 256 that meets a stage of 300 by
    // 400 becomes 512 by 400.
    if (stage.width > room.width || stage.height > room.height) {
        room.width = std::max(room.width, stage.width);
        room.height = std::max(room.height, stage.height);
        if (!room.frame) {
            glGenFramebuffers(1, &room.frame);
            glGenRenderbuffers(1, &room.color);
            glGenRenderbuffers(1, &room.depth);
            glGenFramebuffers(1, &stageFrame_);
        }
        glBindFramebuffer(GL_FRAMEBUFFER, room.frame);
        auto make = [&](unsigned buffer, unsigned format, unsigned place) {
            glBindRenderbuffer(GL_RENDERBUFFER, buffer);
            glRenderbufferStorageMultisample(GL_RENDERBUFFER, Samples, format, room.width, room.height);
            glFramebufferRenderbuffer(GL_FRAMEBUFFER, place, GL_RENDERBUFFER, buffer);
        };
        make(room.color, GL_RGBA8, GL_COLOR_ATTACHMENT0);
        make(room.depth, GL_DEPTH_COMPONENT24, GL_DEPTH_ATTACHMENT);
    }

    glBindFramebuffer(GL_FRAMEBUFFER, room.frame);
    glViewport(0, 0, stage.width, stage.height);
    glEnable(GL_SCISSOR_TEST);
    // The viewport doesn't limit glClear, but the scissor does, so only the stage's corner of the
    // room is cleared.
    glScissor(0, 0, stage.width, stage.height);
    // Clearing depth obeys this mask, so it must be on first.
    glDepthMask(GL_TRUE);
    glClearColor(0, 0, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    glEnable(GL_DEPTH_TEST);
    glEnable(GL_CULL_FACE);
    glFrontFace(GL_CW);
    glEnable(GL_BLEND);
    glBlendEquation(GL_FUNC_ADD);
    // Colours end up multiplied by their alpha: red 1 with alpha 0.5 over the empty ground leaves
    // red 0.5 and alpha 0.5.
    glBlendFuncSeparate(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_ONE, GL_ONE_MINUS_SRC_ALPHA);
    // Bodies that blend come second, in the stage's order. They are tested against the depth of
    // the others but write none, so they don't hide each other.
    for (const bool blends : {false, true}) {
        glDepthMask(!blends);
        for (const StageDrawing::Body& body : stage.bodies) {
            const Material& material = *body.material;
            if ((material.GetFloat("_Blend") != 0) != blends) continue;
            const Program& program = SolidProgramFor(material.GetShader());
            // A uniform that the linked program doesn't use gives -1, which glUniform calls
            // ignore.
            auto place = [&](const char* name) { return glGetUniformLocation(program.number, name); };
            // Must come before the uniforms, which go to the program in use.
            glUseProgram(program.number);
            glUniformMatrix4fv(place("place"), 1, GL_FALSE, &body.place[0][0]);
            glUniformMatrix4fv(place("camera"), 1, GL_FALSE, &stage.camera[0][0]);
            glUniform1f(place("grow"), material.GetFloat("_Grow") * stage.line);
            glUniform3fv(place("light"), 1, &stage.light.x);
            SetProperties(program, material, 0);
            glCullFace(material.GetFloat("_Inside") != 0 ? GL_FRONT : GL_BACK);
            glBindVertexArray(Upload(body.mesh));
            glDrawElements(GL_TRIANGLES, static_cast<int>(body.mesh->triangles.size()), GL_UNSIGNED_INT,
                           nullptr);
        }
    }
    glBindVertexArray(0);
    // The second pass left this off.
    glDepthMask(GL_TRUE);
    glDisable(GL_DEPTH_TEST);
    glDisable(GL_CULL_FACE);
    glDisable(GL_SCISSOR_TEST);

    // Only the drawing side changes; the room stays bound for reading. A multisampled blit needs
    // equal rectangles on both sides.
    glBindFramebuffer(GL_DRAW_FRAMEBUFFER, stageFrame_);
    glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, card, 0);
    glBlitFramebuffer(0, 0, stage.width, stage.height, 0, 0, stage.width, stage.height, GL_COLOR_BUFFER_BIT,
                      GL_NEAREST);
}

unsigned Renderer::StageCard(Texture& texture) {
    if (texture.cards_[0]) return texture.cards_[0];
    glGenTextures(1, &texture.cards_[0]);
    // The last of the sixteen units OpenGL ES 3 promises, so textures bound to the lower ones
    // stay.
    glActiveTexture(GL_TEXTURE0 + 15);
    glBindTexture(GL_TEXTURE_2D, texture.cards_[0]);
    glTexStorage2D(GL_TEXTURE_2D, 1, GL_RGBA8, texture.width_, texture.height_);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_LINEAR);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
    glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
    return texture.cards_[0];
}

const Renderer::Program& Renderer::SolidProgramFor(const std::shared_ptr<const Shader>& shader) {
    // The key is a bare pointer; the entry's shared pointer keeps the shader alive, so its address
    // can't pass to another.
    Program& program = solidPrograms_[shader.get()];
    if (program.number) return program;
    program.shader = shader;
    program.number =
        Link(VertexShader, FragmentStart + shader->Text() + "\nvoid main() { result = Paint(); }\n",
             shader->Name());
    // Kept in the order of Properties().
    for (const Shader::Property& property : shader->Properties())
        program.places.push_back(glGetUniformLocation(program.number, property.name.c_str()));
    return program;
}

unsigned Renderer::Upload(const std::shared_ptr<const SolidMesh>& mesh) {
    // The key shares ownership, so a mesh lives as long as its entry and is sent once.
    Solids& buffers = solids_[mesh];
    if (buffers.array) return buffers.array;
    using Corner = SolidMesh::Corner;
    glGenVertexArrays(1, &buffers.array);
    glGenBuffers(1, &buffers.corners);
    glGenBuffers(1, &buffers.indices);
    // Bound before the rest, because the vertex array remembers the index buffer and the
    // attributes.
    glBindVertexArray(buffers.array);
    auto send = [](unsigned target, unsigned buffer, const auto& data) {
        glBindBuffer(target, buffer);
        glBufferData(target, static_cast<GLsizeiptr>(data.size() * sizeof data[0]), data.data(),
                     GL_STATIC_DRAW);
    };
    send(GL_ARRAY_BUFFER, buffers.corners, mesh->corners);
    send(GL_ELEMENT_ARRAY_BUFFER, buffers.indices, mesh->triangles);
    auto attribute = [](unsigned number, int count, std::size_t offset) {
        // OpenGL takes places in its buffers as pointers.
        glVertexAttribPointer(number, count, GL_FLOAT, GL_FALSE, sizeof(Corner),
                              reinterpret_cast<const void*>(offset));  // NOLINT(performance-no-int-to-ptr)
        glEnableVertexAttribArray(number);
    };
    // Each attribute takes its data from the corner buffer, which is still bound, as the index
    // buffer has a target of its own.
    attribute(0, 3, offsetof(Corner, place));
    attribute(1, 3, offsetof(Corner, normal));
    attribute(2, 2, offsetof(Corner, uv));
    return buffers.array;
}

}  // namespace engine
