#pragma once
// Particles: sparks, coins, rings that a layer of an effect throws. A particle file (a property list) says
// how many fly, from where, how fast, how large and for how long.
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"
#include "base/random.h"
#include "engine/component.h"
#include "engine/names.h"
#include "engine/sprite.h"

// An effect's layer throws its particles at this frame.
struct VQ_ParticleFrame {
    int frameNumber = 0;
    std::string emitterName, particleImageName;  // "sparks.plist", "star.png"

    static VQ_ParticleFrame initWithFrameNumber(int frameNumber, const std::string& emitterName,
                                                const std::string& particleImageName);
};

struct ParticleStyle {
    struct Spread {  // any value up to `variance` around it
        float value = 0, variance = 0;
    };
    int count = 0;          // at each burst
    float emitSeconds = 0;  // from its first to its last particle
    Spread life;            // seconds
    Spread angle, speed;    // degrees from the right, counter-clockwise; units per second
    Spread startSize, finishSize;
    Spread rotation, spin;  // degrees, degrees per second
    float startAlpha = 1, finishAlpha = 1;
    float flips = 0;  // turns per second about its upright axis, as coins do
    Vec2 source, sourceVariance, gravity;
    Spread minRadius, maxRadius;  // how far from the source they begin
    Spread radialAcceleration, tangentialAcceleration;

    static ParticleStyle parse(std::string_view plist);  // DocumentError
};

// On a node of its own, below the layer that throws. Where a particle is follows from its age alone, so it
// flies the same at any frame rate.
class CCParticleSystem : public Component {
public:
    CCParticleSystem(std::shared_ptr<const ParticleStyle> style, Sprite picture)
        : style_(std::move(style)), picture_(std::move(picture)) {}
    void burst();
    void clear();

    // Files give lengths for screens of twice the size; what a file leaves out becomes 0.
    static void adjustDictionaryForDifferingScreenResolutionsVFX(Json& dict);

protected:
    void update(double seconds) override;

private:
    struct Particle {
        Weak<Node> node;
        double startsAt = 0;
        float life = 0, startSize = 0, finishSize = 0, rotation = 0, spin = 0;
        Vec2 start, velocity, acceleration;
    };
    float pick(ParticleStyle::Spread spread);
    Particle newParticle(double startsAt);
    void show(Particle& particle, float age);

    std::shared_ptr<const ParticleStyle> style_;
    Sprite picture_;
    std::vector<Particle> flying_;
    Random chance_{11};  // looks only: never the game's own source
    double time_ = 0;
};
