# Brings the machine and the build up to date. Sourced by the commands of the top folder.
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
build="$root/build"

install_missing_packages() {
    local missing=()
    mapfile -t missing < <(comm -23 <(sort -u "$root/packages.txt") \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | awk '$1 == "installed" {print $2}' | sort -u))
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local as_root=()
    [ "$(id -u)" -eq 0 ] || as_root=(sudo)
    "${as_root[@]}" apt-get update -q
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive \
        apt-get install -y -q --no-install-recommends "${missing[@]}"
}

build_all() {
    [ -f "$build/build.ninja" ] || cmake -S "$root" -B "$build" -G Ninja
    # A build with nothing to do stays silent; a failing one shows what failed.
    ninja -C "$build" --quiet "$@"
}

install_missing_packages
