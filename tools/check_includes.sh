#!/usr/bin/env bash
# Fails when a file includes what the map in src/README.md does not allow its folder: the map is what is checked.
set -u
cd "$(dirname "${BASH_SOURCE[0]}")/../src"
declare -A reach  # folder: all that it gets with its headers, as a pattern
bad=0

check() {  # kind of file, folder, pattern of what it may include
    local found
    found=$(grep -rnE --include="*.$1" '^#include "' "$2" | grep -vE "#include \"($3)/" || true)
    [ -n "$found" ] || return
    printf '%s: these .%s files include what the map in src/README.md does not allow:\n%s\n' "$2" "$1" "$found"
    bad=1
}

while IFS='|' read -r _ folders _ headers sources _; do
    for folder in ${folders//[\`,]/ }; do
        folder=${folder%/}
        [ -d "$folder" ] || continue
        pattern=$folder
        for used in ${headers//,/ }; do pattern+="|${reach[$used]:-$used}"; done
        reach[$folder]=$pattern
    done
    rows+=("$folders|$sources")
done < <(grep '^| `' README.md)

for row in "${rows[@]}"; do  # only now is the reach of all folders known
    folders=${row%%|*}
    for folder in ${folders//[\`,]/ }; do
        folder=${folder%/}
        [ -d "$folder" ] || continue
        pattern=${reach[$folder]}
        check h "$folder" "$pattern"
        for used in ${row#*|}; do pattern+="|${reach[${used%,}]:-${used%,}}"; done
        check cpp "$folder" "$pattern"
    done
done
exit $bad
