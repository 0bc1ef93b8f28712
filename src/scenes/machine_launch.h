#pragma once
// One way from a tapped tile to a machine on screen: data, manifest, art, the machine's template. The tile
// grows into the loading picture, which gives way to the machine; on the way back the machine shrinks into
// its tile. When a step fails the player is told, can try again, or is back in the lobby.
#include <stdexcept>
#include <string>

#include "engine/component.h"
#include "engine/content.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "machines/parts/machine_visit.h"

struct LaunchError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

class MachineLaunch : public Component {
public:
    Template loadingCanvas;

    // One at a time: nothing while another machine is opening or open, or its failure is being told.
    void open(int slotMachineIndex);
    bool isOpening() const { return running_.isRunning() || loading_; }
    // The player is about to leave the machine: what is seen last shrinks into its tile.
    void showWayBack(int slotMachineIndex);

protected:
    void created() override;

private:
    bool leave();
    const Node* tileOf(int index) const;
    void growFromTile(int index);
    void endLoading();
    Routine run(int index);
    Routine prepare(int index);
    Routine openRegistryMachine(int index);
    Routine loadManifest(int index);
    void openClassicMachine(int index);
    Routine loadArt();
    void showProgress();
    Routine showMachine(int index, Pending<Asset> screen);
    void failed(int index, const std::string& reason);

    MachineVisit visit_;
    std::vector<ArtPiece> pieces_;
    std::size_t loaded_ = 0;
    Json manifest_;
    Weak<Node> loading_, machine_, trouble_;
    RoutineHandle running_;
};
