// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/LayerContentComponent.h"

#include "processor/TransformerProcessor.h"
#include "state/PresetLibrary.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

namespace
{
// Keeps a LayerRow for each layer of the patch and turns what is done in the rows into edits of
// the processor. Choices that change the patch go through edit(), which applies them and posts a
// rebuild. rebuildLayerStrips() then compares each layer's outline with the stored one and either
// refreshes the row or replaces it. rows[i] and outlines[i] stand for layer i, and the callbacks
// of a row hold that index by value, so a row must stay at the position it was made for. The focus
// and a pending addition are kept outside the rows and applied once these are up to date.
constexpr int margin = 8;
constexpr int firstRow = 6;
constexpr int rowGap = 8;
constexpr int addButtonWidth = 140;
constexpr int addButtonHeight = 28;
constexpr int bottomSpace = 54; // holds the button that adds a layer

/** Where the focused engine is after one of its layer has moved. */
int engineAfterMove (int engine, int from, int to) noexcept
{
    if (engine == from)
        return to;

    // A move from 1 to 3 closes the gap at 1, so engines 2 and 3 become 1 and 2.
    if (from < engine && engine <= to)
        return engine - 1;

    // A move from 3 to 1 pushes engines 1 and 2 up to 2 and 3. An engine outside the range that
    // was crossed keeps its index.
    return to <= engine && engine < from ? engine + 1 : engine;
}
} // namespace

LayerContentComponent::LayerContentComponent (TransformerProcessor& p, DesignSystem& t, const PresetLibrary* subPresets)
    : processor (p), theme (t), library (subPresets), pickerMenu (t)
{
    theme.setButtonStyle (addLayerButton, ButtonStyle::tinted);
    setDarkKeyStyle (addLayerButton, theme.getPaletteColour (DesignSystem::themeAccent), juce::Colour (0xffd0d6de));
    addLayerButton.onClick = [this] { addLayer(); };
    addLayerButton.setBufferedToImage (true); // the clouds move behind it
    // Added hidden, as the rebuild below decides whether another layer is possible.
    addChildComponent (addLayerButton);
    // None of the public callbacks can be set yet at this point, which is one reason why they are
    // invoked with a null check.
    rebuildLayerStrips();
}

LayerContentComponent::~LayerContentComponent() = default;

//==============================================================================
void LayerContentComponent::rebuildLayerStrips()
{
    juce::NullCheckedInvocation::invoke (onBeforeRebuild);
    presetShown = processor.getPresetManager().getCurrent().name;

    // Gathered before a row goes, since the names are held by the entries themselves. With the
    // engine's address as the key, a name follows its engine to another slot, or to another index
    // when a layer before it is removed.
    std::map<const void*, juce::String> subPresets; // by engine

    for (const auto& row : rows)
        for (const auto& entry : row->getStrip().getEntries())
            subPresets[entry->getEngine()] = entry->getSubPreset();

    const int numLayers = processor.getNumLayers();
    // Shrinking drops rows at the end, whichever layer was removed, and growing adds null rows for
    // updateRow() to fill. With layer 0 of three gone, rows 0 and 1 are compared with the former
    // layers 1 and 2 and made anew where they differ.
    rows.resize ((size_t) numLayers);
    outlines.resize ((size_t) numLayers);

    for (int layer = 0; layer < numLayers; ++layer)
        updateRow (layer);

    // Entries of a row that was kept still show their name and are passed over. An entry made anew
    // for a known engine gets its old name back, and one for a new engine is not in the map.
    for (const auto& row : rows)
        for (const auto& entry : row->getStrip().getEntries())
            if (const auto shown = subPresets.find (entry->getEngine()); shown != subPresets.end() && shown->second != entry->getSubPreset())
                entry->refreshSubPresets (shown->second);

    addLayerButton.setVisible (processor.canAddLayer());
    // setSize() calls resized() only when the size changes, so the explicit call places the rows
    // when the total height happens to be the same.
    setSize (getWidth(), getTotalHeight());
    resized();

    // Strips made anew have not been told of the focus yet.
    setFocus (focusedLayer, focus);
    juce::NullCheckedInvocation::invoke (onAfterRebuild);
    // Comes last because scrolling needs the final bounds of the rows.
    showAddition();
}

