// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/TransformerEditor.h"

#include "plugin/GlobalSettings.h"
#include "processor/CreateEditor.h"
#include "resources/Pictures.h"
#include "theme/DrawingBasics.h"
#include "theme/NoiseDiscTexture.h"
#include "ui/editor/VanishedWindows.h"
#include "ui/synth/panel/SynthControlPanel.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

namespace
{
// Joins the parts of the main window, lays them out and keeps them in step with the patch. The
// constructor connects the callbacks first, then fills the layer strips and opens the window. From
// then on nextFrame() updates the meters and rebuilds the strips when the topology version has
// changed; layersRebuilt() follows a rebuild and applyFocusState() puts the focused part into the
// visualiser. The sequencer panel and the wave takeover share the visualiser's one overlay, so
// opening either closes the other.
constexpr int tooltipDelayMilliseconds = 500;

constexpr int maximumWidth = 3840;
constexpr int minimumHeight = 500;
constexpr int maximumHeight = 4096;
constexpr int defaultHeight = 964;

int getMinimumWidth (Edition edition)
{
    return edition == Edition::instrument ? 1000 : 718;
}

constexpr int titleBar = 60;

/** The highest window that fits on the screen with its title bar. */
int getScreenHeight()
{
    const auto* screen = juce::Desktop::getInstance().getDisplays().getPrimaryDisplay();
    // A usable height of 1080 gives 1020. One of 540 would give 480, which is raised to the
    // minimum of 500.
    return screen != nullptr ? juce::jmax (minimumHeight, juce::roundToInt (screen->userBounds.getHeight()) - titleBar)
                             : maximumHeight;
}

/** A size may have been saved with a larger monitor. The host chooses the screen, so the largest counts. */
juce::Point<int> fitToScreens (juce::Point<int> size)
{
    juce::Point<int> room;

    // Width and height are gathered separately, so they may come from different screens: 1920 x
    // 1080 beside 1080 x 1920 gives room for 1920 x 1860.
    for (const auto& screen : juce::Desktop::getInstance().getDisplays().displays)
        room = { juce::jmax (room.x, juce::roundToInt (screen.userBounds.getWidth())),
                 juce::jmax (room.y, juce::roundToInt (screen.userBounds.getHeight()) - titleBar) };

    // Without a known screen the room stays at zero, and the size is passed on unchanged instead
    // of being cut to nothing.
    return room.isOrigin() ? size : juce::Point (juce::jmin (size.x, room.x), juce::jmin (size.y, room.y));
}
} // namespace

juce::AudioProcessorEditor* createEditor (TransformerProcessor& processor)
{
    return new TransformerEditor (processor);
}

TransformerEditor::TransformerEditor (TransformerProcessor& processorToShow)
    : AudioProcessorEditor (processorToShow),
      processor (processorToShow),
      settings (GlobalSettings::instance (processor.getEdition())),
      tooltips (this, tooltipDelayMilliseconds)
{
    allowForVanishedWindows();

    theme.alertBackdrop = loadPicture (resources::pictures::alertFrame);
    theme.knobTexture = makeNoiseDiscTexture();
    theme.onValueReadout = [this] (const juce::String& text) { header.showReadout (text); };
    theme.onValueReadoutEnd = [this] { header.fadeReadout(); };
    setLookAndFeel (&theme);

    // Added before the visualiser, so that it lies above them.
    for (auto* part : getPartsBelowVisualiser())
        addAndMakeVisible (part);

    addAndMakeVisible (visualiser);

    visualiser.onSizeWanted = [this] {
        resized();
        repaint();
    };

    // The callbacks have to be in place before refreshAfterPatchChange(), because rebuilding the
    // strips relies on them, among others on getFocusedLayer.
    connectHeader();
    connectPresets();
    connectLayers();
    connectModulation();
    connectOverlays();

    presets.rescanPresetLibrary();
    refreshAfterPatchChange();
    applyDisplaySettings();
    chanceKeys.tick();
    openWindow();

    setWantsKeyboardFocus (true);
    processor.addDirtyListener (this);
}

TransformerEditor::~TransformerEditor()
{
    // Listener and timer go first, so that neither calls into an editor that is being taken apart.
    processor.removeDirtyListener (this);
    timer.stop();
    settings.saveWindowSize();
    juce::PopupMenu::dismissAllActiveMenus(); // they draw with the theme
    // The theme is a member, and a component must not keep a look and feel that is about to be
    // destroyed.
    setLookAndFeel (nullptr);
}

