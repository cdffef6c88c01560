// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/filters/RumbleFilterBank.h"

#include "synth/engine/filters/SideBySide.h"

namespace halcyne
{

template <size_t numRegisters>
void RumbleFilterBank::run() noexcept
{
    using L = simd::Lanes<simd::Four, numRegisters>;
    const auto firstOf = [] (const Job& job) -> float& { return (*job.state)[0]; };
    const auto secondOf = [] (const Job& job) -> float& { return (*job.state)[1]; };
    const float kept = 1.0f - share;

    SideBySide<L, Job> signals ({ jobs.data(), count }, numSamples);
    L first = signals.gather (firstOf), second = signals.gather (secondOf);

    for (int i = 0; i < numSamples; ++i)
    {
        const L input = signals.get (i);
        // Each stage follows the slow part of its input and takes it away. From rest, with a share
        // of 0.25, an input of 1 makes first 0.25 and passed 0.75, then second 0.1875 and the
        // output 0.5625.
        first = first * kept + input * share;
        const L passed = input - first;
        second = second * kept + passed * share;
        signals.set (i, passed - second);
    }

    signals.scatter (first, firstOf);
    signals.scatter (second, secondOf);
    signals.writeBack();
}

void RumbleFilterBank::finish() noexcept
{
    // The bank holds eight jobs at most, so two registers of four are always enough. With no jobs
    // nothing runs.
    if (count > 4)
        run<2>();
    else if (count > 0)
        run<1>();

    count = 0;
}

} // namespace halcyne
