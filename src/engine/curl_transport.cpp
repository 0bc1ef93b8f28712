#include "engine/curl_transport.h"

#include <curl/curl.h>

#include <algorithm>
#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "engine/errors.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

using Clock = std::chrono::steady_clock;

// Forms go out at once. The rest takes turns, so that it shares connections and a small host is not flooded;
// content takes fewer, so that a picture of a message never waits behind a whole machine.
constexpr int atOnce = 16, downloadsAtOnce = 6;

// Bytes a second. What comes slower counts as silence: a reply could else last for ever.
constexpr long slowest = 100;

std::string formBody(const FormFields& fields) {
    std::string body;
    for (const auto& [name, value] : fields) {
        if (!body.empty()) body += '&';
        body.append(urlEscape(name)).append("=").append(urlEscape(value));
    }
    return body;
}

// A line end in a name or value would smuggle in a header of its own.
bool isOneLine(const std::string& text) { return text.find_first_of("\r\n") == std::string::npos; }

std::string hostOf(const std::string& url) {
    const std::string address = addressForLog(url);
    const std::size_t host = std::min(address.find("://") + 3, address.size());
    return address.substr(host, address.find('/', host) - host);
}

struct Release {
    void operator()(CURL* easy) const { curl_easy_cleanup(easy); }
    void operator()(curl_slist* list) const { curl_slist_free_all(list); }
    void operator()(std::FILE* file) const { std::fclose(file); }
};

}  // namespace

struct CurlTransport::Transfer {
    struct Count {
        std::atomic<std::int64_t> received = 0, expected = 0;
        std::atomic<bool> done = false;
    };

    Transfer(WebCall what, std::string authority)
        : call(std::move(what)),
          caFile(std::move(authority)),
          due(Clock::now() +
              std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(call.delaySeconds))),
          count(std::make_shared<Count>()) {
        request.progress = [count = count] {
            const std::int64_t bytes = count->received, all = count->expected;
            const double fraction = all > 0 ? static_cast<double>(bytes) / static_cast<double>(all) : 0;
            return WebProgress{count->done, count->done ? 1 : fraction, bytes};
        };
    }

    bool isDownload() const { return !call.toFile.empty(); }
    void prepare(int silentSeconds);
    void demandSafety();
    void describeRequest();
    std::size_t take(const char* bytes, std::size_t size);
    bool openFile();
    bool continuesFile() const;
    void finish(int result);

    WebCall call;
    std::string caFile;
    Clock::time_point due;
    std::shared_ptr<Count> count;
    WebRequest request;
    WebReply reply;

    std::unique_ptr<CURL, Release> easy;
    std::unique_ptr<curl_slist, Release> headers;
    std::unique_ptr<std::FILE, Release> file;
    std::string body;
    Clock::time_point* heard = nullptr;  // of its host
};

void CurlTransport::Transfer::prepare(int silentSeconds) {
    easy.reset(curl_easy_init());
    CURL* handle = easy.get();
    curl_easy_setopt(handle, CURLOPT_URL, call.url.c_str());
    curl_easy_setopt(handle, CURLOPT_PRIVATE, this);
    curl_easy_setopt(handle, CURLOPT_NOSIGNAL, 1L);
    curl_easy_setopt(handle, CURLOPT_QUICK_EXIT, 1L);  // no waiting for a dead name server at exit
    // Many hosts close what rests for five seconds. The library does not always see that, and gives up after
    // a few dead connections.
    curl_easy_setopt(handle, CURLOPT_MAXAGE_CONN, 3L);
    curl_easy_setopt(handle, CURLOPT_CONNECTTIMEOUT, long{silentSeconds});
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_LIMIT, slowest);
    curl_easy_setopt(handle, CURLOPT_LOW_SPEED_TIME, long{silentSeconds});
    if (isLoopbackHost(hostOf(call.url))) curl_easy_setopt(handle, CURLOPT_NOPROXY, "*");
    demandSafety();
    describeRequest();
    const auto write = [](char* bytes, std::size_t one, std::size_t many, void* self) -> std::size_t {
        return static_cast<Transfer*>(self)->take(bytes, one * many);
    };
    curl_easy_setopt(handle, CURLOPT_WRITEDATA, this);
    curl_easy_setopt(handle, CURLOPT_WRITEFUNCTION, +write);
}

void CurlTransport::Transfer::demandSafety() {
    CURL* handle = easy.get();
    curl_easy_setopt(handle, CURLOPT_PROTOCOLS_STR, "https");
    curl_easy_setopt(handle, CURLOPT_REDIR_PROTOCOLS_STR, "https");
    curl_easy_setopt(handle, CURLOPT_FOLLOWLOCATION, 1L);
    curl_easy_setopt(handle, CURLOPT_MAXREDIRS, 5L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYPEER, 1L);
    curl_easy_setopt(handle, CURLOPT_SSL_VERIFYHOST, 2L);
    if (!caFile.empty())  // besides the authorities in the folder of the system, which stay known
        curl_easy_setopt(handle, CURLOPT_CAINFO, caFile.c_str());
}

