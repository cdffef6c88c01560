// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <array>
#include <span>

namespace halcyne
{

/** Start, end and loop of a sample in frames, each on a zero crossing where one is near, so that they make no clicks. A
    loop that keeps time is exact instead, and so is what begins or ends with the sample. */
struct SampleMarkers
{
    /** As the user has set them: shares of the sample's length, and frames by which all are moved. */
    struct Wanted
    {
        float start = 0.0f, end = 1.0f, loopStart = 0.0f, loopEnd = 1.0f;
        double offset = 0.0;
        bool keepsTime = false; // the loop has to last exactly as long as the user has set it, or it would leave the song's bars

        auto operator<=> (const Wanted&) const = default;
    };

    static SampleMarkers snap (std::span<const float> audio, const Wanted&) noexcept;

    // An offset may move them beyond the sample. Each end lies after its start.
    int start = 0, end = 1, loopStart = 0, loopEnd = 1;
    bool isLoopExact = false; // and on no zero crossings, so that the jumps to its start have to be hidden
};

} // namespace halcyne
