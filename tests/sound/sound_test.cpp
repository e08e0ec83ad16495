#include "engine/core/Preferences.h"
#include "engine/scene/Scene.h"
#include "foundation/Localization.h"
#include "foundation/PrefsName.h"
#include "sound/SoundTest.h"
#include "ui/panels/cards/PresentationSound.h"

using namespace engine;
using namespace Zantor;
using testing::ElementsAre;

// The music's volume, as it is heard.
class MusicTest : public SoundTest {
protected:
    MusicTest() {
        Clip("first", 10);
        Clip("second", 10);
        Clip("third", 10);
        Clip("Assets/Sounds/systems/voice.mp3", 1);
    }
    AudioSource& source = *sound.Object().Get<AudioSource>();
};

TEST_F(MusicTest, PlaysOneTrackTheLastOneAskedFor) {
    sound.PlayMusic("first");
    sound.PlayMusic("second");
    StepFor(0.1);
    EXPECT_THAT(Heard(), ElementsAre("second"));
    EXPECT_EQ(sound.GetCurrentMusicPath(), "second");

    StepFor(2);
    sound.PlayMusic("second");   // goes on
    sound.PlayMusic("missing");  // changes nothing
    StepFor(0.1);
    EXPECT_GT(source.Position(), 2);
    EXPECT_EQ(sound.GetCurrentMusicPath(), "second");

    sound.PlayMusic("third");
    sound.StopMusic();  // before it was loaded
    StepFor(0.1);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_THAT(Heard(), ElementsAre("second!"));
}

TEST_F(MusicTest, IsSofterWhileSomebodySpeaks) {
    sound.PlayMusic("first");
    StepFor(0.1);
    EXPECT_FLOAT_EQ(source.Volume(), 0.8f);
    sound.PlaySound("Assets/Sounds/systems/voice.mp3");
    EXPECT_FLOAT_EQ(source.Volume(), 0.28f);  // before its clip is there
    sound.SetGuideMusicDucking(this, true);
    EXPECT_FLOAT_EQ(source.Volume(), 0.4f);
    sound.SetTemporaryMusicMute(this, true);
    EXPECT_FLOAT_EQ(source.Volume(), 0);
    sound.SetTemporaryMusicMute(this, false);
    sound.SetGuideMusicDucking(this, false);
    EXPECT_FLOAT_EQ(source.Volume(), 0.28f);
    StepFor(1.1);
    EXPECT_FLOAT_EQ(source.Volume(), 0.28f);  // somebody else may speak now
    StepFor(0.2);
    EXPECT_FLOAT_EQ(source.Volume(), 0.8f);
    sound.PlaySound("Assets/Sounds/systems/missing.mp3");  // nobody speaks
    EXPECT_FLOAT_EQ(source.Volume(), 0.8f);
    sound.SetTemporaryMusicMute(this, true);
    sound.SetTemporaryMusicMute(this, false);
    EXPECT_FLOAT_EQ(source.Volume(), 0.28f);
    StepFor(0.3);
    EXPECT_FLOAT_EQ(source.Volume(), 0.8f);
    sound.ChangeMusicVolume(0.5f, false);
    EXPECT_FLOAT_EQ(source.Volume(), 0.4f);
}

TEST_F(MusicTest, StepsBackForAsLongAsAJingleIsHeard) {
    sound.PlayMusic("first");
    StepFor(0.1);
    const auto volumeAfter = [&](double seconds) {
        StepFor(seconds);
        return source.Volume();
    };
    PresentationSound jingle;
    for (int time = 0; time < 2; ++time) {
        RoutineHandle panel = sound.StartRoutine(jingle.PlayAboveMusic("second"));
        EXPECT_FLOAT_EQ(volumeAfter(9.8), 0.4f);
        if (time == 1) panel.Stop();  // it was closed
        EXPECT_FLOAT_EQ(volumeAfter(0.3), 0.8f);
    }
}

TEST_F(MusicTest, FadesFromOneTrackToTheNext) {
    sound.PlayMusic("first");
    StepFor(0.1);
    EXPECT_EQ(sound.ChangeMusicFadeInOut("second"), "first");
    StepFor(0.32);
    EXPECT_NEAR(source.Volume(), 0, 0.01);
    StepFor(0.7);
    EXPECT_FLOAT_EQ(source.Volume(), 0.8f);
    EXPECT_EQ(source.Clip()->Address(), "second");

    // One that is cut short names a track that never came; asking for it plays it all the same.
    sound.ChangeMusicFadeInOut("first");
    StepFor(0.1);
    sound.ChangeMusicFadeInOut("missing");
    EXPECT_EQ(sound.GetCurrentMusicPath(), "first");
    StepFor(1.2);
    sound.PlayMusic("first");
    StepFor(0.1);
    EXPECT_EQ(source.Clip()->Address(), "first");
}

