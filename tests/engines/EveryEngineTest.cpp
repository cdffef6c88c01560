// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/RealFft.h"
#include "plugin/audio/AudioText.h"
#include "plugin/panels/TransformerPanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/BounceFollower.h"
#include "plugin/transformer/TransformerCatalogue.h"
#include "plugin/transformer/TransformerRegistry.h"
#include "tests/support/Children.h"
#include "tests/support/EngineRunner.h"
#include "tests/support/NeuralModels.h"
#include "tests/support/Pictures.h"
#include "tests/support/PlayingProcessor.h"
#include "tests/support/RealtimeGuard.h"
#include "tests/support/WrittenMemory.h"
#include "theme/DesignSystem.h"

#include <gtest/gtest.h>

using namespace halcyne;

/** What every engine of the catalogue has to do, whatever it sounds like. */
class EveryEngine : public testing::TestWithParam<std::string>
{
protected:
    const juce::String id { GetParam() };
};

// Takes the registered engines that the catalogue knows too, so a new one is tested without being
// listed here. The ids also become the names of the tests, so they have to be unique and made of
// characters that GoogleTest accepts in a name.
static std::vector<std::string> findEngineIds()
{
    std::vector<std::string> ids;

    for (const auto& info : TransformerRegistry::instance().getInfos())
        if (findTransformerType (info.id) != nullptr)
            ids.push_back (info.id.toStdString());

    return ids;
}

/** A tune of two seconds, again and again, under one high tone that is held: notes with overtones, and a noise on each beat. */
static signals::Signal playTune (int numSamples)
{
    constexpr int noteLength = 12000;
    constexpr std::array notes { 45, 64, 57, 72, 52, 67, 60, 76 };
    auto tune = signals::silence (numSamples);
    juce::Random random (3);

    // One round of eight notes, 96000 samples, is worked out, and the inner loop below writes each
    // sample to all its repeats.
    for (int i = 0; i < std::min (numSamples, noteLength * (int) notes.size()); ++i)
    {
        const int inNote = i % noteLength;
        // Counted from the start of the note, so that the partials all begin at phase zero.
        const double cycles = juce::MidiMessage::getMidiNoteInHertz (notes[(size_t) (i / noteLength)]) * inNote / 48000.0;
        // Rises and falls over 200 samples, about 4 ms, so a change of note does not click: 100
        // samples in, it is 0.5.
        const float fade = std::min ({ 1.0f, inNote / 200.0f, (noteLength - inNote) / 200.0f });
        float sample = 0.1f * (random.nextFloat() - 0.5f) * std::exp (-inNote / 1000.0f);
        // Makes 4000 whole cycles in a round, so it runs on without a jump where the tune repeats.
        sample += 0.04f * (float) std::sin (juce::MathConstants<double>::twoPi * 2000.0 * i / 48000.0);

        for (int k = 1; k <= 12; ++k)
            sample += 0.15f * fade * (float) std::sin (juce::MathConstants<double>::twoPi * cycles * k) / (float) k;

        for (int place = i; place < numSamples; place += noteLength * (int) notes.size())
            for (int channel : { 0, 1 })
                tune.setSample (channel, place, sample);
    }

    return tune;
}

/** In decibels: the whole, then each octave. */
static std::vector<float> measureOctaves (const signals::Signal& sound)
{
    constexpr int order = 12;
    RealFft fft (order);
    std::vector<Bin> bins ((size_t) fft.getNumBins());
    std::vector<float> energies (order);

    // Windows of 4096 samples overlap by half. A rest that is too short for a window is not
    // measured.
    for (int start = 0; start + fft.getSize() <= sound.getNumSamples(); start += fft.getSize() / 2)
    {
        fft.forwardWindowed (sound.getReadPointer (0, start), bins.data());

        // The bit width of a bin's number is its octave: 1 goes to band 1, 2 and 3 to band 2, 1024
        // to 2047 to band 11. The topmost bin, 2048, would need a band 12 that the array does not
        // have, so the loop ends before it.
        for (size_t k = 1; k + 1 < bins.size(); ++k)
            for (const size_t band : { (size_t) 0, (size_t) std::bit_width (k) })
                energies[band] += std::norm (bins[k]) / (float) sound.getNumSamples();
    }

    for (auto& energy : energies)
        energy = juce::Decibels::gainToDecibels (energy, -200.0f) / 2.0f;

    return energies;
}

