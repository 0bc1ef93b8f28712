#!/usr/bin/env bash
# Checks the form of our C++ with clang-format and its habits with clang-tidy, on all cores.
#   tools/check_style.sh                   everything
#   tools/check_style.sh FOLDER|FILE ...   only these
# What was found clean is remembered, for every copy of the project, until the file or one of our headers that it
# includes changes; STYLE_CACHE names another folder for that.
set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
. tools/setup.sh
export STYLE_CACHE=${STYLE_CACHE:-${HOME:-/tmp}/.cache/slots-style}

sources_in() { find "$@" -name '*.h' -o -name '*.cpp'; }

# Prints each of the .cpp files asked for, with the sums of itself and of all that it includes of ours.
contents() {
    local all
    all=$(sources_in src server tools tests benchmarks)
    { sha1sum $all; grep -H '^#include "' $all; printf '%s\n' "$@"; } | awk '
        /^[0-9a-f]+  / { sum[$2] = $1; next }
        /\.cpp$/ { asked[$0]; next }
        /#include/ { split($0, part, "[:\"]"); named[part[1], ++count[part[1]]] = part[3] }
        function place(name, from) {
            if (("src/" name) in sum) return "src/" name
            if (("tests/" name) in sum) return "tests/" name
            if (("tools/" name) in sum) return "tools/" name
            sub("[^/]*$", "", from)
            return (from name) in sum ? from name : name
        }
        function walk(file,    i) {
            if (file in seen) return
            seen[file]
            text = text " " sum[file]
            for (i = 1; i <= count[file]; i++) walk(place(named[file, i], file))
        }
        END { for (file in asked) { text = ""; split("", seen); walk(file); print file text } }'
}

check_habits() {  # file, name of its content
    local said
    if said=$(clang-tidy-19 -p build --quiet "$1" 2>&1); then
        : >"$STYLE_CACHE/$2"
    else
        grep -vE '^[0-9]+ warnings? |^Suppressed |^Use -header-filter' <<<"$said"
        return 1
    fi
}
export -f check_habits

if [ $# = 0 ]; then set -- src server tools tests benchmarks; fi
files=$(sources_in "$@" | sed -E 's,^\./,,; s,//+,/,g')
failed=0
xargs -P "$(nproc)" -n 16 clang-format-19 --dry-run --Werror <<<"$files" || {
    say "clang-format-19 -i FILES puts that right."
    failed=1
}

build dev build large_headers large_tests_headers
mkdir -p "$STYLE_CACHE"
find "$STYLE_CACHE" -type f -mtime +30 -delete
rules=$(cat .clang-tidy {src,tests}/.clang-tidy; clang-tidy-19 --version)
contents $files | while read -r file sums; do
    name=$(sha1sum <<<"$rules $file $sums")
    name=${name%% *}
    if [ -f "$STYLE_CACHE/$name" ]; then touch "$STYLE_CACHE/$name"; else printf '%s %s\n' "$file" "$name"; fi
done | xargs -r -P "$(nproc)" -n 2 bash -c 'check_habits "$@"' check || failed=1
if [ $failed = 0 ]; then say "The style of $(wc -l <<<"$files") files is fine."; fi
exit $failed