TEST_F(MusicTest, ComesBackAfterBeingMuted) {
    sound.PlayMusic("first");
    StepFor(1);
    sound.ChangeMusicMute(true);
    EXPECT_FALSE(source.IsPlaying());
    sound.PlayMusic("second");
    StepFor(0.1);
    EXPECT_FALSE(source.IsPlaying());
    sound.ChangeMusicMute(false);
    StepFor(0.1);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_EQ(source.Clip()->Address(), "second");
}

class EffectTest : public SoundTest {
protected:
    EffectTest() { Clip("clip", 1); }
    std::vector<AudioSource*> Sources(bool enabled) {
        std::vector<AudioSource*> found;
        for (auto* source : Scene::App().FindComponents<AudioSource>())
            if (source->IsEnabled() == enabled && source != sound.Object().Get<AudioSource>())
                found.push_back(source);
        return found;
    }
};

TEST_F(EffectTest, TellsWhenASoundHasEnded) {
    sound.PlaySound("clip", 1, Note("sound"));
    sound.PlayShortSound("clip", 1, Note("short"));
    sound.PlayShortSound("missing", 1, Note("missing"));
    sound.PlayShortSound("", 1, Note("empty"));
    EXPECT_THAT(notes, ElementsAre("missing", "empty"));
    StepFor(0.9);
    EXPECT_EQ(notes.size(), 2u);
    StepFor(0.2);
    EXPECT_THAT(notes, ElementsAre("missing", "empty", "sound", "short"));
}

TEST_F(EffectTest, KeepsTwentyFiveIdleSources) {
    for (int i = 0; i < 30; ++i) sound.PlayShortSound("clip");
    StepFor(0.1);
    EXPECT_EQ(Sources(true).size(), 30u);
    StepFor(1.2);
    EXPECT_EQ(Sources(true).size(), 0u);
    EXPECT_EQ(Sources(false).size(), 25u);
    sound.PlayShortSound("clip");
    EXPECT_EQ(Sources(false).size(), 24u);
}

TEST_F(EffectTest, APausedEffectHasNotEnded) {
    sound.PlaySound("clip", 1, Note("end"), true);
    StepFor(0.5);
    sound.PauseAllSound();
    StepFor(5);
    EXPECT_TRUE(notes.empty());
    sound.CancelPauseAllSound();
    StepFor(0.3);
    EXPECT_TRUE(notes.empty());
    StepFor(0.3);
    EXPECT_THAT(notes, ElementsAre("end"));
}

TEST_F(EffectTest, HandsOutSourcesAndTakesThemBack) {
    SoundMgr::Source mine;
    sound.PlaySoundEx("clip", 0.6f, [&](SoundMgr::Source source) { mine = source; }, false, true);
    StepFor(3);
    ASSERT_TRUE(mine && mine->IsPlaying());
    EXPECT_FLOAT_EQ(mine->Volume(), 0.6f);
    sound.ChangeSoundVolume(0.5f);
    EXPECT_FLOAT_EQ(mine->Volume(), 0.5f);
    sound.RecycleAudioSource(mine);
    sound.RecycleAudioSource(mine);  // harmless
    EXPECT_FALSE(mine->IsPlaying());
    EXPECT_EQ(Sources(false).size(), 1u);
}

