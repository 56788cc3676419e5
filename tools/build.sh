# Sourced by ./run, ./test and .ci/run, from the top folder of the checkout.

# Installs what packages.txt lists and this machine lacks.
installPackages() {
    local missing
    missing=$({ dpkg-query -W -f='${db:Status-Status} ${Package}\n' $(<packages.txt) 2>/dev/null || true; } |
        awk '$1 == "installed" { print $2 }' | sort | comm -13 - <(sort packages.txt))
    [ -z "$missing" ] && return
    echo "Installing:" $missing
    local asRoot=
    [ "$(id -u)" = 0 ] || asRoot=sudo
    quietly $asRoot apt-get update
    quietly $asRoot env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends $missing
}

# Runs a command and shows its output, or the first part of a long one, only if it fails.
quietly() {
    local log status=0
    log=$(mktemp)
    "$@" >"$log" 2>&1 || status=$?
    [ $status = 0 ] || grep -v '^In file included\|^    inlined from' "$log" | head -n 60 >&2
    rm -f "$log"
    return $status
}

# build FOLDER "CMAKE OPTIONS" TARGET...: configures once, then builds.
build() {
    local folder=build/$1 options=$2
    shift 2
    [ -f "$folder/build.ninja" ] || quietly cmake -G Ninja -S . -B "$folder" $options
    quietly cmake --build "$folder" --target "$@"
}
