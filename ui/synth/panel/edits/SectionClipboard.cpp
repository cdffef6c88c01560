// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/edits/SectionClipboard.h"

#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"

namespace halcyne
{

namespace
{
// Copies a section's parameters, modulation routes and, for an oscillator, its wavetable and slot
// into one shared clipboard, and pastes them into another section of the same kind. Entries are
// kept under the key without its section prefix, so pasting puts the target's prefix in front:
// "synth_f1_drive" is held as "drive" and goes to "synth_f2_drive". Copying overwrites the whole
// clipboard; pasting reads it without changing it and runs as one undoable step.
struct SectionClipboardEntry
{
    juce::String suffix;
    float normalised;
    std::vector<ModulationRoute> routes;
};

/** Goes with the framework, as it may be the last to hold a sample. */
struct SectionClipboard final : private juce::DeletedAtShutdown
{
    // Clears the static pointer, which would otherwise go on pointing at the deleted object.
    ~SectionClipboard() override { clearSingletonInstance(); }

    // A fresh clipboard already has the kind oscillator by default, so the entries have to tell
    // whether anything was copied.
    bool fits (SynthSection target) const noexcept { return section.kind == target.kind && ! entries.empty(); }

    SynthSection section;
    std::vector<SectionClipboardEntry> entries;
    SavedWaveTable waveTable;
    OscSlotSnapshot snapshot;

    // This kind of singleton is created without a lock, so the clipboard has to be used from one
    // thread.
    JUCE_DECLARE_SINGLETON_SINGLETHREADED_MINIMAL_INLINE (SectionClipboard)
};

void pasteEntry (const SynthPanelContext& context, const SectionClipboardEntry& entry, const BoundSynthParam& target)
{
    // A suffix that the target section has no parameter for is skipped.
    if (! target.isBound())
        return;

    auto& modulation = context.processor.getModulation();
    target.setNormalised (entry.normalised);
    modulation.removeRoutesInSlotRange (target.getSlot(), 1);

    // Each route is a copy in which just the target slot changes, so the same entry can be pasted
    // again elsewhere.
    for (auto route : entry.routes)
    {
        route.targetSlot = target.getSlot();
        modulation.addRoute (route);
    }
}
} // namespace

juce::String SynthSection::getDisplayName() const
{
    // Indexed by Kind, so the order has to follow the enum; envelopes have names of their own and
    // are indexed by the section, from 0 to 3.
    constexpr const char* numbered[] { "Oscillator ", "Filter ", "LFO " };
    constexpr const char* envelopes[] { "Filter Env", "VCA Env", "Env 3", "Env 4" };
    return kind == Kind::envelope ? envelopes[index] : numbered[(int) kind] + juce::String (index + 1);
}

juce::String SynthSection::getParamPrefix() const
{
    constexpr const char* numbered[] { "osc", "f", "lfo" };
    constexpr const char* envelopes[] { "fenv", "venv", "env3", "env4" };
    // The index counts from 0 and the keys from 1: filter 0 gives "synth_f1_", envelope 2 gives
    // "synth_env3_".
    return "synth_" + (kind == Kind::envelope ? envelopes[index] : numbered[(int) kind] + juce::String (index + 1)) + "_";
}

void copySection (const SynthPanelContext& context, SynthSection section)
{
    const bool isOscillator = section.kind == SynthSection::Kind::oscillator;
    const auto prefix = section.getParamPrefix();
    const auto allRoutes = context.processor.getModulation().copyRoutes();

    auto& clipboard = *SectionClipboard::getInstance();
    clipboard.section = section;
    // Sections of other kinds store empty values here, so nothing of an oscillator copied earlier
    // is left behind.
    clipboard.waveTable = isOscillator ? context.synth.getOscWaveTable (section.index) : SavedWaveTable();
    clipboard.snapshot = isOscillator ? context.synth.getOscSlot (section.index) : OscSlotSnapshot();
    clipboard.entries.clear();

    for (const auto& binding : context.parameters.getBindings())
    {
        if (! binding.key.startsWith (prefix))
            continue;

        const auto parameter = context.parameters[binding.key];
        auto routes = allRoutes;
        // Keeps the routes that lead to this parameter's slot.
        std::erase_if (routes, [&] (const auto& route) { return route.targetSlot != parameter.getSlot(); });
        clipboard.entries.push_back ({ binding.key.substring (prefix.length()), parameter.getNormalised(), std::move (routes) });
    }
}

void pasteSection (const SynthPanelContext& context, SynthSection section)
{
    const auto& clipboard = *SectionClipboard::getInstance();

    if (! clipboard.fits (section))
        return;

    context.editUndoably ([&] {
        // Null for a section that is no oscillator; the target's slot is then left alone.
        if (clipboard.snapshot.current != nullptr)
            context.synth.setOscSlot (section.index, clipboard.snapshot);

        if (section.kind == SynthSection::Kind::oscillator)
            context.synth.setOscWaveTable (section.index, clipboard.waveTable);

        for (const auto& entry : clipboard.entries)
            pasteEntry (context, entry, context.parameters[section.getParamPrefix() + entry.suffix]);
    });
}

juce::PopupMenu makeSectionMenu (const SynthPanelContext& context, SynthSection section)
{
    const auto& clipboard = *SectionClipboard::getInstance();
    const auto origin = clipboard.fits (section) ? " (from " + clipboard.section.getDisplayName() + ")" : juce::String();

    juce::PopupMenu menu;
    // The menu's actions hold the context by reference, so it has to outlive the menu; the section
    // is copied.
    menu.addItem ("Copy " + section.getDisplayName(), [&context, section] { copySection (context, section); });
    menu.addItem ("Paste to " + section.getDisplayName() + origin, clipboard.fits (section), false, [&context, section] {
        pasteSection (context, section);
    });
    return menu;
}

} // namespace halcyne
