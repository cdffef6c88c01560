#!/usr/bin/env bash
# SPDX-License-Identifier: AGPL-3.0-or-later
# Installs what is missing to build and test on Debian 12: packages, and the JUCE 9
# modules in the user's cache folder. Does nothing when all is there.
set -euo pipefail
source "$(dirname "$0")/progress.sh"

packages=(
    clang-16 libclang-rt-16-dev g++ mold cmake ninja-build pkg-config ccache
    libflac-dev libogg-dev libvorbis-dev libpng-dev libjpeg-dev zlib1g-dev libfftw3-dev
    libfreetype-dev libfontconfig-dev libx11-dev libxext-dev libxrandr-dev libxinerama-dev libxcursor-dev libxi-dev
    libeigen3-dev nlohmann-json3-dev libmysofa-dev
    fonts-inter
    libgtest-dev libgmock-dev libbenchmark-dev xvfb openbox x11-utils
)
cache=${HALCYNE_CACHE:-${XDG_CACHE_HOME:-$HOME/.cache}/halcyne}

fail() {
    echo "setup: $*" >&2
    exit 1
}

# Asks for the password once, while nothing is hidden. The argument says what root would have to run.
need_root() {
    [ "$(id -u)" != 0 ] || return 0
    command -v sudo >/dev/null && { sudo -n true 2>/dev/null || sudo -v -p "Password of %p, to install packages: "; } \
        || fail "this needs root rights, and sudo gives none. As root, run this, and then try again:"$'\n'"    $1"
}

as_root() {
    if [ "$(id -u)" = 0 ]; then
        "$@"
    else
        sudo "$@"
    fi
}

packages_done() {
    echo "  $(grep -c '^Get:' "$1") fetched, $(grep -c '^Unpacking ' "$1") unpacked, $(grep -c '^Setting up ' "$1") set up"
}

install_packages() {
    local installed missing=() package
    installed=$(dpkg-query -W -f='${Package} ${db:Status-Status}\n' "${packages[@]}" 2>/dev/null || true)
    for package in "${packages[@]}"; do
        grep -qx "$package installed" <<<"$installed" || missing+=("$package")
    done
    [ ${#missing[@]} -gt 0 ] || return 0

    echo "Installing ${#missing[@]} packages: ${missing[*]}"
    need_root "apt-get update && apt-get install --no-install-recommends ${missing[*]}"

    # One call, so that a slow download can't outlast sudo's memory of the password. The package lists may be
    # missing or too old, so a failure is tried again with new ones.
    local log install="apt-get install -q -y --no-install-recommends ${missing[*]}"
    log=$(mktemp)
    if ! with_progress "$log" packages_done \
        as_root env DEBIAN_FRONTEND=noninteractive LC_ALL=C sh -c "$install || { apt-get update -q && $install; }"; then
        tail -n 20 "$log" >&2
        fail "the packages could not be installed; the log is $log"
    fi
    rm -f "$log"
}

archive_address() {
    # shellcheck disable=SC2016 # apt fills these in
    apt-get indextargets --format '$(REPO_URI)' 'Created-By: Packages' 'Label: Debian' 2>/dev/null | head -n 1
}

# Debian's next release has JUCE 9. Its two source packages are unpacked into the
# cache folder, with lists and settings of their own, so the system stays as it is.
fetch_framework() {
    compgen -G "$cache/framework/9.*/modules/juce_core" >/dev/null && return
    compgen -G "/usr/share/juce/modules/juce_core" >/dev/null \
        && grep -q 'JUCE_MAJOR_VERSION *9' /usr/share/juce/modules/juce_core/system/juce_StandardHeader.h && return

    echo "Fetching the JUCE 9 modules into $cache"
    mkdir -p "$cache/framework"
    local address version package
    work=$(mktemp -d "$cache/framework/new.XXXXXX")
    trap 'rm -rf "$work"' EXIT

    address=$(archive_address)
    if [ -z "$address" ]; then
        need_root "apt-get update"
        as_root apt-get update -qq || fail "the package lists could not be read"
        address=$(archive_address)
    fi
    [ -n "$address" ] || fail "apt knows no Debian archive to take JUCE from. Set HALCYNE_JUCE_MODULES when configuring instead."

    mkdir -p "$work/lists/partial" "$work/archives/partial" "$work/files"
    echo "deb [signed-by=/usr/share/keyrings/debian-archive-keyring.gpg] $address forky main" >"$work/sources.list"
    local apt=(apt-get -qq -o Dir::Etc::sourcelist="$work/sources.list" -o Dir::Etc::sourceparts=/dev/null
        -o Dir::State::lists="$work/lists" -o Dir::Cache="$work" -o APT::Sandbox::User="$(id -un)")
    "${apt[@]}" update || fail "the package list of Debian's next release could not be read"
    (cd "$work" && "${apt[@]}" download juce-modules-source juce-modules-source-data) || fail "JUCE could not be downloaded"

    for package in "$work"/*.deb; do
        dpkg -x "$package" "$work/files"
    done
    version=$(dpkg-deb -f "$work"/juce-modules-source_*.deb Version)
    version=${version%%[+-]*}
    [[ $version == 9.* ]] || fail "Debian's next release now has JUCE $version, but this project needs 9. Install JUCE 9 and set HALCYNE_JUCE_MODULES."

    mkdir "$work/done"
    mv "$work/files/usr/share/juce/modules" "$work/files/usr/share/doc/juce-modules-source/copyright" "$work/done/"
    # Another checkout may have been quicker; then its copy stays.
    mv -T "$work/done" "$cache/framework/$version" 2>/dev/null || [ -d "$cache/framework/$version/modules" ]
}

command -v apt-get >/dev/null || fail "only Debian is set up automatically. Elsewhere install the packages named in this script, and configure with -DHALCYNE_JUCE_MODULES=<the modules folder of JUCE 9>."
install_packages
fetch_framework
