#include <cmath>
#include <stdexcept>

#include "base/json.h"
#include "engine/background.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

std::string copyOf(const std::string& path) { return path + ".copy"; }

std::string secretsPath() { return dataFolder() + "secrets.json"; }

Json readSecrets() {
    Json secrets = Json::object();
    guarded("secrets", [&] {
        if (fileExists(secretsPath())) secrets = parseObject(readFile(secretsPath()));
    });
    return secrets;
}

void writeSecrets(const Json& secrets) { replaceFile(secretsPath(), compactJson(secrets), 0600); }

}  // namespace

Settings& settings() { return Storage::current().settings; }

// After a power cut the file may be empty or half. It stays until the next flush: a game that dies before
// that must not find none, and begin anew.
Settings::Settings(std::string path) : path_(std::move(path)) {
    if (!fileExists(path_)) return;
    if (guarded("settings", [this] { read(path_); })) return;
    guarded("settings", [this] { copyFile(path_, path_ + ".broken"); });
    const std::string copy = copyOf(path_);
    const bool isSaved = fileExists(copy) && guarded("copy of the settings", [&] { read(copy); });
    changed_ = isSaved;
    log(LogLevel::error, std::string("The settings cannot be read and were set aside; they are now ") +
                             (isSaved ? "those of a moment before" : "empty"));
}

void Settings::read(const std::string& path) {
    const Json document = parseOwnObject(readFile(path));
    for (const auto& [key, value] : document.items()) {
        if (value.is_string()) {
            values_.emplace(key, value.get<std::string>());
        } else if (value.is_number_integer()) {
            values_.emplace(key, value.get<std::int64_t>());
        } else if (value.is_number()) {
            values_.emplace(key, value.get<double>());
        }
    }
}

const Settings::Value* Settings::find(std::string_view key) const {
    const auto found = values_.find(key);
    return found == values_.end() ? nullptr : &found->second;
}

std::int64_t Settings::getInt(std::string_view key, std::int64_t fallback) const {
    const Value* value = find(key);
    const auto* number = value ? std::get_if<std::int64_t>(value) : nullptr;
    return number ? *number : fallback;
}

double Settings::getDouble(std::string_view key, double fallback) const {
    const Value* value = find(key);
    if (!value) return fallback;
    if (const auto* whole = std::get_if<std::int64_t>(value)) return static_cast<double>(*whole);
    const auto* number = std::get_if<double>(value);
    return number ? *number : fallback;
}

std::string Settings::getText(std::string_view key, std::string_view fallback) const {
    const Value* value = find(key);
    const auto* text = value ? std::get_if<std::string>(value) : nullptr;
    return text ? *text : std::string(fallback);
}

void Settings::set(std::string_view key, Value value) {
    const auto [place, added] = values_.try_emplace(std::string(key), value);
    if (!added && place->second == value) return;
    place->second = std::move(value);
    changed_ = true;
}

void Settings::setInt(std::string_view key, std::int64_t value) { set(key, value); }

// A file cannot hold what is no number, and one bad sum must not stop all others from being saved.
void Settings::setDouble(std::string_view key, double value) {
    if (!std::isfinite(value)) throw std::invalid_argument("setting " + std::string(key) + ": not a number");
    set(key, value);
}

void Settings::setText(std::string_view key, std::string_view value) { set(key, std::string(value)); }

bool Settings::has(std::string_view key) const { return find(key) != nullptr; }

void Settings::remove(std::string_view key) {
    const auto found = values_.find(key);
    if (found == values_.end()) return;
    values_.erase(found);
    changed_ = true;
}

void Settings::clear() {
    changed_ = changed_ || !values_.empty();
    values_.clear();
}

// A full disk is no reason to end the handler that saved: it is logged, and the next call tries again.
void Settings::flush() {
    if (!changed_) return;
    Json document = Json::object();
    auto& members = document.get_ref<Json::object_t&>();
    for (const auto& [key, value] : values_) {
        std::visit([&, name = key](const auto& plain) { members.emplace_back(name, plain); }, value);
    }
    std::string text = compactJson(document);
    changed_ = !guarded("settings", [&] { writeFile(path_, text); });
    if (!changed_) keepCopy(std::move(text));
}

// The file itself is written far too often to wait for the disk each time.
void Settings::keepCopy(std::string text) {
    constexpr double pauseSeconds = 10;
    const bool isRecent = copiedAt_ > 0 && realTime() < copiedAt_ + pauseSeconds;
    if (isCopying_ || isRecent) return;
    isCopying_ = true;
    copiedAt_ = realTime();
    workers().run([this, path = copyOf(path_), text = std::move(text)] {
        try {
            writeFileForGood(path, text);
        } catch (const std::exception& error) {  // such as a full disk: the next one tries again
            log(LogLevel::error, std::string("settings: ") + error.what());
        }
        return [this] { isCopying_ = false; };
    });
}

void setSecret(std::string_view name, std::string_view text) {
    Json secrets = readSecrets();
    secrets[std::string(name)] = std::string(text);
    writeSecrets(secrets);
}

std::string secret(std::string_view name) {
    const Json secrets = readSecrets();
    return readText(secrets, name, "");
}

void removeSecret(std::string_view name) {
    Json secrets = readSecrets();
    if (secrets.erase(std::string(name)) > 0) writeSecrets(secrets);
}

}  // namespace engine
