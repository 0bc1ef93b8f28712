#pragma once
// What the shows of a machine are made of. The pixels of pictures go while nobody needs them, and to decode
// them again takes longer than a frame may: a spin, whose outcome is known as it starts, wakes those that it
// is about to show. They stay until the next one.
#include <vector>

#include "engine/awake_pictures.h"
#include "machines/parts/machine_visit.h"
#include "machines/parts/spin_ticket.h"

class ShowPictures {
public:
    void prepare();  // reads the game's own, as a machine opens
    // `symbols`: those on which its reels come to rest.
    // False: the spin brings nothing that lights up.
    bool wakeFor(const SpinCharge& spin, bool isLarge, const MachineVisit& visit,
                 const std::vector<Sprite>& symbols);

private:
    void wakeSeries(const MachineVisit& visit, std::initializer_list<ArtRole> roles);

    std::vector<Sprite> small_, ladder_;
    engine::AwakePictures awake_;
};
