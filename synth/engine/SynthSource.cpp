// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/SynthSource.h"

#include "plugin/patch/SourceRegistry.h"
#include "plugin/services/StateValues.h"
#include "synth/engine/sequencers/StepSequencers.h"
#include "synth/engine/SynthDriver.h"
#include "synth/engine/ziduraze/ZidurazePlayer.h"
#include "synth/sources/SynthParameterTable.h"

namespace halcyne
{

using Kind = QueuedNoteEvent::Kind;

namespace
{
// Stands between a layer and the SynthDriver. Notes and controllers become queued events, and
// startBlock hands over new parameters, samples and tables before it has the driver render the
// whole block. What render and getOscillatorOutput give out is the result of that, so startBlock
// has to come before them. The patch's state is written sparsely: a setting at its default is left
// out, and reading takes a missing one as the default.
const SourceMaker maker (SourceType::synthesiser, [] (const SourceServices& services) { return std::make_unique<SynthSource> (services); });

constexpr auto sequencerShownKey = "sourceSynthSeqShown", shownSequencerKey = "sourceSynthSeqShownIx",
               starRouteKey = "sourceSynthStarRoute";

// The saved names count from 1, so oscillator 0 is kept under sourceSynthGrainVisAll1.
juce::Identifier grainViewKey (int osc) { return "sourceSynthGrainVisAll" + juce::String (osc + 1); }

template <typename Values>
int copyValues (const Values& from, float* to, int maxValues) noexcept
{
    const int count = std::min ((int) from.size(), maxValues);
    std::copy_n (from.begin(), count, to);
    return count;
}
} // namespace

// The driver owns both players, and the members here only refer to them, so it has to be built
// first. The order of adding is the order in which they hear each key. The routine is declared
// last and so is destroyed first, before anything its callback uses.
SynthSource::SynthSource (const SourceServices& services)
    : AudioSource (buildSynthParameterDescriptors()),
      OscillatorSamples (parameters),
      OscillatorTables (services.waveTables),
      modulation (services.modulation),
      driver (std::make_unique<SynthDriver> (services, parameters, *this)),
      sequencers (driver->addPlayer (std::make_unique<StepSequencers> (*driver))),
      ziduraze (driver->addPlayer (std::make_unique<ZidurazePlayer> (*driver, parameters))),
      routine (services.deferredWork, [this] { tendSamples (hostBpmForStretch); })
{
}

// Defined here because the header only declares SynthDriver, and the unique_ptr needs the whole
// type to delete it.
SynthSource::~SynthSource() = default;

// A rate that is not above 0 becomes 44100, and the block size is at least 1.
void SynthSource::prepare (double newSampleRate, int maxBlockSize)
{
    driver->prepare (newSampleRate > 0.0 ? newSampleRate : 44100.0, std::max (maxBlockSize, 1));
}

void SynthSource::reset() { driver->reset(); }

void SynthSource::startBlock (const SourceBlock& block)
{
    if (block.numSamples < 1) // new material is taken only where the voices learn of it
        return;

    // Comes before the wait below, which stretches samples to this tempo.
    if (block.steadyTempo > 0.0)
        steadyTempoChanged (block.steadyTempo);

    // An offline render has no deadline, so it may block until samples and tables are ready. Live,
    // material is taken in whichever block first finds it ready.
    if (block.isOffline)
    {
        waitForSamples (hostBpmForStretch);

        for (int osc = 0; osc < numSynthOscillators; ++osc)
            getWaveTableLibrary().waitForTable (getOscWaveTableIndex (osc));
    }

    auto& keeper = driver->getKeeper();

    // Pairs with the release in parameterChanged, so the values written before the flag are
    // visible here. The flag is cleared before the keeper is told, and a change that arrives
    // meanwhile sets it again for the next block.
    if (hasNewParameters.exchange (false, std::memory_order_acquire))
        keeper.parametersChanged();

    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        if (takeMaterial (osc))
            keeper.setMaterial ((size_t) osc, getMaterial (osc));

        keeper.setTableIndex ((size_t) osc, getOscWaveTableIndex (osc));
    }

    // Set before rendering, since the players may start voices during it.
    driver->snapshot.oscillatorsOf[(size_t) NoteOrigin::ziduraze] = starOscRoute;
    driver->renderBlock (block);
}

// Beyond the driver's block size nothing is written, and left and right keep what they held.
void SynthSource::render (float* left, float* right, int numSamples)
{
    const int count = std::min (numSamples, driver->getMaxBlockSize());
    std::copy_n (driver->getOutput (0), count, left);
    std::copy_n (driver->getOutput (1), count, right);
}

// Oscillator 0 has channels 2 and 3, and the right side of oscillator 2 is channel 7. The pointer
// leads into the driver's own buffer, which the next block overwrites.
const float* SynthSource::getOscillatorOutput (int osc, int channel) const
{
    return isSynthOscillator (osc) && driver->snapshot.oscillators[(size_t) osc].isExported
               ? driver->getOutput (2 * (osc + 1) + (channel > 0 ? 1 : 0))
               : nullptr;
}