static void turnUp (EngineRunner& runner)
{
    // Seven tenths is neither an end nor the middle of a range.
    for (const auto& parameter : runner.engine->getParameterDescriptors())
        runner.set (parameter.id, parameter.fromNormalised (0.7f));
}

/** An engine with all that it may ask for: a response, a neural model, chords, other layers and a sidechain. */
class EquippedEngine : public EngineRunner
{
public:
    // The length serves as the block size, so a sound is played in one block that the sound beside
    // it matches in length.
    EquippedEngine (const juce::String& id, int numSamples)
        : EngineRunner (id, 48000.0, numSamples), soundBeside (signals::noise (numSamples, 1.0f))
    {
        // The file is deleted when this constructor ends, so the state that names it has to be
        // handed over before that.
        const juce::TemporaryFile model (".nam");
        model.getFile().replaceWithText (neuralModels::gain (0.5f));

        const juce::DynamicObject::Ptr state = new juce::DynamicObject();
        state->setProperty ("namModelPath", model.getFile().getFullPathName());
        state->setProperty ("irAudio", AudioText::encode (signals::noise (3000), 48000.0)->text());
        engine->setCustomState (state.get());

        soundBeside.applyGainRamp (0, numSamples, 1.0f, 0.0f); // a gate that listens to it opens and shuts
        // The context borrows pointers into soundBeside, which therefore may not be resized while
        // the engine plays.
        context.sidechainLeft = soundBeside.getReadPointer (0);
        context.layerLeft.fill (soundBeside.getReadPointer (0));
    }

    /** With the knobs at these shares of their ranges, and with the next chord. */
    signals::Signal play (const std::vector<float>& knobs, const signals::Signal& sound)
    {
        // The shares are in the order of the parameter descriptors, and an index into one is an
        // index into the other.
        for (size_t i = 0; i < knobs.size(); ++i)
            engine->setParameter ((int) i, engine->getParameterDescriptors()[i].fromNormalised (knobs[i]));

        if (auto* follower = dynamic_cast<BounceFollower*> (engine.get()))
            follower->catchUp (sound.getNumSamples());

        engine->pitchWheel (1.0f, 0);

        // The first call plays 40, 45 and so on to 65, the second 41 to 66. Releasing the note
        // below each one ends the chord of the call before.
        for (int note = lowestNote++; note < 70; note += 5)
        {
            engine->noteOff (note - 1, 0);
            engine->noteOn (note, 1.0f, 0);
        }

        return process (sound);
    }

private:
    signals::Signal soundBeside;
    // Goes up by one with each call to play, so two sounds in a row have different chords.
    int lowestNote = 40;
};

/** What all knobs, keys and boxes of a panel stand at. */
static std::vector<double> readControls (const juce::Component& panel)
{
    // The values follow the order of the panel's children, so two readings can be compared place
    // by place.
    std::vector<double> values;

    for (const auto* slider : findChildren<juce::Slider> (panel))
        values.push_back (slider->getValue());

    for (const auto* button : findChildren<juce::Button> (panel))
        values.push_back (button->getToggleState() + (double) (button->getButtonText().hashCode() & ~1)); // some show their value as text

    for (const auto* box : findChildren<juce::ComboBox> (panel))
        values.push_back (box->getSelectedId());

    return values;
}

/** A tiny key may sit in the corner of the knob that it switches on. */
static bool isSwitchOnKnob (const juce::Component& key, const juce::Component& knob)
{
    return key.getWidth() <= 10 && dynamic_cast<const juce::Slider*> (&knob) != nullptr && knob.getBounds().contains (key.getBounds());
}