void CurlTransport::Transfer::describeRequest() {
    CURL* handle = easy.get();
    const auto addHeader = [this](const std::string& line) {
        headers.reset(curl_slist_append(headers.release(), line.c_str()));
    };
    for (const auto& [name, value] : call.headers) addHeader(name + ": " + value);
    if (call.isPost) {
        body = formBody(call.fields);
        addHeader("Expect:");
        curl_easy_setopt(handle, CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(body.size()));
        curl_easy_setopt(handle, CURLOPT_POSTFIELDS, body.c_str());
        // On a used connection that breaks, the library would send once more what the server may have booked.
        curl_easy_setopt(handle, CURLOPT_FRESH_CONNECT, 1L);
        curl_easy_setopt(handle, CURLOPT_FORBID_REUSE, 1L);
    }
    // Documents come packed where the host can; files come as they are, so that a part can be resumed.
    if (!call.isPost && call.toFile.empty()) curl_easy_setopt(handle, CURLOPT_ACCEPT_ENCODING, "gzip");
    if (headers) curl_easy_setopt(handle, CURLOPT_HTTPHEADER, headers.get());
    if (call.resumeFrom > 0)
        curl_easy_setopt(handle, CURLOPT_RANGE, (std::to_string(call.resumeFrom) + "-").c_str());
}

// The server sends the missing end, and it begins where our part stops. Else the file starts over.
bool CurlTransport::Transfer::continuesFile() const {
    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    curl_header* range = nullptr;
    return call.resumeFrom > 0 && status == 206 &&
           curl_easy_header(easy.get(), "content-range", 0, CURLH_HEADER, -1, &range) == CURLHE_OK &&
           std::string_view(range->value).starts_with("bytes " + std::to_string(call.resumeFrom) + "-");
}

bool CurlTransport::Transfer::openFile() {
    file.reset(std::fopen(call.toFile.c_str(), continuesFile() ? "abe" : "wbe"));
    if (!file) reply.error = "the file cannot be written";
    return file != nullptr;
}

