# Read by ./play, ./test and ./bench: installs what is missing, configures and builds. All say what they do.

say() { printf '%s\n' "$*" >&2; }
fail() { say "$*"; exit 1; }

missing_packages() {
    local package command
    while read -r package command; do
        case "$package" in '' | '#'*) continue ;; esac
        if [ -n "$command" ] && command -v "$command" >/dev/null; then continue; fi
        dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || printf '%s\n' "$package"
    done <packages.txt
}

# Asked only when the list has changed since all of it was there.
install_packages() {
    local stamp=.cache/packages missing as_root=()
    cmp -s packages.txt "$stamp" && return
    missing=$(missing_packages)
    if [ -n "$missing" ]; then
        command -v apt-get >/dev/null || fail "These packages are missing, and this is no Debian: "$missing
        if [ "$(id -u)" != 0 ]; then
            command -v sudo >/dev/null || fail "These packages are missing; install them as root: "$missing
            as_root=(sudo)
        fi
        say "Installing $(wc -w <<<"$missing") Debian packages ..."
        mkdir -p .cache
        { "${as_root[@]}" apt-get update &&
            "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing; } \
            >.cache/install.log 2>&1 || { tail -n 15 .cache/install.log >&2; fail "The packages could not be installed; .cache/install.log says more."; }
    fi
    mkdir -p .cache && cp packages.txt "$stamp"
}

# build PRESET FOLDER TARGET...
build() {
    local preset=$1 folder=$2
    shift 2
    mkdir -p "$folder"
    if [ ! -f "$folder/build.ninja" ]; then
        say "Setting the build up ..."
        cmake --preset "$preset" >"$folder/configure.log" 2>&1 || { tail -n 30 "$folder/configure.log" >&2; fail "The build could not be set up."; }
    fi
    # It says so with the first thing it builds: a dry run could not tell, as it never looks for new files.
    ninja -C "$folder" "$@" 2>&1 | tee "$folder/build.log" | {
        if grep -qE '^\[[0-9]+/[0-9]+\] (Building|Compiling)'; then say "Building (the first time takes some minutes) ..."; fi
        cat >/dev/null
    } || {
        grep -E -A 12 'error|FAILED' "$folder/build.log" | head -n 60 >&2
        fail "The build failed; $folder/build.log says more."
    }
}