// Brings one row up to date in the cheapest way that is enough: refresh it, replace it around the
// same source panel, or build it whole.
void LayerContentComponent::updateRow (int layer)
{
    auto& row = rows[(size_t) layer];
    const auto outline = LayerOutline::of (processor, layer);
    const auto before = std::exchange (outlines[(size_t) layer], outline);

    // The null check is needed, as a new place in outlines holds a default outline, and being
    // equal to that does not mean that there is a row.
    if (row != nullptr && outline == before)
        return row->followPatch();

    const bool keepsSource = row != nullptr && outline.source == before.source;
    // The source column is taken out of the old strip while the old row still exists, as the
    // arguments are evaluated before the exchange. The old row then lives to the end of this
    // function, so that its state can be copied.
    const auto old = std::exchange (row, makeRow (layer, keepsSource ? row->getStrip().releaseSource() : makeSourceColumn (layer)));
    addAndMakeVisible (*row);

    if (old != nullptr)
    {
        row->setCollapsed (old->isCollapsed());
        row->setBounds (old->getBounds());
        // Follows setBounds(), which lays out the viewport and the strip in it; before that there
        // is no width to scroll in.
        row->viewport.setViewPosition (old->viewport.getViewPositionX(), 0);
    }
}

void LayerContentComponent::showAddition()
{
    // Taken out at once, so that a later rebuild doesn't scroll to the same place again.
    const auto added = std::exchange (addition, std::nullopt);

    // A layer that could not be added has left a negative index here.
    if (! added.has_value() || ! juce::isPositiveAndBelow (added->layer, rows.size()))
        return;

    auto& row = *rows[(size_t) added->layer];
    const auto& strip = row.getStrip();
    auto area = row.getBounds();

    // With engine at -1, as for a new layer, the whole row is the area to show.
    if (juce::isPositiveAndBelow (added->engine, strip.getEntries().size()))
    {
        const auto& entry = *strip.getEntries()[(size_t) added->engine];
        row.viewport.scrollToShow (entry.getBounds().withRight (strip.getContentWidth())); // with the key for the next one
        area = getLocalArea (&entry, entry.getLocalBounds());
    }

    // The row's own viewport has done the sideways part, so the list is only asked for the
    // vertical one.
    if (auto* list = findParentComponentOfClass<ScrollReportingViewport>())
        list->scrollToShow (area.withX (0));
}

std::unique_ptr<SourceColumn> LayerContentComponent::makeSourceColumn (int layer)
{
    auto column = SourceColumn::create (processor, theme, layer);

    // There may be no column for this layer's source, and a panel need not offer these hooks.
    if (auto* hooks = column != nullptr ? dynamic_cast<SourcePanelHooks*> (&column->getPanel()) : nullptr)
    {
        auto& panel = column->getPanel();
        // The hooks hold the panel and this list but neither row nor layer, so they stay valid
        // when updateRow() hands the column to a new row.
        hooks->onShowVisualiser = [this, &panel] { juce::NullCheckedInvocation::invoke (onShowSynthVisualiser, panel); };
        hooks->onShowSequencer = [this, &panel] { juce::NullCheckedInvocation::invoke (onShowSynthSequencer, panel); };
        hooks->onChanged = [this] { processor.markDirty(); };
    }

    return column;
}

std::unique_ptr<LayerRow> LayerContentComponent::makeRow (int layer, std::unique_ptr<SourceColumn> source)
{
    auto row = std::make_unique<LayerRow> (processor, theme, makeStrip (layer, std::move (source)), layer);

    row->paintGlass = [this] (juce::Graphics& g, juce::Component& component, juce::Rectangle<int> area) {
        juce::NullCheckedInvocation::invoke (paintGlass, g, component, area);
    };
    row->viewport.onScrolled = [this] { juce::NullCheckedInvocation::invoke (onScrolled); };
    row->sourceBox.onSourceChosen = [this, layer] (const LayerSource& chosen) { applySourceChoice (layer, chosen); };
    // The row owns this callback, so the bare pointer to it can't outlive it.
    row->onCollapseToggled = [this, target = row.get()] { setCollapsed (*target, ! target->isCollapsed()); };
    row->onRemove = [this, layer] { edit ([=, this] { return processor.removeLayer (layer); }); };
    return row;
}

