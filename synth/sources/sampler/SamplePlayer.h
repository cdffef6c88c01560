// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "plugin/services/HandOver.h"
#include "synth/sources/sampler/SampleSyncGrid.h"
#include "synth/sources/sampler/SampleVoiceBank.h"
#include "synth/SourceServices.h"

namespace halcyne
{

/** A sample as the source of a layer, or as the second input of an engine.

    On a layer of the instrument, notes play it through a bank of voices. Everywhere else, and in the modes Position and
    Sync, it has one playhead that runs freely: the transport, the trigger or the grid of the song start it.

    A load only offers a new SampleBuffer. Everything that plays belongs to the audio thread, which takes it from there.
*/
class SamplePlayer final : public AudioSource
{
public:
    explicit SamplePlayer (const SourceServices&);

    //==============================================================================
    /** After a failure the old sample stays. A host rate of 0 keeps the file's. Message thread. */
    DecodeResult loadSampleFile (const juce::File&, double hostRate);

    /** nullptr while there is none. Not on the audio thread. */
    std::shared_ptr<const SampleBuffer> getSampleBuffer() const { return samples.get(); }

    /** The tempo that the user has given, or else the one that was detected; 0 for none. */
    float getSampleBpm (const SampleBuffer&) const noexcept;

    StretchMode getStretchMode (const SampleBuffer&) const noexcept;
    PlayMode getPlayMode() const noexcept { return (PlayMode) parameters.getInt (SampleParameter::mode); }
    SampleMarkers::Wanted getMarkers (const SampleBuffer&) const noexcept;
    bool hasVoices() const noexcept { return bank != nullptr; }
    void setSoloed (bool shouldBeSoloed) noexcept { soloed = shouldBeSoloed; }

    /** What the audio thread shows of itself. */
    struct Display
    {
        SharedValue<float> hostBpm { 120.0f };
        SharedValue<int> numPlayheads, numVoices;
        std::array<SharedValue<float>, SampleVoiceBank::maxVoices> playheads; // 0 to 1, as the markers count

        std::atomic<int> lastNote { -1 }, noteCount { 0 }; // also of notes outside the key zone
    };

    const Display& getDisplay() const noexcept { return display; }

    //==============================================================================
    void prepare (double sampleRate, int maxBlockSize) override;
    void startBlock (const SourceBlock&) override;
    void render (float* left, float* right, int numSamples) override;
    void reset() override;

    void noteOn (int note, float velocity, int channel, int sampleOffset) override;
    void noteOff (int note, float velocity, int channel, int sampleOffset) override;
    void allNotesOff (bool atOnce, int sampleOffset) override;
    void sustainPedal (bool down, int sampleOffset) override;

    void transportStarted() override;
    void transportStopped() override;
    void serveAsModifier() override { bank.reset(); }
    void restart() override;

    double getTailLengthSeconds() const override;
    bool isSoloed() const override { return soloed; }
    bool hasLoadedAudio() const override { return getSampleBuffer() != nullptr; }

    void writeState (juce::DynamicObject& layer) const override;
    void readState (const juce::var& layer, ParameterValues&) override;

private:
    bool playsVoices() const noexcept { return hasVoices() && isPlayedByNotes (getPlayMode()); }

    void takeSample() noexcept;
    void stopAll() noexcept;
    void startAll() noexcept;
    void readPlaybackSettings (const SampleBuffer&, double hostBpm) noexcept;
    SampleVoiceSettings readVoiceSettings() const noexcept;
    int getVoiceCount() const noexcept;
    void showPlayheads() noexcept;

    const Edition edition;
    VoicePool& voicePool;
    double sampleRate = 48000.0;

    HandOver<const SampleBuffer> samples;
    juce::String unreadName, unreadAudio; // from a state whose audio could not be loaded: the next save has them again
    PlaybackSettings settings;
    std::optional<SampleMarkers::Wanted> snappedFor;

    SamplePlayback playback;
    std::unique_ptr<SampleVoiceBank> bank;
    SampleSyncGrid grid;
    std::optional<int> gridLine; // in this run
    bool triggerHigh = false;

    std::atomic<bool> soloed { false };
    Display display;
    DeferredWork::Routine collector;
};

} // namespace halcyne