INSTANTIATE_TEST_SUITE_P (Engines, EveryEngine, testing::ValuesIn (findEngineIds()), [] (const auto& engine) { return engine.param; });

TEST_P (EveryEngine, soundsTheSameAtAnyBlockSize)
{
    const auto input = signals::noise (96000);

    // Each call makes a new runner, so nothing is carried over from one block size to the next.
    const auto play = [&] (int blockSize, bool isTurnedUp) {
        EngineRunner runner (id, 48000.0, blockSize);

        if (isTurnedUp)
            turnUp (runner);

        return runner.process (input);
    };

    for (bool isTurnedUp : { false, true })
    {
        const auto expected = play (512, isTurnedUp);
        // Relative for loud engines: a peak of 3 allows 0.0003, and a peak below 1 still allows
        // 0.0001.
        const float tolerance = 1.0e-4f * juce::jmax (1.0f, signals::peak (expected));

        // One sample, an odd number and more than the reference block of 512, so block borders
        // fall in different places.
        for (int blockSize : { 1, 61, 2048 })
            EXPECT_LT (signals::difference (play (blockSize, isTurnedUp), expected), tolerance) << blockSize << isTurnedUp;
    }
}

TEST_P (EveryEngine, followsItsKnobsTheSameAtAnyBlockSize)
{
    const auto input = signals::noise (8192);

    const auto play = [&] (int blockSize) {
        EngineRunner runner (id, 48000.0, blockSize);
        runner.process (input);
        // The knobs move between two calls, at the same sample for both block sizes. What differs
        // is how the glide after it is cut into blocks.
        turnUp (runner);
        return runner.process (input);
    };

    const auto expected = play (256);
    // Ten times the tolerance of the test with resting knobs.
    EXPECT_LT (signals::difference (play (7), expected), 1.0e-3f * juce::jmax (1.0f, signals::peak (expected)));
}

/** Nothing may remember where its knobs have been, but for what a FREEZE holds. */
TEST_P (EveryEngine, soundsAsFromTheStartSomeSecondsAfterItWasTurnedThere)
{
    // Turned down: sweeps that run free, and would be elsewhere by then, and a tail that rings for longer. What other engines
    // do by chance is within the limit.
    const std::map<juce::String, const char*> slowKnobs { { "phaser", "depth" }, { "flanger", "range" }, { "fdnreverb", "decay" } };
    constexpr int second = 48000, numSettings = 4;
    constexpr float limit = 3.0f, audibleRange = 30.0f; // decibels

    const auto turnTo = [&] (EngineRunner& runner, int setting) {
        // The setting is the seed, so one number always draws the same knobs. Setting 0 stands for
        // the defaults.
        juce::Random random (setting);

        for (const auto& parameter : runner.engine->getParameterDescriptors())
            runner.set (parameter.id, setting == 0 ? parameter.defaultValue : parameter.fromNormalised (random.nextFloat()));

        runner.set ("freeze", 0.0f);

        if (slowKnobs.contains (id))
            runner.set (slowKnobs.at (id), 0.0f);
    };

    for (int setting = 0; setting < numSettings; ++setting)
    {
        const auto measureAfter = [&] (int firstSetting) {
            EngineRunner runner (id);
            turnTo (runner, firstSetting);
            runner.process (playTune (2 * second));
            turnTo (runner, setting);
            // Of the ten seconds after the turn the last four are measured, so the engine has six
            // to forget the first setting.
            return measureOctaves (signals::from (runner.process (playTune (10 * second)), 6 * second));
        };

        // The reference starts with the very setting it ends with. The other comes from the next
        // setting, and the last one takes setting 0.
        const auto expected = measureAfter (setting), heard = measureAfter ((setting + 1) % numSettings);
        // Octaves more than 30 dB below the whole are lifted to this floor, as a difference there
        // is not heard. With a whole of -20 dB, -55 and -70 both count as -50.
        const float floor = expected[0] - audibleRange;

        for (size_t octave = 0; octave < expected.size(); ++octave)
            EXPECT_NEAR (std::max (heard[octave], floor), std::max (expected[octave], floor), limit) << setting << ", octave " << octave;
    }
}

