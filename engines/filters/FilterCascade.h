// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>

namespace halcyne
{

/** A stereo low-pass or high-pass made of one to four two-pole sections in a row, each adding 12 dB per octave.

    Only the last section resonates; the others are critically damped, so the peak looks the same at every slope.
*/
class FilterCascade
{
public:
    static constexpr int maxSections = 4;

    enum class Mode
    {
        lowPass,
        highPass
    };

    struct Settings
    {
        float cutoff = 20000.0f; // Hz
        float resonance = 0.0f;  // 0..1
        Mode mode = Mode::lowPass;
        int numSections = 2;
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** Values outside the filter's range count as the nearest one inside. */
    void setSettings (const Settings&) noexcept;

    /** Filters both channels in place. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    /** What the sections of one damping have in common. */
    struct Coefficients
    {
        Coefficients() = default;
        Coefficients (float g, float damping) noexcept;

        float k = 2.0f, a1 = 1.0f, a2 = 0.0f, a3 = 0.0f;
    };

    struct Section
    {
        float band = 0.0f, low = 0.0f;

        template <Mode mode>
        float process (float input, const Coefficients&) noexcept;
    };

    template <Mode mode>
    void processAs (float* left, float* right, int numSamples) noexcept;

    double sampleRate = 48000.0;
    Mode mode = Mode::lowPass;
    int numSections = 2;
    Coefficients flat, resonant;
    std::array<std::array<Section, 2>, maxSections> sections; // left and right
};

} // namespace halcyne
