// A web server on this machine. It answers each path with what was put there, byte by byte, and then hangs
// up; it keeps what it was asked. A secure one shows a certificate for the host that it was made for.
#pragma once
#include <atomic>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace simulator {

class LocalServer {
public:
    LocalServer();
    explicit LocalServer(const std::string& certifiedHost);
    ~LocalServer();

    std::string Url(const std::string& path) const;
    std::string Certificate() const;  // as PEM

    // A whole answer, its head included; an empty one keeps the client waiting until he leaves. Paths that
    // have none answer "404 Not Found".
    void Put(const std::string& path, std::string answer);
    static std::string Ok(const std::string& body);
    void SetSpeed(std::size_t bytesPerSecond);  // of its answers; 0, as in the beginning: any

    std::vector<std::string> Requests();  // head and body of each

private:
    struct Security;

    void Listen();
    void Run();
    std::string ReadRequest(int client, void* secret);
    std::string AnswerTo(const std::string& request);

    int socket_ = -1;
    int port_ = 0;
    std::unique_ptr<Security> security_;
    std::atomic<bool> ending_ = false;
    std::atomic<std::size_t> speed_ = 0;
    std::mutex mutex_;
    std::map<std::string, std::string> answers_;
    std::vector<std::string> requests_;
    std::thread thread_;
};

}  // namespace simulator
