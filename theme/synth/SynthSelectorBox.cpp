// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/synth/SynthSelectorBox.h"

#include "theme/HardwareDrawing.h"
#include "theme/synth/SynthStyle.h"

namespace halcyne
{

namespace
{
// Shows the current choice as text on a little screen and opens a menu on a click. The index
// belongs to the owner and is asked for whenever it is needed, while the item texts are kept here.
// In custom mode the owner's callbacks can replace the text, add the marker and open a menu of
// their own; where one is not set, the box falls back to its own items.
constexpr const char* marker = "*";

float widthOf (const juce::String& text, const juce::Font& font)
{
    return juce::GlyphArrangement::getStringWidth (font, text);
}

/** A long text first gives up the room between its letters, then some of its height. */
juce::Font findFittingFont (const juce::String& text, float height, float width)
{
    // Ordered from the best look to the tightest, as the first that fits is taken. The kerning
    // replaces the one that makeTrackedFont sets.
    struct Attempt
    {
        float scale, kerning;
    };

    // clang-format off
    constexpr Attempt attempts[] { { 1.0f, 0.12f }, { 1.0f, 0.1f }, { 1.0f, 0.08f }, { 1.0f, 0.06f }, { 1.0f, 0.04f },
                                   { 1.0f, 0.02f }, { 1.0f, 0.0f }, { 0.95f, 0.0f }, { 0.9f, 0.0f },  { 0.85f, 0.0f } };
    // clang-format on

    for (const auto [scale, kerning] : attempts)
        if (const auto font = makeTrackedFont (scale * height).withExtraKerningFactor (kerning); widthOf (text, font) <= width)
            return font;

    // Nothing fitted, so this size is used unmeasured and drawText shortens the text with an
    // ellipsis.
    return juce::FontOptions (0.8f * height);
}
} // namespace

void SynthSelectorBox::setItems (const juce::StringArray& newItems)
{
    items = newItems;
    repaint();
}

juce::String SynthSelectorBox::getText() const
{
    const auto custom = isCustom() && getCustomText != nullptr ? getCustomText() : juce::String();
    // An empty custom text falls back to the item, and an index out of range gives an empty text.
    return custom.isNotEmpty() ? custom : items[getCurrentIndex()];
}

void SynthSelectorBox::paint (juce::Graphics& g)
{
    constexpr float arrowWidth = 15.0f, frame = 4.0f;
    const auto screen = drawLcdKeyBody (g, getLocalBounds().toFloat(), isMouseOver(), isEnabled(), arrowWidth, frame);

    g.setColour (juce::Colours::white.withAlpha (0.1f));
    g.drawLine (screen.getX() + 1.0f, screen.getBottom() + 0.5f, screen.getRight() - 1.0f, screen.getBottom() + 0.5f, 0.7f);
    drawText (g, screen.reduced (4.0f, 0.0f));
}

void SynthSelectorBox::drawText (juce::Graphics& g, juce::Rectangle<float> area) const
{
    const auto text = getText();
    const bool isMarked = isCustom() && showMarker != nullptr && showMarker();
    // The marker is measured along with the text, so that both fit together where possible.
    const auto font = findFittingFont (isMarked ? text + marker : text, juce::jmax (0.42f * (float) getHeight(), 9.0f), area.getWidth());
    const auto left = juce::Justification::centredLeft;
    // Room for the marker is taken from the text first, so a shortened text cannot run under it.
    const auto textArea = isMarked ? area.withWidth (juce::jmax (0.0f, area.getWidth() - widthOf (marker, font) - 1.0f)) : area;

    g.setFont (font);
    // A faint copy half a unit lower makes the glow, so it must come before the bright text.
    g.setColour (synthColours::lamp.withAlpha (isEnabled() ? 0.35f : 0.12f));
    g.drawText (text, textArea.translated (0.0f, 0.5f), left, true);
    g.setColour (synthColours::brightLamp.withAlpha (isEnabled() ? 0.95f : 0.4f));
    g.drawText (text, textArea, left, true);

    if (isMarked)
        g.drawText (marker, area.withTrimmedLeft (juce::jmin (textArea.getWidth(), widthOf (text, font)) + 1.0f), left, false);
}

void SynthSelectorBox::mouseDown (const juce::MouseEvent&)
{
    if (! isEnabled())
        return;

    if (isCustom() && openCustomMenu != nullptr)
        openCustomMenu (*this);
    else if (! items.isEmpty())
        showItemMenu();
}

void SynthSelectorBox::showItemMenu()
{
    juce::PopupMenu menu;

    // A menu returns 0 when it is dismissed, so the ids start at 1 and the result is lowered by 1
    // again.
    for (int i = 0; i < items.size(); ++i)
        menu.addItem (i + 1, items[i], true, i == getCurrentIndex());

    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (this),
                        [box = SafePointer (this)] (int result) {
                            // The menu is asynchronous, and the box may be deleted while it is
                            // open.
                            if (box == nullptr || result <= 0)
                                return;

                            box->repaint();
                            // The owner's code comes last because it might delete the box; an
                            // empty setIndex is skipped.
                            juce::NullCheckedInvocation::invoke (box->setIndex, result - 1);
                        });
}

} // namespace halcyne
