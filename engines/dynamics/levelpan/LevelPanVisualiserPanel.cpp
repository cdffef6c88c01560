// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/levelpan/LevelPanVisualiserPanel.h"

#include "engines/dynamics/Inks.h"
#include "engines/dynamics/levelpan/LevelPanTransformer.h"

namespace halcyne
{

// Lets the two parameters steer the paddles of a ball game. The court is worked out afresh from
// the component's size and the parameters, both when the game advances and when it is painted, so
// paddles follow a knob or a resize without any stored state. Only the ball and the hits live on
// between frames, inside the game.
LevelPanVisualiserPanel::LevelPanVisualiserPanel (DesignSystem& themeToUse, const LevelPanTransformer& engineToShow)
    : EngineVisualiser (themeToUse, engineToShow), engine (engineToShow)
{
}

BallGame::Court LevelPanVisualiserPanel::getCourt() const
{
    using Parameter = LevelPanTransformer::Parameter;
    constexpr float margin = 12.0f, width = 8.0f;
    const auto bounds = getLocalBounds().toFloat(), inner = bounds.reduced (margin);
    const float height = bounds.getHeight() / 4.0f;

    const auto paddleAt = [&] (float x, float lift) {
        // A lift of 0 rests on the lower margin and 1 touches the upper one. In a height of 200
        // the paddle is 50 tall, and its top runs from 138 to 12.
        return juce::Rectangle (x, std::lerp (inner.getBottom() - height, inner.getY(), lift), width, height);
    };

    // The pan of -1..1 is mapped to a lift of 0..1, so the centre puts the right paddle halfway
    // up.
    return { bounds,
             { paddleAt (inner.getX(), engine.getParameters().getShare (Parameter::level)),
               paddleAt (inner.getRight() - width, 0.5f + 0.5f * engine.getParameters().getShare (Parameter::pan)) } };
}

bool LevelPanVisualiserPanel::advanceFrame()
{
    if (! getLocalBounds().isEmpty())
        game.advance (getCourt());

    // The ball moves in nearly every frame, so there is no comparison with what was shown.
    return true;
}

void LevelPanVisualiserPanel::paint (juce::Graphics& g)
{
    constexpr int highestScore = 999;
    const auto court = getCourt();
    g.fillAll (juce::Colours::black);
    g.setColour (whiteAt (0.15f));
    g.drawRect (court.bounds);
    g.setColour (whiteAt (0.22f));

    for (int y = 4; y < getHeight(); y += 14)
        g.fillRect (court.bounds.getCentreX() - 0.5f, (float) y, 1.0f, 8.0f);

    const auto scores = court.bounds.reduced (16.0f, 8.0f).withHeight (24.0f);
    g.setColour (primary.withAlpha (0.7f));
    g.setFont (theme.getMediumFont (20.0f));
    drawLabel (g, juce::String (std::min (game.getHits()[0], highestScore)), scores, juce::Justification::centredLeft);
    drawLabel (g, juce::String (std::min (game.getHits()[1], highestScore)), scores, juce::Justification::centredRight);

    g.setColour (juce::Colours::white);
    // Two equal corners make an empty rectangle, which grows into a square of 6 pixels.
    g.fillRect (juce::Rectangle (game.getBall(), game.getBall()).expanded (BallGame::ballRadius));
    g.setColour (secondary);
    g.fillRoundedRectangle (court.paddles[0], 2.0f);
    g.setColour (tertiary);
    g.fillRoundedRectangle (court.paddles[1], 2.0f);
}

} // namespace halcyne
