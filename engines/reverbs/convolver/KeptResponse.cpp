// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/KeptResponse.h"

#include "plugin/services/SavedPaths.h"

namespace halcyne
{

// Reduces a stereo response to the peaks of its mono mix for drawing, and works out a response's
// file from its saved name and directory.
ResponseEnvelope ResponseEnvelope::of (const ImpulseResponse& response)
{
    ResponseEnvelope envelope { .length = response.length() };
    const float *left = response.audio.getReadPointer (0), *right = response.audio.getReadPointer (1);
    juce::int64 i = 0;

    // Bin ends are computed from the whole length, so rounding never accumulates; under 512
    // samples, some bins stay zero.
    for (juce::int64 bin = 0; auto& peak : envelope.peaks)
        for (const auto end = ++bin * envelope.length / numBins; i < end; ++i)
            peak = std::max (peak, 0.5f * std::abs (left[i] + right[i]));

    return envelope;
}

juce::File KeptResponse::findFile() const
{
    if (juce::File::isAbsolutePath (irFileName))
        return savedPaths::absolute (irFileName);

    return lastIRDir != juce::File() ? savedPaths::within (lastIRDir, irFileName) : juce::File();
}

} // namespace halcyne
