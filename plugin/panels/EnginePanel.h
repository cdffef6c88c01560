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
    void recolourLabels() override;

    /** Where a knob stands in the grid of 80 by 58 pixels; half a column centres a shorter row. */
    static juce::Point<int> cell (double column, int row) noexcept;

protected:
    using Knob = PanelControls::Knob;

    /** In the engine's colours. The card takes the accent too, unless it names one. */
    EnginePanel (const Context&, Card);

    /** In colours of the panel's own. */
    EnginePanel (const Context&, Card, const PanelControls::Colours&);

    virtual void placeControls() = 0;

    /** Fills the grid row by row, from the left of this row on. */
    static void placeKnobs (const std::vector<Knob>&, int numColumns, int firstRow = 0);

    /** Shares a row evenly among its buttons. */
    static void placeRow (const std::vector<juce::TextButton*>&, juce::Rectangle<int> row, int gap = 0);

    DesignSystem& theme;
    PanelControls controls;

private:
    Card card;
};

} // namespace halcyne
