// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/header/EditorHeader.h"

#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Lays out a row of keys in one line and draws a star and a passing text on top of them. The
// constructor styles the keys and hides those that the edition lacks, and resized() places them.
// The text goes into the room that the visible keys leave, so its place follows from the layout.
// showReadout() sets it at full strength, fadeReadout() starts a countdown, and tick() has to be
// called regularly to carry that countdown to its end.
constexpr int readoutFadeTicks = 22;
constexpr int keyHeight = 20, amountKnobSize = 26;
} // namespace

EditorHeader::EditorHeader (DesignSystem& themeToUse, Edition editionToUse) : theme (themeToUse), edition (editionToUse)
{
    const juce::Colour text (0xffd0d6de);
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    const auto warning = theme.getPaletteColour (DesignSystem::keyAccent);

    addKey (undoButton, accent, text, "Undo last structural change");
    addKey (redoButton, accent, text, "Redo last undone change");
    addKey (initButton, accent, text);
    addKey (scanButton, accent, text, "Scan preset and wavetable folders for new or changed files");
    addKey (saveButton, accent, text);
    addChanceKeys (accent, text);
    addKey (previousPresetButton, accent, text);
    addKey (nextPresetButton, accent, text);
    addKey (bypassButton, warning, text);
    bypassButton.setClickingTogglesState (true);

    addKey (presetNameButton, juce::Colour (0xff32b8ff), juce::Colour (0xff8fe0ff));
    presetNameButton.getProperties().set ("ds_lcdKey", true);

    cogButton.setTooltip ("Display settings");
    addAndMakeVisible (cogButton);

    for (auto* key : { &sequencerButton, &zidurazeButton })
    {
        addKey (*key, accent, text);
        // addKey() makes the key visible, so hiding it has to come after.
        key->setVisible (edition == Edition::instrument);
    }

    clearButton.font = theme.getRegularFont12();
    // The values follow the order of the fields in Colours: background, fill, fullFill, outline,
    // heldOutline, text. With keyLook set, painting uses just fill and fullFill of them.
    clearButton.colours = { theme.getPaletteColour (DesignSystem::lightSurface), warning, accent,
                            theme.getPaletteColour (DesignSystem::outline), warning, theme.getPaletteColour (DesignSystem::offText) };
    clearButton.keyLook = true;
    addAndMakeVisible (clearButton);
    // This promises JUCE that nothing behind the header shows through, so paint() has to go on
    // filling the whole area with a solid colour.
    setOpaque (true);
}

void EditorHeader::addKey (juce::Button& key, juce::Colour accent, juce::Colour text, const juce::String& tooltip)
{
    theme.setButtonStyle (key, ButtonStyle::flat);
    setDarkKeyStyle (key, accent, text);
    key.setTooltip (tooltip);
    addAndMakeVisible (key);
}

void EditorHeader::addChanceKeys (juce::Colour accent, juce::Colour text)
{
    constexpr double usualAmount = 25.0;
    const bool hasVariants = edition == Edition::instrument;

    addKey (randomiseButton, accent, text, "Randomise: load a random sub-preset into every active engine");
    addKey (variantButton, accent, text);
    variantButton.setVisible (hasVariants);

    theme.styleRotaryKnob (variantAmountSlider, accent, accent, accent,
                           "Variant amount - how far V may move each control, as a percentage of its travel. "
                           "Low values vary the patch in front of you; high values go exploring.");
    variantAmountSlider.setRange (1.0, 100.0, 1.0);
    variantAmountSlider.setValue (usualAmount, juce::dontSendNotification);
    variantAmountSlider.setDoubleClickReturnValue (true, usualAmount);
    variantAmountSlider.getProperties().set ("paramDisplayName", "VARIANT");
    setSliderValueFormat (variantAmountSlider, "%", 0);
    addChildComponent (variantAmountSlider);
    variantAmountSlider.setVisible (hasVariants);
}

//==============================================================================
void EditorHeader::resized()
{
    const int width = getWidth();
    const auto place = [this] (juce::Component& control, int x, int controlWidth) {
        // At a height of 36 a key of 20 starts at y = 8.
        control.setBounds (x, (getHeight() - keyHeight) / 2, controlWidth, keyHeight);
    };

    place (initButton, 8, 36);
    place (scanButton, 48, 40);

    // The group in the middle gives way to the keys on the right before it would lie under them.
    const int lastStart = width - (edition == Edition::instrument ? 740 : 570);
    // 334 is the span from the R key to the end of the > key, which is centred while there is
    // room. At lastStart the group ends 8 short of the undo key: width - 740 + 456 + 76 = width -
    // 208 for the instrument, width - 570 + 342 + 20 = width - 208 otherwise. For the instrument
    // that limit takes over below a width of 1146. Moving or widening a key changes these sums.
    const int middle = juce::jmin ((width - 334) / 2, lastStart);
    place (randomiseButton, middle, 22);
    place (variantButton, middle + 26, 22);
    variantAmountSlider.setBounds (middle + 52, (getHeight() - amountKnobSize) / 2, amountKnobSize, amountKnobSize);
    place (previousPresetButton, middle + 82, 22);
    place (presetNameButton, middle + 108, 200);
    place (nextPresetButton, middle + 312, 22);
    place (cogButton, middle + 342, 20);

    if (edition == Edition::instrument)
    {
        place (sequencerButton, middle + 366, 86);
        place (zidurazeButton, middle + 456, 76);
    }

    place (undoButton, width - 200, 24);
    place (redoButton, width - 172, 24);
    place (saveButton, width - 144, 40);
    place (bypassButton, width - 100, 52);
    place (clearButton, width - 44, 36);
}

