/*
 * Turns a particle file into a ParticleStyle and flies the particles it describes. Parsing scales
 * the lengths first and then reads them into the style. A burst draws each particle's random
 * values at once and queues it with a start time; from then on update advances the clock, shows
 * the particles that have begun and removes those whose life is over. Nodes are made when a
 * particle is first shown, so queued ones cost none.
 */
#include "fx/particle_system.h"

#include <cmath>
#include <numbers>

#include "core/ktv_util.h"
#include "core/plist.h"
#include "engine/graphics.h"
#include "fx/effect_number.h"

namespace {

// Limits the count of one burst. Twice as many may be in flight or waiting, so bursts can overlap.
constexpr int mostAtOnce = 400;

// In the order in which a file that lacks them gets them.
constexpr const char* lengths[] = {"startParticleSize",
                                   "startParticleSizeVariance",
                                   "finishParticleSize",
                                   "finishParticleSizeVariance",
                                   "maxRadius",
                                   "maxRadiusVariance",
                                   "minRadius",
                                   "minRadiusVariance",
                                   "radialAccelVariance",
                                   "radialAcceleration",
                                   "sourcePositionVariancex",
                                   "sourcePositionVariancey",
                                   "sourcePositionx",
                                   "sourcePositiony",
                                   "speed",
                                   "speedVariance",
                                   "gravityx",
                                   "gravityy",
                                   "tangentialAccelVariance",
                                   "tangentialAcceleration"};

float numberOf(const Json& dict, const std::string& key, float fallback = 0) {
    return drawable(readDouble(dict, key, fallback));
}

// The variance's key is the value's with "Variance" added, unless another is passed, as for the
// accelerations, whose variances are named differently.
ParticleStyle::Spread spreadOf(const Json& dict, const std::string& key, const std::string& variance = {}) {
    return {numberOf(dict, key), numberOf(dict, variance.empty() ? key + "Variance" : variance)};
}

Vec2 pairOf(const Json& dict, const std::string& key) {
    return {numberOf(dict, key + "x"), numberOf(dict, key + "y")};
}

// A direction of length 1: 0 degrees gives (1, 0), 90 gives (0, 1), apart from rounding.
Vec2 towards(float degrees) {
    const float angle = degrees * std::numbers::pi_v<float> / 180;
    return {std::cos(angle), std::sin(angle)};
}

}  // namespace

VQ_ParticleFrame VQ_ParticleFrame::initWithFrameNumber(int frameNumber, const std::string& emitterName,
                                                       const std::string& particleImageName) {
    const bool hasEnding = particleImageName.find(".png") != std::string::npos;
    // "star" and "star.png" both end up as "star.png".
    return {frameNumber, emitterName + ".plist", particleImageName + (hasEnding ? "" : ".png")};
}

void CCParticleSystem::adjustDictionaryForDifferingScreenResolutionsVFX(Json& dict) {
    // Overwrites the lengths in place, so a dictionary may go through here just once; a second
    // pass would scale them again.
    for (const char* key : lengths) dict[key] = KTV_Util::KVT_ScaledCoord(readFloat(dict, key, 0));
}

ParticleStyle ParticleStyle::parse(std::string_view plist) {
    Json dict = PList::LoadText(plist);
    if (!dict.is_object()) throw DocumentError("particles: no dictionary");
    // Has to come before the style is filled, which reads the lengths from the same dictionary.
    CCParticleSystem::adjustDictionaryForDifferingScreenResolutionsVFX(dict);
    // A file without a count throws 1 particle; one that asks for 1000 gets 400.
    return {.count = std::clamp(readInt(dict, "count", 1), 0, mostAtOnce),
            .emitSeconds = numberOf(dict, "emitSeconds"),
            .life = spreadOf(dict, "life"),
            .angle = spreadOf(dict, "angle"),
            .speed = spreadOf(dict, "speed"),
            .startSize = spreadOf(dict, "startParticleSize"),
            .finishSize = spreadOf(dict, "finishParticleSize"),
            .rotation = spreadOf(dict, "rotation"),
            .spin = spreadOf(dict, "spin"),
            .startAlpha = numberOf(dict, "startAlpha", 1),
            .finishAlpha = numberOf(dict, "finishAlpha", 1),
            .flips = numberOf(dict, "flips"),
            .source = pairOf(dict, "sourcePosition"),
            .sourceVariance = pairOf(dict, "sourcePositionVariance"),
            .gravity = pairOf(dict, "gravity"),
            .minRadius = spreadOf(dict, "minRadius"),
            .maxRadius = spreadOf(dict, "maxRadius"),
            .radialAcceleration = spreadOf(dict, "radialAcceleration", "radialAccelVariance"),
            .tangentialAcceleration = spreadOf(dict, "tangentialAcceleration", "tangentialAccelVariance")};
}

