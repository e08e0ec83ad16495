// Exchanges with web servers, which go on while they are asked about:
//
//     auto answer = Http::Send({.url = "https://example.org/version.txt", .timeout = 5});
//     co_await Until([&] { return answer->Done(); });
//     if (answer->result == HttpResult::Success) Read(answer->body);
//
// A server has to show a certificate that fits its name. It may send a GET on to another address: to any
// encrypted one, without encryption only within a host that was asked so. Uploads go nowhere else, and with
// them what they carry. Nothing here blocks or throws, and whoever drops an
// answer ends its exchange.
#pragma once
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

namespace engine {

struct HttpPart {
    std::string name;
    std::string content;
    std::string fileName = {};     // only of a file
    std::string contentType = {};  // likewise
};

struct HttpRequest {
    std::string url;
    std::string method = "GET";
    std::vector<std::string> headers = {};  // "Name: value"
    std::string body = {};
    std::vector<HttpPart> form = {};  // sent as multipart/form-data, in place of a body
    double timeout = 0;               // seconds for the whole exchange; 0: as long as it takes
    double silence = 0;               // seconds after which it ends when nothing moves; 0: never
    std::string file = {};            // takes the answer's body; it is deleted again unless all went well
    std::string authorities = {};     // a PEM file with those to trust in place of the system's
    bool direct = false;              // past the proxy that the environment names, as always on this machine
};

enum class HttpResult { Running, Success, ConnectionError, ErrorStatus, FileError, Aborted };

class HttpAnswer {
public:
    virtual ~HttpAnswer();

    // Carries the exchange on as far as it goes without waiting.
    bool Done();
    void Abort();

    HttpResult result = HttpResult::Running;
    int status = 0;              // 0 until the server has answered
    std::string error;           // what went wrong, for people who read the log
    std::string body;            // empty when it goes to a file
    std::uint64_t received = 0;  // bytes of the body

    std::string Header(std::string_view name) const;  // of the answer; empty when there is none
    double Progress() const;                          // 0 to 1; 0 while the size is unknown

protected:
    explicit HttpAnswer(HttpRequest asked);

    virtual void Advance() = 0;  // calls what follows
    void TakeHeader(std::string_view line);
    void TakeBody(std::string_view bytes);
    void End(HttpResult how, std::string why = {});

    HttpRequest request;
    std::string statusText;  // "404 Not Found"

private:
    void StoreBody();

    std::vector<std::string> headers_;
};

class Http {
public:
    static std::unique_ptr<HttpAnswer> Send(HttpRequest request);

    // For tests: all that is sent from now on goes here, until the next Reset.
    using Sender = std::function<std::unique_ptr<HttpAnswer>(HttpRequest)>;
    static void Use(Sender sender);
};

}  // namespace engine
