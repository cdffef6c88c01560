// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "tests/support/Children.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/Mouse.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/WaveTableFiles.h"
#include "theme/DesignSystem.h"
#include "ui/synth/particles/ParticleControlPanel.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Layer 0 holds a particle source and gets an empty engine list, so what play() measures comes
// from the source. Parameters are written through the processor and read back from the host's
// pool, which shows what a panel or a restored state has really stored.
struct ParticleLayer : testing::Test
{
    ParticleLayer()
    {
        processor->setLayerSourceWithDefaults (0, { SourceType::particles });
        processor.setEngines (0, {});
    }

    // The tests write real files into the user's wavetable folder. Removing it after each test
    // keeps the table numbers of the next one predictable.
    ~ParticleLayer() override { getUserWaveTableFolder().deleteRecursively(); }

    const SourceSlot& slot() const { return processor->getPatch().getLayer (0).source; }
    ParticleEngine& engine() const { return dynamic_cast<ParticleEngine&> (*slot().object); }
    // Slots count through the whole pool, descriptors from 0 within this source, hence the
    // subtraction: a slot of start + 3 is descriptors[3]. The id has to exist in the source.
    const ParameterDescriptor& describe (const char* id) const
    {
        return slot().allocation.descriptors[(size_t) (slot().allocation.slotOf (id) - slot().allocation.start)];
    }
    void set (const char* id, float value) { processor.setSourceParameter (0, id, value); }
    // The pool holds normalised values; the descriptor turns them back into the parameter's own
    // range, so tests can compare with numbers such as table 19.
    float get (const char* id) const
    {
        return describe (id).fromNormalised (processor->getHostParameters().poolValue (slot().allocation.slotOf (id)));
    }

    void addTable (const char* path) const { writeWaveTable (getUserWaveTableFolder().getChildFile (path), makeSineFrames (6)); }

    // Gives null when the layer's source has a panel of another type.
    std::unique_ptr<ParticleControlPanel> openPanel()
    {
        return std::unique_ptr<ParticleControlPanel> (
            dynamic_cast<ParticleControlPanel*> (createSourcePanel (*processor, theme, {}).release()));
    }

    // Returns the highest peak of all the blocks, so a sound that comes and goes within them still
    // counts.
    float play (int numBlocks)
    {
        float peak = 0.0f;

        for (int i = 0; i < numBlocks; ++i)
            peak = std::max (peak, processor.play().getMagnitude (0, processor.blockSize));

        return peak;
    }

    PlayingProcessor processor;
    DesignSystem theme;
};
} // namespace

// A table's number depends on which files are there, so the path has to decide. m.wav is 18 while
// alone, 19 once a.wav sorts before it, and 20 when b.wav comes too.
TEST_F (ParticleLayer, keepsItsTableThroughRescansAndSavingEvenWhileTheFileIsAway)
{
    addTable ("m.wav");
    set ("table", 18);
    // Not a pool parameter but a field of the engine; it is changed before saving to show that the
    // state carries it as well.
    engine().view3D = false;
    const auto saved = processor->buildStateTree();

    addTable ("a.wav");
    processor->resolveSynthWaveTables();
    EXPECT_EQ (get ("table"), 19.0f);

    // The saved state still says 18, which now belongs to a.wav. Restoring must follow the path to
    // 19 instead.
    ASSERT_TRUE (processor->restoreStateTree (saved));
    EXPECT_EQ (get ("table"), 19.0f);
    EXPECT_FALSE (engine().view3D);

    getUserWaveTableFolder().getChildFile ("m.wav").deleteFile();
    processor->resolveSynthWaveTables();
    ASSERT_TRUE (processor->restoreStateTree (saved));
    // Saves and restores once more while the file is missing. The path has to survive this round
    // trip, or m.wav could not be found again when it returns below.
    ASSERT_TRUE (processor->restoreStateTree (processor->buildStateTree()));
    EXPECT_EQ (get ("table"), 18.0f);
    EXPECT_EQ (engine().getTablePaths().getLibraryIndex (18), -1) << "a.wav has this number now";
    EXPECT_EQ (findChildren<SynthSelectorBox> (*openPanel())[0]->getText(), "M");

    addTable ("b.wav");
    addTable ("m.wav");
    processor->resolveSynthWaveTables();
    EXPECT_EQ (get ("table"), 20.0f);
}

