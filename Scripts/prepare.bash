# What ./run and ./test begin with. They source this file.

set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# installPackages [PURPOSES]
# All that packages.txt lists, or what stands there under these purposes, such as "build|use".
installPackages() {
    command -v apt-get >/dev/null || return 0 # CMake says what is missing
    local wanted asRoot=()
    wanted=$(awk -v purposes="${1:-.}" '/^# to/ { isWanted = $0 ~ purposes } /^[a-z]/ && isWanted' packages.txt |
        paste -sd ,)
    dpkg-checkbuilddeps -d "$wanted" /dev/null 2>/dev/null && return

    if [ "$(id -u)" -ne 0 ]; then
        asRoot=(sudo)
        sudo true || {
            echo "Some packages are missing, and you may not install them. Please let an administrator do it:"
            echo "  apt-get satisfy --no-install-recommends '$wanted'"
            exit 1
        }
    fi
    echo "Installing what is missing of packages.txt."
    "${asRoot[@]}" apt-get update -qq
    "${asRoot[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get satisfy -qq --no-install-recommends -o DPkg::Lock::Timeout=300 "$wanted" >/dev/null
}

# build PRESET [CMAKE OPTION...]
build() {
    local preset=$1 log=build/$1-configure.log
    mkdir -p build
    echo "Building Dravlin ($preset). The first time takes a few minutes."
    cmake --preset "$@" >"$log" 2>&1 || { cat "$log"; exit 1; }
    cmake --build --preset "$preset"
}
