// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/OscillatorBadges.h"

#include "ui/synth/panel/sections/SoloMutePair.h"
#include "ui/synth/panel/SynthPanelStyle.h"

namespace halcyne
{

namespace
{
using Area = juce::Rectangle<float>;

// Takes only the left edge and the width from the area. The row is 16 pixels high from the given
// top, so a caller can put it anywhere, and the text isn't shortened with an ellipsis.
void drawCaption (juce::Graphics& g, Area area, float top, juce::Colour colour, const juce::String& text)
{
    g.setColour (colour);
    g.setFont (makeTrackedFont (11.0f));
    g.drawText (text, area.withY (top).withHeight (16.0f), juce::Justification::centred, false);
}

void drawMuted (juce::Graphics& g, Area area, const juce::String& caption)
{
    const juce::Colour red (0xffe0503a);
    // Follows the height within limits: a height of 150 gives 21, one of 80 would give 11.2 and is
    // raised to 14, and one of 300 would give 42 and is held at 34.
    const float radius = juce::jlimit (14.0f, 34.0f, 0.14f * area.getHeight());
    const auto disc = area.withSizeKeepingCentre (2.0f * radius, 2.0f * radius);

    g.setColour (red.withAlpha (0.85f));
    g.fillEllipse (disc);
    g.setColour (juce::Colours::black.withAlpha (0.8f));
    g.setFont (synthPanel::makeBoldFont (1.1f * radius));
    g.drawText ("M", disc, juce::Justification::centred, false);
    drawCaption (g, area, disc.getBottom() + 4.0f, red.withAlpha (0.55f), caption);
}

void drawAsleep (juce::Graphics& g, Area area, const juce::String& caption)
{
    const float size = juce::jlimit (16.0f, 40.0f, 0.16f * area.getHeight());
    // Each entry is the shift to the right, the shift down and the letter's height, counted from
    // the area's centre. For a size of 32 the second Z sits 17.6 to the right and 11.2 up, and is
    // about 23 high, so the letters climb and shrink.
    const std::tuple<float, float, float> letters[] { { -6.0f, 8.0f, size },
                                                      { 0.55f * size, -0.35f * size, 0.72f * size },
                                                      { 1.05f * size, -0.85f * size, 0.5f * size } };

    g.setColour (synthColours::caption.withAlpha (0.55f));

    for (const auto& [right, down, height] : letters)
    {
        g.setFont (synthPanel::makeBoldFont (height));
        g.drawText ("Z", area.withSizeKeepingCentre (height, height).translated (right, down), juce::Justification::centred, false);
    }

    drawCaption (g, area, area.getCentreY() + 0.9f * size, synthColours::caption.withAlpha (0.4f), caption);
}
} // namespace

// The order of the tests decides which badge wins when several apply: the oscillator's own solo
// hides its mute, its own mute comes before another's solo, and the level counts only when none of
// these holds.
OscillatorBadge findOscillatorBadge (const SynthPanelParameters& parameters, int oscillator)
{
    constexpr float inaudible = 0.05f; // percent
    const auto channelOf = [&] (int index) { return SoloMute (parameters, parameters.ofChannel (index, "_solo").getDescriptor().id); };
    const auto channel = channelOf (oscillator);

    if (channel.isSoloed())
        return OscillatorBadge::soloed;

    if (channel.isMuted())
        return OscillatorBadge::muted;

    // The loop also meets the oscillator itself, which does no harm: had it been soloed, the first
    // test would have returned already.
    for (int other = 0; other < numSynthOscillators; ++other)
        if (channelOf (other).isSoloed())
            return OscillatorBadge::silencedBySolo;

    // Compares with a small threshold instead of zero, so a level of 0.05 percent still counts as
    // asleep and 0.06 doesn't.
    return parameters.ofChannel (oscillator, "_level").get() <= inaudible ? OscillatorBadge::asleep : OscillatorBadge::none;
}

void paintOscillatorBadge (juce::Graphics& g, Area area, OscillatorBadge badge, int oscillator)
{
    // Oscillators are counted from 0 in the code and from 1 on the screen.
    const auto name = "OSC " + juce::String (oscillator + 1);

    switch (badge)
    {
        case OscillatorBadge::soloed:
            return drawCaption (g, area, area.getY() + 4.0f, juce::Colour (0xb3e8c020), name + " SOLO");
        case OscillatorBadge::muted:
            return drawMuted (g, area, name + " MUTED");
        case OscillatorBadge::silencedBySolo:
            return drawMuted (g, area, name + " SILENCED BY SOLO");
        case OscillatorBadge::asleep:
            return drawAsleep (g, area, name + " ASLEEP  -  MIXER LEVEL 0");
        case OscillatorBadge::none:
            break;
    }
}

} // namespace halcyne
