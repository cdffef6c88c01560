// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetBrowserComponent.h"

#include "state/browser/PresetBrowserLayout.h"
#include "state/browser/PresetBrowserStyle.h"
#include "state/PresetCatalogue.h"
#include "state/PresetFileActions.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
/** Where a category stands in the catalogue, or -1. */
int findCategory (const juce::String& name)
{
    const auto isNamed = [&] (const char* category) { return name.equalsIgnoreCase (category); };
    const auto found = std::find_if (presetCategories.begin(), presetCategories.end(), isNamed);
    return found != presetCategories.end() ? (int) std::distance (presetCategories.begin(), found) : -1;
}

PresetDescription describe (const PresetEntry& entry)
{
    return { entry.name, entry.category, entry.notes, entry.author, entry.tags };
}

void toggle (juce::StringArray& tags, const juce::String& tag)
{
    // Case is ignored in the test and in the removal alike, so a tag spelled differently is
    // switched off instead of being added a second time.
    if (tags.contains (tag, true))
        tags.removeString (tag, true);
    else
        tags.add (tag);
}
} // namespace

//==============================================================================
PresetBrowserComponent::PresetBrowserComponent (PresetManager& p, DesignSystem& t)
    : presets (p),
      theme (t),
      searchBar (theme),
      library (theme, presets.getEdition()),
      engines (theme),
      tags (theme, presets.getEdition()),
      list (presets, theme),
      form (theme, presets.getEdition()),
      footer (theme),
      loadDelay (
          [this] {
              // The timer would go on firing; stopping it first makes this a single load for each
              // choice.
              loadDelay.stopTimer();
              loadPreset();
          })
{
    auto& category = presets.getFilter().category;
    // Clamped in place, in the manager's own filter, before showFilter and rebuildPresetRows read
    // it below.
    category = juce::jlimit (PresetFilter::everyCategory, PresetFilter::favourites, category);

    setWantsKeyboardFocus (true);
    setBufferedToImage (true); // what it covers may be animated

    connectFilter();
    connectList();
    connectForm();

    for (auto* button : { &clearButton, &exportButton, &saveButton })
        styleBrowserKey (*button, theme);

    clearButton.setTooltip ("Clear the filters: the category goes back to All, and every engine and every tag is switched off.");
    exportButton.onClick = [this] { exporter.askForFolder(); };
    saveButton.onClick = [this] { setSaveMode(); };
    closeButton.setWantsKeyboardFocus (false);
    closeButton.onClick = [this] { postClose(); };

    count.setFont (theme.getRegularFont12());
    count.setColour (juce::Label::textColourId, theme.getPaletteColour (DesignSystem::offText));
    count.setJustificationType (juce::Justification::centred);
    count.setInterceptsMouseClicks (false, false);

    for (auto* child : getBrowsingParts())
        addAndMakeVisible (child);

    for (auto* child : std::initializer_list<Component*> { &library, &tags, &footer, &closeButton })
        addAndMakeVisible (child);

    // Stays hidden until setSaveMode shows it in the place of the list.
    addChildComponent (form);
    showFilter();
    rebuildPresetRows (true);
}

/** What is of no use for saving. */
std::vector<juce::Component*> PresetBrowserComponent::getBrowsingParts()
{
    return { &searchBar, &engines, &list, &count, &clearButton, &exportButton, &saveButton };
}

