// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SamplePlayback.h"

namespace halcyne
{

namespace
{
// Renders one playhead, block by block. Each pass of the loop in render carries out a pending
// rewind, enters the road that the settings ask for, and lets it write until the block is full,
// the sample ends or a restart is due. The roads share the cursor, so a change of road goes on
// from the same frame. Each hands its samples to finish, which applies the gain and then the
// declicker; a jump has to be marked before the samples that follow it get there.
constexpr double gainSeconds = 0.003;
constexpr double seamFrames = 64.0;   // faded over, so that a loop between any two frames doesn't click
constexpr double longestScrub = 0.05; // of the sample, in one step of the position knob

SampleLoop loopOf (const PlaybackSettings& settings) noexcept
{
    using Kind = SampleLoop::Kind;
    // Indexed by PlayMode, so the entries have to keep its order. Position and sync have no loop.
    constexpr Kind kinds[] { Kind::none, Kind::forwards, Kind::backwards, Kind::pendulum, Kind::none, Kind::none };

    // A loop from 1000 to 3000 has a longest fade of 1000 frames, so a crossfade of 0.5 takes 500.
    const double start = settings.markers.loopStart, end = settings.markers.loopEnd, longestFade = 0.5 * (end - start);
    SampleLoop loop { kinds[(size_t) settings.mode], start, end, settings.crossfade * longestFade };

    if (settings.markers.isLoopExact)
    {
        const double seam = std::min (seamFrames, longestFade);
        // The kind of fade has to be chosen before the next line lengthens the crossfade, or the
        // comparison could no longer find it shorter than the seam.
        loop.fade = loop.crossfade < seam ? SampleLoop::Fade::seam : SampleLoop::Fade::gentle;
        loop.crossfade = std::max (loop.crossfade, seam);
    }

    return loop;
}

Stretch stretchOf (const PlaybackSettings& settings, double notePitch) noexcept
{
    // The ratio is that of the length. For a sample at 100 BPM in a host at 120, tempoRatio is
    // 0.833; a note an octave up has 0.417 in bpm mode, half as long as the root, but 0.833 in
    // both.
    const double ratio = settings.stretchMode == StretchMode::pitch ? 1.0
                         : settings.stretchMode == StretchMode::bpm ? settings.tempoRatio / notePitch
                                                                    : settings.tempoRatio;
    return { ratio, settings.shift * notePitch, settings.rateFactor };
}
} // namespace

// What one pass of render works on. The channel pointers and numSamples cover only the part of the
// block still to be written, and the settings are held by reference, so a Run must not outlive the
// call.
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

