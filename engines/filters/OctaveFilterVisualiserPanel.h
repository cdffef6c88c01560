// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/OctaveFilterTransformer.h"
#include "plugin/panels/TransformerVisualiserPanel.h"

namespace halcyne
{

/** The octave filter's bands as bars, as high as they are loud. */
class OctaveFilterVisualiserPanel final : public TransformerVisualiserPanel
{
public:
    OctaveFilterVisualiserPanel (DesignSystem&, const OctaveFilterTransformer&);

    void paint (juce::Graphics&) override;

private:
    void paintBar (juce::Graphics&, juce::Rectangle<float> slot, float level) const;

    DesignSystem& theme;
    const OctaveFilterTransformer& engine;
};

} // namespace halcyne
