#!/usr/bin/env bash
# Fails when a folder includes what it may not know: base only itself, the engine nothing of the game, the maths of
# a spin only base, the parts of a machine's screen no machine.
set -u
cd "$(dirname "${BASH_SOURCE[0]}")/.."
bad=0
check() {  # folder, what its quoted includes may begin with
    local found
    found=$(grep -rnE '^#include "' "$1" | grep -vE "#include \"($2)/" || true)
    if [ -n "$found" ]; then
        printf '%s may not include this:\n%s\n' "$1" "$found"
        bad=1
    fi
}
check src/base 'base'
check src/engine 'engine|base'
check src/machines/spin 'machines/spin|base'
check src/machines/parts 'machines/(parts|data|spin)|ui|scenes|dialogs|fx|net|data|core|engine|base'
exit $bad
