// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/material/OscillatorSamples.h"

#include "plugin/services/SavedPaths.h"
#include "plugin/services/StateValues.h"
#include "synth/engine/control/SynthParameters.h"
#include "synth/engine/material/OscillatorNames.h"
#include "synth/engine/oscillators/GrainPitchShifters.h"
#include "synth/sources/wavetables/NoteNames.h"
#include "synth/sources/wavetables/WaveTableFolders.h"

namespace halcyne
{

namespace
{
// Keeps for each oscillator the sample it plays and brings it from a loaded or saved form to the
// material that getMaterial returns. install sets the source, bakeGrainStretch makes the playing
// sample from it for the host's tempo, and analyse derives partials from the playing one; change
// publishes each step. Slow work runs on a copy of the slot without slotLock, and its result is
// dropped if the sample has been replaced meanwhile. Where locks nest, tendingLock comes first,
// then threadLock, then slotLock.
constexpr auto namesKey = "sourceSynthGrainSamples";

// Oscillator 0 with the stem Audio gives sourceSynthGrainAudio1. Saved layers hold these keys, so
// a changed key no longer finds their samples.
juce::Identifier keyOf (const char* stem, int osc) { return "sourceSynthGrain" + juce::String (stem) + juce::String (osc + 1); }

AudioText::Pointer encode (const GrainSample& sample)
{
    juce::AudioBuffer<float> audio (2, sample.frames);
    audio.copyFrom (0, 0, sample.left.data(), sample.frames);
    audio.copyFrom (1, 0, sample.right.data(), sample.frames);
    return AudioText::encode (std::move (audio), sample.sampleRate);
}

/** A few kilobytes of text can hold audio that fills the memory. What there is no room for is left out. */
template <typename Make>
std::invoke_result_t<Make> makeIfItFits (const Make& make, std::invoke_result_t<Make> otherwise)
try
{
    return make();
}
catch (const std::bad_alloc&)
{
    return otherwise;
}
} // namespace

/** Makes one pass over the oscillators. It is never killed: it asks in every frame whether it should end. */
class OscillatorSamples::PartialAnalysisThread final : public juce::Thread
{
public:
    explicit PartialAnalysisThread (OscillatorSamples& samples) : Thread ("HCPartialAnalysis"), owner (samples) { startThread(); }
    // A negative time waits without limit, so the thread has left run before owner goes.
    ~PartialAnalysisThread() override { stopThread (-1); }

