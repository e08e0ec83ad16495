#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "engine/animation/SkeletonData.h"
#include "engine/assets/Catalogue.h"
#include "engine/media/AudioClip.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"
#include "ui/panels/cards/CardPresentation.h"
#include "ui/panels/cards/UICardSpinePresentation.h"

using engine::Catalogue;
using engine::SkeletonData;
using namespace Zantor;

namespace {

const std::string Spine = "Assets/Arts/Animation/Spine/", Ending = "_SkeletonData.asset";

// What the code plays by name. Where it steers the board's lights by the animation, the events stand at these
// seconds; where only the length counts, it is told, and 0 leaves both to the drawing.
struct Played {
    const char* figure;
    std::vector<std::string> animations;
    float seconds = 0;
    std::vector<std::pair<const char*, float>> events;
};

const std::vector<Played> AllPlayed{
    // clang-format off
    {"magic/magic", {"magic"}},
    {"alert/alert", {"alert"}},
    {"stamp/stamp", {"stamp"}},
    {"use_card/use_card", {"block", "close", "balance", "money_bag", "free_car"}},
    {"missile/missile", {"missile"}, 0,
     {{"target_lock", 0.1333f}, {"missile_launch", 0.8f}, {"hit", 2.2f}, {"fx_fade", 3.6f}}},
    {"bomb/bomb", {"bomb"}, 0, {{"throw", 0.1f}, {"land", 0.46f}, {"boom", 1.1f}, {"fx_fade", 1.58f}}},
    {"meteor/meteor", {"meteor"}, 0, {{"meteor_spawn", 1.02f}, {"hit", 2.18f}, {"fx_fade", 3.92f}}},
    {"tornado/tornado", {"tornado"}, 6.98f,
     {{"funnel_descend", 0.95f}, {"funnel_touch", 1.5f}, {"thunder", 1.52f}, {"surge", 2.85f}, {"thunder", 2.86f},
      {"surge", 4.05f}, {"thunder", 4.06f}, {"thunder", 4.18f}, {"funnel_lift", 5.05f}, {"storm_end", 6.25f}}},
    {"slingshot/slingshot", {"slingshot_green", "slingshot_yellow", "slingshot_pink", "slingshot_blue"}, 3.8f,
     {{"target_lock", 0.4f}, {"pull_start", 0.62f}, {"release", 1.58f}, {"hit", 2.08f}, {"piece_land", 2.5f},
      {"fx_fade", 3.22f}, {"fx_end", 3.8f}}},
    {"blizzard/blizzard", {"blizzard"}, 6.6f},
    {"treasure_map/treasure_map", {"treasure_map"}, 5},
    {"fate_coin/fate_coin", {"fate_coin"}, 4},
    {"compass/compass", {"compass"}, 3.4f},
    {"bomb_use/bomb_use",
     {"bomb_appear", "timing_idle", "mine_appear", "mine_idle", "TNT_appear", "TNT_idle", "explode"}},
    {"duck_barrel/duck_barrel", {"appear", "explode"}},
    {"prison_gate/prison_gate", {"close", "open"}, 1.5f},
    {"prison_bars/prison_bars", {"close", "open"}, 1.5f},
    {"roleWin/tiaotiaowa_vA_4s/frog_celebrate", {"celebrate"}, 4},
    {"roleWin/dandanya_vB_4s/bomb_juggle", {"bomb_juggle"}, 4},
    {"roleWin/fengzhangyu/octopus_victory", {"victory_loop"}, 4},
    {"roleWin/haiketu/hacker_celebrate", {"celebrate"}, 4},
    {"cards/chaonengtantiao/ChaoNengTanTiaoCard", {"idle"}},
    {"cards/yidongzhadan/YiDongZhaDanCard", {"idle"}},
    {"cards/bafanglaicai/BaFangLaiCaiCard", {"idle"}},
    {"cards/xitongruqin/XiTongRuQinCard", {"idle"}},
    // clang-format on
};

bool Close(float a, float b) {
    return std::abs(a - b) < 0.005f;
}

class Figures {
public:
    explicit Figures(Findings& findings) : findings_(findings) {
        for (const std::string& address : Catalogue::Addresses())
            if (address.ends_with(Ending) || address.ends_with("/spineAnim.asset")) {
                figures_[address] = Catalogue::Load<SkeletonData>(address).Result();
                findings.Check(figures_[address] != nullptr, "the figure {0} can't be read", address);
            }
    }

