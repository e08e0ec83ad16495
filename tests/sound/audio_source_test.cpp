#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstring>
#include <filesystem>
#include <fstream>
#include <thread>

#include "engine/core/Files.h"
#include "engine/media/AudioSource.h"
#include "engine/scene/Scene.h"
#include "sound/SoundTest.h"

using namespace engine;
using namespace Zantor;
using testing::ElementsAre;
namespace fs = std::filesystem;

class AudioSourceTest : public SoundTest {
protected:
    AudioSource& source = Scene::App().Create("Source").Add<AudioSource>();

    void Play(double seconds) {
        source.SetClip(Clip("clip", seconds));
        source.Play();
    }
    // How long the source goes on playing.
    double Rest() {
        const double start = Clock::RealTime();
        EXPECT_TRUE(StepUntil(60, [&] { return !source.IsPlaying(); }, 0.01));
        return Clock::RealTime() - start;
    }
};

TEST_F(AudioSourceTest, EndsAfterItsLengthAtItsPitch) {
    for (auto [pitch, expected] : {std::pair(1.0f, 2.0), {2.0f, 1.0}, {0.5f, 4.0}, {9.0f, 2.0 / 3}}) {
        source.SetPitch(pitch);
        Play(2);
        EXPECT_NEAR(Rest(), expected, 0.02) << pitch;
        Step();
    }
    source.SetPitch(1);
    Play(2);
    StepFor(1, 0.01);
    source.SetPitch(2);  // half of it is left
    EXPECT_NEAR(Rest(), 0.5, 0.03);
}

TEST_F(AudioSourceTest, PausesWithoutEnding) {
    Play(2);
    StepFor(0.5, 0.01);
    source.Pause();
    StepFor(5);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_TRUE(source.IsPaused());
    EXPECT_NEAR(source.Position(), 0.5, 0.02);
    source.UnPause();
    EXPECT_NEAR(Rest(), 1.5, 0.03);
    EXPECT_FALSE(source.IsPaused());
    Step();
    EXPECT_THAT(Heard(), ElementsAre("clip"));
    EXPECT_NEAR(Loudspeaker::Played()[0].end - Loudspeaker::Played()[0].start, 7, 0.05);
}

TEST_F(AudioSourceTest, LoopsUntilItIsStoppedOrMayEnd) {
    source.SetLooping(true);
    Play(1);
    StepFor(3.25, 0.01);
    EXPECT_TRUE(source.IsPlaying());
    EXPECT_NEAR(source.Position(), 0.25, 0.02);
    source.SetLooping(false);
    EXPECT_NEAR(Rest(), 0.75, 0.03);

    Step();
    source.Play();
    source.SetPosition(0.9);
    EXPECT_NEAR(Rest(), 0.1, 0.02);
    Step();
    source.Play();
    source.SetEnabled(false);
    EXPECT_FALSE(source.IsPlaying());
    EXPECT_THAT(Heard(), ElementsAre("clip", "clip", "clip!"));
}

