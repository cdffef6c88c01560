// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/edits/SilenceTrim.h"

namespace halcyne
{

namespace
{
// Finds which frames of a sample to keep when silence at its ends is cut, and words the result for
// the user. The channels are mixed to mono, windows whose RMS reaches a thousandth of the peak
// count as loud, and the span from the first to the last of them gets a margin. Each requested cut
// then moves to the quietest sample nearby.
constexpr float silence = 0.001f; // of the peak
constexpr double windowSeconds = 0.01, searchSeconds = 0.005;
constexpr int fewestWindows = 4;

int countFrames (double seconds, double sampleRate)
{
    // At least one frame, as the scan steps by this count and would stand still at 0.
    return juce::jmax (1, (int) std::lround (seconds * sampleRate));
}

juce::AudioBuffer<float> mixToMono (const juce::AudioBuffer<float>& audio)
{
    juce::AudioBuffer<float> mono (1, audio.getNumSamples());
    mono.clear();

    for (int channel = 0; channel < audio.getNumChannels(); ++channel)
        mono.addFrom (0, 0, audio, channel, 0, audio.getNumSamples(), 1.0f / (float) audio.getNumChannels());

    return mono;
}

int findQuietestSampleNear (const juce::AudioBuffer<float>& mono, int position, int radius)
{
    const int length = mono.getNumSamples();
    // The position may equal the length, as it can be the exclusive end of a range; it is clamped
    // just for reading.
    float quietest = std::abs (mono.getSample (0, juce::jmin (position, length - 1)));
    int best = position;

    for (int i = juce::jmax (position - radius, 0); i < juce::jmin (position + radius, length); ++i)
        if (const float level = std::abs (mono.getSample (0, i)); level < quietest)
            std::tie (quietest, best) = std::pair (level, i);

    return best;
}
} // namespace

juce::Range<int> detectSilenceBounds (const juce::AudioBuffer<float>& audio, double sampleRate, TrimChoice trim)
{
    const juce::Range whole (0, audio.getNumSamples());
    const auto mono = mixToMono (audio);
    const float threshold = silence * mono.getMagnitude (0, whole.getEnd());
    const int window = countFrames (windowSeconds, sampleRate), radius = countFrames (searchSeconds, sampleRate);
    std::optional<juce::Range<int>> loud;

    // A silent or empty sample has a threshold of 0 and skips the loop. Each later loud window
    // moves the end, so pauses between loud parts stay in.
    for (int start = 0; threshold > 0.0f && start < whole.getEnd(); start += window)
        if (mono.getRMSLevel (0, start, juce::jmin (window, whole.getEnd() - start)) >= threshold)
            loud = juce::Range (loud.has_value() ? loud->getStart() : start, start + window);

    if (! loud.has_value())
        return whole;

    // The last window may reach past the end, hence the intersection. At 48 kHz a window is 480
    // frames: loud from 4800 to 9600 becomes 4320 to 10080, and each cut then searches 240 frames
    // to both sides.
    const auto withMargin = loud->expanded (window).getIntersectionWith (whole);
    const juce::Range kept (trim.start ? findQuietestSampleNear (mono, withMargin.getStart(), radius) : 0,
                            trim.tail ? findQuietestSampleNear (mono, withMargin.getEnd(), radius) : whole.getEnd());

    // What would be shorter than four windows, 1920 frames at 48 kHz, isn't cut at all.
    return kept.getLength() < fewestWindows * window ? whole : kept;
}

juce::String describeTrim (juce::Range<int> kept, int numFrames, double sampleRate)
{
    if (kept.getLength() == numFrames)
        return "Trim: no silence found below -60 dB - imported in full";

    const auto seconds = [=] (int frames) { return juce::String (frames / sampleRate, 2) + "s"; };
    juce::StringArray cuts;

    // A cut of half a millisecond or less isn't listed.
    for (const auto& [name, frames] : { std::pair ("start ", kept.getStart()), std::pair ("tail ", numFrames - kept.getEnd()) })
        if (frames / sampleRate > 0.0005)
            cuts.add (name + seconds (frames));

    return "Trimmed " + cuts.joinIntoString (" and ") + "  -  " + seconds (numFrames) + " -> " + seconds (kept.getLength());
}

} // namespace halcyne
