// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/PresetFiles.h"
#include "tests/support/Display.h"
#include "tests/support/LiveAudio.h"
#include "tests/support/MessageLoop.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** Clicks, drags, scrolls and types all over the plug-in's windows, and does what hosts do meanwhile. */
class RandomUser
{
public:
    // The seed fixes the sequence of random numbers. The processor is held by reference and must
    // outlive the user, whose destructor still calls it.
    RandomUser (TransformerProcessor& p, int seed) : processor (p), random (seed) { open(); }
    ~RandomUser() { close(); }

    void act()
    {
        // Comes first, so a chooser that the last action opened is told to close before anything
        // else is clicked.
        closeFileChoosers();

        // Each number is a weight, and together they make 101. Act() draws from 0 to 100 and
        // subtracts weights until the result is negative: 75 becomes 15, 3 and then -3, which
        // scrolls.
        const std::pair<int, std::function<void()>> actions[] {
            { 60, [this] { click(); } },
            { 12, [this] { drag(); } },
            { 6, [this] { scroll(); } },
            { 4, [this] { press (juce::KeyPress (juce::KeyPress::escapeKey)); } },
            { 2, [this] { press (juce::KeyPress (juce::KeyPress::returnKey)); } },
            { 4, [this] { press (juce::KeyPress ('a' + random.nextInt (3))); } },
            { 2, [this] { savePreset(); } },
            { 4, [this] { editPatch(); } },
            { 2, [this] { resize(); } },
            { 2, [this] { keepState(); } },
            { 2, [this] { restoreOnAnotherThread(); } },
            { 1, [this] { reopen(); } },
        };

        // The limit must equal the sum of the weights. If it is larger some draws do nothing, and
        // if it is smaller the last actions become rarer or never happen.
        int choice = random.nextInt (101);

        for (const auto& [weight, action] : actions)
        {
            choice -= weight;

            if (choice < 0)
            {
                action();
                return;
            }
        }
    }

private:
    void open()
    {
        editor.reset (processor.createEditorAndMakeActive());
        editor->addToDesktop (juce::ComponentPeer::windowHasTitleBar);
        editor->setVisible (true);
        editor->toFront (true); // else menus close at once
    }

    void close()
    {
        // The processor has to forget its active editor while that still exists, so this comes
        // before the reset.
        processor.editorBeingDeleted (editor.get());
        editor.reset();
    }

    void reopen()
    {
        close();
        // Up to 49 ms without an editor, in which messages that are still under way arrive.
        runMessagesFor (random.nextInt (50));
        open();
    }

    /** They would let the test loose on real files. */
    static void closeFileChoosers()
    {
        auto& desktop = juce::Desktop::getInstance();

        // Counts down, so the indices still to come stay right if a dialog leaves the list.
        for (int i = desktop.getNumComponents(); --i >= 0;)
            if (auto* chooser = dynamic_cast<juce::FileChooserDialogBox*> (desktop.getComponent (i)))
                chooser->exitModalState (0);
    }

    //==============================================================================
    /** Mostly the window in front, such as a menu or an alert. */
    juce::ComponentPeer& pickWindow()
    {
        const int last = juce::ComponentPeer::getNumPeers() - 1;
        // Three times in four the last peer, otherwise one of them all, the last included. The
        // editor must be on the desktop, so that there is at least one.
        return *juce::ComponentPeer::getPeer (random.nextInt (4) == 0 ? random.nextInt (last + 1) : last);
    }

    /** The middle of something in the window, so that small controls are found as often as large ones. */
    juce::Point<float> pickPosition (juce::ComponentPeer& window)
    {
        auto* component = &window.getComponent();

        // Goes down one level at a time and stops early once in twelve, so containers are hit
        // themselves now and then.
        while (component->getNumChildComponents() > 0 && random.nextInt (12) > 0)
        {
            auto* child = component->getChildComponent (random.nextInt (component->getNumChildComponents()));

            // Stops at the parent rather than trying another child.
            if (! child->isVisible())
                break;

            component = child;
        }

        // A random point within the component, converted to the coordinates of the window's own
        // component, which its mouse events use.
        return window.getComponent().getLocalPoint (
            component, component->getLocalBounds().toFloat().getRelativePoint (random.nextFloat(), random.nextFloat()));
    }

    static void moveMouse (juce::ComponentPeer& window, juce::Point<float> position, int buttons)
    {
        // A press may close its window before the release is sent. The reference then points to a
        // peer that is gone, so it is looked up among the living ones first.
        if (juce::ComponentPeer::isValidPeer (&window))
            window.handleMouseEvent (
                juce::MouseInputSource::InputSourceType::mouse, position, buttons, 0.0f, 0.0f, juce::Time::currentTimeMillis());
    }

    // The right button once in five times.
    int pickButton()
    {
        return random.nextInt (5) == 0 ? juce::ModifierKeys::rightButtonModifier : juce::ModifierKeys::leftButtonModifier;
    }

    void click()
    {
        auto& window = pickWindow();
        const auto position = pickPosition (window);
        // Move, press and release at one position that is chosen beforehand, even if the press
        // changes what lies there.
        moveMouse (window, position, 0);
        moveMouse (window, position, pickButton());
        moveMouse (window, position, 0);
    }

