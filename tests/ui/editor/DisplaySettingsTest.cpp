// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/DisplaySettings.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"

#include <gtest/gtest.h>

using namespace halcyne;

// Stores a user's choice, then changes the first layer's synthesiser parameters and checks what
// find() makes of both. A background or panel value of 0 leaves the stored choice alone.
// Background 1 gives true but keeps the stored photo set 4, and only background 2 brings in the
// synthesiser's photo set 2.
TEST (DisplaySettings, followsTheFirstSynthesiserBeforeTheUser)
{
    const juce::TemporaryFile file;
    GlobalSettings settings (file.getFile(), Edition::instrument);
    settings.setBgSpace (true);
    settings.setBgPhotoSet (4);
    settings.setModPanel (false);

    TransformerProcessor processor (Edition::instrument);
    const DisplaySettings display (processor, settings);
    const auto& allocation = processor.getPatch().getLayer (0).source.allocation;

    // Host parameters take normalised values, and descriptors are counted from the allocation's
    // start: slot 12 with a start of 10 is descriptor 2.
    const auto set = [&] (const char* id, float value) {
        const int slot = allocation.slotOf (id);
        processor.getHostParameters().pool (slot).setValueNotifyingHost (
            allocation.descriptors[(size_t) (slot - allocation.start)].toNormalised (value));
    };

    const struct
    {
        float background, photoSet, modPanel;
        DisplaySettings::Choice choice;
    } cases[] { { 0, 2, 0, { true, 4, false } }, { 1, 2, 1, { true, 4, true } }, { 2, 2, 2, { false, 2, false } } };

    for (const auto& [background, photoSet, modPanel, choice] : cases)
    {
        set ("synth_bg_mode", background);
        set ("synth_bg_photoset", photoSet);
        set ("synth_mod_panel", modPanel);
        EXPECT_EQ (display.find(), choice) << background;
    }

    // The parameters last asked for { false, 2, false }; once the layer has no synthesiser, the
    // stored choice must return.
    processor.setLayerSource (0, { .type = SourceType::sidechain });
    EXPECT_EQ (display.find(), (DisplaySettings::Choice { true, 4, false }));
}
