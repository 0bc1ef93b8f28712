/*
 * Reads a motion file's XML by way of JSON. The text comes from the device or the package; parse
 * then takes the starting values and the keyframes from each top-level element. Optional members
 * that are missing stay empty or get a neutral value, while an element of the wrong shape ends the
 * reading with a DocumentError.
 */
#include "fx/motion_file.h"

#include "base/xml.h"
#include "engine/storage.h"
#include "fx/effect_number.h"

namespace {

constexpr std::size_t mostKeyframes = 5000;

// Follows the names downwards. A missing step or a last one that is no object gives a shared empty
// object, so callers can go on to read with their fallbacks. Otherwise the result points into
// `parent`, which must outlive it.
const Json& memberOf(const Json& parent, std::initializer_list<const char*> path) {
    static const Json none = Json::object();
    const Json* at = &parent;
    for (const char* name : path) {
        at = at->is_object() ? findMember(*at, name) : nullptr;
        if (!at) return none;
    }
    return at->is_object() ? *at : none;
}

// Keeps "not given" apart from a written 0, which a plain fallback would mix up.
std::optional<float> maybeNumber(const Json& element, const char* name) {
    return findMember(element, name) ? std::optional(drawable(readDouble(element, name))) : std::nullopt;
}

void readSource(MotionFile& motion, const Json& source) {
    if (findMember(source, "frameRate")) motion.frameRate = readDouble(source, "frameRate");
    motion.x = maybeNumber(source, "x");
    motion.y = maybeNumber(source, "y");
    // Each axis falls back by itself: a file with just a scaleX of 2 gives {2, 1}.
    motion.scale = {maybeNumber(source, "scaleX").value_or(1), maybeNumber(source, "scaleY").value_or(1)};
    motion.rotation = maybeNumber(source, "rotation").value_or(0);
    const Json& point = memberOf(source, {"transformationPoint", "geom:Point"});
    // The file counts y the other way round: .25 becomes .75. Without a point the pivot stays
    // unset.
    if (!point.empty())
        motion.pivot = Vec2{drawable(readDouble(point, "x")), 1 - drawable(readDouble(point, "y"))};
}

MotionKeyframe readKeyframe(const Json& element) {
    if (!element.is_object()) throw DocumentError("a keyframe without members");
    // These names must keep the order in which MotionKeyframe declares its fields, or it won't
    // compile.
    return {.index = readInt(element, "index", 0),
            .ease = readDouble(memberOf(element, {"tweens", "SimpleEase"}), "ease", 0),
            .x = maybeNumber(element, "x"),
            .y = maybeNumber(element, "y"),
            .scaleX = maybeNumber(element, "scaleX"),
            .scaleY = maybeNumber(element, "scaleY"),
            .rotation = maybeNumber(element, "rotation"),
            .rotateDirection = readText(element, "rotateDirection", ""),
            .alpha = maybeNumber(memberOf(element, {"color", "Color"}), "alphaMultiplier"),
            .firstFrame = readInt(element, "firstFrame", 1)};
}

}  // namespace

MotionFile MotionFile::parse(std::string_view xml) {
    MotionFile motion;
    const Json document = xmlToJson(xml);
    for (const auto& [name, root] : document.items()) {
        if (!root.is_object()) throw DocumentError("\"" + name + "\" is empty");
        readSource(motion, memberOf(root, {"source", "Source"}));
        const Json* keyframes = findMember(root, "Keyframe");
        if (!keyframes) continue;
        const Json list = asList(*keyframes);
        // Checked before any keyframe of this list is converted: 5000 pass, 5001 don't.
        if (list.size() > mostKeyframes) throw DocumentError("too many keyframes");
        for (const Json& element : list) motion.keyframes.push_back(readKeyframe(element));
    }
    return motion;
}

MotionFile MotionFile::read(const std::string& path) {
    if (fileExists(path)) return parse(readFile(path));
    // Packaged texts are looked up without the ending: "a/b.xml" becomes "a/b". Other names are
    // used unchanged.
    const auto text = packagedText(path.ends_with(".xml") ? path.substr(0, path.size() - 4) : path);
    if (!text) throw DocumentError("there is no such file");
    return parse(*text);
}
