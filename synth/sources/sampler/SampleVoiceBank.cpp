// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SampleVoiceBank.h"

namespace halcyne
{

namespace
{
/** For less work than this, in samples of all voices, waking the workers would cost more than it saves. */
constexpr int leastWorkForWorkers = 1024;
} // namespace

void SampleVoiceBank::Slot::release() noexcept
{
    key = Key::up;
    voice.release();
}

void SampleVoiceBank::prepare (double sampleRate, int maxBlockSize)
{
    for (auto& slot : slots)
        slot.voice.prepare (sampleRate, maxBlockSize);

    reset();
}

void SampleVoiceBank::reset() noexcept
{
    allNotesOff();

    for (auto& slot : slots)
        slot.voice.reset();

    numRendered = 0;
}

// Works from the last slot down, as usableSlots() shrinks with voiceCount: from 8 to 5, slots 7, 6
// and 5 are stopped.
void SampleVoiceBank::setVoiceCount (int count) noexcept
{
    for (; voiceCount > count; --voiceCount)
        usableSlots().back().voice.stop();

    voiceCount = count;
}

void SampleVoiceBank::noteOn (const SampleVoice::Note& note) noexcept
{
    // Leaves at most one slot down per note, so that noteOff() can stop at its first match.
    // Sustained slots ring on.
    for (auto& slot : slots)
        if (slot.isHeldBy (note.number))
            slot.release();

    // Free voices count as 0 and used ones as at least 1, so a free one wins. If all are active
    // with ages 7, 3 and 5, the 3 is taken, even if its key is held. Needs a voiceCount of at
    // least 1.
    auto& chosen = *std::ranges::min_element (usableSlots(), {}, [] (const Slot& slot) { return slot.voice.isActive() ? slot.age : 0; });
    chosen.key = Key::down;
    chosen.age = ++ageCounter;
    chosen.voice.start (note);
}

void SampleVoiceBank::noteOff (int note) noexcept
{
    const auto held = std::ranges::find_if (slots, [note] (const Slot& slot) { return slot.isHeldBy (note); });

    // The note's voice may have ended or gone to another note.
    if (held == slots.end())
        return;

    if (isPedalDown)
        held->key = Key::sustained;
    else
        held->release();
}

void SampleVoiceBank::setSustain (bool down) noexcept
{
    isPedalDown = down;

    for (auto& slot : slots)
        if (! down && slot.key == Key::sustained)
            slot.release();
}

void SampleVoiceBank::allNotesOff() noexcept
{
    isPedalDown = false;

    for (auto& slot : slots)
        slot.release();
}

void SampleVoiceBank::stop() noexcept
{
    for (auto& slot : slots)
    {
        slot.key = Key::up;
        slot.voice.stop();
    }
}

void SampleVoiceBank::rewind() noexcept
{
    for (auto& slot : usableSlots())
        slot.voice.rewind();
}

void SampleVoiceBank::render (const PlaybackSettings& playback,
                              const SampleVoiceSettings& settings,
                              VoicePool& pool,
                              int numSamples) noexcept
{
    numRendered = 0;

    // Goes through all slots, not just the usable ones, because voices freed by a smaller count
    // may still be fading.
    for (auto& slot : slots)
        if (slot.voice.isAudible())
            rendered[(size_t) numRendered++] = &slot.voice;

    // May run on several threads at once: each index writes to its own voice, and the settings are
    // only read.
    auto renderVoice = [&] (int index) { rendered[(size_t) index]->render (playback, settings, numSamples); };

    // Four voices of 256 samples make 1024 and go to the pool; three make 768 and stay here.
    if (numRendered * numSamples >= leastWorkForWorkers)
        pool.parallelFor (numRendered, renderVoice);
    else
        for (int i = 0; i < numRendered; ++i)
            renderVoice (i);

    // A voice can end during its run while its key is down; without this, a later noteOff() would
    // still find the slot.
    for (auto& slot : slots)
        if (! slot.voice.isActive())
            slot.key = Key::up;
}

// Adds to what the buffers hold. numSamples must not exceed that of the last render().
void SampleVoiceBank::addTo (float* left, float* right, int numSamples) const noexcept
{
    for (const auto* voice : std::span (rendered.data(), (size_t) numRendered))
    {
        juce::FloatVectorOperations::add (left, voice->getOutput (0), numSamples);
        juce::FloatVectorOperations::add (right, voice->getOutput (1), numSamples);
    }
}

} // namespace halcyne