/** Whoever turns a knob to its other end in the middle of a tune hears it, in one of the drawn settings at least. */
TEST_P (EveryEngine, letsEachKnobBeHeard)
{
    const std::set<std::pair<juce::String, juce::String>> storedOnly { { "convolve", "seed" },
                                                                       { "convolve", "depth" },
                                                                       { "resonance_field", "v1_note_hz" } };
    const std::set<juce::String> lateEngines { "granular", "nimbraldelay" };
    constexpr int second = 48000, maxSettings = 40; // most need one or two
    constexpr float audible = 0.003f;               // of full scale, or of a louder peak

    auto tune = playTune (lateEngines.contains (id) ? 3 * second : second);
    tune.reverse (1, 0, tune.getNumSamples()); // gives it width

    // Kept alive for the whole test, since the parameters are a reference into its engine.
    const EngineRunner unplayed (id);
    const auto& parameters = unplayed.engine->getParameterDescriptors();
    std::vector<size_t> unheard;

    for (size_t i = 0; i < parameters.size(); ++i)
        if (! storedOnly.contains ({ id, parameters[i].id }))
            unheard.push_back (i);

    std::vector<float> knobs (parameters.size());
    juce::Random random (5);

    for (int setting = 0; setting < maxSettings && ! unheard.empty(); ++setting)
    {
        // A knob at 0.2 goes to 0.8, so settings that masked a knob are followed by their reverse
        // before new ones are drawn.
        for (auto& knob : knobs)
            knob = setting % 2 == 0 ? random.nextFloat() : 1.0f - knob; // after each setting comes its opposite

        // A new engine plays the tune twice, first with the common knobs and then with the turned
        // ones, and the second time is returned. So the knob is turned on an engine that is
        // already sounding.
        const auto turnTo = [&] (const std::vector<float>& turnedKnobs) {
            EquippedEngine engine (id, tune.getNumSamples());
            engine.play (knobs, tune);
            return engine.play (turnedKnobs, tune);
        };

        const auto expected = turnTo (knobs);
        const float limit = audible * juce::jmax (1.0f, signals::peak (expected));
        // Two runs alike must match exactly, or chance in an engine could pass for the effect of a
        // knob.
        EXPECT_EQ (signals::difference (turnTo (knobs), expected), 0.0f) << "nothing was turned";

        // A knob that was heard once is dropped, so later settings are played for the remaining
        // ones alone.
        std::erase_if (unheard, [&] (size_t i) {
            auto turnedKnobs = knobs;
            // Turned to the end that is further away: 0.3 goes to 1 and 0.7 to 0.
            turnedKnobs[i] = knobs[i] < 0.5f ? 1.0f : 0.0f;
            return signals::difference (turnTo (turnedKnobs), expected) > limit;
        });
    }

    for (const size_t i : unheard)
        ADD_FAILURE() << parameters[i].id << " is not heard";
}

TEST_P (EveryEngine, recoversFromABadSample)
{
    constexpr int second = 48000;
    EngineRunner damaged (id), intact (id);
    auto input = signals::noise (2 * second);
    const auto expected = intact.process (input);
    // Set after the intact engine has played, so its sound is the reference without the bad
    // sample.
    input.setSample (0, 1000, std::numeric_limits<float>::quiet_NaN());

    const auto output = damaged.process (input);
    // Covers the whole output, so the bad sample may not even pass through once.
    EXPECT_TRUE (signals::isFinite (output));
    // The bad sample comes at 1000, and from one second on the level has to be back. The samples
    // themselves may differ.
    EXPECT_NEAR (signals::rms (signals::from (output, second)), signals::rms (signals::from (expected, second)), 0.02f);
}

