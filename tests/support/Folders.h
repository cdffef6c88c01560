// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

/** Where this test program was built, and from what. */
namespace folders
{
extern const char* const build;
extern const char* const source;
}
