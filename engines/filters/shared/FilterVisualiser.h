// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/shared/FilterScope.h"
#include "engines/shared/LiveSpectrum.h"
#include "plugin/panels/EngineVisualiser.h"
#include "theme/Curves.h"

namespace halcyne
{

/** The picture of a filter: its response over the spectrum of its input or output.

    A switch in the corner chooses between the two. Each filter draws what lies behind the spectrum and what lies over
    it, mostly with the pieces offered here.
*/
class FilterVisualiser : public EngineVisualiser
{
public:
    ~FilterVisualiser() override;

    void paint (juce::Graphics&) final;
    void resized() override;

protected:
    FilterVisualiser (DesignSystem&, const AudioTransformer&, FilterScope&, DecibelAxis);

    virtual void paintBehindSpectrum (juce::Graphics&) = 0;
    virtual void paintResponse (juce::Graphics&) = 0;

    /** Lines and labels at round frequencies, and a line at 0 dB. */
    void paintFrequencyGrid (juce::Graphics&) const;

    /** A line at the frequency that the filter works at. */
    void paintMarker (juce::Graphics&, float frequency) const;

    /** The curve of a function from frequency to gain, and the area below it. */
    void paintCurve (juce::Graphics&, const std::function<float (float frequency)>& gain) const;

    juce::Rectangle<float> getPlotArea() const { return getLocalBounds().toFloat().reduced (4.0f); }
    FrequencyAxis getAxis() const { return { getPlotArea().getX(), getPlotArea().getWidth() }; }

    /** A place for a short text below this point of the axis, within the picture. */
    juce::Rectangle<float> labelAt (float x, float width = 32.0f) const;

    float yOfGain (float) const;

    const DecibelAxis gains;
    FilterScope& scope;

private:
    class ScopeSwitch;

    bool advanceFrame() override;

    LiveSpectrum spectrum;
    const std::unique_ptr<ScopeSwitch> scopeSwitch;
};

} // namespace halcyne
