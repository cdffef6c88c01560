// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/LayerContentComponent.h"

#include "processor/TransformerProcessor.h"
#include "state/PresetLibrary.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

namespace
{
// Shows the processor's layers as a column of rows, each with a strip of engines, and turns clicks
// in them into edits. The rows are a snapshot: their callbacks hold layer and slot numbers, so
// edit() changes the processor and then posts a rebuild that makes them all anew. Collapsed state,
// scroll positions and focus are carried across that rebuild. getTotalHeight() and resized() share
// the constants below and must be changed together.
constexpr int margin = 8;
constexpr int firstRow = 6;
constexpr int rowGap = 8;
constexpr int addButtonWidth = 140;
constexpr int addButtonHeight = 28;
constexpr int bottomSpace = 54; // holds the button that adds a layer

/** Where the focused engine is after one of its layer has moved. */
int engineAfterMove (int engine, int from, int to) noexcept
{
    // Moving engine 1 to 3 puts engine 2 at 1 and engine 3 at 2; moving 3 to 1 puts 1 at 2 and 2
    // at 3. Engines outside that span keep their index.
    if (engine == from)
        return to;

    if (from < engine && engine <= to)
        return engine - 1;

    return to <= engine && engine < from ? engine + 1 : engine;
}
} // namespace

LayerContentComponent::LayerContentComponent (TransformerProcessor& p, DesignSystem& t, const PresetLibrary* subPresets)
    : processor (p), theme (t), library (subPresets), pickerMenu (t)
{
    theme.setButtonStyle (addLayerButton, ButtonStyle::tinted);
    setDarkKeyStyle (addLayerButton, theme.getPaletteColour (DesignSystem::themeAccent), juce::Colour (0xffd0d6de));
    addLayerButton.onClick = [this] { addLayer(); };
    // Added without being shown, since rebuildLayerStrips() decides whether there is room for
    // another layer.
    addChildComponent (addLayerButton);
    rebuildLayerStrips();
}

LayerContentComponent::~LayerContentComponent() = default;

//==============================================================================
void LayerContentComponent::rebuildLayerStrips()
{
    // Called while the old rows still exist; they are destroyed further down.
    juce::NullCheckedInvocation::invoke (onBeforeRebuild);
    std::vector<RowMemory> memories;

    for (const auto& row : rows)
        memories.push_back ({ row->isCollapsed(), row->viewport.getViewPositionX() });

    rows.clear();
    // Noted here so that refreshSubPresetMenus() doesn't take the preset these rows were built for
    // as a new one.
    presetShown = processor.getPresetManager().getCurrent().name;

    for (int layer = 0; layer < processor.getNumLayers(); ++layer)
    {
        rows.push_back (makeRow (layer));
        addAndMakeVisible (*rows.back());

        // Must precede the sizing below, which adds up the rows' preferred heights. Memories go by
        // index, so a row beyond the old count starts without one.
        if ((size_t) layer < memories.size())
            rows.back()->setCollapsed (memories[(size_t) layer].collapsed);
    }

    addLayerButton.setVisible (processor.canAddLayer());
    setSize (getWidth(), getTotalHeight());
    // setSize() calls resized() just when the size differs, and new rows need their bounds even if
    // the height has stayed the same.
    resized();
    repaint();

    // Scrolling waits for the layout, as a viewport limits its position to the size of its
    // content.
    for (size_t i = 0; i < juce::jmin (rows.size(), memories.size()); ++i)
        rows[i]->viewport.setViewPosition (memories[i].scrollPosition, 0);

    // The new strips know nothing of the focus yet. This doesn't call onFocusChanged, which is for
    // clicks.
    setFocus (focusedLayer, focus);
    juce::NullCheckedInvocation::invoke (onAfterRebuild);
}

std::unique_ptr<LayerRow> LayerContentComponent::makeRow (int layer)
{
    auto row = std::make_unique<LayerRow> (processor, theme, makeStrip (layer), layer);

    // The callback is looked up when painting, so it may be set or replaced after the rows have
    // been made.
    row->paintGlass = [this] (juce::Graphics& g, juce::Component& component, juce::Rectangle<int> area)
    { juce::NullCheckedInvocation::invoke (paintGlass, g, component, area); };
    row->viewport.onScrolled = [this] { juce::NullCheckedInvocation::invoke (onScrolled); };
    row->sourceBox.onSourceChosen = [this, layer] (const LayerSource& source) { applySourceChoice (layer, source); };
    // The row owns this callback, so the plain pointer to it can't outlive it. Collapsing bypasses
    // edit(): it pushes no undo state and rebuilds nothing.
    row->onCollapseToggled = [this, target = row.get()] { setCollapsed (*target, ! target->isCollapsed()); };
    row->onRemove = [this, layer] { edit (true, [=, this] { processor.removeLayer (layer); }); };
    return row;
}

std::unique_ptr<EngineStripContainer> LayerContentComponent::makeStrip (int layer)
{
    auto strip = std::make_unique<EngineStripContainer> (theme, createSourcePanel (processor, theme, { layer }));

    // Entries are added in slot order, which lets showReplaceEngineMenu() find one by its slot.
    for (int slot = 0; slot < processor.getNumEngines (layer); ++slot)
    {
        auto entry = std::make_unique<EngineStripEntry> (processor, theme, library, EngineStripEntry::Place { layer, slot });
        entry->onReplace = [=, this] { showReplaceEngineMenu (layer, slot); };
        strip->addEntry (std::move (entry));
    }

    strip->addEngineButton.setVisible (processor.canAddEngineSlot (layer));
    strip->addEngineButton.onClick = [=, this] { showAddEngineMenu (layer); };
    strip->onEngineSelected = [=, this] (int engine, bool modifierSample)
    { focusByClick (layer, { .engine = engine, .modifierSample = modifierSample }); };
    strip->onMoveEngine = [=, this] (int from, int to) { moveEngine (layer, from, to); };
    strip->onSourceSelected = [=, this] { focusByClick (layer, { .source = true }); };
    return strip;
}

