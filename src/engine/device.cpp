#include <SDL_misc.h>
#include <ifaddrs.h>
#include <net/if.h>
#include <sys/utsname.h>

#include <algorithm>
#include <filesystem>
#include <limits>

#include "base/number_text.h"
#include "base/random.h"
#include "engine/errors.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

std::string readOrMakeId(const std::string& path) {
    std::string id;
    guarded("device id", [&] {
        if (fileExists(path)) id = trimmed(readFile(path));
    });
    if (!id.empty()) return id;
    id = newGuid();
    guarded("device id", [&] { writeFile(path, id); });
    return id;
}

bool hasOutsideInterface() {
    ifaddrs* first = nullptr;
    if (getifaddrs(&first) != 0) return false;
    bool found = false;
    for (const ifaddrs* entry = first; entry && !found; entry = entry->ifa_next) {
        const bool addressed = entry->ifa_addr && (entry->ifa_addr->sa_family == AF_INET ||
                                                   entry->ifa_addr->sa_family == AF_INET6);
        found = addressed && (entry->ifa_flags & IFF_RUNNING) && !(entry->ifa_flags & IFF_LOOPBACK);
    }
    freeifaddrs(first);
    return found;
}

}  // namespace

const std::string& deviceId() {
    Storage& storage = Storage::current();
    if (storage.deviceId.empty()) storage.deviceId = readOrMakeId(storage.dataFolder + "device.txt");
    return storage.deviceId;
}

std::string appVersion() { return "1.0"; }

std::string deviceModel() {
    std::string model;
    guarded("device model", [&] {
        const std::string path = "/sys/class/dmi/id/product_name";
        if (fileExists(path)) model = trimmed(readFile(path));
    });
    return model.empty() ? "PC" : model;
}

std::string systemName() {
    utsname about{};
    return ::uname(&about) == 0 ? std::string(about.sysname) + " " + about.release : "Linux";
}

bool openUrl(std::string_view address) {
    const bool allowed = address.starts_with("https://") || address.starts_with("mailto:");
    const bool clean = std::all_of(address.begin(), address.end(),
                                   [](char letter) { return letter > ' ' && letter != '\x7f'; });
    if (!allowed || !clean) {
        log(LogLevel::warning, "an address is not opened: only https and mailto are");
        return false;
    }
    log(LogLevel::information, "opens " + addressForLog(address));
    return !Storage::current().headless && SDL_OpenURL(std::string(address).c_str()) == 0;
}

std::int64_t freeBytesBeside(const std::string& path) {
    std::error_code error;  // some disks do not tell: then the write itself will
    const auto space = std::filesystem::space(path, error);
    constexpr std::int64_t unknown = std::numeric_limits<std::int64_t>::max();
    return error ? unknown : static_cast<std::int64_t>(space.available);
}

bool isDiskFull() {
    const Storage& storage = Storage::current();
    return storage.isDiskFull.value_or(freeBytesBeside(storage.dataFolder) < roomForPlayer);
}

void setDiskFull(bool isFull) { Storage::current().isDiskFull = isFull; }

std::string addressForLog(std::string_view url) {
    const std::string_view plain = url.substr(0, url.find_first_of("?#"));
    const std::size_t scheme = plain.find("://");
    if (scheme == std::string_view::npos) return std::string(plain.substr(0, plain.find(':')));
    const std::size_t host = scheme + 3, path = std::min(plain.find('/', host), plain.size());
    const std::size_t user = plain.substr(host, path - host).rfind('@');
    const std::size_t from = user == std::string_view::npos ? host : host + user + 1;
    return std::string(plain.substr(0, host)).append(plain.substr(from));
}

bool isLoopbackHost(std::string_view host) {
    if (host.starts_with("[")) return host.starts_with("[::1]");
    const std::string name = lowered(host.substr(0, host.find(':')));
    return name == "localhost" ||
           (name.starts_with("127.") && name.find_first_not_of("0123456789.") == std::string::npos);
}

bool networkAttached() {
    const Storage& storage = Storage::current();
    if (storage.networkAttached) return *storage.networkAttached;
    return isLoopbackHost(storage.settings.getText("serverHost")) || hasOutsideInterface();
}

void setNetworkAttached(bool attached) { Storage::current().networkAttached = attached; }

}  // namespace engine
