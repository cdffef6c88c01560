// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/filters/lpf/LPFTransformer.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "tests/support/EngineRunner.h"
#include "tests/support/Mouse.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
/** The gain of one section; the trapezoidal integrators bend the frequency axis by a tangent. */
double sectionGain (double frequency, double cutoff, double damping, bool highPass, double rate)
{
    // Both frequencies are bent alike, so the cutoff itself stays exact, while others shift more
    // the closer they come to half the sample rate.
    const auto warp = [rate] (double hz) { return std::tan (juce::MathConstants<double>::pi * hz / rate); };
    const double w = warp (frequency) / warp (cutoff);
    // At the cutoff w is 1 and the gain is 1 / damping for low-pass and high-pass alike: 0.5 with
    // a damping of 2, and 5 with 0.2.
    return (highPass ? w * w : 1.0) / std::hypot (1.0 - w * w, damping * w);
}
} // namespace

TEST (LPFTransformer, hasTheResponseOfItsSections)
{
    struct Case
    {
        double rate;
        float cutoff, resonance, mode, slope;
    };

    for (const auto& c : { Case { 48000.0, 1000.0f, 0.0f, 0.0f, 0.0f },
                           Case { 44100.0, 1000.0f, 50.0f, 0.0f, 1.0f },
                           Case { 192000.0, 8000.0f, 80.0f, 0.0f, 3.0f },
                           Case { 192000.0, 300.0f, 0.0f, 1.0f, 2.0f },
                           Case { 44100.0, 2000.0f, 90.0f, 1.0f, 1.0f } })
    {
        EngineRunner runner ("lpf", c.rate);
        runner.set ("cutoff", c.cutoff);
        runner.set ("resonance", c.resonance);
        runner.set ("mode", c.mode);
        runner.set ("slope", c.slope);
        const auto response = runner.process (signals::impulse ((int) c.rate));

        for (const double frequency : { 0.25 * c.cutoff, 1.0 * c.cutoff, 2.0 * c.cutoff })
        {
            const bool highPass = c.mode > 0.0f;
            // The resonance acts on the first section only, and the slope adds that many sections
            // with a damping of 2. In the second case the first section passes the cutoff at 1 and
            // the added one at 0.5, so -6.02 dB are expected.
            const double expected = sectionGain (frequency, c.cutoff, 2.0 - 0.02 * c.resonance, highPass, c.rate)
                                    * std::pow (sectionGain (frequency, c.cutoff, 2.0, highPass, c.rate), c.slope);

            EXPECT_NEAR (signals::magnitudeInDecibels (response, frequency, c.rate),
                         juce::Decibels::gainToDecibels (expected, -200.0),
                         0.05)
                << frequency << " Hz, cutoff " << c.cutoff << ", resonance " << c.resonance << ", slope " << c.slope;
        }
    }
}

// An engine at its defaults must leave the phase alone as well as the level, since a track is
// often mixed with a copy of itself.
TEST (LPFTransformer, leavesATrackAloneUntilItIsTurned)
{
    for (const double rate : { 44100.0, 48000.0, 96000.0 })
    {
        const auto track = signals::impulse (4096);
        auto mixed = EngineRunner ("lpf", rate).process (track);
        // Adding the dry track makes the phase audible: in step the sum is 2, but a turn of 90
        // degrees would leave only 1.41, 3 dB less.
        mixed.addFrom (0, 0, track, 0, 0, track.getNumSamples());

        for (const double frequency : { 1000.0, 10000.0, 16000.0 })
            EXPECT_NEAR (signals::magnitudeInDecibels (mixed, frequency, rate), juce::Decibels::gainToDecibels (2.0), 0.15)
                << frequency << " Hz at " << rate;
    }
}

TEST (LPFTransformer, changesWithoutAClick)
{
    constexpr double rate = 48000.0;
    // The tone is 50 whole periods, so the second run joins the first without a jump of its own.
    const auto tone = signals::sine (100.0, rate, 24000);

    struct Case
    {
        const char* parameter;
        float from, to;
    };

    for (const auto& c : { Case { "mode", 0.0f, 1.0f },
                           Case { "slope", 3.0f, 0.0f },
                           Case { "slope", 0.0f, 3.0f },
                           Case { "cutoff", 20000.0f, 100.0f },
                           Case { "resonance", 0.0f, 100.0f } })
    {
        for (float highPass : { 0.0f, 1.0f })
        {
            EngineRunner runner ("lpf", rate);
            // A cutoff of 150 Hz lies close to the 100 Hz tone, so a change of mode, slope or
            // resonance makes a real difference to it.
            runner.set ("cutoff", 150.0f);
            runner.set ("mode", highPass);
            // This comes after the common settings, so a case that names the mode or the cutoff
            // begins at its own value.
            runner.set (c.parameter, c.from);
            runner.process (tone);
            runner.set (c.parameter, c.to);
            // Only the run after the change is measured, and its first sample is already filtered
            // under the new setting.
            EXPECT_LT (signals::sharpestBend (runner.process (tone)), 0.002f) << c.parameter << " to " << c.to;
        }
    }
}

TEST (LPFTransformer, keepsTheChoiceOfItsSpectrumWithThePatch)
{
    EngineRunner saved ("lpf"), restored ("lpf");
    // The reference is to the second engine, so what it shows can only have come through the
    // state.
    auto& scope = restored.as<LPFTransformer>().scope;

    DesignSystem theme;
    const auto visualiser = saved.engine->createVisualiser (theme);
    // The panel needs a size and must be visible, or no component would be found at the point
    // asked for below.
    visualiser->setBounds (0, 0, 300, 150);
    visualiser->setVisible (true);
    auto* scopeSwitch = visualiser->getComponentAt (290, 130);
    // The panel itself is returned where no child lies, so this makes sure that the press reaches
    // the switch.
    ASSERT_NE (scopeSwitch, visualiser.get());
    Mouse (*scopeSwitch).press();

    restored.engine->setCustomState (saved.engine->getCustomState());
    EXPECT_TRUE (scope.showsPost);

    // An empty state, a text and an object without entries must all leave the choice as it is,
    // since a patch may hold any of them.
    for (const auto& other : { juce::var(), juce::var ("text"), juce::JSON::parse ("{}") })
        restored.engine->setCustomState (other);

    EXPECT_TRUE (scope.showsPost);
}
