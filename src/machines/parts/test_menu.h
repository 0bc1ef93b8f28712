#pragma once
// The list of outcomes that those who test the game can ask a machine for. Released builds have none.
#include <functional>
#include <string>
#include <vector>

#include "engine/names.h"
#include "engine/node.h"
#include "engine/widgets.h"

struct NamedTest {
    std::string name, caption;
    bool isLocked = false;
};

// "Btn_Debug"; null unless the game data allow tests.
Button* addTestButton(Node& root);

// "PanelDebugMenu", with a button under each test's name.
Node& addTestMenu(Node& root, const std::vector<NamedTest>& tests,
                  const std::function<void(const std::string&)>& picked);
