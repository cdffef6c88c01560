// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/ShownValues.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/AudioTransformer.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

/** The usual live picture of an engine, in the engine's colours.

    It is painted again when one of the engine's parameters has changed; advanceFrame() need only tell of the rest.
*/
class EngineVisualiser : public TransformerVisualiserPanel
{
protected:
    EngineVisualiser (DesignSystem&, const AudioTransformer&);

    DesignSystem& theme;
    const juce::Colour primary, secondary, tertiary;

private:
    bool settingsHaveChanged() final;

    const ParameterSet& engineParameters;
    std::vector<float> shownParameters;
};

} // namespace halcyne
