#!/usr/bin/env bash
# fetch_art_packages.sh SOURCE TARGET: installs the packages of SOURCE/package.json into TARGET/node_modules.
set -euo pipefail
source=$1 target=$2
mkdir -p "$target"
cp "$source/package.json" "$source/package-lock.json" "$target/"
if ! (cd "$target" && npm ci --no-audit --no-fund --ignore-scripts >fetch.log 2>&1); then
    echo "The emblems and fonts could not be fetched: is the npm registry within reach? $target/fetch.log says more." >&2
    exit 1
fi
touch "$target/fetched"
