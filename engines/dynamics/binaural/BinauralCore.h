// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/DelayLine.h"
#include "dsp/FirFilter.h"
#include "dsp/Glide.h"
#include "resources/HrirTables.h"

namespace halcyne
{

/** Places the mono mix at a point around the head, for headphones, by convolving it with what each ear hears from there.

    Those responses hold next to no bass, so what lies below 200 Hz goes round them. They are used as they stand at every
    sample rate.
*/
class BinauralCore
{
public:
    /** In degrees: to the right of the nose, and above the ears. */
    struct Direction
    {
        float azimuth = 0.0f, elevation = 0.0f;

        bool operator== (const Direction&) const = default;
    };

    using Responses = std::array<resources::hrir::Response, 2>; // left and right

    static Responses interpolateHrir (Direction) noexcept;

    /** The sound sets out from the front. */
    void prepare (double newSampleRate);

    /** The sound stays where it is. */
    void reset() noexcept;

    /** The width, 0..1, is the share of the input that stays as it is. */
    void process (Direction, float newWidth, float* left, float* right, int numSamples) noexcept;

    /** After so many samples the response from the front begins. The input's own share waits for it. */
    static constexpr int latency = 38;

    double getTailSeconds() const noexcept { return resources::hrir::numTaps / sampleRate; }

private:
    void glideTaps() noexcept;

    double sampleRate = 48000.0;
    ControlClock clock;
    Direction direction;
    Responses taps {}, targetTaps {};
    int runsToGlide = 0;
    SampleHistory history;
    DelayLine dryLine { 64 };
    float highPassShare = 0.0f, lastInput = 0.0f, lastHighs = 0.0f;
    Glide width;
};

} // namespace halcyne
