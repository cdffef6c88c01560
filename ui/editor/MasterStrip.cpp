// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/MasterStrip.h"

#include "processor/audio/Meters.h"
#include "resources/Pictures.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Lays out and paints a strip with meters at both ends, four knobs, a logo and an overload lamp.
// The constructor ties each knob to its parameter; resized() places knobs and meters, and paint()
// takes the positions of labels and logo from the knobs, so it relies on that layout. tick() feeds
// the meters and fades the lamp, repainting just the lamp's area. Lengths pass through scaled(),
// which shrinks them with the height and rounds down.
const juce::Colour compressorColour { 0xffcc7733 };
const juce::Colour lampColour { 0xffff2828 };

// Lengths at the strip's full height.
constexpr int margin = 8;
constexpr int gap = 4;
constexpr int labelWidth = 20;
constexpr int meterWidth = 100;
constexpr int meterHeight = 6;
constexpr int knobSize = 26;
constexpr int compressorLabelWidth = 38;
constexpr int haloSize = 3;
} // namespace

MasterStrip::MasterStrip (DesignSystem& themeToUse, juce::AudioProcessorValueTreeState& tree, Meters& metersToShow)
    : theme (themeToUse), meters (metersToShow)
{
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    setUpKnob (inputGain, tree, { "global_inputGain", accent, "Master input gain (dB)", "dB", 1 });
    setUpKnob (outputLevel, tree, { "global_outputLevel", accent, "Master output level (dB)", "dB", 1 });
    setUpKnob (threshold, tree, { "global_compThreshold", compressorColour, "Compressor threshold (dB)", "dB", 1 });
    setUpKnob (ratio, tree, { "global_compRatio", compressorColour, "Compressor ratio (0% = off, 100% = 20:1)", "%", 0 });

    addAndMakeVisible (inputMeter);
    addAndMakeVisible (outputMeter);

    // The picture is optional: without it the logo stays invalid and paintLogo() draws nothing.
    if (const auto file = resources::find (resources::pictures::footerLogo))
        logo = juce::ImageFileFormat::loadFrom (file.data, file.size);

    // Holds because paint() starts by filling the whole strip.
    setOpaque (true);
}

void MasterStrip::setUpKnob (Knob& knob, juce::AudioProcessorValueTreeState& tree, const KnobStyle& style)
{
    theme.styleRotaryKnob (knob.slider, style.colour, style.colour, style.colour, style.tooltip);
    // The parameter must exist in the tree, since the pointer is dereferenced unchecked. Knob
    // declares the attachment after the slider, so it is destroyed first.
    knob.attachment = std::make_unique<HostAttachment> (*tree.getParameter (style.parameterId), knob.slider);
    setSliderValueFormat (knob.slider, style.unit, style.decimals);
    addAndMakeVisible (knob.slider);
}

//==============================================================================
void MasterStrip::resized()
{
    const int size = scaled (knobSize);
    // At full height this is 8 + 8 + 20 + 100 = 136: margin, label, gap, meter and another gap,
    // after which the input knob begins.
    const int sideWidth = scaled (margin) + 2 * scaled (gap) + scaled (labelWidth) + scaled (meterWidth);
    const auto place = [&] (Knob& knob, int x) { knob.slider.setBounds (x, (getHeight() - size) / 2, size, size); };

    // The right side is worked out inwards from the edge. It takes one margin more than the left,
    // for the lamp between meter and label.
    const int output = getWidth() - sideWidth - scaled (gap) - scaled (margin) - size;
    const int compression = output - scaled (gap) - size;
    place (inputGain, sideWidth);
    place (outputLevel, output);
    place (ratio, compression);
    // Leaves room for the ratio's label, with a gap on either side of it.
    place (threshold, compression - 2 * scaled (gap) - scaled (compressorLabelWidth) - size);

    const juce::Rectangle<int> meter (scaled (margin) + scaled (labelWidth) + scaled (gap),
                                      (getHeight() - scaled (meterHeight)) / 2,
                                      scaled (meterWidth),
                                      scaled (meterHeight));
    inputMeter.setMeterBounds (meter);
    outputMeter.setMeterBounds (meter.withX (getWidth() - sideWidth - scaled (margin)));
}

juce::Rectangle<int> MasterStrip::getLampArea() const
{
    const int size = scaled (margin);
    // At full height the lamp starts 40 from the right edge and ends 32 from it, 4 clear of both
    // the meter and the label.
    return { getWidth() - 2 * scaled (margin) - scaled (gap) - scaled (labelWidth), (getHeight() - size) / 2, size, size };
}

