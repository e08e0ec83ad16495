// Where a player chooses from a row: he stands beside it and asks. The piece of the same name, which also has
// the three buttons:
//
//     frame->Ask(player, "Who gets it?");
//     frame->Say(card->description);            // whenever he has something else to say
#pragma once
#include <memory>
#include <string>

#include "engine/scene/Component.h"

namespace engine {
class SceneObject;
class Text;
}  // namespace engine

namespace Zantor {

struct PlayerData;
class RoleSpinePlayer;

class ChoiceFrame : public engine::Component {
public:
    void Ask(const std::shared_ptr<PlayerData>& player, const std::string& question);
    void Say(const std::string& text);

    void Bind(engine::Binder& bind) override;
    void OnUpdate() override;

private:
    engine::Ref<engine::SceneObject> who;  // he and his bubble
    engine::Ref<RoleSpinePlayer> asker;
    engine::Ref<engine::Text> question;
    float largest = 60;   // letters
    float tallest = 288;  // the room that his words have above him
};

}  // namespace Zantor
