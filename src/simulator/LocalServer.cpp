/*
 * Serves stored answers on a loopback port, over plain HTTP or TLS, to one client at a time.
 * Listen opens the port and starts a thread; that thread accepts a client, reads a request,
 * records it, looks its path up and sends the answer in steps before it closes the connection. The
 * answers and the recorded requests are shared with callers under the mutex, while the speed and
 * the ending flag are atomics that take effect in the middle of an answer.
 */
#include "simulator/LocalServer.h"

#include <arpa/inet.h>
#include <openssl/pem.h>
#include <openssl/ssl.h>
#include <openssl/x509v3.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <csignal>
#include <stdexcept>

namespace simulator {
namespace {

constexpr std::size_t StepsPerSecond = 20;  // of a slowed answer

}  // namespace

// A key and the certificate that it signed itself.
struct LocalServer::Security {
    EVP_PKEY* key = EVP_EC_gen("P-256");
    X509* certificate = X509_new();
    SSL_CTX* context = SSL_CTX_new(TLS_server_method());

    explicit Security(const std::string& host) {
        // X.509 counts versions from zero: 2 means version 3, the first that may carry extensions
        // such as the host below.
        X509_set_version(certificate, 2);
        ASN1_INTEGER_set(X509_get_serialNumber(certificate), 1);
        // Always valid: the server may be left running, and clocks are put right.
        ASN1_TIME_set_string_X509(X509_getm_notBefore(certificate), "19700101000000Z");
        ASN1_TIME_set_string_X509(X509_getm_notAfter(certificate), "99991231235959Z");
        X509_set_pubkey(certificate, key);
        // This points into the certificate itself, so the entry added next changes the certificate
        // directly.
        X509_NAME* name = X509_get_subject_name(certificate);
        X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC,
                                   reinterpret_cast<const unsigned char*>(host.c_str()), -1, -1, 0);
        // Issuer and subject are the same, as the certificate vouches for itself. The name is
        // copied, so it has to be complete by now.
        X509_set_issuer_name(certificate, name);
        bool number = std::isdigit(static_cast<unsigned char>(host[0]));
        X509_EXTENSION* hosts = X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name,
                                                    ((number ? "IP:" : "DNS:") + host).c_str());
        // The certificate takes a copy, so the extension is still ours to free.
        X509_add_ext(certificate, hosts, -1);
        X509_EXTENSION_free(hosts);
        // The signature covers all fields set above; a later change would make it invalid.
        X509_sign(certificate, key, EVP_sha256());
        // The context takes references of its own, which is why the destructor frees all three
        // objects.
        SSL_CTX_use_certificate(context, certificate);
        SSL_CTX_use_PrivateKey(context, key);
    }
    ~Security() {
        SSL_CTX_free(context);
        X509_free(certificate);
        EVP_PKEY_free(key);
    }
};

// With security_ left null the server speaks plain HTTP.
LocalServer::LocalServer() {
    Listen();
}

LocalServer::LocalServer(const std::string& certifiedHost)
    : security_(std::make_unique<Security>(certifiedHost)) {
    Listen();
}

// The thread uses the socket, so it is joined before the socket is closed. Idle, it sees the flag
// within 20 ms; a silent client can hold it for the five seconds of a receive timeout.
LocalServer::~LocalServer() {
    ending_ = true;
    thread_.join();
    close(socket_);
}

void LocalServer::Listen() {
    // This holds for the whole process. A write to a closed connection then returns an error,
    // which ends the sending loop in Run.
    std::signal(SIGPIPE, SIG_IGN);  // clients may leave in the middle
    socket_ = socket(AF_INET, SOCK_STREAM, 0);
    sockaddr_in address{};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    socklen_t size = sizeof address;
    auto* plain = reinterpret_cast<sockaddr*>(&address);
    // The port in the address is still 0, so the system picks a free one, and getsockname writes
    // it back for Url. Up to about eight clients can queue while another is served.
    if (bind(socket_, plain, size) || listen(socket_, 8) || getsockname(socket_, plain, &size))
        throw std::runtime_error("no port for a local server");
    port_ = ntohs(address.sin_port);
    // Started last, because Run reads the socket and security_ without a lock.
    thread_ = std::thread([this] { Run(); });
}

// The path is appended directly after the port, so it needs its leading slash.
std::string LocalServer::Url(const std::string& path) const {
    return (security_ ? "https://127.0.0.1:" : "http://127.0.0.1:") + std::to_string(port_) + path;
}

