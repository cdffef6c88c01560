// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/noise/NoiseSource.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

/** The trace of a noise layer, in its colour and with that colour's name. */
class NoiseVisualiser final : public TransformerVisualiserPanel
{
public:
    explicit NoiseVisualiser (const SourceViewContext& context) : source (dynamic_cast<const NoiseSource&> (context.source)) {}

    void paint (juce::Graphics&) override;

private:
    void drawTrace (juce::Graphics&, juce::Rectangle<float> area, juce::Colour) const;

    const NoiseSource& source;
};

} // namespace halcyne
