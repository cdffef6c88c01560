// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ui/ModulationPopupHandler.h"
#include "processor/TransformerProcessor.h"
#include "theme/DesignSystem.h"
#include "theme/EditorAlerts.h"
#include "ui/backdrop/DeepSpaceBackground.h"
#include "ui/editor/ClickFocus.h"
#include "ui/editor/DisplaySettings.h"
#include "ui/editor/FieldFocus.h"
#include "ui/editor/header/ChanceKeys.h"
#include "ui/editor/header/EditorHeader.h"
#include "ui/editor/header/PresetFlow.h"
#include "ui/editor/layers/LayerContentComponent.h"
#include "ui/editor/MasterStrip.h"
#include "ui/editor/MeterWatch.h"
#include "ui/editor/modulators/ModStripComponent.h"
#include "ui/editor/modulators/TransportLine.h"
#include "ui/editor/RestWatch.h"
#include "ui/editor/SequencerView.h"
#include "ui/editor/VisualiserArea.h"
#include "ui/synth/visualiser/WaveTakeoverOverlay.h"

namespace halcyne
{

// Joins the header, visualiser, layer rack and modulation strip into one window around a shared
// processor, settings and theme. The connect methods are there to wire the parts, a frame timer
// drives nextFrame(), and the processor reports dirty changes through a listener. What was last
// applied is remembered in members such as appliedFocus and appliedDisplay. Many parts are handed
// references to parts above them, so the order of the members is also the order in which they must
// be built.
class GlobalSettings;

/** The window of both editions.

    It joins its parts: places them, decides what is in focus, and follows the processor with one timer. Whatever the
    parts do by themselves is up to them.
*/
class TransformerEditor final : public juce::AudioProcessorEditor,
                                private TransformerProcessor::DirtyListener
{
public:
    explicit TransformerEditor (TransformerProcessor&);
    ~TransformerEditor() override;

    void paint (juce::Graphics&) override;
    void resized() override;
    bool keyPressed (const juce::KeyPress&) override;
    // The caller owns the traverser it gets.
    std::unique_ptr<juce::ComponentTraverser> createKeyboardFocusTraverser() override { return std::make_unique<FieldFocus::Traverser>(); }

private:
    /** What the visualiser shows. */
    struct Focus
    {
        int layer = 0;
        EngineStripContainer::Focus part {};

        // Compares both members, so another part of the same layer counts as another focus.
        bool operator== (const Focus&) const = default;
    };

    void connectHeader();
    void connectPresets();
    void connectLayers();
    void connectModulation();
    void connectOverlays();
    std::vector<juce::Component*> getPartsBelowVisualiser();
    void openWindow();
    void growForLayers();

    void nextFrame();
    // The listener base is private, so outside code can't call this on the editor as such.
    void dirtyStateChanged() override { updatePresetNameButton(); }
    void updatePresetNameButton();
    void updatePresetTooltips();
    void applyDisplaySettings();
    void scanFolders();

    bool hasSourceToShow (int layer) const;
    void refreshAfterPatchChange();
    void layersRebuilt();
    void closeVisualiser();
    void applyFocusState();
    void showVisualiser (const Focus&);
    void toggleWaveTakeover (SynthControlPanel*);
    void closeWaveTakeover();

    // The processor and the settings are held by reference and must outlive the window. They stand
    // first because the initialisers below already use them.
    TransformerProcessor& processor;
    GlobalSettings& settings;
    // Built before the parts that take it and destroyed after them, so their references to it hold
    // for their whole life.
    DesignSystem theme;
    juce::TooltipWindow tooltips;

    VisualiserArea visualiser { theme, processor, settings };
    EditorHeader header { theme, processor.getEdition() };
    MasterStrip masterStrip { theme, processor.getParameterTree(), processor.getMeters() };
    TransportLine transportLine { theme, processor };
    MeterWatch meterWatch { processor.getMeters() };
    RestWatch restWatch { *this };
    ClickFocus clickFocus { *this };
    DeepSpaceBackground background;
    DisplaySettings displaySettings { processor, settings };
    std::optional<DisplaySettings::Choice> appliedDisplay;
    bool applyingModPanel = false;

    EditorAlerts alerts { *this, theme };
    // Must stay above layerContent and chanceKeys: the first is given the address of its library,
    // the second a reference to it.
    PresetFlow presets { *this, theme, processor, settings, alerts };
    SequencerView sequencerView { processor, header, visualiser, alerts };

    VScrollViewport layerViewport;
    LayerContentComponent layerContent { processor, theme, &presets.getLibrary() };
    WaveTakeoverOverlay waveTakeover;
    // Its destructor takes a mouse listener off a button of the header, so the header has to be
    // declared earlier and thus live longer.
    ChanceKeys chanceKeys { processor, header, layerContent, presets };
    std::optional<Focus> appliedFocus; // nothing while there is no visualiser for it
    int seenTopologyVersion = -1;
    int numLayersShown = 0;
    bool restoringPatch = false;

    ModStripComponent modStrip { theme, processor.getModulation(), processor.getParameterTree() };
    ModulationPopupHandler popupHandler { processor.getModulation(), theme };
    // Stays last: it is then destroyed first, and no frame can reach parts that are already gone.
    FrameTimer timer { [this] { nextFrame(); } };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (TransformerEditor)
};

} // namespace halcyne
