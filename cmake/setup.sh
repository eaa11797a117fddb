# The part that ./run and ./test share: they source this file and call `build FOLDER [CMAKE-OPTION...]`.
# The defaults are for the plug-ins and the small host; scripts that need other packages or targets change them first.

packages=(
    g++ cmake ninja-build pkg-config
    zlib1g-dev libpng-dev libfreetype-dev libfftw3-dev
    libxcb1-dev libxcb-render0-dev libxcb-shape0-dev libxcb-randr0-dev libxcb-xkb-dev libxkbcommon-x11-dev
    librsvg2-bin fonts-roboto-unhinted
)
targets=(modules zhost)

install_packages() {
    if ! command -v dpkg-query >/dev/null; then
        echo "This is no Debian: the build needs what Debian calls ${packages[*]}." >&2
        return
    fi
    local missing=() package
    for package in "${packages[@]}"; do
        [[ $(dpkg-query -W -f '${db:Status-Status}' "$package" 2>/dev/null) == installed ]] || missing+=("$package")
    done
    ((${#missing[@]})) || return 0

    echo "Installing ${missing[*]}"
    local root=()
    if ((EUID != 0)); then
        if ! sudo true; then
            echo "Please install them as root: apt-get install ${missing[*]}" >&2
            exit 1
        fi
        root=(sudo)
    fi
    # Not fatal: a package source of other software may have gone.
    "${root[@]}" apt-get update -qq || true
    "${root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -qq --no-install-recommends -o Dpkg::Use-Pty=0 "${missing[@]}" >/dev/null
}

build() {
    install_packages
    # Where ccache is installed, a second checkout builds from the cache of the first. Not with a blank in the folder's
    # name, which ccache does not translate: the second checkout would then watch the sources of the first.
    if command -v ccache >/dev/null && [[ $PWD != *[[:space:]]* ]]; then
        export CMAKE_CXX_COMPILER_LAUNCHER=ccache CCACHE_BASEDIR=$PWD CCACHE_NOHASHDIR=1
    fi
    # Passed only when it is on: a changed option would compile the whole folder anew.
    local warnings=${WARNINGS_AS_ERRORS:+-DCMAKE_COMPILE_WARNING_AS_ERROR=ON}
    # CMake refuses to go on in a folder that was moved or copied, so there it begins anew.
    local cache=$1/CMakeCache.txt fresh=
    [[ ! -e $cache || $(sed -n 's/^CMAKE_CACHEFILE_DIR:INTERNAL=//p' "$cache") -ef $1 ]] || fresh=--fresh
    # After a failure the cache would keep a compiler that was refused, whatever CXX says.
    cmake -S . -B "$1" -G Ninja --log-level=WARNING $fresh $warnings "${@:2}" || { rm -f "$cache"; exit 1; }
    cmake --build "$1" --target "${targets[@]}"
}
