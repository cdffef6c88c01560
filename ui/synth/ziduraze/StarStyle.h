// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/DrawingBasics.h"
#include "ui/synth/sequencer/SequencerStyle.h"

/** The colours of Ziduraze's page: embers, from dark red to gold. */
namespace halcyne::starStyle
{

using sequencerStyle::Area;

inline const juce::Colour night { 0xff0a0c10 }, brown { 0xff650f01 }, ember { 0xff9a3403 }, rust { 0xffb43e02 };
inline const juce::Colour orange { 0xffe26902 }, lightOrange { 0xfffca506 }, gold { 0xfffde08a };

inline juce::Colour starRampColour (float share)
{
    if (share < 0.34f)
        return ember.interpolatedWith (rust, share / 0.34f);

    return share < 0.67f ? rust.interpolatedWith (orange, (share - 0.34f) / 0.33f)
                         : orange.interpolatedWith (lightOrange, (share - 0.67f) / 0.33f);
}

inline juce::ColourGradient makeStarFillGradient (Area area, float share)
{
    constexpr float alpha = 0.95f;
    auto gradient = juce::ColourGradient::horizontal (ember.withAlpha (alpha), starRampColour (share), area);
    gradient.addColour (0.5, rust.withAlpha (alpha));
    gradient.addColour (0.8, orange.withAlpha (alpha));
    return gradient;
}

/** A box that is filled from the left to a share of 0..1. Returns the fill, which is empty where it would not show. */
inline Area drawLevel (juce::Graphics& g, Area area, float share, float corner)
{
    const auto inside = area.reduced (1.0f), fill = inside.withWidth (inside.getWidth() * std::clamp (share, 0.0f, 1.0f));
    g.setColour (sequencerStyle::box);
    g.fillRoundedRectangle (area, corner);

    if (fill.getWidth() <= 0.5f)
        return {};

    g.setGradientFill (makeStarFillGradient (fill, share));
    g.fillRoundedRectangle (fill, corner);
    return fill;
}

inline juce::String keyName (int pitchClass)
{
    static constexpr const char* names[] { "C", "Db", "D", "Eb", "E", "F", "Gb", "G", "Ab", "A", "Bb", "B" };
    return names[std::clamp (pitchClass, 0, 11)];
}

} // namespace halcyne::starStyle
