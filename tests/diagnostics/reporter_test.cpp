/*
 * Runs the reporter in a live scene against a local HTTP server, from the lines logged to the
 * bytes that arrive. Logged lines reach its book when the scene steps, so tests step before they
 * read the book or ask for an upload. Uploads end later and answer through callbacks, which the
 * fixture gathers in outcomes in the order they come. Other tests cover the gesture that opens the
 * window, its scroll position, the stored options and logging from several threads.
 */
#include "diagnostics/Reporter.h"

#include <zip.h>

#include <map>
#include <thread>

#include "diagnostics/LogArchive.h"
#include "engine/core/Files.h"
#include "engine/core/Preferences.h"
#include "engine/platform/Device.h"
#include "engine/scene/Scene.h"
#include "engine/ui/Gui.h"
#include "engine/ui/Input.h"
#include "engine/ui/Screen.h"
#include "foundation/save/GameSaveMgr.h"
#include "simulator/LocalServer.h"
#include "support/Harness.h"

namespace Zantor {
namespace {

using namespace engine;
using simulator::LocalServer;
using testing::HasSubstr;
using testing::Not;

// Returns the text of the only file in the archive and puts its name into the second argument. The
// archive is taken by value because libzip reads straight from that buffer, which must live until
// the zip is discarded.
std::string Unzip(std::string archive, std::string& name) {
    zip_t* opened = zip_open_from_source(zip_source_buffer_create(archive.data(), archive.size(), 0, nullptr),
                                         0, nullptr);
    if (!opened || zip_get_num_entries(opened, 0) != 1) return "no archive with one file";
    name = zip_get_name(opened, 0, 0);
    zip_file_t* file = zip_fopen_index(opened, 0, 0);
    // One mebibyte is the most that is read; the string is then cut to the number of bytes that
    // came.
    std::string text(1 << 20, ' ');
    text.resize(static_cast<std::size_t>(zip_fread(file, text.data(), text.size())));
    zip_fclose(file);
    zip_discard(opened);
    return text;
}

class ReporterTest : public EngineTest {
protected:
    // The token and the address are set before any upload. The address is plain HTTP on this
    // machine, which is accepted because plainHost names the same host.
    ReporterTest() {
        UpdateServers servers;
        servers.plainHost = "127.0.0.1";
        servers.logUploadToken = "secret";
        servers.externalLogUploadUrl = server.Url("/upload-log.php");
        reporter.servers = servers;
        server.Put("/upload-log.php", LocalServer::Ok("stored"));
    }
    // Real time passes for the server, too.
    bool WaitFor(const std::function<bool()>& condition) {
        // The condition is asked again after each step, with a millisecond of sleep so that the
        // server's own thread gets time to work. The limit of 60 is counted by StepUntil.
        return StepUntil(60, [&] {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            return condition();
        });
    }
    std::function<void(bool)> Note() {
        return [this](bool success) { outcomes.push_back(success); };
    }
    std::vector<std::string> Texts() const {
        std::vector<std::string> texts;
        for (const LogBook::Entry& entry : reporter.logs.All()) texts.emplace_back(entry.condition);
        return texts;
    }

