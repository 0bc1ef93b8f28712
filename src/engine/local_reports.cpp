#include <fcntl.h>
#include <signal.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <regex>

#include "base/number_text.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/pending.h"
#include "engine/stand_ins.h"
#include "engine/storage.h"

namespace engine {

namespace {

constexpr std::uintmax_t largestFile = 2 << 20;
constexpr std::size_t eventsKept = 1000, breadcrumbsKept = 50, longestText = 4000;

bool isNoPlainLetter(char letter) { return letter < ' ' || letter == '"' || letter == '\\'; }

std::vector<std::string>& takenEvents() {
    static std::vector<std::string> names;
    return names;
}

// All that a crash may still use: plain memory and system calls.
char crashFile[1024];
char lastBreadcrumb[256];

void put(int file, std::string_view text) {
    const ssize_t written = ::write(file, text.data(), text.size());
    (void)written;  // there is nobody left to tell
}

void onCrash(int signal) {
    if (const int file = ::open(crashFile, O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600); file >= 0) {
        const char number[] = {static_cast<char>('0' + signal / 10), static_cast<char>('0' + signal % 10)};
        put(file, R"({"fatal":true,"error":"crash, signal )");
        put(file, {number, 2});
        put(file, R"(","breadcrumbs":[")");
        put(file, lastBreadcrumb);
        put(file, "\"]}\n");
        ::close(file);
    }
    ::raise(signal);  // the handler is gone by now
}

class LocalAnalytics : public AnalyticsService {
public:
    void initialise(const std::string&) override {  // the key is for a service that is not there
        isInitialised_ = true;
        sessionBegins();
    }
    void sessionBegins() override {
        if (isInitialised_ && !std::exchange(inSession_, true)) noteSession("begins");
    }
    void sessionEnds() override {
        if (std::exchange(inSession_, false)) noteSession("ends");
    }
    void event(const std::string& name,
               const std::vector<std::pair<std::string, std::string>>& properties) override {
        Json record = {{"time", utcNow()}, {"event", name}, {"properties", Json::object()}};
        for (const auto& [key, value] : properties) record["properties"][key] = withoutSecrets(value);
        appendRecord("analytics.log", record);
        if (takenEvents().size() < eventsKept) takenEvents().push_back(name);
    }

private:
    static void noteSession(const char* what) {
        appendRecord("analytics.log", {{"time", utcNow()}, {"session", what}});
    }

    bool isInitialised_ = false, inSession_ = false;
};

class LocalCrashReports : public CrashService {
public:
    void check(std::function<void()> done) override { deliver(std::move(done)); }
    void breadcrumb(const std::string& text) override {
        breadcrumbs_.push_back(withoutSecrets(text));
        if (breadcrumbs_.size() > breadcrumbsKept) breadcrumbs_.pop_front();
        std::string plain = breadcrumbs_.back().substr(0, sizeof lastBreadcrumb - 1);
        std::replace_if(plain.begin(), plain.end(), isNoPlainLetter, ' ');
        plain.copy(lastBreadcrumb, plain.size());
        lastBreadcrumb[plain.size()] = '\0';
    }
    void userId(const std::string& id) override { userId_ = id; }
    void customKey(const std::string& key, const std::string& value) override {
        keys_[key] = withoutSecrets(value);
    }
    void error(const std::string& text, bool fatal) override {
        appendRecord("crashes.log", {{"time", utcNow()},
                                     {"fatal", fatal},
                                     {"error", withoutSecrets(text)},
                                     {"version", appVersion()},
                                     {"system", systemName()},
                                     {"user", userId_},
                                     {"keys", keys_},
                                     {"breadcrumbs", breadcrumbs_}});
    }

private:
    std::deque<std::string> breadcrumbs_;
    std::map<std::string, std::string> keys_;
    std::string userId_;
};

}  // namespace

void watchForCrashes() {
    const std::string path = dataFolder() + "crashes.log";
    if (path.size() >= sizeof crashFile) return;
    path.copy(crashFile, path.size());
    crashFile[path.size()] = '\0';
    struct sigaction action{};
    action.sa_handler = onCrash;
    action.sa_flags = static_cast<int>(SA_RESETHAND | SA_NODEFER);
    for (const int signal : {SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT}) ::sigaction(signal, &action, nullptr);
}

void appendRecord(const std::string& fileName, const Json& record) noexcept {
    try {
        const std::string path = dataFolder() + fileName, line = compactJson(record) + "\n";
        std::error_code none;
        if (std::filesystem::file_size(path, none) > largestFile && !none) moveFile(path, path + ".old");
        const int file = ::open(path.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
        if (file < 0) return;
        const ssize_t written = ::write(file, line.data(), line.size());
        ::close(file);
        (void)written;
    } catch (...) {  // a report that fails must not make another one
    }
}

std::string withoutSecrets(const std::string& text) {
    if (text.find_first_of("?#=:") == std::string::npos) return text;  // most lines, spared the search
    static const std::regex parameters(R"((https?://[^\s?#"]*)[?#][^\s"]*)"),
        secrets(R"(((token|secret|password|api_?key)\w*\\*["']?\s*[:=]\s*\\*["']?)[^\s"'\\,;&}]+)",
                std::regex::icase);
    const std::string plain = std::regex_replace(text.substr(0, longestText), parameters, "$1");
    return std::regex_replace(plain, secrets, "$1...");
}

std::vector<std::string> takeAnalyticsEvents() { return std::exchange(takenEvents(), {}); }

std::unique_ptr<AnalyticsService> makeLocalAnalytics() { return std::make_unique<LocalAnalytics>(); }
std::unique_ptr<CrashService> makeLocalCrashReports() { return std::make_unique<LocalCrashReports>(); }

}  // namespace engine
