// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/pages/OscillatorPage.h"

namespace halcyne
{

// Gives the oscillator pages their shared layout, captions and title. Derived constructors
// register widgets and captions at design coordinates. resized() and paint() scale these by the
// page's present size, while refresh() updates the controls and then fades each caption to match
// its control.
OscillatorPage::OscillatorPage (SynthPanelContext& c, int index, const juce::String& name)
    : context (c), oscillator (index), title (name + "  -  OSC " + juce::String (index + 1))
{
}

// The caption is centred under the knob and may be wider than it: with x 8 and size 44 it runs
// from -11 to 71.
HCSlider& OscillatorPage::addKnob (const juce::String& suffix, const juce::String& caption, float x, float y, float size)
{
    constexpr float captionWidth = 82.0f;
    auto& knob = put (controls.addKnob (idOf (suffix)), { x, y, size, size });
    addCaption (knob, caption, { x + (size - captionWidth) / 2.0f, y + size + 1.0f, captionWidth, captionHeight });
    return knob;
}

void OscillatorPage::addCaption (const juce::Component& control, const juce::String& text, Place place, juce::Justification justification)
{
    // Only a reference to the control is kept, so the control has to outlive the caption.
    captions.push_back ({ control, text, place, justification });
}

void OscillatorPage::refresh()
{
    // This has to come first, as the captions below read the visibility and enabled state that it
    // brings up to date.
    controls.refresh();

    for (auto& caption : captions)
    {
        const float alpha = ! caption.control.isVisible() ? 0.0f : (caption.control.isEnabled() ? 1.0f : synthPanel::dimmedAlpha);

        // The exchange stores the new alpha and returns the old one, so a tick without a change
        // causes no repaint.
        if (! juce::exactlyEqual (std::exchange (caption.alpha, alpha), alpha))
            repaint();
    }
}

juce::Point<float> OscillatorPage::getScale() const
{
    return { (float) getWidth() / synthPanel::pageArea.getWidth(), (float) getHeight() / synthPanel::pageArea.getHeight() };
}

void OscillatorPage::paint (juce::Graphics& g)
{
    const auto scale = getScale();

    g.setColour (synthPanel::oscillatorColours[(size_t) oscillator]);
    g.setFont (makeTrackedFont (juce::jmax (13.0f * scale.y, 11.0f)));
    g.drawText (title, getLocalBounds().removeFromTop (26), juce::Justification::centred, false);
    g.setFont (makeTrackedFont (juce::jmax (11.0f * scale.y, 9.0f)));

    for (const auto& caption : captions)
    {
        g.setColour (synthColours::caption.withAlpha (caption.alpha));
        g.drawText (caption.text, caption.place * scale, caption.justification, false);
    }
}

void OscillatorPage::resized()
{
    // Always scaled from the design place, so rounding doesn't add up over many resizes.
    for (const auto& [widget, place] : places)
        widget->setBounds ((place * getScale()).toNearestInt());
}

} // namespace halcyne
