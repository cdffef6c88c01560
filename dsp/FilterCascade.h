// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_audio_basics/juce_audio_basics.h>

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

    struct Structure
    {
        Mode mode = Mode::lowPass;
        int numSections = 2;

        bool operator== (const Structure&) const = default;
    };

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    const Structure& getStructure() const noexcept { return structure; }

    /** This clicks; see SwitchFade. */
    void setStructure (const Structure&) noexcept;

    /** Goes to a cutoff in Hz and a resonance of 0..1 across the next samples. Values outside the filter's range count
        as the nearest one inside. */
    void moveTo (float cutoff, float resonance, int numSamples) noexcept;

    /** Filters both channels in place. */
    void process (float* left, float* right, int numSamples) noexcept;

private:
    /** What the sections of one damping have in common. */
    struct Coefficients
    {
        Coefficients() = default;
        Coefficients (float tunedGain, float damping) noexcept;

        float k = 2.0f, a1 = 1.0f, a2 = 0.0f, a3 = 0.0f;
    };

    struct Section
    {
        template <Mode mode>
        float process (float input, const Coefficients&) noexcept;

        float band = 0.0f, low = 0.0f;
    };

    template <Mode mode>
    void processAs (float* left, float* right, int numSamples) noexcept;
    void updateCoefficients (float tunedGain, float damping) noexcept;

    double sampleRate = 48000.0;
    Structure structure;
    std::array<std::array<Section, 2>, maxSections> sections; // left and right

    juce::SmoothedValue<float, juce::ValueSmoothingTypes::Multiplicative> tuning; // the integrators' gain
    juce::SmoothedValue<float> lastDamping;
    bool isStarting = true; // nothing has been heard that a change could break
    Coefficients plain, resonant;
};

} // namespace halcyne