    forcedinline void write (int index, const SampleTap& from, float fade = 1.0f) const noexcept
    {
        left[index] = from.read (sourceL) * fade;
        right[index] = from.read (sourceR) * fade;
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
    // Comes before the declicker's reset, since it may mark a jump.
    stop();
    declicker.reset();
    cursor = {};
}

void SamplePlayback::start() noexcept
{
    stop();
    // Only asks for the rewind, because the markers are not known until render gets its settings.
    playing = retrigger = true;
}

void SamplePlayback::startAfterFade() noexcept
{
    // Only the direct road has a fade-out of its own; the others restart at once, and stop marks
    // the jump. A second request during the fade is dropped, so it neither lengthens the fade nor
    // restarts twice.
    if (road != Road::direct)
        start();
    else if (fadeBeforeStart == 0)
        fadeBeforeStart = fadeFrames;
}

void SamplePlayback::stop() noexcept
{
    // Without a road nothing sounded, so stopping again marks no further jump.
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
    // In position mode the playhead runs without having been started. Without a sample nothing
    // plays.
    playing = settings.sample != nullptr && (playing || wanted == Road::scrubbed);

    // A block may take more than one pass: with 20 samples of a fade left in a block of 512, the
    // first pass writes 20 and calls start, and the second rewinds and writes 492.
    while (playing && done < numSamples)
    {
        // Has to come before enter, which sets the glide and the stretcher to the cursor's
        // position.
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

        done += road == Road::direct      ? renderDirect (run)
                : road == Road::stretched ? renderStretched (run)
                                          : renderScrubbed (run);
    }

    declicker.writeRest (left + done, right + done, numSamples - done);
    return done;
}

void SamplePlayback::rewind (const PlaybackSettings& settings) noexcept
{
    const auto& markers = settings.markers;

    // With a loop from 3000 to 5000 and the end marker at 2000, a sample of 10000 frames starts
    // backwards at 9999.
    if (settings.mode != PlayMode::loopBackwards)
        cursor = { (double) markers.start };
    else // an end before the loop would never lead into it
        cursor = { (double) (markers.end < markers.loopStart ? settings.sample->getNumSamples() - 1 : markers.end), -1 };
}

void SamplePlayback::enter (Road next, const PlaybackSettings& settings) noexcept
{
    if (road == Road::none)
        gain.reset();

    // A start from silence on a zero crossing needs no help, and marking it would touch the
    // attack. The position knob may start on any frame, and with an exact loop the markers may lie
    // off the crossings.
    if (road != Road::none || next == Road::scrubbed || settings.markers.isLoopExact)
        declicker.markJump();

    road = next;
    fftSize = settings.fftSize;

    // A change of road cuts short a fade that was still running, so the restart it was waiting for
    // happens now, before the cursor is handed on below.
    if (std::exchange (fadeBeforeStart, 0) > 0)
        rewind (settings);

    scrub.reset (cursor.position);
    stretcher.setFftSize (fftSize, settings.sample->getSampleRate());
    stretcher.reset (cursor, settings.sample->isMono);
}

void SamplePlayback::finish (const Run& run, int count) noexcept
{
    // A gain at rest is applied to all samples at once; a moving one needs a step for each sample.
    if (gain.restsAt (run.gain))
        for (float* channel : { run.left, run.right })
            juce::FloatVectorOperations::multiply (channel, run.gain, count);
    else
        processStereo (run.left, run.right, count, [&] (StereoSample sample) { return sample * gain.next (run.gain); });

    declicker.process (run.left, run.right, count);
}

//==============================================================================
int SamplePlayback::renderDirect (const Run& run) noexcept
{
    // A 44100 Hz sample in a 48000 Hz host, an octave up at normal speed, moves 2 * 0.91875 =
    // 1.8375 frames per sample.
    const double step = run.notePitch * run.settings.speed * run.settings.rateFactor, end = run.getEnd();
    const double before = cursor.position;
    // A step of zero leaves the playhead where it is unless the loop itself has changed around it.
    cursor.advance (0.0, run.loop);

    if (! juce::exactlyEqual (cursor.position, before)) // an edge of the loop was moved past the playhead
        declicker.markJump();

    const bool isFading = fadeBeforeStart > 0;
    const int limit = isFading ? std::min (fadeBeforeStart, run.numSamples) : run.numSamples;
    int count = 0;

    // A fade may run on past the end marker, so that it reaches its full length.
    while (count < limit && (isFading || cursor.position < end))
    {
        // The fast way covers stretches without a fade or loop edge. Where it finds none, one
        // sample goes through the slower tap below, and it is tried again.
        if (const int numPlain = isFading ? 0 : readPlainly (run, count, step); numPlain > 0)
        {
            count += numPlain;
            continue;
        }

        run.write (count++, cursor.findTap (run.loop), isFading ? (float) fadeBeforeStart-- / fadeFrames : 1.0f);
        cursor.advance (step, run.loop);
    }

    finish (run, count);

    // Comes after finish, so that the jump marked by start or stop applies to what follows, not to
    // the samples just written. While a fade has samples left, count fills the run and neither is
    // called.
    if (isFading && fadeBeforeStart == 0)
        start();
    else if (count < run.numSamples)
        stop();

    return count;
}

/** Writes the samples from an index on for as long as the cursor meets nothing on its way, and returns how many. */
forcedinline int SamplePlayback::readPlainly (const Run& run, int index, double step) noexcept
{
    // An offset can put the end marker beyond the audio, so the smaller bound counts.
    const double numFrames = std::min ((double) run.sourceL.size(), run.getEnd());
    const int count = cursor.countPlainSteps (step, numFrames, run.loop, run.numSamples - index);
    const double move = step * cursor.direction;
    double position = cursor.position;

    for (int i = index; i < index + count; ++i, position += move)
    {
        run.left[i] = readInside (run.sourceL.data(), position);
        run.right[i] = readInside (run.sourceR.data(), position);
    }

    cursor.position = position;
    return count;
}

/** The stretcher reads ahead, so the cursor goes along at its pace to say what is heard, and when the end has come. */
int SamplePlayback::renderStretched (const Run& run) noexcept
{
    const auto stretch = stretchOf (run.settings, run.notePitch);
    const double step = stretch.sourceFramesPerOutputFrame();
    // 1001 frames at a step of 2 are 500.5 samples, rounded up to 501. A looping mode has an
    // infinite end and fills the run; a cursor beyond the end gives 0.
    const double samplesToEnd = (run.getEnd() - cursor.position) / step;
    const int count = (int) std::clamp (std::ceil (samplesToEnd), 0.0, (double) run.numSamples);

    stretcher.process ({ run.sourceL, run.sourceR }, { run.left, run.right }, count, stretch, run.loop);

    // Walks back from the last sample and stops at the first that is 64 or more from the end. One
    // that lies 32 before it is halved.
    for (int i = count - 1; i >= 0 && samplesToEnd - i < fadeFrames; --i)
        for (float* channel : { run.left, run.right })
            channel[i] *= (float) ((samplesToEnd - i) / fadeFrames);

    finish (run, count);
    cursor.advance (step * count, run.loop);

    if (count < run.numSamples)
        stop();

    return count;
}

/** While the knob rests, the value under the playhead holds. */
int SamplePlayback::renderScrubbed (const Run& run) noexcept
{
    const double start = run.settings.markers.start, end = run.settings.markers.end;
    const float position = run.settings.position;

    if (const double inside = std::clamp (cursor.position, start, end); ! juce::exactlyEqual (cursor.position, inside))
    {
        declicker.markJump(); // a marker was moved past the playhead
        scrub.reset (cursor.position = inside);
    }

    // In a sample of 48000 frames a glide covers up to 2400.
    const double longestGlide = longestScrub * (double) run.sourceL.size();

    // The exchange stores the knob's value in any case, but a new aim is taken only when it has
    // moved.
    if (! juce::exactlyEqual (std::exchange (lastPosition, position), position)
        && scrub.aim (cursor.position, std::lerp (start, end, position), longestGlide))
        declicker.markJump();

    // Has no end of its own, so it fills what is left of the block.
    for (int i = 0; i < run.numSamples; ++i)
    {
        cursor.position = std::clamp (scrub.next(), start, end);
        run.write (i, { cursor.position });
    }

    finish (run, run.numSamples);
    return run.numSamples;
}

} // namespace halcyne
