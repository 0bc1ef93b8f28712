#pragma once
// The reels of a machine side by side, and what lies over them: the light on winning cells, and wilds that
// stay while the reels turn beneath them.
#include <random>
#include <span>
#include <vector>

#include "engine/audio.h"
#include "engine/widgets.h"
#include "machines/parts/reel_spin.h"
#include "machines/spin/spin_result.h"

class ReelWindow : public Component, public PointerHandler {
public:
    Event<> tapped;
    Event<int> reelLanded;
    Event<> spinningChanged;  // they start, or the last one lands

    void build(int reels, const ReelShape& shape, float gap);  // once; sets the node's size

    int reelCount() const { return static_cast<int>(reels_.size()); }
    Vec2 cellSize() const { return cell_; }
    ReelColumn& reel(int index) const { return *reels_[static_cast<std::size_t>(index)].column; }
    Vec2 cellCentre(int reel, int row) const;  // from the middle of the window
    // Of these symbols, as they move when they win.
    std::vector<Sprite> picturesOf(const std::vector<std::vector<int>>& columns) const;
    void prepareLights(const std::vector<std::vector<int>>& columns);  // one after the other: for the same

    // They start one after the other; each lands on its result so many seconds after the call.
    void spin(const std::vector<std::vector<int>>& results, std::span<const double> landings);
    void hurry();             // they rest almost at once, one after the other
    bool isSpinning() const;  // one of them has not landed yet
    bool isMoving() const;    // one of them is not at rest

    // These cells shine, the others are covered.
    void light(const CellSet& cells, bool flash = true);
    void jump(int reel, const CellSet& cells);  // those on that reel, as scatters do when they land
    void mark(const CellSet& cells);            // framed faintly, until the lights change
    void lightsOff();

    // Pictures that stand over the cells through the next spins.
    void hold(const CellSet& cells, const Sprite& picture);
    void walkHeld(double seconds);  // each one reel to the left; those on the first reel leave
    void release();
    const CellSet& held() const { return heldCells_; }

    void pointerDown(const Pointer&) override { tapped.raise(); }

protected:
    void destroyed() override { stop(rattle_, .1); }

private:
    struct Reel {
        Weak<ReelColumn> column;
        Weak<ReelSpin> spin;
    };
    Reel buildReel(int index, ReelShape shape);
    void onLanded(int reel);
    void soundStop();
    void runLight(const CellSet& cells);
    void playOn(const std::string& effect, Node& parent, int reel, const CellSet& cells);
    struct Held {
        int reel, row;
        Weak<Node> node;
    };
    std::vector<Reel> reels_;
    std::vector<Held> held_;
    Voice rattle_;            // of turning reels
    int lastStep_ = -1;       // of the scale that they stop on
    std::minstd_rand touch_;  // how they sound
    CellSet heldCells_;
    Weak<Node> overlay_, sparkle_, landing_;
    Vec2 cell_;
    float gap_ = 0;
    int rows_ = 0;
};