TEST_F (ParticleLayer, burstSoundsWithoutNotesAndSpringsBack)
{
    // With track at 1 the layer waits for notes, so the ten blocks before the burst are exactly
    // silent.
    set ("track", 1.0f);
    auto panel = openPanel();
    EXPECT_EQ (play (10), 0.0f);

    auto* burst = findButton (*panel, "BURST");
    burst->setToggleState (true, juce::sendNotificationSync);
    EXPECT_GT (play (20), 0.005f);

    // The key resets its parameter while messages run, so the loop has to pump them; sleeping
    // alone would not let it spring back.
    while (get ("burst") > 0.0f)
        runMessagesFor (20);

    // Closes the panel while the key is still down. The parameter must be back at 0 at once, since
    // no key is left to release it.
    burst->setToggleState (true, juce::sendNotificationSync);
    panel.reset();
    EXPECT_EQ (get ("burst"), 0.0f);
}

// The notes are a mask of twelve bits with C as bit 0. D major is C#, D, E, F#, G, A and B, bits
// 1, 2, 4, 6, 7, 9 and 11, which makes 0xad6.
TEST_F (ParticleLayer, aNamedScaleMovesWithTheRoot)
{
    const auto panel = openPanel();
    auto& scale = findChildren<ParticleNoteKeys> (*panel)[0]->getScaleBox();
    auto& root = dynamic_cast<juce::ComboBox&> (*panel->findControl ("root"));

    scale.setSelectedItemIndex (1, juce::sendNotificationSync);
    root.setSelectedItemIndex (2, juce::sendNotificationSync);
    EXPECT_EQ (get ("notes"), (float) 0xad6);
    EXPECT_EQ (scale.getText(), "Major");
    EXPECT_TRUE (findButton (*panel, "F#")->getToggleState());

    // Taking F# out clears bit 6: 0xad6 - 0x40 = 0xa96. That is no named scale any more, so the
    // new root leaves the mask as it is and the box reads Chromatic.
    findButton (*panel, "F#")->onClick();
    root.setSelectedItemIndex (5, juce::sendNotificationSync);
    EXPECT_EQ (get ("notes"), (float) 0xa96);
    EXPECT_EQ (scale.getText(), "Chromatic");
}

TEST_F (ParticleLayer, controlsWithoutEffectAreGreyed)
{
    // The two numbers are values of the mode parameter: one that gives the control an effect, one
    // that takes it away.
    struct Case
    {
        const char *control, *mode;
        float usable, useless;
    };

    const auto panel = openPanel();

    // The usable value comes first and the useless one second, so each control has to follow a
    // change and not just start out right. For wt_drift the border lies between 17 and 18, the
    // number the first user file gets in the test above.
    for (const auto& c : { Case { "centre", "track", 0, 1 },
                           Case { "rate", "sync", 0, 1 },
                           Case { "lfo2_div", "lfo2_sync", 1, 0 },
                           Case { "wt_drift", "table", 18, 17 },
                           Case { "root", "pitch_mode", 3, 2 },
                           Case { "child_mute", "children", 1, 0 } })
    {
        set (c.mode, c.usable);
        EXPECT_TRUE (panel->findControl (c.control)->isEnabled()) << c.control;
        set (c.mode, c.useless);
        EXPECT_FALSE (panel->findControl (c.control)->isEnabled()) << c.control;
    }
}

