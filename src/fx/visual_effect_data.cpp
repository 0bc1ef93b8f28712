#include "fx/visual_effect_data.h"

#include <algorithm>
#include <map>

#include "base/number_text.h"
#include "core/ktv_util.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "fx/effect_number.h"

namespace {

constexpr double longest = 600;  // seconds
constexpr int mostFrames = 60'000, mostNodes = 2000;

Vec2 pairOf(const Json& frame) {
    const Vec2 pair = KTV_Util::Vector2MakeWithStringRepresentation(readText(frame, "value"));
    return {drawable(pair.x), drawable(pair.y)};
}
float numberOf(const Json& frame) { return drawable(readDouble(frame, "value")); }

// One element counts as a list of one.
Json elementsOf(const Json& parent, const char* name) {
    const Json* elements = parent.is_object() ? findMember(parent, name) : nullptr;
    return elements ? asList(*elements) : Json::array();
}

template <class T, class Read>
EffectTrack<T> readTrack(const Json& property, Read read) {
    EffectTrack<T> track;
    for (const Json& frame : elementsOf(property, "frame"))
        track.push_back({readInt(frame, "index"), read(frame)});
    return track;
}

void readProperty(EffectLayer& layer, const Json& property) {
    const std::string type = readText(property, "type", "");
    const Vec2 size{std::max(layer.size.x, 1e-3f), std::max(layer.size.y, 1e-3f)};
    const auto anchor = [size](const Json& frame) {
        const Vec2 at = pairOf(frame) * KTV_Util::KVT_ScaleFactor;
        return Vec2{at.x / size.x, (size.y - at.y) / size.y};
    };
    const auto place = [](const Json& frame) {
        return pairOf(frame) * Vec2{1, -1} * KTV_Util::KVT_ScaleFactor;
    };
    if (type == "Anchor_Point") layer.anchorPoint = readTrack<Vec2>(property, anchor);
    if (type == "Position") layer.position = readTrack<Vec2>(property, place);
    if (type == "Scale")
        layer.scale = readTrack<Vec2>(property, [](const Json& frame) { return pairOf(frame) / 100; });
    if (type == "Rotation") layer.rotation = readTrack<float>(property, numberOf);
    if (type == "Opacity")
        layer.opacity =
            readTrack<float>(property, [](const Json& frame) { return numberOf(frame) / 100 * 255; });
    if (type == "Saturation") layer.saturation = readTrack<float>(property, numberOf);
    if (type == "Alpha")
        layer.alpha = readTrack<float>(property, [](const Json& frame) { return numberOf(frame) / 100; });
}

void readTransform(EffectLayer& layer, const Json& element) {
    for (const Json& group : elementsOf(element, "group")) {
        if (!group.is_object() || readText(group, "name", "") != "Transform") continue;
        for (const Json& property : elementsOf(group, "property")) readProperty(layer, property);
    }
}

// What a layer leaves out stands still in its middle, at its own size.
template <class T>
void complete(EffectTrack<T>& track, T standard) {
    if (track.empty()) track.push_back({0, standard});
}

Vec2 sizeOf(const Json& element) {
    const auto side = [&](const char* name) { return drawable(readDouble(element, name, 0)); };
    return KTV_Util::KVT_ScaledSize(side("width"), side("height"));
}

void readShade(EffectLayer& layer, const Json& element) {
    if (const std::string colour = readText(element, "shade", ""); colour.size() == 7)
        layer.shade = Colour::hex(std::uint32_t(std::stoul(colour.substr(1), nullptr, 16)));
    if (const std::string way = readText(element, "shake", ""); !way.empty())
        layer.shake = KTV_Util::Vector2MakeWithStringRepresentation(way) * KTV_Util::KVT_ScaleFactor;
}

// "PARTICLE_sparks_star" throws stars as "sparks.plist" says, at each frame at which it is wholly opaque.
void readParticles(EffectLayer& layer, const std::string& folder) {
    const auto parts = split(layer.nodeName, '_');
    if (parts.size() < 3 || parts[0] != "PARTICLE") return;
    for (const int frame : layer.moments)
        layer.particleFrames.push_back(VQ_ParticleFrame::initWithFrameNumber(frame, parts[1], parts[2]));
    const std::string file = joinBelow(folder, parts[1] + ".plist");
    try {
        layer.particles = std::make_shared<const ParticleStyle>(ParticleStyle::parse(readFile(file)));
    } catch (const std::exception& error) {
        log(LogLevel::error, "particle file \"" + file + "\": " + error.what());
    }
}

std::string fileNameOf(const Json& source) {
    const std::string path = readText(source, "path", "");
    return path.empty() ? readText(source, "filename", "") : path.substr(path.rfind('/') + 1);
}

EffectLayer readLayer(const Json& element, const std::string& folder,
                      const VQ_VisualEffectNodeData::Nested& nestedNamed) {
    const std::string type = readText(element, "type");
    EffectLayer layer{.nodeID = readInt(element, "index", EffectLayer::none),
                      .nodeName = readText(element, "name", "")};
    const Json* source = findMember(element, "source");
    if (type == "Composition") {
        layer.nested = nestedNamed(readText(element, "source"));
        layer.size = layer.nested->size;
    } else {
        readInt(element, "index");
        if (type == "Footage" && source) layer.spriteFrameName = fileNameOf(*source);
        layer.size = sizeOf(source && source->is_object() ? *source : element);
    }
    readTransform(layer, element);
    if (type == "Solid") {
        for (const auto& key : layer.opacity)
            if (key.value == 255) layer.moments.push_back(key.frameNumber);
        readShade(layer, element);
        readParticles(layer, folder);
    }
    if (!layer.position.empty()) complete(layer.saturation, 1.f);
    complete(layer.anchorPoint, {.5f, .5f});
    complete(layer.position, {});
    complete(layer.scale, {1, 1});
    complete(layer.rotation, 0.f);
    return layer;
}

bool isLayer(const Json& element) {
    const std::string type = element.is_object() ? readText(element, "type", "") : "";
    return type == "Composition" || type == "Footage" || type == "Solid";
}

bool isMatte(const Json& element) {
    return readBool(element, "istrkmatte", false) || readBool(element, "isTrackMatte", false);
}

// A parent that isn't there, or that hangs below its own child, counts as none.
void linkParents(VQ_VisualEffectNodeData& effect, const std::vector<int>& parentIDs) {
    std::map<int, int> byID;
    for (int i = 0; i < int(effect.layers.size()); ++i) byID.emplace(effect.layers[i].nodeID, i);
    std::vector<bool> isPlaced(effect.layers.size());
    const auto place = [&](int index) {
        isPlaced[index] = true;
        effect.parentsFirst.push_back(index);
    };
    for (int i = 0; i < int(effect.layers.size()); ++i) {
        const auto found = byID.find(parentIDs[i]);
        if (parentIDs[i] != EffectLayer::none && found != byID.end())
            effect.layers[i].parent = found->second;
        else
            place(i);
    }
    // Each placed layer brings those that hang on it.
    std::multimap<int, int> childrenOf;
    for (int i = 0; i < int(effect.layers.size()); ++i) childrenOf.emplace(effect.layers[i].parent, i);
    for (std::size_t next = 0; next < effect.parentsFirst.size(); ++next) {
        const auto [first, last] = childrenOf.equal_range(effect.parentsFirst[next]);
        for (auto child = first; child != last; ++child) place(child->second);
    }
    for (int i = 0; i < int(effect.layers.size()); ++i) {
        if (isPlaced[i]) continue;
        effect.layers[i].parent = EffectLayer::none;
        place(i);
    }
}

VQ_VisualEffectNodeData readHead(const Json& composition) {
    VQ_VisualEffectNodeData effect{.compositionName = readText(composition, "name"),
                                   .size = sizeOf(composition),
                                   .duration = readDouble(composition, "duration")};
    const double frames = effect.duration * readDouble(composition, "framerate");
    if (!(effect.duration > 0 && effect.duration <= longest && frames >= 1 && frames <= mostFrames))
        throw DocumentError("\"duration\" or \"framerate\" is out of range");
    effect.numFrames = int(frames + 1e-9);
    return effect;
}

}  // namespace