//==============================================================================
void LayerContentComponent::edit (bool isUndoable, const std::function<void()>& change)
{
    juce::NullCheckedInvocation::invoke (onBeforeEdit);

    // The state has to be pushed before the change, or undoing would lead back to the changed
    // patch.
    if (isUndoable)
        processor.pushUndoState();

    // Runs before edit() returns, so callers may pass a lambda that captures their locals by
    // reference.
    change();

    // The control that caused this belongs to a row and is still in its callback.
    juce::MessageManager::callAsync (
        [safeThis = juce::Component::SafePointer (this)]
        {
            // The component may have been deleted by the time the message arrives.
            if (safeThis != nullptr)
                safeThis->rebuildLayerStrips();
        });
}

void LayerContentComponent::applySourceChoice (int layer, const LayerSource& source)
{
    edit (false, [&] { processor.setLayerSourceWithDefaults (layer, source); });
}

void LayerContentComponent::moveEngine (int layer, int from, int to)
{
    edit (true, [=, this] { processor.moveEngine (layer, from, to); });

    // The rebuild is still waiting in the message queue, so it will apply the corrected index.
    if (layer == focusedLayer)
        focus.engine = engineAfterMove (focus.engine, from, to);
}

void LayerContentComponent::showAddEngineMenu (int layer)
{
    pickerMenu.showToAdd (
        rows[(size_t) layer]->getStrip().addEngineButton,
        [=, this] (const juce::String& id) { return processor.canAddEngine (layer, id); },
        [=, this] (const juce::String& id) { edit (true, [&] { processor.addEngine (layer, id); }); });
}

void LayerContentComponent::showReplaceEngineMenu (int layer, int slot)
{
    // An instrument's layer may lose its last engine; otherwise one has to remain.
    const bool canDelete = processor.isInstrument() || processor.getNumEngines (layer) > 1;
    pickerMenu.showToReplace (
        *rows[(size_t) layer]->getStrip().getEntries()[(size_t) slot],
        canDelete,
        [=, this] (const juce::String& id) { edit (true, [&] { processor.replaceEngine (layer, slot, id); }); },
        [=, this] { edit (true, [=, this] { processor.removeEngine (layer, slot); }); });
}

void LayerContentComponent::addLayer()
{
    edit (true,
          [this]
          {
              const int layer = processor.addLayer();

              // A negative number means that no layer was added. Outside an instrument a new layer
              // gets an engine at once, in line with the rule for deleting.
              if (layer >= 0 && ! processor.isInstrument())
                  processor.addEngine (layer, "lpf");
          });
}

//==============================================================================
void LayerContentComponent::setFocus (int layer, const EngineStripContainer::Focus& newFocus)
{
    focusedLayer = layer;
    focus = newFocus;

    // Rows of other layers get an empty focus, which clears what they showed before.
    for (const auto& row : rows)
        row->getStrip().setFocus (row->getLayer() == focusedLayer ? focus : EngineStripContainer::Focus {});
}

void LayerContentComponent::focusByClick (int layer, const EngineStripContainer::Focus& newFocus)
{
    setFocus (layer, newFocus);
    juce::NullCheckedInvocation::invoke (onFocusChanged);
}

void LayerContentComponent::refreshSubPresetMenus()
{
    const auto current = processor.getPresetManager().getCurrent().name;
    // Stores the new name and compares the old one with it, so a change of preset is noticed once.
    // The entries then show that preset's name; otherwise each keeps its own.
    const bool isAnother = std::exchange (presetShown, current) != current;

    for (const auto& row : rows)
        for (const auto& entry : row->getStrip().getEntries())
            entry->refreshSubPresets (isAnother ? current : entry->getSubPreset());
}

void LayerContentComponent::updateMeters()
{
    for (const auto& row : rows)
        row->updateMeters();
}

//==============================================================================
void LayerContentComponent::setCollapsed (LayerRow& row, bool shouldBeCollapsed)
{
    row.setCollapsed (shouldBeCollapsed);
    setSize (getWidth(), getTotalHeight());
    resized();
}

int LayerContentComponent::getTotalHeight() const
{
    // Two rows of 100 make 6 + 54 + 2 * 108 = 276.
    int height = firstRow + bottomSpace;

    for (const auto& row : rows)
        height += row->getPreferredHeight() + rowGap;

    return height;
}

void LayerContentComponent::resized()
{
    int y = firstRow;

    for (const auto& row : rows)
    {
        // The width stops at zero when the component is narrower than its two margins, as it may
        // be before its first layout.
        row->setBounds (margin, y, juce::jmax (0, getWidth() - 2 * margin), row->getPreferredHeight());
        y = row->getBottom() + rowGap;
    }

    // With two rows of 100, y is 222 here: the button spans 226 to 254 and leaves 22 of the total
    // height below it.
    addLayerButton.setBounds ((getWidth() - addButtonWidth) / 2, y + rowGap / 2, addButtonWidth, addButtonHeight);
}

} // namespace halcyne
