# Sourced by ./play, ./test and bench/run: installs what is missing and says plainly what can't be done.

need_packages=(clang-19 mold ninja-build cmake ccache pkg-config
  libsdl2-dev libfreetype-dev libharfbuzz-dev libvorbis-dev vorbis-tools
  libcurl4-openssl-dev libzip-dev zlib1g-dev libzstd-dev libssl-dev nlohmann-json3-dev libicu-dev libpng-dev libjpeg-dev
  libantlr4-runtime-dev librsvg2-dev libcairo2-dev fonts-noto-core fonts-noto-color-emoji fonts-quicksand fonts-lato fonts-symbola fonts-droid-fallback wordnet-base wngerman wspanish)
test_packages=(libgtest-dev libgmock-dev libbenchmark-dev libclang-rt-19-dev llvm-19)

say() { printf '%s\n' "$*"; }
fail() { printf '%s\n' "$*" >&2; exit 1; }

# install_packages <package>...: installs those that are missing, without asking a question.
install_packages() {
  local missing=() package log installed
  command -v dpkg-query >/dev/null || fail "This needs Debian 12 or a system made from it: dpkg-query isn't here."
  installed=" $(dpkg-query -W -f='${db:Status-Status}=${Package} ' "$@" 2>/dev/null || true)"
  for package in "$@"; do
    [[ $installed == *" installed=$package "* ]] || missing+=("$package")
  done
  [ ${#missing[@]} -eq 0 ] && return
  command -v apt-get >/dev/null || fail "These Debian packages are needed, and apt-get isn't here: ${missing[*]}"
  local as_root=()
  if [ "$(id -u)" -ne 0 ]; then
    command -v sudo >/dev/null || fail "These packages are missing: ${missing[*]}. Install them as root, then start again: apt-get install ${missing[*]}"
    as_root=(sudo)
  fi
  say "Installing ${#missing[@]} packages ..."
  log=$(mktemp)
  if ! { "${as_root[@]}" apt-get update &&
         "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y --no-install-recommends "${missing[@]}"
       } >"$log" 2>&1 </dev/null; then
    tail -n 15 "$log" >&2
    fail "The packages could not be installed: ${missing[*]}. The lines above say why; all of it is in $log."
  fi
  rm -f "$log"
}

# build <preset> [<target>...]
build() {
  local preset=$1 log
  shift
  mkdir -p build
  log=build/$preset.log
  {
    # Two builds in one folder break each other.
    flock -n 9 || { say "Another build is running in this folder; waiting for it ..."; flock 9; }
    # Ninja configures again by itself when something changed.
    if ! { { [ -f "build/$preset/build.ninja" ] || cmake --preset "$preset"; } &&
           cmake --build "build/$preset" ${@:+--target "$@"}; } >"$log" 2>&1; then
      grep -nE 'error|Exception|FAILED|CMake Error' "$log" | head -n 30 >&2
      fail "The build failed; all of its output is in $PWD/$log."
    fi
  } 9>"build/$preset.lock"
}
