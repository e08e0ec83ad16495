#include "engine/platform/Http.h"

#include <chrono>
#include <filesystem>
#include <thread>

#include "engine/core/Files.h"
#include "simulator/LocalServer.h"
#include "support/Harness.h"

namespace engine {
namespace {

using simulator::LocalServer;

class HttpTest : public EngineTest {
protected:
    std::unique_ptr<HttpAnswer> Ask(HttpRequest request) {
        if (!request.timeout) request.timeout = 600;  // for a hang: a busy machine may need a while
        auto answer = Http::Send(std::move(request));
        while (!answer->Done()) std::this_thread::sleep_for(std::chrono::milliseconds(1));
        return answer;
    }

    std::string file = JoinPath(Files::MemoryFolder, "download");
};

TEST_F(HttpTest, FetchesIntoMemoryAndIntoAFile) {
    LocalServer server;
    std::string large(8'000'000, 'x');
    server.Put("/large", LocalServer::Ok(large));
    server.Put("/moved", "HTTP/1.1 302 Found\r\nLocation: /large\r\nContent-Length: 4\r\n\r\ngone");

    auto inMemory = Ask({.url = server.Url("/moved?t=1"), .headers = {"User-Agent: Zantor/1.0"}});
    EXPECT_EQ(inMemory->result, HttpResult::Success) << inMemory->error;
    EXPECT_EQ(inMemory->status, 200);
    EXPECT_EQ(inMemory->Header("content-length"), "8000000");
    EXPECT_TRUE(inMemory->body == large);
    EXPECT_THAT(server.Requests().front(), testing::HasSubstr("User-Agent: Zantor/1.0\r\n"));

    Files::Write(file, "what was there before");
    auto inFile = Ask({.url = server.Url("/large"), .file = file});
    EXPECT_EQ(inFile->result, HttpResult::Success) << inFile->error;
    EXPECT_EQ(inFile->received, large.size());
    EXPECT_TRUE(inFile->body.empty());
    EXPECT_TRUE(Files::Read(file) == large);
}

TEST_F(HttpTest, SaysWhatWentWrongAndLeavesNoFile) {
    LocalServer server;
    server.Put("/cut", "HTTP/1.1 200 OK\r\nContent-Length: 1000\r\n\r\nonly this");
    server.Put("/noise", "good evening");
    struct Case {
        std::string url;
        HttpResult result;
        int status;
        const char* error;
    } cases[] = {
        {server.Url("/none"), HttpResult::ErrorStatus, 404, "HTTP 404 Not Found"},
        {server.Url("/cut"), HttpResult::ConnectionError, 200, "991 bytes"},
        {server.Url("/noise"), HttpResult::ConnectionError, 0, "HTTP/0.9"},
        {"http://127.0.0.1:1/closed", HttpResult::ConnectionError, 0, "connect"},
        {"file:///etc/hostname", HttpResult::ConnectionError, 0, "rotocol"},
        {"", HttpResult::ConnectionError, 0, "URL"},
    };
    for (auto& [url, result, status, error] : cases) {
        auto answer = Ask({.url = url, .file = file});
        EXPECT_EQ(answer->result, result) << url;
        EXPECT_EQ(answer->status, status) << url;
        EXPECT_THAT(answer->error, testing::HasSubstr(error)) << url;
        EXPECT_FALSE(Files::Exists(file)) << url;
    }
    EXPECT_EQ(Ask({.url = server.Url("/none")})->body, "No, no");

    // NOLINTNEXTLINE(bugprone-string-constructor)
    server.Put("/endless", "HTTP/1.1 200 OK\r\n\r\n" + std::string(20'000'000, 'x'));
    const auto endless = Ask({.url = server.Url("/endless")});
    EXPECT_EQ(endless->error, "the answer is too large");
    EXPECT_LE(endless->body.size(), 8u << 20);
}

TEST_F(HttpTest, EndsWhenTimeIsUpOrNobodyWaits) {
    LocalServer server;
    server.Put("/silent", "");
    auto late = Ask({.url = server.Url("/silent"), .timeout = 0.1, .file = file});
    EXPECT_EQ(late->result, HttpResult::ConnectionError);
    EXPECT_THAT(late->error, testing::HasSubstr("time"));  // it says in which step it ran out

    EXPECT_THAT(Ask({.url = server.Url("/silent"), .silence = 0.1})->error, testing::HasSubstr("timed out"));

    auto given = Http::Send({.url = server.Url("/silent"), .file = file});
    EXPECT_FALSE(given->Done());
    EXPECT_TRUE(Files::Exists(file));
    given->Abort();
    EXPECT_TRUE(given->Done());
    EXPECT_EQ(given->result, HttpResult::Aborted);
    EXPECT_FALSE(Files::Exists(file));
}

TEST_F(HttpTest, SendsBodiesAndForms) {
    LocalServer server;
    server.Put("/in", LocalServer::Ok("thanks"));
    std::string large(1'000'000, 'y');
    Ask({.url = server.Url("/in"),
         .method = "PUT",
         .headers = {"Content-Type: text/plain"},
         .body = "ab\ncd"});
    Ask({.url = server.Url("/in"), .method = "POST", .body = large});
    Ask({.url = server.Url("/in"),
         .method = "POST",
         .form = {{"file", "zipped", "log.zip", "application/zip"}, {"device", "phone"}}});

    auto requests = server.Requests();
    ASSERT_EQ(requests.size(), 3u);
    EXPECT_TRUE(requests[0].starts_with("PUT /in "));
    EXPECT_THAT(requests[0], testing::HasSubstr("Content-Type: text/plain\r\n"));
    EXPECT_TRUE(requests[0].ends_with("\r\n\r\nab\ncd"));
    EXPECT_TRUE(requests[1].ends_with("\r\n\r\n" + large));
    EXPECT_TRUE(requests[2].starts_with("POST /in "));
    EXPECT_THAT(
        requests[2],
        testing::HasSubstr(
            "name=\"file\"; filename=\"log.zip\"\r\nContent-Type: application/zip\r\n\r\nzipped\r\n"));
    EXPECT_THAT(requests[2], testing::HasSubstr("name=\"device\"\r\n\r\nphone\r\n"));
}

TEST_F(HttpTest, FollowsOnlyWhereItMay) {
    const std::string trusted =
        std::filesystem::temp_directory_path() / ("zantor_moved_" + std::to_string(getpid()) + ".pem");
    Finally clean([&] { Files::Delete(trusted); });
    LocalServer plain, secret("127.0.0.1");
    Files::Write(trusted, secret.Certificate());
    std::string otherHost = plain.Url("/in");
    otherHost.replace(otherHost.find("127.0.0.1"), 9, "localhost");
    struct Case {
        const char* method;
        LocalServer& from;
        std::string to;
        bool follows;
    } cases[] = {
        {"GET", plain, plain.Url("/in"), true},
        {"GET", plain, secret.Url("/in"), true},
        {"GET", secret, secret.Url("/in"), true},
        {"GET", secret, plain.Url("/in"), false},
        {"GET", plain, otherHost, false},
        {"GET", plain, "file:///etc/hostname", false},
        {"GET", plain, plain.Url("/"), false},
        {"POST", plain, plain.Url("/in"), false},
        {"PUT", secret, "/in", false},
    };
    for (LocalServer* server : {&plain, &secret}) server->Put("/in", LocalServer::Ok("hello"));
    for (auto& [method, from, to, follows] : cases) {
        SCOPED_TRACE(std::string(method) + " " + from.Url("/") + " to " + to);
        from.Put("/", "HTTP/1.1 302 Found\r\nContent-Length: 4\r\nLocation: " + to + "\r\n\r\ngone");
        const auto answer = Ask({.url = from.Url("/"), .method = method, .authorities = trusted});
        EXPECT_EQ(answer->result, follows ? HttpResult::Success : HttpResult::ErrorStatus) << answer->error;
        EXPECT_EQ(answer->status, follows ? 200 : 302);
        EXPECT_EQ(answer->body, follows ? "hello" : "");
    }
}

TEST_F(HttpTest, GoesPastTheProxyWhenAskedAndOnThisMachine) {
    LocalServer server;
    server.Put("/in", LocalServer::Ok("hello"));
    setenv("http_proxy", "http://127.0.0.1:1", 1);
    Finally clean([] { unsetenv("http_proxy"); });
    EXPECT_EQ(Ask({.url = server.Url("/in")})->body, "hello");
    std::string byName = server.Url("/in");  // which leads here, too, but only the library knows
    byName.replace(byName.find("127.0.0.1"), 9, "any.localhost");
    EXPECT_EQ(Ask({.url = byName})->result, HttpResult::ConnectionError);
    EXPECT_EQ(Ask({.url = byName, .direct = true})->body, "hello");
}

TEST_F(HttpTest, BelievesOnlyServersWhoseCertificateFits) {
    std::string trusted =
        std::filesystem::temp_directory_path() / ("zantor_http_" + std::to_string(getpid()) + ".pem");
    Finally clean([&] { Files::Delete(trusted); });

    LocalServer server("127.0.0.1");
    server.Put("/", LocalServer::Ok("hello"));
    EXPECT_EQ(Ask({.url = server.Url("/")})->result, HttpResult::ConnectionError)
        << "signed by nobody we know";
    Files::Write(trusted, server.Certificate());
    EXPECT_EQ(Ask({.url = server.Url("/"), .authorities = trusted})->body, "hello");

    LocalServer other("example.org");
    other.Put("/", LocalServer::Ok("hello"));
    Files::Write(trusted, other.Certificate());
    auto answer = Ask({.url = other.Url("/"), .authorities = trusted});
    EXPECT_EQ(answer->result, HttpResult::ConnectionError) << "made for another host";
    EXPECT_TRUE(answer->body.empty());
    EXPECT_TRUE(other.Requests().empty());
}

}  // namespace
}  // namespace engine