std::size_t CurlTransport::Transfer::take(const char* bytes, std::size_t size) {
    if (size >= slowest) *heard = Clock::now();
    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    if (status >= 400) return size;  // an error's page is nobody's content
    curl_off_t length = -1;
    curl_easy_getinfo(easy.get(), CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
    count->expected = std::max<curl_off_t>(length, 0);
    count->received += static_cast<std::int64_t>(size);
    if (std::max<std::int64_t>(count->received, length) > call.largestBody) {
        reply.error = "the reply is too large";
        return 0;
    }
    if (!isDownload()) {
        reply.body.append(bytes, size);
        return size;
    }
    if (!file && !openFile()) return 0;
    const bool hasRoom = freeBytesBeside(call.toFile) >= call.leavesFree;
    const std::size_t written = hasRoom ? std::fwrite(bytes, 1, size, file.get()) : 0;
    if (written != size) reply.error = "the disk is full";
    return written;
}

void CurlTransport::Transfer::finish(int result) {
    long status = 0;
    curl_easy_getinfo(easy.get(), CURLINFO_RESPONSE_CODE, &status);
    reply.status = static_cast<int>(status);
    if (result == CURLE_OK && status < 400 && isDownload() && !file) openFile();  // an empty one
    if (file && std::fclose(file.release()) != 0) reply.error = "the disk is full";
    if (result != CURLE_OK && reply.error.empty())
        reply.error = curl_easy_strerror(static_cast<CURLcode>(result));
    reply.isSilent = result == CURLE_OPERATION_TIMEDOUT;
    if (status >= 400 && reply.error.empty()) reply.error = "status " + std::to_string(status);
    reply.ok = reply.error.empty();
    if (!reply.ok) reply.body.clear();
    count->done = true;
}

CurlTransport::CurlTransport(Owed& owed, int silentSeconds) : owed_(owed), silentSeconds_(silentSeconds) {
    static const CURLcode ready = curl_global_init(CURL_GLOBAL_DEFAULT);
    if (ready != CURLE_OK) log(LogLevel::error, "no requests are possible: the transfer library fails");
    multi_ = curl_multi_init();
    thread_ = std::thread([this] { serve(); });
}

CurlTransport::~CurlTransport() {
    closing_ = true;
    curl_multi_wakeup(multi_);
    thread_.join();
    for (const auto& transfer : running_) curl_multi_remove_handle(multi_, transfer->easy.get());
    running_.clear();
    curl_multi_cleanup(multi_);
}

WebRequest CurlTransport::send(WebCall call) {
    std::string caFile = settings().getText("caFile");
    if (!caFile.empty() && !fileExists(caFile)) {
        log(LogLevel::error, "the setting caFile names no file");
        caFile.clear();
    }
    std::erase_if(call.headers,
                  [](const auto& header) { return !isOneLine(header.first) || !isOneLine(header.second); });
    auto transfer = std::make_unique<Transfer>(std::move(call), std::move(caFile));
    const WebRequest request = transfer->request;
    owed_.begin();
    {
        const std::lock_guard lock(mutex_);
        openPosts_ += transfer->call.isPost;
        arriving_.push_back(std::move(transfer));
    }
    curl_multi_wakeup(multi_);
    return request;
}

void CurlTransport::finishPosts(double seconds) {
    std::unique_lock lock(mutex_);
    posted_.wait_for(lock, std::chrono::duration<double>(seconds), [this] { return openPosts_ == 0; });
}

void CurlTransport::serve() {
    while (!closing_) {
        takeNew();
        startDue();
        int running = 0;
        curl_multi_perform(multi_, &running);
        collectEnded();
        curl_multi_poll(multi_, nullptr, 0, pollMilliseconds(), nullptr);
    }
}

void CurlTransport::takeNew() {
    const std::lock_guard lock(mutex_);
    waiting_.splice(waiting_.end(), arriving_);
}

bool CurlTransport::mayStart(const Transfer& transfer) const {
    if (transfer.due > Clock::now()) return false;
    if (transfer.call.isPost) return true;
    const auto count = [this](auto test) { return std::count_if(running_.begin(), running_.end(), test); };
    return count([](const auto& one) { return !one->call.isPost; }) < atOnce &&
           (!transfer.isDownload() ||
            count([](const auto& one) { return one->isDownload(); }) < downloadsAtOnce);
}

// What a host is asked in the moment after it was given up belongs to the same attempt, as the steps of the
// game's start do.
bool CurlTransport::Host::isGivenUp() const {
    return givenUp > heard && Clock::now() - givenUp < std::chrono::seconds(2);
}

// Each request would else wait the whole time to find out by itself that a host says nothing. For the files
// of a machine, a few at a time, that takes hours: they are not even begun.
void CurlTransport::startDue() {
    for (auto next = waiting_.begin(); next != waiting_.end();) {
        const auto transfer = next++;
        Host& host = hosts_[hostOf((*transfer)->call.url)];
        if (host.isGivenUp() && (*transfer)->isDownload()) {
            end(waiting_, transfer, CURLE_OPERATION_TIMEDOUT);
        } else if (mayStart(**transfer)) {
            if ((*transfer)->call.before) (*transfer)->call.before();
            (*transfer)->heard = &host.heard;
            (*transfer)->prepare(host.isGivenUp() ? std::max(silentSeconds_ / 10, 1) : silentSeconds_);
            curl_multi_add_handle(multi_, (*transfer)->easy.get());
            running_.splice(running_.end(), waiting_, transfer);
        }
    }
}

int CurlTransport::pollMilliseconds() const {
    int milliseconds = 1000;
    for (const auto& transfer : waiting_) {
        const auto left =
            std::chrono::duration_cast<std::chrono::milliseconds>(transfer->due - Clock::now()).count();
        if (left > 0) milliseconds = std::min(milliseconds, static_cast<int>(left) + 1);
    }
    return milliseconds;
}

void CurlTransport::collectEnded() {
    int left = 0;
    bool any = false;
    while (const CURLMsg* message = curl_multi_info_read(multi_, &left)) {
        if (message->msg != CURLMSG_DONE) continue;
        const CURLcode result = message->data.result;
        CURL* easy = message->easy_handle;
        const auto transfer = std::find_if(running_.begin(), running_.end(),
                                           [&](const auto& one) { return one->easy.get() == easy; });
        any = true;
        if (transfer == running_.end()) continue;
        Host& host = hosts_[hostOf((*transfer)->call.url)];
        end(running_, transfer, result);
        if (result == CURLE_OK) host.heard = Clock::now();  // however short it was
        const bool isSilent = Clock::now() - host.heard >= std::chrono::seconds(silentSeconds_);
        if (result == CURLE_OPERATION_TIMEDOUT && isSilent) host.givenUp = Clock::now();
    }
    if (any) startDue();
}

// The request itself goes back to the main thread whole: whoever waits for it must not be let go of here.
void CurlTransport::end(Transfers& list, Transfers::iterator place, int result) {
    const std::unique_ptr<Transfer> transfer = std::move(*place);
    list.erase(place);
    transfer->finish(result);
    curl_multi_remove_handle(multi_, transfer->easy.get());
    const bool isPost = transfer->call.isPost;
    if (!transfer->reply.ok) {
        log(LogLevel::warning, std::string(isPost ? "POST " : "GET ") + addressForLog(transfer->call.url) +
                                   " failed: " + transfer->reply.error);
    }
    deliver([request = std::move(transfer->request), reply = std::move(transfer->reply)]() mutable {
        request.finish(std::move(reply));
    });
    if (isPost) {
        const std::lock_guard lock(mutex_);
        --openPosts_;
        posted_.notify_all();
    }
    owed_.end();
}

}  // namespace engine
