// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/LevelLamps.h"

#include "theme/HardwareDrawing.h"
#include "theme/IconOrb.h"

namespace halcyne
{

namespace
{
// Draws level bars beside the mixer's faders and overload lamps at the filters, straight onto the
// panel instead of as components of their own. The constructor looks up the controls that serve as
// anchors. With each tick the stored levels follow the incoming values, and the panel is asked to
// repaint just the areas whose look or place has changed; paint then draws from the stored levels.
// Both work out the places afresh from the anchors' bounds and visibility, so a bar or lamp moves
// and disappears with its control.
constexpr float fallPerTick = 0.8f;
constexpr float dark = 0.001f; // also where the meters begin
// Margin around a bar or orb, used alike for repainting and for the clip test in paint, so that
// light beyond the edge is neither left behind nor cut off.
constexpr int glow = 5;

// In silence a level of 1 falls to 0.8, 0.64 and 0.512, and is cut to exactly 0 at the 31st tick.
// Without the cut a lamp would keep changing, and repainting, long after it looked dark. A level
// that isn't finite counts as silence.
float follow (float shown, float level) noexcept
{
    const float next = juce::jmax (shown * fallPerTick, std::isfinite (level) ? level : 0.0f);
    return next < dark ? 0.0f : next;
}
} // namespace

LevelLamps::LevelLamps (const LayoutControls& layout, juce::Component& panelToUse) : panel (panelToUse)
{
    const char* const channels[] { "osc1", "osc2", "osc3", "noise" };

    for (size_t i = 0; i < meters.size(); ++i)
        meters[i].fader = layout.find ("synth_mix_" + juce::String (channels[i]) + "_level");

    for (size_t i = 0; i < lamps.size(); ++i)
        lamps[i] = { layout.find ("synth_f" + juce::String (i + 1) + "_trim"),
                     layout.find ("synth_f" + juce::String (i + 1) + "_resonance") };
}

// Runs straight between the points of the curve, which must stay in ascending order: 0.7 lies half
// way from 0.6 to 0.8 and gives 0.725. What isn't finite gives a dark lamp.
float LevelLamps::getBrightness (float overload) noexcept
{
    // clang-format off
    constexpr std::pair<float, float> curve[] { { 0.2f, 0.0f },  { 0.3f, 0.17f }, { 0.4f, 0.32f }, { 0.5f, 0.46f },
                                                { 0.6f, 0.59f }, { 0.8f, 0.86f }, { 1.0f, 1.0f } };
    // clang-format on

    if (! std::isfinite (overload) || overload <= curve[0].first)
        return 0.0f;

    for (size_t i = 1; i < std::size (curve); ++i)
        if (overload < curve[i].first)
            return juce::jmap (overload, curve[i - 1].first, curve[i].first, curve[i - 1].second, curve[i].second);

    return 1.0f;
}

void LevelLamps::tick (const std::array<float, 4>& channelPeaks, const std::array<float, 2>& filterOverloads)
{
    for (size_t i = 0; i < meters.size(); ++i)
    {
        auto& meter = meters[i];
        const auto bar = findBar (meter);
        // Compares whole pixel rows: in a bar 100 high, positions 0.501 and 0.504 both round to
        // row 50, and nothing is repainted.
        const auto rowOf = [&] (float level) { return juce::roundToInt (getMeterPosition (level) * (float) bar.getHeight()); };
        const float before = std::exchange (meter.level, follow (meter.level, channelPeaks[i]));
        show (meter.area, bar, rowOf (before) != rowOf (meter.level));
    }

    for (size_t i = 0; i < lamps.size(); ++i)
    {
        auto& lamp = lamps[i];
        // The fall applies to the brightness, after the curve, so a fully lit lamp stands at 0.8
        // after one quiet tick.
        const float before = std::exchange (lamp.level, follow (lamp.level, getBrightness (filterOverloads[i])));
        show (lamp.area, findOrb (lamp).getSmallestIntegerContainer(), ! juce::exactlyEqual (before, lamp.level));
    }
}

void LevelLamps::show (juce::Rectangle<int>& shownArea, juce::Rectangle<int> area, bool looksDifferent)
{
    // The union also covers the former area, so a bar or lamp that has moved or been hidden is
    // wiped from its old place.
    const auto before = std::exchange (shownArea, area);

    if (const auto both = before.getUnion (area); ! both.isEmpty() && (looksDifferent || before != area))
        panel.repaint (both.expanded (glow));
}

juce::Rectangle<int> LevelLamps::findBar (const Meter& meter) const
{
    if (meter.fader == nullptr || ! meter.fader->isVisible())
        return {};

    const int trackRight = meter.fader->getRight() - synthPanel::getFaderMargin (synthPanel::Scale (panel));
    return meter.fader->getBounds().reduced (0, 10).withX (trackRight + 5).withWidth (6);
}

/** Above TRIM, half way to the captions of the row over it. */
juce::Rectangle<float> LevelLamps::findOrb (const Lamp& lamp) const
{
    if (lamp.trim == nullptr || lamp.resonance == nullptr || ! lamp.trim->isVisible())
        return {};

    const float scale = synthPanel::Scale (panel).y;
    // At full scale the orb is 9 across. At a scale of 0.4 it would be 3.6, and is kept at 4.
    const float diameter = juce::jlimit (4.0f, 9.0f, 9.0f * scale);
    const float captionBottom = (float) lamp.resonance->getBottom() + 1.0f + 14.0f * scale;
    const auto trim = lamp.trim->getBounds().toFloat();
    return juce::Rectangle (diameter, diameter).withCentre ({ trim.getCentreX(), (trim.getY() + captionBottom) / 2.0f + 2.0f * scale });
}

void LevelLamps::paint (juce::Graphics& g) const
{
    const auto isToBePainted = [&] (juce::Rectangle<int> area) {
        return ! area.isEmpty() && g.clipRegionIntersects (area.expanded (glow));
    };

    for (const auto& meter : meters)
        if (const auto bar = findBar (meter); isToBePainted (bar))
            drawLevelMeter (g, bar.toFloat(), meter.level, false, false);

    for (const auto& lamp : lamps)
        if (const auto orb = findOrb (lamp); isToBePainted (orb.toNearestInt()))
            drawIconOrb (g, orb.getCentreX(), orb.getCentreY(), orb.getWidth(), lamp.level, juce::Colour (0xffff3b30));
}

} // namespace halcyne
