// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <atomic>

namespace halcyne
{

/** A number that an engine sets while it plays and a picture looks at. Nothing waits for it, and it can be copied along
    with what it belongs to. */
template <typename Number>
class SharedValue
{
public:
    SharedValue (Number startValue = {}) noexcept : value (startValue) {}
    SharedValue (const SharedValue& other) noexcept : value (Number (other)) {}
    SharedValue& operator= (const SharedValue& other) noexcept { return *this = Number (other); }

    SharedValue& operator= (Number newValue) noexcept
    {
        value.store (newValue, std::memory_order_relaxed);
        return *this;
    }

    operator Number() const noexcept { return value.load (std::memory_order_relaxed); }

private:
    std::atomic<Number> value;
};

} // namespace halcyne
