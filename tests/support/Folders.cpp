// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tests/support/Folders.h"

namespace folders
{
// Both paths are macros that the build must define as string literals.
const char* const build = HALCYNE_BUILD_FOLDER;
const char* const source = HALCYNE_SOURCE_FOLDER;
}
