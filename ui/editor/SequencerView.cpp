// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/SequencerView.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/sequencers/StepSequencers.h"
#include "synth/engine/SynthSource.h"
#include "ui/editor/header/EditorHeader.h"
#include "ui/editor/VisualiserArea.h"
#include "ui/synth/panel/binding/ParameterDrag.h"

namespace halcyne
{

namespace
{
// Shows the sequencer panel over the visualiser and moves it along when the patch or the focused
// layer changes. The header keys, followPatch() and followFocus() all end in show(), which
// compares the wanted synthesiser and page with the open panel and replaces the panel only when
// they differ. The panel reaches the synthesiser and its parameters through the callbacks that
// makeContext() builds, so it has to go before its synthesiser does.
constexpr int zidurazeNumber = 3; // after the two sequencers

/** An oscillator has one owner among the two sequencers and Ziduraze: this takes it from the other two. */
void claimOscillator (SynthSource& synth, int owner, int oscillator)
{
    // For owner 1 this clears the route in slot 2, and the bit below goes too. For owner 3 both
    // slots lose it and the bit stays.
    for (const int number : { 1, 2 })
        if (number != owner)
            synth.getSequencers().getSlot (number).editPending (
                [=] (SequencerState& state) { state.oscRoute[(size_t) oscillator] = false; });

    if (owner != zidurazeNumber)
        synth.starOscRoute = synth.starOscRoute & ~(1u << oscillator);
}

ParameterBindings findBindings (TransformerProcessor& processor, const SynthSource& synth)
{
    // Held while walking the layers, so that the structure cannot change under the search.
    const juce::ScopedLock structureLock (processor.getNotifier().getStructureLock());

    for (int layer = 0; layer < processor.getNumLayers(); ++layer)
        if (const auto& source = processor.getPatch().getLayer (layer).source; source.object.get() == &synth)
            return makeBindings (source.allocation);

    return {};
}
} // namespace

SequencerView::SequencerView (TransformerProcessor& p, EditorHeader& h, VisualiserArea& v, EditorAlerts& alerts)
    : processor (p), header (h), visualiser (v),
      files (alerts, p.getPresetManager().getUserFolder(), p.getPresetManager().getFactoryFolder())
{
    header.sequencerButton.onClick = [this] { openSequencerView (SequencerPageKind::sequencer); };
    header.zidurazeButton.onClick = [this] { openSequencerView (SequencerPageKind::ziduraze); };
}

void SequencerView::openSequencerView (SequencerPageKind kind)
{
    if (panel != nullptr && panel->getPageKind() == kind)
        close();
    else
        show (findSynth(), kind);
}

void SequencerView::close()
{
    show (nullptr, {});
}

void SequencerView::followPatch()
{
    auto* synth = findSynth();
    // Taken before show(), which overwrites the saved page by way of
    // updateSynthDependentButtons().
    const int savedPage = processor.getEditorView().visualiserView;
    // The saved page opens the panel on the first call only. After that, the synthesiser's own
    // sequencerShown decides.
    const bool opensAsSaved = ! std::exchange (visualiserViewRestored, true) && (savedPage == 1 || savedPage == 2);
    const bool opens = synth != nullptr && (opensAsSaved || synth->sequencerShown);

    show (opens ? synth : nullptr, savedPage == 2 ? SequencerPageKind::ziduraze : SequencerPageKind::sequencer);
}

void SequencerView::followFocus()
{
    if (panel != nullptr)
        show (findSynth(), panel->getPageKind());
}

void SequencerView::show (SynthSource* synth, SequencerPageKind kind)
{
    // This still touches the old synthesiser, so it must be alive when show() is called.
    if (panel != nullptr && &panel->getSynth() != synth)
        panel->getSynth().sequencerShown = false;

    if (synth == nullptr && panel != nullptr)
    {
        // The visualiser lets go of the panel before it is deleted.
        visualiser.setOverlay (nullptr);
        panel.reset();
    }
    else if (synth != nullptr && (panel == nullptr || &panel->getSynth() != synth || panel->getPageKind() != kind))
    {
        juce::NullCheckedInvocation::invoke (onOpening);
        synth->sequencerShown = true;

        auto next = std::make_unique<SequencerPanel> (makeContext (*synth), kind);
        // The new panel replaces the old one as overlay first; the assignment below then deletes
        // the old one.
        visualiser.setOverlay (next.get());
        panel = std::move (next);
    }

    updateSynthDependentButtons();
}

void SequencerView::updateSynthDependentButtons()
{
    const bool hasSynth = findSynth() != nullptr;
    // Kept in the editor view, where followPatch() finds it when an editor is opened later.
    processor.getEditorView().visualiserView = panel != nullptr ? (int) panel->getPageKind() : 0;

    const auto update = [&] (juce::Button& key, SequencerPageKind kind, const juce::String& name, const juce::String& subject) {
        key.setEnabled (hasSynth);
        key.setToggleState (panel != nullptr && panel->getPageKind() == kind, juce::dontSendNotification);
        key.setTooltip (hasSynth ? "Open " + name + " in the visualiser"
                                 : subject + " plays the synthesiser. Set a layer's source to Synth to use it");
    };

    update (header.sequencerButton, SequencerPageKind::sequencer, "the step sequencer", "The sequencer");
    update (header.zidurazeButton, SequencerPageKind::ziduraze, "Ziduraze", "Ziduraze");
}

//==============================================================================
SynthSource* SequencerView::findSynth() const
{
    const juce::ScopedLock structureLock (processor.getNotifier().getStructureLock());
    SynthSource* found = nullptr;

    for (int layer = 0; layer < processor.getNumLayers(); ++layer)
        if (auto* synth = dynamic_cast<SynthSource*> (processor.getPatch().getLayer (layer).source.object.get()))
            if (found == nullptr || layer == getFocusedLayer())
                found = synth;

    return found;
}

SequencerPageContext SequencerView::makeContext (SynthSource& synth)
{
    // The three callbacks below share these parameters, which therefore live as long as the last
    // of them.
    const auto parameters = std::make_shared<const SynthPanelParameters> (processor.getParameterTree(), findBindings (processor, synth));
    SequencerPageContext context { synth, processor, files };

    context.paramReader = [parameters] (const juce::String& id) { return (*parameters)[id].get(); };
    context.paramWriter = [parameters] (const juce::String& id, float value) { (*parameters)[id].set (value); };
    context.startDrag = [parameters] (const juce::String& id) { return std::make_unique<ParameterDrag> (*parameters, id); };
    context.onChanged = [this] { processor.markDirty(); };
    // The synthesiser is held by reference here and in the two callbacks below, so the context
    // must not be used after it is deleted.
    context.onOscRouteClaimed = [&synth] (int number, int oscillator) { claimOscillator (synth, number, oscillator); };
    // The shift binds tighter than the mask: with routes 0b0101, oscillator 2 gives 1 and
    // oscillator 1 gives 0.
    context.starRouteReader = [&synth] (int oscillator) { return (synth.starOscRoute >> oscillator & 1) != 0; };
    context.starRouteWriter = [this, &synth] (int oscillator, bool isOn) {
        synth.starOscRoute = isOn ? synth.starOscRoute | 1u << oscillator : synth.starOscRoute & ~(1u << oscillator);

        // Only switching on takes the oscillator from the two sequencers; switching off leaves it
        // without an owner.
        if (isOn)
            claimOscillator (synth, zidurazeNumber, oscillator);

        processor.markDirty();
    };

    return context;
}

} // namespace halcyne
