// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/octave/OctaveFilterTransformer.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

/** The octave filter's bands as bars, as high as they are loud. */
class OctaveFilterVisualiserPanel final : public EngineVisualiser
{
public:
    OctaveFilterVisualiserPanel (DesignSystem&, const OctaveFilterTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override { return shown.update (engine.getWeights()); }
    void paintBar (juce::Graphics&, juce::Rectangle<float> slot, float level) const;

    const OctaveFilterTransformer& engine;
    ShownValues shown;
};

} // namespace halcyne
