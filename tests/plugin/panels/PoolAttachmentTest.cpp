// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/panels/PoolAttachment.h"
#include "tests/support/MessageLoop.h"
#include "tests/support/PatchParameters.h"
#include "theme/ControlStyles.h"

#include <thread>

using namespace halcyne;

namespace
{
class PoolAttachmentTest : public testing::Test
{
protected:
    /** Binds a fresh slider to slot 12. */
    SliderBinding bind (const ParameterDescriptor& descriptor)
    {
        // The list of bindings is a temporary that ends with this call. The returned object is
        // what keeps the slider connected, so a test has to hold on to it.
        return attachSliderToPool (patch.tree, slider, { { "value", "P012", true, descriptor } }, "value");
    }

    PatchParameters patch;
    // Refers into the patch, which therefore has to be declared first.
    PoolParameter& parameter = patch.parameters.pool (12);
    juce::Slider slider;
};

const ParameterDescriptor percentage { .id = "value", .name = "Value", .maxValue = 100.0f, .defaultValue = 25.0f, .unit = "%" };
} // namespace

TEST_F (PoolAttachmentTest, writesEachChangeAsAGestureOfItsOwn)
{
    const auto binding = bind (percentage);
    const HostRecord record (parameter);
    // The synchronous notification runs the listeners before setValue() returns, so the record is
    // complete when it is checked.
    slider.setValue (20.0, juce::sendNotificationSync);
    slider.setValue (50.0, juce::sendNotificationSync);

    // On a range of 0 to 100, 20 becomes 0.200. Each change has its own pair of brackets, so the
    // two were not merged into one gesture.
    EXPECT_EQ (record.text, "[0.200][0.500]");
    EXPECT_EQ ((int) slider.getProperties()["poolSlot"], 12);
}

TEST_F (PoolAttachmentTest, followsTheHostFromAnyThreadAndWritesNothingBack)
{
    // Set before the binding is made, so the slider must start at 10 and not at the descriptor's
    // default of 25.
    parameter.setValueNotifyingHost (0.1f);
    const auto binding = bind (percentage);
    EXPECT_NEAR (slider.getValue(), 10.0, 1.0e-4);

    parameter.setValueNotifyingHost (0.3f);
    EXPECT_NEAR (slider.getValue(), 30.0, 1.0e-4);

    const HostRecord record (parameter);
    // A slider may not be touched from this thread, so the new value has to be left for the
    // message thread to pick up.
    std::thread ([this] { parameter.setValueNotifyingHost (0.7f); }).join();

    // Waits up to 500 * 10 ms, five seconds. The bound of 50 lies between the old 30 and the new
    // 70. No message loop runs here, so the timers are called by hand.
    for (int i = 0; i < 500 && slider.getValue() < 50.0; ++i)
    {
        juce::Thread::sleep (10);
        juce::Timer::callPendingTimersSynchronously();
    }

    EXPECT_NEAR (slider.getValue(), 70.0, 1.0e-4);
    // This is the thread's own change, without brackets. A slider that wrote the value back would
    // add an entry.
    EXPECT_EQ (record.text, "0.700");
}

TEST_F (PoolAttachmentTest, fallsSilentWhenTheSlotHasANewOwner)
{
    const auto binding = bind (percentage);
    // From here on the slot belongs to another owner, and the binding made before is out of date
    // although it still exists.
    parameter.startNewGeneration();

    slider.setValue (50.0, juce::sendNotificationSync);
    // Neither direction works any longer: the slider's 50 doesn't reach the slot, and the slot's
    // 0.2 doesn't move the slider.
    EXPECT_EQ (parameter.get(), 0.0f);
    parameter.setValueNotifyingHost (0.2f);
    EXPECT_EQ (slider.getValue(), 50.0);
}

TEST_F (PoolAttachmentTest, showsValuesAsTheParameterSays)
{
    const auto in = [] (const char* unit) {
        // The degree sign is not ASCII, so the unit has to be read as UTF-8.
        return ParameterDescriptor { .minValue = -1000.0f, .maxValue = 1000.0f, .unit = juce::String::fromUTF8 (unit) };
    };
    // A choice is rounded to the nearest entry, 0.6 to HP, and values outside the range take the
    // entry at that end.
    const ParameterDescriptor choice { .maxValue = 1.0f, .isChoice = true, .choices = { "LP", "HP" } };

    for (const auto& [descriptor, value, text] : std::initializer_list<std::tuple<ParameterDescriptor, double, const char*>> {
             { in ("ms"), 12.345, "12.3 ms" },
             { in ("Hz"), 440.4, "440 Hz" },
             { in ("dB"), -3.0, "-3.00 dB" },
             { in ("°"), 89.6, "90 °" },
             { in ("x"), 1.5, "1.50 x" },
             { choice, 0.6, "HP" },
             { choice, -3.0, "LP" },
             { choice, 7.0, "HP" } })
    {
        // The binding ends with each pass, so the same slider and slot can be bound again with the
        // next descriptor.
        const auto binding = bind (descriptor);
        EXPECT_EQ (slider.getTextFromValue (value), juce::String::fromUTF8 (text));
    }
}

TEST_F (PoolAttachmentTest, keepsTheFormatThatThePanelChose)
{
    // Chosen before the binding is made, which must not replace it with the percent format: 44
    // times 10 reads "440.0 Hz".
    setSliderHzFormatRemapped (slider, [] (double value) { return value * 10.0; });
    const auto binding = bind (percentage);
    slider.setValue (44.0);
    EXPECT_EQ (getSliderValueText (slider), "440.0 Hz");
}

TEST_F (PoolAttachmentTest, leavesTheSliderAloneWithoutABinding)
{
    const auto binding = attachSliderToPool (patch.tree, slider, {}, "value");
    EXPECT_EQ (binding.poolAttachment, nullptr);
    // 10 is the maximum of an untouched JUCE slider, so its range was not changed either.
    EXPECT_EQ (slider.getMaximum(), 10.0);
}

TEST_F (PoolAttachmentTest, aKnobOutsideThePoolFollowsAutomationAndEndsItsGesture)
{
    auto& pan = *patch.tree.getParameter (layerPanId (0));
    // Held in an optional so that it can be destroyed before the end of the test.
    std::optional<HostAttachment> attachment (std::in_place, pan, slider);
    std::thread ([&] { pan.setValueNotifyingHost (1.0f); }).join();

    // Begins after the thread's change, so an empty text means that following the automation wrote
    // nothing back.
    const HostRecord record (pan);
    runMessagesFor (100);

    EXPECT_NEAR (slider.getValue(), slider.getMaximum(), 0.001);
    EXPECT_EQ (record.text, "");

    // Opens a drag that lasts until the end of the test, as if the mouse button were still down.
    const juce::Slider::ScopedDragNotification drag (slider);
    slider.setValue (slider.getMinimum(), juce::sendNotificationSync);
    attachment.reset(); // its row goes in the middle of a drag
    // The closing bracket must come from the attachment as it goes. Otherwise the host would be
    // left with an open gesture.
    EXPECT_EQ (record.text, "[0.000]");
}