VQ_VisualEffectNodeData VQ_VisualEffectNodeData::read(const Json& composition, const std::string& folder,
                                                      const Nested& nestedNamed) {
    VQ_VisualEffectNodeData effect = readHead(composition);
    const Json elements = elementsOf(composition, "layer");
    std::vector<int> parentIDs;
    for (auto element = elements.rbegin(); element != elements.rend(); ++element) {
        if (!isLayer(*element)) continue;
        EffectLayer layer = readLayer(*element, folder, nestedNamed);
        if (isMatte(*element)) layer.masks = int(effect.layers.size()) - 1;
        if (isMatte(*element) && effect.layers.empty()) layer.spriteFrameName.clear();  // cuts nothing
        const Json* parent = findMember(*element, "parent");
        parentIDs.push_back(parent ? readInt(*parent, "index") : EffectLayer::none);
        effect.nodeCount += layer.nested ? 1 + layer.nested->nodeCount : 1;
        if (effect.nodeCount > mostNodes) throw DocumentError("too many layers");
        effect.layers.push_back(std::move(layer));
    }
    linkParents(effect, parentIDs);
    return effect;
}

std::vector<std::string> VQ_VisualEffectNodeData::pictureNames() const {
    std::vector<std::string> names;
    const auto add = [&](const std::string& file) { names.push_back(file.substr(0, file.rfind(".png"))); };
    for (const EffectLayer& layer : layers) {
        if (!layer.spriteFrameName.empty()) add(layer.spriteFrameName);
        if (!layer.particleFrames.empty()) add(layer.particleFrames.front().particleImageName);
    }
    return names;
}

const Json* compositionIn(const Json& document) {
    const Json* root = findMember(document, "movie");
    const Json* composition = findMember(root && root->is_object() ? *root : document, "composition");
    return composition && composition->is_object() ? composition : nullptr;
}
