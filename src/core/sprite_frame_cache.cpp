/*
 * Answers picture keys with sprite frames. A sheet arrives as property list text and a picture;
 * readSheet turns the two into named frames for spriteFrames_, and loadedSheets_ keeps the names
 * to erase when the sheet goes. getKeySprite looks there first, then among the packaged pictures,
 * which it holds apart in pictures_ so that removing a sheet does not touch them. A sheet is read
 * in full before its frames are stored, so an error in one frame adds none.
 */
#include "core/sprite_frame_cache.h"

#include "base/number_text.h"
#include "core/plist.h"
#include "engine/sheet_frame.h"
#include "engine/storage.h"
#include "net/sprite_downloader.h"

namespace {

// Braces are dropped, not matched: "{{1,2},{3,4}}" becomes "1,2,3,4" and gives four numbers.
// Numbers beyond the count are returned too, and the callers leave them unread.
std::vector<float> numbersIn(std::string_view text, std::size_t count) {
    std::vector<float> numbers;
    for (const std::string& part :
         split(replacedAll(replacedAll(std::string(text), "{", ""), "}", ""), ',')) {
        const auto value = parseNumber(part);
        if (!value) throw DocumentError("sprite sheet: \"" + std::string(text) + "\" is no place or size");
        numbers.push_back(static_cast<float>(*value));
    }
    if (numbers.size() < count)
        throw DocumentError("sprite sheet: \"" + std::string(text) + "\" is too short");
    return numbers;
}

// The keys of the two formats in use; what they mean is the same.
struct FrameKeys {
    const char *place, *size, *offset, *fullSize, *turned;
};
constexpr FrameKeys secondFormat{"frame", nullptr, "offset", "sourceSize", "rotated"};
constexpr FrameKeys thirdFormat{"textureRect", "spriteSize", "spriteOffset", "spriteSourceSize",
                                "textureRotated"};

SpriteFrame readFrame(const Json& entry, const FrameKeys& keys, const Sprite& sheet,
                      const std::string& name) {
    Box place = SpriteFrameCache::getRect(readText(entry, keys.place));
    if (keys.size) place.size = SpriteFrameCache::getVector2(readText(entry, keys.size));
    const bool isTurned = readBool(entry, keys.turned);
    // A turned frame lies on its side, so one of 30 x 40 takes up 40 x 30 in the sheet. With its
    // corner 20 below the top of a sheet 256 high, the region starts at 256 - 20 - 30 = 206.
    const Vec2 stored = isTurned ? Vec2{place.size.y, place.size.x} : place.size;
    // Sheets count from the top.
    const Box region{{place.corner.x, sheet.region().size.y - place.corner.y - stored.y}, stored};
    Vec2 fullSize = SpriteFrameCache::getVector2(readText(entry, keys.fullSize));
    if (keys.size && !isTurned) fullSize = stored;  // the third format keeps these trimmed
    return {sheetFrame(sheet, region, fullSize, isTurned ? StoredAs::turned : StoredAs::upright, name),
            SpriteFrameCache::getVector2(readText(entry, keys.offset))};
}

std::string frameName(const std::string& key) {
    return key.find(".png") == std::string::npos ? key + ".png" : key;
}

using Frames = std::vector<std::pair<std::string, SpriteFrame>>;

Frames readSheet(const Json& plist, const Sprite& sheet) {
    const Json* head = findMember(plist, "metadata");
    if (!head) throw DocumentError("sprite sheet: no \"metadata\"");
    const int format = head->is_object() ? readInt(*head, "format") : -1;
    const Json entries = readObject(plist, "frames");
    Frames frames;
    for (const auto& [name, entry] : entries.items()) {
        // In an unknown format the names still count, but their entries are not read. Metadata
        // that is no object ends up here as well.
        const bool isKnown = format == 2 || format == 3;
        frames.emplace_back(name,
                            isKnown ? readFrame(entry, format == 2 ? secondFormat : thirdFormat, sheet, name)
                                    : SpriteFrame{});
    }
    return frames;
}

}  // namespace

