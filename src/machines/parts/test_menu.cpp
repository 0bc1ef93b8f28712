#include "machines/parts/test_menu.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_configuration.h"

Button* addTestButton(Node& root) {
    if (!GameConfiguration::debugFeaturesEnabled()) return nullptr;
    return &addButton(root, "Btn_Debug", "violet", "DEBUG", fixed({110, 48}, {70, -110}, {0, 1}), 22);
}

Node& addTestMenu(Node& root, const std::vector<NamedTest>& tests,
                  const std::function<void(const std::string&)>& picked) {
    Node& menu = Node::create("PanelDebugMenu", &root, filling());
    Node& panel = addWindow(menu, {.title = "OUTCOMES", .size = {900, 600}, .close = [&menu] {
                                       playSoundEffect("Sounds/generic_button");
                                       hideWindow(menu);
                                   }});
    const int count = static_cast<int>(tests.size()), columns = count > 16 ? 6 : 4;
    const int rows = std::max(4, (count + columns - 1) / columns);
    const Vec2 pitch{824 / static_cast<float>(columns), 448 / static_cast<float>(rows)};
    for (int place = 0; place < count; ++place) {
        const NamedTest& test = tests[static_cast<std::size_t>(place)];
        const int row = place / columns;
        const Vec2 position{
            (static_cast<float>(place % columns) - static_cast<float>(columns - 1) / 2) * pitch.x,
            226 - (static_cast<float>(row) + .5f) * pitch.y};
        Button& button = addButton(panel, test.name, "violet", test.caption,
                                   fixed({pitch.x - 16, pitch.y - 16}, position), columns > 4 ? 18 : 24);
        captionOf(button)->wraps = true;
        button.setInteractable(!test.isLocked);
        button.clicked.subscribe(button, [picked, name = test.name] { picked(name); });
    }
    return menu;
}
