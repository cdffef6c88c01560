// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/NotePlayer.h"
#include "synth/engine/SnapshotKeeper.h"
#include "synth/engine/SynthDisplayFeed.h"
#include "synth/engine/voices/VoiceAllocator.h"
#include "synth/SourceServices.h"

namespace halcyne
{

/** A note or a controller, waiting for its sample. */
struct QueuedNoteEvent
{
    enum class Kind
    {
        noteOn,
        noteOff,
        startVoice, // these two go past the key zone and the players
        releaseVoices,
        pedal,
        releaseAll,
        fadeOutAll,
        transportStop, // ends what sounds, but the keys stay down
        bend,          // these four wait for the next tick, and split nothing
        pressure,
        timbre,
        notePressure
    };

    Kind kind;
    int sampleOffset;
    int note = 0, channel = 1;
    float value = 0.0f;
};

/** Takes the synthesiser through a run of samples: cuts it into spans at ticks and events, plays the events, and has
    the voices render each span. */
class SynthDriver
{
public:
    SynthDriver (const SourceServices&, const ParameterSet&, SynthDisplay&);

    void prepare (double sampleRate, int maxBlockSize);

    /** Ends every note. The pedal and the wheels stay where the player has left them, be it during a bypass. */
    void reset() noexcept;

    /** In the order of their samples. */
    void queue (const QueuedNoteEvent&) noexcept;

    /** Comes first in each run. */
    SnapshotKeeper& getKeeper() noexcept { return keeper; }
    void renderBlock (const SourceBlock&) noexcept;

    /** Left, right, and then the two of each oscillator, which are filled while a layer wants them. */
    const float* getOutput (int channel) const noexcept { return output.getReadPointer (channel); }
    int getMaxBlockSize() const noexcept { return output.getNumSamples(); }

    //==============================================================================
    /** Before any audio runs. */
    template <typename Player>
    Player& addPlayer (std::unique_ptr<Player> player)
    {
        return static_cast<Player&> (*players.emplace_back (std::move (player)));
    }

    const std::vector<std::unique_ptr<NotePlayer>>& getPlayers() const noexcept { return players; }

    /** What the player has done, as Ziduraze reads it. Its own notes set the three star values too. */
    struct PlayedKeys
    {
        void setStarNote (int note, float velocity) noexcept
        {
            starNote = synthMath::clamp01 ((float) (note - 24) / 72.0f);
            starVelocity = velocity;
        }

        void setStarGate (double beats) noexcept { starGate = synthMath::clamp01 (0.5f * (float) beats); }

        std::array<std::optional<double>, 128> downSince; // beats
        float starNote = 0.0f, starVelocity = 0.0f, starGate = 0.0f;
    };

    SynthBlockSnapshot snapshot;
    SynthClock clock;
    VoiceAllocator voices { snapshot, clock };
    PlayedKeys playedKeys;

private:
    static constexpr size_t maxGroups = 8;

    void startRun (const SourceBlock&) noexcept;
    void playEventsBefore (int sample) noexcept;
    void play (const QueuedNoteEvent&) noexcept;
    void noteOn (const QueuedNoteEvent&) noexcept;
    void noteOff (const QueuedNoteEvent&) noexcept;
    void forgetKeys() noexcept;
    void showKey (int note, bool isDown) noexcept;

    SpanLimit findSpan (int position, int numSamples) noexcept;
    void startTick() noexcept;
    void renderSpan (int position) noexcept;
    void renderVoices (std::span<SynthVoice*>, VoiceMix&) const noexcept;

    VoicePool& pool;
    SynthDisplay& display;
    SnapshotKeeper keeper;
    SynthDisplayFeed feed;
    std::vector<std::unique_ptr<NotePlayer>> players;

    std::array<QueuedNoteEvent, 1024> events;
    size_t numEvents = 0, nextEvent = 0;
    int numSplits = 0;

    int tickPosition = 0;
    bool isTickDue = true, hasSounded = false; // in this tick
    TickRamp outputGain;

    std::array<VoiceMix, maxGroups> mixes;
    juce::AudioBuffer<float> output;
};

} // namespace halcyne
