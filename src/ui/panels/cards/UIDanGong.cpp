// A player's piece is shot to another square.
#include "game/model/PlayerData.h"
#include "ui/panels/cards/CuedPresentation.h"
#include "ui/panels/cards/UIDanGongParam.h"

namespace Zantor {

// Show picks the animation by the player's role and hands it to Play together with the board's
// lights; the cue list given in the constructor is the same for every role.
class UIDanGong : public CuedPresentation<UIDanGongParam> {
public:
    static constexpr float DurationSeconds = 3.8f;
    static constexpr const char* SlingshotSoundPath = "Assets/Sounds/short/slingshot.wav";

    // The cues stand in rising order, and the last one, fx_end at 3.8, falls on DurationSeconds.
    // Whoever changes one of the two has to change the other.
    UIDanGong()
        : CuedPresentation({SlingshotSoundPath,
                            1,
                            {{"target_lock", 0.4f},
                             {"pull_start", 0.62f},
                             {"release", 1.58f},
                             {"hit", 2.08f},
                             {"piece_land", 2.5f},
                             {"fx_fade", 3.22f},
                             {"fx_end", 3.8f}},
                            DurationSeconds}) {}

    // A role without a case of its own gets the blue slingshot, so an unknown id still yields a
    // name.
    static std::string GetAnimationName(int roleId) {
        switch (roleId) {
            case RoleId::JumpFrog:
                return "slingshot_green";
            case RoleId::BombDuck:
                return "slingshot_yellow";
            case RoleId::CrazyOctopus:
                return "slingshot_pink";
            default:
                return "slingshot_blue";
        }
    }

protected:
    void Show() override {
        const auto& player = param->player;
        // The role and the lights both need the player, so his absence has to end the showing
        // before either is touched.
        if (!player) {
            engine::LogWarning("[UIDanGong] Missing caster data.");
            return CloseSelf();
        }
        const std::string animation = GetAnimationName(player->roleId);
        Play(animation, "[UIDanGong] Missing " + animation + "; using fallback light timeline.",
             LedSequenceRunner::StartSlingshotPresentation(player, param->targetSquare), "slingshot_start");
    }
};
ZANTOR_CLASS(UIDanGong, "UIDanGong");

}  // namespace Zantor
