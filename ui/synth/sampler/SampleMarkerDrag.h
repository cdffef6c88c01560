// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/sampler/SampleLink.h"

namespace halcyne
{

/** One drag of a marker, or of both ends of the loop. For as long as it lives the host sees one gesture. */
class SampleMarkerDrag
{
public:
    using Markers = std::vector<SampleParameter>;

    /** Positions are shares of the sample's length. */
    SampleMarkerDrag (const SampleLink&, Markers, double grabbedAt);
    ~SampleMarkerDrag();

    /** A marker stops just before its partner, and the loop at the ends of the sample. */
    void moveTo (double place) const;

    bool moves (SampleParameter marker) const { return std::ranges::find (markers, marker) != markers.end(); }

    /** Where the marker is, or the middle of the loop. */
    double getPosition() const { return (get (markers.front()) + get (markers.back())) / 2.0; }

private:
    double get (SampleParameter marker) const { return link.get (marker) / 100.0; }
    void set (SampleParameter marker, double position) const { link.setDuringGesture (marker, (float) (position * 100.0)); }

    const SampleLink& link;
    const Markers markers;
    const double grabOffset, length;

    JUCE_DECLARE_NON_COPYABLE (SampleMarkerDrag)
};

} // namespace halcyne
