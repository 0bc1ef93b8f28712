#include "server/content_host.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>
#include <memory>

#include "base/files.h"
#include "base/json.h"
#include "base/number_text.h"

namespace {

struct Span {
    std::size_t first = 0, length = 0;
};

const char* contentType(const std::filesystem::path& file) {
    static constexpr std::pair<const char*, const char*> types[] = {
        {".json", "application/json"}, {".png", "image/png"}, {".jpg", "image/jpeg"}, {".webp", "image/webp"},
        {".ogg", "audio/ogg"},         {".wav", "audio/wav"}, {".txt", "text/plain"}, {".xml", "text/xml"}};
    for (const auto& [extension, type] : types) {
        if (file.extension() == extension) return type;
    }
    return "application/octet-stream";
}

// The asked part of a file, none when it lies outside. The library itself would send wrong lengths for a
// range that passes the end of the file.
std::optional<Span> askedSpan(const httplib::Ranges& ranges, std::size_t size) {
    if (ranges.size() != 1) return std::nullopt;
    const auto [first, last] = ranges.front();
    const auto end = static_cast<ssize_t>(size);
    const ssize_t from = first >= 0 ? first : std::max<ssize_t>(0, end - last);
    const ssize_t until = first >= 0 && last >= 0 ? std::min(last + 1, end) : end;
    if (from >= until) return std::nullopt;
    return Span{static_cast<std::size_t>(from), static_cast<std::size_t>(until - from)};
}

// Read piece by piece while it goes out, so that large files cost no memory.
void sendFile(const std::filesystem::path& path, Span span, httplib::Response& response) {
    auto file = std::make_shared<std::ifstream>(path, std::ios::binary);
    const auto send = [file, span](std::size_t offset, std::size_t length, httplib::DataSink& sink) {
        char buffer[64 * 1024];
        file->seekg(static_cast<std::streamoff>(span.first + offset));
        file->read(buffer, static_cast<std::streamsize>(std::min(length, sizeof buffer)));
        return file->gcount() > 0 && sink.write(buffer, static_cast<std::size_t>(file->gcount()));
    };
    response.set_content_provider(span.length, contentType(path), send);
}

void refuseRange(std::size_t size, httplib::Response& response) {
    response.status = 416;
    response.set_header("Content-Range", fmt::format("bytes */{}", size));
}

bool isSafeName(std::string_view name) {
    return !name.empty() && name.front() != '.' && std::none_of(name.begin(), name.end(), [](char letter) {
        return letter == '\\' || static_cast<unsigned char>(letter) < 0x20;
    });
}

}  // namespace

std::filesystem::path fileBelow(const std::filesystem::path& folder, std::string_view urlPath) {
    if (folder.empty() || !urlPath.starts_with('/')) return {};
    std::filesystem::path file = folder;
    for (const std::string& name : split(urlPath.substr(1), '/')) {
        if (!isSafeName(name)) return {};
        file /= name;
    }
    return file;
}

ContentHost::ContentHost(std::filesystem::path folder, std::string address)
    : folder_(std::move(folder)), address_(std::move(address)) {}

void ContentHost::answer(const httplib::Request& request, httplib::Response& response) const {
    // Ranges are applied here; the library must not cut a second time.
    const httplib::Ranges ranges = std::exchange(const_cast<httplib::Request&>(request).ranges, {});
    const std::filesystem::path file = fileBelow(folder_, request.path);
    std::error_code error;
    if (file.empty() || !std::filesystem::is_regular_file(file, error)) {
        response.status = 404;
        return;
    }
    if (request.path == "/prod/content/RemoteConfig.json") return answerRemoteConfig(file, response);

    if (ranges.empty() && file.extension() == ".json")  // the library packs it for whoever takes that
        return response.set_content(readFile(file.string()), contentType(file));

    const std::size_t size = std::filesystem::file_size(file);
    response.set_header("Accept-Ranges", "bytes");
    Span span{0, size};
    if (!ranges.empty()) {
        const std::optional<Span> asked = askedSpan(ranges, size);
        if (!asked) return refuseRange(size, response);
        span = *asked;
        response.status = 206;
        const std::size_t last = span.first + span.length - 1;
        response.set_header("Content-Range", fmt::format("bytes {}-{}/{}", span.first, last, size));
    }
    if (span.length == 0) return response.set_content("", contentType(file));
    sendFile(file, span, response);
}

// The document names the catalogue's address, which only the running server knows.
void ContentHost::answerRemoteConfig(const std::filesystem::path& file, httplib::Response& response) const {
    Json document = parseJson(readFile(file));
    if (document.is_null()) return response.set_content("null", "application/json");  // nothing changes
    for (Json& catalogue : document["assetCatalogInfo"]) {
        for (auto& [key, value] : catalogue.items()) {
            if (key.starts_with("URLInfo_") && value.is_object()) value["URL"] = address_ + "/content";
        }
    }
    response.set_content(compactJson(document), "application/json");
}
