#include <filesystem>

#include "engine/core/Files.h"
#include "engine/media/VideoClip.h"
#include "engine/media/VideoPlayer.h"
#include "engine/media/VideoWriter.h"
#include "engine/render/Texture.h"
#include "engine/scene/Scene.h"
#include "support/Harness.h"

namespace engine {
namespace {

constexpr int Width = 64, Height = 32;
const Color Colors[] = {{1, 0, 0, 1}, {0, 1, 0, 1}, {0, 0, 1, 1}, {1, 1, 1, 1}};

std::string WriteFilm() {
    const std::string path =
        std::filesystem::temp_directory_path() / ("film" + std::to_string(getpid()) + ".mp4");
    VideoWriter film(path, Width, Height, {.rate = 10, .quality = 10});
    for (const Color32 color : Colors) {
        std::vector<std::uint8_t> pixels;
        for (int i = 0; i < Width * Height; ++i)
            pixels.insert(pixels.end(), {color.r, color.g, color.b, 255});
        // The upper half is darker.
        for (std::size_t i = pixels.size() / 2; i < pixels.size(); ++i)
            if (i % 4 != 3) pixels[i] /= 2;
        film.Add(*Texture::FromPixels(Width, Height, pixels));
    }
    film.Finish();
    std::string data = Files::Read(path);
    std::filesystem::remove(path);
    return data;
}

// Four colours, a tenth of a second each.
class VideoTest : public EngineTest {
protected:
    VideoTest() {
        player.SetClip(clip);
        player.SetTarget(target);
        player.onPrepared = [this] { events += "prepared "; };
        player.onFrame = [this] { events += ColorOf(target->PixelAt(Width / 2, Height / 4 + 1)); };
        player.onEnd = [this] { events += "end "; };
        player.onError = [this](const std::string& message) { error = message; };
    }
    static std::string ColorOf(const Color& color) {
        constexpr const char* Names[] = {"red ", "green ", "blue ", "white "};
        for (int i = 0; i < 4; ++i) {
            const Color& known = Colors[i];
            if (std::abs(color.r - known.r) + std::abs(color.g - known.g) + std::abs(color.b - known.b) <
                0.15f)
                return Names[i];
        }
        return "? ";
    }

    std::shared_ptr<VideoClip> clip = std::make_shared<VideoClip>("test.mp4", WriteFilm());
    std::shared_ptr<Texture> target = Texture::Create(Width, Height);
    VideoPlayer& player = Scene::App().Create("video").Add<VideoPlayer>();
    std::string events, error;
};

TEST_F(VideoTest, ShowsEachPictureInItsTimeThenEnds) {
    EXPECT_NEAR(clip->Length(), 0.4, 0.001);
    player.Prepare();
    StepFor(0.5);
    EXPECT_EQ(events, "prepared ");
    player.Play();
    Step(0.001);
    EXPECT_EQ(events, "prepared red ");
    EXPECT_GT(target->PixelAt(3, 3).r, target->PixelAt(3, Height - 3).r + 100) << "upside down";
    StepFor(0.32, 0.05);
    EXPECT_EQ(events, "prepared red green blue white ");
    EXPECT_NEAR(player.Time(), 0.3, 0.001);
    EXPECT_TRUE(player.IsPlaying());
    Step(0.1);
    EXPECT_EQ(events, "prepared red green blue white end ");
    EXPECT_FALSE(player.IsPlaying());
    player.Play();
    Step(0.001);
    EXPECT_EQ(events, "prepared red green blue white end red ");
}

TEST_F(VideoTest, LeavesLatePicturesOutAndGoesRound) {
    player.SetLooping(true);
    player.Play();
    Step(0.001);
    Step(0.25);
    EXPECT_EQ(events, "prepared red blue ");
    Step(0.2);
    Step(0.001);
    EXPECT_EQ(events, "prepared red blue white end red ");
    player.Stop();
    StepFor(1);
    EXPECT_EQ(events, "prepared red blue white end red ");
}

// Nothing is decoded until then.
TEST_F(VideoTest, ShowsWhoLooksLateThePictureOfThatMoment) {
    player.onFrame = [this] { events += "picture "; };
    player.SetLooping(true);
    player.Play();
    for (const double seconds : {0.001, 0.12, 0.12}) Step(seconds);
    EXPECT_EQ(events, "prepared picture picture picture ");
    EXPECT_EQ(ColorOf(target->PixelAt(3, 3)), "blue ");
    for (const double seconds : {0.2, 0.07}) Step(seconds);
    EXPECT_EQ(ColorOf(target->PixelAt(3, 3)), "green ") << "of the next round";
    Step(0.1);
    player.Stop();
    EXPECT_EQ(ColorOf(target->PixelAt(3, 3)), "blue ") << "as it was stopped";
}

TEST_F(VideoTest, FitsIntoItsTexture) {
    target = Texture::Create(64, 64);
    player.SetTarget(target);
    player.Play();
    StepFor(0.05);
    EXPECT_EQ(ColorOf(target->PixelAt(32, 20)), "red ");
    EXPECT_EQ(target->PixelAt(32, 10).a, 0);
    EXPECT_EQ(target->PixelAt(32, 55).a, 0);
}

TEST_F(VideoTest, TellsWhatIsNoFilm) {
    player.SetUrl("/no/such/film.mp4");
    player.Play();
    for (int i = 0; i < 1000 && error.empty(); ++i) {
        Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    EXPECT_NE(error.find("No such file"), std::string::npos) << error;
    EXPECT_FALSE(player.IsPlaying());
    EXPECT_THROW(VideoClip("broken.mp4", "no film at all"), std::runtime_error);
}

}  // namespace
}  // namespace engine
