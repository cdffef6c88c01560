// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/bitfold/BitfoldPanel.h"

namespace halcyne
{

namespace
{
// Builds four knobs and a key, and renames the key and the first three knobs from a table of
// modes. A click only sends the next mode to the bound parameter. The names change in the callback
// given to the binding, which also keeps the index from which the next click counts.
struct KnobTexts
{
    const char *label, *tooltip;
};

struct ModeTexts
{
    const char* name;
    KnobTexts knobs[3];
};

// The rows follow the order of BitfoldShaper::Mode, and the texts in a row follow the first three
// knobs: amount, shape, extra.
constexpr ModeTexts modeTexts[] {
    { "FOLD",
      { { "DRIVE", "Wavefolder input drive" },
        { "STAGES", "Number of cascaded fold stages (1-4)" },
        { "SYMMETRY", "DC offset for asymmetric fold (centred = pure odd harmonics)" } } },
    { "CRUSH",
      { { "BITS", "Bit depth, 16 (transparent) to 1 (square)" },
        { "DITHER", "TPDF dither amount" },
        { "NOISE", "Noise shaping  -  off, 1st-order, or 2nd-order" } } },
    { "REDUCE",
      { { "RATE", "Effective sample rate, 100 Hz to actual sample rate" },
        { "SMOOTH", "Sample-and-hold to cubic-Hermite interpolation crossfade" },
        { "JITTER", "Sampling clock jitter for vintage DAC instability" } } },
};

constexpr int numModes = (int) std::size (modeTexts);
} // namespace

BitfoldPanel::BitfoldPanel (const Context& context)
    : EnginePanel (
        context,
        { .title = "BITFOLD", .accent = context.engine.getSecondaryColour(), .accentEnd = context.engine.getTertiaryColour() }),
      knobs { controls.addKnob ("amount", {}),
              controls.addKnob ("shape", {}),
              controls.addKnob ("extra", {}),
              controls.addKnob ("tone", "TONE") },
      modeKey (controls.addKey ({}, "FOLD wavefolder  |  CRUSH bit-reduce  |  REDUCE sample-rate", {}))
{
    for (const auto& knob : knobs)
        knob.withFormat ("%", 0);

    const auto setMode = controls.bind ("mode", [this] (float value) { updateModeLabels (juce::roundToInt (value)); });
    // Wraps after the last mode: from 2, (2 + 1) % 3 gives 0. setMode is copied into the click,
    // which outlives this constructor.
    modeKey.onClick = [this, setMode] { setMode ((float) ((mode + 1) % numModes)); };
}

void BitfoldPanel::updateModeLabels (int newMode)
{
    // The mode indexes the table, so it is held within 0 to 2.
    mode = std::clamp (newMode, 0, numModes - 1);
    const auto& texts = modeTexts[mode];
    modeKey.setButtonText (texts.name);

    // Three texts to a mode, so the fourth knob keeps its TONE.
    for (size_t i = 0; i < std::size (texts.knobs); ++i)
    {
        knobs[i].label.setText (texts.knobs[i].label, juce::dontSendNotification);
        knobs[i].slider.setTooltip (texts.knobs[i].tooltip);
    }
}

void BitfoldPanel::placeControls()
{
    modeKey.setBounds (8, 88, 70, 22);

    for (int i = 0; i < (int) knobs.size(); ++i)
        knobs[(size_t) i].setBounds (cell (1 + i % 2, i / 2));
}

} // namespace halcyne
