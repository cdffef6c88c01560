// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/AudioSource.h"
#include "synth/sources/particles/ParticleEmitter.h"
#include "synth/sources/particles/ParticleParameters.h"
#include "synth/sources/particles/ParticleTables.h"

namespace halcyne
{

/** A source that plays a cloud of short-lived voices, each with its own pitch, place, table, envelopes and LFOs. */
class ParticleEngine final : public AudioSource
{
public:
    explicit ParticleEngine (WaveTableLibrary&);

    void prepare (double sampleRate, int maxBlockSize) override;
    void reset() override;
    void startBlock (const SourceBlock&) override;
    void render (float* left, float* right, int numSamples) override;

    void noteOn (int note, float velocity, int channel, int sampleOffset) override;
    void noteOff (int note, float velocity, int channel, int sampleOffset) override;
    void allNotesOff (bool atOnce, int sampleOffset) override;
    void sustainPedal (bool down, int sampleOffset) override;

    double getTailLengthSeconds() const override;

    void writeState (juce::DynamicObject& layer) const override;
    void readState (const juce::var& layer, ParameterValues&) override;

    const ParticleDisplay& getDisplay() const noexcept { return display; }
    ParticleTablePaths& getTablePaths() noexcept { return tablePaths; }

    /** How the panel shows the table. It is kept here to outlast the panel. */
    struct View
    {
        float zoom = 1.0f, offset = 0.0f, yaw = 0.0f, pitch = 0.0f;
    };

    View view;                         // message thread
    std::atomic<bool> view3D { true }; // saved with the patch

private:
    void parameterChanged (int index) noexcept override;
    int getLibraryIndex() const noexcept;
    void renderChunk (int offset, const std::shared_ptr<const MipSet>&) noexcept;

    WaveTableLibrary& library;
    ParticleTablePaths tablePaths { library };

    float sampleRate = 48000.0f;
    SourceBlock block;
    ParticleDisplay display;
    ParticleKeyboard keys;
    ParticleEmitter emitter;
    ParticleCloud cloud { display };
    std::atomic<bool> isBurstOn { false }, wantsBurst { false };

    std::array<float, particleChunkSize> chunkLeft {}, chunkRight {};
    int chunkPosition = particleChunkSize;
};

} // namespace halcyne
