#include <SDL_filesystem.h>

#include <memory>
#include <stdexcept>

#include "base/json.h"
#include "engine/background.h"
#include "engine/errors.h"
#include "engine/parallel.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

std::string folderOf(char* text) {
    const std::unique_ptr<char, decltype(&SDL_free)> owned(text, SDL_free);
    return owned ? owned.get() : "./";
}

std::string prepared(std::string folder) {
    if (!folder.ends_with('/')) folder += '/';
    makeFolder(folder);
    return folder;
}

std::string dataFolderOf(const Setup& setup) {
    return prepared(setup.dataFolder.empty() ? folderOf(SDL_GetPrefPath("", setup.title.c_str()))
                                             : setup.dataFolder);
}

std::string assetFolderOf(const Setup& setup) {
    if (setup.assetFolder.empty()) return folderOf(SDL_GetBasePath()) + "content/packaged/";
    return setup.assetFolder + (setup.assetFolder.ends_with('/') ? "" : "/");
}

std::string lastPart(std::string_view name) { return std::string(name.substr(name.rfind('/') + 1)); }

// The path of a packaged file with one of these endings; empty when there is none.
std::string findPackaged(std::string_view name, std::initializer_list<const char*> endings) {
    std::string found;
    guarded("packaged resource", [&] {
        for (const char* ending : endings) {
            std::string path = joinBelow(assetFolder(), std::string(name) + ending);
            if (fileExists(path)) return void(found = std::move(path));
        }
    });
    return found;
}

// Reads each resource once. A missing one is an answer too, kept and logged once like the others.
template <class Value, class Read>
const Value& kept(std::map<std::string, Value, std::less<>>& cache, std::string_view name, Read read,
                  Missing missing = Missing::isLogged) {
    const auto found = cache.find(name);
    if (found != cache.end()) return found->second;
    Value value{};
    guarded("packaged resource", [&] { value = read(); });
    if (!value && missing == Missing::isLogged)
        log(LogLevel::warning, "packaged resource missing or broken: " + std::string(name));
    return cache.emplace(name, std::move(value)).first->second;
}

// What pictures.json says about the packaged pictures that are not plain.
const PackagedPicture& pictureOf(std::string_view name) {
    auto& pictures = Storage::current().pictures;
    if (!pictures) {
        pictures.emplace();
        guarded("pictures.json", [&] {
            const std::string path = assetFolder() + "pictures.json";
            if (!fileExists(path)) return;
            const Json document = parseObject(readFile(path));
            for (const auto& [key, row] : document.items())
                pictures->emplace(key,
                                  PackagedPicture{lookFrom(row, lastPart(key)), readText(row, "sameAs", "")});
        });
    }
    return pictures->try_emplace(std::string(name), PackagedPicture{{.name = lastPart(name)}, ""})
        .first->second;
}

// Decoding takes longest of all at a start: an engine takes over what the last one of this process decoded.
struct DecodedPictures {
    std::string folder;
    Storage::Sprites sprites;
} decodedBefore;

}  // namespace

Storage* Storage::current_ = nullptr;

Storage::Storage(const Setup& setup)
    : dataFolder(dataFolderOf(setup)),
      cacheFolder(prepared(setup.cacheFolder.empty() ? dataFolder + "cache/" : setup.cacheFolder)),
      assetFolder(assetFolderOf(setup)),
      force([how = setup.force ? setup.force : forceFolder, folder = dataFolder] { how(folder); }),
      headless(setup.headless),
      settings(dataFolder + "settings.json") {
    if (setup.virtualClock) networkAttached = true;
    DecodedPictures before = std::exchange(decodedBefore, {});
    if (before.folder == assetFolder) sprites = std::move(before.sprites);
    current_ = this;
}

Storage::~Storage() {
    std::erase_if(sprites, [](const auto& entry) { return !entry.second; });
    decodedBefore = {assetFolder, std::move(sprites)};
    current_ = nullptr;
}

Storage& Storage::current() {
    if (!current_) throw std::logic_error("settings and files need an engine");
    return *current_;
}

Sprite::Look lookFrom(const Json& row, std::string name) {
    Sprite::Look look{.name = std::move(name), .density = readFloat(row, "density", 1)};
    if (!(look.density >= .25f && look.density <= 8)) throw DocumentError("\"density\" is out of range");
    const Json border = readList(row, "border", Json::array({0, 0, 0, 0}));
    if (border.size() != 4) throw DocumentError("\"border\": four numbers expected");
    const auto side = [&](int index) { return static_cast<float>(toDouble(border[index], "border")); };
    look.borders = {side(0), side(1), side(2), side(3)};
    return look;
}

void onceOnDisk(std::function<void()> call) {
    workers().run([force = Storage::current().force, call = std::move(call)]() mutable {
        force();
        return std::move(call);
    });
}

const std::string& dataFolder() { return Storage::current().dataFolder; }
const std::string& cacheFolder() { return Storage::current().cacheFolder; }
const std::string& assetFolder() { return Storage::current().assetFolder; }

std::optional<std::string> packagedText(std::string_view name) {
    return kept(Storage::current().texts, name, [&]() -> std::optional<std::string> {
        const std::string path = findPackaged(name, {".txt", ".json", ".xml", ".plist", ".csv"});
        if (path.empty()) return std::nullopt;
        return readFile(path);
    });
}

Sprite packagedSprite(std::string_view name, Missing missing) {
    const auto read = [&] {
        const PackagedPicture& picture = pictureOf(name);
        if (!picture.sameAs.empty()) return packagedSprite(picture.sameAs).named(picture.look.name);
        const std::string path = findPackaged(name, {".png", ".jpg"});
        return path.empty() ? Sprite() : Sprite::decode(readFile(path), picture.look);
    };
    return kept(Storage::current().sprites, name, read, missing);
}

void decodePackagedSprites(const std::vector<std::string>& names) {
    struct Wanted {
        std::string name, path;
        Sprite::Look look;
        Sprite sprite;
    };
    std::vector<Wanted> all;
    for (const std::string& name : names) {
        const std::string path = findPackaged(name, {".png", ".jpg"});
        if (!path.empty() && !Storage::current().sprites.contains(name)) {
            all.push_back({name, path, pictureOf(name).look, {}});
        }
    }
    constexpr double muchWork = 1e9;
    inParallel(static_cast<int>(all.size()), muchWork, [&all](int index) {
        Wanted& wanted = all[static_cast<std::size_t>(index)];
        guarded("packaged picture",
                [&] { wanted.sprite = Sprite::decode(readFile(wanted.path), wanted.look); });
    });
    for (Wanted& wanted : all) {
        if (wanted.sprite) Storage::current().sprites.emplace(wanted.name, std::move(wanted.sprite));
    }
}

Sound packagedSound(std::string_view name) {
    return kept(Storage::current().sounds, name, [&] {
        const std::string path = findPackaged(name, {".ogg", ".wav"});
        if (path.empty()) return Sound();
        const std::string bytes = readFile(path);
        return Sound::decode(std::as_bytes(std::span(bytes)), lastPart(name));
    });
}

}  // namespace engine
