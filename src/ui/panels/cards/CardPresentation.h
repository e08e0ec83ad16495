// How a card is shown: which figure plays it, and what is heard with it. The figures are drawn; these records
// say who plays what, one file for each card below Assets/Configs/CardPresentations/.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "engine/scene/Binder.h"
#include "game/GameTypes.h"

namespace Zantor {

enum class TextLanguage;

// What is heard at an event named "sfx" of an animation. An event that fires several times in the same words
// is told apart by its occurrence, counted from 0.
struct CardEventSound {
    std::string animationName;
    std::string cue;  // the event's text
    int index = 0;    // the event's number
    int occurrence = 0;
    std::string clip;
    float volume = 1;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("animationName", animationName);
        visit("cue", cue);
        visit("index", index);
        visit("occurrence", occurrence);
        visit("clip", clip);
        visit("volume", volume);
    }
    void Bind(engine::Binder& bind) { Members(bind); }
};

struct CardPresentation {
    CardType cardType{};
    std::string skeletonData;  // addresses
    std::string animationName, englishAnimationName;
    std::string skinName, englishSkinName;
    std::vector<std::string> followingAnimations;
    std::vector<std::string> followingAnimationStartCues;  // empty: each starts at the end of the one before
    std::string soundPath;
    std::vector<CardEventSound> eventSounds;

    const std::string& GetAnimationName(TextLanguage language) const;
    const std::string& GetSkinName(TextLanguage language) const;
    // Event sounds are named after the animation that both languages share.
    const std::string& GetSoundAnimationName(const std::string& playing) const;

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("cardType", cardType);
        visit("skeletonData", skeletonData);
        visit("animationName", animationName);
        visit("englishAnimationName", englishAnimationName);
        visit("skinName", skinName);
        visit("englishSkinName", englishSkinName);
        visit("followingAnimations", followingAnimations);
        visit("followingAnimationStartCues", followingAnimationStartCues);
        visit("soundPath", soundPath);
        visit("eventSounds", eventSounds);
    }
    void Bind(engine::Binder& bind) { Members(bind); }
};

struct CardPresentationAsset {
    CardPresentation presentation;

    static std::string Address(CardType cardType, bool roadblockTrigger);

    template <class Visitor>
    void Members(Visitor& visit) {
        visit("presentation", presentation);
    }
};

}  // namespace Zantor
