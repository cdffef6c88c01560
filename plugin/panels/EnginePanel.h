// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "plugin/panels/TransformerPanel.h"

namespace halcyne
{

/** The usual control panel of an engine: controls on a card with the engine's title and picture.

    A panel makes its controls when it is made and says where they stand in placeControls().
*/
class EnginePanel : public TransformerPanel
{
public:
    /** What an engine has at hand when it makes its panel. */
    struct Context
    {
        DesignSystem& theme;
        juce::AudioProcessorValueTreeState& tree;
        const ParameterBindings& bindings;
        const AudioTransformer& engine;
    };

    void paint (juce::Graphics&) override;
    void resized() final;

protected:
    /** The card's accent is the engine's colour. */
    EnginePanel (const Context&, Card);

    virtual void placeControls() = 0;

    /** Shares a row evenly among its buttons. */
    static void placeRow (const std::vector<juce::TextButton*>&, juce::Rectangle<int> row, int gap = 0);

    DesignSystem& theme;
    PanelControls controls;

private:
    Card card;
};

} // namespace halcyne