TEST_P (EveryEngine, playsAtTheEndsOfEveryKnobAndAtEveryRate)
{
    const auto input = signals::noise (4096);

    for (double sampleRate : { 44100.0, 48000.0, 96000.0, 192000.0 })
    {
        EngineRunner runner (id, sampleRate);

        for (const auto& parameter : runner.engine->getParameterDescriptors())
        {
            // The default comes last, so the parameters after it are tried with this one back in
            // its usual place. The engine keeps its state from one value to the next.
            for (float value : { parameter.minValue, parameter.maxValue, parameter.defaultValue })
            {
                runner.set (parameter.id, value);
                EXPECT_TRUE (signals::isFinite (runner.process (input))) << parameter.id << " " << value << " at " << sampleRate;
            }
        }
    }
}

TEST_P (EveryEngine, isSilentAfterAReset)
{
    // Knobs that make a sound of their own stay down.
    const std::map<juce::String, const char*> noiseKnobs { { "tapesim", "noise" },   // hiss
                                                           { "bitfold", "shape" } }; // dither

    for (bool isTurnedUp : { false, true })
    {
        EngineRunner runner (id);

        if (isTurnedUp)
            turnUp (runner);

        if (noiseKnobs.contains (id))
            runner.set (noiseKnobs.at (id), 0.0f);

        runner.process (signals::noise (48000));
        // The knobs stay where they are; what must go is the sound in tails, delays and filters.
        runner.engine->reset();
        // Two seconds are listened to, so an echo that returns late is caught as well.
        EXPECT_LT (signals::peak (runner.process (signals::silence (96000))), 1.0e-6f) << isTurnedUp;
    }
}

/** Where a host prepares before a bounce, two bounces of one song are the same. */
TEST_P (EveryEngine, startsAnewWhenItIsPrepared)
{
    const auto input = signals::noise (12000);
    EngineRunner runner (id);
    turnUp (runner);

    // The knobs are set once before and not again here. Both bounces start with a prepare, so they
    // differ just in what the engine did earlier.
    const auto bounce = [&] {
        runner.engine->prepare (48000.0, 512);
        return runner.process (input);
    };

    const auto first = bounce();
    EXPECT_LT (signals::difference (bounce(), first), 1.0e-5f);
}

/** Also under somebody's playing, for whose sake an engine is spared its reset. */
TEST_P (EveryEngine, startsItsSyncedSweepAnewWithTheSong)
{
    const auto play = [&] (int samplesBefore) {
        EngineRunner runner (id);
        runner.set ("sync", 1.0f);
        auto sound = runner.process (signals::sine (40.0, 48000.0, samplesBefore, 0.3f));
        runner.engine->transportStarted();
        const auto after = runner.process (signals::sine (40.0, 48000.0, 36000, 0.3f));
        // Keeps the sound from before the start and makes room after it, so the join can be
        // examined as one piece.
        sound.setSize (2, samplesBefore + 36000, true);

        for (int channel : { 0, 1 })
            sound.copyFrom (channel, samplesBefore, after, channel, 0, 36000);

        // Looks from the middle of the first part across the start, where a jump in the sweep
        // would show. The sine itself bends by no more than 0.3 * (2 * pi * 40 / 48000)^2, about
        // 0.000008 per sample, so a kink stands out.
        EXPECT_LT (signals::sharpestBend (signals::from (sound, samplesBefore / 2)), 0.00004f) << samplesBefore;
        // Leaves out the first quarter of a second after the start, in which the sweep may still
        // glide to its new place.
        return signals::from (sound, samplesBefore + 12000);
    };

    const EngineRunner unplayed (id);
    const auto& parameters = unplayed.engine->getParameters();

    if (parameters.indexOf ("sync") >= 0 && parameters.indexOf ("rate") >= 0)
        for (const int quarterOfACycle : { 1, 2, 3 })
            EXPECT_LT (signals::difference (play (6000 * quarterOfACycle + 24000), play (24000)), 0.005f);
}