    const engine::SkeletonAnimation* Animation(const std::string& figure, const std::string& name,
                                               const std::string& whoNamesIt) {
        const auto found = figures_.find(figure);
        findings_.Check(found != figures_.end(), "{0} has no figure {1}", whoNamesIt, figure);
        if (found == figures_.end() || !found->second) return nullptr;
        const engine::SkeletonAnimation* animation = found->second->FindAnimation(name);
        findings_.Check(animation, "{0} has no animation {1}, named by {2}", figure, name, whoNamesIt);
        return animation;
    }

    void Check(const Played& played) {
        for (const std::string& name : played.animations) {
            const auto* animation = Animation(Spine + played.figure + Ending, name, "the code");
            if (!animation) continue;
            findings_.Check(played.seconds == 0 || Close(animation->seconds, played.seconds),
                            "{0} lasts {1} s, but {2} are meant", name, animation->seconds, played.seconds);
            if (played.events.empty()) continue;
            const bool same =
                std::ranges::equal(animation->events, played.events, [](auto& event, auto& meant) {
                    return event.name == meant.first && Close(event.time, meant.second);
                });
            findings_.Check(same, "the events of {0} are not those that the board's lights follow", name);
        }
    }

    void Check(const CardPresentation& record, const std::string& file) {
        std::vector<std::string> animations{record.animationName};
        if (!record.englishAnimationName.empty()) animations.push_back(record.englishAnimationName);
        if (record.cardType == CardType::Follow) {
            animations.clear();
            for (const char* chaser : Roles)
                for (const char* chased : Roles)
                    if (chaser != chased) animations.push_back(std::string("chase_") + chaser + "_" + chased);
        }
        animations.insert(animations.end(), record.followingAnimations.begin(),
                          record.followingAnimations.end());
        for (const std::string& name : animations) Animation(record.skeletonData, name, file);
        std::vector<std::string> sounds{record.soundPath};
        for (const CardEventSound& sound : record.eventSounds) sounds.push_back(sound.clip);
        for (const std::string& sound : sounds)
            findings_.Check(Catalogue::Exists<engine::AudioClip>(sound), "{0} has no sound {1}", file, sound);
    }

private:
    static constexpr const char* Roles[] = {"frog", "duck", "octopus", "rabbit"};

    Findings& findings_;
    std::map<std::string, std::shared_ptr<SkeletonData>> figures_;
};

}  // namespace

void CheckFigures(Findings& findings) {
    Figures figures(findings);
    for (const Played& played : AllPlayed) figures.Check(played);
    for (const char* role : {"tiaotiaowa", "dandanya", "fengzhangyu", "haiketu"})
        for (const char* mood : {"idle", "move", "happy", "happy2", "sad"})
            figures.Animation(Spine + "Role/" + role + "/spineAnim.asset", mood, "every panel");

    const auto checkRecord = [&](CardType card, bool roadblockTrigger) {
        const std::string address = CardPresentationAsset::Address(card, roadblockTrigger);
        const auto asset = Catalogue::Load<CardPresentationAsset>(address).Result();
        findings.Check(asset && asset->presentation.cardType == card,
                       "{0} is no presentation of the card {1}", address, card);
        if (asset) figures.Check(asset->presentation, address);
    };
    checkRecord(CardType::LuZhang, true);
    checkRecord(CardType::Pet, false);
    checkRecord(static_cast<CardType>(1002), false);
    for (auto& card : ConfigMgr::Instance()->mCardList->Cards)
        if (const auto type = static_cast<CardType>(card.id);
            card.weight > 0 && UICardSpinePresentation::Supports(type))
            checkRecord(type, false);
}
