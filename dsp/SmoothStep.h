// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace halcyne
{

/** Eases a way from 0 to 1: it sets out and arrives without a corner. */
constexpr float smoothStep (float x) noexcept
{
    return x * x * (3.0f - 2.0f * x);
}

} // namespace halcyne
