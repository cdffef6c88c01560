// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/resonance/HarmonicSeries.h"
#include "engines/spectral/resonance/MidiVoices.h"
#include "engines/spectral/resonance/ResonanceGrid.h"
#include "engines/spectral/resonance/ShapeTable.h"
#include "engines/spectral/shared/BinValues.h"

#include <juce_core/juce_core.h>

namespace halcyne
{

/** Which bins the input may excite: those near a partial of one of the voices. */
class HarmonicMask
{
public:
    struct Bins
    {
        BinValues weights {};
        BinValues partials {}; // where the one lies that let the bin in last, counted in bins
    };

    struct Settings
    {
        VoiceFrequencies voices;
        HarmonicSeries series;
        float fine = 0.0f;   // cents
        int unison = 1;      // sub-voices of each voice
        float detune = 0.0f; // 1 spreads them over a semitone
        int width = 4;       // bins
        float shape = 1.0f;
        float density = 1.0f; // the chance that a partial is there in a frame

        bool operator== (const Settings&) const = default;
    };

    void reset() noexcept;

    /** Once in each hop. */
    void update (const Settings&, const ResonanceGrid&, juce::Random&) noexcept;

    const Bins& getBins() const noexcept { return bins; }

private:
    void buildHarmonicMask (juce::Random&) noexcept;
    void addSeries (float fundamental, juce::Random&) noexcept;
    void findBins() noexcept;

    Settings settings;
    ResonanceGrid grid;
    ShapeTable shape;
    Bins bins;
    BinValues lowestIn {}, highestIn {}; // of the partials between a bin and the next
    int partialsToPayFor = 0;
};

} // namespace halcyne
