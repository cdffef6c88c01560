// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <algorithm>
#include <array>
#include <span>
#include <vector>

namespace halcyne
{

/** Runs a distortion of one channel at a multiple of the rate, so that its overtones don't fold back.

    The raised signal is kept in phases, each of every factor-th sample. A phase meets only every factor-th tap, and is
    filtered a run at a time.
*/
class Oversampler
{
public:
    static constexpr size_t longestRun = 64, longestPast = 40;

    /** The low-pass serves on the way up and on the way down. Its taps are meant for the raised rate and add up to 1; they
        are not copied, and reach back by longestPast samples of the outer rate at most. Allocates. */
    void prepare (std::span<const float> lowPassTaps, int newFactor);
    void reset() noexcept;

    /** Of a symmetric filter, both ways together, in samples of the outer rate. */
    int getLatencySamples() const noexcept { return (int) ((taps.size() - 1) / factor); }

    /** In place, up to longestRun samples. Calls shape, a void (std::span<float>), with each phase of the raised signal. */
    template <typename Shaper>
    void process (std::span<float> samples, Shaper&& shape) noexcept
    {
        Run input, sum;
        std::copy (samples.begin(), samples.end(), input.now());
        joinWithPast (input, factor, samples.size());

        for (size_t phase = 0; phase < factor; ++phase)
        {
            Run raised;
            raise (input, phase, raised, samples.size());
            shape (std::span (raised.now(), samples.size()));
            joinWithPast (raised, phase, samples.size());
            lower (raised, phase, sum, samples.size());
        }

        std::copy_n (sum.now(), samples.size(), samples.begin());
    }

private:
    /** A run's samples, with room for those before it. */
    struct Run
    {
        float* now() noexcept { return samples.data() + longestPast; }
        const float* now() const noexcept { return samples.data() + longestPast; }

        std::array<float, longestPast + longestRun> samples {};
    };

    void joinWithPast (Run&, size_t row, size_t length) noexcept;
    void raise (const Run& input, size_t phase, Run& raised, size_t length) const noexcept;
    void lower (const Run& raised, size_t phase, Run& sum, size_t length) const noexcept;

    std::span<const float> taps;
    size_t factor = 1, pastLength = 0;
    std::vector<float> pasts; // a row for each phase, then the input's
};

} // namespace halcyne
