#include "dialogs/load_machine.h"

#include "base/number_text.h"
#include "core/screen_parts.h"
#include "engine/errors.h"
#include "engine/templates.h"

void LoadMachine::started() {
    inputField->edited.subscribe(*this, [this](const std::string& value) { onInputEnd(std::string(value)); });
}

void LoadMachine::onInputEnd(const std::string& value) {
    inputField->setText("");
    const auto machine = parseWhole(value);
    if (!machine || *machine != static_cast<int>(*machine))
        return log(LogLevel::error, "Please enter Machine ID in numbers!");
    if (callback) callback(static_cast<int>(*machine));
}

void registerLoadMachine() {
    registerTemplate("Prefabs/DebugLoadMachine", [](Node& root, const Json&) {
        root.setPlace(fixed({160, 44}, {100, -120}, {0, 1}));
        Image& well = add<Image>(root, kitSprite("well"));
        well.takesTaps = true;
        auto& field = add<TextField>(root);
        field.label =
            addText(root, "Machine", "", filling(14, 4, 14, 4), {.font = "text", .size = 24, .fits = true});
        add<LoadMachine>(root).inputField = field;
    });
}