TEST_F(EffectTest, LoopsShortSounds) {
    Clip(SoundPath::Shorts::DiceRolling, 1);
    sound.PlayLoopShortSound(ShortSound::DiceRolling);
    sound.StopLoopShortSound(ShortSound::DiceRolling);  // before it was loaded
    StepFor(0.1);
    EXPECT_TRUE(Heard().empty());

    sound.PlayLoopShortSound(ShortSound::DiceRolling, 0.5f);
    StepFor(0.1);
    sound.PlayLoopShortSound(ShortSound::DiceRolling);
    StepFor(3);
    ASSERT_EQ(Sources(true).size(), 1u);
    AudioSource& source = *Sources(true)[0];
    for (auto [pitch, volume, expectedPitch, expectedVolume] :
         {std::tuple(0.0f, 0.25f, 0.05f, 0.25f), {5.0f, 2.0f, 3.0f, 1.0f}}) {
        sound.SetLoopShortSoundSpeed(ShortSound::DiceRolling, pitch, volume);
        EXPECT_FLOAT_EQ(source.Pitch(), expectedPitch);
        EXPECT_FLOAT_EQ(source.Volume(), expectedVolume);
    }
    sound.StopLoopShortSound(ShortSound::DiceRolling);
    EXPECT_EQ(Sources(true).size(), 0u);
    EXPECT_FLOAT_EQ(source.Pitch(), 1);
}

TEST_F(EffectTest, SpeaksTheLanguageOfTheApp) {
    Clip("Assets/Sounds/cards/both.mp3", 1);
    Clip("Assets/Sounds/cards/EN/both.mp3", 1);
    Clip("Assets/Sounds/cards/chinese.mp3", 1);
    Clip("Assets/Sounds/short/same.mp3", 1);
    Clip("Assets/Sounds/short/EN/same.mp3", 1);
    Localization::SetLanguage(TextLanguage::EN);
    for (const char* name : {"cards/both", "cards/chinese", "short/same"})
        sound.PlayShortSound("Assets/Sounds/" + std::string(name) + ".mp3");
    StepFor(0.1);
    std::vector<std::string> played;
    for (auto& one : Loudspeaker::Played()) played.push_back(one.address.substr(14));
    EXPECT_THAT(played,
                testing::UnorderedElementsAre("cards/EN/both.mp3", "cards/chinese.mp3", "short/same.mp3"));
}

TEST_F(EffectTest, RemembersTheSettings) {
    sound.SetVolume(0.3f, 0.4f);
    sound.ChangeMusicMute(true);
    sound.ChangeSoundMute(true);
    sound.Object().Destroy();
    SoundMgr& next = *SoundMgr::Instance();
    next.Init();
    EXPECT_FLOAT_EQ(next.GetMusicVolume(), 0.3f);
    EXPECT_FLOAT_EQ(next.GetSoundVolume(), 0.4f);
    EXPECT_TRUE(next.GetMusicMute() && next.GetSoundMute());
    next.PlayShortSound("clip");
    StepFor(0.1);
    EXPECT_EQ(Loudspeaker::Played().back().volume, 0);
}

TEST(SoundPathTest, FindsAPathForEveryName) {
    EXPECT_EQ(SoundMgr::GetShortSoundPath(ShortSound::DiceLanding), "Assets/Sounds/short/diceLanding.wav");
    EXPECT_EQ(SoundMgr::GetSystemVoicePath(SystemVoice::ZhuanXiang),
              "Assets/Sounds/systems/zhuanxiangRound.mp3");
    EXPECT_EQ(SoundMgr::GetSystemVoicePath(SystemVoice::ChargeSamePiece),
              "Assets/Sounds/systems/chargeSamePiece.mp3");
    for (int other : {-1, 22})
        EXPECT_EQ(SoundMgr::GetShortSoundPath(static_cast<ShortSound>(other)),
                  SoundPath::Shorts::ButtonConfirm);
    for (int other : {-1, 56})
        EXPECT_EQ(SoundMgr::GetSystemVoicePath(static_cast<SystemVoice>(other)), SoundPath::Systems::Success);

    using Roles = SoundPath::Roles;
    EXPECT_EQ(Roles::GetRoleSound(" DanDanYa\t", "land_buy_01"),
              "Assets/Sounds/roles/dandanya/land_buy_01.mp3");
    EXPECT_EQ(Roles::GetRoleNameSound("a"), "Assets/Sounds/roles/a/roundTips.mp3");
    EXPECT_THAT(Roles::GetRoleCardSounds("a", {"x", "", "y.MP3"}),
                ElementsAre("Assets/Sounds/roles/a/cards/x.mp3", "Assets/Sounds/roles/a/cards/y.MP3"));
    EXPECT_THAT(Roles::GetEventSounds("a", RoleVoiceEvent::Start),
                ElementsAre("Assets/Sounds/roles/a/start_01.mp3"));
    EXPECT_TRUE(Roles::GetEventSounds("a", static_cast<RoleVoiceEvent>(7)).empty());
}