float CCParticleSystem::pick(ParticleStyle::Spread spread) {
    // Value 5 with variance 2 gives something from 3 to 7. A variance of 0 or below gives the
    // value itself, so the bounds can't be swapped.
    if (!(spread.variance > 0)) return spread.value;
    return static_cast<float>(
        chance_.randomFloat(spread.value - spread.variance, spread.value + spread.variance));
}

CCParticleSystem::Particle CCParticleSystem::newParticle(double startsAt) {
    const ParticleStyle& style = *style_;
    // One direction serves the starting offset, the speed and both accelerations, so a particle
    // flies outwards from its source.
    const Vec2 way = towards(pick(style.angle));
    const float nearest = pick(style.minRadius), farthest = pick(style.maxRadius);
    // Turns two bounds into a middle and a variance: 10 and 30 become 20 and 10. When the farthest
    // lies below the nearest, the variance is negative and pick returns the middle.
    const float radius = pick({(nearest + farthest) / 2, (farthest - nearest) / 2});
    const Vec2 source{pick({style.source.x, style.sourceVariance.x}),
                      pick({style.source.y, style.sourceVariance.y})};
    // The least life of .01 keeps the division by it in show from meeting 0. The tangential part
    // uses the direction turned a quarter counter-clockwise: (1, 0) becomes (0, 1).
    return {.startsAt = startsAt,
            .life = std::max(.01f, pick(style.life)),
            .startSize = std::max(0.f, pick(style.startSize)),
            .finishSize = std::max(0.f, pick(style.finishSize)),
            .rotation = pick(style.rotation),
            .spin = pick(style.spin),
            .start = source + way * radius,
            .velocity = way * pick(style.speed),
            .acceleration = style.gravity + way * pick(style.radialAcceleration) +
                            Vec2{-way.y, way.x} * pick(style.tangentialAcceleration)};
}

void CCParticleSystem::burst() {
    // show divides by the picture's width, so nothing is thrown without a picture.
    if (!picture_) return;
    for (int i = 0; i < style_->count && flying_.size() < std::size_t{2} * mostAtOnce; ++i) {
        // Starts are spread evenly from now on: 4 particles over 2 seconds begin after 0, .5, 1
        // and 1.5 seconds. A count of 0 doesn't reach this division.
        flying_.push_back(newParticle(time_ + double(style_->emitSeconds) * i / style_->count));
    }
}

void CCParticleSystem::clear() {
    for (const Particle& particle : flying_) destroy(particle.node);
    flying_.clear();
}

void CCParticleSystem::update(double seconds) {
    time_ += seconds;
    std::erase_if(flying_, [this](Particle& particle) {
        // Subtracted as doubles and then shortened, so that ages stay exact however long the clock
        // has run. A negative age means the particle is still waiting: it is neither shown nor
        // removed.
        const auto age = static_cast<float>(time_ - particle.startsAt);
        if (age >= particle.life)
            destroy(particle.node);
        else if (age >= 0)
            show(particle, age);
        return age >= particle.life;
    });
}

// The picture keeps its size and is scaled, so that it isn't prepared anew in each frame.
void CCParticleSystem::show(Particle& particle, float age) {
    if (!particle.node) {
        particle.node = Node::create("Particle", &node(), fixed(picture_.size()));
        add<Image>(*particle.node, picture_);
    }
    const float part = age / particle.life;
    // The wanted size over the picture's width: 16 for a picture 64 wide gives .25. The height
    // shrinks by the same factor.
    const float size = std::lerp(particle.startSize, particle.finishSize, part) / picture_.size().x;
    // With one flip per second the picture is seen edge-on at .25 seconds and at full width again
    // at .5. The least width of .06 below keeps a thin line visible at the edge.
    const float turned = std::cos(2 * std::numbers::pi_v<float> * style_->flips * age);
    Node& shown = *particle.node;
    // Start plus speed times age plus half the acceleration times age squared: an upward speed of
    // 100 under a pull of -50 is 200 - 100 = 100 up after 2 seconds.
    shown.setAnchoredPosition(particle.start + particle.velocity * age +
                              particle.acceleration * (age * age / 2));
    shown.setScale({size * std::max(.06f, std::abs(turned)), size});
    shown.setRotation(particle.rotation + particle.spin * age);
    get<Image>(shown)->colour.alpha = std::lerp(style_->startAlpha, style_->finishAlpha, part);
}
