#pragma once
// ThirdParty: any reel may play another strip for a spin, full of closed symbols. All closed symbols turn
// over to the same picture.
#include "machines/framework/vedizavuz_layer.h"

class ThirdPartyNoSkinMechanicGameLayer : public DevuveruzGameLayer {
protected:
    Window landingWindow() const override;
    Routine turnReels() override;
    void showFreeSpinsScenery() override;
};