void PresetBrowserComponent::connectFilter()
{
    searchBar.onChange = [this] { rebuildPresetRows (false); };
    searchBar.onReturnKey = [this] { grabKeyboardFocus(); };
    searchBar.onEscapeKey = [this] { postClose(); };

    library.onCategoryChosen = [this] (int category) { chooseCategory (category); };
    library.onSourceChosen = [this] (int source) { changeFilter (true, [=] (auto& filter) { filter.source = source; }); };
    engines.onEngineClicked = [this] (int engine) {
        // Each engine has one bit, so a click on engine 3 flips the 8. The one is shifted as a
        // 64-bit number, since an int would not do for engines from 31 up.
        changeFilter (true, [=] (auto& filter) { filter.engineMask ^= juce::uint64 (1) << engine; });
    };
    tags.onTagClicked = [this] (const juce::String& tag) { clickTag (tag); };

    clearButton.onClick = [this] {
        // A new filter takes over the source alone, and everything else falls back to its
        // defaults. The category changes without chooseCategory here, so the callback is called by
        // hand.
        changeFilter (true, [] (auto& filter) { filter = { .source = filter.source }; });
        juce::NullCheckedInvocation::invoke (onCategoryChanged, PresetFilter::everyCategory);
    };
}

void PresetBrowserComponent::connectList()
{
    list.onClicked = [this] (int entry) {
        // This may be the first half of a double click. Waiting that long gives closeAndLoad the
        // chance to stop the timer, so the preset isn't loaded twice; the footer and the marks
        // follow at once.
        loadAfter (juce::MouseEvent::getDoubleClickTimeout(), entry);
        showPreset();
    };
    list.onDoubleClicked = [this] (int entry) { closeAndLoad (entry); };
    list.onFavouriteClicked = [this] (int entry) { clickFavourite (entry); };
    list.onDeleteClicked = [this] (int entry) { askToDelete (entry); };
}

void PresetBrowserComponent::connectForm()
{
    form.onCancel = [this] { postClose(); };
    form.onEscapeKey = [this] { postClose(); };
    form.onTagsTyped = [this] (const juce::String& text) { takeTypedTags (text); };
    form.onSave = [this] {
        // The category and the tags come from the draft, which the columns and takeTypedTags keep
        // up to date; the other fields are taken as typed.
        auto preset = form.read();
        preset.category = draft.category;
        preset.tags = draft.tags;
        rememberedAuthor = preset.author;
        juce::NullCheckedInvocation::invoke (onSave, preset);
    };
}

//==============================================================================
const PresetEntry* PresetBrowserComponent::findEntry (int index) const
{
    const auto& entries = presets.getEntries();
    // The pointer leads into the manager's list, so it must not be kept beyond a call that may
    // change that list.
    return juce::isPositiveAndBelow (index, entries.size()) ? &entries[(size_t) index] : nullptr;
}

const PresetEntry* PresetBrowserComponent::getShownPreset() const
{
    const int selected = list.getSelectedEntry();
    // A selected row goes before the current preset. With neither, the index is out of range and
    // the result is null.
    return findEntry (selected >= 0 ? selected : presets.getCurrent().index);
}

void PresetBrowserComponent::setSaveMode()
{
    const auto* current = findEntry (presets.getCurrent().index);
    draft = current != nullptr ? describe (*current) : PresetDescription { .author = rememberedAuthor };
    // A category that isn't in the catalogue gives -1 and so becomes the first one. From here on
    // the draft always names a known category, which showFilter counts on.
    draft.category = presetCategories[(size_t) juce::jmax (0, findCategory (draft.category))];
    // Set before the calls below, since showFilter, showPreset, resized and takeKeyboard all go by
    // it.
    saving = true;
    // A click just before would otherwise still load its preset over the patch that is to be
    // saved.
    loadDelay.stopTimer();

    for (auto* child : getBrowsingParts())
        child->setVisible (false);

    library.setSaving();
    tags.setSaving();
    form.fill (draft);
    form.setVisible (true);

    showFilter();
    showPreset();
    // The layout depends on saving, but the size hasn't changed, so nothing else would call this.
    resized();
    repaint();
    // Comes last, because a component that isn't visible yet can't take the keyboard.
    takeKeyboard();
}

void PresetBrowserComponent::takeKeyboard()
{
    if (saving)
        form.focusName();
    else
        grabKeyboardFocus();
}

