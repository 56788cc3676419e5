# Sourced by ./run, ./test and .ci/run, from the top folder of the checkout.

# Settings of the memory allocator that spare the compilers, and the painting of images, most of their page faults.
export GLIBC_TUNABLES=glibc.malloc.hugetlb=1:glibc.malloc.top_pad=33554432

# installPackages [LIST]: installs the Debian packages of a list that this machine lacks.
installPackages() {
    local list=${1:-packages.txt} missing
    missing=$({ dpkg-query -W -f='${db:Status-Status} ${Package}\n' $(<"$list") 2>/dev/null || true; } |
        awk '$1 == "installed" { print $2 }' | sort | comm -13 - <(sort "$list"))
    [ -z "$missing" ] && return
    echo "Installing:" $missing >&2
    local asRoot=
    [ "$(id -u)" = 0 ] || asRoot=sudo
    quietly $asRoot apt-get update
    quietly $asRoot env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing
}

# Runs a command and shows the start of its output only if it fails.
quietly() {
    local log status=0
    log=$(mktemp)
    "$@" >"$log" 2>&1 || status=$?
    [ $status = 0 ] || grep -v '^In file included\|^    inlined from' "$log" | head -n 60 >&2
    rm -f "$log"
    return $status
}

# Reads Ninja's output. Passes messages on, and reports progress on descriptor 3 once the build has taken three seconds:
# as one updating line on a terminal, otherwise as a line every half minute.
showProgress() {
    local line start=$SECONDS reported=$((SECONDS - 27))
    while IFS= read -r line; do
        if [[ ! $line =~ ^\[([0-9]+)/([0-9]+)\] ]]; then
            printf '%s\n' "$line"
        elif [ -t 3 ] && ((SECONDS - start >= 3)); then
            printf '\r\033[KBuilding %s: step %d of %d' "$1" "${BASH_REMATCH[@]:1}" >&3
        elif ((SECONDS - reported >= 30)); then
            printf 'Building %s: step %d of %d\n' "$1" "${BASH_REMATCH[@]:1}" >&3
            reported=$SECONDS
        fi
    done
    [ ! -t 3 ] || printf '\r\033[K' >&3
}

buildWithProgress() {
    NINJA_STATUS='[%f/%t] ' cmake --build "build/$1" --target "${@:2}" | showProgress "$1"
}

# build PRESET TARGET...: builds in build/PRESET, which it first configures from CMakePresets.json if needed.
build() {
    [ "build/$1/build.ninja" -nt CMakePresets.json ] || quietly cmake --preset "$1"
    quietly buildWithProgress "$@" 3>&2
}
