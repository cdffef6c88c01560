#!/usr/bin/env bash
# SPDX-License-Identifier: AGPL-3.0-or-later
# Builds everything and runs all tests. The first argument may name a preset: release
# (the default), dev, sanitise or gcc. Options go to ctest, such as -R Phaser.
set -euo pipefail
cd "$(dirname "$0")"
preset=release
if [ $# -gt 0 ] && [[ $1 != -* ]]; then
    preset=$1
    shift
fi

scripts/setup.sh
scripts/compile.sh "$preset" all
echo "Running the tests ($preset)"
ctest --preset "$preset" -j "$(nproc)" "$@"