void PresetBrowserComponent::rebuildPresetRows (bool scrollToCurrent)
{
    // The manager picks and sorts by its filter, then the search text thins the result out. What
    // remains are positions in getEntries, not row numbers.
    auto found = presets.getSortedPresetIndices (presets.getFilter().category);
    std::erase_if (found, [this] (int index) { return ! searchBar.finds (presets.getEntries()[(size_t) index]); });
    // Must come before the list is handed over, as found is moved from there.
    count.setText (juce::String (found.size()) + " of " + juce::String (presets.getEntries().size()), juce::dontSendNotification);
    list.setEntries (std::move (found));

    if (scrollToCurrent)
        list.scrollToEntry (presets.getCurrent().index);

    showPreset();

    // The search bar keeps the keyboard, since every change to its text comes through here and
    // would otherwise end the typing.
    if (isShowing() && ! (saving || searchBar.hasKeyboardFocus (true)))
        grabKeyboardFocus(); // an alert or another window may have had it
}

void PresetBrowserComponent::refreshRowHighlights()
{
    list.refreshHighlights();
    showPreset();
}

//==============================================================================
void PresetBrowserComponent::changeFilter (bool scrollToCurrent, const std::function<void (PresetFilter&)>& change)
{
    // The change goes straight into the manager's filter, so the keys and rows have to be
    // refreshed from it afterwards, in this order or the other, but both.
    change (presets.getFilter());
    showFilter();
    rebuildPresetRows (scrollToCurrent);
}

void PresetBrowserComponent::chooseCategory (int category)
{
    if (saving)
    {
        // Category numbers are one above their place in the catalogue: 3 stands for
        // presetCategories[2]. While saving, a number below 1 must not get here. The filter stays
        // as it is and onCategoryChanged isn't called, since only the draft changes.
        draft.category = presetCategories[(size_t) category - 1];
        showFilter();
        showPreset();
        return;
    }

    changeFilter (true, [=] (auto& filter) { filter.category = category; });
    juce::NullCheckedInvocation::invoke (onCategoryChanged, category);
}

void PresetBrowserComponent::clickTag (const juce::String& tag)
{
    // The same keys serve two purposes: they narrow the list while browsing and tag the draft
    // while saving.
    if (! saving)
        return changeFilter (false, [&] (auto& filter) { toggle (filter.tags, tag); });

    toggle (draft.tags, tag);
    // Writes the new tags into the form's text as well, so that both ways of choosing them agree.
    form.showTags (draft.tags);
    showFilter();
    showPreset();
}

/** A preset may have come with tags that are not ours. They stay as long as the text names them. */
void PresetBrowserComponent::takeTypedTags (const juce::String& text)
{
    auto pieces = juce::StringArray::fromTokens (text, ",", {});
    pieces.trim();
    draft.tags = parsePresetTags (presets.getEdition(), text);

    // Only tags of the current preset are added back. Anything else that parsePresetTags leaves
    // out is dropped, even though it is still in the text.
    if (const auto* current = findEntry (presets.getCurrent().index))
        for (const auto& tag : current->tags)
            if (pieces.contains (tag, true) && ! draft.tags.contains (tag, true))
                draft.tags.add (tag);

    // Unlike clickTag, this doesn't call form.showTags: the text comes from the form and would be
    // rewritten while someone types.
    showFilter();
    showPreset();
}

/** Lights the keys of what the list is filtered by, or of what the preset is saved with. */
void PresetBrowserComponent::showFilter()
{
    const auto& filter = presets.getFilter();
    // The draft's place is raised by one to match the filter's numbers, so the third category, at
    // place 2, lights key 3.
    library.show (filter.source, saving ? findCategory (draft.category) + 1 : filter.category);
    engines.show (filter.engineMask);
    tags.show (saving ? draft.tags : filter.tags);
}

