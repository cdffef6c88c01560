// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/modulators/TransportLine.h"

#include "processor/TransformerProcessor.h"
#include "theme/DesignSystem.h"
#include "ui/editor/EditionTitle.h"

namespace halcyne
{

namespace
{
// Draws one line of text and a lamp, and keeps the drawing cheap by repainting only what has
// changed. Each tick compares the processor's event counters and transport with the values seen
// last, stores the new state, and invalidates the area that shows it. Painting then works from the
// stored tempo text and lamp light, so the picture is only as fresh as the last tick that found a
// difference.
constexpr int margin = 8;
constexpr int textWidth = 220;
constexpr float lampSize = 6.8f;
constexpr float haloSize = 2.4f; // around the lamp

const juce::Colour quietText { 0x80ffffff };
const juce::Colour lampColour { 0xffffa040 };
} // namespace

TransportLine::TransportLine (DesignSystem& themeToUse, TransformerProcessor& processorToShow)
    : theme (themeToUse), processor (processorToShow), font (theme.getMediumFont (10.4f)), shownTempo (readTempo()),
      tempoText (makeTempoText())
{
    setInterceptsMouseClicks (false, false);
    // Takes over the counts so far, so that events from before this line existed don't flash the
    // lamp on the first tick.
    midiEvents.count = processor.getMeters().midiEvents.load();
    noteOns.count = processor.getMeters().noteOns.load();
}

void TransportLine::setTitleMargin (int newMargin)
{
    if (std::exchange (titleMargin, newMargin) != newMargin)
        repaint();
}

void TransportLine::Activity::update (int newCount, juce::uint32 now) noexcept
{
    // Any difference counts as movement, so a counter that starts again or wraps round still
    // registers. Several events between two ticks make one flash.
    if (std::exchange (count, newCount) != newCount)
        time = now;
}

float TransportLine::Activity::getStrength (juce::uint32 now, float fadeMilliseconds) const noexcept
{
    // The unsigned subtraction stays right when the millisecond counter wraps round. With a fade
    // of 140, an event 35 ms ago gives 1 - 35 / 140 = 0.75, and one older than 140 ms gives 0.
    return time == 0 ? 0.0f : juce::jmax (0.0f, 1.0f - (float) (now - time) / fadeMilliseconds);
}

TransportLine::Tempo TransportLine::readTempo() const noexcept
{
    const auto& transport = processor.getTransport();
    return { transport.getTempo(), transport.getNumerator(), transport.getDenominator() };
}

juce::String TransportLine::makeTempoText() const
{
    return juce::String (shownTempo.beatsPerMinute, 1) + " BPM    " + juce::String (shownTempo.numerator) + "/"
           + juce::String (shownTempo.denominator);
}

void TransportLine::tick()
{
    constexpr float eventFadeMilliseconds = 140.0f;
    constexpr float noteFadeMilliseconds = 200.0f;
    constexpr float eventShare = 0.3f; // any event makes a faint flash, a note a full one

    const auto now = juce::Time::getMillisecondCounter();
    const auto& meters = processor.getMeters();
    midiEvents.update (meters.midiEvents.load(), now);
    noteOns.update (meters.noteOns.load(), now);

    // A note that has just arrived can light both terms, 0.3 + 1.0, so the sum is capped at 1 to
    // remain a valid alpha.
    const float light = juce::jmin (1.0f,
                                    eventShare * midiEvents.getStrength (now, eventFadeMilliseconds)
                                        + noteOns.getStrength (now, noteFadeMilliseconds));

    // Runs on each tick of a fade and once more when the light reaches 0, then stops. The area
    // includes the halo, which would otherwise leave traces around the lamp.
    if (! juce::exactlyEqual (std::exchange (lampLight, light), light))
        repaint (getLampArea().expanded (haloSize).getSmallestIntegerContainer());

    if (readTempo() != shownTempo)
    {
        shownTempo = readTempo();
        tempoText = makeTempoText();
        // The lamp stands behind the text and moves with its width, so the text's own area would
        // not be enough.
        repaint (getLocalBounds().withWidth (getWidth() / 2));
    }
}

juce::Rectangle<float> TransportLine::getLampArea() const
{
    const float x = margin + juce::GlyphArrangement::getStringWidth (font, tempoText + "    ");
    return { x, ((float) getHeight() - lampSize) * 0.5f, lampSize, lampSize };
}

void TransportLine::paint (juce::Graphics& g)
{
    g.setFont (font);
    g.setColour (quietText);
    g.drawText (tempoText, margin, 0, textWidth, getHeight(), juce::Justification::centredLeft, false);
    paintLamp (g);

    drawEditionTitle (g,
                      getLocalBounds().withTrimmedRight (margin + titleMargin).removeFromRight (textWidth).toFloat(),
                      juce::Justification::centredRight,
                      processor.getEdition(),
                      font,
                      quietText);
}

void TransportLine::paintLamp (juce::Graphics& g) const
{
    const auto area = getLampArea();
    g.setColour (lampColour.withAlpha ((juce::uint8) 0x24));
    g.drawEllipse (area, 1.0f);

    // The faint ring above is drawn even without light, so the lamp can be found while nothing
    // arrives.
    if (lampLight <= 0.01f)
        return;

    g.setColour (lampColour.withAlpha (0.35f * lampLight));
    g.fillEllipse (area.expanded (haloSize));
    g.setColour (lampColour.withAlpha (lampLight));
    g.fillEllipse (area);
}

} // namespace halcyne
