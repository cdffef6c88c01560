// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ResponseShaping.h"

#include "dsp/Biquad.h"
#include "dsp/CubicDelayLine.h"

#include <numbers>
#include <span>

namespace halcyne
{

namespace
{
using Audio = juce::AudioBuffer<float>;

// Turns a loaded response into the one to be played, and trims inaudible tails. The shaping runs
// in a fixed order: skip the start, reverse, change the timing, apply the decay, tilt the
// spectrum, add the pre-delay. The steps work on one buffer in place or replace it. The timing
// step makes little more than the 30 s that can be kept but returns the length the whole would
// have had, and the decay is measured against that.
constexpr double longestSeconds = 30.0;
constexpr int stretchWindow = 2048;
constexpr float noDecay = 0.001f;

// A new buffer holds no defined values, and the callers add to it or fill only a part.
Audio makeSilence (int length)
{
    Audio audio (2, length);
    audio.clear();
    return audio;
}

// Only cuts: a length beyond the end changes nothing. Any fraction is dropped.
void shorten (Audio& audio, double length)
{
    if (length < audio.getNumSamples())
        audio.setSize (2, (int) length, true);
}

/** Shortens it, with half a cosine that takes so many seconds, but no more than a quarter. */
void fadeOutAt (ImpulseResponse& response, int length, double fadeSeconds)
{
    // The response must have at least this length already, as nothing here makes it longer and the
    // fade is placed by it. Both callers check that.
    shorten (response.audio, length);
    // At 48 kHz, 3 ms are 144 samples. A response of 400 samples gets a fade of 100, and one of
    // under four gets none.
    const int fade = std::min (length / 4, std::max (juce::roundToInt (fadeSeconds * response.sampleRate), 128));

    for (int i = 0; i < fade; ++i)
        response.audio.applyGain (length - fade + i, 1, (float) (0.5 + 0.5 * std::cos (std::numbers::pi * i / fade)));
}

void filter (Audio& audio, const BiquadCoefficients& coefficients)
{
    for (int channel : { 0, 1 })
    {
        // Each channel gets a fresh section, so that the left one's state doesn't ring into the
        // right one.
        Biquad<double> section;
        section.setCoefficients (coefficients);

        for (auto& sample : std::span (audio.getWritePointer (channel), (size_t) audio.getNumSamples()))
            sample = (float) section.process (sample);
    }
}

/** Keeps this share of the band, ahead of reading it faster. */
void zeroPhaseLowPass (Audio& audio, double share)
{
    constexpr double rate = 48000.0; // any usual one: a share of the band is the same filter at each

    // Reading at the same speed or slower folds nothing back, so a share of 1 or more needs no
    // filter.
    if (share >= 0.999)
        return;

    // Each pass is followed by a reversal, so two run forwards and two backwards and their phase
    // shifts cancel. The number of passes has to stay even, or the audio would end up reversed.
    for (int pass = 0; pass < 4; ++pass)
    {
        // The clamp keeps the cutoff between 480 Hz and 23520 Hz, away from both ends of the band.
        // A share of 0.5 gives 12 kHz.
        filter (audio,
                BiquadCoefficients::lowPass (std::clamp (share, 0.02, 0.98) * 0.5 * rate, BiquadCoefficients::butterworthQ, rate));
        audio.reverse (0, audio.getNumSamples());
    }
}

/** So many samples, from the places that a function gives for them. */
template <typename PlaceOf>
Audio readAt (const Audio& source, double length, PlaceOf&& placeOf)
{
    Audio result (2, (int) length);
    const int last = source.getNumSamples() - 1;
    const auto* const* from = source.getArrayOfReadPointers();
    auto* const* to = result.getArrayOfWritePointers();

    for (int i = 0; i < result.getNumSamples(); ++i)
    {
        // A place past the end is held to last + 1 and the index to last, so that the fraction
        // stays within 1 and the neighbours repeat the last sample. The source needs at least one
        // sample.
        const double place = std::min (placeOf (i), last + 1.0);
        const int index = std::min ((int) place, last);
        const int before = std::max (index - 1, 0), next = std::min (index + 1, last), after = std::min (index + 2, last);

        for (int c : { 0, 1 })
            to[c][i] = interpolateCubic (from[c][before], from[c][index], from[c][next], from[c][after], (float) (place - index));
    }

    return result;
}

void skipStart (Audio& audio, float offset)
{
    const int length = audio.getNumSamples();
    // At least one sample stays, even at an offset of 1. An offset of 0.25 takes 250 off 1000.
    const int skipped = std::min ((int) ((float) length * offset), length - 1);

    for (int channel : { 0, 1 })
        std::shift_left (audio.getWritePointer (channel), audio.getWritePointer (channel) + length, skipped);

    shorten (audio, length - skipped);
}

/** Adds windowed frames up again at another distance. The gain is left as it comes. */
Audio timeStretchImpulseResponse (const Audio& source, float stretch, double length)
{
    auto result = makeSilence ((int) length);
    const int frame = std::min (source.getNumSamples(), stretchWindow);
    // A full frame moves on by 512 samples in the source and, at a stretch of 2, by 1024 in the
    // result. The minimum of 1 also ends the loop below when a frame of under four samples makes
    // inHop 0.
    const int inHop = frame / 4, outHop = std::max ((int) ((float) inHop * stretch), 1);
    // The ones stay for a frame of a single sample, where the window's formula would divide by 0.
    std::vector<float> window ((size_t) frame, 1.0f);

    for (int i = 0; i < frame && frame > 1; ++i)
        window[(size_t) i] = (float) (0.5 - 0.5 * std::cos (2.0 * std::numbers::pi * i / (frame - 1)));

    // A response starts with its loudest sound. So the first frame doesn't fade in: it also has the weights of those that
    // would have begun before it.
    auto firstWindow = window;

    // Runs backwards so that the entry one hop on already holds its own sum. Entry 0 thus gathers
    // the window at 0, 512, 1024 and 1536, about 0 + 0.5 + 1 + 0.5 = 2, which is what overlapping
    // frames add up to at the original distance.
    for (int i = frame - 1 - inHop; i >= 0 && inHop > 0; --i)
        firstWindow[(size_t) i] += firstWindow[(size_t) (i + inHop)];

    for (int in = 0, out = 0; in < source.getNumSamples() && out < result.getNumSamples(); in += inHop, out += outHop)
    {
        const auto& weights = in == 0 ? firstWindow : window;
        const int count = std::min ({ frame, source.getNumSamples() - in, result.getNumSamples() - out });

        for (int channel : { 0, 1 })
            juce::FloatVectorOperations::addWithMultiply (
                result.getWritePointer (channel, out), source.getReadPointer (channel, in), weights.data(), count);
    }

    return result;
}

/** Size, stretch and warp. Returns the length that they lead to, but makes only what is needed for the first so many
    samples: ten minutes at eight times their length would take gigabytes. */
double reshapeTime (Audio& audio, const Shaping& shaping, double numWanted)
{
    const bool isSized = std::abs (shaping.size - 1.0f) > 0.005f;
    const bool isStretched = std::abs (shaping.stretch - 1.0f) > 0.01f;
    const bool isWarped = std::abs (shaping.warp) > 0.01f;

    const auto scaled = [] (double length, float factor) { return std::max (1.0, (double) std::floor ((float) length * factor)); };
    const double sizedLength = isSized ? scaled (audio.getNumSamples(), shaping.size) : audio.getNumSamples();
    const double length = isStretched ? scaled (sizedLength, shaping.stretch) : sizedLength;

    // The warp keeps both ends in place and bends what lies between. At a warp of 1 the power is
    // 2, and the middle of the result reads from a quarter of the way in.
    const double power = isWarped ? std::exp2 (shaping.warp) : 1.0;
    const auto warpedPlace = [&] (double i) { return length > 1.0 ? (length - 1.0) * std::pow (i / (length - 1.0), power) : 0.0; };

    // The margin gives the filters and the last frames some audio beyond the cut. The factor makes
    // up for outHop being cut to a whole number: a stretch of 0.3 moves by 153 instead of 153.6,
    // which uses up the source a little faster.
    constexpr double margin = 4.0 * stretchWindow, hopRounding = 1.02;
    const double neededByWarp = std::min (length, warpedPlace (numWanted) + margin);
    // Worked out backwards, from the result to the source. Ten minutes at 48 kHz, stretched by 2
    // with 1440000 samples wanted, need 1448192 after the stretch and so about 746770 of the 28.8
    // million before it.
    const double neededByStretch = std::min (sizedLength, neededByWarp / shaping.stretch * hopRounding + margin);

    if (isSized)
    {
        // Taken from the whole length, before the cut below, and from the rounded size, so that
        // the last place read still falls within the source.
        const double step = audio.getNumSamples() / sizedLength;
        shorten (audio, neededByStretch * step + margin);
        zeroPhaseLowPass (audio, shaping.size);
        audio = readAt (audio, neededByStretch, [step] (int i) { return i * step; });
    }

    if (isStretched)
    {
        const auto turnIfReversed = [&] {
            if (shaping.reverse)
                audio.reverse (0, audio.getNumSamples());
        };

        shorten (audio, neededByStretch);
        turnIfReversed(); // so that it starts with its loudest sound here too
        audio = timeStretchImpulseResponse (audio, shaping.stretch, scaled (audio.getNumSamples(), shaping.stretch));
        turnIfReversed();
    }

    shorten (audio, neededByWarp);

    if (isWarped)
    {
        // At a power of 2 the reading speeds up to twice the normal rate at the end, so half the
        // band is kept. A power of 0.5 reads fastest at the start and gets the same share.
        zeroPhaseLowPass (audio, std::min (power, 1.0 / power));
        audio = readAt (audio, std::min (length, numWanted), warpedPlace);
    }

    shorten (audio, numWanted);
    return length;
}

/** Ends the response where the envelope is 80 dB down. */
void applyDecayEnvelope (ImpulseResponse& response, float decay, double wholeLength)
{
    constexpr double endExponent = -9.21;
    const double slope = decayExponent (decay) / wholeLength;

    // At a decay of 0.5 and a whole length of 48000, the end comes at about 32035. If it lies
    // beyond the audio that was made, there is nothing to cut.
    if (const double end = std::clamp (std::round (endExponent / slope), 1.0, wholeLength); end <= response.length())
        fadeOutAt (response, (int) end, 0.003);

    for (int channel : { 0, 1 })
    {
        const double step = std::exp (slope);

        // Each sample takes the current gain, which then moves on by one step. Multiplying step by
        // step saves an exponential per sample, and doubles keep the error small over a long
        // response.
        for (double gain = 1.0; auto& sample : std::span (response.audio.getWritePointer (channel), (size_t) response.length()))
            sample *= (float) std::exchange (gain, gain * step);
    }
}

void applyPreDelay (ImpulseResponse& response, float milliseconds)
{
    // 20 ms at 48 kHz are 960 samples. The number is kept with the response because trimSilence
    // has to tell this silence from the recording's own.
    response.preDelay = (int) (response.sampleRate * milliseconds / 1000.0);
    auto delayed = makeSilence (response.preDelay + response.length());

    for (int channel : { 0, 1 })
        delayed.copyFrom (channel, response.preDelay, response.audio, channel, 0, response.length());

    response.audio = std::move (delayed);
}
} // namespace

// The power of e that the envelope reaches at the whole length: -6.9, or -60 dB, for a decay of 1,
// and -13.8, or -120 dB, for 0.5. The fixed value avoids dividing by a decay of 0.
float decayExponent (float decay) noexcept
{
    constexpr float sixtyDecibels = -6.9f;
    return decay > noDecay ? sixtyDecibels / decay : -100.0f;
}

// The offset comes before the reversal, so it skips the start of the recording and not of the
// reversed sound. The decay comes after it, so the envelope falls in the direction of playing.
ImpulseResponse shapeImpulseResponse (ImpulseResponse response, const Shaping& shaping)
{
    const juce::ScopedNoDenormals noDenormals;
    const double longest = std::floor (longestSeconds * response.sampleRate);

    if (shaping.offset > 0.001f)
        skipStart (response.audio, shaping.offset);

    if (shaping.reverse)
        response.audio.reverse (0, response.length());

    const double wholeLength = reshapeTime (response.audio, shaping, longest);

    if (shaping.decay < fullDecay && wholeLength > 1.0)
        applyDecayEnvelope (response, shaping.decay, wholeLength);

    if (std::abs (shaping.tiltDecibels) > 0.1f)
        filter (response.audio, BiquadCoefficients::highShelf (1000.0, 0.707, shaping.tiltDecibels, response.sampleRate));

    if (shaping.preDelayMilliseconds > 0.1f)
        applyPreDelay (response, shaping.preDelayMilliseconds);

    // The pre-delay may have pushed the end past the limit again.
    shorten (response.audio, longest);
    return response;
}

void trimImpulseResponseTail (ImpulseResponse& response)
{
    constexpr double droppedShare = 1.0e-5; // -50 dB
    const float *left = response.audio.getReadPointer (0), *right = response.audio.getReadPointer (1);
    const auto energyAt = [&] (int i) { return juce::square ((double) left[i]) + juce::square ((double) right[i]); };

    double energy = 0.0;

    for (int i = 0; i < response.length(); ++i)
        energy += energyAt (i);

    if (energy < 1.0e-30)
        return;

    // 20 ms, which are 960 samples at 48 kHz, or 256 samples if that is more. A shorter response
    // isn't cut at all.
    const int shortest = std::max ((int) (0.02 * response.sampleRate), 256);
    int cut = response.length();

    // Walks back from the end and adds up what would go. The sample that brings the sum to the
    // limit stays. Both channels count together, so they keep one length.
    for (double dropped = 0.0; cut > shortest && (dropped += energyAt (cut - 1)) < droppedShare * energy;)
        --cut;

    if (cut < response.length())
        fadeOutAt (response, cut, 0.005);
}

} // namespace halcyne