/** The last gap between the keys that is wide enough, or else over the preset's name. */
juce::Rectangle<int> EditorHeader::getReadoutArea() const
{
    constexpr int enoughWidth = 120, airBefore = 10, airAfter = 8;
    juce::SparseSet<int> gaps;
    gaps.addRange ({ 0, getWidth() });

    // Hidden keys take no room. A visible one also claims 8 before it and 10 after it, so the text
    // keeps its distance.
    for (const auto* key : getChildren())
        if (key->isVisible())
            gaps.removeRange ({ key->getX() - airAfter, key->getRight() + airBefore });

    // At a width of 1200 the instrument's middle group ends at 965, which leaves 975 to 992 on its
    // right. That is too narrow, so the text goes to 98 to 425, left of the R key. Without the
    // instrument's keys the cog ends at 795, and 805 to 992 is taken.
    for (int i = gaps.getNumRanges(); --i >= 0;)
        if (const auto gap = gaps.getRange (i); gap.getLength() >= enoughWidth)
            return getLocalBounds().reduced (0, 4).withX (gap.getStart()).withWidth (gap.getLength());

    return presetNameButton.getBounds();
}

void EditorHeader::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (0xff11141b));
    g.setColour (juce::Colour (0x1affffff));
    g.fillRect (0, 0, getWidth(), 1);
    g.setColour (juce::Colour (0x99000000));
    g.fillRect (0, getHeight() - 1, getWidth(), 1);
}

void EditorHeader::paintOverChildren (juce::Graphics& g)
{
    // The star comes first, so that a readout that falls back on the name's place covers it.
    if (isFavourite)
        paintStar (g);

    if (readoutText.isNotEmpty())
        paintReadout (g);
}

void EditorHeader::paintStar (juce::Graphics& g) const
{
    const auto name = presetNameButton.getBounds().toFloat();
    juce::Path star;
    star.addStar ({ name.getRight() - 13.0f, name.getCentreY() }, 5, 2.2f, 5.0f);
    g.setColour (theme.getPaletteColour (DesignSystem::themeAccent));
    g.fillPath (star);
}

void EditorHeader::paintReadout (juce::Graphics& g) const
{
    constexpr float corner = 4.0f;
    const auto area = getReadoutArea();
    // 0 means that no fade is running, hence full strength. During a fade, 11 of 22 ticks left
    // give one half.
    const float strength = readoutFade > 0 ? (float) readoutFade / (float) readoutFadeTicks : 1.0f;
    const auto panel = area.toFloat();
    // The comparison detects the fallback of getReadoutArea(). Over the preset's name the panel
    // has to be solid, or the name would show through the text.
    g.setColour (juce::Colour (0xff06070a).withAlpha ((area == presetNameButton.getBounds() ? 1.0f : 0.85f) * strength));
    g.fillRoundedRectangle (panel, corner);
    g.setColour (juce::Colours::white.withAlpha (0.08f * strength));
    g.drawRoundedRectangle (panel.reduced (0.5f), corner, 1.0f);
    g.setColour (juce::Colours::white.withAlpha (0.9f * strength));
    g.setFont (theme.getRegularFont11());
    g.drawText (readoutText, area, juce::Justification::centred, true);
}

//==============================================================================
void EditorHeader::setFavourite (bool shouldShowStar)
{
    // std::exchange stores the new value and hands back the old one, so an unchanged state costs
    // no repaint. The star lies inside the name's bounds.
    if (std::exchange (isFavourite, shouldShowStar) != shouldShowStar)
        repaint (presetNameButton.getBounds());
}

void EditorHeader::showReadout (const juce::String& text)
{
    readoutText = text;
    // Stops a fade that is under way, so tick() leaves the new text alone.
    readoutFade = 0;
    repaint (getReadoutArea());
}

void EditorHeader::fadeReadout()
{
    // No repaint is needed here: 22 / 22 is still full strength, and tick() repaints from the next
    // step on.
    readoutFade = readoutFadeTicks;
}

void EditorHeader::tick()
{
    if (readoutFade == 0)
        return;

    // The text has to go in the same step in which the count reaches 0, because paintReadout()
    // reads 0 as full strength and would show it again.
    if (--readoutFade == 0)
        readoutText.clear();

    repaint (getReadoutArea());
}

} // namespace halcyne
