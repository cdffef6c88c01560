// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/overlays/SynthConfigPanel.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "theme/ControlStyles.h"
#include "theme/HardwareDrawing.h"

namespace halcyne
{

namespace
{
using Place = juce::Rectangle<int>;

// Builds the controls of the configuration dialog at fixed places and ties each to its source by a
// function that reads and one that writes. The combo boxes all go through addBox(): addChoiceBox()
// ties one to a single parameter, the background box joins two parameters in one list, and the box
// for the global voices works on GlobalSettings instead of the patch. The readers are handed to
// controls.follow() and never write. paint() adds frames and labels from the same columns and
// rows, so a control and its label move together.
constexpr int labelColumn = 26, globalColumn = 118, presetColumn = 256;
constexpr int bendRow = 51, headingRow = 375, voicesRow = 399, backgroundRow = 429, modPanelRow = 459;

Place cell (int column, int row)
{
    return { column, row, 130, 22 };
}
} // namespace

SynthConfigPanel::SynthConfigPanel (SynthPanelContext& c) : context (c)
{
    auto& curve = controls.add<VelocityCurveEditor> (context.parameters);
    curve.setTooltip ("Drag to bend the response: concave (soft hits boosted) / linear / convex (only hard hits reach the top).");
    curve.setTopLeftPosition (100, 144);

    addBendRangeField();
    addGlobalVoicesBox();
    addBackgroundBox();
    addChoiceBox ("synth_voice_cap",
                  cell (presetColumn, voicesRow),
                  "Override polyphony for THIS preset only. 'Use global' follows the global default and is saved with the preset.");
    addChoiceBox ("synth_mod_panel",
                  cell (presetColumn, modPanelRow),
                  "Override the modulation strip visibility for THIS preset only. 'Use global' follows the global default.");
    setSize (440, 512);
}

void SynthConfigPanel::addBendRangeField()
{
    const auto range = context.parameters["synth_mpe_bend_range"];
    auto& field = controls.add<juce::TextEditor>();
    // Shared by the refresh and by the end of typing. The text is set without a change message.
    const auto show = [&field, range] { field.setText (juce::String (range.getIndex()), false); };

    field.setWantsKeyboardFocus (true);
    field.setJustification (juce::Justification::centred);
    field.setInputRestrictions (2, "0123456789");
    field.setEscapeAndReturnKeysConsumed (false); // they close the dialog
    field.setTooltip ("MPE per-note (member channel) pitch bend range, in semitones. Lower values (e.g. 2) give subtle per-note bends; "
                      "48 is the full MPE range.");
    field.setBounds (98, bendRow, 54, 20);
    styleLcdTextEditor (field);
    controls.follow (show);

    // Return and the loss of focus both commit. When one follows the other, the second finds text
    // and parameter equal and writes nothing. An emptied field counts as 0. Showing the value
    // again afterwards tidies what was typed, so that "07" becomes "7", and displays what the
    // parameter really holds.
    field.onReturnKey = field.onFocusLost = [&field, range, show] {
        if (const int typed = field.getText().getIntValue(); typed != range.getIndex())
            range.setIndex (typed);

        show();
    };
}

void SynthConfigPanel::addGlobalVoicesBox()
{
    auto& settings = GlobalSettings::instance (context.processor.getEdition());
    const juce::StringArray counts { "Mono", "2", "4", "6", "8", "12", "16", "24", "32" };

    addBox (
        counts,
        cell (globalColumn, voicesRow),
        "Default polyphony for new presets and new plug-in instances. Lower it on a slower machine. Remembered between sessions.",
        [&settings, counts] {
            // One voice is listed as "Mono", so 1 has to be mapped to item 0 by hand, while 8 is
            // found as item 4. A stored count that isn't in the list, such as 10, is displayed as
            // 16 but stays stored as it is.
            const int item = settings.getVoiceCap() == 1 ? 0 : counts.indexOf (juce::String (settings.getVoiceCap()));
            return item >= 0 ? item : counts.indexOf ("16");
        },
        [&settings, counts] (int item) { settings.setVoiceCap (item == 0 ? 1 : counts[item].getIntValue()); });
}

/** The last of the modes, "Photo", gives way to the sets of photos. */
void SynthConfigPanel::addBackgroundBox()
{
    const auto mode = context.parameters["synth_bg_mode"], photoSet = context.parameters["synth_bg_photoset"];
    // Both the index of the last mode and the number of items that stand before the photo sets,
    // which is why it serves as the offset in both directions.
    const int photo = mode.getChoices().size() - 1;
    auto items = mode.getChoices();
    items.remove (photo);
    items.addArray (photoSet.getChoices());

    addBox (
        items,
        cell (presetColumn, backgroundRow),
        "Override the background for THIS preset only. 'Use global' follows the global default.",
        [=] { return mode.getIndex() < photo ? mode.getIndex() : photo + photoSet.getIndex(); },
        [=] (int item) {
            // With four modes, photo is 3: item 5 becomes mode 3 with photo set 2, and reads back
            // as 3 + 2 = 5. Item 1 becomes mode 1, and the photo set returns to its first entry.
            mode.setIndex (juce::jmin (item, photo));
            photoSet.setIndex (juce::jmax (0, item - photo));
        });
}

void SynthConfigPanel::addChoiceBox (const juce::String& id, Place place, const char* tooltip)
{
    const auto choice = context.parameters[id];
    addBox (
        choice.getChoices(), place, tooltip, [choice] { return choice.getIndex(); }, [choice] (int item) { choice.setIndex (item); });
}

void SynthConfigPanel::addBox (
    const juce::StringArray& items, Place place, const char* tooltip, std::function<int()> read, std::function<void (int)> write)
{
    auto& box = controls.add<juce::ComboBox>();
    context.theme.styleLcdComboBox (box);
    // The ids start at 1 because a combo box keeps 0 for "nothing selected". Reading and writing
    // use the index, which starts at 0.
    box.addItemList (items, 1);
    box.setTooltip (tooltip);
    box.setBounds (place);
    box.onChange = [&box, write = std::move (write)] { write (box.getSelectedItemIndex()); };
    // With a notification, each refresh would write back what it had just read, and a voice count
    // of 10 that is displayed as 16 would be overwritten.
    controls.follow ([&box, read = std::move (read)] { box.setSelectedItemIndex (read(), juce::dontSendNotification); });
}

void SynthConfigPanel::paint (juce::Graphics& g)
{
    constexpr float titleInset = 12.0f;
    const auto left = juce::Justification::centredLeft;

    drawInsetPanel (g, { 14, 14, 412, 80 }, "MPE PITCH BEND", titleInset);
    drawInsetPanel (g, { 14, 106, 412, 224 }, "VELOCITY RESPONSE", titleInset);
    drawInsetPanel (g, { 14, 342, 412, 156 }, "PERFORMANCE & DISPLAY", titleInset);

    g.setColour (synthColours::caption);
    g.setFont (juce::FontOptions (13.0f));
    // The label is two pixels higher than the field and starts one above it, so both have their
    // middle at 61.
    g.drawText ("Range:", cell (labelColumn, bendRow - 1), left);
    g.drawText ("semitones", cell (160, bendRow - 1), left);
    g.drawText ("Voices", cell (labelColumn, voicesRow), left);
    g.drawText ("Background", cell (labelColumn, backgroundRow), left);
    g.drawText ("Mod panel", cell (labelColumn, modPanelRow), left);

    g.setColour (synthColours::caption.withAlpha (0.7f));
    g.setFont (synthPanel::makeBoldFont (10.5f));
    g.drawText ("GLOBAL DEFAULT", cell (globalColumn, headingRow), left);
    g.drawText ("THIS PRESET", cell (presetColumn, headingRow), left);

    g.setColour (synthColours::caption.withAlpha (0.45f));
    g.setFont (juce::FontOptions (11.0f));

    // These two rows have no box in the global column, so a note takes its place.
    for (const int row : { backgroundRow, modPanelRow })
        g.drawText ("set in the preset strip cog", cell (globalColumn, row), left);
}

} // namespace halcyne
