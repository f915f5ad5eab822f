# Sourced by ./play and ./test: installs what is missing and builds the targets it is given.

need_packages() {
  local list missing=()
  mapfile -t list < tools/packages.txt
  if ! command -v dpkg-query >/dev/null; then
    command -v cmake >/dev/null && command -v ninja >/dev/null && return
    echo "This needs the libraries that Debian calls: ${list[*]}"
    exit 1
  fi
  for package in "${list[@]}"; do
    dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
  done
  [ ${#missing[@]} = 0 ] && return
  echo "Installing ${missing[*]}"
  local sudo=()
  [ "$(id -u)" = 0 ] || sudo=(sudo)
  "${sudo[@]}" apt-get update -qq || true
  "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}" >/dev/null ||
    { echo "Please install: ${missing[*]}"; exit 1; }
}

build() {
  need_packages
  [ -f build/play/build.ninja ] || cmake --preset play >/dev/null || exit 1
  if [ -t 1 ]; then
    cmake --build --preset play --target "$@" || exit 1
  else
    cmake --build --preset play --target "$@" > build/last.log 2>&1 || { grep -E 'error|FAILED|rror:' -B2 -A5 build/last.log | head -n 60; exit 1; }
  fi
}