    void run() override
    {
        owner.analyseAll ([this] { return threadShouldExit(); });
    }

private:
    OscillatorSamples& owner;
};

//==============================================================================
OscillatorSamples::OscillatorSamples (const ParameterSet& parameters) : knobs (parameters) {}
OscillatorSamples::~OscillatorSamples() = default;

OscSlotSnapshot OscillatorSamples::getOscSlot (int osc) const
{
    const std::lock_guard held (slotLock);
    return isSynthOscillator (osc) ? slots[(size_t) osc].loaded : OscSlotSnapshot {};
}

// Slots are altered through here: edit works on the slot under slotLock, then the shifters are
// matched to it and a new material is handed over. As the lock is held, edit has to be quick and
// must not call getOscSlot or change. An oscillator out of range is ignored.
template <typename Edit>
void OscillatorSamples::change (int osc, Edit&& edit)
{
    if (! isSynthOscillator (osc))
        return;

    const std::lock_guard held (slotLock);
    auto& slot = slots[(size_t) osc];
    auto& loaded = slot.loaded;
    edit (loaded);

    // The shifters are kept while the algorithm stays the same, so that other edits do not replace
    // them.
    if (! loaded.pitchShift)
        slot.shifters = nullptr;
    else if (slot.shifters == nullptr || slot.shifters->algorithm != loaded.pitchShiftAlgo)
        slot.shifters = std::make_shared<GrainPitchShifters> (loaded.pitchShiftAlgo);

    // Without right partials both sides get the left ones.
    const auto& right = loaded.partialsRight != nullptr ? loaded.partialsRight : loaded.partialsLeft;
    slot.handOver.set (
        std::make_shared<OscillatorMaterial> (OscillatorMaterial { loaded.current, loaded.partialsLeft, right, slot.shifters }));
}

// Takes no lock and checks nothing, unlike getOscSlot: osc has to be a valid oscillator.
const OscillatorMaterial& OscillatorSamples::getMaterial (int osc) const noexcept
{
    return *slots[(size_t) osc].handOver.current();
}

void OscillatorSamples::setOscSlot (int osc, const OscSlotSnapshot& wanted)
{
    change (osc, [&] (auto& loaded) { loaded = wanted; });
}

juce::String OscillatorSamples::getOscGrainSampleName (int osc) const
{
    const auto slot = getOscSlot (osc);
    // The missing name outlives a sample that could not be loaded, so the next saving still writes
    // it.
    return slot.source != nullptr ? slot.source->name : slot.missingName;
}

juce::String OscillatorSamples::encodeOscGrainAudio (int osc) const
{
    return getOscSlot (osc).getAudioText();
}

void OscillatorSamples::setOscGrainPitchShift (int osc, bool isOn)
{
    change (osc, [=] (auto& loaded) { loaded.pitchShift = isOn; });
}

void OscillatorSamples::setOscGrainPitchShiftAlgo (int osc, int algorithm)
{
    change (osc, [=] (auto& loaded) { loaded.pitchShiftAlgo = std::clamp (algorithm, 0, 1); });
}

void OscillatorSamples::setOscGrainSourceBpm (int osc, float beatsPerMinute)
{
    // 0 stands for an unknown tempo, which rules out stretching; NaN fails the comparison and ends
    // there too.
    change (osc, [=] (auto& loaded) { loaded.sourceBpm = beatsPerMinute > 0.0f ? beatsPerMinute : 0.0f; });
}

//==============================================================================
void OscillatorSamples::setOscGrainSample (
    int osc, std::vector<float> left, std::vector<float> right, double sampleRate, double rootFrequency, const juce::String& name)
{
    install (osc, GrainSample::make (std::move (left), std::move (right), sampleRate, rootFrequency, name), nullptr);
}

void OscillatorSamples::install (
    int osc, const juce::AudioBuffer<float>& audio, double sampleRate, const juce::String& name, AudioText::Pointer saved)
{
    // Channels 0 and 1 are both read, so the audio needs two of them.
    const auto channel = [&] (int i) {
        return std::vector<float> (audio.getReadPointer (i), audio.getReadPointer (i) + audio.getNumSamples());
    };

    // Anything shorter than two frames leaves the slot as it was.
    if (audio.getNumSamples() >= 2)
        install (osc, GrainSample::make (channel (0), channel (1), sampleRate, noteFrequencyFromName (name), name), std::move (saved));
}

void OscillatorSamples::install (int osc, GrainSample::Pointer sample, AudioText::Pointer saved)
{
    // Encoded before slotLock is taken, and only when the caller has no text to pass on.
    if (saved == nullptr && sample->frames > 0)
        saved = encode (*sample);

    change (osc,
            [&] (auto& loaded) {
                loaded.source = loaded.current = sample;
                loaded.saved = saved;
                loaded.missingText = {};
                // The old partials stay until new ones are ready; the cleared flag lets
                // needsAnalysis ask for them. Further down, a trim of -1 means that none has been
                // baked.
                loaded.hasFreshPartials = loaded.stretchRequested = loaded.bakedStretch = false;
                loaded.sourceBpm = loaded.bakedHostBpm = 0.0f;
                loaded.bakedOffset = loaded.bakedInset = -1.0f;
            });
}

void OscillatorSamples::bakeGrainStretch (int osc, bool stretchOn, float hostBpm, float offset, float inset)
{
    const auto before = getOscSlot (osc);
    // When a tempo is unknown the source plays unstretched, but the request is remembered below
    // for reconcileGrainStretch.
    const bool stretches = stretchOn && before.sourceBpm > 0.0f && hostBpm > 0.0f && before.source != nullptr && before.source->frames >= 2;
    SampleTrim trim { -1.0f, -1.0f };
    auto playing = before.source;

    if (stretches)
    {
        const auto& p = SynthParameters::get().oscillators[(size_t) osc];
        // A negative offset or inset stands for the knob's own value.
        trim = SampleTrim::limited (offset >= 0.0f ? offset : knobs.getShare (p.offset.index),
                                    inset >= 0.0f ? inset : knobs.getShare (p.inset.index));
        // A loop of 120 BPM in a host at 90 becomes 120 / 90 = 1.33 times as long. It is made from
        // the source and not from the last bake, so repeated changes of tempo do not pile up.
        playing = makeIfItFits ([&] { return before.source->baked (trim, (double) before.sourceBpm / hostBpm); }, before.source);
    }

    change (osc,
            [&] (auto& loaded) {
                if (loaded.source != before.source) // somebody was quicker
                    return;

                // Partials stay valid only if the audio does: a new bake is a new object, while
                // switching off a stretch that never took place keeps the same one.
                loaded.hasFreshPartials &= loaded.current == playing;
                loaded.current = playing;
                loaded.stretchRequested = stretchOn;
                // Also true when the memory did not suffice and the source plays, so
                // reconcileGrainStretch does not try again at the same tempo.
                loaded.bakedStretch = stretches;
                loaded.bakedHostBpm = stretches ? hostBpm : 0.0f;
                loaded.bakedOffset = trim.offset;
                loaded.bakedInset = trim.inset;
            });
}

bool OscillatorSamples::reconcileGrainStretch (float hostBpm)
{
    constexpr float sameTempo = 0.05f;
    bool hasBaked = false;

    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        const auto slot = getOscSlot (osc);
        const bool canStretch = slot.sourceBpm > 0.0f && hostBpm > 1.0f && slot.source != nullptr && slot.source->frames >= 2;

        // A stretch baked at 120 BPM is kept at 120.04 and made anew at 120.1; one that is no
        // longer wanted is taken back.
        if (slot.stretchRequested ? canStretch && (! slot.bakedStretch || std::abs (slot.bakedHostBpm - hostBpm) > sameTempo)
                                  : slot.bakedStretch)
        {
            // A first bake takes no trim: nobody is here to turn the knobs back, and they would trim it again.
            bakeGrainStretch (osc, slot.stretchRequested, hostBpm, std::max (slot.bakedOffset, 0.0f), std::max (slot.bakedInset, 0.0f));
            hasBaked = true;
        }
    }

