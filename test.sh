#!/usr/bin/env bash
# SPDX-License-Identifier: AGPL-3.0-or-later
# Builds everything and runs all tests. The argument names a preset: release (the
# default), dev or sanitise. More arguments go to ctest, such as -R Phaser.
set -euo pipefail
cd "$(dirname "$0")"
preset=${1:-release}

scripts/setup.sh
scripts/compile.sh "$preset" all
echo "Running the tests ($preset)"
ctest --preset "$preset" -j "$(nproc)" "${@:2}"
