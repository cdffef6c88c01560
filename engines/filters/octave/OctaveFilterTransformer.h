// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/OctaveFilterBank.h"
#include "dsp/SaturationStage.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The octave filter: one band that moves, or all ten at levels of their own, between two saturators. */
class OctaveFilterTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "octave_filter";
    static constexpr int numBands = OctaveFilterBank::numBands;

    /** In the order of the descriptors; the levels of the other bands follow. */
    enum class Parameter
    {
        frequency,
        resonance,
        drive,
        clip,
        mode,
        firstBandLevel
    };

    struct BandName
    {
        const char* parameterId;
        const char* name;
    };

    static const std::array<BandName, numBands> bandNames;

    OctaveFilterTransformer();

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;
    double getTailLengthSeconds() const override { return 0.3; }

    /** How loud each band is, as the parameters ask for it. */
    OctaveFilterBank::Weights getWeights() const noexcept;

private:
    OctaveFilterBank bank;
    SaturationStage drive, clip;
};

} // namespace halcyne
