#include "engine/platform/Http.h"

#include <curl/curl.h>

#include <algorithm>
#include <charconv>
#include <chrono>

#include "engine/core/Files.h"
#include "engine/core/Log.h"
#include "engine/core/Reset.h"

namespace engine {
namespace {

// As much as one call of Advance takes at most, so that a fast server can't hold up the frame.
constexpr std::uint64_t BytesPerAdvance = 2 << 20;
// An answer without end must not take all memory. What is larger goes to a file.
constexpr std::size_t MostInMemory = 8 << 20;

Http::Sender& OtherSender() {
    static Http::Sender sender;
    return sender;
}
const bool freshAtReset = Reset::Also([] { OtherSender() = nullptr; });

bool SameLetters(std::string_view left, std::string_view right) {
    auto small = [](char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; };
    return std::ranges::equal(left, right, {}, small, small);
}

constexpr int MostRedirects = 5;

std::string PartOf(const std::string& url, CURLUPart part) {
    const std::unique_ptr<CURLU, decltype(&curl_url_cleanup)> parsed(curl_url(), curl_url_cleanup);
    char* text = nullptr;
    if (curl_url_set(parsed.get(), CURLUPART_URL, url.c_str(), 0) != CURLUE_OK ||
        curl_url_get(parsed.get(), part, &text, 0) != CURLUE_OK)
        return {};
    std::string result = text;
    curl_free(text);
    return result;
}

bool MayLead(const std::string& from, const std::string& to) {
    const std::string scheme = PartOf(to, CURLUPART_SCHEME);
    if (SameLetters(scheme, "https")) return true;
    return SameLetters(scheme, "http") && SameLetters(PartOf(from, CURLUPART_SCHEME), "http") &&
           SameLetters(PartOf(from, CURLUPART_HOST), PartOf(to, CURLUPART_HOST));
}

class CurlAnswer : public HttpAnswer {
public:
    explicit CurlAnswer(HttpRequest asked) : HttpAnswer(std::move(asked)) {
        static const bool started = curl_global_init(CURL_GLOBAL_DEFAULT) == CURLE_OK;
        many_ = started ? curl_multi_init() : nullptr;
        one_ = many_ ? curl_easy_init() : nullptr;
        if (!one_) End(HttpResult::ConnectionError, "the HTTP library doesn't start");
        if (result != HttpResult::Running) return;
        Prepare();
        curl_multi_add_handle(many_, one_);
    }

    ~CurlAnswer() override {
        if (one_) curl_multi_remove_handle(many_, one_);
        curl_easy_cleanup(one_);
        curl_multi_cleanup(many_);
        curl_mime_free(form_);
        curl_slist_free_all(headers_);
    }

private:
    template <class Value>
    void Set(CURLoption option, Value value) {
        curl_easy_setopt(one_, option, value);
    }

    void Prepare() {
        Set(CURLOPT_URL, request.url.c_str());
        Set(CURLOPT_PROTOCOLS_STR, "http,https");
        const std::string host = PartOf(request.url, CURLUPART_HOST);
        const bool ownMachine = host == "127.0.0.1" || host == "localhost";  // no proxy finds the way back
        if (request.direct || ownMachine) Set(CURLOPT_PROXY, "");
        if (!request.authorities.empty()) Set(CURLOPT_CAINFO, request.authorities.c_str());
        Set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout * 1000));
        Set(CURLOPT_NOSIGNAL, 1L);
        Set(CURLOPT_QUICK_EXIT, 1L);  // a name that nobody resolves doesn't hold up who gives up
        Set(CURLOPT_BUFFERSIZE, 256L << 10);
        Set(CURLOPT_UPLOAD_BUFFERSIZE, 256L << 10);
        Set(CURLOPT_ERRORBUFFER, problem_);

        for (auto& header : request.headers) headers_ = curl_slist_append(headers_, header.c_str());
        headers_ = curl_slist_append(headers_, "Expect:");  // a body is sent without waiting for leave
        Set(CURLOPT_HTTPHEADER, headers_);
        PrepareBody();

        Set(CURLOPT_HEADERDATA, this);
        Set(
            CURLOPT_HEADERFUNCTION, +[](char* text, std::size_t, std::size_t size, void* self) {
                static_cast<CurlAnswer*>(self)->TakeHeader({text, size});
                return size;
            });
        Set(CURLOPT_WRITEDATA, this);
        Set(
            CURLOPT_WRITEFUNCTION, +[](char* bytes, std::size_t, std::size_t size, void* self) {
                auto& answer = *static_cast<CurlAnswer*>(self);
                if (!answer.IsRedirect()) answer.TakeBody({bytes, size});
                return answer.result == HttpResult::Running ? size : 0;
            });
    }

    void PrepareBody() {
        if (!request.form.empty()) {
            form_ = curl_mime_init(one_);
            for (auto& part : request.form) {
                curl_mimepart* added = curl_mime_addpart(form_);
                curl_mime_name(added, part.name.c_str());
                curl_mime_data(added, part.content.data(), part.content.size());
                if (!part.fileName.empty()) curl_mime_filename(added, part.fileName.c_str());
                if (!part.contentType.empty()) curl_mime_type(added, part.contentType.c_str());
            }
            Set(CURLOPT_MIMEPOST, form_);
        } else if (request.method != "GET") {
            Set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
            Set(CURLOPT_POSTFIELDS, request.body.data());
        }
        if (request.method != "GET") Set(CURLOPT_CUSTOMREQUEST, request.method.c_str());
    }

    bool IsRedirect() const { return status >= 300 && status < 400; }

