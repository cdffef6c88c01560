// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/EngineStripEntry.h"

#include "plugin/panels/PanelFiles.h"
#include "processor/TransformerProcessor.h"
#include "state/PresetLibrary.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

namespace
{
// Shows one engine of a layer: its panel, the panel of its modifier source if there is one, and a
// column with the replace and bypass keys and the mix and level knobs. Choices in the boxes and on
// the bypass key are passed on to the processor, and the key is then set from what it reports.
// Both combo boxes encode a position in their item ids, so the code that fills a box and the code
// that reads it must agree on the offsets. Lists are filled and selections set without
// notification, so showing a state does not start a change.
constexpr int noSubPresetId = 1;
// Id 0 means in JUCE that nothing is selected, so 1 is the first id free for an item and the
// presets follow from 2.
constexpr int firstSubPresetId = 2;

constexpr int firstModifierId = 1;
// Ids below 100 stand for the fixed kinds of modifier and ids from 100 for layers, which is how
// chooseModifier tells them apart.
constexpr int firstModifierLayerId = 100;

const juce::Colour bypassAccent { 0xffe2964a };
const juce::Colour darkKeyText { 0xffd0d6de };

/** Mix and level stand in the pool as 0..1; the knobs show them in their own units. */
ParameterBindings makeBindings (const TransformerProcessor& processor, const EngineStripEntry::Place& place)
{
    return { { "mix",
               processor.getEngineMixParamId (place.layer, place.slot),
               true,
               { .id = "_mix", .description = "Wet/dry blend", .maxValue = 100.0f, .defaultValue = 50.0f } },
             { "level",
               processor.getEngineLevelParamId (place.layer, place.slot),
               true,
               { .id = "_level", .description = "Output level", .minValue = -24.0f, .maxValue = 24.0f } } };
}
} // namespace

juce::String formatLayerEngineLevel (double decibels)
{
    // The lowest 0.245 dB of the knob's range from -24 to 24 reads OFF: -23.8 does, -23.7 is shown
    // as a number.
    constexpr double silentBelow = -23.755;
    return decibels <= silentBelow ? juce::String ("OFF") : formatValue (decibels, 1, "dB");
}

// Members are initialised in the order of their declaration, whatever the order here, so the class
// must declare controls before mix and level, which it makes, and place before the panels.
EngineStripEntry::EngineStripEntry (TransformerProcessor& p, DesignSystem& t, const PresetLibrary* subPresets, Place where)
    : processor (p),
      theme (t),
      library (subPresets),
      place (where),
      engineAddress (processor.getEngine (place.layer, place.slot)),
      panel (processor.createEnginePanel (place.layer, place.slot, theme)),
      modifierPanel (createSourcePanel (processor, theme, { place.layer, place.slot })),
      controls (*this, theme, processor.getParameterTree(), makeBindings (processor, place), getColumnColours (theme)),
      mix (controls.addKnob ("mix", "MIX")),
      level (controls.addKnob ("level", "LEVEL"))
{
    for (auto* component : std::initializer_list<juce::Component*> { panel.get(), modifierPanel.get() })
    {
        if (component == nullptr)
            continue;

        addAndMakeVisible (component);
        // The preset and modifier boxes lie on top of the engine panel, so the panels go behind
        // everything else.
        component->toBack();
        component->addMouseListener (this, true); // a click on a knob selects the engine too
    }

    if (panel != nullptr)
    {
        panel->slotIndex = place.slot;
        panel->layerEngineCount = processor.getNumEngines (place.layer);
        panel->headerColour = theme.getPaletteColour (DesignSystem::titleText);
    }

    // A null panel makes the cast null as well, so it needs no check of its own. Loads that the
    // panel runs through asUndoStep can be undone, and a loaded file marks the state as changed.
    if (auto* target = dynamic_cast<FileDropTarget*> (panel.get()))
    {
        target->onFileLoaded = [this] { processor.markDirty(); };
        target->asUndoStep = [this] (const auto& load) { return processor.editUndoably (load); };
    }

    if (auto* hooks = dynamic_cast<SourcePanelHooks*> (modifierPanel.get()))
        hooks->onChanged = [this] { processor.markDirty(); };

    styleColumnKnob (mix);
    styleColumnKnob (level);
    setSliderValueFormat (mix.slider, "%", 1);
    setSliderValueFormat (level.slider, "dB", 1);
    level.slider.getProperties().set ("ds_hasRemap", true);
    level.slider.textFromValueFunction = formatLayerEngineLevel;

    setBufferedToImage (true);
    setUpCombo (presetBox);
    refreshSubPresets (processor.getPresetManager().getCurrent().name);
    presetBox.onChange = [this] { loadSubPreset(); };

    setUpKey (replaceButton, theme.getPaletteColour (DesignSystem::themeAccent));
    // Looked up at the click, so onReplace may be set after construction or left empty.
    replaceButton.onClick = [this] { juce::NullCheckedInvocation::invoke (onReplace); };

    setUpKey (bypassButton, bypassAccent);
    showBypass();
    bypassButton.onClick = [this] {
        processor.setEngineMuted (place.layer, place.slot, ! processor.isEngineMuted (place.layer, place.slot));
        showBypass();
    };

    if (processor.engineAcceptsModifier (place.layer, place.slot))
    {
        // Exists only for engines that accept a modifier; resized checks it for null, while
        // fillModifierBox and chooseModifier rely on it. populate fills the list again, because
        // the number of layers and the room for a sample can change.
        modifierBox = std::make_unique<DynamicModSourceCombo>();
        setUpCombo (*modifierBox);
        fillModifierBox();
        modifierBox->populate = [this] { fillModifierBox(); };
        modifierBox->onChange = [this] { chooseModifier(); };
    }
}

