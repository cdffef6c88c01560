// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SamplePlayback.h"

namespace halcyne
{

namespace
{
constexpr double gainSeconds = 0.003;
constexpr float smallestScrub = 0.0001f; // of the position knob
constexpr double longestScrub = 0.05;    // of the sample, in one run; anything longer is a jump

SampleLoop loopOf (const PlaybackSettings& settings) noexcept
{
    using Kind = SampleLoop::Kind;
    constexpr Kind kinds[] { Kind::none, Kind::forwards, Kind::backwards, Kind::pendulum, Kind::none, Kind::none };

    const double start = settings.markers.loopStart, end = settings.markers.loopEnd;
    return { kinds[(size_t) settings.mode], start, end, settings.crossfade * 0.5 * (end - start) };
}

Stretch stretchOf (const PlaybackSettings& settings, double notePitch) noexcept
{
    const double ratio = settings.stretchMode == StretchMode::pitch ? 1.0
                         : settings.stretchMode == StretchMode::bpm ? settings.tempoRatio / notePitch
                                                                    : settings.tempoRatio;
    return { ratio, settings.shift * notePitch, settings.rateFactor };
}
} // namespace

struct SamplePlayback::Run
{
    const PlaybackSettings& settings;
    SampleLoop loop;
    double notePitch;
    float gain;
    std::span<const float> sourceL, sourceR;
    float* left;
    float* right;
    int numSamples;

    forcedinline StereoSample read (const SampleCursor& at) const noexcept
    {
        return makeStereo (at.read (sourceL, loop), at.read (sourceR, loop));
    }

    /** Where playback stops. */
    double getEnd() const noexcept { return isLooping (settings.mode) ? HUGE_VAL : settings.markers.end; }
};

void SamplePlayback::prepare (double sampleRate) noexcept
{
    gain.prepare (gainSeconds, sampleRate);
    reset();
}

void SamplePlayback::reset() noexcept
{
    stop();
    declicker.reset();
    cursor = {};
}

void SamplePlayback::start() noexcept
{
    stop();
    playing = retrigger = true;
}

void SamplePlayback::startAfterFade() noexcept
{
    if (road != Road::direct)
        start();
    else if (fadeBeforeStart == 0)
        fadeBeforeStart = fadeFrames;
}

void SamplePlayback::stop() noexcept
{
    if (std::exchange (road, Road::none) != Road::none)
        declicker.markJump();

    playing = retrigger = false;
    fadeBeforeStart = 0;
}

//==============================================================================
int SamplePlayback::render (const PlaybackSettings& settings, const Note& note, float* left, float* right, int numSamples) noexcept
{
    const auto wanted = settings.mode == PlayMode::position        ? Road::scrubbed
                        : settings.stretchMode == StretchMode::off ? Road::direct
                                                                   : Road::stretched;
    int done = 0;
    playing = settings.sample != nullptr && (playing || wanted == Road::scrubbed);

    while (playing && done < numSamples)
    {
        if (std::exchange (retrigger, false))
            rewind (settings);

        if (road != wanted || (road == Road::stretched && fftSize != settings.fftSize))
            enter (wanted, settings);

        const Run run { settings,
                        loopOf (settings),
                        note.pitch,
                        settings.level * note.gain,
                        settings.sample->getChannel (0),
                        settings.sample->getChannel (1),
                        left + done,
                        right + done,
                        numSamples - done };

        done += road == Road::direct ? renderDirect (run) : road == Road::stretched ? renderStretched (run)
                                                                                    : renderScrubbed (run);
    }

    declicker.writeRest (left + done, right + done, numSamples - done);
    return done;
}

void SamplePlayback::rewind (const PlaybackSettings& settings) noexcept
{
    const auto& markers = settings.markers;

    if (settings.mode != PlayMode::loopBackwards)
        cursor = { (double) markers.start };
    else // an end before the loop would never lead into it
        cursor = { (double) (markers.end < markers.loopStart ? settings.sample->getNumSamples() - 1 : markers.end), -1 };
}

void SamplePlayback::enter (Road next, const PlaybackSettings& settings) noexcept
{
    if (road == Road::none)
        gain.reset();

    if (road != Road::none || next == Road::scrubbed)
        declicker.markJump();

    road = next;
    fftSize = settings.fftSize;

    if (std::exchange (fadeBeforeStart, 0) > 0)
        rewind (settings);

    for (auto* stretcher : { &stretcherL, &stretcherR })
    {
        stretcher->setFftSize (fftSize);
        stretcher->reset (cursor);
    }
}

forcedinline void SamplePlayback::write (const Run& run, int index, StereoSample sample) noexcept
{
    const auto output = declicker.process (sample * (gain.restsAt (run.gain) ? run.gain : gain.next (run.gain)));
    run.left[index] = leftOf (output);
    run.right[index] = rightOf (output);
}

//==============================================================================
int SamplePlayback::renderDirect (const Run& run) noexcept
{
    const double step = run.notePitch * run.settings.speed * run.settings.rateFactor, end = run.getEnd();
    const double before = cursor.position;
    cursor.advance (0.0, run.loop);

    if (! juce::exactlyEqual (cursor.position, before)) // an edge of the loop was moved past the playhead
        declicker.markJump();

    for (int i = 0; i < run.numSamples; ++i)
    {
        if (cursor.position >= end && fadeBeforeStart == 0)
        {
            stop();
            return i;
        }

        const float fade = fadeBeforeStart > 0 ? (float) fadeBeforeStart / fadeFrames : 1.0f;
        write (run, i, run.read (cursor) * fade);
        cursor.advance (step, run.loop);

        if (fadeBeforeStart > 0 && --fadeBeforeStart == 0)
        {
            start();
            return i + 1;
        }
    }

    return run.numSamples;
}

/** The stretchers read ahead, so the cursor goes along at their pace to say what is heard, and when the end has come. */
int SamplePlayback::renderStretched (const Run& run) noexcept
{
    const auto stretch = stretchOf (run.settings, run.notePitch);
    const double step = stretch.sourceFramesPerOutputFrame();
    const double samplesToEnd = (run.getEnd() - cursor.position) / step;
    const int count = (int) std::clamp (std::ceil (samplesToEnd), 0.0, (double) run.numSamples);
    const bool isMono = run.settings.sample->isMono;

    stretcherL.process (run.sourceL, { run.left, (size_t) count }, stretch, run.loop);

    if (! isMono)
        stretcherR.process (run.sourceR, { run.right, (size_t) count }, stretch, run.loop);

    const float* right = isMono ? run.left : run.right;

    for (int i = 0; i < count; ++i)
        write (run, i, makeStereo (run.left[i], right[i]) * (float) std::min (1.0, (samplesToEnd - i) / fadeFrames));

    cursor.advance (step * count, run.loop);

    if (count < run.numSamples)
        stop();

    return count;
}

/** While the knob rests, the value under the playhead holds. */
int SamplePlayback::renderScrubbed (const Run& run) noexcept
{
    const double start = run.settings.markers.start, end = run.settings.markers.end;
    double from = std::clamp (cursor.position, start, end), to = from;

    if (std::abs (run.settings.position - lastPosition) > smallestScrub)
    {
        lastPosition = run.settings.position;
        to = start + (end - start) * lastPosition;
    }

    if (std::abs (to - from) > longestScrub * (double) run.sourceL.size())
    {
        from = to;
        declicker.markJump();
    }

    for (int i = 0; i < run.numSamples; ++i)
        write (run, i, run.read ({ from + (to - from) * (i + 1) / run.numSamples }));

    cursor.position = to;
    return run.numSamples;
}

} // namespace halcyne