TEST_P (EveryEngine, resetsWithoutClearingItsLongMemories)
{
    constexpr size_t mebibyte = 1 << 20; // takes some 50 microseconds to clear
    // The highest rate of these tests, where memories measured in seconds take the most samples.
    EngineRunner runner (id, 192000.0);
    turnUp (runner);
    runner.process (signals::noise (8192));

    // Counts the memory that the reset writes, so it has to forget long buffers by other means
    // than filling them with zeros.
    EXPECT_LT (measureWrittenMemory ([&] { runner.engine->reset(); }), mebibyte);

    const RealtimeGuard guard;
    runner.engine->reset();
    EXPECT_EQ (guard.violations(), "");
}

TEST_P (EveryEngine, hasAControlForEachParameter)
{
    PlayingProcessor processor;
    processor.setEngines (0, { id });
    DesignSystem theme;
    const auto panel = processor->createEnginePanel (0, 0, theme);

    for (const auto& parameter : processor->getEngine (0, 0)->getParameterDescriptors())
    {
        if (id == "resonance_field" && parameter.id == "v1_note_hz") // only stored, and read by nothing
            continue;

        const int slot = processor.slotOf (0, 0, parameter.id);
        const auto before = readControls (*panel);
        // Goes to the end that is further from the default, so the value is sure to change.
        processor.set (slot, parameter.defaultNormalised() < 0.5f ? 1.0f : 0.0f);

        // The panel takes up the value when frames run, so it gets up to ten of them and the loop
        // ends with the first that shows a change.
        for (int frame = 0; frame < 10 && readControls (*panel) == before; ++frame)
            runFrames (1);

        EXPECT_NE (readControls (*panel), before) << parameter.id;
        // Back to the default, so the parameters that follow are tried on an otherwise untouched
        // engine.
        processor.set (slot, parameter.defaultNormalised());
    }
}

TEST_P (EveryEngine, showsItselfInItsStrip)
{
    constexpr int panelHeight = 226;
    PlayingProcessor processor;
    processor.setEngines (0, { id });
    DesignSystem theme;
    const auto panel = processor->createEnginePanel (0, 0, theme);
    const auto visualiser = processor->createEngineVisualiser (0, 0, theme);
    // Asserted, not just expected, because both are dereferenced below.
    ASSERT_NE (panel, nullptr);
    ASSERT_NE (visualiser, nullptr);

    PictureSheet sheet (id);
    const int width = processor->getEngine (0, 0)->getPanelWidth();
    sheet.add (*panel, width, panelHeight);
    sheet.add (*visualiser, 300, 150);

    for (const auto* control : panel->getChildren())
    {
        if (! control->isVisible() || dynamic_cast<const juce::Label*> (control) != nullptr)
            continue;

        EXPECT_FALSE (control->getBounds().isEmpty());
        EXPECT_TRUE (panel->getLocalBounds().contains (control->getBounds())) << control->getBounds().toString();

        // Compares the control with all other visible children, labels included. Either of the two
        // may be the small key, so the exception is asked both ways round.
        for (const auto* other : panel->getChildren())
            if (other != control && other->isVisible() && ! isSwitchOnKnob (*control, *other) && ! isSwitchOnKnob (*other, *control))
                EXPECT_FALSE (control->getBounds().intersects (other->getBounds()))
                    << control->getBounds().toString() << " and " << other->getBounds().toString();
    }

    for (const auto& parameter : processor->getEngine (0, 0)->getParameterDescriptors())
        processor.set (processor.slotOf (0, 0, parameter.id), 0.7f);

    constexpr int numFrames = 10;
    // Ten frames with four blocks of sound to each, so the visualiser has something to show when
    // its picture is taken.
    const auto input = signals::noise (numFrames * 4 * processor.blockSize, 0.2f);

    for (int start = 0; start < input.getNumSamples(); start += processor.blockSize)
    {
        const auto* block = input.getReadPointer (0, start);
        processor.play ({ block, block + processor.blockSize });

        if (start % (4 * processor.blockSize) == 0)
            runFrames (1);
    }

    // The second pictures show the panel in focus, in a layer of two engines, and the visualiser
    // at a larger size.
    panel->setLabelTint (1.0f);
    panel->layerEngineCount = 2;
    sheet.add (*panel, width, panelHeight);
    sheet.add (*visualiser, 700, 260);
}