EngineStripEntry::~EngineStripEntry() = default;

PanelControls::Colours EngineStripEntry::getColumnColours (const DesignSystem& theme)
{
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    return { accent, accent, accent };
}

void EngineStripEntry::styleColumnKnob (const PanelControls::Knob& knob)
{
    knob.slider.getProperties().set ("ds_whiteTicks", true);
    knob.label.setColour (juce::Label::textColourId, juce::Colours::white);
}

void EngineStripEntry::setUpCombo (juce::ComboBox& box)
{
    theme.styleComboBox (box);
    box.setColour (juce::ComboBox::backgroundColourId, theme.getPaletteColour (DesignSystem::lightSurface).withAlpha (0.3f));
    box.setColour (juce::ComboBox::outlineColourId, theme.getPaletteColour (DesignSystem::outline).withAlpha (0.5f));
    addAndMakeVisible (box);
}

void EngineStripEntry::setUpKey (juce::TextButton& key, juce::Colour accent)
{
    theme.setButtonStyle (key, ButtonStyle::tinted);
    setDarkKeyStyle (key, accent, darkKeyText);
    addAndMakeVisible (key);
}

//==============================================================================
int EngineStripEntry::getPreferredWidth() const
{
    // Without an engine only the modifier panel and the control column count.
    const auto* engine = processor.getEngine (place.layer, place.slot);
    return (engine != nullptr ? engine->getPanelWidth() : 0) + (modifierPanel != nullptr ? modifierPanel->getWidth() : 0)
           + controlColumnWidth;
}

void EngineStripEntry::resized()
{
    // Cut from right to left: first the control column, then the modifier panel at the width it
    // has; the engine panel takes the rest, and the two boxes are placed within that rest too.
    auto area = getLocalBounds();
    const int column = area.removeFromRight (controlColumnWidth).getX();

    if (modifierPanel != nullptr)
        modifierPanel->setBounds (area.removeFromRight (modifierPanel->getWidth()));

    if (panel != nullptr)
        panel->setBounds (area);

    const auto row = area.reduced (8, 0).withHeight (18);
    presetBox.setBounds (row.withY (24 + (panel != nullptr ? panel->getExtraHeight() : 0)));

    // On a narrow panel its text takes two lines, or the layer's number would be cut off.
    constexpr int widthOfOneLine = 110, heightOfTwoLines = 32;

    // A rest of 120 leaves a row of 104 after the 8 pixels on each side, so the box is 32 high;
    // from 126 on it stays at 18.
    if (modifierBox != nullptr)
        modifierBox->setBounds (row.withY (44).withHeight (row.getWidth() < widthOfOneLine ? heightOfTwoLines : row.getHeight()));

    replaceButton.setBounds (column + 33, 4, 20, 20);
    bypassButton.setBounds (column + 33, 28, 20, 18);
    mix.setBounds (column + 21, 106);
    level.setBounds (column + 21, 164);
}

