# Brings the machine and the build up to date. Sourced by the commands of the top folder.
set -euo pipefail
root=$(cd "$(dirname "${BASH_SOURCE[0]}")/.." && pwd)
build="$root/build"

# install_packages <list>...: those of the lists' Debian packages that are missing.
install_packages() {
    local missing=()
    mapfile -t missing < <(comm -23 <(cd "$root" && sort -u "$@") \
        <(dpkg-query -W -f '${db:Status-Status} ${Package}\n' | awk '$1 == "installed" {print $2}' | sort -u))
    [ ${#missing[@]} -eq 0 ] && return
    echo "Installing: ${missing[*]}"
    local as_root=()
    [ "$(id -u)" -eq 0 ] || as_root=(sudo)
    # A source of packages that cannot be reached may not be needed. A new machine may still be
    # installing its updates.
    "${as_root[@]}" env DEBIAN_FRONTEND=noninteractive sh -c '
        apt-get update -q
        apt-get install -y -q --no-install-recommends -o DPkg::Lock::Timeout=600 "$@"' \
        sh "${missing[@]}" && return
    echo "
These packages could not be installed, for the reason above. When it is mended, try again, or
let an administrator run this command:
    apt-get install --no-install-recommends ${missing[*]}" >&2
    exit 1
}

# configure <NAME=value>...: makes the build folder, or changes it if it has other settings.
configure() {
    local setting
    for setting in "$@"; do
        [ -f "$build/build.ninja" ] &&
            grep -qxE "${setting%%=*}:[A-Z]+=${setting#*=}" "$build/CMakeCache.txt" && continue
        cmake -S "$root" -B "$build" -G Ninja --log-level=WARNING "${@/#/-D}"
        return
    done
}

# The first build takes minutes, so a terminal shows how far it is. Elsewhere only failures count.
build_targets() {
    local quiet=--quiet
    [ -t 1 ] && quiet=
    (cd "$build" && ninja $quiet "$@")
}
