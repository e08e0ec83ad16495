#include "../build_assets/Samples.h"
#include "engine/assets/Catalogue.h"
#include "engine/core/EnumName.h"
#include "engine/media/AudioClip.h"
#include "Findings.h"
#include "foundation/config/ConfigMgr.h"
#include "foundation/sound/SoundMgr.h"

using namespace Zantor;

namespace {

class Sounds {
public:
    explicit Sounds(Findings& findings) : findings_(findings) {}

    void Check(const std::string& address, const std::string& whoNamesIt) {
        findings_.Check(engine::Catalogue::Exists<engine::AudioClip>(address), "{0} has no sound {1}",
                        whoNamesIt, address);
    }
    // In both languages, too.
    void CheckSpoken(const std::string& address, const std::string& whoNamesIt) {
        Check(address, whoNamesIt);
        if (SoundPath::MayBeEnglish(address)) Check(SoundPath::GetEnglishPath(address), whoNamesIt);
    }

private:
    Findings& findings_;
};

template <class Enum, class Work>
void ForEach(Work work) {
    for (int i = 0; i <= engine::EnumRange<Enum>::Last; ++i)
        if (const auto value = static_cast<Enum>(i); !engine::EnumName(value).empty()) work(value);
}

void CheckRole(Sounds& sounds, const RoleItem& role) {
    const std::string who = "role " + role.icon;
    ForEach<RoleVoiceEvent>([&](RoleVoiceEvent event) {
        for (auto& address : SoundPath::Roles::GetEventSounds(role.soundName, event))
            sounds.CheckSpoken(address, who);
    });
    sounds.CheckSpoken(SoundPath::Roles::GetRoleSound(role.soundName, "beidong"), who);
    sounds.CheckSpoken("Assets/Sounds/roleSkill/" + role.icon + ".mp3", who);
    for (auto& card : ConfigMgr::Instance()->mCardList->Cards)
        sounds.CheckSpoken(SoundPath::Roles::GetRoleCardSound(role.soundName, card.useSound), who);
}

// No voice is drowned by the usual effect, and one of each together hardly ever clips.
void CheckLevel(Findings& findings, const std::string& address) {
    constexpr double Softest = -25, Loudest = -15.5;  // voices; short words vary most
    constexpr float HighestPeak = 0.72f;
    const Samples sound = Samples::Load(engine::Catalogue::Find(address)->file);
    const double loudness = sound.Loudness();
    findings.Check(sound.Peak() < HighestPeak, "{0} has a peak of {1:F2}", address, sound.Peak());
    const bool isEffect =
        address.starts_with("Assets/Sounds/short/") || address.starts_with("Assets/Sounds/cards/");
    findings.Check(isEffect ? loudness < -20 : loudness > Softest && loudness < Loudest,
                   "{0} is as loud as {1:F1} dB", address, loudness);
}

}  // namespace

void CheckSounds(Findings& findings) {
    Sounds sounds(findings);
    ForEach<ShortSound>(
        [&](ShortSound sound) { sounds.Check(SoundMgr::GetShortSoundPath(sound), "ShortSound"); });
    ForEach<SystemVoice>(
        [&](SystemVoice voice) { sounds.CheckSpoken(SoundMgr::GetSystemVoicePath(voice), "SystemVoice"); });
    for (const char* voice : {SoundPath::Systems::RobotGoto, SoundPath::Systems::RobotRound})
        sounds.CheckSpoken(voice, "SystemVoice");

    const ConfigMgr& config = *ConfigMgr::Instance();
    for (auto& square : config.mPlotItemList->PlotItems)
        sounds.CheckSpoken(SoundPath::Plots::GetPlotSound(square.sound), "square " + square.icon);
    for (auto& role : config.mRoleList->Roles) CheckRole(sounds, role);
    for (int guide = 1; guide <= 6; ++guide)
        if (const GuideItem* item = config.GetGuideItem(guide); item && !item->sound.empty())
            sounds.CheckSpoken("Assets/Sounds/guide/" + item->sound + ".mp3",
                               "guide " + std::to_string(guide));

    // What is spoken or played can be read, and nobody has to wait for a whole minute.
    for (const std::string& address : engine::Catalogue::Addresses()) {
        if (!address.starts_with(SoundPath::Root)) continue;
        const auto clip = engine::Catalogue::Load<engine::AudioClip>(address).Result();
        findings.Check(clip != nullptr, "{0} can't be read", address);
        if (!clip || address.starts_with("Assets/Sounds/bgms/")) continue;
        findings.Check(clip->Length() > 0.1 && clip->Length() < 15, "{0} lasts {1:F1} s", address,
                       clip->Length());
        CheckLevel(findings, address);
    }
}
