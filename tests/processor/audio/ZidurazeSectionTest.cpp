// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/audio/ziduraze/ZidurazeSection.h"

#include "plugin/GlobalSettings.h"
#include "synth/engine/SynthSource.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"

#include <gtest/gtest.h>

using namespace halcyne;

namespace
{
// Tests the click and the ear by themselves and then the section inside a whole processor.
// hearBeat() renders one beat through a click and moves the moment on by a quarter note, so calls
// in a row hear beats in a row. The clicks also share a lead between instances, which the second
// test passes back and forth. The section tests go through the processor instead, where the switch
// is a parameter, the theme is set on the synthesiser and the click is a global setting.
constexpr int samplesPerBeat = 24000;

/** The pitch of what a click adds during one beat, or 0. */
int hearBeat (ZidurazeClick& click, ZidurazeClick::Moment& moment)
{
    std::vector<float> sound (samplesPerBeat);
    // Both pointers name the same buffer, which does no harm because crossings are counted and not
    // levels.
    click.process (moment, sound.data(), sound.data(), samplesPerBeat);
    moment.ppqPosition += 1.0;
    int numRises = 0;

    // One upward crossing is one period, and periods in 10 ms times 100 are hertz. A sine of 1600
    // Hz has a period of 30 samples and rises 16 times before sample 470; its 17th rise, near 480,
    // must stay out.
    for (size_t i = 1; i < 470; ++i) // just under 10 ms
        numRises += sound[i - 1] <= 0.0f && sound[i] > 0.0f ? 1 : 0;

    return 100 * numRises;
}

SynthSource& synthOf (PlayingProcessor& host) { return dynamic_cast<SynthSource&> (*host->getPatch().getLayer (0).source.object); }
void switchZidurazeOn (PlayingProcessor& host)
{
    host.set (host->getPatch().getLayer (0).source.allocation.slotOf ("synth_star_enable"), 1.0f);
}
} // namespace

TEST (ZidurazeClick, marksBeatOneAndKeepsOutOfBounces)
{
    ZidurazeClick click;
    ZidurazeClick::Moment moment { .isSwitchedOn = true, .isZidurazeRunning = true, .isPlaying = true, .barLength = 3.0 };

    // With a bar of three quarter notes the high pitch comes back on the fourth beat.
    for (const int pitch : { 1600, 1000, 1000, 1600 })
        EXPECT_EQ (hearBeat (click, moment), pitch);

    moment.ppqPosition = 3.0;
    EXPECT_EQ (hearBeat (click, moment), 1600) << "the same beat again, after a jump";

    moment.isOffline = true;
    EXPECT_EQ (hearBeat (click, moment), 0);

    // The click is off and the host stands, which sets up the next step: only switching it on
    // changes there.
    moment.isOffline = moment.isPlaying = moment.isSwitchedOn = false;
    EXPECT_EQ (hearBeat (click, moment), 0);

    moment.isSwitchedOn = true;
    EXPECT_NE (hearBeat (click, moment), 0) << "switched on while the host stands";

    // After a beat of playing the host stands again with the click still on. Nothing was switched
    // this time, so it must be silent.
    moment.isPlaying = true;
    hearBeat (click, moment);
    moment.isPlaying = false;
    EXPECT_EQ (hearBeat (click, moment), 0);
}

TEST (ZidurazeClick, soundsFromOneInstanceUntilThatFallsSilent)
{
    ZidurazeClick first, second;
    // The time starts 16 ms before the 32-bit counter wraps, so 250 ms later it reads 234. Only
    // unsigned differences get this right.
    ZidurazeClick::Moment moment { .isSwitchedOn = true, .isZidurazeRunning = true, .isPlaying = true, .milliseconds = 0xfffffff0 };
    EXPECT_NE (hearBeat (first, moment), 0);

    const struct
    {
        int milliseconds, blockSize;
        // A time 1 ms earlier must not pass for a wait of almost 2^32 ms. 250 ms are just too
        // short, and with blocks of 8192 samples even 400 ms are. The case that takes over stands
        // last, because it moves the lead.
        bool takesOver;
    } cases[] { { -1, 512, false }, { 250, 512, false }, { 400, 8192, false }, { 251, 512, true } };

    for (const auto& c : cases)
    {
        auto later = moment;
        later.milliseconds += (std::uint32_t) c.milliseconds;
        later.hostBlockSize = c.blockSize;
        EXPECT_EQ (hearBeat (second, later) != 0, c.takesOver) << c.milliseconds;
    }

    EXPECT_EQ (hearBeat (first, moment), 0);
    // Hands the lead back at once, without the wait that the cases above needed.
    second.giveUpLead();
    EXPECT_NE (hearBeat (first, moment), 0);
}

