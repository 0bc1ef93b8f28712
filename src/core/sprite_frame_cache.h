#pragma once
// The frames of all loaded sprite sheets, by name. A screen loads its sheets when it opens and removes them
// when it closes; frames in use stay good. A frame name belongs in one sheet only: the first one loaded wins,
// and removing any sheet with that name removes it.
//
// Most sheets that the code-built screens name are not packed: their frames are pictures of the kit, always
// there. content/art/kit.json draws one of the frame's name, or says under "sameAs" which one serves.
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "engine/graphics.h"
#include "engine/names.h"

struct SpriteFrame {
    Sprite sprite;  // none for a sheet of an unknown format
    Vec2 offset;    // of the trimmed frame's centre from the full one's, in sheet pixels
};

class SpriteFrameCache {
public:
    static SpriteFrameCache& instance();

    // The packaged sheet "TexturePacker/" + name, once, if there is one. Error when it is broken; nothing is
    // added then.
    void addSpriteFramesWithFile(const std::string& name);
    // A downloaded one: the text of its property list, its picture, and the name to know it by.
    void addSpriteFramesWithFile(std::string_view plist, const Sprite& sheet, const std::string& name);
    void addSpriteFramesWithDictionary(const Json& plist, const Sprite& sheet);
    void addSpriteFrame(const Sprite& sprite, const std::string& name);
    bool holds(const std::string& name) const { return loadedSheets_.contains(name); }
    void removeSpriteFramesFromFile(const std::string& name);  // not loaded: nothing

    // ".png" is added to a key that has it nowhere. None when there is no such frame.
    const SpriteFrame* getKeySprite(const std::string& key);
    void changeSprite(const std::string& key, const Sprite& sprite);  // for all who ask from now on
    // A picture beside the packaged files, into an image.
    static void SetSpriteFromKey(Image& image, const std::string& key);

    static Vec2 getVector2(std::string_view text);  // "{x,y}"
    static Box getRect(std::string_view text);      // "{{x,y},{w,h}}"

private:
    std::map<std::string, SpriteFrame> spriteFrames_, pictures_;
    std::map<std::string, std::vector<std::string>> loadedSheets_;  // name -> names of its frames
};
