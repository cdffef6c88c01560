// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/DisplayCorner.h"

#include "synth/engine/SynthSource.h"

namespace halcyne
{

namespace
{
// Creates the four keys of the display's corner inside the control set and keeps references to
// them, so the struct owns none of them. Of the four, only the grain view key gets its behaviour
// here: a click flips a flag of the selected oscillator, and a follower registered with the set
// copies that flag back to the key's lit state. place() lays the keys out from the right edge.
template <typename Key>
Key& addIconKey (SynthPanelContext& context, SynthControlSet& set, const char* tooltip)
{
    auto& key = set.add<Key>();
    context.theme.styleToggleButton (key);
    key.setClickingTogglesState (false); // each is lit by what it stands for
    key.setTooltip (tooltip);
    return key;
}
} // namespace

DisplayCorner::DisplayCorner (SynthPanelContext& context, SynthControlSet& set)
    : cogButton (set.add<CogButton>()),
      waveMaxButton (addIconKey<WaveMaxIconButton> (context, set, "Maximise wave display into the visualiser")),
      modRoutesButton (addIconKey<ModIconButton> (context, set, "Show modulation routes")),
      grainViewButton (addIconKey<GrainViewIconButton> (
          context, set, "Grain view: show only the last-played note's grains, or every active grain across all sounding notes"))
{
    grainViewButton.onClick = [&context] {
        // The oscillator is looked up at the time of the click, so one key serves whichever is
        // selected. The flag has to change before the two calls below, which announce the change
        // and refresh the panel.
        auto& showsAllNotes = context.synth.grainViewAllNotes[(size_t) context.selectedOscillator];
        showsAllNotes = ! showsAllNotes;
        context.onPatchChanged();
        context.refreshPanel();
    };

    // Sets the state without a notification, as this only mirrors the flag.
    set.follow ([&context, &key = grainViewButton] {
        key.setVisible (context.getSelectedMode() == OscMode::granular);
        key.setToggleState (context.synth.grainViewAllNotes[(size_t) context.selectedOscillator], juce::dontSendNotification);
    });
}

void DisplayCorner::place (juce::Rectangle<int> display, synthPanel::Scale scale) const
{
    const auto pixels = [&] (float design) { return (int) std::round (design * scale.x); };
    auto row = display.reduced (pixels (6.0f)).removeFromTop (pixels (20.0f));

    for (auto* key : std::initializer_list<juce::Component*> { &cogButton, &waveMaxButton, &modRoutesButton, &grainViewButton })
    {
        // As wide as the row is high, so the keys are square; the first in the list ends up
        // furthest right.
        key->setBounds (row.removeFromRight (row.getHeight()));
        row.removeFromRight (pixels (4.0f));
    }
}

} // namespace halcyne