    // Order matters here: the server must exist before the constructor takes its address, and the
    // object before the reporter is added to it.
    LocalServer server;
    SceneObject& object = Scene::App().Create("Reporter");
    Reporter& reporter = object.Add<Reporter>();
    std::vector<bool> outcomes;
};

TEST_F(ReporterTest, SendsTheLogPackedAndTellsAllWhoAsked) {
    LogInfo("棋盘 blinks green");
    // Takes the line into the book; the upload packs what is there when it is asked for.
    Step();
    reporter.RequestLogUpload(Note());
    LogInfo("too late for this upload");
    // Asked while the first upload is still running, so this one joins it: two answers come, but
    // the server sees a single request.
    reporter.RequestLogUpload(Note());
    ASSERT_TRUE(WaitFor([&] { return outcomes.size() == 2; }));
    EXPECT_EQ(outcomes, std::vector({true, true}));

    ASSERT_EQ(server.Requests().size(), 1u);
    const std::string request = server.Requests()[0];
    EXPECT_THAT(request, HasSubstr("POST /upload-log.php HTTP"));
    EXPECT_THAT(request, HasSubstr("X-File-Name: Zantor_2026"));
    EXPECT_THAT(request, HasSubstr("Content-Type: application/zip"));
    EXPECT_THAT(request, Not(HasSubstr("X-Upload-Directory"))) << "logs lie at the top";
    EXPECT_THAT(request, Not(HasSubstr("secret"))) << "the token is for secure servers only";
    std::string name;
    // The body begins after the empty line that ends the HTTP headers, hence the 4 for its two
    // line breaks.
    const std::string text = Unzip(request.substr(request.find("\r\n\r\n") + 4), name);
    EXPECT_THAT(text, HasSubstr("Log\n棋盘 blinks green\n"));
    EXPECT_THAT(text, Not(HasSubstr("too late")));
    EXPECT_TRUE(name.starts_with("Zantor_2026") && name.ends_with(".txt")) << name;
}

TEST_F(ReporterTest, AnswersNoWhenTheLogCannotBeSent) {
    ExpectLog("all upload targets failed");
    ExpectLog("HTTP 500 Too tired sorry");
    // The content length is that of "sorry". Both the status line and this body must appear in the
    // logged failure.
    server.Put("/upload-log.php", "HTTP/1.1 500 Too tired\r\nContent-Length: 5\r\n\r\nsorry");
    for (const auto mode : {LogUploadMode::RawTextPost, LogUploadMode::MultipartFormPost}) {
        reporter.servers->externalUploadMode = mode;
        reporter.RequestLogUpload(Note());
        // Waits for the end of each upload before the mode changes, as a request made meanwhile
        // would join the running one.
        ASSERT_TRUE(WaitFor([&] { return !reporter.IsUploadingLogs(); }));
    }
    ExpectLog("no log upload target configured");
    reporter.servers->plainHost = "";  // now it would have to be HTTPS
    reporter.RequestLogUpload(Note());
    // No step lies between the last request and this line: without a target the answer is given
    // within the call.
    EXPECT_EQ(outcomes, std::vector({false, false, false}));

    server.Put("/upload-log.php", "");  // never answers
    reporter.servers->plainHost = "127.0.0.1";
    reporter.RequestLogUpload(Note());
    // The two modes above made one request each and the missing target made none, so the third is
    // the one now left hanging.
    WaitFor([&] { return server.Requests().size() == 3; });
    // Switching the object off ends the open upload and answers its caller at once. A request made
    // while it is off is refused the same way, which makes five answers in all.
    object.SetActive(false);
    EXPECT_EQ(outcomes.size(), 4u) << "whoever waits hears of the end";
    reporter.RequestLogUpload(Note());
    EXPECT_EQ(outcomes, std::vector(5, false));
}

TEST_F(ReporterTest, SendsTheSavedGameAsOftenAsAsked) {
    ExpectLog("Upload game save failed: file not found");
    // There is no saved game yet, so the failure is logged and no upload begins.
    reporter.UploadGameSaveToServer();
    EXPECT_FALSE(reporter.IsUploadingGameSave());

    ExpectLog("failed: HTTP 404 Not Found");  // no server knows a path that changes every second
    ExpectLog("all upload targets failed");
    // Written where the game itself keeps its save, since the upload reads from that path.
    Files::Write(GameSaveMgr::GetPath(), R"({"round": 7})");
    for (const auto mode : {LogUploadMode::RawTextPost, LogUploadMode::PutToLogsDirectory}) {
        reporter.servers->externalUploadMode = mode;
        reporter.UploadGameSaveToServer();
        ASSERT_TRUE(WaitFor([&] { return !reporter.IsUploadingGameSave(); }));
    }
    const auto requests = server.Requests();
    ASSERT_EQ(requests.size(), 2u);
    // The directory is named twice for a saved game, in the query and in a header, whereas a log
    // names none.
    EXPECT_THAT(requests[0], HasSubstr("POST /upload-log.php?dir=gamesaves HTTP"));
    EXPECT_THAT(requests[0], HasSubstr("X-Upload-Directory: gamesaves"));
    EXPECT_TRUE(requests[0].ends_with(R"({"round": 7})"));
    // With PUT the file name becomes part of the path. The server only has an answer for the bare
    // path, which is where the expected 404 comes from.
    EXPECT_THAT(requests[1], HasSubstr("PUT /upload-log.php/Zantor_gamesave_2026"));
    EXPECT_THAT(requests[1], HasSubstr(".json?dir=gamesaves HTTP"));
}

struct FailingReceiver : ReporterMessageReceiver {
    void OnLog(const LogBook::Entry& entry) override {
        // Fails on one line only; the error logged for it comes back here as well, and failing on
        // that too would never end.
        if (entry.condition == "first") throw std::runtime_error("receiver failure");
    }
};

TEST_F(ReporterTest, KeepsWhatIsLoggedWhileItTakesLinesIn) {
    ExpectLog("receiver failure");
    object.Add<FailingReceiver>();
    LogInfo("first");
    LogInfo("second");
    Step();
    Step();
    // The failure is logged while "first" is being handed out, when "second" already waits. It
    // therefore comes last, and "second" is not lost.
    EXPECT_THAT(Texts(), testing::ElementsAre("first", "second", HasSubstr("receiver failure")));
}

TEST_F(ReporterTest, OnlyTheFirstOneStays) {
    Scene::App().Create("another").Add<Reporter>();
    EXPECT_TRUE(HasLogged("delete the second"));
    EXPECT_EQ(Scene::App().FindComponents<Reporter>(), std::vector{&reporter});
}

TEST_F(ReporterTest, ACircleOpensItAndASwipeDoesNot) {
    const Vector2 middle = Screen::App().Size() / 2.0f;
    const auto draw = [&](float width, float height) {
        // Steps of 0.2 give 32 points, from 0 to 6.2, just short of the full turn. The first
        // presses, the others move, and a step after each lets the gesture be followed.
        for (float angle = 0; angle < 6.28f; angle += 0.2f) {
            const Vector2 place = middle + Vector2(width * std::cos(angle), height * std::sin(angle));
            angle == 0 ? Input::App().Press(place) : Input::App().Move(place);
            Step();
        }
        Input::App().Release();
        StepFor(0.05);
    };
    // A height of 1 makes the same 32 points a flat stroke to and fro, which must not count as a
    // circle.
    draw(400, 1);
    EXPECT_FALSE(reporter.IsShown());
    draw(300, 300);
    EXPECT_TRUE(reporter.IsShown());
    EXPECT_FALSE(Gui::Drawn().indices.empty());

    // Screen heights count from the bottom, so this is the upper right corner.
    Input::App().Press({Screen::App().Size().x - 20, Screen::App().Size().y - 20});
    StepFor(0.05);
    Input::App().Release();
    StepFor(0.05);
    EXPECT_FALSE(reporter.IsShown()) << "the cross closes it";
}

TEST_F(ReporterTest, ItsListStandsWhereItWasLeft) {
    for (int line = 0; line < 200; ++line) LogInfo("line {0}", line);
    reporter.DoShow();
    StepFor(0.05);
    // A list shown for the first time stands at its end, with the newest lines in view.
    const float end = reporter.listScroll.y;
    const Vector2 middle = Screen::App().Size() / 2.0f;
    Input::App().Press(middle);
    Step();
    // Dragging the content 300 down scrolls the list back by as much. The steps between press,
    // move and release keep it from being taken for a click.
    Input::App().Move(middle - Vector2(0, 300));
    Step();
    Input::App().Release();
    StepFor(0.05);
    const float left = reporter.listScroll.y;
    EXPECT_NEAR(left, end - 300, 1);
    reporter.Hide();
    StepFor(0.05);
    reporter.DoShow();
    StepFor(0.05);
    EXPECT_EQ(reporter.listScroll.y, left);
}

TEST_F(ReporterTest, RemembersItsOptionsAndStartsHidden) {
    reporter.options.collapse = true;
    reporter.options.showSaveButton = false;
    reporter.options.filterText = "棋盘";
    reporter.options.size = 48;
    reporter.DoShow();
    // Quitting stores the options. The object is destroyed before the next reporter is made,
    // because a second one beside it would be removed.
    reporter.OnAppQuit();
    object.Destroy();
    Preferences::Forget();
    const Reporter& next = Scene::App().Create("Reporter").Add<Reporter>();
    // One option switched on, one switched off and one left alone, so that neither lost values nor
    // swapped ones go unnoticed. That the window was open is not remembered.
    EXPECT_TRUE(next.options.collapse && !next.options.showSaveButton && next.options.showLog);
    EXPECT_EQ(next.options.filterText, "棋盘");
    EXPECT_EQ(next.options.size, 48);
    EXPECT_FALSE(next.IsShown());
}

using ThreadsReporter = ReporterTest;

TEST_F(ThreadsReporter, KeepsTheLinesOfAllThreadsInTheirOrder) {
    constexpr int Lines = 500;
    {
        std::vector<std::jthread> threads;
        for (const char* name : {"a", "b", "c"})
            threads.emplace_back([name] {
                // The number is padded to four digits, as in "a0007", so that sorting as text
                // agrees with the order of logging.
                for (int line = 0; line < Lines; ++line) LogInfo("{0}{1:0000}", name, line);
            });
        while (reporter.logs.Total().logs < Lines) Step();
    }
    // The threads are joined at the end of the block above, which may leave lines not yet taken
    // in. This step fetches them.
    Step();
    std::map<char, std::vector<std::string>> byThread;
    for (const std::string& text : Texts()) byThread[text[0]].push_back(text);
    ASSERT_EQ(byThread.size(), 3u);
    for (auto& [name, texts] : byThread) {
        EXPECT_EQ(texts.size(), static_cast<std::size_t>(Lines));
        // Threads may mix with each other, but within one thread no line may be missing or
        // overtake another.
        EXPECT_TRUE(std::ranges::is_sorted(texts));
    }
}

}  // namespace
}  // namespace Zantor
