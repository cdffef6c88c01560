// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/SourcePatches.h"
#include "ui/synth/panel/pages/SynthPage.h"

namespace halcyne
{

/** Lists the synthesisers of all presets, and puts the chosen one, or the defaults, into this layer alone. */
class SynthPresetPanel final : public SynthPage
{
public:
    explicit SynthPresetPanel (const SynthPanelContext&);

    /** Reads the list anew. */
    void opened() override;
    void paint (juce::Graphics&) override;
    void resized() override;

private:
    void addKey (juce::TextButton&, const char* tooltip, std::function<void()> onClick);
    void selectPreset (int index);
    void updateSelection();

    const SynthPanelContext& context;
    std::vector<ListedPatch> patches;
    int selectedIndex = -1;

    juce::TextButton prevButton { "<" }, nextButton { ">" }, initButton { "INIT" };
    juce::Component listContent;
    juce::OwnedArray<juce::TextButton> rows;
    juce::Viewport viewport;
};

} // namespace halcyne
