# Sourced by ./play, ./test and content/tools/preview, which set ROOT: installs what is missing and builds.

# Lists those packages of packages.txt and of the arguments that aren't installed.
MissingPackages() {
    command -v npm >/dev/null && tools= || tools="nodejs npm"
    { sed 's/#.*//' "$ROOT/packages.txt"; echo "$tools" "$@"; } | tr -s ' ' '\n' | sed '/^$/d' | sort -u >"$lists/wanted"
    dpkg-query -W -f '${db:Status-Status} ${Package}\n' | sed -n 's/^installed //p' | sort -u >"$lists/installed"
    comm -23 "$lists/wanted" "$lists/installed" | tr '\n' ' '
}

# Install [PACKAGE...]
Install() {
    if ! command -v apt-get >/dev/null; then
        echo "This is no Debian system: the packages of packages.txt have to be there under its own names." >&2
        return
    fi
    lists=$(mktemp -d)
    missing=$(MissingPackages "$@")
    rm -r "$lists"
    [ -n "$missing" ] || return 0
    echo "Installing packages that are missing: $missing"
    if [ "$(id -u)" = 0 ]; then
        as_root=
    elif command -v sudo >/dev/null && sudo true; then
        as_root=sudo
    else
        echo "That needs root: apt-get install --no-install-recommends $missing" >&2
        exit 1
    fi
    $as_root apt-get -q update </dev/null >/dev/null || echo "The package lists could not be renewed; going on with the old ones." >&2
    # Debian 13 would try a dead server for a quarter of an hour.
    # shellcheck disable=SC2086
    $as_root env DEBIAN_FRONTEND=noninteractive apt-get -qqy -o DPkg::Lock::Timeout=300 -o Acquire::Retries=1 -o Dpkg::Use-Pty=0 \
        install --no-install-recommends $missing </dev/null >/dev/null
}

# How many compilers run in parallel: one a core, if there are 2 GB of memory for each (for the sanitisers). JOBS overrides it.
Jobs() {
    cores=$(nproc)
    memory=$(awk '/^MemAvailable/ { print int($2 / 2000000) + 1 }' /proc/meminfo)
    echo "${JOBS:-$((cores < memory ? cores : memory))}"
}

# Configure PRESET
Configure() {
    [ -f "$ROOT/build/$1/build.ninja" ] || (cd "$ROOT" && cmake --preset "$1" >/dev/null)
}

# Build PRESET [TARGET...]
Build() {
    preset=$1
    shift
    Configure "$preset"
    # One at a time: two would write the same files.
    flock -n "$ROOT/build/$preset" true || echo "Another build is running in build/$preset: waiting for its end."
    flock "$ROOT/build/$preset" ninja -C "$ROOT/build/$preset" -j "$(Jobs)" "$@"
}
