// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/edits/SampleDropLayer.h"

#include "ui/synth/panel/overlays/DropChoiceOverlay.h"
#include "ui/synth/panel/overlays/InSight.h"

namespace halcyne
{

namespace
{
// Takes audio files that are dropped on the panel: it marks the zone under the pointer, asks on a
// card what to do with the file, imports it and shows the outcome for a while. drop() puts up the
// card, whose answer comes back through onChoice and reaches runSampleDropJob() after a short
// delay. The import runs on the message thread, so nothing else is painted or handled until it is
// done.
constexpr int jobDelay = 60; // the card has gone from the screen before the import blocks it
constexpr int statusMilliseconds = 3000;
constexpr float statusFontHeight = 13.0f;
} // namespace

SampleDropLayer::SampleDropLayer (SynthPanelContext& c, const SynthPanelLayout& l)
    : context (c), layout (l), statusTimer ([this] { showStatus ({}); })
{
    // The layer itself lets clicks through to what lies beneath, while its children, such as the
    // card, still get them.
    setInterceptsMouseClicks (false, true);
    setAlwaysOnTop (true);
}

SampleDropLayer::~SampleDropLayer() = default;

bool SampleDropLayer::canImport (const juce::StringArray& paths)
{
    // One fitting path among several is enough. Case doesn't count, so "LOOP.WAV" fits, while a
    // path without a dot is compared as a whole and fits nothing.
    const juce::StringArray endings { ".wav", ".aiff", ".aif", ".flac", ".ogg", ".mp3", ".m4a", ".aac" };
    return std::ranges::any_of (
        paths, [&] (const auto& path) { return endings.contains (path.fromLastOccurrenceOf (".", true, false), true); });
}

int SampleDropLayer::dropZoneAt (juce::Point<int> point) const
{
    // An oscillator without a zone is skipped, and where zones overlap the lowest index wins.
    for (int i = 0; i < numSynthOscillators; ++i)
        if (const auto& zone = layout.oscDropZones[(size_t) i];
            zone.has_value() && synthPanel::Scale (*this).exact (*zone).contains (point.toFloat()))
            return i;

    return -1;
}

void SampleDropLayer::hover (std::optional<juce::Point<int>> point)
{
    // No point counts as no zone, -1. Moving about within one zone doesn't repaint.
    if (const int zone = point.has_value() ? dropZoneAt (*point) : -1; std::exchange (hoveredDropZone, zone) != zone)
        repaint();
}

void SampleDropLayer::drop (const juce::File& file, juce::Point<int> point)
{
    const int oscillator = dropZoneAt (point);

    if (oscillator < 0)
        return;

    auto card = std::make_unique<DropChoiceOverlay> (context);

    // Oscillator and file are captured by value, because the answer comes long after drop() has
    // returned.
    card->onChoice = [this, oscillator, file] (std::optional<DropChoice> choice) {
        dropOverlay->setVisible (false); // it is in the middle of a click, and goes with the next drop

        // The layer may be deleted during the delay, hence the SafePointer. A card that was
        // dismissed without a choice imports nothing.
        juce::Timer::callAfterDelay (jobDelay, [layer = SafePointer (this), oscillator, file, choice] {
            if (layer != nullptr && choice.has_value())
                layer->runSampleDropJob (oscillator, file, *choice);
        });
    };

    // Only here does an earlier card go, long after its click is over.
    dropOverlay = std::move (card);
    addAndMakeVisible (*dropOverlay);
    // Gives the new card its bounds, since the layer's own size hasn't changed and no call would
    // come by itself.
    resized();
    toFront (false);
    // The card asks for the keyboard focus only if it is really on the screen.
    dropOverlay->toFront (dropOverlay->isShowing());
}

void SampleDropLayer::runSampleDropJob (int oscillator, const juce::File& file, DropChoice choice)
{
    juce::MouseCursor::showWaitCursor();
    const auto result = importSample (context, oscillator, file, choice);
    juce::MouseCursor::hideWaitCursor();

    showStatus (result.status);

    // The callback is told only of imports that worked and weren't made as a wavetable. It may be
    // unset.
    if (result.hasWorked && choice.as != DropChoice::As::wavetable)
        juce::NullCheckedInvocation::invoke (onSampleLoaded, oscillator);
}

void SampleDropLayer::showStatus (const juce::String& text)
{
    // The 28 leave 14 pixels on either side of the text.
    const int width = juce::GlyphArrangement::getStringWidthInt (synthPanel::makeBoldFont (statusFontHeight), text) + 28;
    dropStatusText = text;
    // Centred, and 34 - 24 = 10 pixels above the lower edge, before moveIntoSight() has its say.
    statusArea = moveIntoSight ({ (getWidth() - width) / 2, getHeight() - 34, width, 24 }, *this);
    repaint();

    // The timer repeats by nature. Its callback shows an empty text, which ends it here, and a new
    // text starts the 3 seconds afresh.
    if (text.isEmpty())
        statusTimer.stopTimer();
    else
        statusTimer.startTimer (statusMilliseconds);
}

//==============================================================================
void SampleDropLayer::resized()
{
    if (dropOverlay != nullptr)
        dropOverlay->setBounds (getLocalBounds());
}

void SampleDropLayer::paint (juce::Graphics& g)
{
    if (dropStatusText.isNotEmpty())
        paintStatus (g);

    // Painted second, so that the marked zone covers the status where they meet.
    if (hoveredDropZone >= 0)
        paintDropZone (g);
}

void SampleDropLayer::paintStatus (juce::Graphics& g) const
{
    const auto pill = statusArea.toFloat();
    g.setFont (synthPanel::makeBoldFont (statusFontHeight));
    g.setColour (juce::Colour (0xee1b2130));
    g.fillRoundedRectangle (pill, 12.0f);
    g.setColour (juce::Colour (0xff3a4560));
    g.drawRoundedRectangle (pill, 12.0f, 1.2f);
    g.setColour (juce::Colour (0xebffffff));
    g.drawText (dropStatusText, pill, juce::Justification::centred, false);
}

void SampleDropLayer::paintDropZone (juce::Graphics& g) const
{
    constexpr float corner = 6.0f;
    const synthPanel::Scale scale (*this);
    // Dereferenced without a check, because hoveredDropZone comes from dropZoneAt(), which returns
    // an index only where there is a zone.
    const auto zone = scale.exact (*layout.oscDropZones[(size_t) hoveredDropZone]);
    const juce::Colour yellow (0xffffcc00);

    g.setColour (juce::Colour (0xb807080c).overlaidWith (yellow.withAlpha (0.1f)));
    g.fillRoundedRectangle (zone, corner);
    g.setColour (yellow.withAlpha (0.9f));
    g.drawRoundedRectangle (zone, corner, 2.0f);
    g.setColour (juce::Colours::white);
    g.setFont (synthPanel::makeBoldFont (13.0f));
    g.drawText ("DROP TO LOAD SAMPLE FILE",
                zone.reduced (6.0f, 0.0f).withY (40.0f * scale.y).withHeight (20.0f * scale.y),
                juce::Justification::centred,
                false);
}

} // namespace halcyne
