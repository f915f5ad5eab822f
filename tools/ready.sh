# Sourced by ./play and ./test: installs what is missing and builds the targets it is given.

need_packages() {  # those of the list, and those that it is given
  local list missing=()
  mapfile -t list < tools/packages.txt
  list+=("$@")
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
  # Its instruments sound better than the small font's that came along, but it must not drive out another music program.
  "${sudo[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends --no-remove \
    fluidr3mono-gm-soundfont >/dev/null 2>&1 || true
}

# Off a terminal the build tells now and then how far it is, and in the end only what went wrong.
build() {
  need_packages
  [ -f build/play/build.ninja ] || cmake --preset play >/dev/null || exit 1
  if [ -t 1 ]; then
    cmake --build --preset play --target "$@" || exit 1
    return
  fi
  cmake --build --preset play --target "$@" > build/last.log 2>&1 &
  local builder=$! ticks=0
  while kill -0 $builder 2>/dev/null; do
    sleep 0.5
    ((++ticks % 60)) || echo "building $(grep -o '^\[[0-9/]*\]' build/last.log | tail -n 1)"
  done
  wait $builder || { grep -vE '^(\[[0-9/]*\] |/\S*cmake -E env|: && )' build/last.log | cut -c1-400 | head -n 60; exit 1; }
}