void EngineStripEntry::mouseDown (const juce::MouseEvent& event)
{
    if (onSelected != nullptr)
        onSelected (modifierPanel != nullptr && modifierPanel->getBounds().contains (event.getEventRelativeTo (this).getPosition()));
}

void EngineStripEntry::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    if (event.eventComponent == this) // what it overhears of its panels comes by here anyway
        Component::mouseWheelMove (event, wheel);
}

//==============================================================================
void EngineStripEntry::refreshSubPresets (const juce::String& nameToShow)
{
    presetBox.clear (juce::dontSendNotification);
    presetBox.addItem ("---", noSubPresetId);
    int selected = noSubPresetId;

    if (library != nullptr)
    {
        int id = firstSubPresetId;

        for (const auto& entry : library->libraryEntriesFor (processor.getEngineId (place.layer, place.slot)))
        {
            if (entry->presetName.isNotEmpty())
                presetBox.addItem (entry->presetName, id);

            if (selected == noSubPresetId && entry->presetName == nameToShow)
                selected = id;

            // Counts unnamed entries too, although they are not listed, so that id minus 2 remains
            // the position in the library. With A, an unnamed one and B, the ids are 2 and 4, and
            // B leads loadSubPreset to position 2.
            ++id;
        }
    }

    presetBox.setSelectedId (selected, juce::dontSendNotification);
}

void EngineStripEntry::showSubPreset (int position)
{
    presetBox.setSelectedId (firstSubPresetId + position, juce::dontSendNotification);
    showBypass();
}

void EngineStripEntry::loadSubPreset()
{
    const int position = presetBox.getSelectedId() - firstSubPresetId;
    const auto* entry =
        library != nullptr ? library->libraryEntryAt (processor.getEngineId (place.layer, place.slot), position) : nullptr;

    if (entry == nullptr)
        return;

    // Must come before the new state is applied, or undo would not have the earlier one to return
    // to.
    processor.pushUndoState();
    processor.applyEngineState (place.layer, place.slot, *entry);
    showBypass();
}

void EngineStripEntry::showBypass()
{
    bypassButton.setToggleState (processor.isEngineMuted (place.layer, place.slot), juce::dontSendNotification);
}

void EngineStripEntry::fillModifierBox()
{
    modifierBox->clear (juce::dontSendNotification);

    for (const auto& [type, text] : { std::pair { ModifierType::none, "No Modifier" },
                                      { ModifierType::pluginInput, "Plugin Input" },
                                      { ModifierType::sidechain, "Sidechain" },
                                      { ModifierType::sample, "Sample" } })
        modifierBox->addItem (text, firstModifierId + (int) type);

    for (int i = 0; i < processor.getNumLayers(); ++i)
        modifierBox->addItem ("Layer Output " + juce::String (i + 1), firstModifierLayerId + i);

    const auto type = processor.getEngineModifierSourceType (place.layer, place.slot);
    // When no further sample can be added, the item is disabled, unless a sample is what this
    // engine already uses.
    modifierBox->setItemEnabled (firstModifierId + (int) ModifierType::sample,
                                 type == ModifierType::sample || processor.canAddModifierSample());
    // Layer 2 gives id 102, which is listed as Layer Output 3.
    modifierBox->setSelectedId (type == ModifierType::layerOutput
                                    ? firstModifierLayerId + processor.getEngineModifierSourceLayer (place.layer, place.slot)
                                    : firstModifierId + (int) type,
                                juce::dontSendNotification);
}

void EngineStripEntry::chooseModifier()
{
    const int id = modifierBox->getSelectedId();

    const auto choose = [&] {
        return id >= firstModifierLayerId
                   ? processor.setEngineModifierLayer (place.layer, place.slot, id - firstModifierLayerId)
                   : processor.setEngineModifierSource (place.layer, place.slot, (ModifierType) (id - firstModifierId));
    };

    // Id 0, nothing selected, is ignored. If the edit is refused, the box is filled again and so
    // goes back to the source the processor still reports.
    if (id >= firstModifierId && ! processor.editUndoably (choose))
        fillModifierBox();
}

} // namespace halcyne