void TransformerEditor::connectHeader()
{
    header.clearButton.onClear = [this] { processor.requestEnginesReset(); };
    header.cogButton.onClick = [this] { displaySettings.showDialog (alerts, theme); };
    header.scanButton.onClick = [this] { scanFolders(); };

    header.bypassButton.setToggleState (processor.isBypassed(), juce::dontSendNotification);
    header.bypassButton.onClick = [this] {
        processor.setBypassed (header.bypassButton.getToggleState());
        visualiser.repaint();
    };
}

void TransformerEditor::connectPresets()
{
    header.undoButton.onClick = [this] { presets.undo(); };
    header.redoButton.onClick = [this] { presets.redo(); };
    header.saveButton.onClick = [this] { presets.openPresetBrowserToSave(); };
    header.presetNameButton.onClick = [this] {
        presets.promptUnsavedChanges ([this] {
            // Nobody was asked about a clean patch, and it may lose its preset while the browser is open.
            const bool hasAgreed = processor.isDirty();
            presets.openPresetBrowser (hasAgreed);
        });
    };
    header.initButton.onClick = [this] { presets.promptUnsavedChanges ([this] { presets.initPatch(); }); };
    header.previousPresetButton.onClick = [this] { presets.promptUnsavedChanges ([this] { presets.stepPreset (-1); }); };
    header.nextPresetButton.onClick = [this] { presets.promptUnsavedChanges ([this] { presets.stepPreset (1); }); };

    presets.onBeforePatchChange = [this] { closeVisualiser(); };
    presets.onPatchChanged = [this] { refreshAfterPatchChange(); };
    presets.onPresetsChanged = [this] {
        layerContent.refreshSubPresetMenus();
        updatePresetNameButton();
        updatePresetTooltips();
    };
}

void TransformerEditor::connectLayers()
{
    layerViewport.setViewedComponent (&layerContent, false);

    background.findDimmed = [this] { return layerContent.findBands (background); };
    background.findHidden = [this] { return layerContent.findOpaqueAreas (background); };
    layerContent.onFocusChanged = [this] { applyFocusState(); };
    layerContent.onShowSynthSequencer = [this] (juce::Component&) { sequencerView.openSequencerView (SequencerPageKind::sequencer); };
    sequencerView.getFocusedLayer = [this] { return layerContent.getFocusedLayer(); };
    layerContent.onBeforeEdit = [this] { closeVisualiser(); };
    layerContent.onBeforeRebuild = [this] {
        // Noted before the strips are built. If the structure changes once more during the
        // rebuild, the versions differ and the next frame rebuilds again.
        seenTopologyVersion = processor.getTopologyVersion();
        // The sliders of the old strips are let go here; layersRebuilt() attaches the popups to
        // the new ones.
        popupHandler.detachFromSliders (layerContent);
        closeWaveTakeover();
    };
    layerContent.onAfterRebuild = [this] { layersRebuilt(); };
    layerContent.paintGlass = [this] (juce::Graphics& g, const juce::Component& component, juce::Rectangle<int> area) {
        background.paintGlass (g, component, area);
    };
}

void TransformerEditor::connectModulation()
{
    layerViewport.onScrolled = layerContent.onScrolled = [this] { popupHandler.dismissPopupsIfMouseOutside(); };
    popupHandler.onRoutesChanged = [this] { processor.markDirty(); };

    modStrip.onCollapseChanged = [this] (bool isCollapsed) {
        // Only a fold made by the user is stored. When applyDisplaySettings() moves the strip, the
        // value came from the settings and must not be written back.
        if (! applyingModPanel)
            settings.setModPanel (! isCollapsed);

        resized();
    };
}

void TransformerEditor::connectOverlays()
{
    layerContent.onShowSynthVisualiser = [this] (juce::Component& panel) {
        // A component of another type becomes null in the cast, which toggleWaveTakeover() treats
        // as a request to close.
        toggleWaveTakeover (dynamic_cast<SynthControlPanel*> (&panel));
    };
    sequencerView.onOpening = [this] { closeWaveTakeover(); };

    visualiser.onAllHidden = [this] {
        sequencerView.close();
        closeWaveTakeover();
    };
}