// Needs a server that was made with a host, since a plain one has no certificate.
std::string LocalServer::Certificate() const {
    BIO* memory = BIO_new(BIO_s_mem());
    PEM_write_bio_X509(memory, security_->certificate);
    char* text = nullptr;
    long size = BIO_get_mem_data(memory, &text);
    // Copied, because the text belongs to the BIO and goes with it.
    std::string result(text, static_cast<std::size_t>(size));
    BIO_free(memory);
    return result;
}

// Replaces an earlier answer to the same path. An answer already being sent is a copy and stays as
// it was.
void LocalServer::Put(const std::string& path, std::string answer) {
    std::lock_guard lock(mutex_);
    answers_[path] = std::move(answer);
}

std::string LocalServer::Ok(const std::string& body) {
    return "HTTP/1.1 200 OK\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

void LocalServer::SetSpeed(std::size_t bytesPerSecond) {
    speed_ = bytesPerSecond;
}

std::vector<std::string> LocalServer::Requests() {
    std::lock_guard lock(mutex_);
    return requests_;
}

void LocalServer::Run() {
    while (!ending_) {
        pollfd waiting{socket_, POLLIN, 0};
        // The short timeout lets the loop look at the ending flag while nobody calls.
        if (poll(&waiting, 1, 20) <= 0) continue;
        int client = accept(socket_, nullptr, nullptr);
        timeval patience{5, 0};
        setsockopt(client, SOL_SOCKET, SO_RCVTIMEO, &patience, sizeof patience);
        SSL* secret = security_ ? SSL_new(security_->context) : nullptr;
        if (secret) SSL_set_fd(secret, client);
        if (!secret || SSL_accept(secret) == 1) {
            const std::string request = ReadRequest(client, secret);  // none from who doesn't like us
            // An empty request is neither recorded nor looked up.
            const std::string answer = request.empty() ? "" : AnswerTo(request);
            for (std::size_t sent = 0; sent < answer.size() && !ending_;) {
                std::size_t left = answer.size() - sent;
                if (const std::size_t speed = speed_) {
                    // At 1000 bytes per second a step is 50 bytes, every 50 ms. Below 20 the
                    // division gives 0, so at least one byte goes out. The speed is read anew for
                    // each step.
                    left = std::min(left, std::max<std::size_t>(speed / StepsPerSecond, 1));
                    std::this_thread::sleep_for(std::chrono::duration<double>(1.0 / StepsPerSecond));
                }
                auto step = secret ? SSL_write(secret, &answer[sent], static_cast<int>(left))
                                   : send(client, &answer[sent], left, 0);
                if (step <= 0) break;
                sent += static_cast<std::size_t>(step);
            }
            char goodbye;
            // Returns when the client closes or sends something, or when the receive timeout
            // passes.
            if (answer.empty()) recv(client, &goodbye, 1, 0);
            if (secret) SSL_shutdown(secret);
        }
        SSL_free(secret);
        close(client);
    }
}

std::string LocalServer::ReadRequest(int client, void* secret) {
    std::string text;
    // The length is unknown until the blank line has come. If that is found at 100 and the head
    // says "Content-Length: 20", 100 + 4 + 20 = 124 bytes are wanted; without that header, 104.
    for (std::size_t wanted = std::string::npos; text.size() < wanted;) {
        char bytes[16384];
        auto size = secret ? SSL_read(static_cast<SSL*>(secret), bytes, sizeof bytes)
                           : recv(client, bytes, sizeof bytes, 0);
        // Closing, an error or the timeout ends the reading, and what has come so far is returned.
        if (size <= 0) break;
        text.append(bytes, static_cast<std::size_t>(size));
        std::size_t head = text.find("\r\n\r\n");
        if (head == std::string::npos) continue;
        // A match behind the head belongs to the body and doesn't count; neither does npos, which
        // is greater than any position.
        std::size_t length = text.find("Content-Length: ");
        wanted = head + 4 + (length < head ? std::stoul(text.substr(length + 16)) : 0);
    }
    return text;
}

// For "GET /a?b=1 HTTP/1.1" begin is 4 and the path "/a": the query takes no part in the lookup,
// but the recorded request keeps it.
std::string LocalServer::AnswerTo(const std::string& request) {
    std::size_t begin = request.find(' ') + 1;
    std::string path = request.substr(begin, request.find_first_of("? ", begin) - begin);
    std::lock_guard lock(mutex_);
    requests_.push_back(request);
    auto found = answers_.find(path);
    return found != answers_.end() ? found->second
                                   : "HTTP/1.1 404 Not Found\r\nContent-Length: 6\r\n\r\nNo, no";
}

}  // namespace simulator