TEST (ZidurazeEar, holdsNotesBackThatRingIntoEachOther)
{
    const auto hear = [] (double fallPerSecond) {
        ZidurazeEar ear;
        std::array<float, 256> allocation;

        for (int i = 0; i < 1000; ++i)
        {
            // A note starts every 50 blocks, that is every 12800 samples or 0.27 s. At 20 dB per
            // second it has lost only about 5 dB when the next one comes, at 300 dB per second
            // about 78 dB.
            allocation.fill (juce::Decibels::decibelsToGain ((float) (-fallPerSecond * (i % 50) * 256.0 / 48000.0)));
            ear.listen (allocation.data(), allocation.data(), (int) allocation.size(), i % 50 == 0);
        }

        return ear;
    };

    const auto wash = hear (20.0), plucks = hear (300.0);
    EXPECT_NEAR (wash.getDecaySeconds(), 2.0, 0.3);
    // The smallest of the three values is tested for the wash and the largest for the plucks, so
    // all three have to agree.
    EXPECT_GT (std::min ({ wash.getAdvice().shorten, wash.getAdvice().soften, wash.getAdvice().thinOut }), 0.6f);
    EXPECT_LT (std::max ({ plucks.getAdvice().shorten, plucks.getAdvice().soften, plucks.getAdvice().thinOut }), 0.05f);
}

TEST (ZidurazeSection, playsAndClicksInThePlugInWithoutAllocating)
{
    auto& settings = GlobalSettings::instance (Edition::instrument);
    PlayingProcessor host (Edition::instrument);
    juce::AudioBuffer<float> buffer (2, 512);
    juce::MidiBuffer noMidi;

    const auto playFromStart = [&] {
        // Lives only as long as the blocks are played, so setting up between the passes may
        // allocate.
        const RealtimeGuard guard;
        float peak = 0.0f;

        // 20 blocks are 10240 samples, less than half a beat, so the only click in a pass is the
        // one on the first beat. Each pass jumps back to position 0.
        for (int block = 0; block < 20; ++block)
        {
            host.position.setPpqPosition (block * 512.0 / samplesPerBeat);
            host->processBlock (buffer, noMidi);
            peak = std::max (peak, buffer.getMagnitude (0, 512));
        }

        EXPECT_EQ (guard.violations(), "");
        return peak;
    };

    host.position.setIsPlaying (true);
    settings.setStarClick (true);
    EXPECT_EQ (playFromStart(), 0.0f);

    switchZidurazeOn (host);
    EXPECT_NEAR (playFromStart(), 0.22f, 0.01f);

    settings.setStarClick (false);
    // The peak of this pass is ignored: it keeps a remainder of the click from passing for a note
    // of the theme.
    playFromStart();
    synthOf (host).setZidurazeTheme ("4;1;0,1,60,0.8");
    EXPECT_GT (playFromStart(), 0.01f);
}

TEST (ZidurazeSection, comesBackFromAProjectWithItsThemeButSwitchedOff)
{
    const juce::String theme = "6;99;0,1,60,0.5;1.5,0.25,64,0.75";
    PlayingProcessor host (Edition::instrument), other (Edition::instrument);
    synthOf (host).setZidurazeTheme (theme);
    switchZidurazeOn (host);
    host.play();

    juce::MemoryBlock project;
    host->getStateInformation (project);
    other->setStateInformation (project.getData(), (int) project.getSize());
    EXPECT_EQ (synthOf (other).getZidurazeTheme(), theme);

    // The project was saved with the section switched on, yet it must stay silent here. The theme
    // is compared again afterwards, as playing must not lose it either.
    for (int block = 0; block < 20; ++block)
        EXPECT_EQ (other.play().getMagnitude (0, 512), 0.0f);

    EXPECT_EQ (synthOf (other).getZidurazeTheme(), theme);
}
