#!/usr/bin/env bash
# Draws the lobby's tiles, the screens of all machines and their pay tables side by side, for people to judge.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
ninja -C build content
build/build-content --content content --packages build/art-packages/node_modules --output build/content --sheets
ls build/content/sheets/*
