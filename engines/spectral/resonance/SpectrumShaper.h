// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/resonance/ResonanceGrid.h"
#include "engines/spectral/resonance/ShapeTable.h"
#include "engines/spectral/shared/BinValues.h"

namespace halcyne
{

/** The resonance field's filter on the bins. */
struct SpectralFilter
{
    enum class Type
    {
        lowPass,
        highPass,
        bandPass,
        off
    };

    static constexpr float widestBand = 120.0f;

    Type type = Type::off;
    float frequency = 1000.0f;
    float width = widestBand; // semitones
    float shape = 1.0f;

    bool operator== (const SpectralFilter&) const = default;

    bool isActive() const noexcept { return type != Type::off && ! (type == Type::bandPass && width >= widestBand - 0.001f); }

    /** How far down the slope a frequency lies that is so many semitones above the filter's: 0 on top, 1 at the foot. */
    float depthAt (float semitones) const noexcept
    {
        const float outside = type == Type::bandPass  ? 2.0f * std::abs (semitones)
                              : type == Type::lowPass ? semitones
                                                      : -semitones;
        return std::clamp (outside / std::max (width, 0.0001f), 0.0f, 1.0f);
    }
};

/** One channel of a frame on its way to the resonators. */
struct PolarSpectrum
{
    BinValues magnitudes, phases;
    BinValues heard; // the magnitudes of the input that the phases belong to
};

/** What the resonance field does to its input before the mask: filter, gate, shift and blur, in this order. */
class SpectrumShaper
{
public:
    static constexpr int widestBlur = 64;
    static constexpr float gateOff = -90.0f;

    struct Blur
    {
        int reach = 0; // bins on either side
        float shape = 1.0f;

        bool operator== (const Blur&) const = default;
    };

    struct Settings
    {
        SpectralFilter filter;
        float gate = gateOff; // dB
        float shift = 0.0f;   // semitones at 1 kHz; all bins move by as many Hz
        Blur blur;
    };

    void update (const Settings&, const ResonanceGrid&) noexcept;
    void process (PolarSpectrum&) const noexcept;

private:
    void findFilterGains() noexcept;
    void findGateThresholds() noexcept;
    void findBlurWeights() noexcept;
    void findOctavesAbove (float frequency, BinValues&) const noexcept;

    void shift (BinValues&, int numBins) const noexcept;
    void sumNeighbours (const BinValues&, BinValues& sums) const noexcept;

    Settings settings;
    ResonanceGrid grid;
    ShapeTable filterShape, blurShape;
    BinValues filterGains {}, gateThresholds {}, blurTotals {};
};

} // namespace halcyne
