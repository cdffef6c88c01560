#!/usr/bin/env bash
# SPDX-License-Identifier: AGPL-3.0-or-later
# Builds both modules and puts them where hosts look for VST3 modules:
# HALCYNE_VST3_FOLDER, or the user's own folder.
set -euo pipefail
cd "$(dirname "$0")"

scripts/setup.sh
scripts/compile.sh release halcyne_instrument halcyne_effect

folder=${HALCYNE_VST3_FOLDER:-$HOME/.vst3}
mkdir -p "$folder"
# Files are replaced, not written into: a host may have them open.
cp -Ru --remove-destination build/*.vst3 "$folder/"
echo "Halcyne and Halcyne Instrument are in $folder"
