// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/exciter/ExciterCore.h"
#include "plugin/panels/ShownValues.h"
#include "plugin/panels/TransformerVisualiserPanel.h"

namespace halcyne
{

class DesignSystem;

/** A sketch on the exciter's panel of what each section does to the spectrum at the moment, worked out from its filters
    and gains, with meters of the auto gain and the sibilance. */
class ExciterActivity final : public TransformerVisualiserPanel
{
public:
    ExciterActivity (DesignSystem&, const ExciterCore::Display&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    float xOf (float frequency) const noexcept;
    float yOf (float decibels) const noexcept;
    void fillRegion (juce::Graphics&,
                     juce::Range<float> frequencies,
                     juce::Colour,
                     const std::function<float (float frequency)>& decibelsAt) const;
    void paintSections (juce::Graphics&) const;
    void paintBar (juce::Graphics&, const juce::String& name, float y, float origin, float value) const;

    DesignSystem& theme;
    const ExciterCore::Display& display;
    ExciterMeterValues values; // follow the engine's smoothly
    ShownValues shown;
};

} // namespace halcyne
