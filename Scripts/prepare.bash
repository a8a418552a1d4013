# What ./run and ./test begin with. They source this file.

set -euo pipefail
cd "$(dirname "${BASH_SOURCE[0]}")/.."
trap 'exit 130' INT # some programs end as if all were well when Ctrl+C reaches them
[ "$(locale charmap)" = UTF-8 ] || export LC_ALL=C.UTF-8 # a bare system has none, and Qt complains of that

# installPackages PURPOSES
# What packages.txt lists under these, such as "build|use".
installPackages() {
    command -v apt-get >/dev/null || return 0 # CMake says what is missing
    local wanted size asRoot=()
    wanted=$(awk -v purposes="$1" '/^# to/ { isWanted = $0 ~ purposes } /^[a-z]/ && isWanted' packages.txt |
        paste -sd ,)
    dpkg-checkbuilddeps -d "$wanted" /dev/null 2>/dev/null && return

    if [ "$(id -u)" -ne 0 ]; then
        asRoot=(sudo)
        sudo -n true 2>/dev/null || echo "Dravlin needs more packages. To install them, sudo asks for your password."
        sudo true || {
            echo "Some packages are missing, and you may not install them. Please let an administrator do it:"
            echo "  apt-get satisfy --no-install-recommends '$wanted'"
            exit 1
        }
    fi
    echo "Looking for the missing packages."
    aptGet update -qq
    size=$(LC_ALL=C apt-get satisfy --assume-no --no-install-recommends -o Debug::NoLocking=1 "$wanted" 2>/dev/null |
        sed -n 's/^Need to get \([1-9][0-9.,]* [kMG]*B\).*/\1/p') || true
    echo "Installing them${size:+: $size to download}. This can take some minutes."
    if [ -t 1 ]; then
        aptGet satisfy --yes --no-install-recommends -o Dpkg::Progress-Fancy=1 "$wanted"
    else
        aptGet satisfy -qq --no-install-recommends "$wanted" >/dev/null
    fi
    # It is content too when Ctrl+C stops it in the middle, which sudo keeps from us.
    if apt-get satisfy --simulate --no-install-recommends "$wanted" | grep ^Conf >/dev/null; then
        echo "Not all of them were installed."
        exit 1
    fi
}

# aptGet ARGUMENT...
# As the root that installPackages became. The desktop refreshes the package lists by itself, and apt-get waits for
# nobody who does.
aptGet() {
    local complaint holder waitsFor=nobody end=$((SECONDS + 600))
    until complaint=$("${asRoot[@]}" env LC_ALL=C.UTF-8 DEBIAN_FRONTEND=noninteractive apt-get "$@" 2>&1 >&3); do
        [[ $complaint = *"get lock"* && $SECONDS -lt $end ]] || {
            tail -n 5 <<<"$complaint" >&2 # without a network it complains of each package
            exit 1
        }
        holder=$(sed -n 's/.*held by process [0-9]* (\(.*\)).*/\1/p' <<<"$complaint" | head -n 1)
        [ "$holder" = "$waitsFor" ] ||
            echo "Waiting for ${holder:-another program}, which is busy with the system's packages." >&2
        waitsFor=$holder
        sleep 2
    done
    # Such as that there is no network. What follows a warning can be a page of package names.
    grep '^W:' <<<"$complaint" >&2 || true
} 3>&1

# build PRESET [CMAKE OPTION...]
build() {
    local preset=$1 log=build/$1-configure.log
    mkdir -p build
    echo "Building Dravlin ($preset). The first time takes a few minutes."
    # What an earlier build found may be gone, since the folder was moved or the system upgraded.
    cmake --preset "$@" >"$log" 2>&1 || cmake --fresh --preset "$@" >"$log" 2>&1 || { cat "$log"; exit 1; }
    cmake --build --preset "$preset"
}