//==============================================================================
void TransformerEditor::openWindow()
{
    const bool isInstrument = processor.isInstrument();
    const auto& view = processor.getEditorView();
    // A copy, because resized() writes the new size into the view. The size kept there comes
    // first, then the one in the settings, then the default.
    juce::Point<int> size (view.width, view.height);

    if (size.x <= 0 || size.y <= 0)
        size = settings.getWindowSize ({ isInstrument ? 1300 : 900, juce::jmin (defaultHeight, getScreenHeight()) });

    size = fitToScreens (size);

    const int minimumWidth = getMinimumWidth (processor.getEdition());
    setResizable (true, true);
    setResizeLimits (minimumWidth, minimumHeight, maximumWidth, maximumHeight);
    // The limits have the last word: a size that fitToScreens() has cut below the minimum is
    // raised to it again.
    setSize (juce::jlimit (minimumWidth, maximumWidth, size.x), juce::jlimit (minimumHeight, maximumHeight, size.y));
}

void TransformerEditor::growForLayers()
{
    constexpr int heightOfLayer = 301;
    const int heightOfRest = visualiser.wantsCompactHeader() ? 371 : 663;
    // One layer below a full header takes 663 + 301 = 964, just the default height. Two take 1265,
    // which a screen with room for 1020 cuts to 1020.
    const int wanted = juce::jmax (defaultHeight, heightOfRest + heightOfLayer * processor.getNumLayers());
    const int height = juce::jmin (wanted, getScreenHeight());

    // The window only grows here; a height the user has made larger is left alone.
    if (height > getHeight())
        setSize (getWidth(), height);
}

std::vector<juce::Component*> TransformerEditor::getPartsBelowVisualiser()
{
    // The order is that of stacking, from back to front. resized() hides the same parts in
    // fullscreen, so a part missing here would stay visible.
    return { &background, &layerViewport, &modStrip, &transportLine, &masterStrip, &header };
}

void TransformerEditor::resized()
{
    if (getLocalBounds().isEmpty())
        return; // before the window opens, in the size that is kept here

    auto& view = processor.getEditorView();
    view.width = getWidth();
    view.height = getHeight();
    settings.setWindowSize ({ getWidth(), getHeight() });

    presets.editorResized();
    const bool showsAll = ! visualiser.isFullscreen();

    for (auto* part : getPartsBelowVisualiser())
        part->setVisible (showsAll);

    if (! showsAll)
    {
        // The other parts are hidden and keep their old bounds until fullscreen ends and the
        // layout below runs again.
        visualiser.setBounds (getLocalBounds());
        return;
    }

    // In a low window the visualiser gives way before the layers do.
    constexpr int lowestLayerArea = 90;
    const int heightOfRest =
        EditorHeader::fullHeight + lowestLayerArea + modStrip.getPreferredHeight() + MasterStrip::fullHeight;

    constexpr int widthOfShowButton = 56;
    auto area = getLocalBounds();
    // Each strip is cut off what the ones before have left, so the order of these lines is the
    // layout.
    visualiser.setBounds (area.removeFromTop (juce::jmin (visualiser.getWantedHeight(), getHeight() - heightOfRest)));
    header.setBounds (area.removeFromTop (EditorHeader::fullHeight));
    masterStrip.setBounds (area.removeFromBottom (MasterStrip::fullHeight));
    // withTop() works on a copy and takes nothing away, so modStrip below still gets the same
    // bottom edge.
    transportLine.setBounds (area.withTop (area.getBottom() - TransportLine::fullHeight)); // over the strip
    transportLine.setTitleMargin (modStrip.isCollapsed() ? widthOfShowButton : 0);
    modStrip.setBounds (area.removeFromBottom (modStrip.getPreferredHeight()));
    background.setBounds (area);
    layerViewport.setBounds (area);
    // The content has its full height, whatever the viewport shows of it; the viewport scrolls
    // over the rest.
    layerContent.setSize (area.getWidth(), layerContent.getTotalHeight());
}

void TransformerEditor::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colours::black);
}

