// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/exciter/ExciterPanel.h"

#include "engines/dynamics/exciter/ExciterColours.h"
#include "engines/dynamics/exciter/ExciterTransformer.h"
#include "resources/Pictures.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/DrawingBasics.h"

namespace halcyne
{

namespace
{
// Builds the exciter's knobs, toggles, labels and activity display, places them and paints the
// picture behind them. The knobs come back as columns of rows, and their places in those lists
// become the grid cells in placeControls, so reordering them here moves them on the panel. Columns
// may differ in length. Painting keeps a copy of the picture at the screen's resolution and draws
// the title over it.
std::vector<std::vector<PanelControls::Knob>> addKnobs (PanelControls& controls)
{
    const auto percent = [&] (const char* key, const char* label, const char* tooltip = "") {
        return controls.addKnob (key, label, tooltip).withFormat ("%", 0);
    };

    return { { controls.addKnob ("low_tune", "LOW TUNE"), percent ("low_amount", "LOW AMOUNT"), percent ("low_shape", "LOW SHAPE") },
             { percent ("clarity", "CLARITY", "Adds air above 1.2 kHz: a little sparkle and more of the width already there"),
               percent ("demud", "DE-MUD") },
             { controls.addKnob ("high_tune", "HIGH TUNE"),
               percent ("high_amount", "HIGH AMOUNT"),
               percent ("character", "CHARACTER", "Clean at the left, Warm in the middle, Bright at the right") },
             { percent ("amount", "AMOUNT"),
               controls.addKnob ("drive", "DRIVE", "How hard the high section drives the harmonic generator"),
               controls.addKnob ("output", "OUTPUT", "Final output level") } };
}
} // namespace

ExciterPanel::ExciterPanel (const Context& context, const ExciterTransformer& engine)
    : EnginePanel (context, {}),
      columns (addKnobs (controls)),
      autoGain (controls.addToggle ("auto_gain", {}, "AUTO GAIN: keeps the processed sound as loud as the bypassed sound")),
      listen (controls.addToggle ("listen_added", {}, "LISTEN ADDED: plays only what the exciter is adding")),
      autoGainLabel (controls.addLabel ("AUTO")),
      listenLabel (controls.addLabel ("LISTEN")),
      activity (theme, engine.getCore().getDisplay()),
      picture (loadPicture (resources::pictures::exciterPanel))
{
    // The columns hold their knobs as const, yet the slider each one refers to can still be given
    // a colour.
    for (const auto& column : columns)
        for (const auto& knob : column)
            setColourProperty (knob.slider, "ds_gradMid", exciterColours::clarity);

    // A label's usual border would take 10 of the 37 pixels of width that placeControls gives it,
    // and leave little room for the word.
    for (auto* label : { &autoGainLabel, &listenLabel })
        label->setBorderSize ({});

    addAndMakeVisible (activity);
}

void ExciterPanel::placeControls()
{
    for (size_t column = 0; column < columns.size(); ++column)
        for (size_t row = 0; row < columns[column].size(); ++row)
            columns[column][row].setBounds (cell ((double) column, (int) row));

    // Each label is centred under its toggle to within half a pixel: 95 + 9 is 104, and 86 + 18.5
    // is 104.5.
    autoGain.setBounds (95, 173, 18, 18);
    autoGainLabel.setBounds (86, 193, 37, 12);
    listen.setBounds (132, 173, 18, 18);
    listenLabel.setBounds (123, 193, 37, 12);
    activity.setBounds (326, 48, 154, 172);
}

void ExciterPanel::paint (juce::Graphics& g)
{
    // Physical pixels, not logical ones: at a display scale of 2 the picture is made twice as wide
    // and high, and stays sharp.
    const auto pixels = (getLocalBounds().toFloat() * g.getInternalContext().getPhysicalPixelScaleFactor()).toNearestInt();

    // High-quality resampling is slow, so it runs again only after a change of size or scale. A
    // picture that failed to load, or an empty panel, is left alone.
    if (picture.isValid() && ! pixels.isEmpty() && scaledPicture.getBounds() != pixels)
        scaledPicture = picture.rescaled (pixels.getWidth(), pixels.getHeight(), juce::Graphics::highResamplingQuality);

    juce::Path outline;
    outline.addRoundedRectangle (getLocalBounds(), 6.0f);
    // The clip stays in force for the rest of the painting, so the white, the picture and the
    // title are all cut at the rounded corners.
    g.reduceClipRegion (outline);
    g.fillAll (juce::Colours::white);
    g.drawImage (scaledPicture, getLocalBounds().toFloat());

    g.setColour (theme.getPaletteColour (DesignSystem::titleText));
    g.setFont (theme.getMediumFont14());
    g.drawText ("EXCITER", getLocalBounds().removeFromTop (headerHeight), juce::Justification::centred);
}

} // namespace halcyne