void MasterStrip::paint (juce::Graphics& g)
{
    constexpr float smallestFont = 7.0f;
    constexpr float fontScale = 1.3f;

    // The width is scaled in here, whereas x has to be scaled by the caller.
    const auto drawLabel = [&] (const char* text, int x, int width, juce::Justification justification) {
        g.drawText (text, x, 0, scaled (width), getHeight(), justification, false);
    };

    g.fillAll (juce::Colours::black);
    // The floor applies before the scale: at full height the size is 1.3 * 8 = 10.4, at a height
    // of 28 it is 1.3 * 7 = 9.1 instead of 8.3.
    g.setFont (theme.getMediumFont (fontScale * juce::jmax (smallestFont, 8.0f * (float) getHeight() / (float) fullHeight)));

    g.setColour (juce::Colour (0x80ffffff));
    drawLabel ("IN", scaled (margin), labelWidth, juce::Justification::centredLeft);
    drawLabel ("OUT", getWidth() - scaled (labelWidth) - scaled (margin), labelWidth, juce::Justification::centredRight);

    g.setColour (compressorColour);

    for (const auto& [knob, text] : { std::pair { &threshold, "THRESH" }, { &ratio, "COMPR" } })
        drawLabel (text,
                   knob->slider.getX() - scaled (gap) - scaled (compressorLabelWidth),
                   compressorLabelWidth,
                   juce::Justification::centredRight);

    paintLamp (g);
    paintLogo (g);
}

void MasterStrip::paintLamp (juce::Graphics& g) const
{
    const auto area = getLampArea().toFloat();

    // The halo goes out before the lamp does, after some 21 ticks of fading.
    if (overloadFlash > 0.1f)
    {
        g.setColour (lampColour.withAlpha (0.35f * overloadFlash));
        g.fillEllipse (area.expanded ((float) scaled (haloSize)));
    }

    g.setColour (juce::Colour (0xff301010).interpolatedWith (lampColour, overloadFlash));
    g.fillEllipse (area);
}

void MasterStrip::paintLogo (juce::Graphics& g) const
{
    const int left = inputGain.slider.getRight() + scaled (gap);
    // The logo's space ends one gap before the threshold's label.
    const int right = threshold.slider.getX() - 2 * scaled (gap) - scaled (compressorLabelWidth);
    constexpr int narrowestSpan = 11;

    if (! logo.isValid() || right - left < narrowestSpan)
        return;

    const int height = juce::jmin (getHeight() - 4, scaled (22));
    // Keeps the proportions: a picture of 300 by 100 at a height of 22 becomes 66 wide.
    // Multiplying first avoids losing the fraction too early.
    const int width = logo.getWidth() * height / logo.getHeight();
    const int centred = (getWidth() - width) / 2;
    // The middle of the strip is preferred; if the logo would touch a neighbour there, it goes to
    // the middle of the free span.
    const bool fits = centred >= left && centred + width <= right;

    // Images are drawn with the opacity of the current colour, so it is set to full first.
    g.setOpacity (1.0f);
    g.drawImage (logo,
                 juce::Rectangle<int> (fits ? centred : left + (right - left - width) / 2, (getHeight() - height) / 2, width, height)
                     .toFloat());
}

//==============================================================================
void MasterStrip::tick()
{
    constexpr float fadePerTick = 0.9f;
    constexpr float dark = 0.005f;

    inputMeter.setLevel (meters.input.getPeak (0));
    outputMeter.setLevel (meters.output.getPeak (0));

    // Reads and resets the flag in one step, so a trip lights the lamp once.
    const bool hasTripped = meters.limiterTripped.exchange (0.0f) >= 0.5f;

    // A dark lamp needs no repaint; the meters have been updated by now.
    if (! hasTripped && overloadFlash <= 0.0f)
        return;

    overloadFlash = hasTripped ? 1.0f : overloadFlash * fadePerTick;

    // Multiplying alone would never reach zero and the lamp would be repainted for ever. From 1,
    // this ends the fade on the 51st tick.
    if (overloadFlash < dark)
        overloadFlash = 0.0f;

    // One more than the halo, to take in its smoothed edge.
    repaint (getLampArea().expanded (scaled (haloSize) + 1));
}

} // namespace halcyne
