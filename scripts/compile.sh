#!/usr/bin/env bash
# SPDX-License-Identifier: AGPL-3.0-or-later
# compile.sh PRESET TARGET...: configures when needed, builds, and shows the
# compiler's output only when it fails.
set -euo pipefail
cd "$(dirname "$0")/.."
preset=$1
shift
source scripts/progress.sh

steps_done() {
    grep -oE '^\[[0-9]+/[0-9]+\]' "$1" | tail -n 1 | sed -E 's|\[(.*)/(.*)\]|  \1 of \2 steps|'
}

case $preset in
    release) folder=build ;;
    dev) folder=build/dev ;;
    sanitise) folder=build-sanitise ;;
    gcc) folder=build-gcc ;;
    *) echo "There is no preset \"$preset\": use release, dev, sanitise or gcc" >&2; exit 1 ;;
esac

mkdir -p "$folder"
log=$folder/build.log
if [ ! -f "$folder/build.ninja" ]; then
    echo "Configuring ($preset)"
    cmake --preset "$preset" >"$log" 2>&1 || { cat "$log" >&2; exit 1; }
fi

echo "Building ($preset); the log is $log"
if ! with_progress "$log" steps_done cmake --build "$folder" --target "$@"; then
    grep -vE '^\[[0-9]+/[0-9]+\]' "$log" | head -n 100 >&2
    echo "The build failed" >&2
    exit 1
fi
