// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/ControlStyles.h"

#include <charconv>

namespace halcyne
{

namespace
{
/** Shows the value by a function of its own, which a later binding to a parameter leaves alone. */
void setOwnFormat (juce::Slider& slider, const juce::String& unit, std::function<juce::String (double)> textFromValue)
{
    auto& properties = slider.getProperties();
    properties.set ("ds_unit", unit);
    // getSliderValueText asks the function first, so the unit and decimals kept here do not shape
    // its text.
    properties.set ("ds_decimals", 2);
    properties.set ("ds_hasRemap", true);
    properties.set ("ds_formatExplicit", true);
    slider.textFromValueFunction = std::move (textFromValue);
    slider.setNumDecimalPlacesToDisplay (2);
}

/** Six significant digits in any locale, as 20000, 1500.25 or 1e+06. */
juce::String toShortText (double value)
{
    std::array<char, 32> text {};
    // The result has no terminating zero, so its length comes from the end pointer. Six digits
    // with sign and exponent fit well into 32 characters.
    const auto result = std::to_chars (text.data(), text.data() + text.size(), value, std::chars_format::general, 6);
    return { text.data(), (size_t) (result.ptr - text.data()) };
}
} // namespace

//==============================================================================
juce::String formatValue (double value, int decimals, const juce::String& unit)
{
    // Without decimals the value is rounded to a whole number, halves away from zero: 2.5 gives 3
    // and -2.5 gives -3.
    const auto number = decimals > 0 ? juce::String (value, decimals) : juce::String ((juce::int64) std::llround (value));
    return unit.isEmpty() ? number : number + " " + unit;
}

juce::String formatHz (double value)
{
    const double magnitude = std::abs (value);

    // 0.5 becomes 0.50 Hz, 440 becomes 440.0 Hz and 12345.678 becomes 12345.7 Hz. The form is
    // chosen before rounding, so 999.96 still reads 1000.0 Hz, while 1000 itself reads 1000 Hz.
    if (magnitude < 1000.0)
        return formatValue (value, magnitude < 1.0 ? 2 : 1, "Hz");

    return toShortText (value) + " Hz";
}

juce::String formatTapeSpeed (double percent)
{
    constexpr double slowest = 3.75, range = 8.0;
    // Exponential, so that each third of the way doubles the speed: 0% gives 3.75, 50% gives 10.61
    // and 100% gives 30.00. Percentages outside the range are held at its ends.
    return formatValue (slowest * std::pow (range, juce::jlimit (0.0, 1.0, percent / 100.0)), 2, "ips");
}

juce::String getSliderValueText (juce::Slider& slider)
{
    if (slider.textFromValueFunction != nullptr)
        return slider.getTextFromValue (slider.getValue());

    // For a slider without a function of its own. Properties that were not set read as no decimals
    // and no unit.
    const auto& properties = slider.getProperties();
    return formatValue (slider.getValue(), properties["ds_decimals"], properties["ds_unit"]);
}

//==============================================================================
void installValueFormat (juce::Slider& slider, const juce::String& unit, int decimals)
{
    auto& properties = slider.getProperties();
    properties.set ("ds_unit", unit);
    properties.set ("ds_decimals", decimals);
    // Refers to the slider's own properties, so a unit or a number of decimals changed later shows
    // without installing again. The function must therefore not be given to another slider that
    // could outlive this one.
    slider.textFromValueFunction = [&properties] (double value) {
        return formatValue (value, properties["ds_decimals"], properties["ds_unit"]);
    };
    slider.setNumDecimalPlacesToDisplay (juce::jmax (0, decimals));
}

void setSliderValueFormat (juce::Slider& slider, const juce::String& unit, int decimals)
{
    // This mark is the only difference from installValueFormat, which neither sets it nor looks at
    // it: whoever calls that one must check the mark first.
    slider.getProperties().set ("ds_formatExplicit", true);
    installValueFormat (slider, unit, decimals);
}

void setSliderHzFormat (juce::Slider& slider)
{
    setOwnFormat (slider, "Hz", formatHz);
}

void setSliderHzFormatRemapped (juce::Slider& slider, std::function<double (double)> remap)
{
    // Only the text is remapped; the slider keeps its own value and range.
    setOwnFormat (slider, "Hz", [remap = std::move (remap)] (double value) { return formatHz (remap (value)); });
}

void setSliderTapeSpeedFormat (juce::Slider& slider)
{
    setOwnFormat (slider, "ips", formatTapeSpeed);
}

//==============================================================================
void setSliderDetents (juce::Slider& slider, const std::vector<float>& values)
{
    constexpr double smallestRange = 0.0001;
    const auto range = slider.getRange();

    // A range of no length has no proportions to divide by. Detents set earlier are left in place
    // then.
    if (range.getLength() < smallestRange)
        return;

    juce::StringArray positions;

    // Stored as shares of the slider's length, so its skew is included, and range and skew must be
    // set before this. Values outside are clipped: on a range of 0 to 10, a detent at 12 lands on
    // 1.
    for (const auto value : values)
        positions.add (juce::String (slider.valueToProportionOfLength (range.clipValue (value)), 6));

    slider.getProperties().set ("ds_detentPositions", positions.joinIntoString (","));
}

std::vector<double> getDetentPositions (const juce::Slider& slider)
{
    std::vector<double> positions;

    // A missing property and an empty list both give an empty text, and so no positions.
    if (const auto text = slider.getProperties()["ds_detentPositions"].toString(); text.isNotEmpty())
        for (const auto& position : juce::StringArray::fromTokens (text, ",", {}))
            positions.push_back (position.getDoubleValue());

    return positions;
}

//==============================================================================
juce::Colour getColourProperty (const juce::Component& component, const juce::Identifier& name, juce::Colour fallback)
{
    const auto* value = component.getProperties().getVarPointer (name);
    // The fallback stands in only for a missing property, not for one whose text is no colour.
    return value != nullptr ? juce::Colour::fromString (value->toString()) : fallback;
}

void setColourProperty (juce::Component& component, const juce::Identifier& name, juce::Colour colour)
{
    // Kept as hexadecimal text with its alpha, the form that getColourProperty reads back.
    component.getProperties().set (name, colour.toString());
}

void leaveKeysToHost (juce::Component& control)
{
    // A click then leaves the keyboard focus where it was. Children of the control keep their own
    // setting.
    control.setWantsKeyboardFocus (false);
}

void setKnobColours (juce::Slider& slider, juce::Colour accent, juce::Colour arcStart, juce::Colour arcEnd)
{
    setColourProperty (slider, "ds_accent", accent);
    setColourProperty (slider, "ds_gradStart", arcStart);
    setColourProperty (slider, "ds_gradEnd", arcEnd);
}

void setButtonAccent (juce::Button& button, juce::Colour accent)
{
    setColourProperty (button, "ds_buttonAccent", accent);
}

void setDarkKeyStyle (juce::Button& button, juce::Colour accent, juce::Colour offText)
{
    button.getProperties().set ("ds_darkKey", true);
    setButtonAccent (button, accent);
    button.setColour (juce::TextButton::textColourOffId, offText);
    button.setColour (juce::TextButton::textColourOnId, juce::Colours::white);
}

void setLabelShadow (juce::Label& label, float strength, juce::Colour colour)
{
    label.getProperties().set ("ds_shadow", strength);
    setColourProperty (label, "ds_shadowColour", colour);
}

void drawTextShadow (juce::Graphics& g, const juce::GlyphArrangement& text, juce::Rectangle<int> room, float strength, juce::Colour colour)
{
    if (strength <= 0.0f || text.getNumGlyphs() == 0)
        return;

    // One even patch: a shadow that follows the letters blurs them at this size.
    constexpr float margin = 4.0f, corner = 4.0f;
    // Surrounds all glyphs without white space, four pixels wider on either side but cut off at
    // the room.
    const auto patch = text.getBoundingBox (0, -1, false).expanded (margin, 0.0f).getIntersection (room.toFloat());
    // Two layers, the upper one half a pixel smaller, give a softer edge: at full strength the
    // inside covers about 59%, as 1 - 0.75 * 0.55. The colour's own alpha is replaced. The text
    // must be drawn afterwards, or this would cover it.
    g.setColour (colour.withAlpha (0.25f * strength));
    g.fillRoundedRectangle (patch, corner);
    g.setColour (colour.withAlpha (0.45f * strength));
    g.fillRoundedRectangle (patch.reduced (0.5f), corner);
}

void styleLcdTextEditor (juce::TextEditor& editor)
{
    const juce::Colour text (0xff8fe0ff);
    editor.setColour (juce::TextEditor::backgroundColourId, juce::Colour (0xff0a2a3a));
    editor.setColour (juce::TextEditor::textColourId, text);
    // The cast picks the overload that takes 0 to 255; a plain int would be ambiguous between that
    // one and the one for floats.
    editor.setColour (juce::TextEditor::outlineColourId, juce::Colours::black.withAlpha ((juce::uint8) 153));
    editor.setColour (juce::TextEditor::focusedOutlineColourId, juce::Colour (0xb232b8ff));
    editor.setColour (juce::TextEditor::highlightColourId, juce::Colour (0x5932b8ff));
    editor.setColour (juce::TextEditor::highlightedTextColourId, juce::Colours::white);
    editor.setColour (juce::CaretComponent::caretColourId, juce::Colour (0xff32b8ff));
    // Setting the colour reaches only text that is inserted later, so what the editor already
    // holds is coloured here.
    editor.applyColourToAllText (text);
}

//==============================================================================
std::array<juce::Colour, 4> deriveAccentColours (juce::Colour base)
{
    const float hue = base.getHue(), saturation = base.getSaturation(), brightness = base.getBrightness();

    const auto companion = [hue] (float hueShift, float newSaturation, float newBrightness) {
        const float shifted = hue + hueShift;
        // Taking away the floor wraps the hue in both directions: 1.24 becomes 0.24 and -0.05
        // becomes 0.95. Saturation and brightness need only an upper limit, as no factor or offset
        // below takes them under zero.
        return juce::Colour::fromHSV (
            shifted - std::floor (shifted), juce::jmin (1.0f, newSaturation), juce::jmin (1.0f, newBrightness), 1.0f);
    };

    // A grey base gives three grey companions, and only the fourth gains a little colour by its
    // added saturation. From black, the third stays black while the others are lifted.
    return { companion (0.44f, saturation * 0.65f, brightness + 0.25f),
             companion (0.15f, saturation * 0.75f, brightness + 0.35f),
             companion (-0.15f, saturation * 0.85f, brightness * 0.9f),
             companion (0.3f, saturation + 0.15f, brightness + 0.2f) };
}

} // namespace halcyne