SpriteFrameCache& SpriteFrameCache::instance() {
    static SpriteFrameCache cache;
    return cache;
}

void SpriteFrameCache::addSpriteFramesWithFile(const std::string& name) {
    if (loadedSheets_.contains(name)) return;
    const std::string path = "TexturePacker/" + name;
    if (!fileExists(joinBelow(assetFolder(), path + ".plist"))) return;
    const auto plist = packagedText(path);
    const Sprite sheet = packagedSprite(path);
    if (!plist || !sheet) throw DocumentError("sprite sheet \"" + name + "\" is broken");
    addSpriteFramesWithFile(*plist, sheet, name);
}

void SpriteFrameCache::addSpriteFramesWithFile(std::string_view plist, const Sprite& sheet,
                                               const std::string& name) {
    if (loadedSheets_.contains(name)) return;
    const Json document = PList::LoadText(plist), frames = readObject(document, "frames");
    addSpriteFramesWithDictionary(document, sheet);
    // Recorded only once the frames are in, so a sheet that failed can be loaded again. The list
    // also takes names that an earlier sheet had already filled.
    auto& names = loadedSheets_[name];
    for (const auto& [frame, entry] : frames.items()) names.push_back(frame);
}

void SpriteFrameCache::addSpriteFramesWithDictionary(const Json& plist, const Sprite& sheet) {
    // emplace leaves a frame that is already there as it is. Frames that come straight through
    // here are on no sheet's list.
    for (auto& [name, frame] : readSheet(plist, sheet))
        spriteFrames_.emplace(std::move(name), std::move(frame));
}

void SpriteFrameCache::addSpriteFrame(const Sprite& sprite, const std::string& name) {
    spriteFrames_.emplace(name, SpriteFrame{sprite, {}});
}

void SpriteFrameCache::removeSpriteFramesFromFile(const std::string& name) {
    const auto sheet = loadedSheets_.extract(name);
    if (sheet.empty()) return;
    for (const std::string& frame : sheet.mapped()) spriteFrames_.erase(frame);
}

const SpriteFrame* SpriteFrameCache::getKeySprite(const std::string& key) {
    const std::string name = frameName(key);
    const auto found = spriteFrames_.find(name);
    // Map entries do not move when others are added, so the pointer holds until this frame is
    // erased. The frame found may have no sprite.
    if (found != spriteFrames_.end()) return &found->second;
    const Sprite picture = packagedSprite("Sprites/" + name.substr(0, name.rfind(".png")), Missing::isFine);
    // Assigning to the same name again reuses the entry, so pointers handed out before stay good.
    return picture ? &(pictures_[name] = {picture, {}}) : nullptr;
}

void SpriteFrameCache::changeSprite(const std::string& key, const Sprite& sprite) {
    // An unknown key gets an entry here, which then hides the packaged picture of that name. A
    // known frame keeps its offset.
    spriteFrames_[frameName(key)].sprite = sprite;
}

void SpriteFrameCache::SetSpriteFromKey(Image& image, const std::string& key) {
    auto* downloader = SpriteDownloader::instance();
    if (!downloader) return;
    // The weak reference lets the image go before the result comes; the result is then dropped.
    downloader->DownloadSprite("file://" + joinBelow(assetFolder(), key), key,
                               [target = Weak<Image>(image)](const SpriteResultData& result) {
                                   if (target) target->setSprite(result.mSprite);
                               });
}

Vec2 SpriteFrameCache::getVector2(std::string_view text) {
    const auto numbers = numbersIn(text, 2);
    return {numbers[0], numbers[1]};
}

Box SpriteFrameCache::getRect(std::string_view text) {
    const auto numbers = numbersIn(text, 4);
    return {{numbers[0], numbers[1]}, {numbers[2], numbers[3]}};
}
