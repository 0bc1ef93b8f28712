#pragma once
// A field for those who test the game: the number typed into it names the machine to open.
#include <functional>
#include <string>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/widgets.h"

class LoadMachine : public Component {
public:
    Weak<TextField> inputField;
    std::function<void(int slotMachineIndex)> callback;

protected:
    void started() override;

private:
    void onInputEnd(const std::string& value);
};

void registerLoadMachine();  // "Prefabs/DebugLoadMachine"
