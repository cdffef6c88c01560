// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/CeilingLimiter.h"
#include "dsp/SharedValue.h"
#include "dsp/SpectralFrame.h"
#include "engines/spectral/resonance/MonoPitchTracker.h"
#include "engines/spectral/resonance/PolyNoteTracker.h"
#include "engines/spectral/resonance/ResonanceFieldParameters.h"
#include "engines/spectral/shared/FrameSizeFade.h"
#include "engines/spectral/shared/PublishedSpectrum.h"
#include "plugin/transformer/CatalogueTransformer.h"

namespace halcyne
{

/** The resonance field: its input excites resonators at the partials of some voices, which come from knobs, from notes or
    from the input's own pitch.

        spectrum -> SpectrumShaper -> HarmonicMask -> SpectralResonators -> spectrum
*/
class ResonanceFieldTransformer final : public CatalogueTransformer
{
public:
    static constexpr auto typeId = "resonance_field";

    explicit ResonanceFieldTransformer (Edition);

    juce::String getDescription() const override;

    void prepare (double sampleRate, int maxBlockSize) override;
    void process (const ProcessContext&, EngineOutput&) override;
    void reset() override;

    void noteOn (int note, float velocity, int sampleOffset) override;
    void noteOff (int note, int sampleOffset) override;
    void pitchWheel (float bend, int sampleOffset) override;
    void allNotesOff (int sampleOffset) override;

    int getLatencySamples() const override { return 1 << settings.getOrder(); }
    double getTailLengthSeconds() const override { return 65.0; }

    const ResonanceFieldParameters settings { parameters };

    // For any thread.
    float getSampleRate() const noexcept { return sampleRate; }
    VoiceFrequencies getVoiceFrequencies() const noexcept; // of the last frame, without the fine trim

    /** The left resonators' magnitudes, while a visualiser is there. */
    PublishedSpectrum displayResonatorSpectrum { std::tuple_size_v<BinValues> };

    // For who plays the synthesiser, on the audio thread after a run.
    float getInputLevel() const noexcept { return inputLevel; } // RMS
    float getTrackConfidence() const noexcept { return settings.getMode() == Mode::track ? pitchTracker.getConfidence() : 1.0f; }
    PolyNoteTracker& getNoteTracker() noexcept { return noteTracker; }

private:
    using Mode = ResonanceFieldParameters::Mode;

    void restartFrames() noexcept;
    void measureLevel (const EngineOutput&) noexcept;
    void processPiece (float* left, float* right, int numSamples) noexcept;
    void changeSpectra() noexcept;
    VoiceFrequencies findVoices (const ResonanceGrid&) noexcept;
    void publish (const VoiceFrequencies&) noexcept;

    SharedValue<float> sampleRate { 48000.0f };
    SpectralFrame frame { ResonanceFieldParameters::largestOrder, 2, 2 };
    FrameSizeFade sizeFade;
    CeilingLimiter limiter;

    SpectrumShaper shaper;
    HarmonicMask mask;
    SpectralResonators resonators;
    PolarSpectrum input {};
    juce::Random random;

    MidiVoices midiVoices;
    MonoPitchTracker pitchTracker;
    PolyNoteTracker noteTracker;
    float trackedPitch = 0.0f, inputLevel = 0.0f;

    std::array<SharedValue<float>, VoiceFrequencies::capacity> voiceFrequencies;
    SharedValue<size_t> voiceCount;
};

} // namespace halcyne