    // Asks where the answer points to, if it may.
    bool Follow() {
        char* to = nullptr;
        curl_easy_getinfo(one_, CURLINFO_REDIRECT_URL, &to);
        if (request.method != "GET" || !to || redirects_ == MostRedirects || !MayLead(request.url, to))
            return false;
        ++redirects_;
        request.url = to;
        double taken = 0;
        curl_easy_getinfo(one_, CURLINFO_TOTAL_TIME, &taken);
        if (request.timeout) request.timeout = std::max(request.timeout - taken, 0.001);
        curl_multi_remove_handle(many_, one_);
        Set(CURLOPT_URL, request.url.c_str());
        Set(CURLOPT_TIMEOUT_MS, static_cast<long>(request.timeout * 1000));
        curl_multi_add_handle(many_, one_);
        return true;
    }

    bool IsSilent() {
        curl_off_t sent = 0;
        curl_easy_getinfo(one_, CURLINFO_SIZE_UPLOAD_T, &sent);
        const std::uint64_t moved = received + static_cast<std::uint64_t>(sent);
        const auto now = std::chrono::steady_clock::now();
        if (std::exchange(moved_, moved) != moved) lastMove_ = now;
        return std::chrono::duration<double>(now - lastMove_).count() > request.silence;
    }

    void Advance() override {
        int running = 0;
        std::uint64_t before = received;
        for (std::uint64_t last = before + 1; last != received && received - before < BytesPerAdvance;) {
            last = received;
            curl_multi_perform(many_, &running);
        }
        if (result != HttpResult::Running) return;
        if (running) {
            if (request.silence && IsSilent()) End(HttpResult::ConnectionError, "timed out: nothing moves");
            return;
        }
        int left = 0;
        CURLMsg* message = curl_multi_info_read(many_, &left);
        CURLcode code = message ? message->data.result : CURLE_FAILED_INIT;
        if (code != CURLE_OK)
            return End(HttpResult::ConnectionError, *problem_ ? problem_ : curl_easy_strerror(code));
        if (IsRedirect() && Follow()) return;
        if (status >= 300) return End(HttpResult::ErrorStatus, "HTTP " + statusText);
        End(HttpResult::Success);
    }

    CURLM* many_ = nullptr;
    CURL* one_ = nullptr;
    curl_mime* form_ = nullptr;
    curl_slist* headers_ = nullptr;
    int redirects_ = 0;
    std::uint64_t moved_ = 0;  // bytes in both directions
    std::chrono::steady_clock::time_point lastMove_ = std::chrono::steady_clock::now();
    char problem_[CURL_ERROR_SIZE] = "";
};

}  // namespace

HttpAnswer::HttpAnswer(HttpRequest asked) : request(std::move(asked)) {
    if (request.file.empty()) return;
    try {
        Files::Write(request.file, "");
    } catch (const FileError& problem) {
        End(HttpResult::FileError, problem.what());
    }
}

HttpAnswer::~HttpAnswer() {
    if (result == HttpResult::Running) Abort();
}

bool HttpAnswer::Done() {
    if (result == HttpResult::Running) {
        Advance();
        if (result == HttpResult::Running || result == HttpResult::Success) StoreBody();
    }
    return result != HttpResult::Running;
}

void HttpAnswer::Abort() {
    if (result == HttpResult::Running) End(HttpResult::Aborted, "given up");
}

std::string HttpAnswer::Header(std::string_view name) const {
    for (auto& header : headers_)
        if (header.size() > name.size() && header[name.size()] == ':' &&
            SameLetters(std::string_view(header).substr(0, name.size()), name)) {
            std::size_t begin = header.find_first_not_of(" \t", name.size() + 1);
            return begin == std::string::npos ? "" : header.substr(begin);
        }
    return {};
}

double HttpAnswer::Progress() const {
    if (result == HttpResult::Success) return 1;
    std::string length = Header("Content-Length");
    std::uint64_t total = 0;
    std::from_chars(length.data(), length.data() + length.size(), total);
    return total ? std::min(1.0, static_cast<double>(received) / static_cast<double>(total)) : 0;
}

void HttpAnswer::TakeHeader(std::string_view line) {
    while (line.ends_with('\n') || line.ends_with('\r')) line.remove_suffix(1);
    if (line.starts_with("HTTP/")) {  // of a new answer: the last one sent us elsewhere
        headers_.clear();
        statusText = line.substr(std::min(line.find(' ') + 1, line.size()));
        std::from_chars(statusText.data(), statusText.data() + statusText.size(), status);
    } else if (!line.empty()) {
        headers_.emplace_back(line);
    }
}

void HttpAnswer::TakeBody(std::string_view bytes) {
    if (request.file.empty() && body.size() + bytes.size() > MostInMemory)
        return End(HttpResult::ConnectionError, "the answer is too large");
    body += bytes;
    received += bytes.size();
}

void HttpAnswer::StoreBody() {
    if (request.file.empty()) return;
    try {
        Files::Append(request.file, body);
    } catch (const FileError& problem) {
        End(HttpResult::FileError, problem.what());
    }
    body.clear();
}

void HttpAnswer::End(HttpResult how, std::string why) {
    result = how;
    error = std::move(why);
    if (how != HttpResult::Success && !request.file.empty())
        Guarded("deleting a download", [this] { Files::Delete(request.file); });
}

std::unique_ptr<HttpAnswer> Http::Send(HttpRequest request) {
    if (OtherSender()) return OtherSender()(std::move(request));
    return std::make_unique<CurlAnswer>(std::move(request));
}

void Http::Use(Sender sender) {
    OtherSender() = std::move(sender);
}

}  // namespace engine
