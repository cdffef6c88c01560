// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleMarkerDrag.h"

namespace halcyne
{

// Keeps a host gesture open for each marker from construction to destruction, while moveTo writes
// values inside it. The link is held by reference and must outlive the drag. At least one marker
// is needed, and the loop's pair must be given start first.
SampleMarkerDrag::SampleMarkerDrag (const SampleLink& linkToUse, Markers markersToMove, double grabbedAt)
    : link (linkToUse),
      markers (std::move (markersToMove)),
      grabOffset (grabbedAt - get (markers.front())),
      length (std::max (0.0, get (markers.back()) - get (markers.front())))
{
    for (const auto marker : markers)
        link.getHostParameter (marker).beginChangeGesture();
}

SampleMarkerDrag::~SampleMarkerDrag()
{
    for (const auto marker : markers)
        link.getHostParameter (marker).endChangeGesture();
}

void SampleMarkerDrag::moveTo (double place) const
{
    using enum SampleParameter;
    constexpr double smallestRegion = 0.001;

    if (markers.size() > 1)
    {
        // A loop from 0.2 to 0.5 that is grabbed at 0.3 keeps its length of 0.3; at place 0.95 its
        // start is held at 0.7.
        const double first = std::clamp (place - grabOffset, 0.0, 1.0 - length);
        set (loopStart, first);
        set (loopEnd, first + length);
    }
    else if (const auto marker = markers.front(); marker == start || marker == loopStart)
    {
        set (marker, std::min (place, get (marker == start ? end : loopEnd) - smallestRegion));
    }
    else
    {
        set (marker, std::max (place, get (marker == end ? start : loopStart) + smallestRegion));
    }
}

} // namespace halcyne