std::unique_ptr<EngineStripContainer> LayerContentComponent::makeStrip (int layer, std::unique_ptr<SourceColumn> source)
{
    auto strip = std::make_unique<EngineStripContainer> (theme, std::move (source));

    // Entries are added in slot order, which lets the menus and showAddition() use a slot as the
    // index into getEntries().
    for (int slot = 0; slot < processor.getNumEngines (layer); ++slot)
    {
        auto entry = std::make_unique<EngineStripEntry> (processor, theme, library, EngineStripEntry::Place { layer, slot });
        entry->onReplace = [=, this] { showReplaceEngineMenu (layer, slot); };
        strip->addEntry (std::move (entry));
    }

    strip->addEngineButton.onClick = [=, this] { showAddEngineMenu (layer); };
    strip->onEngineSelected = [=, this] (int engine, bool modifierSample) {
        focusByClick (layer, { .engine = engine, .modifierSample = modifierSample });
    };
    strip->onMoveEngine = [=, this] (int from, int to) { moveEngine (layer, from, to); };
    strip->onSourceSelected = [=, this] { focusByClick (layer, { .source = true }); };
    return strip;
}

//==============================================================================
void LayerContentComponent::edit (const std::function<bool()>& change)
{
    juce::NullCheckedInvocation::invoke (onBeforeEdit);
    // The change has to run before this returns, since callers pass lambdas that capture their
    // locals by reference.
    processor.editUndoably (change);

    // The control that caused this belongs to a row and is still in its callback.
    juce::MessageManager::callAsync (
        [safeThis = juce::Component::SafePointer (this)] {
            // The list may have been deleted by the time the message arrives.
            if (safeThis != nullptr)
                safeThis->rebuildLayerStrips();
        });
}

void LayerContentComponent::applySourceChoice (int layer, const LayerSource& source)
{
    edit ([&] { return processor.setLayerSourceWithDefaults (layer, source); });
}

void LayerContentComponent::moveEngine (int layer, int from, int to)
{
    edit ([=, this] { return processor.moveEngine (layer, from, to); });

    // Done ahead of the posted rebuild, which hands the focus to the strips: if engine 1 is
    // focused and moves to 3, the focus goes to 3 with it.
    if (layer == focusedLayer)
        focus.engine = engineAfterMove (focus.engine, from, to);
}

void LayerContentComponent::showAddEngineMenu (int layer)
{
    pickerMenu.showToAdd (
        rows[(size_t) layer]->getStrip().addEngineButton,
        [=, this] (const juce::String& id) { return processor.canAddEngine (layer, id); },
        [=, this] (const juce::String& id) {
            edit ([&] {
                // Kept for showAddition() after the rebuild. A negative slot from addEngine()
                // makes the change count as not made.
                addition = { layer, processor.addEngine (layer, id) };
                return addition->engine >= 0;
            });
        });
}

void LayerContentComponent::showReplaceEngineMenu (int layer, int slot)
{
    // An instrument's layer may lose its last engine; otherwise the last one can be replaced but
    // not deleted.
    const bool canDelete = processor.isInstrument() || processor.getNumEngines (layer) > 1;
    pickerMenu.showToReplace (
        rows[(size_t) layer]->getStrip().getEntries()[(size_t) slot]->getReplaceButton(),
        canDelete,
        [=, this] (const juce::String& id) { edit ([&] { return processor.replaceEngine (layer, slot, id); }); },
        [=, this] { edit ([=, this] { return processor.removeEngine (layer, slot); }); });
}

void LayerContentComponent::addLayer()
{
    edit ([this] {
        const int layer = processor.addLayer();
        addition = Addition { layer };

        // Gives the layer an engine from the start where the menu wouldn't let its last one be
        // deleted. The addition keeps engine at -1, so the new row is shown as a whole.
        if (layer >= 0 && ! processor.isInstrument())
            processor.addEngine (layer, "lpf");

        return layer >= 0;
    });
}

