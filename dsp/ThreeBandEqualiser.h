// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** A stereo equaliser with a low shelf, a peak and a high shelf.

    Each shelf runs twice with half the gain, which makes it steeper. All settings glide.
*/
class ThreeBandEqualiser
{
public:
    static constexpr int numBands = 3;

    struct Band
    {
        float frequency = 1000.0f; // Hz
        float q = 1.0f;
        float gain = 0.0f; // dB
    };

    /** The low shelf, the peak and the high shelf. */
    using Settings = std::array<Band, numBands>;

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** Moves on towards the settings and filters both channels in place. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    /** What these settings do to one frequency. */
    static double gainAt (double frequency, const Settings&, double sampleRate) noexcept;

private:
    static constexpr int numSections = 5;
    static constexpr std::array<size_t, numSections> bandOfSection { 0, 0, 1, 2, 2 };

    /** b0, b1, b2, a1 and a2. Deep filters at high rates need the precision. */
    using Coefficients = std::array<double, 5>;
    using BandCoefficients = std::array<Coefficients, numBands>;

    struct Memory
    {
        double process (double input, const Coefficients&) noexcept;

        double first = 0.0, second = 0.0;
    };

    static BandCoefficients makeCoefficients (const Settings&, double sampleRate) noexcept;
    void glideTowards (const Settings&, int numSamples) noexcept;

    double sampleRate = 48000.0;
    bool isStarting = true; // nothing has been heard that a change could break
    Settings current;
    BandCoefficients coefficients {};
    std::array<std::array<Memory, 2>, numSections> memories; // left and right
};

} // namespace halcyne