bool TransformerEditor::keyPressed (const juce::KeyPress& key)
{
    // Does nothing, and keeps the host from doing anything with it.
    return key == juce::KeyPress ('d', juce::ModifierKeys::ctrlModifier | juce::ModifierKeys::shiftModifier, 0);
}

//==============================================================================
void TransformerEditor::nextFrame()
{
    meterWatch.tick();
    // isResting() counts calls, so it belongs here once in a frame; a second call would halve the
    // time before rest.
    theme.isResting = restWatch.isResting (processor.getMeters().showsSound());
    background.setResting (theme.isResting);
    visualiser.tick();
    // Comes before the rebuild below, so it names the version whose strips are already on screen
    // and not the one about to be built.
    processor.editorHasRebuiltFor (seenTopologyVersion); // what older patches had is no longer shown

    if (processor.getTopologyVersion() != seenTopologyVersion)
        layerContent.rebuildLayerStrips();

    const auto& output = processor.getMeters().output;
    // The louder channel counts, held within 0 to 1: peaks of 0.3 and 1.4 give 1.0.
    background.setTargetLevel (juce::jlimit (0.0f, 1.0f, juce::jmax (output.getPeak (0), output.getPeak (1))));

    presets.tick();

    if (presets.haveNeighboursChanged())
    {
        updatePresetNameButton();
        updatePresetTooltips();
    }

    applyDisplaySettings();
    popupHandler.refreshModBadges();
    layerContent.updateMeters();
    masterStrip.tick();
    transportLine.tick();
    chanceKeys.tick();
    header.tick();
}

void TransformerEditor::applyDisplaySettings()
{
    const auto choice = displaySettings.find();

    // Stores the new choice and compares the old one in one step. This runs in each frame, so an
    // unchanged choice has to end here.
    if (std::exchange (appliedDisplay, choice) == choice)
        return;

    processor.getEditorView().showsBackdrop = choice.showsNebula;
    visualiser.showNebulaState (choice.showsNebula);
    background.setAnimating (choice.showsNebula);
    background.setPhotoSet (choice.photoSet);

    // Tells onCollapseChanged that this fold comes from the settings. The flag falls back when the
    // function is left.
    const juce::ScopedValueSetter<bool> applying (applyingModPanel, true);
    modStrip.setCollapsed (! choice.showsModPanel);
}

void TransformerEditor::updatePresetNameButton()
{
    const auto& manager = processor.getPresetManager();
    const auto current = manager.getCurrent();

    header.presetNameButton.setButtonText (current.name + (processor.isDirty() ? " *" : ""));
    header.presetNameButton.setTooltip (current.notes.isNotEmpty() ? current.notes : "Browse presets");
    // A negative index means that the current patch has no entry in the list, so it is tested
    // before it is used.
    header.setFavourite (current.index >= 0 && manager.getEntries()[(size_t) current.index].favourite);
}

void TransformerEditor::updatePresetTooltips()
{
    const auto nameOr = [this] (int direction, const char* fallback) {
        const auto name = presets.getNeighbourName (direction);
        return name.isNotEmpty() ? name : juce::String (fallback);
    };

    header.previousPresetButton.setTooltip (nameOr (-1, "Previous preset"));
    header.nextPresetButton.setTooltip (nameOr (1, "Next preset"));
}

void TransformerEditor::scanFolders()
{
    constexpr int timeToPaintMilliseconds = 50;
    header.scanButton.setToggleState (true, juce::dontSendNotification);

    // The scan runs on the message thread and blocks painting, so the lit button needs this moment
    // to appear first. The editor may be closed in the meantime, hence the safe pointer.
    juce::Timer::callAfterDelay (timeToPaintMilliseconds,
                                 [safeThis = juce::Component::SafePointer (this)] {
                                     if (safeThis == nullptr)
                                         return;

                                     safeThis->presets.rescanPresetLibrary();
                                     safeThis->processor.resolveSynthWaveTables();
                                     safeThis->header.scanButton.setToggleState (false, juce::dontSendNotification);
                                 });
}

//==============================================================================
bool TransformerEditor::hasSourceToShow (int layer) const
{
    // A source whose type is not in the registry counts as nothing to show.
    return SourceRegistry::findKind (processor.getLayerSource (layer).type) != nullptr;
}

