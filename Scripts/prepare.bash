# What ./run and ./test begin with. They source this file.

set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."

# installPackages [PURPOSES]
# All that packages.txt lists, or what stands there under these purposes, such as "build|use".
installPackages() {
    local wanted missing=() asRoot=()
    mapfile -t wanted < <(awk -v purposes="${1:-.}" \
        '/^# to/ { isWanted = $0 ~ purposes } /^[a-z]/ && isWanted' packages.txt)
    [ -n "${DRAVLIN_PACKAGES_INSTALLED:-}" ] && return

    if ! command -v apt-get >/dev/null; then
        echo "Dravlin can install what it needs on Debian 12 and its derivatives only. Here, please install what these"
        echo "Debian packages hold, then call this again with DRAVLIN_PACKAGES_INSTALLED=1 in front:"
        printf '  %s\n' "${wanted[@]}"
        exit 1
    fi
    for package in "${wanted[@]}"; do
        [ "$(dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null)" = installed ] || missing+=("$package")
    done
    [ ${#missing[@]} -eq 0 ] && return

    if [ "$(id -u)" -ne 0 ]; then
        if ! command -v sudo >/dev/null; then
            echo "These packages are missing, and there is no sudo to install them. Please let an administrator do it:"
            echo "  apt-get install --no-install-recommends ${missing[*]}"
            exit 1
        fi
        asRoot=(sudo)
    fi
    echo "Installing what is missing: ${missing[*]}"
    "${asRoot[@]}" apt-get update -qq
    "${asRoot[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -qq --no-install-recommends -o DPkg::Lock::Timeout=300 "${missing[@]}" >/dev/null
}

# build PRESET [CMAKE OPTION...]
build() {
    local preset=$1 log=build/$1-configure.log
    mkdir -p build
    echo "Building Dravlin ($preset). The first time takes a few minutes."
    cmake --preset "$@" >"$log" 2>&1 || { cat "$log"; exit 1; }
    cmake --build --preset "$preset"
}