//==============================================================================
void LayerContentComponent::setFocus (int layer, const EngineStripContainer::Focus& newFocus)
{
    focusedLayer = layer;
    focus = newFocus;

    // The other rows get a default focus, which clears what they showed before.
    for (const auto& row : rows)
        row->getStrip().setFocus (row->getLayer() == focusedLayer ? focus : EngineStripContainer::Focus {});
}

void LayerContentComponent::focusByClick (int layer, const EngineStripContainer::Focus& newFocus)
{
    setFocus (layer, newFocus);
    // Only a click reports the change; setFocus() alone stays silent.
    juce::NullCheckedInvocation::invoke (onFocusChanged);
}

juce::Component* LayerContentComponent::getFocusedSynthPanel() const
{
    juce::Component* found = nullptr;

    // The first synthesiser is taken and then overridden by the focused layer's. With synthesisers
    // on layers 0 and 2, focus on 2 gives 2, while focus on 1 gives 0.
    for (const auto& row : rows)
        if (processor.getLayerSource (row->getLayer()).type == SourceType::synthesiser
            && (found == nullptr || row->getLayer() == focusedLayer))
            found = row->getStrip().getSourcePanel();

    return found;
}

void LayerContentComponent::refreshSubPresetMenus()
{
    const auto current = processor.getPresetManager().getCurrent().name;
    // rebuildLayerStrips() stores this name too, so a refresh after it counts as another preset
    // only if the name has changed since.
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
    // The row has only hidden its viewport; the new height and the rows below it are settled here.
    setSize (getWidth(), getTotalHeight());
    resized();
}

juce::RectangleList<int> LayerContentComponent::findOpaqueAreas (const juce::Component& relativeTo) const
{
    juce::RectangleList<int> areas;

    for (const auto& row : rows)
    {
        if (row->isCollapsed())
            continue;

        // The view area is in the strip's coordinates and moves with the scrolling; at a zero
        // origin it is the visible part of the viewport itself. A card of 250 pixels with 100
        // scrolled out on the left thus adds 150.
        const auto view = relativeTo.getLocalArea (&row->viewport, row->viewport.getViewArea().withZeroOrigin());
        const auto add = [&] (const juce::Component& card, juce::Rectangle<int> area) {
            areas.addWithoutMerging (relativeTo.getLocalArea (&card, area).getIntersection (view));
        };

        // A source panel may let the background through, so it counts only when it says that it is
        // opaque.
        if (const auto* panel = row->getStrip().getSourcePanel(); panel != nullptr && panel->isOpaque())
            add (*panel, panel->getLocalBounds());

        for (const auto& entry : row->getStrip().getEntries())
            if (const auto* panel = entry->getPanel())
                add (*panel, panel->getCardInterior());
    }

    return areas;
}

juce::RectangleList<int> LayerContentComponent::findBands (const juce::Component& relativeTo) const
{
    constexpr int corner = 6;
    juce::RectangleList<int> bands;

    for (const auto& row : rows)
    {
        // Leaves out the rounded corners at both ends, where the background shows. Collapsed rows
        // count too, as they still have a header and a footer.
        auto area = relativeTo.getLocalArea (this, row->getBounds()).reduced (corner, 0);
        bands.addWithoutMerging (area.removeFromTop (LayerRow::headerHeight));
        bands.addWithoutMerging (area.removeFromBottom (LayerRow::footerHeight));
    }

    return bands;
}

int LayerContentComponent::getTotalHeight() const
{
    // Has to agree with resized(). Two rows of 300 give 60 + 2 * 308 = 676.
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
        // The width is clamped because the list is first laid out before it has been given one.
        row->setBounds (margin, y, juce::jmax (0, getWidth() - 2 * margin), row->getPreferredHeight());
        y = row->getBottom() + rowGap;
    }

    // y is already a gap below the last row. With two rows of 300 it is 622, so the button covers
    // 626 to 654 of a total height of 676.
    addLayerButton.setBounds ((getWidth() - addButtonWidth) / 2, y + rowGap / 2, addButtonWidth, addButtonHeight);
}

} // namespace halcyne