/** Brings everything around the list up to date with the preset that is shown. */
void PresetBrowserComponent::showPreset()
{
    // While saving there is no shown preset, so the marks on engines and tags go out and the
    // footer describes the draft.
    const auto* shown = saving ? nullptr : getShownPreset();
    engines.mark (shown != nullptr ? shown->engineMask : 0);
    tags.mark (shown != nullptr ? shown->tags : juce::StringArray());

    if (saving)
        footer.showDraft (draft);
    else if (shown != nullptr)
        footer.showPreset (describe (*shown));
    else
        footer.showNothing();

    // A category chosen in the filter decides the picture. For any other filter the shown preset's
    // category does, and without one the -1 leaves the last picture in place.
    const int chosen = presets.getFilter().category - 1;
    const bool isCategory = juce::isPositiveAndBelow (chosen, presetCategories.size());

    if (backdrop.setCategory (isCategory ? chosen : (shown != nullptr ? findCategory (shown->category) : -1)))
        repaint();
}

//==============================================================================
/** Only the latest choice counts. Its file is kept, since the list may change meanwhile. */
void PresetBrowserComponent::loadAfter (int milliseconds, int entryIndex)
{
    if (const auto* entry = findEntry (entryIndex))
    {
        fileToLoad = entry->file;
        // Starting a running timer begins its wait anew, so a quick run through the list loads
        // just the preset it ends on.
        loadDelay.startTimer (milliseconds);
    }
}

void PresetBrowserComponent::loadPreset()
{
    const auto& entries = presets.getEntries();
    // The entry is looked up by its file because its index may have shifted during the wait. If
    // the file has left the list, nothing is loaded.
    const auto isWanted = [this] (const auto& entry) { return entry.file == fileToLoad; };
    const auto found = std::find_if (entries.begin(), entries.end(), isWanted);

    if (found != entries.end())
        juce::NullCheckedInvocation::invoke (onPresetChosen, (int) std::distance (entries.begin(), found));
}

/** Whoever closes the browser deletes it, so the message has callbacks of its own. */
void PresetBrowserComponent::postClose()
{
    // The message runs after the current mouse or key handler has returned, so the browser isn't
    // deleted in the middle of its own code.
    juce::MessageManager::callAsync ([close = onClose] { juce::NullCheckedInvocation::invoke (close); });
}

void PresetBrowserComponent::closeAndLoad (int entryIndex)
{
    // Drops the load that the first click of a double click has started.
    loadDelay.stopTimer();
    // Doesn't capture this: close may delete the browser before choose is called, so both
    // callbacks are copies.
    juce::MessageManager::callAsync (
        [close = onClose, choose = onPresetChosen, entryIndex] {
            juce::NullCheckedInvocation::invoke (close);
            juce::NullCheckedInvocation::invoke (choose, entryIndex);
        });
}

//==============================================================================
void PresetBrowserComponent::clickFavourite (int entryIndex)
{
    const auto* entry = findEntry (entryIndex);

    // The entry is read before the call and not after it. If the call returns false, the rows stay
    // as they are and nobody is told.
    if (entry != nullptr && setPresetFavourite (presets, entryIndex, ! entry->favourite))
    {
        rebuildPresetRows (false);
        juce::NullCheckedInvocation::invoke (onFavouritesChanged);
    }
}

void PresetBrowserComponent::askToDelete (int entryIndex)
{
    const auto* entry = findEntry (entryIndex);

    // Factory presets can't be deleted from here, whatever the row offers.
    if (entry == nullptr || entry->isFactory)
        return;

    auto question = alerts.make ("Delete Preset",
                                 "Delete preset " + entry->name.quoted() + "?\n\nThis cannot be undone.",
                                 juce::MessageBoxIconType::WarningIcon);
    question->addButton ("Delete", 1);
    question->addButton ("Cancel", 0);
    // File and name are copied, since the answer comes later and the entry may have moved or gone
    // by then.
    alerts.show (std::move (question), [this, file = entry->file, name = entry->name] { deletePreset (file, name); });
}