void TransformerEditor::refreshAfterPatchChange()
{
    // Keeps layersRebuilt() from growing the window when the layers come from another patch and
    // were not added by hand.
    const juce::ScopedValueSetter<bool> restoring (restoringPatch, true);
    // The new patch may have fewer layers. With focus on layer 2 and only two layers left, the
    // focus goes to layer 0.
    const int layer = layerContent.getFocusedLayer() < processor.getNumLayers() ? layerContent.getFocusedLayer() : 0;
    layerContent.setFocus (layer, { .engine = layerContent.getFocus().engine, .source = hasSourceToShow (layer) });
    layerContent.rebuildLayerStrips();
    updatePresetNameButton();
}

void TransformerEditor::layersRebuilt()
{
    const int numLayers = processor.getNumLayers();
    // Swaps in the new count and compares the old one: going from 1 layer to 2 counts as growth,
    // from 2 to 1 does not.
    const bool hasGrown = std::exchange (numLayersShown, numLayers) < numLayers;

    popupHandler.attachToSliders (layerContent);
    modStrip.refreshSources();
    // First of the views to follow, since its panel may still refer to a synthesiser that has left
    // the patch.
    sequencerView.followPatch();
    // Also forgets the applied focus. Otherwise applyFocusState() would see the same layer and
    // part as before, return early and leave the visualiser empty.
    closeVisualiser();
    applyFocusState();

    if (hasGrown && ! restoringPatch)
        growForLayers();
}

void TransformerEditor::closeVisualiser()
{
    visualiser.setFocusedVisualiser ({}, false);
    appliedFocus.reset();
}

void TransformerEditor::applyFocusState()
{
    // The inner maximum keeps the range valid when there are no layers: the upper end is then 0,
    // not -1. With three layers, a focus of 5 becomes 2.
    Focus focus { juce::jlimit (0, juce::jmax (0, processor.getNumLayers() - 1), layerContent.getFocusedLayer()), layerContent.getFocus() };
    focus.part.engine = juce::jlimit (0, juce::jmax (0, processor.getNumEngines (focus.layer) - 1), focus.part.engine);

    // Without engines there is no slot to focus, so the layer's source takes the place.
    if (processor.getNumEngines (focus.layer) == 0 && hasSourceToShow (focus.layer))
        focus.part = { .engine = 0, .source = true };

    if (appliedFocus == focus)
        return;

    // Stored before setFocus(), which may lead back here through onFocusChanged; the second run
    // then finds nothing new and returns.
    appliedFocus = focus;
    layerContent.setFocus (focus.layer, focus.part);
    processor.getEditorView().focusedLayer = focus.layer;
    processor.getEditorView().focusedSlot = focus.part.engine;
    showVisualiser (focus);
    sequencerView.followFocus();
}

void TransformerEditor::showVisualiser (const Focus& focus)
{
    std::unique_ptr<TransformerVisualiserPanel> panel;

    if (focus.part.source)
        panel = createSourceVisualiser (processor, theme, { focus.layer });
    else if (focus.part.modifierSample)
        panel = createSourceVisualiser (processor, theme, { focus.layer, focus.part.engine });

    // Neither a source nor a modifier sample gave a panel, so the engine's own is shown. This also
    // covers a source that has none to offer.
    const bool showsEngine = panel == nullptr;

    if (showsEngine)
        panel = processor.createEngineVisualiser (focus.layer, focus.part.engine, theme);

    visualiser.setFocusedVisualiser (std::move (panel),
                                     showsEngine && processor.engineWantsFullVisualiser (focus.layer, focus.part.engine));
}

void TransformerEditor::toggleWaveTakeover (SynthControlPanel* panel)
{
    // Asking for the panel that is already shown closes it, so the same button opens and closes.
    if (panel == nullptr || panel == waveTakeover.getTarget())
        return closeWaveTakeover();

    // Closed through its owner, so that SequencerView deletes its panel and resets the header keys
    // before the overlay changes hands.
    sequencerView.close();
    waveTakeover.setTarget (panel);
    visualiser.setOverlay (&waveTakeover);
}

void TransformerEditor::closeWaveTakeover()
{
    waveTakeover.setTarget (nullptr);

    // The overlay may belong to the sequencer panel by now, and clearing it unasked would take
    // that one away.
    if (visualiser.isParentOf (&waveTakeover))
        visualiser.setOverlay (nullptr);
}

} // namespace halcyne
