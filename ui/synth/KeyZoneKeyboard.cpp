// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/KeyZoneKeyboard.h"

#include "synth/sources/sampler/SampleNames.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Paints a piano keyboard in layers: frame, white keys, zone, black keys, root mark. The order
// matters, as the zone tints the white keys but has to stay under the black ones. Keys, zone ends
// and mark take their horizontal places from the same key geometry, so they line up at any width.
// Nothing is kept between calls.
constexpr int firstNote = 21, lastNote = 108, numWhiteKeys = 52;
constexpr float blackWidthShare = 0.62f, blackHeightShare = 0.64f, keyGap = 0.6f;

const juce::Colour frameFill { 0x80f5f8fa }, blackKey { 0xff222226 }, loud { 0xa6e85050 }, quiet { 0x8c5080e8 };

bool isBlack (int note)
{
    return juce::MidiMessage::isMidiNoteBlack (note);
}

// Walks up from the first note and moves right by one white key for each white note below. For
// note 60 that is 23 white keys, so its left edge is at 23 white widths.
juce::Rectangle<float> keyBounds (juce::Rectangle<float> keys, int note)
{
    // Notes beyond the keyboard land on its end keys, so a zone from 0 to 127 covers the full
    // width.
    note = std::clamp (note, firstNote, lastNote);
    const float whiteWidth = keys.getWidth() / numWhiteKeys, blackWidth = whiteWidth * blackWidthShare;
    float x = keys.getX();

    for (int below = firstNote; below < note; ++below)
        x += isBlack (below) ? 0.0f : whiteWidth;

    // A black key is centred on the border between its white neighbours: note 61 has 24 white keys
    // below it and straddles the line at 24 widths.
    return isBlack (note) ? keys.withX (x - blackWidth / 2.0f).withSize (blackWidth, keys.getHeight() * blackHeightShare)
                          : keys.withX (x).withWidth (whiteWidth - keyGap);
}

void fillKeys (juce::Graphics& g, juce::Rectangle<float> keys, bool black, juce::Colour colour)
{
    g.setColour (colour);

    for (int note = firstNote; note <= lastNote; ++note)
        if (isBlack (note) == black)
            g.fillRect (keyBounds (keys, note));
}

void drawZone (juce::Graphics& g, const DesignSystem& theme, juce::Rectangle<float> keys, const KeyZone& zone)
{
    const float left = keyBounds (keys, zone.low).getX(), right = keyBounds (keys, zone.high).getRight();
    const bool isLoudLow = zone.mode == KeyZone::Mode::loudLow;

    if (zone.mode == KeyZone::Mode::flat)
        g.setColour (theme.getPaletteColour (DesignSystem::themeAccent).withAlpha (0.4f));
    else
        g.setGradientFill (juce::ColourGradient::horizontal (isLoudLow ? loud : quiet, left, isLoudLow ? quiet : loud, right));

    g.fillRect (keys.withLeft (left).withRight (right));
    g.setColour (theme.getPaletteColour (DesignSystem::offText));
    g.setFont (theme.getRegularFont12());

    // The names come from the notes themselves, not the clamped ones, so an end beyond the
    // keyboard still shows its true name. They lie above the area, where the caller has to leave
    // room.
    for (const auto& [note, x] : { std::pair { zone.low, left }, { zone.high, right } })
        g.drawText (getMidiNoteName (note), juce::Rectangle (x - 18.0f, keys.getY() - 15.0f, 36.0f, 12.0f), juce::Justification::centred);
}
} // namespace

void drawKeyZoneKeyboard (juce::Graphics& g, const DesignSystem& theme, juce::Rectangle<float> area, const KeyZone& zone, int rootNote)
{
    const auto keys = area.reduced (0.0f, 1.0f);

    g.setColour (frameFill);
    g.fillRoundedRectangle (area, 4.0f);
    g.setColour (theme.getPaletteColour (DesignSystem::outline).withAlpha (0.4f));
    g.drawRoundedRectangle (area.reduced (0.5f), 4.0f, 1.0f);
    fillKeys (g, keys, false, theme.getPaletteColour (DesignSystem::titleText).withAlpha (0.85f));

    // A zone whose ends are the wrong way round is not drawn; one with equal ends covers a single
    // key.
    if (zone.low <= zone.high)
        drawZone (g, theme, keys, zone);

    fillKeys (g, keys, true, blackKey);

    // The range is checked here because the key geometry would clamp: a root of -1 would otherwise
    // be marked on the lowest key.
    if (rootNote >= firstNote && rootNote <= lastNote)
    {
        const float x = keyBounds (keys, rootNote).getCentreX(), base = area.getBottom() - 4.0f;
        juce::Path mark;
        mark.addTriangle (x, base - 6.0f, x - 4.5f, base, x + 4.5f, base);
        g.setColour (theme.getPaletteColour (DesignSystem::themeAccent));
        g.fillPath (mark);
    }
}

} // namespace halcyne