void PresetBrowserComponent::deletePreset (const juce::File& file, const juce::String& name)
{
    // Has to be asked before the deletion, which may change what the manager holds as current.
    const bool isCurrent = presets.getCurrent().file == file;

    if (deletePresetFile (presets, file))
    {
        rebuildPresetRows (false);

        if (isCurrent)
            juce::NullCheckedInvocation::invoke (onCurrentPresetDeleted);

        juce::NullCheckedInvocation::invoke (onPresetDeleted, name);
    }
}

//==============================================================================
void PresetBrowserComponent::mouseDown (const juce::MouseEvent& event)
{
    // Children take their own clicks, so this sees the dimmed surroundings and the bare parts of
    // the panel; only the former close the browser.
    if (! PresetBrowserLayout (getLocalBounds(), saving).panel.contains (event.getPosition()))
        postClose();
}

bool PresetBrowserComponent::keyPressed (const juce::KeyPress& key)
{
    if (key == juce::KeyPress::escapeKey)
    {
        postClose();
        return true;
    }

    // The list is hidden while saving, so the arrows and Return must not move its selection or
    // load from it.
    if (saving)
        return false;

    if (key == juce::KeyPress::upKey || key == juce::KeyPress::downKey)
    {
        constexpr int pauseMilliseconds = 350; // holding the key passes presets over
        list.moveSelection (key == juce::KeyPress::downKey ? 1 : -1);
        // Each key press restarts the wait. If nothing is selected, findEntry gives null and no
        // load is started.
        loadAfter (pauseMilliseconds, list.getSelectedEntry());
        showPreset();
        return true;
    }

    // Without a selected row, Return is left to whoever handles the key next.
    if (key == juce::KeyPress::returnKey && list.getSelectedEntry() >= 0)
    {
        closeAndLoad (list.getSelectedEntry());
        return true;
    }

    return false;
}

//==============================================================================
void PresetBrowserComponent::resized()
{
    const PresetBrowserLayout layout (getLocalBounds(), saving);
    // The scroll bar gets room to the right of the column, so the column's content keeps the width
    // the layout gave it.
    const auto withBar = [] (juce::Rectangle<int> column) { return column.withWidth (column.getWidth() + browserScrollBarWidth); };

    searchBar.setBounds (layout.searchBar);
    library.setBounds (withBar (layout.library));
    engines.setBounds (withBar (layout.engines));
    // Visibility follows the layout's own rectangle, because withBar would give even an empty one
    // some width.
    tags.setVisible (! layout.tags.isEmpty());
    tags.setBounds (withBar (layout.tags));
    // The list and the form share one place; setSaveMode hides the one when it shows the other.
    list.setBounds (layout.main);
    form.setBounds (layout.main);
    footer.setBounds (layout.description);
    count.setBounds (layout.count);
    clearButton.setBounds (layout.clearButton);
    exportButton.setBounds (layout.exportButton);
    saveButton.setBounds (layout.saveButton);
    closeButton.setBounds (layout.closeButton);
}

void PresetBrowserComponent::paint (juce::Graphics& g)
{
    // Worked out from the same bounds and mode as in resized and mouseDown, so what is painted
    // matches where the children lie and where a click closes.
    const PresetBrowserLayout layout (getLocalBounds(), saving);
    g.fillAll (juce::Colours::black.withAlpha (0.5f));
    backdrop.draw (g, layout.panel, layout.header, layout.footer);

    g.setFont (theme.getMediumFont (13.0f));
    g.setColour (theme.getPaletteColour (DesignSystem::titleText));
    g.drawText (saving ? "SAVE PRESET" : "PRESETS", layout.title, juce::Justification::centredLeft);

    g.setColour (theme.getPaletteColour (DesignSystem::outline).withAlpha (0.22f));

    // Each gap between columns gets a line one pixel wide down its middle, over its full height.
    for (const auto& gap : layout.columnGaps)
        g.fillRect (gap.withSizeKeepingCentre (1, gap.getHeight()));
}

} // namespace halcyne
