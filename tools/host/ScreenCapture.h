// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cstdint>
#include <vector>

/** Reads what the screen shows where a window lies, as rows of 0xAARRGGBB pixels. Hosted editors are
    windows of their own, so the framework cannot paint them into a picture.
    Empty when the platform or the display can't do it. */
std::vector<std::uint32_t> captureWindow (void* nativeHandle, int width, int height);