//==============================================================================
void SynthSource::noteOn (int note, float velocity, int channel, int offset)
{
    driver->queue ({ Kind::noteOn, offset, note, channel, velocity });
}
void SynthSource::noteOff (int note, float velocity, int channel, int offset)
{
    driver->queue ({ Kind::noteOff, offset, note, channel, velocity });
}
// These two come without a channel or a sample. Both use channel 1, which releaseVoices gets as
// the event's default, so they name the same voices.
void SynthSource::startVoice (int note, float velocity) { driver->queue ({ Kind::startVoice, 0, note, 1, velocity }); }
void SynthSource::releaseVoices (int note) { driver->queue ({ Kind::releaseVoices, 0, note }); }
void SynthSource::allNotesOff (bool atOnce, int offset) { driver->queue ({ atOnce ? Kind::fadeOutAll : Kind::releaseAll, offset }); }
void SynthSource::sustainPedal (bool down, int offset) { driver->queue ({ Kind::pedal, offset, 0, 1, down ? 1.0f : 0.0f }); }
void SynthSource::pitchBend (int channel, float bend, int offset) { driver->queue ({ Kind::bend, offset, 0, channel, bend }); }
void SynthSource::channelPressure (int channel, float pressure, int offset)
{
    driver->queue ({ Kind::pressure, offset, 0, channel, pressure });
}
void SynthSource::timbre (int channel, float value, int offset) { driver->queue ({ Kind::timbre, offset, 0, channel, value }); }
void SynthSource::notePressure (int note, int channel, float pressure, int offset)
{
    driver->queue ({ Kind::notePressure, offset, note, channel, pressure });
}

void SynthSource::transportStarted()
{
    for (auto& player : driver->getPlayers())
        player->transportStarted();
}

// The players hear of the stop at once, but the voices fade only when the next run plays the
// event.
void SynthSource::transportStopped()
{
    for (auto& player : driver->getPlayers())
        player->transportStopped();

    driver->queue ({ Kind::transportStop, 0 });
}

// A release of 300 ms gives 0.3 * 100 / 60 = 0.5 seconds.
double SynthSource::getTailLengthSeconds() const
{
    // The release falls by 60 dB in its time, and the voice ends 100 dB down.
    return 0.001 * parameters[SynthParameters::get().envelopes[amplitudeEnvelope].release.index] * 100.0 / 60.0;
}

bool SynthSource::hasLoadedAudio() const
{
    return std::ranges::any_of (std::array { 0, 1, 2 }, [this] (int osc) { return getOscGrainSample (osc) != nullptr; });
}

void SynthSource::steadyTempoChanged (double beatsPerMinute) { hostBpmForStretch = (float) beatsPerMinute; }
int SynthSource::copyVoiceModulation (float* values, int maxValues) const { return copyValues (voiceSources, values, maxValues); }
int SynthSource::copyVoiceRouteSlews (float* values, int maxValues) const { return copyValues (routeSlews, values, maxValues); }

//==============================================================================
juce::String SynthSource::getZidurazeTheme() const { return ziduraze.getThemeText(); }
bool SynthSource::setZidurazeTheme (const juce::String& text) { return ziduraze.setThemeText (text); }

void SynthSource::writeState (juce::DynamicObject& layer) const
{
    writeTables (layer);
    writeSamples (layer);

    for (int osc = 0; osc < numSynthOscillators; ++osc)
        if (grainViewAllNotes[(size_t) osc])
            layer.setProperty (grainViewKey (osc), true);

    for (auto& player : driver->getPlayers())
        player->writeState (layer);

    if (sequencerShown)
        layer.setProperty (sequencerShownKey, true);

    // A route of 0 is a valid choice, no oscillator at all, and is saved as such; only the full
    // set is left out.
    if (starOscRoute != allOscillators)
        layer.setProperty (starRouteKey, (int) (starOscRoute & allOscillators));

    if (shownSequencer == 2)
        layer.setProperty (shownSequencerKey, 2);
}

// Every setting is assigned, even where its key is missing, so nothing of the previous patch
// stays. Samples are read with the host's tempo, or with 120 as long as none above 1 is known.
void SynthSource::readState (const juce::var& layer, ParameterValues& savedParameters)
{
    readTables (layer);
    readSamples (layer, savedParameters, hostBpmForStretch > 1.0f ? (float) hostBpmForStretch : 120.0f);

    for (int osc = 0; osc < numSynthOscillators; ++osc)
        grainViewAllNotes[(size_t) osc] = readBool (layer[grainViewKey (osc)], false);

    for (auto& player : driver->getPlayers())
        player->readState (layer);

    sequencerShown = readBool (layer[sequencerShownKey], false);
    // Bits beyond the oscillators are masked away, and a shown sequencer other than 2 becomes 1,
    // so a damaged patch cannot bring in values out of range.
    starOscRoute = (unsigned) readInt (layer[starRouteKey], allOscillators) & allOscillators;
    shownSequencer = readInt (layer[shownSequencerKey], 1) == 2 ? 2 : 1;
}

} // namespace halcyne
