// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/reverbs/convolver/ConvolveTransformer.h"

#include "engines/reverbs/convolver/ConvolvePanel.h"
#include "engines/reverbs/convolver/ConvolveVisualiserPanel.h"
#include "engines/reverbs/convolver/ResponseFiles.h"
#include "engines/reverbs/convolver/ResponseFitting.h"
#include "engines/shared/RegisteredEngine.h"
#include "plugin/parameters/EngineParameters.h"
#include "plugin/services/SavedPaths.h"
#include "plugin/services/StateValues.h"

namespace halcyne
{

namespace
{
// Keeps an impulse response in its original and its shaped form, and supplies the core with a
// convolver made from the shaped one. A knob movement only leaves a note. Once the knobs have
// rested, doDeferredWork() or catchUp() calls rebuildIfReshaped(), which leads to build(). Loading
// a file and restoring a state also end in build(), which offers the convolver and then publishes
// the response through keep(). buildLock keeps builds and changes of response in order, while
// keptLock guards only the pointer that readers copy.
const RegisteredEngine<ConvolveTransformer, ConvolvePanel, ConvolveVisualiserPanel> registration;

constexpr int restMilliseconds = 250;
constexpr double shortestTailSeconds = 10.0; // leaves the feedback time to die down

/** By how much each parameter, from size to reverse, has to change for the response to be shaped anew. */
constexpr float never = std::numeric_limits<float>::max();
// The feedback is the one that never counts: the core applies it while playing, so the response
// needs no change. Reverse moves by 1 when switched, well above its 0.5.
constexpr std::array smallestChanges { 0.1f, 0.1f, 0.1f, 0.1f, 0.1f, 0.01f, 0.1f, never, 0.5f };

// The order matters, because the limits above and the shaping values are found by index. Seed and
// depth come after the nine shaping slots, so moving them causes no rebuild.
std::vector<ParameterDescriptor> makeDescriptors()
{
    return {
        { .id = "size", .name = "Size", .description = "IR size  -  below 100% = shorter/brighter, above 100% = longer/darker", .minValue = 1.0f, .maxValue = 200.0f, .defaultValue = 100.0f, .unit = "%" },
        { .id = "stretch", .name = "Stretch", .description = "Time-stretch IR without changing pitch  -  independent of Size", .minValue = 50.0f, .maxValue = 400.0f, .defaultValue = 100.0f, .unit = "%" },
        makePercentage ("decay", "Decay", "IR tail decay  -  lower values truncate the reverb tail", 100.0f),
        makePercentage ("offset", "Offset", "Start point into IR  -  skip early reflections for diffuse-only spaces"),
        { .id = "pre", .name = "Pre", .description = "Pre-delay before reverb onset", .maxValue = 2000.0f, .skew = 0.5f, .unit = "ms" },
        { .id = "tilt", .name = "Tilt", .description = "Spectral tilt  -  positive = brighter reverb, negative = darker", .minValue = -24.0f, .maxValue = 24.0f, .unit = "dB", .bipolar = true },
        { .id = "warp", .name = "Warp", .description = "Time distortion  -  positive = stretch tail, negative = stretch early reflections", .minValue = -100.0f, .maxValue = 100.0f, .unit = "%", .bipolar = true },
        { .id = "feedback", .name = "Feed", .description = "Recursive convolution  -  feeds output back through the engine", .maxValue = 95.0f, .unit = "%" },
        makeSwitch ("reverse", "Rev", "Reverse the impulse response"),
        { .id = "seed", .name = "Seed", .description = "Neural IR generator seed  -  each seed creates a unique space", .maxValue = 999.0f, .defaultValue = 42.0f, .modulatable = false },
        { .id = "depth", .name = "Depth", .description = "Neural IR complexity  -  higher = longer, more complex reverb", .minValue = 1.0f, .maxValue = 8.0f, .defaultValue = 6.0f, .modulatable = false },
    };
}

/** What plays before there is a response: an eighth of the input, at every rate. */
std::shared_ptr<MultiRateConvolver> makePlainConvolver (double hostRate)
{
    // One sample in each channel is enough: convolving with it just multiplies the input by 0.125,
    // about -18 dB.
    juce::AudioBuffer<float> click (2, 1);

    for (int channel : { 0, 1 })
        click.setSample (channel, 0, 0.125f);

    return std::make_shared<MultiRateConvolver> (click, hostRate, MultiRateConvolver::Rates::one);
}

/** A response is trimmed only once. Another trim would take some more off its end, and move all that is reversed, warped
    or skipped by a share of its length. */
void setOriginal (KeptResponse& response, AudioText::Pointer stored, bool isTrimmed, const juce::String& fileName)
{
    // Only this copy is trimmed. The stored audio stays as it came, and getCustomState() later
    // compares the two lengths to tell whether a trim took place.
    ImpulseResponse original { stored->audio(), stored->sampleRate() };

    if (! isTrimmed)
        trimImpulseResponseTail (original);

    response.stored = std::move (stored);
    response.originalEnvelope = ResponseEnvelope::of (original);
    response.original = std::make_shared<ImpulseResponse> (std::move (original));
    response.irFileName = response.irDisplayName = fileName;
    // Cleared for every new original; setCustomState() sets it again afterwards for a response
    // that was generated.
    response.neuralGenerated = false;
}

/** False when the state holds no audio that can be read. */
bool restoreOriginal (KeptResponse& response, const juce::var& state)
try
{
    const auto text = state["irAudio"].toString();
    const auto stored = text.isNotEmpty() ? AudioText::decode (text) : nullptr;

    if (stored == nullptr)
        return false;

    // A state without the mark counts as untrimmed, so its audio is trimmed now.
    setOriginal (response, stored, readBool (state["irTrimmed"], false), state["irFileName"].toString());
    return true;
}
catch (const std::bad_alloc&)
{
    return false;
}
} // namespace

ConvolveTransformer::ConvolveTransformer() : CatalogueTransformer (typeId, makeDescriptors())
{
    static_assert (smallestChanges.size() == numShapingSlots);

    for (size_t i = 0; i < numShapingSlots; ++i)
        noticedValues[i] = neutralValues[i];

    // With no response yet, this offers the plain convolver, so the core has something to play
    // from the start.
    build ({}, neutralValues);
}

void ConvolveTransformer::prepare (double sampleRate, int maxBlockSize)
{
    const juce::ScopedLock held (buildLock);
    dawBlockSize = maxBlockSize;
    // Makes the next catchUp() look for changed knobs at once instead of waiting for them to rest.
    isAtStart = true;
    core.prepare (sampleRate);

    // At an unchanged rate the present convolver still fits, and only moved knobs call for
    // another. At a new rate it has to be made again whatever the knobs say.
    if (juce::exactlyEqual (std::exchange (dawSampleRate, sampleRate), sampleRate))
        rebuildIfReshaped();
    else
        build (*getResponse(), readValues());
}

void ConvolveTransformer::process (const ProcessContext&, EngineOutput& output)
{
    core.process (parameters.getShare (Parameter::feedback), output.left, output.right, output.numSamples);
}

void ConvolveTransformer::reset()
{
    isAtStart = true;
    core.reset();
}

double ConvolveTransformer::getTailLengthSeconds() const
{
    // There is no shaped response before the first load, which leaves the 10 seconds. A response
    // of 30 seconds makes the tail 30.
    const auto played = getResponse()->processed;
    return std::max (shortestTailSeconds, played != nullptr ? played->length() / played->sampleRate : 0.0);
}

//==============================================================================
ConvolveTransformer::ShapingValues ConvolveTransformer::readValues() const noexcept
{
    ShapingValues values;

    for (size_t i = 0; i < values.size(); ++i)
        values[i] = parameters[i];

    return values;
}

// Percentages become factors, so 150 turns into 1.5, while the tilt stays in decibels and the
// pre-delay in milliseconds. Reverse counts as on above 0.5.
Shaping ConvolveTransformer::shapingOf (const ShapingValues& values) noexcept
{
    const auto valueOf = [&] (Parameter parameter) { return values[(size_t) parameter]; };

    return { .offset = valueOf (Parameter::offset) / 100.0f,
             .reverse = valueOf (Parameter::reverse) > 0.5f,
             .size = valueOf (Parameter::size) / 100.0f,
             .stretch = valueOf (Parameter::stretch) / 100.0f,
             .warp = valueOf (Parameter::warp) / 100.0f,
             .decay = valueOf (Parameter::decay) / 100.0f,
             .tiltDecibels = valueOf (Parameter::tilt),
             .preDelayMilliseconds = valueOf (Parameter::pre) };
}

// Compares with the value last noticed, not with the one just before, so that slow movements add
// up: from 100 to 100.06 nothing happens, but at 100.12 the size has passed its limit of 0.1. It
// only sets values and leaves the building to others, as shaping a response is far too slow for a
// parameter callback.
void ConvolveTransformer::parameterChanged (int index) noexcept
{
    if (const auto i = (size_t) index; i < numShapingSlots && std::abs (parameters[i] - noticedValues[i]) > smallestChanges[i])
    {
        noticedValues[i] = parameters[i];
        knobHasMoved = true;
        samplesAtRest = 0;
    }
}

// Measures the rest in samples instead of timer ticks. At 48 kHz it lasts 12000 samples: a call
// that takes the count from 11776 to 12288 crosses that line and rebuilds, and the next one starts
// beyond it and does not. Any movement that is noticed sets the count back to 0.
void ConvolveTransformer::catchUp (int numSamples)
{
    const juce::ScopedLock held (buildLock);
    knobHasMoved = true; // keeps the timer from cutting in

    const auto rest = (juce::int64) (restMilliseconds * dawSampleRate / 1000.0);
    const juce::int64 before = samplesAtRest;
    samplesAtRest = before + numSamples;

    if (std::exchange (isAtStart, false) || (before < rest && before + numSamples >= rest))
        rebuildIfReshaped();
}

// Each noticed movement starts the countdown afresh, so a knob that is still being turned does not
// set off one build after another. The rebuild comes on the tick that brings the count to 0, and
// later ticks leave it there.
void ConvolveTransformer::doDeferredWork()
{
    core.collect();

    if (knobHasMoved.exchange (false))
        ticksToRebuild = restMilliseconds / DeferredWork::pollMilliseconds;
    else if (ticksToRebuild > 0 && (ticksToRebuild = ticksToRebuild - 1) == 0)
        rebuildIfReshaped();
}

// Compares with the values of the last build, so a knob that was moved and put back costs nothing.
// The lock can be taken again by the thread that holds it, which lets prepare() and catchUp() call
// this from inside their own.
void ConvolveTransformer::rebuildIfReshaped()
{
    const juce::ScopedLock held (buildLock);
    const auto response = getResponse();
    const auto values = readValues();
    bool isReshaped = false;

    for (size_t i = 0; i < values.size(); ++i)
        isReshaped |= std::abs (values[i] - builtValues[i]) > smallestChanges[i];

    if (isReshaped && response->isLoaded())
        build (*response, values);
}

// Whatever needs much memory is done before builtValues and the kept response change. If it runs
// out there, the result is false and the former response remains the published one. The response
// is passed by value, so the caller's copy is untouched unless it was moved in.
bool ConvolveTransformer::build (KeptResponse response, const ShapingValues& values)
try
{
    if (response.isLoaded())
    {
        // Shaping starts from the original each time, so repeated changes do not pile up and every
        // knob can be turned back.
        response.processed = std::make_shared<ImpulseResponse> (shapeImpulseResponse (*response.original, shapingOf (values)));
        response.processedEnvelope = ResponseEnvelope::of (*response.processed);
    }

    core.offer (response.isLoaded() ? makeConvolver (*response.processed, response.originalEnvelope.length, dawSampleRate)
                                    : makePlainConvolver (dawSampleRate));
    builtValues = values;
    keep (std::move (response));
    return true;
}
catch (const std::bad_alloc&)
{
    return false;
}

// Readers may still hold the former response. It is therefore replaced as a whole and never
// altered, and it lives until the last of them lets go.
void ConvolveTransformer::keep (KeptResponse response)
{
    auto next = std::make_shared<const KeptResponse> (std::move (response));
    const juce::SpinLock::ScopedLockType held (keptLock); // ends first: the old one is freed outside it
    std::swap (kept, next);
}

std::shared_ptr<const KeptResponse> ConvolveTransformer::getResponse() const
{
    // Held just long enough to copy the pointer. The caller can then read the response for as long
    // as it likes, even if another is published meanwhile.
    const juce::SpinLock::ScopedLockType held (keptLock);
    return kept;
}

//==============================================================================
bool ConvolveTransformer::loadImpulseResponse (const juce::File& file)
try
{
    auto original = readImpulseResponse (file);

    if (! original.has_value())
        return false;

    trimImpulseResponseTail (*original);
    // Encoded after the trim, so that a saved state holds the trimmed audio; the true passed to
    // setOriginal() below then prevents a second trim.
    const auto stored = AudioText::encode (std::move (original->audio), original->sampleRate);

    if (stored == nullptr)
        return false;

    KeptResponse response;
    setOriginal (response, stored, true, file.getFileName());
    response.irDisplayName = file.getFileNameWithoutExtension();
    response.lastIRDir = file.getParentDirectory();

    // Held until the knobs are neutral too. Otherwise a rebuild on another thread could shape the
    // new response with the values meant for the old one.
    const juce::ScopedLock held (buildLock);

    if (! build (std::move (response), neutralValues))
        return false;

    // The build has already used these values, so rebuildIfReshaped() will find no difference.
    // Setting them only after it succeeded leaves the knobs alone when it fails.
    for (size_t i = 0; i < numShapingSlots; ++i)
        setParameter ((int) i, neutralValues[i]);

    // The peaks belonged to the former response and start again, while the count of calls goes on.
    core.tracking = { .processCalls = core.tracking.processCalls };
    return true;
}
catch (const std::bad_alloc&)
{
    return false;
}

bool ConvolveTransformer::saveImpulseResponse (const juce::File& file)
{
    // Takes in knobs that moved a moment ago and have not yet rested, so that the file matches
    // their positions.
    rebuildIfReshaped();
    const auto response = getResponse();
    return response->processed != nullptr && writeImpulseResponse (*response->processed, file);
}

juce::var ConvolveTransformer::getCustomState() const
{
    const auto response = getResponse();
    const juce::DynamicObject::Ptr state = new juce::DynamicObject();

    // These come from a state whose audio could not be read. They are written back unchanged, so
    // that saving again does not lose it, and they go in first so that anything set below takes
    // precedence.
    for (const auto& member : response->unread)
        state->setProperty (member.name, member.value);

    if (response->isLoaded())
    {
        state->setProperty ("irFileName", response->irFileName);
        state->setProperty ("irAudio", response->stored->text());

        // Equal lengths show that the stored audio needs no more trimming. If the original is
        // shorter, the mark is left out, and the next restore trims the stored audio in the same
        // way again.
        if (response->stored->numFrames() == response->original->length())
            state->setProperty ("irTrimmed", true);

        if (response->neuralGenerated)
        {
            state->setProperty ("neuralGenerated", true);
            state->setProperty ("neuralSeed", readInt (getParameter ("seed"), 0));
            state->setProperty ("neuralDepth", readInt (getParameter ("depth"), 0));
        }
    }

    if (response->lastIRDir.isDirectory())
        state->setProperty ("lastIRDir", response->lastIRDir.getFullPathName());

    return state.get();
}

void ConvolveTransformer::setCustomState (const juce::var& state)
{
    if (! state.isObject())
        return;

    const juce::ScopedLock held (buildLock);
    // Works on a copy, since the published response must not change. A state without readable
    // audio leaves the present audio in this copy.
    auto response = *getResponse();
    const bool hasNewAudio = restoreOriginal (response, state);
    response.unread.clear();

    // Kept only if nothing is loaded and the state does have audio text; an empty state leaves
    // nothing worth writing back.
    if (const auto* members = state.getDynamicObject(); ! response.isLoaded() && state["irAudio"].toString().isNotEmpty())
        response.unread = members->getProperties();

    // Has to follow restoreOriginal(), which clears the generated mark and sets the displayed name
    // to that of the file.
    if (readBool (state["neuralGenerated"], false))
    {
        const int seed = readInt (state["neuralSeed"], 0);
        setParameter ("seed", (float) seed);
        setParameter ("depth", (float) readInt (state["neuralDepth"], 0));
        response.neuralGenerated = true;
        response.irDisplayName = "Neural [" + juce::String (seed) + "]";
    }

    // A folder that does not exist on this computer is ignored, and the one used last stays.
    if (const auto folder = savedPaths::absolute (state["lastIRDir"].toString()); folder.isDirectory())
        response.lastIRDir = folder;

    // A response that there is no memory to play is kept all the same, or the next save would lose it.
    if (! hasNewAudio || ! build (response, readValues()))
        keep (std::move (response));
}

void ConvolveTransformer::writeDiagnostics (juce::StringArray& lines) const
{
    using juce::String;
    const auto add = [&] (const char* label, const String& value = {}) { lines.add ("      " + String (label) + value); };
    const auto yesOrNo = [] (bool isSo) { return isSo ? "YES" : "NO"; };

    const juce::ScopedLock held (buildLock);
    const auto response = getResponse();
    const ImpulseResponse none;
    // The empty response stands in when none is loaded, so the lines below can read it without
    // asking each time.
    const auto& original = response->isLoaded() ? *response->original : none;
    const int length = original.length();
    // Reading the figures also starts them afresh, so each report covers the time since the one
    // before.
    const auto tracking = std::exchange (core.tracking, {});
    // Follows the two stages of doDeferredWork(): a movement that has been noted but not yet seen
    // by the timer, or a countdown under way.
    const bool isCounting = response->isLoaded() && (knobHasMoved || ticksToRebuild > 0);
    // Converts the length to the host's rate: 44100 samples at 44.1 kHz become 48000 at 48 kHz.
    const double playedLength = response->processedEnvelope.length * dawSampleRate / original.sampleRate;

    add ("--- IR Convolve Engine Diagnostics ---");
    add ("IR loaded:        ", yesOrNo (response->isLoaded()));
    add ("IR name:          ", response->irDisplayName);
    add ("IR file:          ", response->irFileName);
    add ("Original IR:      ",
         String (length) + " samples, " + String (original.audio.getNumChannels()) + " ch, " + String (original.sampleRate, 1)
             + " Hz");

    // An empty response is left out here, as the RMS divides by the length.
    if (length > 0)
    {
        add ("Original duration: ", String (length / original.sampleRate, 2) + " s");
        add ("IR peak:          ", String (original.audio.getMagnitude (0, length), 6));
        // The energies of both channels are added, hence the division by twice the length.
        add ("IR RMS:           ", String (std::sqrt ((energyOf (original.audio, 0) + energyOf (original.audio, 1)) / (2.0 * length)), 6));
    }

    add ("Conv latency:     ", String (core.getLatency()) + " samples");
    add ("Conv IR size:     ", String (std::max (1, juce::roundToInt (playedLength))) + " samples");
    add ("DAW sample rate:  ", String (dawSampleRate, 1) + " Hz");
    add ("DAW block size:   ", String (dawBlockSize));
    add ("Process buf:      ", String (ConvolveCore::feedbackDelay) + " samples, 2 ch");
    add ("rebuildNeeded:    ", "NO");
    add ("irPending:        ", yesOrNo (core.isOfferWaiting()));
    add ("outPeak:          ", String ((float) core.outPeak, 4));
    add ("--- Process Tracking (since last dump) ---");
    add ("process() calls:  ", String ((juce::uint32) tracking.processCalls));
    add ("maxInPeak:        ", String ((float) tracking.maxInPeak, 6));
    add ("maxPreConvPeak:   ", String ((float) tracking.maxPreConvPeak, 6) + "  (processBuffer before convolution)");
    add ("maxPostConvPeak:  ", String ((float) tracking.maxPostConvPeak, 6) + "  (processBuffer AFTER convolution)");
    add ("Timer running:    ", yesOrNo (isCounting));
    add ("Timer interval:   ", String (isCounting ? restMilliseconds : 0) + " ms");
    add ("--- End IR Convolve Diagnostics ---");
}

} // namespace halcyne
