#pragma once
// What a composition file holds: the layers of an effect as an artist exported them from a compositing tool,
// each with its keys for every frame at which something changes. Read once, shared by all that play it.
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/geometry.h"
#include "engine/names.h"
#include "fx/particle_system.h"

template <class T>
struct EffectKey {
    int frameNumber = 0;
    T value{};
};
// In the order of their frames; a value holds until the next key.
template <class T>
using EffectTrack = std::vector<EffectKey<T>>;

struct VQ_VisualEffectNodeData;

struct EffectLayer {
    static constexpr int none = -1;
    int nodeID = none;
    std::string nodeName, spriteFrameName;  // no picture: it only carries others, or throws particles
    Vec2 size;
    int parent = none;                               // index of a layer; none: the effect itself
    int masks = none;                                // the layer that shows only where this one is opaque
    EffectTrack<Vec2> anchorPoint, position, scale;  // anchor: 0..1 from the lower left corner
    EffectTrack<float> rotation, opacity, saturation;
    EffectTrack<float> alpha;     // 0..1, of the game's own effects; none: always whole
    std::optional<Colour> shade;  // a plain rectangle of this colour
    Vec2 shake;                   // how far it moves what the effect shakes, at its `moments`
    std::vector<int> moments;     // frames at which it is wholly opaque
    std::vector<VQ_ParticleFrame> particleFrames;
    std::shared_ptr<const ParticleStyle> particles;         // none: nothing is thrown
    std::shared_ptr<const VQ_VisualEffectNodeData> nested;  // another effect as this layer's picture
};

struct VQ_VisualEffectNodeData {
    std::string compositionName;
    Vec2 size;  // canvas units
    double duration = 0;
    int numFrames = 0;
    std::vector<EffectLayer> layers;  // the lowest first
    std::vector<int> parentsFirst;    // their indices, in the order in which they can be placed
    int nodeCount = 1;                // with those of nested effects
    bool isClipped = false;           // to its own rectangle

    // Particle files lie in `folder`. `nestedNamed` answers the effect that a layer names.
    using Nested = std::function<std::shared_ptr<const VQ_VisualEffectNodeData>(const std::string& name)>;
    static VQ_VisualEffectNodeData read(const Json& composition, const std::string& folder,
                                        const Nested& nestedNamed);  // DocumentError
    std::vector<std::string> pictureNames() const;                   // without ".png"
};

// The composition in a document: its root, or the one inside "movie". None: another kind of file.
const Json* compositionIn(const Json& document);
