// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/audio/AudioText.h"
#include "plugin/parameters/ParameterSet.h"
#include "plugin/services/HandOver.h"
#include "synth/engine/material/GrainSample.h"
#include "synth/engine/material/PartialTable.h"

#include <mutex>

namespace halcyne
{

class GrainPitchShifters;

/** Everything that was loaded into one oscillator. Copies are cheap: the audio is shared. */
struct OscSlotSnapshot
{
    GrainSample::Pointer source;  // as it was installed
    GrainSample::Pointer current; // what plays: the source, or a bake of it
    AudioText::Pointer saved;     // the source as a patch holds it
    juce::String missingName;     // of a sample that a patch named and that could not be loaded
    juce::String missingText;     // its audio, if the patch held that: the next save still has it

    PartialTable::Pointer partialsLeft, partialsRight;
    bool hasFreshPartials = false; // they were made after the last change of what plays

    bool stretchRequested = false, bakedStretch = false;
    float sourceBpm = 0.0f, bakedHostBpm = 0.0f;
    float bakedOffset = -1.0f, bakedInset = -1.0f; // negative without a bake
    bool pitchShift = false;
    int pitchShiftAlgo = 0; // 0 with delay lines, 1 with a phase vocoder

    /** As the next save has it. */
    juce::String getAudioText() const { return saved != nullptr ? saved->text() : missingText; }
};

/** What the voices play of it. */
struct OscillatorMaterial
{
    GrainSample::Pointer sample;
    PartialTable::Pointer partialsLeft, partialsRight;
    std::shared_ptr<GrainPitchShifters> shifters; // only while the pitch is shifted
};

/** The samples of a synthesiser's three oscillators: installed, stretched to the tempo, analysed and saved.

    For any thread but the audio thread, which gets what it needs through a HandOver. Oscillators are 0..2; other
    indices do nothing.
*/
class OscillatorSamples
{
public:
    /** An empty right channel takes the left one. Switches stretching off and forgets the source's tempo. */
    void setOscGrainSample (int osc,
                            std::vector<float> left,
                            std::vector<float> right,
                            double sampleRate,
                            double rootFrequency,
                            const juce::String& name);
    GrainSample::Pointer getOscGrainSample (int osc) const { return getOscSlot (osc).current; }
    juce::String getOscGrainSampleName (int osc) const;

    /** All of it at once: to look at the stretch's and the shifter's settings, and to copy and paste. */
    OscSlotSnapshot getOscSlot (int osc) const;
    void setOscSlot (int osc, const OscSlotSnapshot&);

    void setOscGrainPitchShift (int osc, bool isOn);
    void setOscGrainPitchShiftAlgo (int osc, int algorithm);
    int getOscGrainPitchShiftAlgo (int osc) const { return getOscSlot (osc).pitchShiftAlgo; }

    /** Bakes nothing by itself. */
    void setOscGrainSourceBpm (int osc, float beatsPerMinute);

    /** Trims the source and stretches it to the host's tempo; without both tempos, or switched off, the source plays.
        A negative offset or inset takes the oscillator's parameter. */
    void bakeGrainStretch (int osc, bool stretchOn, float hostBpm, float offset, float inset);

    /** Bakes anew what no longer fits the tempo. True if there was something. */
    bool reconcileGrainStretch (float hostBpm);

    /** Without a right table the left one serves both sides; without a left one nothing happens. */
    void setOscPartialTable (int osc, PartialTable::Pointer left, PartialTable::Pointer right = {});

    /** Analyses, on a thread of its own, the samples of those oscillators in Partials mode whose tables are out of date.
        The synthesiser also sees to this by itself, a moment later. */
    void startPartialAnalysis();

    /** The source as Base64 FLAC; empty without one. */
    juce::String encodeOscGrainAudio (int osc) const;

protected:
    explicit OscillatorSamples (const ParameterSet&);
    ~OscillatorSamples();

    void writeSamples (juce::DynamicObject& layer) const;
    void readSamples (const juce::var& layer, const ParameterValues&, float hostBpm);

    /** From a timer: frees what the audio thread has left behind and catches up with tempo and modes. */
    void tendSamples (float hostBpm);

    /** For an offline render: bakes and analyses here and now what the timer would see to in a while. */
    void waitForSamples (float hostBpm);

    /** Audio thread. True if the material is another now; only then is there one to get. */
    bool takeMaterial (int osc) noexcept { return slots[(size_t) osc].handOver.take(); }
    const OscillatorMaterial& getMaterial (int osc) const noexcept;

private:
    class PartialAnalysisThread;

    struct Slot
    {
        OscSlotSnapshot loaded;
        std::shared_ptr<GrainPitchShifters> shifters;
        HandOver<const OscillatorMaterial> handOver;
    };

    template <typename Edit>
    void change (int osc, Edit&&);
    void install (int osc, GrainSample::Pointer, AudioText::Pointer);
    void install (int osc, const juce::AudioBuffer<float>&, double sampleRate, const juce::String& name, AudioText::Pointer);
    void readSample (int osc, const juce::String& text, const juce::String& name);
    void analyseAll (const std::function<bool()>& shouldStop);
    bool needsAnalysis (int osc) const;
    void analyse (int osc, const std::function<bool()>& shouldStop);

    const ParameterSet& knobs;
    mutable std::mutex slotLock; // never held while anything is baked or analysed
    PerOscillator<Slot> slots;

    std::mutex tendingLock; // timer and offline render must not both bake: the later result would cut into the sound
    std::mutex threadLock;
    std::unique_ptr<PartialAnalysisThread> analysisThread;
};

} // namespace halcyne
