// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/ziduraze/ZidurazeStatus.h"

#include "theme/synth/SynthStyle.h"
#include "ui/synth/ziduraze/Murmuration.h"
#include "ui/synth/ziduraze/StarStyle.h"

#include <juce_audio_basics/juce_audio_basics.h>

#include <span>

namespace halcyne
{

using namespace starStyle;
using sequencerStyle::drawCaption;

namespace
{
// Draws the status panel: title, wheel, phrase cells, meters, keyboard, route keys and similarity
// bars. placeIn computes the layout in the page's coordinates, advance stores the snapshot once
// per frame and decides whether to repaint, and paint draws from what they stored. placeIn has to
// run before painting, as the areas come from it. Parts that would not fit are left out, each by
// its own test. The panel takes no clicks, so the page handles those on the route keys.
constexpr float margin = 12.0f, smallCorner = 2.0f, gap = 3.0f;

float widthOf (const juce::String& text, float size) { return juce::GlyphArrangement::getStringWidth (makeTrackedFont (size), text); }

juce::Colour colourOfKey (int note, bool isBlack, const StarSnap& snap)
{
    // One bit per note in two words of 64: note 60 is bit 60 of the first, and note 64 is bit 0 of
    // the second.
    const bool isHeld = (snap.heldKeys[(size_t) note / 64] >> note % 64 & 1) != 0;

    // Sounding ranks above held: a note that is both is gold, one that only sounds is orange, and
    // one that is only held is nearly white.
    if (std::ranges::count (std::span (snap.soundingNotes).first (snap.soundingCount), note) > 0)
        return isHeld ? gold : orange;

    if (isHeld)
        return whiteAt (0.92f);

    return isBlack ? sequencerStyle::box : juce::Colour (0xff2a3140);
}

void drawZidurazeKeyboard (juce::Graphics& g, Area area, const StarSnap& snap)
{
    // Notes 36 to 96 are five octaves and one more C, so 5 * 7 + 1 = 36 white keys. These
    // constants must change together. Notes outside the range are not shown.
    constexpr int lowestNote = 36, highestNote = 96, numWhiteKeys = 36;
    const float width = area.getWidth() / numWhiteKeys;

    // The white keys go first, because the black ones overlap them.
    for (const bool drawsBlack : { false, true })
    {
        for (int note = lowestNote, whiteKeysBelow = 0; note <= highestNote; ++note)
        {
            const bool isBlack = juce::MidiMessage::isMidiNoteBlack (note);
            const float x = area.getX() + width * (float) whiteKeysBelow;
            // Counted before the skip below, since both passes need the position. For a white key
            // x is its left edge; for a black one it is the border between its neighbours, so note
            // 37 is centred near one key width.
            whiteKeysBelow += isBlack ? 0 : 1;

            if (isBlack != drawsBlack)
                continue;

            g.setColour (colourOfKey (note, isBlack, snap));
            g.fillRect (isBlack ? Area (x - 0.33f * width, area.getY(), 0.66f * width - 1.0f, 0.62f * area.getHeight())
                                : area.withX (x).withWidth (width - 1.0f));
        }
    }

    sequencerStyle::drawOutline (g, area, brown.withAlpha (0.5f));
}

void drawScaleSimilarityBars (juce::Graphics& g, Area area, const StarSnap& snap)
{
    const float step = area.getWidth() / (float) snap.scaleSimilarity.size();

    for (size_t i = 0; i < snap.scaleSimilarity.size(); ++i)
    {
        const float similarity = snap.scaleSimilarity[i];
        const Area box (area.getX() + step * (float) i, area.getY(), step - gap, area.getHeight() - 11.0f);
        g.setColour (sequencerStyle::box);
        g.fillRoundedRectangle (box, smallCorner);

        // A similarity of 0 or less leaves the box empty. Below 0 the caption is dimmed too, which
        // sets such a value apart from a plain 0.
        if (auto inside = box.reduced (1.0f); similarity > 0.0f)
        {
            g.setColour (starRampColour (0.85f * similarity + 0.15f).withAlpha (0.9f));
            g.fillRoundedRectangle (inside.removeFromBottom (similarity * inside.getHeight()), smallCorner);
        }

        drawCaption (g,
                     juce::String (1 << i),
                     box.withY (box.getBottom() + 1.0f).withHeight (10.0f),
                     whiteAt (similarity < 0.0f ? 0.22f : 0.55f),
                     9.0f);
    }
}

// Counted from 0. The highlighted cell and the number in the status line both come from here, so
// they agree.
int phraseInMovement (const StarSnap& snap) noexcept { return ziduraze::wrap (snap.phraseIndex, snap.phrasesPerMovement); }
} // namespace

ZidurazeStatus::ZidurazeStatus()
{
    // Being opaque obliges paint to cover the whole bounds, which its fillAll does, including the
    // corners outside the rounded panel.
    setOpaque (true);
    setInterceptsMouseClicks (false, false);
}

void ZidurazeStatus::placeIn (juce::Rectangle<int> pageBounds)
{
    page = pageBounds;
    area = SequencerLayout (page).content();

    // The title needs a width of 150, so a content area about 577 wide, and a page 180 high.
    // Otherwise its area stays empty and the stage takes the full width.
    const float titleWidth = 0.26f * area.getWidth();
    const bool hasTitle = titleWidth >= 150.0f && page.getHeight() >= 180;
    title = hasTitle ? Area (area.getX() + 6.0f, area.getY() + 6.0f, std::min (titleWidth, 340.0f), area.getHeight() - 34.0f) : Area();
    stage = hasTitle ? area.withLeft (title.getRight()) : area;

    // Half the height left for the wheel. With 6 above it, its space ends 83 from the bottom, just
    // over the meters at 81.
    const float room = 0.5f * (area.getHeight() - 89.0f); // above the meters
    wheel.setCircle ({ stage.getCentreX(), area.getY() + 6.0f + room },
                     std::max (std::min (room - 22.0f, 0.5f * stage.getWidth() - 31.0f), 24.0f));
    // Fails when the minimum radius was too large for the room: 24 reaches 43, so a content area
    // less than 175 high goes without the wheel.
    hasRoomForWheel = wheel.getReach() <= room;
    setBounds (area.getSmallestIntegerContainer());
}

void ZidurazeStatus::advance (const StarSnap& newSnap, bool isNowOn, std::array<bool, 3> newRoutes)
{
    constexpr float framesPerCycle = 600.0f;

    // Compared before the members are overwritten. While on, every frame repaints for the
    // animation. The old isOn gives one more repaint after switching off, which dims the title.
    if (isNowOn || isOn || newSnap != snap || newRoutes != routes)
        repaint();

    snap = newSnap;
    isOn = isNowOn;
    routes = newRoutes;
    // One cycle takes 600 frames. The phase is kept while off, although paint shows the birds at 0
    // then.
    titlePhase = isOn ? std::fmod (titlePhase + 1.0f / framesPerCycle, 1.0f) : titlePhase;
    wheel.advance (snap);
}

juce::String ZidurazeStatus::makeStatusLine (const StarSnap& snap)
{
    // Indexed by the chord's quality, so the order must match that type. Root 9 with quality 1
    // reads "Am".
    static constexpr const char* qualities[] { "", "m", "dim" };
    const float distance = snap.plannedDistance[0];
    juce::String line;
    line << "MVT " << snap.movement + 1 << "  |  PHRASE " << phraseInMovement (snap) + 1 << " / " << snap.phrasesPerMovement;

    if (snap.chord.has_value())
        line << "  |  " << keyName (snap.chord->root) << qualities[(size_t) snap.chord->quality];

    if (snap.accompaniment > 0.5f)
        return line + "  -  ACCOMPANYING YOU";

    // Distance 0 of the plan is the current phrase. Below 0.01 it counts as the theme; 0.25 reads
    // "WANDERING 25%".
    return line
           + (distance < 0.01f ? "  -  THE THEME, STATED"
                               : "  -  WANDERING " + juce::String ((int) std::lround (100.0f * distance)) + "%");
}

void ZidurazeStatus::paint (juce::Graphics& g)
{
    constexpr float corner = 4.0f;
    const SequencerLayout layout (page);

    g.fillAll (sequencerStyle::background);
    // The areas and the layout are in the page's coordinates, so the origin is moved back by this
    // component's position.
    g.setOrigin (-getPosition());
    g.setColour (night);
    g.fillRoundedRectangle (area, corner);
    g.setColour (sequencerStyle::outline);
    g.drawRoundedRectangle (area.reduced (0.5f), corner, 1.0f);

    if (! title.isEmpty())
        drawZidurazeTitle (g, title, isOn ? 1.0f : 0.62f, isOn ? titlePhase : 0.0f);

    if (hasRoomForWheel)
        wheel.draw (g, snap);

    drawPhrases (g);
    const float top = layout.routeKey (0).getBottom() + gap;

    // From the bottom up, the cells take 18 to 8, the keyboard 56 to 22, and the meters with their
    // captions 81 to 60. In a low panel the meters and the keyboard drop out before they would
    // meet the first route key.
    if (const float y = area.getBottom() - 81.0f; y > top)
        drawMeters (g, y);

    if (const auto keyboard = stage.reduced (10.0f, 0.0f).withY (area.getBottom() - 56.0f).withHeight (34.0f);
        keyboard.getWidth() > 180.0f && keyboard.getY() > top)
        drawZidurazeKeyboard (g, keyboard, snap);

    sequencerStyle::drawRouteKeys (g, layout, [this] (int oscillator) { return routes[(size_t) oscillator]; });

    // The bars go under the last route key, and only if they stay clear of the wheel and of the
    // rows at the bottom.
    if (const Area bars (area.getRight() - 130.0f, layout.routeKey (2).getBottom() + 8.0f, 120.0f, 34.0f);
        bars.getX() > wheel.getRight() + 20.0f && bars.getBottom() < area.getBottom() - 40.0f)
        drawScaleSimilarityBars (g, bars, snap);
}

/** The cells of the movement, the status line, and before there is a theme a hint, to which the line gives way. */
void ZidurazeStatus::drawPhrases (juce::Graphics& g) const
{
    const int count = snap.phrasesPerMovement;
    Area cell (area.getX() + margin,
               area.getBottom() - 18.0f,
               std::clamp ((area.getWidth() - 2.0f * margin) / (float) count, 0.0f, 26.0f),
               10.0f);

    // After the loop the cell stands one step past the last, and the status line starts from
    // there.
    for (int i = 0; i < count; ++i, cell.translate (cell.getWidth() + gap, 0.0f))
    {
        const bool isCurrent = i == phraseInMovement (snap), isTheme = i == 0 || i == count - 1;
        g.setColour (isCurrent ? orange : whiteAt (isTheme ? 0.3f : 0.12f));

        if (isCurrent)
            g.fillRoundedRectangle (cell, smallCorner);
        else
            g.drawRoundedRectangle (cell, smallCorner, 1.0f);
    }

    const auto line = makeStatusLine (snap);
    const Area lineArea (cell.getX() + 8.0f, area.getBottom() - 21.0f, 360.0f, 16.0f);

    if (! snap.hasTheme())
    {
        const auto* hint = isOn ? "LISTENING - PLAY, AND ZIDURAZE WILL JOIN YOU AT YOUR FIRST PAUSE" : "SWITCH ZIDURAZE ON, THEN JUST PLAY";
        const auto hintArea = stage.reduced (8.0f, 0.0f).withY (area.getBottom() - 20.0f).withHeight (18.0f);
        drawCaption (g, hint, hintArea, lightOrange.withAlpha (isOn ? 0.95f : 0.75f), 13.0f);

        // The hint is centred in the stage, so its left edge is half its width from the centre. If
        // the line with a margin would pass that edge, the hint stays alone.
        if (lineArea.getX() + widthOf (line, 11.0f) + margin > hintArea.getCentreX() - 0.5f * widthOf (hint, 13.0f))
            return;
    }

    drawCaption (g, line, lineArea.getIntersection (area.reduced (margin, 0.0f)), whiteAt (0.6f), 11.0f, juce::Justification::centredLeft);
}

void ZidurazeStatus::drawMeters (juce::Graphics& g, float y) const
{
    static constexpr std::array labels { "S1 NOTE", "S2 VEL", "S3 SHAPE", "S4 GATE" };
    // Four meters and three gaps are set against the right margin, so the 0.25 here and the
    // factors below depend on there being four labels.
    const float width = std::clamp (0.25f * (area.getWidth() - 2.0f * margin), 0.0f, 96.0f);
    Area meter (area.getRight() - margin - 4.0f * width - 3.0f * gap, y, width, 9.0f);

    for (size_t i = 0; i < labels.size(); ++i, meter.translate (width + gap, 0.0f))
    {
        const float level = snap.sourceMeters[i];
        drawLevel (g, meter, level, smallCorner);
        drawCaption (g,
                     labels[i],
                     meter.translated (0.0f, 10.0f).withHeight (11.0f),
                     level > 0.66f ? gold.withAlpha (0.8f) : whiteAt (0.45f),
                     9.5f);
    }
}

} // namespace halcyne