    void drag()
    {
        auto& window = pickWindow();
        const int button = pickButton();
        auto position = pickPosition (window);
        moveMouse (window, position, 0);

        // Each round sends the position with the button down and then moves on by up to 60 pixels
        // sideways and 30 up or down.
        for (int i = 0; i < 6; ++i)
        {
            moveMouse (window, position, button);
            // Lets the components react in the middle of the drag; the window may vanish here,
            // which moveMouse() checks.
            runMessagesFor (5);
            position += { 120.0f * (random.nextFloat() - 0.5f), 60.0f * (random.nextFloat() - 0.5f) };
        }

        // Releases the button, or the next action would begin with it held down.
        moveMouse (window, position, 0);
    }

    void scroll()
    {
        auto& window = pickWindow();
        juce::MouseWheelDetails wheel;
        // Both deltas lie between -0.5 and 0.5, so it scrolls either way.
        wheel.deltaX = random.nextFloat() - 0.5f;
        wheel.deltaY = random.nextFloat() - 0.5f;
        window.handleMouseWheel (
            juce::MouseInputSource::InputSourceType::mouse, pickPosition (window), juce::Time::currentTimeMillis(), wheel);
    }

    void press (const juce::KeyPress& key) { pickWindow().handleKeyPress (key); }

    //==============================================================================
    void editPatch()
    {
        const auto& types = processor.getAvailableTransformers();
        // At least 1, since nextInt() needs a range that isn't empty. Without layers this gives
        // layer 0, which then doesn't exist.
        const int layer = random.nextInt (juce::jmax (1, processor.getNumLayers()));

        // Cases 0 to 4 come once in eight times each, and adding an engine takes the other three.
        switch (random.nextInt (8))
        {
            case 0: processor.addLayer(); break;
            case 1: processor.removeLayer (layer); break;
            // Drawn from the largest possible number of engines, so the index often lies past
            // those that the layer has.
            case 2: processor.removeEngine (layer, random.nextInt (maxEnginesPerLayer)); break;
            case 3:
                processor.getModulation().addRoute ({ .targetSlot = random.nextInt (numPoolSlots), .depth = random.nextFloat() });
                break;
            case 4: processor.setLayerSourceWithDefaults (layer, { (SourceType) random.nextInt (numSourceTypes), 0, 0 }); break;
            default: processor.addEngine (layer, types[(size_t) random.nextInt ((int) types.size())].id); break;
        }
    }

    void savePreset()
    {
        // Five names in all, so later saves meet files of earlier ones.
        const auto name = juce::String ("Preset ") + juce::String (random.nextInt (5));
        savePresetFile (processor.getPresetManager(), { .name = name, .category = "FX" }, processor.buildStateTree());
    }

    // Asks for 500 to 2499 by 400 to 1499 pixels; the editor's constrainer has the last word.
    void resize() { editor->setBoundsConstrained ({ 500 + random.nextInt (2000), 400 + random.nextInt (1100) }); }

    // Replaces what was kept before; restoreOnAnotherThread() brings it back after other actions
    // have changed the patch.
    void keepState() { processor.getStateInformation (state); }

    void restoreOnAnotherThread()
    {
        // Nothing has been kept yet.
        if (state.isEmpty())
            return;

        // Declared before the thread, which writes to it, so that it outlives the thread. The
        // thread joins when it goes out of scope.
        std::atomic<bool> isDone { false };
        std::jthread host (
            [&] {
                processor.setStateInformation (state.getData(), (int) state.getSize());
                isDone = true;
            });

        // Messages keep running during the restore. Merely joining would hang if the other thread
        // waited for the message thread.
        while (! isDone)
            runMessagesFor (1);
    }

    TransformerProcessor& processor;
    juce::Random random;
    std::unique_ptr<juce::AudioProcessorEditor> editor;
    juce::MemoryBlock state;
};

/** How long the plug-in is used: a moment, or the seconds that HALCYNE_RANDOM_USE_SECONDS names. */
int getSeconds()
{
    // An unset variable or one without a number reads as 0 and gives 3 seconds, as does anything
    // below 3.
    return juce::jmax (3, juce::SystemStats::getEnvironmentVariable ("HALCYNE_RANDOM_USE_SECONDS", {}).getIntValue());
}

// Has no members of its own; the parameter is the edition that the processor is built for.
class RandomUseTest : public testing::TestWithParam<Edition>
{
};
} // namespace

TEST_P (RandomUseTest, survivesWhileAudioPlays)
{
    HALCYNE_REQUIRE_DISPLAY()

    TransformerProcessor processor (GetParam());
    const LiveAudio audio (processor);
    // The short run uses seed 1 and so makes the same draws each time; longer ones take theirs
    // from the clock.
    const int seed = getSeconds() > 3 ? (int) juce::Time::currentTimeMillis() : 1;
    // Flushed at once, so the seed is on record even if the run crashes.
    std::cout << "seed " << seed << std::endl;

    // Declared after the audio and the processor, so the editor closes while both still exist.
    RandomUser user (processor, seed);
    const auto end = juce::Time::getMillisecondCounter() + (juce::uint32) getSeconds() * 1000;

    while (juce::Time::getMillisecondCounter() < end)
    {
        // Nothing is asserted here: the test passes by getting to its end.
        user.act();
        runMessagesFor (10);
    }
}

INSTANTIATE_TEST_SUITE_P (Editions, RandomUseTest, testing::Values (Edition::instrument, Edition::effect));
