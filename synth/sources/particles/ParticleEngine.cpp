// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/particles/ParticleEngine.h"

#include "plugin/patch/SourceRegistry.h"
#include "plugin/services/StateValues.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "synth/SourceServices.h"

namespace halcyne
{

namespace
{
/** Where no notes come, a layer that waits for them would stay silent. */
std::vector<ParameterDescriptor> makeLayerParameters (Edition edition)
{
    auto parameters = makeParticleParameters();
    // The enum serves as an index, so it has to match the order of the list.
    parameters[(size_t) ParticleParameter::track].defaultValue = edition == Edition::instrument ? 1.0f : 0.0f;
    return parameters;
}

// Both objects do their work in their constructors, during static initialisation.
const SourceTable table (SourceType::particles, makeLayerParameters);
const SourceMaker maker (SourceType::particles,
                         [] (const SourceServices& services) { return std::make_unique<ParticleEngine> (services.waveTables); });

using KeyEvent = ParticleKeyboard::Event::Kind;

constexpr const char *tablePathKey = "sourceParticleTablePath", *view3DKey = "sourceParticleView3D";
} // namespace

ParticleEngine::ParticleEngine (WaveTableLibrary& libraryToUse) : AudioSource (makeParticleParameters()), library (libraryToUse)
{
    // Built now, so that the audio thread never has to.
    getBandLimitedTables();
    getHarmonicParticleCycle (numBasicShapes);

    // Gives the views real settings to show before the first chunk is rendered.
    display.show ({ parameters, keys, block.tempo }, keys);
}

void ParticleEngine::prepare (double newRate, int)
{
    sampleRate = newRate > 0.0 ? (float) newRate : 48000.0f;
    reset();
    // Follows the reset, because only an empty cloud repeats its draws. A reset alone lets the
    // random stream run on.
    cloud.restartChance();
}

void ParticleEngine::reset()
{
    keys.reset();
    cloud.clear();
    emitter = {};
    // Marks the chunk as used up, so the next render makes a new one instead of playing the rest
    // of the old.
    chunkPosition = particleChunkSize;
}

void ParticleEngine::parameterChanged (int index) noexcept
{
    if (index != (int) ParticleParameter::burst)
        return;

    // Only the step from off to on counts; a repeated on does nothing. Several steps before the
    // next chunk still make a single burst.
    if (const bool isOn = parameters.isOn (index); isBurstOn.exchange (isOn) != isOn && isOn)
        wantsBurst = true;
}

//==============================================================================
void ParticleEngine::noteOn (int note, float velocity, int, int sampleOffset)
{
    // Only queued here; the event takes effect when a chunk starts at or after its offset, or when
    // the run ends.
    keys.add ({ KeyEvent::noteOn, sampleOffset, note, velocity });
}

void ParticleEngine::noteOff (int note, float, int, int sampleOffset)
{
    keys.add ({ KeyEvent::noteOff, sampleOffset, note });
}

void ParticleEngine::allNotesOff (bool atOnce, int sampleOffset)
{
    keys.add ({ atOnce ? KeyEvent::allSoundOff : KeyEvent::allNotesOff, sampleOffset });
}

void ParticleEngine::sustainPedal (bool down, int sampleOffset)
{
    keys.add ({ down ? KeyEvent::pedalDown : KeyEvent::pedalUp, sampleOffset });
}

//==============================================================================
int ParticleEngine::getLibraryIndex() const noexcept
{
    return tablePaths.getLibraryIndex (parameters.getInt (ParticleParameter::table));
}

void ParticleEngine::startBlock (const SourceBlock& newBlock)
{
    block = newBlock;

    // An offline render can afford to wait for the table, and would otherwise depend on how fast
    // it is built. In real time nothing waits here.
    if (block.isOffline)
        library.waitForTable (getLibraryIndex());
}

void ParticleEngine::render (float* left, float* right, int numSamples)
{
    const auto set = library.useTable (getLibraryIndex());

    // Chunks have a fixed size and carry over between calls. Were a chunk 64 samples long, a call
    // for 100 would copy 64 and 36 and leave 28 for the next call.
    for (int done = 0; done < numSamples;)
    {
        if (chunkPosition == particleChunkSize)
            renderChunk (done, set);

        const int count = std::min (particleChunkSize - chunkPosition, numSamples - done);
        std::copy_n (chunkLeft.begin() + chunkPosition, count, left + done);
        std::copy_n (chunkRight.begin() + chunkPosition, count, right + done);
        chunkPosition += count;
        done += count;
    }

    // Offsets count from the start of this run, so events after the last chunk start must be
    // applied before the next run begins.
    keys.finishRun();
}

void ParticleEngine::renderChunk (int offset, const std::shared_ptr<const MipSet>& set) noexcept
{
    // Comes first, because the settings are made from the keys as they are now.
    keys.advanceTo (offset);

    const ParticleSettings settings (parameters, keys, block.tempo);
    const ParticleScene scene { settings, sampleRate, set };
    // At a tempo of 120 and 48000 Hz this is 1 / 24000 of a beat.
    const double beatsPerSample = block.tempo / (60.0 * sampleRate);
    const ParticleEmitter::Playhead playhead { block.ppqPosition + offset * beatsPerSample, beatsPerSample };
    cloud.globalLfoPhase = std::clamp (block.lfo1Phase, 0.0f, 1.0f);

    // Silence comes before the births, so that what is born in this chunk still sounds.
    if (keys.takeSoundOff())
        cloud.silence (sampleRate);

    // The exchange takes the demand and clears it in one step, so a demand from another thread is
    // not lost in between.
    if (wantsBurst.exchange (false))
        for (int i = 0; i < settings.burstSize; ++i)
            cloud.spawn (scene, {});

    emitter.emit (cloud, scene, block.isPlaying ? std::optional (playhead) : std::nullopt);
    cloud.render (scene, chunkLeft.data(), chunkRight.data());
    display.show (settings, keys);
    chunkPosition = 0;
}

double ParticleEngine::getTailLengthSeconds() const
{
    const ParticleSettings settings (parameters, {}, 120.0);
    // The longest life plus one child life for each generation: a life of 2 s, a variation of 0.5
    // and 2 generations at 0.85 give 2 * 1.5 * 2.7 = 8.1 s.
    return settings.life * (1.0f + settings.lifeVar) * (1.0f + (float) settings.children.generations * settings.children.life);
}

//==============================================================================
void ParticleEngine::writeState (juce::DynamicObject& layer) const
{
    const auto& saved = layer.getProperty (SourceRegistry::findKind (SourceType::particles)->stateKey);

    // The path goes along with the index, so that readState can look for the table by either.
    if (const auto path = tablePaths.getPath (readInt (saved["table"], randomParticleTable)); path.isNotEmpty())
        layer.setProperty (tablePathKey, path);

    layer.setProperty (view3DKey, view3D.load());
}

void ParticleEngine::readState (const juce::var& layer, ParameterValues& values)
{
    // try_emplace adds the random table only if the patch names none; a value that is there stays.
    const int saved = readInt (values.try_emplace ("table", (float) randomParticleTable).first->second, randomParticleTable);
    const int found = tablePaths.resolve (layer[tablePathKey].toString(), saved);
    // Written back, so the caller gets the index that was found and not the saved one.
    values["table"] = (float) found;
    view3D = readBool (layer[view3DKey], true);

    library.useTable (tablePaths.getLibraryIndex (found)); // the build need not wait for the first block
}

} // namespace halcyne
