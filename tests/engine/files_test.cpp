#include "engine/core/Files.h"

#include <unistd.h>
#include <atomic>
#include <filesystem>
#include <thread>

#include "engine/core/Preferences.h"
#include "engine/platform/Device.h"
#include "support/Harness.h"

namespace engine {
namespace {

// Memory must behave as a disk does.
class FilesTest : public EngineTest, public testing::WithParamInterface<bool> {
protected:
    std::string folder = GetParam() ? Files::MemoryFolder
                                    : testing::TempDir() + "zantor_files_test" + std::to_string(getpid());
    std::string file = folder + "/deep/a.txt", backup = file + ".bak";
    FilesTest() { std::filesystem::remove_all(folder); }
    ~FilesTest() override { std::filesystem::remove_all(folder); }
};
INSTANTIATE_TEST_SUITE_P(Places, FilesTest, testing::Bool(),
                         [](auto& info) { return info.param ? "Memory" : "Disk"; });

TEST_P(FilesTest, ReadsAndChangesFiles) {
    EXPECT_FALSE(Files::FolderExists(folder));
    EXPECT_THROW(Files::List(folder), FileError);
    EXPECT_THROW(Files::Read(file), FileError);
    EXPECT_THROW(Files::LastWriteTime(file), FileError);
    EXPECT_FALSE(Files::Delete(file));

    const std::string text("bytes\0\r\n金币", 14);
    Files::Write(file, "longer than what follows");
    Files::Write(file, text);
    Files::Append(file, text);
    EXPECT_EQ(Files::Read(file), text + text);
    EXPECT_GT(Files::LastWriteTime(file).utcTicks, 0);
    Files::Write(folder + "/deep/b.txt", "b");
    Files::CreateFolder(folder + "/deep/empty");
    EXPECT_THAT(Files::List(folder + "/deep"), testing::ElementsAre("a.txt", "b.txt"));
    EXPECT_TRUE(Files::FolderExists(folder + "/deep/empty"));
    EXPECT_FALSE(Files::Exists(folder + "/deep"));

    Files::Write(folder + "/deep/long", std::string(100'000, 'x'));
    const std::string read = Files::Read(folder + "/deep/long");
    EXPECT_EQ(read.size(), 100'000u);
    EXPECT_LT(read.capacity(), 101'000u) << "whoever keeps it keeps no more";

    Files::Rename(file, folder + "/deep/b.txt");
    EXPECT_FALSE(Files::Exists(file));
    EXPECT_EQ(Files::Read(folder + "/deep/b.txt"), text + text);
    EXPECT_TRUE(Files::Delete(folder + "/deep/b.txt"));
}

TEST_P(FilesTest, DurableWritesKeepTheOldContentAsBackup) {
    Files::WriteDurably(file, "one", backup);
    EXPECT_FALSE(Files::Exists(backup));
    Files::WriteDurably(file, "two", backup);
    Files::WriteDurably(file, "three", backup);
    EXPECT_EQ(Files::Read(backup), "two");
    Files::WriteDurably(file, "four");
    EXPECT_EQ(Files::Read(backup), "two");
    EXPECT_EQ(Files::Read(file), "four");
    EXPECT_THAT(Files::List(folder + "/deep"), testing::ElementsAre("a.txt", "a.txt.bak"));
}

// Whoever looks at any moment finds a whole file: that is what a crash leaves behind.
TEST(ThreadsFilesTest, ADurableWriteNeverLeavesAGap) {
    const std::string folder = testing::TempDir() + "zantor_durable_test" + std::to_string(getpid()),
                      file = folder + "/a.txt";
    const std::string contents[] = {std::string(100000, 'a'), std::string(50000, 'b')};
    Files::WriteDurably(file, contents[0]);
    Files::Write(file + ".bak", contents[0]);
    std::atomic<bool> done = false;
    std::thread reader([&] {
        while (!done)
            for (auto& path : {file, file + ".bak"}) {
                const std::string text = Files::Read(path);
                EXPECT_TRUE(text == contents[0] || text == contents[1]) << text.size();
            }
    });
    for (int i = 0; i < 100; ++i) Files::WriteDurably(file, contents[i % 2], file + ".bak");
    done = true;
    reader.join();
    std::filesystem::remove_all(folder);
}

TEST(UnusualFilesTest, TheirSizeIsFoundByReading) {
    EXPECT_THAT(Files::Read("/proc/self/maps"), testing::HasSubstr("[stack]"));  // says that it is empty
    EXPECT_THROW(Files::Read("/proc"), FileError);
}

class StoredTest : public EngineTest {
protected:
    std::string file = JoinPath(Files::MemoryFolder, "a.txt");
};

TEST_F(StoredTest, AFullDiskLeavesTheOldContent) {
    Files::WriteDurably(file, "old");
    Files::SetMemoryFull(true);
    EXPECT_THROW(Files::WriteDurably(file, "new", file + ".bak"), FileError);
    EXPECT_EQ(Files::Read(file), "old");
    GamePreferences::SetBool("GuideCheck", true);
    EXPECT_TRUE(HasLogged("Preferences are not saved"));
    EXPECT_TRUE(GamePreferences::GetBool("GuideCheck"));
}

TEST_F(StoredTest, PreferencesOutlastARestart) {
    GamePreferences::SetFloat("MusicVolume", 1);
    GamePreferences::SetBool("MusicMute", true);
    Preferences::SetText("TextLanguage", "EN");
    Preferences::SetInt("view", 3);
    Preferences::Save();
    Preferences::SetFloat("size", 32);
    Preferences::Delete("view");
    EXPECT_EQ(Preferences::GetFloat("size"), 32);

    Preferences::Forget();
    EXPECT_EQ(GamePreferences::GetFloat("MusicVolume"), 1);
    EXPECT_TRUE(GamePreferences::HasFloat("MusicVolume"));
    EXPECT_FALSE(GamePreferences::HasBool("MusicVolume"));
    EXPECT_TRUE(GamePreferences::GetBool("MusicMute"));
    EXPECT_EQ(Preferences::GetText("TextLanguage", "CN"), "EN");
    EXPECT_EQ(Preferences::GetInt("view"), 3);
    EXPECT_EQ(Preferences::GetFloat("size", 5), 5);
}

TEST_F(StoredTest, DamagedPreferencesCountAsEmpty) {
    for (auto damaged : {"{\"MusicMute\": tr", "[]", ""}) {
        Files::Write(JoinPath(Device::DataFolder(), "GamePreferences.json"), damaged);
        Preferences::Forget();
        EXPECT_FALSE(GamePreferences::HasBool("MusicMute"));
    }
    GamePreferences::SetBool("MusicMute", true);
    Preferences::Forget();
    EXPECT_TRUE(GamePreferences::GetBool("MusicMute"));
}

TEST_F(StoredTest, ThePhoneAnswersOrRefuses) {
    Device::Settings().versionCode = 7;
    EXPECT_EQ(Device::VersionCode(), 7);
    EXPECT_EQ(Device::FilesFolder(), Files::MemoryFolder);
    Device::Settings().refuses = true;
    EXPECT_THROW(Device::VersionCode(), DeviceError);
    EXPECT_THROW(Device::FilesFolder(), DeviceError);
    EXPECT_EQ(Device::DataFolder(), Files::MemoryFolder);
}

TEST_F(StoredTest, QuittingIsToldOnce) {
    int told = 0;
    const int number = Device::AddQuitting([&] {
        EXPECT_TRUE(Device::IsQuitting());
        ++told;
        Device::Quit();
    });
    Device::Quit();
    Device::Quit();
    Device::RemoveQuitting(number);
    EXPECT_EQ(told, 1);
}

}  // namespace
}  // namespace engine
