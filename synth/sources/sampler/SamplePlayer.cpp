// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/sources/sampler/SamplePlayer.h"

#include "plugin/parameters/TempoDivisions.h"
#include "plugin/patch/SourceRegistry.h"
#include "synth/sources/KeyZone.h"

namespace halcyne
{

namespace
{
using Parameter = SampleParameter;

// Joins a sample, its parameters and its playheads to the host's blocks and notes. startBlock
// takes over a newly loaded sample, turns the parameters into settings, acts on triggers and grid
// lines, and renders the voices; render then plays the free playhead with these settings and adds
// the voices, so it has to come second. Only the instrument has a bank of voices, and what they
// play doesn't sound from the free playhead too. A change of sample stops both.
constexpr const char* nameKey = "sourceSampleFileName";
constexpr const char* audioKey = "sourceSampleAudio";
constexpr double fftSizeOfOldPatches = 1.0; // of those that hold none

constexpr float filterEnvelopeOctaves = 7.0f;
// The base of the velocity exponent: -100% gives 0.25, 0% gives 1, which is linear, and 100% gives
// 4.
constexpr float steepestVelocityCurve = 4.0f;
constexpr float smallestShift = 0.01f; // semitones

const SourceTable table (SourceType::sample, makeSampleParameters);
const SourceMaker maker (SourceType::sample, [] (const SourceServices& services) { return std::make_unique<SamplePlayer> (services); });
} // namespace

// The bank is made according to the member edition, not the services, so edition has to be
// declared before it. The collector clears out replaced samples as deferred work.
SamplePlayer::SamplePlayer (const SourceServices& services)
    : AudioSource (makeSampleParameters (services.edition)),
      edition (services.edition),
      voicePool (services.voicePool),
      bank (edition == Edition::instrument ? std::make_unique<SampleVoiceBank>() : nullptr),
      collector (services.deferredWork, [this] { samples.collect(); })
{
}

//==============================================================================
DecodeResult SamplePlayer::loadSampleFile (const juce::File& file, double hostRate)
{
    auto result = readSampleFile (file, hostRate, display.hostBpm);

    // After a failed read the present sample stays. A new one is not heard until takeSample picks
    // it up.
    if (result.ok())
        samples.set (result.sample);

    return result;
}

void SamplePlayer::writeState (juce::DynamicObject& layer) const
{
    // Audio that could not be decoded is written back as the text it was read from, so saving a
    // patch doesn't lose it.
    const auto sample = getSampleBuffer();
    const auto& name = sample != nullptr ? sample->name : unreadName;
    const auto& audio = sample != nullptr ? sample->recording->text() : unreadAudio;

    if (audio.isEmpty())
        return;

    if (name.isNotEmpty())
        layer.setProperty (nameKey, name);

    layer.setProperty (audioKey, audio);
}

void SamplePlayer::readState (const juce::var& layer, ParameterValues& values)
{
    // A stored value stays as it is. Patches without one get choice 1, an FFT of 1024, although
    // new sources start with choice 2, 2048.
    values.try_emplace ("fft_size", fftSizeOfOldPatches);
    const auto name = layer[nameKey].toString(), audio = layer[audioKey].toString();

    if (auto recording = AudioText::decode (audio))
        samples.set (std::make_shared<SampleBuffer> (std::move (recording), name, display.hostBpm));
    else
        std::tie (unreadName, unreadAudio) = std::tie (name, audio);
}

//==============================================================================
float SamplePlayer::getSampleBpm (const SampleBuffer& sample) const noexcept
{
    // Values below 1 count as not given, and then the sample's own tempo is used, which may be 0
    // for unknown.
    const float given = parameters[Parameter::originalBpm];
    return given >= 1.0f ? given : sample.detected.bpm;
}

StretchMode SamplePlayer::getStretchMode (const SampleBuffer& sample) const noexcept
{
    // The switch goes before any mode, which is why the instrument can pass true below: a mode of
    // -1 then means pitch.
    if (! parameters.isOn (Parameter::stretchOn))
        return StretchMode::off;

    if (edition == Edition::instrument)
        return toStretchMode (parameters.getInt (Parameter::stretchMode), true);

    // The effect stays on the direct road as long as there is neither a tempo to follow nor a
    // shift above 0.01 semitones.
    const bool hasWork = getSampleBpm (sample) > 0.0f || std::abs (parameters[Parameter::shift]) > smallestShift;
    return hasWork ? StretchMode::both : StretchMode::off;
}

SampleMarkers::Wanted SamplePlayer::getMarkers (const SampleBuffer& sample) const noexcept
{
    const auto share = [this] (Parameter marker) { return parameters[marker] / 100.0f; };
    // Relies on the order of StretchMode, where bpm and both come last. Only then does a loop's
    // length have to fit the song.
    const bool followsTempo = getStretchMode (sample) >= StretchMode::bpm && getSampleBpm (sample) > 0.0f;
    // The offset goes from milliseconds to frames at the sample's own rate, not the host's: 10 ms
    // at 44100 Hz are 441 frames.
    return { share (Parameter::start),
             share (Parameter::end),
             share (Parameter::loopStart),
             share (Parameter::loopEnd),
             parameters[Parameter::offset] * 0.001 * sample.getSampleRate(),
             followsTempo && isLooping (getPlayMode()) };
}

int SamplePlayer::getVoiceCount() const noexcept
{
    // In the order of the choices of "voices".
    constexpr int counts[] { 1, 8, 16, SampleVoiceBank::maxVoices };
    return counts[parameters.getInt (Parameter::voices)];
}

double SamplePlayer::getTailLengthSeconds() const
{
    return hasVoices() && hasLoadedAudio() ? SampleAdsr::secondsToSilence (parameters[Parameter::ampRelease]) : 0.0;
}

void SamplePlayer::readPlaybackSettings (const SampleBuffer& sample, double hostBpm) noexcept
{
    // Searching for crossings in each block would be wasteful, so it happens only when the wanted
    // markers have changed or takeSample has cleared them. Both channels share what is found in
    // the first.
    if (const auto wanted = getMarkers (sample); std::exchange (snappedFor, wanted) != wanted)
        settings.markers = SampleMarkers::snap (sample.getChannel (0), wanted);

    const float sampleBpm = getSampleBpm (sample);

    // The new settings are complete before they replace the old, so the markers can be carried
    // over from them. An unknown tempo on either side gives a ratio of 1, which leaves the length
    // alone.
    settings = { .sample = &sample,
                 .mode = getPlayMode(),
                 .markers = settings.markers,
                 .crossfade = parameters.getShare (Parameter::crossfade),
                 .position = parameters.getShare (Parameter::position),
                 .level = parameters.getShare (Parameter::level),
                 .speed = parameters[Parameter::speed] / 100.0,
                 .rateFactor = sample.getSampleRate() / sampleRate,
                 .stretchMode = getStretchMode (sample),
                 .tempoRatio = sampleBpm > 0.0f && hostBpm > 0.0 ? sampleBpm / hostBpm : 1.0,
                 .shift = std::exp2 (parameters[Parameter::shift] / 12.0),
                 .fftSize = parameters.getInt (Parameter::fftSize) };
}

SampleVoiceSettings SamplePlayer::readVoiceSettings() const noexcept
{
    const auto time = [this] (Parameter stage) { return SampleAdsr::Settings::coefficientFor (parameters[stage], sampleRate); };
    const auto share = [this] (Parameter percentage) { return parameters.getShare (percentage); };

    // A filter depth of -50% gives -3.5 octaves.
    return { .amp = { time (Parameter::ampAttack),
                      time (Parameter::ampDecay),
                      share (Parameter::ampSustain),
                      time (Parameter::ampRelease) },
             .filter = { time (Parameter::filterAttack),
                         time (Parameter::filterDecay),
                         share (Parameter::filterSustain),
                         time (Parameter::filterRelease) },
             .filterMode = (SampleVoiceFilter::Mode) parameters.getInt (Parameter::filterMode),
             .cutoff = parameters[Parameter::cutoff],
             .resonance = share (Parameter::resonance),
             .filterOctaves = share (Parameter::filterDepth) * filterEnvelopeOctaves,
             .keyTrack = share (Parameter::keyTrack),
             .velocityExponent = std::pow (steepestVelocityCurve, share (Parameter::velocityCurve)) };
}

//==============================================================================
void SamplePlayer::prepare (double newSampleRate, int maxBlockSize)
{
    // Has to be set before the first block, since the settings divide by it and the envelope times
    // depend on it.
    sampleRate = newSampleRate;
    playback.prepare (sampleRate);

    if (hasVoices())
        bank->prepare (sampleRate, maxBlockSize);
}

void SamplePlayer::reset()
{
    playback.reset();

    if (hasVoices())
        bank->reset();
}

/** Comes first in whatever may start a sound, so that a sample which was loaded before it doesn't stop it again. */
void SamplePlayer::takeSample() noexcept
{
    if (! samples.take())
        return;

    // The playheads hold positions in the old sample, and settings.sample still points to it, so
    // both have to go before anything renders again. Clearing snappedFor makes the next block snap
    // the markers to the new audio.
    stopAll();
    settings.sample = nullptr;
    snappedFor.reset();
}

void SamplePlayer::stopAll() noexcept
{
    playback.stop();

    if (hasVoices())
        bank->stop();
}

void SamplePlayer::startAll() noexcept
{
    playback.start();

    if (hasVoices())
        bank->rewind();
}

void SamplePlayer::startBlock (const SourceBlock& block)
{
    takeSample();
    display.hostBpm = (float) block.tempo;

    if (const auto* sample = samples.current())
        readPlaybackSettings (*sample, block.tempo);

    if (block.joinsSong && isLooping (getPlayMode())) // a one-shot belongs to the start of the song
        startAll();

    // The exchange runs in each block, so a value that stays above 50% triggers once and has to
    // fall before it can trigger again.
    if (const bool isHigh = parameters.getShare (Parameter::trigger) > 0.5f; ! std::exchange (triggerHigh, isHigh) && isHigh)
        startAll();

    gridLine.reset();

    if (getPlayMode() == PlayMode::sync && settings.sample != nullptr)
        gridLine = grid.findLine (block, tempoDivisionBeats (parameters.getInt (Parameter::syncInterval)));
    else
        grid.reset();

    if (! hasVoices())
        return;

    // Only one side may sound: the voices, or the free playhead.
    if (playsVoices())
        playback.stop();
    else
        bank->stop();

    bank->setVoiceCount (getVoiceCount());
    // The voices are rendered for the whole block here and kept in the bank; render only adds
    // them.
    bank->render (settings, readVoiceSettings(), voicePool, block.numSamples);
}

void SamplePlayer::render (float* left, float* right, int numSamples)
{
    // A grid line at 100 in a block of 512 plays 100 samples as before, then restarts in the other
    // 412. Without a line the first call covers everything.
    const int split = std::min (gridLine.value_or (numSamples), numSamples);
    playback.render (settings, {}, left, right, split);

    // Taking the line out keeps another call to render from restarting at it again.
    if (std::exchange (gridLine, std::nullopt).has_value())
    {
        playback.startAfterFade();
        playback.render (settings, {}, left + split, right + split, numSamples - split);
    }

    if (hasVoices())
        bank->addTo (left, right, numSamples);

    showPlayheads();
}

void SamplePlayer::showPlayheads() noexcept
{
    size_t count = 0;

    // Takes the offset off again, so the display shows the place in the unmoved sample: frame 1441
    // with an offset of 441 in 10001 frames is at 0.1. snappedFor is set whenever settings.sample
    // is, so it may be read here.
    const auto show = [&] (double frame) {
        if (settings.sample != nullptr && count < display.playheads.size())
            display.playheads[count++] =
                (float) std::clamp ((frame - snappedFor->offset) / std::max (1, settings.sample->getNumSamples() - 1), 0.0, 1.0);
    };

    if (hasVoices())
        bank->forEachActiveVoice ([&] (const SampleVoice& voice) { show (voice.getPosition()); });

    // The voices come first in the list, so numVoices tells them apart from the free playhead,
    // which is added after them.
    display.numVoices = (int) count;

    if (playback.isPlaying())
        show (playback.getPosition());

    display.numPlayheads = (int) count;
}

//==============================================================================
void SamplePlayer::noteOn (int note, float velocity, int, int)
{
    takeSample();
    // Notes are recorded for the display even when they make no sound.
    display.lastNote = note;
    ++display.noteCount;

    if (! playsVoices() || samples.current() == nullptr)
        return;

    const KeyZone zone { parameters.getInt (Parameter::keyLow),
                         parameters.getInt (Parameter::keyHigh),
                         (KeyZone::Mode) parameters.getInt (Parameter::keyMode) };

    if (const auto gain = zone.gainOf (note))
    {
        const int givenRoot = parameters.getInt (Parameter::rootNote);
        // A root given by the user, 0 or above, goes before the detected one. Note 72 on root 60
        // is then played 12 semitones up.
        const int root = givenRoot >= 0 ? givenRoot : getDetectedRoot (samples.current());
        // A note may arrive before the next startBlock, so the bank gets the current limit here
        // too.
        bank->setVoiceCount (getVoiceCount());
        bank->noteOn ({ note, note - root, velocity, *gain });
    }
}

void SamplePlayer::noteOff (int note, float, int, int)
{
    if (hasVoices())
        bank->noteOff (note);
}

void SamplePlayer::allNotesOff (bool atOnce, int)
{
    if (! hasVoices())
        return;

    bank->allNotesOff();

    // Without atOnce the voices are only released; stop cuts them off.
    if (atOnce)
        bank->stop();
}

void SamplePlayer::sustainPedal (bool down, int)
{
    if (hasVoices())
        bank->setSustain (down);
}

void SamplePlayer::transportStarted()
{
    takeSample();
    startAll();
    // The search for grid lines begins anew with the song.
    grid.reset();
}

void SamplePlayer::transportStopped()
{
    allNotesOff (true, 0);
    playback.stop();
}

void SamplePlayer::restart()
{
    takeSample();

    // Leaves a running playhead alone and only wakes one that has stopped. The other modes don't
    // need it: position runs without a start, and sync starts at its grid lines.
    if (isPlayedByNotes (getPlayMode()) && ! playback.isPlaying())
        playback.start();
}

} // namespace halcyne
