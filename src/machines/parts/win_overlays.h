#pragma once
// Celebrations over a machine: rays, the name of the win, its amount counting up, coins flying. The overlays
// of special wins tell whoever opened them once when they have been seen, and stay until they are ended.
#include <functional>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "machines/parts/win_ladder.h"

// The ladder of a large win, over everything in `parent`; it fades away by itself.
Node& celebrate(Node& parent, const WinAmounts& amounts);
// To its last step and the whole amount. False: these are shown already, or it is no ladder.
bool hurryCelebration(const Weak<Node>& overlay);
void endCelebration(const Weak<Node>& overlay);  // fades out at once

class VFX : public Component {
public:
    std::function<void()> onAnimationComplete;
    void InitVFX(std::function<void()> onAnimationComplete, double duration);
    void AnimationComplete();

private:
    bool completed_ = false;
};

class BigWinVFX : public VFX {
public:
    Weak<Text> winAmount;
    void Init(std::function<void()> onAnimationComplete, const std::string& winAmount);
};
class OfAKindWinVFX : public VFX {
public:
    std::vector<Weak<Node>> fourOfAKind, fiveOfAKind;
    void Init(std::function<void()> onAnimationComplete, bool isFourKindOfWin);
    struct Symbol {
        Weak<Node> cell;
        Sprite picture;
    };
    void gather(const std::vector<Symbol>& symbols);  // they leave their reels and line up
};
class ScatterWinVFX : public VFX {
public:
    void Init(std::function<void()> onAnimationComplete, int freeSpins);
};

void registerWinOverlays();  // "Prefabs/VFX/" + class name
