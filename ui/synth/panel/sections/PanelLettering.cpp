// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/PanelLettering.h"

#include "ui/synth/panel/sections/LayoutControls.h"

namespace halcyne
{

namespace
{
// Turns the layout's labels and the properties of the panel's children into one list of positioned
// texts, and paints that list. setPanelCaption() and setVowelRing() merely store values on a
// component under these identifiers; they show once refresh() has run. refresh() rebuilds the
// list, compares it with the former one and repaints the differences. paint() reads the list and
// decides nothing about visibility, so a change of mode, page, size or enablement also needs a
// refresh().
const juce::Identifier captionProperty ("synth_caption"), colourProperty ("synth_captionColour"), vowelRingProperty ("hcVowelRing");

// Tells by a label's horizontal place in the layout which oscillator it belongs to, counted from
// 0: 619 gives 0, 620 gives 1 and 840 gives 2. The borders must follow the layout if its columns
// move.
int findOscillatorAt (float x)
{
    return x < 620.0f ? 0 : (x < 840.0f ? 1 : 2);
}
} // namespace

void setPanelCaption (juce::Component& control, const juce::String& text, juce::Colour colour)
{
    control.getProperties().set (captionProperty, text);
    // Stored as a signed int, since a juce::var has no unsigned 32-bit type. addCaption() casts it
    // back the same way.
    control.getProperties().set (colourProperty, (int) colour.getARGB());
}

void setVowelRing (juce::Slider& knob, bool shown)
{
    knob.getProperties().set (vowelRingProperty, shown);
}

//==============================================================================
void PanelLettering::refresh()
{
    const synthPanel::Scale scale (panel);
    // Swapping keeps the last texts for the comparison below and reuses the memory of both
    // vectors.
    std::swap (texts, formerTexts);
    texts.clear();

    for (const auto& label : layout.labels)
        if (isShown (label))
            addLabel (label, scale);

    for (auto* child : panel.getChildren())
    {
        if (child->isVisible())
            addCaption (*child, scale);

        // The cast to a reference throws if the component is no slider, so the property must be
        // set through setVowelRing(), which accepts nothing else.
        if (child->isVisible() && child->getProperties()[vowelRingProperty])
            addVowelRing (dynamic_cast<juce::Slider&> (*child), scale);
    }

    if (texts == formerTexts)
        return;

    // Both directions are needed: the first pass finds texts that are new, the second those that
    // are gone and whose old place must be cleared. A text that moved is found by both, once at
    // each place.
    for (const auto& [these, those] : { std::pair (&texts, &formerTexts), std::pair (&formerTexts, &texts) })
        for (const auto& text : *these)
            if (std::ranges::find (*those, text) == those->end())
                panel.repaint (text.box.getSmallestIntegerContainer().expanded (2));
}

bool PanelLettering::isShown (const SynthPanelLayout::Label& label) const
{
    if (label.text == "OCTAVE" || ! isInShownBank (context, label.swap))
        return false;

    // Labels within the page area belong to the mixer page and would otherwise be printed over the
    // other pages.
    if (context.currentPage != SynthPageId::mixer && synthPanel::pageArea.contains (label.position))
        return false;

    return label.text != "WAVETABLE" || context.parameters.getMode (findOscillatorAt (label.position.x)) == OscMode::wavetable;
}

void PanelLettering::addLabel (const SynthPanelLayout::Label& label, synthPanel::Scale scale)
{
    constexpr float width = 240.0f, height = 18.0f;
    const auto anchor = label.position * juce::Point (scale.x, scale.y);
    auto colour = label.colour.value_or (synthColours::caption.withAlpha (label.isSection ? 1.0f : 0.7f));

    // This follows the mode of the middle oscillator, number 1 counting from 0, wherever the label
    // stands.
    if (label.text.startsWith ("SYNC") && context.parameters.getMode (1) != OscMode::wavetable)
        colour = colour.withMultipliedAlpha (synthPanel::dimmedAlpha);

    // The anchor is the left or the middle of the box: a centred label at x = 300 gets a box from
    // 180 to 420. Font heights have a floor, so a section heading at half scale is 11 high and not
    // 6.5.
    texts.push_back ({ label.text,
                       { anchor.x - (label.leftAligned ? 0.0f : width / 2.0f), anchor.y - height / 2.0f, width, height },
                       colour,
                       label.isSection ? juce::jmax (13.0f * scale.y, 11.0f) : juce::jmax (9.5f * scale.y, 8.0f),
                       label.leftAligned ? juce::Justification::centredLeft : juce::Justification::centred,
                       label.secondText });
}

void PanelLettering::addCaption (const juce::Component& control, synthPanel::Scale scale)
{
    const auto caption = control.getProperties()[captionProperty].toString();

    if (caption.isEmpty())
        return;

    const auto bounds = control.getBounds().toFloat();
    const auto colour = juce::Colour ((juce::uint32) (int) control.getProperties()[colourProperty])
                            .withMultipliedAlpha (control.isEnabled() ? 1.0f : synthPanel::dimmedAlpha);
    // A caption may be wider than its control, hence a box of at least 130 scaled units, or 40
    // more than the control.
    const float width = juce::jmax (130.0f * scale.x, bounds.getWidth() + 40.0f), fontHeight = juce::jmax (11.0f * scale.y, 9.0f);
    const juce::Rectangle box (bounds.getCentreX() - width / 2.0f, bounds.getBottom() + 1.0f, width, 14.0f * scale.y);

    // The first break splits the caption, and the rest goes to the second line. A caption that
    // starts with a break leaves its first line empty.
    if (const int lineBreak = caption.indexOfChar ('\n'); lineBreak >= 0)
    {
        const auto line = box.withHeight (11.0f * scale.y);
        texts.push_back ({ caption.substring (0, lineBreak), line, colour, fontHeight });
        texts.push_back ({ caption.substring (lineBreak + 1), line.withY (line.getBottom()), colour, fontHeight });
    }
    else
    {
        texts.push_back ({ caption, box, colour, fontHeight });
    }
}

void PanelLettering::addVowelRing (juce::Slider& knob, synthPanel::Scale scale)
{
    // 144 degrees to either side of the top, so the seven vowels stand 48 degrees apart, from -144
    // to 144.
    constexpr float halfSweep = 0.8f * juce::MathConstants<float>::pi;
    const auto bounds = knob.getBounds().toFloat();
    const auto turned = (float) knob.valueToProportionOfLength (knob.getValue());

    for (size_t i = 0; i < vowelNames.size(); ++i)
    {
        const float place = (float) i / (float) (vowelNames.size() - 1);
        const auto centre = bounds.getCentre().getPointOnCircumference (bounds.getWidth() / 2.0f + 10.0f * scale.y,
                                                                        juce::jmap (place, -halfSweep, halfSweep));

        // A knob at 0.5 lights the first four vowels, as the fourth stands at 3/6. The small
        // addition keeps rounding from leaving a vowel dark when the knob is exactly on it.
        texts.push_back ({ vowelNames[i],
                           juce::Rectangle (22.0f * scale.x, 12.0f * scale.y).withCentre (centre),
                           place <= turned + 0.0001f ? synthColours::brightLamp : synthColours::caption.withAlpha (0.45f),
                           juce::jmax (10.0f * scale.y, 8.0f) });
    }
}

//==============================================================================
void PanelLettering::paint (juce::Graphics& g) const
{
    for (const auto& text : texts)
    {
        if (! g.clipRegionIntersects (text.box.getSmallestIntegerContainer()))
            continue;

        g.setColour (text.colour);
        g.setFont (makeTrackedFont (text.height));

        if (text.afterArrow.isEmpty())
            g.drawText (text.text, text.box, text.justification, false);
        else
            paintWithArrow (g, text);
    }
}

// Centres word, arrow and word as one group, whatever the text's justification. With a height of
// 10 the gaps are 5 and the arrow 14; words of 40 and 30 then make 94, and the group starts 47
// left of the centre. The widths are measured in the current font, so paint() must set it before
// the call.
void PanelLettering::paintWithArrow (juce::Graphics& g, const Text& text)
{
    const auto widthOf = [&] (const juce::String& word) { return juce::GlyphArrangement::getStringWidth (g.getCurrentFont(), word); };
    const float size = text.height, gap = 0.5f * size, arrowLength = 1.4f * size;
    const float firstWidth = widthOf (text.text);
    const auto box = text.box.withX (text.box.getCentreX() - (firstWidth + arrowLength + widthOf (text.afterArrow)) / 2.0f - gap);
    const auto tail = juce::Point (box.getX() + firstWidth + gap, box.getCentreY());

    g.drawText (text.text, box, juce::Justification::centredLeft, false);
    g.drawArrow ({ tail, tail.translated (arrowLength, 0.0f) }, juce::jmax (0.12f * size, 1.2f), 0.64f * size, 0.45f * size);
    g.drawText (text.afterArrow, box.withX (tail.x + arrowLength + gap), juce::Justification::centredLeft, false);
}

} // namespace halcyne
