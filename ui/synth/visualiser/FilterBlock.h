// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/filters/SynthFilterCoefficients.h"
#include "ui/synth/visualiser/TiltedSpectrum.h"
#include "ui/synth/visualiser/VisualiserBlock.h"

namespace halcyne
{

/** The curves of both filters, as they are set and as the newest voice has moved them, and of the two together, over the
    spectrum of the sound. */
class FilterBlock final : public VisualiserBlock
{
public:
    explicit FilterBlock (const SynthSource& source) : VisualiserBlock (source) {}

    void update (float elapsedSeconds);

    /** The switch that chooses the spectrum's signal, in the parent's coordinates; empty where there is no room for it. */
    juce::Rectangle<int> getSwitchBounds() const;
    void flipSwitch();
    bool showsPost() const noexcept { return showPost; }

    void paint (juce::Graphics&) override;
    void resized() override { makeCurves(); }

private:
    enum class Routing
    {
        series,
        stereo,
        parallel
    };

    struct FilterDisplaySettings
    {
        Routing routing {};
        std::array<SynthFilterSettings, numSynthFilters> set {}, live {};

        bool operator== (const FilterDisplaySettings&) const = default;
    };

    FilterDisplaySettings readSettings() const;
    void makeCurves();

    void paintGrid (juce::Graphics&) const;
    void paintCurves (juce::Graphics&) const;
    void paintSwitch (juce::Graphics&) const;

    FilterDisplaySettings settings;
    std::array<juce::Path, numSynthFilters> setCurves, liveCurves;
    juce::Path routedCurve;
    TiltedSpectrum spectrum;
    bool showPost = true;
};

} // namespace halcyne