    if (hasBaked)
        startPartialAnalysis();

    return hasBaked;
}

//==============================================================================
void OscillatorSamples::setOscPartialTable (int osc, PartialTable::Pointer left, PartialTable::Pointer right)
{
    if (left == nullptr)
        return;

    change (osc,
            [&] (auto& loaded) {
                loaded.partialsLeft = left;
                loaded.partialsRight = right != nullptr ? right : left;
                // A table set from outside counts as fresh, so analyseAll does not overwrite it
                // until the playing sample changes.
                loaded.hasFreshPartials = true;
            });
}

// Only the partials mode asks for analysis, so a sample may stay unanalysed until the mode is
// switched; tendSamples finds it then.
bool OscillatorSamples::needsAnalysis (int osc) const
{
    const auto slot = getOscSlot (osc);
    const auto mode = (OscMode) knobs.getInt (SynthParameters::get().oscillators[(size_t) osc].mode.index);
    return mode == OscMode::partials && slot.current != nullptr && ! slot.hasFreshPartials;
}

void OscillatorSamples::analyseAll (const std::function<bool()>& shouldStop)
{
    for (int osc = 0; osc < numSynthOscillators; ++osc)
        if (needsAnalysis (osc))
            analyse (osc, shouldStop);
}

void OscillatorSamples::analyse (int osc, const std::function<bool()>& shouldStop)
{
    const auto sample = getOscGrainSample (osc);

    if (sample == nullptr)
        return;

    const auto analyseChannel = [&] (auto& channel) {
        return makeIfItFits (
            [&] { return analysePartials (channel, sample->sampleRate, sample->rootFrequency, sample->name, shouldStop); }, nullptr);
    };
    const auto left = analyseChannel (sample->left), right = sample->isMono ? left : analyseChannel (sample->right);

    change (osc,
            [&] (auto& loaded) {
                // The flag stays unset when the pass is stopped or the sample replaced, so a later
                // pass begins again.
                if (loaded.current != sample || shouldStop())
                    return;

                loaded.hasFreshPartials = true; // also when the sample gives none: then the old ones stay

                if (left != nullptr)
                    std::tie (loaded.partialsLeft, loaded.partialsRight) = std::pair (left, right);
            });
}

void OscillatorSamples::startPartialAnalysis()
{
    const std::lock_guard held (threadLock);
    // Ends and awaits the old pass before looking for work, so there are never two at once. The
    // pass itself takes no threadLock and can therefore finish.
    analysisThread = nullptr;

    if (std::ranges::any_of (std::array { 0, 1, 2 }, [this] (int osc) { return needsAnalysis (osc); }))
        analysisThread = std::make_unique<PartialAnalysisThread> (*this);
}

void OscillatorSamples::waitForSamples (float hostBpm)
{
    const std::lock_guard tending (tendingLock);
    reconcileGrainStretch (hostBpm);

    const std::lock_guard held (threadLock);
    // The background pass is stopped and its work is done here to the end, so that the partials
    // are there on return. Holding threadLock keeps a new pass from starting meanwhile.
    analysisThread = nullptr;
    analyseAll ([] { return false; });
}

