// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/services/VoicePool.h"
#include "synth/sources/sampler/SampleVoice.h"

namespace halcyne
{

/** The voices of a sample layer in the instrument, and which key has which. Audio thread. */
class SampleVoiceBank
{
public:
    static constexpr int maxVoices = 32;

    void prepare (double sampleRate, int maxBlockSize);

    /** Silence at once. */
    void reset() noexcept;

    /** Voices beyond a smaller count are freed. */
    void setVoiceCount (int) noexcept;

    /** Takes a free voice, or else the oldest. */
    void noteOn (const SampleVoice::Note&) noexcept;
    void noteOff (int note) noexcept;
    void setSustain (bool down) noexcept;

    /** Every voice is released, and the pedal is up. */
    void allNotesOff() noexcept;

    /** Every voice is freed. */
    void stop() noexcept;

    /** The sample starts again in every voice. */
    void rewind() noexcept;

    void render (const PlaybackSettings&, const SampleVoiceSettings&, VoicePool&, int numSamples) noexcept;

    /** The sum of what render() has made. */
    void addTo (float* left, float* right, int numSamples) const noexcept;

    template <typename Function>
    void forEachActiveVoice (Function&& function) const
    {
        for (const auto& slot : slots)
            if (slot.voice.isActive())
                function (slot.voice);
    }

private:
    enum class Key
    {
        up,
        down,
        sustained // up, but under the pedal
    };

    struct Slot
    {
        Key key = Key::up;
        juce::uint64 age = 0; // smaller is older
        SampleVoice voice;

        bool isHeldBy (int note) const noexcept { return key == Key::down && voice.getNote().number == note; }
        void release() noexcept;
    };

    std::span<Slot> usableSlots() noexcept { return { slots.data(), (size_t) voiceCount }; }

    int voiceCount = 1;
    juce::uint64 ageCounter = 0;
    bool isPedalDown = false;

    std::array<SampleVoice*, maxVoices> rendered {};
    int numRendered = 0;
    std::array<Slot, maxVoices> slots;
};

} // namespace halcyne