// A loudspeaker stays open for good, so a process of its own has this one, which writes into a file.
class LoudspeakerTest : public AudioSourceTest {
protected:
    // What could be heard after all that was written into the file.
    std::vector<std::int16_t> Record(const std::function<void()>& play) {
        std::ofstream(settings) << "[general]\nsample-type = int16\nchannels = mono\n[wave]\nfile = "
                                << file.string() << "\n";
        const pid_t child = fork();
        if (child == 0) {
            setenv("ALSOFT_DRIVERS", "wave", 1);
            setenv("ALSOFT_CONF", settings.c_str(), 1);
            if (!Loudspeaker::Open()) _exit(1);
            play();
            _exit(HasFailure());
        }
        int status = -1;
        waitpid(child, &status, 0);
        EXPECT_EQ(status, 0);

        const std::string heard = Files::Read(file);
        std::vector<std::int16_t> samples((heard.size() - heard.find("data") - 8) / 2);
        std::memcpy(samples.data(), &heard[heard.find("data") + 8], samples.size() * 2);
        fs::remove(settings);
        fs::remove(file);
        return samples;
    }
    // Plays a loud sound of a minute. It is silent for its first ten seconds, which the loudspeaker may begin
    // with before it is told to jump.
    void PlayLoud() {
        const std::string loud = Wav(60, '\xff').replace(44, 10'000, 10'000, '\x80');
        const auto clip = std::make_shared<AudioClip>("loud", loud);
        clip->LoadAudioData();
        EXPECT_TRUE(Await([&] { return clip->State() == AudioClip::LoadState::Loaded; }));
        source.SetClip(clip);
        source.Play();
        source.SetPosition(30);
    }
    void Listen() {
        for (const auto end = fs::file_size(file) + 20'000; fs::file_size(file) < end;) Wait();
    }
    // Steps as fast as time really passes: a loudspeaker knows no other.
    bool Await(const std::function<bool()>& condition) {
        return StepUntil(20, [&] { return Wait(), condition(); }, 0.005);
    }
    static void Wait() { std::this_thread::sleep_for(std::chrono::milliseconds(5)); }

    const fs::path settings = fs::temp_directory_path() / ("loudspeaker" + std::to_string(getpid()));
    const fs::path file = settings.string() + ".wav";
};

TEST_F(LoudspeakerTest, BeginsAndStopsInTheMiddleWithoutAClick) {
    const auto samples = Record([&] {
        PlayLoud();
        Listen();
        source.Stop();
        Step(0.2);  // before a loudspeaker that takes much at once has noticed
        Listen();
    });
    int steepest = 0;
    for (std::size_t i = 1; i < samples.size(); ++i)
        steepest = std::max(steepest, std::abs(samples[i - 1] - samples[i]));
    const int loudest = std::ranges::max(samples);
    EXPECT_GT(loudest, 1000);
    EXPECT_NEAR(samples.back(), 0, 9);
    EXPECT_LT(steepest, loudest / 20);
}

TEST_F(LoudspeakerTest, SoundsGoOnAtAnotherWhenItIsGone) {
    const auto samples = Record([&] {
        // It is gone once its file may grow no more.
        signal(SIGXFSZ, SIG_IGN);
        rlimit limit;
        getrlimit(RLIMIT_FSIZE, &limit);
        const rlim_t all = std::exchange(limit.rlim_cur, 50'000);
        setrlimit(RLIMIT_FSIZE, &limit);
        const auto start = std::chrono::steady_clock::now();
        PlayLoud();
        EXPECT_TRUE(Await([] { return !Loudspeaker::IsOpen(); }));
        // One in use may stand still for two seconds.
        EXPECT_GT(std::chrono::steady_clock::now() - start, std::chrono::seconds(4));
        EXPECT_TRUE(source.IsPlaying());
        limit.rlim_cur = all;
        setrlimit(RLIMIT_FSIZE, &limit);
        EXPECT_TRUE(Await([] { return Loudspeaker::IsOpen(); }));
        EXPECT_TRUE(Await([&] { return source.Clip()->State() == AudioClip::LoadState::Loaded; }));
        Step();
        Listen();
        EXPECT_NEAR(source.Position(), 30 + Clock::RealTime() - Loudspeaker::Played()[0].start, 0.1);
    });
    EXPECT_GT(samples.size(), 9'000u);
    EXPECT_GT(samples.back(), 1000);
}

TEST_F(AudioSourceTest, OneShotSoundsGoByThemselves) {
    AudioSource::PlayAt(Clip("clip", 1), {1, 2, 0});
    StepFor(0.5);
    EXPECT_TRUE(Scene::App().Find("One-shot sound"));
    StepFor(0.6);
    EXPECT_FALSE(Scene::App().Find("One-shot sound"));
}

TEST_F(AudioSourceTest, BrokenFilesAreNoClips) {
    EXPECT_THROW(AudioClip("broken", "no sound at all"), std::runtime_error);
    EXPECT_THROW(AudioClip("empty", Wav(0)), std::runtime_error);
    EXPECT_NEAR(AudioClip("good", Wav(1.5)).Length(), 1.5, 1e-6);
}