TEST_F (ParticleLayer, aPatchBringsItsTableByPathAndDefaultsForTheRest)
{
    addTable ("a.wav");
    addTable ("b.wav");
    set ("rate", 5);
    const auto panel = openPanel();
    // The patch says table 30 but names b.wav, which is 19 here, and the path wins. It doesn't
    // mention rate, so the 5 set before must give way to the default of 67.0608.
    findChildren<ParticlePresetsKey> (*panel)[0]->apply ({ "Rain", { { "life", 2.0f }, { "table", 30.0f } }, "b.wav" });

    EXPECT_NEAR (get ("life"), 2.0f, 0.001f);
    EXPECT_NEAR (get ("rate"), 67.0608f, 0.001f);
    EXPECT_EQ (get ("table"), 19.0f);
    EXPECT_EQ (findChildren<SynthSelectorBox> (*panel)[0]->getText(), "B");
}

// Takes pictures of the idle and the playing layer, then of the table view in both drawing modes.
// The checks in between cover sound and the dragged view angles.
TEST_F (ParticleLayer, isShownWhileItPlays)
{
    PictureSheet panels ("particle-panel"), views ("particle-views");
    addTable ("Sweep.wav");
    const auto panel = openPanel();
    const auto cloud = createSourceVisualiser (*processor, theme, {});
    auto& view = *findChildren<ParticleTableView> (*panel)[0];
    panels.add (*panel, 1574, 591);
    views.add (*cloud, 420, 200);

    // 661 is 0x295, bits 0, 2, 4, 7 and 9 of the note mask: C, D, E, G and A.
    for (const auto& [id, value] : { std::pair { "track", 0.0f },
                                     { "pitch_mode", 1.0f },
                                     { "notes", 661.0f },
                                     { "range", 2.0f },
                                     { "life", 0.3f },
                                     { "generations", 1.0f },
                                     { "table", 1.0f } })
        set (id, value);

    EXPECT_GT (play (70), 0.01f);
    runMessagesFor (50);
    panels.add (*panel, 1574, 591);
    views.add (*cloud, 840, 200);

    Mouse mouse (view);
    mouse.press();
    mouse.drag (-50.0f, -5.0f);
    mouse.release();
    // The angles are read from the engine and not from the view, so the drag has to be stored
    // there.
    EXPECT_FLOAT_EQ (engine().view.yaw, 30.0f);
    EXPECT_EQ (engine().view.pitch, 0.0f);

    ASSERT_TRUE (processor->getSourceServices().waveTables.buildTable (0));

    // Six pictures, three tables in each mode. view3D is written straight to the engine, the table
    // through its parameter.
    for (const bool is3D : { true, false })
    {
        for (const float table : { 5.0f, 16.0f, 18.0f })
        {
            engine().view3D = is3D;
            set ("table", table);
            views.add (view, 411, 192);
        }
    }
}

TEST (NoiseLayer, soundsAndIsShownInBothEditions)
{
    PictureSheet sheet ("noise");

    for (const auto edition : { Edition::effect, Edition::instrument })
    {
        PlayingProcessor processor (edition);
        DesignSystem theme;
        ASSERT_TRUE (processor->setLayerSourceWithDefaults (0, { SourceType::noise }));
        // Each edition gets its own colour, so the two pictures show different settings of the
        // panel.
        processor.set (processor->getPatch().getLayer (0).source.allocation.slotOf ("colour"), edition == Edition::effect ? 0.2f : 0.8f);

        // Eight blocks go by first; the ninth alone is measured.
        for (int i = 0; i < 8; ++i)
            processor.play();

        EXPECT_GT (processor.play().getMagnitude (0, processor.blockSize), 0.01f);
        sheet.add (*createSourcePanel (*processor, theme, {}), 86, 226);
        sheet.add (*createSourceVisualiser (*processor, theme, {}), 560, 226);
    }
}

TEST (ParticleLayerInTheEffect, soundsWithoutNotes)
{
    PlayingProcessor processor (Edition::effect);
    ASSERT_TRUE (processor->setLayerSourceWithDefaults (0, { SourceType::particles }));
    // Each try plays another block, which gives the first particles time to sound. Neither a note
    // nor a change to track is needed in this edition.
    EXPECT_TRUE (comesTrue ([&] { return processor.play().getMagnitude (0, processor.blockSize) > 0.01f; }));
}
