// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/pitch/PitchScale.h"
#include "dsp/pitch/VocoderSpectrum.h"
#include "dsp/SpectralFrame.h"

namespace halcyne
{

/** The pitch shifter of the effects: a phase vocoder of one channel in four sizes, which can also pull every partial to
    a scale and keep the formants where they were. Every bin is moved by itself, with the frequency that was found in it:
    two partials of a chord or a bass are often so close that no peak is the peak of one alone.

    The output comes one frame late and three times as loud. Only the constructor allocates.
*/
class PitchVocoder
{
public:
    static constexpr int highestQuality = 3;

    /** 512 samples at quality 0, and twice as many with each step. */
    static constexpr int sizeAt (int quality) noexcept { return 1 << orderAt (quality); }

    struct Settings
    {
        float ratio = 1.0f;                // 2 is an octave up
        const PitchScale* scale = nullptr; // for every partial, with C as its root
        float formant = 0.0f;              // 1 holds the formants, 0 lets them follow, -1 moves them twice as far
    };

    /** It starts at the highest quality that it is made for. */
    explicit PitchVocoder (int qualityLimit = highestQuality);
    PitchVocoder (const PitchVocoder&) = delete; // the copy would go on following the old left side

    /** For the right side of a stereo sound: what is in both keeps its place between them. The left one is always processed
        first, with the same settings. */
    void follow (const PitchVocoder& left) noexcept { leader = &left; }

    void prepare (double newSampleRate) noexcept;
    void reset() noexcept;

    /** Starts from silence, like reset(). */
    void setFftSize (int quality) noexcept;

    int getLatency() const noexcept { return frame.getSize(); }

    /** The settings are looked at four times in the length of a frame. */
    float process (float input, const Settings& settings) noexcept
    {
        return frame.processSample (input, [&] { shift (settings); });
    }

    /** The same for several samples, in place. */
    void process (std::span<float> samples, const Settings& settings) noexcept
    {
        float* channel = samples.data();
        frame.process (&channel, &channel, (int) samples.size(), [&] { shift (settings); });
    }

    /** What will come out until the settings are next looked at, for a loop that needs it before it has the input. */
    const float* getComingOutput() const noexcept { return frame.getComingOutput(); }

private:
    static constexpr int orderAt (int quality) noexcept { return 9 + std::clamp (quality, 0, highestQuality); }

    void shift (const Settings&) noexcept;
    void move (size_t from, float place, double frequency) noexcept;
    void moveAll (float ratio) noexcept;
    void moveToScale (float ratio, const PitchScale&) noexcept;
    void lockNeighbours (float ratio) noexcept;
    void lockToLeader() noexcept;
    void takeOffEnvelope() noexcept;
    void putOnEnvelope (float stretch) noexcept;

    double sampleRate = 44100.0;
    SpectralFrame frame;
    VocoderSpectrum bins;
    std::vector<float> envelope, cepstrum;
    const PitchVocoder* leader = nullptr;
};

} // namespace halcyne
