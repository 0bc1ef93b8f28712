#include "ui/machine_icon.h"

#include "engine/content.h"
#include "engine/names.h"

void loadMachineIcon(Image& image, int slotMachineIndex) {
    content()
        .load("machine_" + std::to_string(slotMachineIndex + 1) + "_icon_1-ipad", AssetKind::sprite)
        .then(image, [&image](const Asset& icon) {
            if (icon.sprite()) image.setSprite(*icon.sprite());
        });
}