void OscillatorSamples::tendSamples (float hostBpm)
{
    for (auto& slot : slots)
        slot.handOver.collect();

    // Leaves at once if waitForSamples or another call is at work, instead of waiting for its
    // bakes.
    const std::unique_lock tending (tendingLock, std::try_to_lock);

    if (! tending.owns_lock())
        return;

    reconcileGrainStretch (hostBpm);

    // A running pass is left alone: starting over on each call could keep a long analysis from
    // ever finishing. threadLock is freed first because startPartialAnalysis takes it again.
    if (std::unique_lock held (threadLock); analysisThread == nullptr || ! analysisThread->isThreadRunning())
    {
        held.unlock();
        startPartialAnalysis();
    }
}

//==============================================================================
void OscillatorSamples::writeSamples (juce::DynamicObject& layer) const
{
    writeOscillatorNames (layer, namesKey, [this] (int osc) { return getOscGrainSampleName (osc); });

    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        const auto slot = getOscSlot (osc);
        const auto audio = slot.getAudioText();

        // A stretch that still waits for a tempo has taken nothing. Without these it would take the knobs' trim a second time.
        const bool hasTrim = slot.stretchRequested || (slot.bakedOffset >= 0.0f && slot.bakedInset >= 0.0f);

        // A flag or number at its default is left out, and readSamples puts the same default in
        // its place. A missing trim is taken from the patch's parameters instead.
        const auto writeIf = [&] (bool isWanted, const char* stem, const juce::var& value) {
            if (isWanted)
                layer.setProperty (keyOf (stem, osc), value);
        };

        writeIf (audio.isNotEmpty(), "Audio", audio);
        writeIf (slot.stretchRequested, "StretchOn", true);
        writeIf (slot.sourceBpm > 0.0f, "SrcBpm", slot.sourceBpm);
        writeIf (hasTrim, "BakedOff", std::max (slot.bakedOffset, 0.0f));
        writeIf (hasTrim, "BakedIns", std::max (slot.bakedInset, 0.0f));
        writeIf (slot.pitchShift, "PShift", true);
        writeIf (slot.pitchShiftAlgo > 0, "PShiftAlgo", slot.pitchShiftAlgo);
    }
}

void OscillatorSamples::readSample (int osc, const juce::String& text, const juce::String& name)
try
{
    // Noted before anything can fail; install clears the text again once a sample is in place.
    change (osc, [&] (auto& loaded) { std::tie (loaded.missingName, loaded.missingText) = std::tie (name, text); });

    if (text.isNotEmpty())
    {
        if (const auto saved = AudioText::decode (text))
            install (osc, saved->audio(), saved->sampleRate(), name, saved);
    }
    else if (name.isNotEmpty())
    {
        // A patch from elsewhere must not have any file of this machine read, and embedded at the next saving.
        if (const auto file = savedPaths::within (getUserWaveTableFolder(), name); file.existsAsFile())
            if (const auto loaded = readAudioFile (file); loaded.ok())
                install (osc, loaded.audio, loaded.sampleRate, name, nullptr);
    }
}
catch (const std::bad_alloc&)
{
    // The oscillator stays without a sample, as it does without the file.
}

void OscillatorSamples::readSamples (const juce::var& layer, const ParameterValues& parameters, float hostBpm)
{
    for (int osc = 0; osc < numSynthOscillators; ++osc)
    {
        const auto member = [&] (const char* stem) { return layer[keyOf (stem, osc)]; };

        const auto parameter = [&] (const char* suffix) {
            const auto found = parameters.find ("synth_osc" + juce::String (osc + 1) + suffix);
            return found != parameters.end() ? found->second : 0.0f;
        };

        auto offset = readFloat (member ("BakedOff")), inset = readFloat (member ("BakedIns"));

        // Both have to be present, or both come from the patch's parameters, which hold percent:
        // 25 becomes 0.25.
        if (! offset.has_value() || ! inset.has_value())
            std::tie (offset, inset) = std::pair (0.01f * parameter ("_offset"), 0.01f * parameter ("_inset"));

        readSample (osc, member ("Audio").toString(), readOscillatorName (layer, namesKey, osc));
        // The order matters: installing a sample resets its tempo, and the bake that follows needs
        // it.
        setOscGrainSourceBpm (osc, readFloat (member ("SrcBpm")).value_or (0.0f));
        bakeGrainStretch (osc, readBool (member ("StretchOn"), false), hostBpm, *offset, *inset);
        setOscGrainPitchShiftAlgo (osc, readInt (member ("PShiftAlgo"), 0));
        setOscGrainPitchShift (osc, readBool (member ("PShift"), false));

        // Here and now, so that a bounce that follows at once has its sound.
        if (std::abs (parameter ("_mode") - (float) OscMode::partials) < 0.5f)
            analyse (osc, [] { return false; });
    }
}

} // namespace halcyne
