// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/Declicker.h"
#include "dsp/Glide.h"
#include "dsp/StftPhaseVocoderStretcher.h"
#include "synth/sources/sampler/PositionGlide.h"
#include "synth/sources/sampler/SampleBuffer.h"
#include "synth/sources/sampler/SampleMarkers.h"
#include "synth/sources/sampler/SampleParameters.h"

namespace halcyne
{

/** How a sample is played in one run. All voices of a player share it. */
struct PlaybackSettings
{
    const SampleBuffer* sample = nullptr;
    PlayMode mode = PlayMode::oneShot;
    SampleMarkers markers {};
    float crossfade = 0.0f; // 1 is half the loop
    float position = 0.0f;
    float level = 1.0f;
    double speed = 1.0;
    double rateFactor = 1.0; // the sample's rate over the host's

    StretchMode stretchMode = StretchMode::off;
    double tempoRatio = 1.0; // the sample's tempo over the host's
    double shift = 1.0;      // as a factor of pitch
    int fftSize = 1;
};

/** One playhead on a sample. It takes one of three roads: it reads directly, at any speed; it plays through the
    stretcher; or it follows the position knob. Whatever makes it jump is heard without a click. */
class SamplePlayback
{
public:
    /** What a note adds to the settings. */
    struct Note
    {
        double pitch = 1.0;
        float gain = 1.0f;
    };

    void prepare (double sampleRate) noexcept;
    void reset() noexcept;

    /** From the beginning, at the next render. */
    void start() noexcept;

    /** The same, but what sounds on the direct road fades out first. */
    void startAfterFade() noexcept;

    void stop() noexcept;

    bool isPlaying() const noexcept { return playing; }

    /** The frame that is heard now. */
    double getPosition() const noexcept { return cursor.position; }

    /** Overwrites both channels. Returns how many of the samples came before the end. */
    int render (const PlaybackSettings&, const Note&, float* left, float* right, int numSamples) noexcept;

private:
    enum class Road
    {
        none,
        direct,
        stretched,
        scrubbed
    };

    struct Run;

    static constexpr int fadeFrames = 64;

    void rewind (const PlaybackSettings&) noexcept;
    void enter (Road, const PlaybackSettings&) noexcept;

    // Each returns how many samples it has written.
    int renderDirect (const Run&) noexcept;
    int renderStretched (const Run&) noexcept;
    int renderScrubbed (const Run&) noexcept;

    int readPlainly (const Run&, int index, double step) noexcept;

    /** Gives the samples that a road has written their gain, and hides a jump before them. */
    void finish (const Run&, int count) noexcept;

    bool playing = false, retrigger = false;
    Road road = Road::none;
    SampleCursor cursor;
    int fadeBeforeStart = 0; // samples left of it
    int fftSize = 0;
    float lastPosition = 0.0f; // of the knob
    PositionGlide scrub;

    Glide gain;
    Declicker declicker { fadeFrames };
    StftPhaseVocoderStretcher stretcher;
};

} // namespace halcyne
