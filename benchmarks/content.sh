# Builds all content from nothing, without the cache of drawn pictures, and prints how long it took.
set -euo pipefail
. tools/setup.sh
build dev build content
rm -rf build/content
started=$(date +%s%N)
SLOTS_PICTURE_CACHE=off ninja -C build content >build/bench-content.log || fail "The content could not be built; build/bench-content.log says more."
tenths=$((($(date +%s%N) - started) / 100000000))
printf 'The content has %d MB.\n' "$(du -sm build/content | cut -f1)"
printf '{"buildSeconds": %d.%d}\n' $((tenths / 10)) $((tenths % 10))
