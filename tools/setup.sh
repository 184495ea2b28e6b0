# shellcheck shell=bash
# What ./play and ./check share: packages, builds, and clear last words.

PACKAGES=(
  clang-19 clang-format-19 lld-19 llvm-19 libclang-rt-19-dev cmake ninja-build ccache pkg-config
  libsdl2-dev libsdl2-image-dev libsdl2-ttf-dev libbox2d-dev libopenal-dev
  nlohmann-json3-dev libfmt-dev libssl-dev libcurl4-openssl-dev
  libgtest-dev libgmock-dev libbenchmark-dev
  fonts-spleen fonts-terminus-otb
)

say() { printf '%s\n' "$*"; }

stop() {
  printf '\n%s\n' "$*" >&2
  exit 1
}

# need_space MEGABYTES FOLDER WHAT
need_space() {
  local free
  free=$(free_space "$2")
  ((free >= $1)) || stop "The disk is too full: $3 needs $1 MB in $2, and $free MB are free."
}

free_space() { df --output=avail -BM "$1" | tail -n 1 | tr -dc 0-9; }

missing_packages() {
  comm -23 <(printf '%s\n' "${PACKAGES[@]}" | sort) \
    <(dpkg-query -Wf '${db:Status-Status} ${Package}\n' "${PACKAGES[@]}" 2>/dev/null | sed -n 's/^installed //p' | sort)
}

install_packages() {
  command -v apt-get >/dev/null || stop "Marrowgate builds on Debian 12 or 13, and this system has no apt-get."
  local missing log reason as_root=()
  mapfile -t missing < <(missing_packages)
  ((${#missing[@]})) || return 0

  local by_hand="Installing needs root rights. As root, run this, then start $0 again:
apt-get update; apt-get install --no-install-recommends ${missing[*]}"
  if ((EUID != 0)); then
    command -v sudo >/dev/null || stop "$by_hand"
    as_root=(sudo)
  fi
  say "Installing what is missing: ${missing[*]}"
  "${as_root[@]}" true || stop "$by_hand"
  # With all that it brings along, a package takes about this much. A disk that fills up midway leaves apt broken.
  need_space $((${#missing[@]} * 70)) /usr "installing"
  log=$(mktemp)
  apt_get() {
    "${as_root[@]}" env LC_ALL=C DEBIAN_FRONTEND=noninteractive apt-get "$@" 2>&1 |
      tee -a "$log" | sed -un '/^\(Need to get\|After this\|Get:\|Err:\|Unpacking\|Setting up\)/p'
  }
  # Where one source is gone, such as the disc that the system came from, the others have all.
  apt_get update || true
  if apt_get install -y --no-install-recommends "${missing[@]}"; then
    rm "$log"
    return
  fi

  # apt tells its reasons apart in words only.
  case $(<"$log") in
    *"Could not get lock"*) reason="Another program is installing packages. Let it finish, then try again." ;;
    *"Failed to fetch"*) reason="The packages could not be downloaded. Check the network, then try again." ;;
    *"Unable to locate"*) reason="Marrowgate builds on Debian 12 or 13: this system's packages lack some of these." ;;
    *) reason="The packages could not be installed. $(grep '^E:' "$log")" ;;
  esac
  rm "$log"
  stop "$reason"
}

# build PRESET MEGABYTES [TARGET...]
build() {
  local folder=build/$1 size=$2 left jobs memory
  mkdir -p "$folder"
  left=$((size - $(du -sm "$folder" | cut -f 1)))
  need_space $((left > 500 ? left : 500)) "$PWD" "building"

  # A folder that was moved is configured anew.
  if [[ ! -e $folder/build.ninja ]] || ! grep -Fqx "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$folder/CMakeCache.txt"; then
    say "The first build takes some minutes."
    cmake --fresh --preset "$1" || stop "The build could not be configured: the reason stands above."
  fi

  # Compilers that run out of memory are killed without a word.
  jobs=$(nproc)
  memory=$(awk '/MemAvailable/ { print $2 < 2000000 ? 1 : int($2 / 1000000) }' /proc/meminfo)
  : "${CMAKE_BUILD_PARALLEL_LEVEL:=$((jobs < memory ? jobs : memory))}"
  export CMAKE_BUILD_PARALLEL_LEVEL
  cmake --build "$folder" ${3:+--target "${@:3}"} && return
  (($(free_space .) > 100)) || stop "The disk is full: make room in $PWD, some $size MB, and try again."
  stop "The build failed: the first error above says why."
}
