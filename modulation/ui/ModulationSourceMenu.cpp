// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationSourceMenu.h"

#include "modulation/ModulationScales.h"

namespace halcyne
{

namespace
{
/** Relatives stand together here, other than in the saved order. */
constexpr std::array<int, numVoiceSources> voiceSourceOrder { 0, 1, 6, 7, 2, 3, 8, 9, 4, 5, 10, 11,
                                                              12, 13, 14, 15, 16, 17, 19, 20, 21, 22, 18 };

// The table decides only the place in the menu; the ids keep the saved index, so the third entry
// is voice source 6. Each index must stand in the table exactly once, or a source is missing or
// doubled.
std::vector<ModulationSourceId> listVoiceSources()
{
    std::vector<ModulationSourceId> sources;

    for (const int index : voiceSourceOrder)
        sources.push_back ({ ModulationKind::voice, index });

    return sources;
}

std::vector<ModulationSourceId> listGlobalSources (Edition edition)
{
    std::vector<ModulationSourceId> sources;

    for (const auto kind : { ModulationKind::lfo, ModulationKind::envelopeFollower, ModulationKind::macro })
        for (int i = 0; i < numModulatorsOfAKind; ++i)
            sources.push_back ({ kind, i });

    // The edition is part of the loop's condition, so outside the instrument no MIDI source is
    // added.
    for (int i = 0; edition == Edition::instrument && i < numMidiSources; ++i)
        sources.push_back ({ ModulationKind::midi, i });

    return sources;
}

// Item ids of the box with sources.
constexpr int addSourceItem = 999, idsPerKind = 100;
} // namespace

void fillAddSourceBox (juce::ComboBox& box,
                       Edition edition,
                       bool takesVoiceSources,
                       const std::vector<ModulationSourceId>& taken)
{
    const auto add = [&] (const std::vector<ModulationSourceId>& sources) {
        // The id packs kind and index: kind 2 with index 3 gives 2 * 100 + 3 + 1 = 204. The 1
        // keeps ids above 0, which a ComboBox uses for no selection. Indices must stay below 100,
        // and no source may reach the id of the prompt.
        for (const auto& source : sources)
            if (std::find (taken.begin(), taken.end(), source) == taken.end())
                box.addItem (modulationSourceName (source.kind, source.index), (int) source.kind * idsPerKind + source.index + 1);
    };

    // Refilling is silent, so that listeners don't take it for a choice by the user.
    box.clear (juce::dontSendNotification);
    box.addItem ("+ Add source...", addSourceItem);
    box.setSelectedId (addSourceItem, juce::dontSendNotification);

    // Headings are needed only when there are two groups to tell apart.
    if (takesVoiceSources)
    {
        box.addSectionHeading ("SYNTH (per-voice)");
        add (listVoiceSources());
        box.addSeparator();
        box.addSectionHeading ("GLOBAL");
    }

    add (listGlobalSources (edition));
}

ModulationSourceId getChosenSource (const juce::ComboBox& box)
{
    const int id = box.getSelectedId();

    // With nothing selected or the prompt showing, the result has the kind none, which callers can
    // test for.
    if (id < 1 || id == addSourceItem)
        return {};

    // Undoes the packing in fillAddSourceBox(): 204 gives 203 / 100 = 2 and 203 % 100 = 3.
    return { (ModulationKind) ((id - 1) / idsPerKind), (id - 1) % idsPerKind };
}

//==============================================================================
juce::PopupMenu makeViaMenu (Edition edition, const ModulationRoute& route, std::function<void (ModulationSourceId)> onChosen)
{
    juce::PopupMenu menu;
    const auto add = [&] (const juce::String& name, const ModulationSourceId& via) {
        // With the kind none the index means nothing, so it is left out of the comparison and the
        // tick still appears.
        const bool isCurrent = route.viaKind == via.kind && (route.viaIndex == via.index || via.kind == ModulationKind::none);
        // The item holds copies of the callback and the source, because it is invoked after this
        // function has returned.
        menu.addItem (name, true, isCurrent, [onChosen, via] { onChosen (via); });
    };

    add ("None (no VIA)", {});
    menu.addSeparator();
    add ("SMOOTH (slew this route)", { ModulationKind::smooth, 0 });
    add ("SLOW (fast up, slow release)", { ModulationKind::slow, 0 });
    menu.addSeparator();

    // Only a route that itself starts from a voice source is offered voice sources here.
    if (route.sourceKind == ModulationKind::voice)
    {
        for (const auto& via : listVoiceSources())
            add (modulationSourceName (via.kind, via.index), via);

        menu.addSeparator();
    }

    for (const auto& via : listGlobalSources (edition))
        add (modulationSourceName (via.kind, via.index), via);

    return menu;
}

juce::PopupMenu makeScaleMenu (int currentScale, std::function<void (int)> onChosen)
{
    juce::PopupMenu menu;

    // The scale's place in the table is both its order in the menu and the value handed to the
    // callback.
    for (int scale = 0; scale < numQuantiserScales; ++scale)
        menu.addItem (quantiserScales[(size_t) scale].name, true, scale == currentScale, [onChosen, scale] { onChosen (scale); });

    return menu;
}

} // namespace halcyne
