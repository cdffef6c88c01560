// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/resonance/ResonanceFieldTransformer.h"

#include "dsp/Glide.h"
#include "dsp/pitch/Pitches.h"
#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/resonance/ResonanceFieldPanel.h"
#include "engines/spectral/resonance/ResonanceFieldVisualiserPanel.h"

namespace halcyne
{

namespace
{
// Turns the block's input, in place, into the ringing of resonators, one spectral frame at a time.
// process cuts the block where frames fall due; each piece feeds the pitch tracker and then the
// frame, whose callback, changeSpectra, finds the voices, updates the parts and rewrites both
// channels' spectra. Note events wait in midiVoices for the piece that covers them. prepare has to
// come first, as it hands out the sample rate and resets the state; publish leaves each frame's
// voices for other threads.
const RegisteredEngine<ResonanceFieldTransformer, ResonanceFieldPanel, ResonanceFieldVisualiserPanel> registration;

using EventKind = MidiVoices::Event::Kind;
} // namespace

ResonanceFieldTransformer::ResonanceFieldTransformer (Edition edition)
    : CatalogueTransformer (typeId, ResonanceFieldParameters::makeDescriptors (edition))
{
}

juce::String ResonanceFieldTransformer::getDescription() const
{
    return CatalogueTransformer::getDescription() + " (Shift, Blur, Density).";
}

void ResonanceFieldTransformer::prepare (double newSampleRate, int)
{
    sampleRate = (float) newSampleRate;
    pitchTracker.prepare (newSampleRate);
    sizeFade.prepare (newSampleRate);
    limiter.prepare (newSampleRate, 0); // long decays gather slowly: no need to look ahead
    // Seeded here and not in reset: each prepare starts the same random sequence, while a reset
    // carries on with it.
    random.setSeed (0x52464945);
    reset();
}

void ResonanceFieldTransformer::reset()
{
    restartFrames();
    sizeFade.reset();
    limiter.reset();
    midiVoices.reset();
    noteTracker.reset();
    trackedPitch = 0.0f;
    voiceCount = 0;
}

// Also handed to sizeFade for a change of order. It leaves the held notes, trackedPitch and the
// limiter alone, so that they outlast such a change; reset clears those too.
void ResonanceFieldTransformer::restartFrames() noexcept
{
    frame.setOverlap (settings.getOverlap());
    frame.setOrder (settings.getOrder());
    mask.reset();
    resonators.reset();
    pitchTracker.reset();
}

//==============================================================================
void ResonanceFieldTransformer::noteOn (int note, float, int sampleOffset)
{
    midiVoices.add ({ EventKind::noteOn, sampleOffset, note }, settings.getMidi());
}

void ResonanceFieldTransformer::noteOff (int note, int sampleOffset)
{
    midiVoices.add ({ EventKind::noteOff, sampleOffset, note }, settings.getMidi());
}

void ResonanceFieldTransformer::pitchWheel (float bend, int sampleOffset)
{
    midiVoices.add ({ .kind = EventKind::pitchWheel, .sampleOffset = sampleOffset, .bend = bend }, settings.getMidi());
}

void ResonanceFieldTransformer::allNotesOff (int sampleOffset)
{
    midiVoices.add ({ EventKind::allNotesOff, sampleOffset }, settings.getMidi());
}

//==============================================================================
void ResonanceFieldTransformer::process (const ProcessContext&, EngineOutput& output)
{
    noteTracker.takeEvents(); // those that nobody wanted after the last run

    if (! settings.playsChords())
        noteTracker.releaseAll();

    // Comes before rendering, which overwrites the input in this same block.
    measureLevel (output);
    frame.setOverlap (settings.getOverlap());

    // Pieces end where a frame falls due. With 512 samples, a hop of 256 and a frame due in 100,
    // they are 0 to 100, 100 to 356 and 356 to 512.
    const auto render = [&] (int first, int length) {
        for (int start = first, end = 0; start < first + length; start = end)
        {
            end = std::min (first + length, start + frame.getSamplesUntilFrame());
            // Events up to the piece's end count before its frame is made. The block's last piece
            // takes all that remain, since the next block counts its offsets from 0 again.
            midiVoices.playUntil (end < output.numSamples ? end : std::numeric_limits<int>::max(), settings.getMidi());
            processPiece (output.left + start, output.right + start, end - start);
        }
    };

    sizeFade.process (
        output, settings.getOrder() != frame.getOrder(), [this] { restartFrames(); }, render);

    limiter.process (output.left, output.right, output.numSamples);
}

void ResonanceFieldTransformer::measureLevel (const EngineOutput& block) noexcept
{
    double sum = 0.0;

    for (int i = 0; i < block.numSamples; ++i)
        sum += juce::square (0.5f * (block.left[i] + block.right[i]));

    // The floor of 1 makes an empty block measure 0 instead of dividing by zero.
    inputLevel = (float) std::sqrt (sum / std::max (block.numSamples, 1));
}

/** No longer than a hop. */
void ResonanceFieldTransformer::processPiece (float* left, float* right, int numSamples) noexcept
{
    BinValues secondChannel; // of an output that has only one
    const float* const inputs[] { left, right };
    float* const outputs[] { left, right != left ? right : secondChannel.data() };

    // Before frame.process, which writes over these samples and whose callback asks the tracker
    // for the pitch.
    pitchTracker.push (left, right, numSamples);
    frame.process (inputs, outputs, numSamples, [this] { changeSpectra(); });

    if (right == left)
        for (int i = 0; i < numSamples; ++i)
            left[i] = 0.5f * (left[i] + outputs[1][i]);
}

void ResonanceFieldTransformer::changeSpectra() noexcept
{
    const ResonanceGrid grid { sampleRate, frame.getSize(), frame.getHop() };
    const auto voices = findVoices (grid);
    shaper.update (settings.getShaping(), grid);
    resonators.update (settings.getResonators(), grid);

    if (! resonators.isHolding()) // what is held keeps its pitch
        mask.update (settings.getMask (voices), grid, random);

    for (int channel = 0; channel < 2; ++channel)
    {
        const auto bins = frame.spectrum (channel);
        spectrum::magnitudes (bins, input.heard.data());
        spectrum::phases (bins, input.phases.data());
        std::copy_n (input.heard.begin(), bins.size(), input.magnitudes.begin());

        // Once a frame, from the left channel alone, and before the shaper gets hold of the input.
        if (channel == 0 && settings.playsChords())
            noteTracker.analyse ({ input.heard.data(), bins.size() }, grid.getBinWidth(), pitchTracker.detectPitch());

        shaper.process (input);
        resonators.process ((size_t) channel, input, mask.getBins(), bins, random);
    }

    publish (voices);
}

VoiceFrequencies ResonanceFieldTransformer::findVoices (const ResonanceGrid& grid) noexcept
{
    // Counting from note 60 makes the interval an absolute note: 69 is 9 semitones above 60, so
    // note 69 itself.
    if (settings.getMode() == Mode::fixed)
        return settings.getVoices (frequencyOfNote (ResonanceFieldParameters::unisonNote));

    // Each call moves the glide on by one hop's share of the way, so this may run just once a
    // frame.
    if (settings.getMode() == Mode::midi)
        return midiVoices.glide (shareOfWay (settings.getGlideSeconds(), grid.sampleRate, grid.hopSize), settings.getMidi());

    // Where no pitch is found the last one stays, so voices hold through gaps; until the first one
    // after a reset there are none.
    if (const float pitch = pitchTracker.detectPitch(); pitch > 0.0f)
        trackedPitch = pitch;

    return trackedPitch > 0.0f ? settings.getVoices (trackedPitch) : VoiceFrequencies {};
}

void ResonanceFieldTransformer::publish (const VoiceFrequencies& voices) noexcept
{
    std::ranges::copy (voices, voiceFrequencies.begin());
    voiceCount = voices.count;

    if (isWatched())
        displayResonatorSpectrum.publish (resonators.getMagnitudes (0));
}

VoiceFrequencies ResonanceFieldTransformer::getVoiceFrequencies() const noexcept
{
    VoiceFrequencies voices;

    // The count is read once, so the bound stays put if the audio thread publishes meanwhile.
    for (size_t i = 0, count = voiceCount; i < count; ++i)
        voices.add (voiceFrequencies[i]);

    return voices;
}

} // namespace halcyne
