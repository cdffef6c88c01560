// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/dynamics/tape/TapeSimCore.h"

namespace halcyne
{

namespace
{
// Sends stereo sound in place through saturation, a low-pass, a bass peak, the transport and added
// hiss. process() cuts a block into chunks that fit the model's buffers. For each chunk the model
// runs first and leaves its sound and its shares in modelSound and modelShares; then saturate()
// blends them, sample by sample, with the input and the hysteresis. startRun() sets new targets
// between runs of samples. prepare() has to come first, as filters and glides depend on the rate.
constexpr double twoPi = juce::MathConstants<double>::twoPi;
constexpr double glideSeconds = 0.005, fadeSeconds = 0.01;
constexpr float off = 0.001f; // a knob below this is all the way down

constexpr int oversampling = 4;
// This is 1 - exp (-0.707), about 0.507, so the low-pass goes roughly half of the remaining way at
// each inner step.
const float decimationShare = (float) -std::expm1 (-twoPi * 0.45 / oversampling); // one pole at 0.45 of the outer rate

constexpr double slowestCutoff = 5000.0, cutoffSpan = 4.4; // up to 22 kHz
constexpr double openCutoffInRate = 0.49;
constexpr double slowestBumpFrequency = 60.0, bumpFrequencySpan = 40.0, bumpQ = 1.2, highestBumpDecibels = 12.0;

constexpr float loudestHiss = 1.2f, hissShare = 0.15f;
constexpr double hissEnvelopeCutoff = 5.0;
constexpr unsigned int samplesPerPoint = 8;
} // namespace

void TapeSimCore::prepare (double newSampleRate)
{
    sampleRate = newSampleRate;

    for (auto* glide : { &drive, &saturation, &bias, &hissLevel })
        glide->prepare (glideSeconds, sampleRate);

    // These two advance once per startRun(), not once per sample, so they are prepared with the
    // clock's interval.
    for (auto* glide : { &speed, &bump })
        glide->prepare (2.0 * glideSeconds, sampleRate, ControlClock::interval);

    modelSlot.prepare (sampleRate);
    modelGain.prepare (glideSeconds, sampleRate);
    hysteresisShare.prepare (fadeSeconds, sampleRate);
    speedLowPass.prepare (sampleRate);
    transport.prepare (sampleRate);
    envelopeShare = shareOfWay (1.0 / (twoPi * hissEnvelopeCutoff), sampleRate);
    // The fixed seed gives the same hiss after every prepare(). reset() doesn't seed again.
    hissRandom = TwisterRandom (4231);
    reset();
}

void TapeSimCore::reset() noexcept
{
    for (auto* glide : { &drive, &saturation, &bias, &hissLevel })
        glide->reset();

    for (auto* glide : { &modelGain, &speed, &bump })
        glide->reset();

    clock.reset();
    modelSlot.reset();
    hysteresis.reset();
    hysteresisShare.reset();
    speedLowPass.reset();
    headBump.reset();
    transport.reset();
    // Settings are 0..1, so -1 matches no tuning, and the next startRun() has to work out the
    // peak's coefficients. After prepare() that also brings in the new sample rate.
    bumpTuning = { -1.0f, -1.0f };
    previousInput = decimated = hiss = hissEnvelope = 0.0f;
}

void TapeSimCore::process (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    hysteresisShare.aim (std::max ({ settings.drive, settings.saturation, settings.bias }) < off ? 0.0f : 1.0f);
    // All the way down means open, not darkest: 0.49 of the rate is 23.5 kHz at 48 kHz. Above that
    // the cutoff rises evenly in pitch, and a speed of 0.5 gives 5000 * sqrt (4.4), about 10.5
    // kHz.
    speedLowPass.setCutoff (settings.speed < off ? openCutoffInRate * sampleRate : slowestCutoff * std::pow (cutoffSpan, settings.speed));

    // 600 samples become chunks of 256, 256 and 88.
    for (int start = 0; start < numSamples; start += NeuralModelSlot::chunkLength)
        processChunk (settings, left + start, right + start, std::min (NeuralModelSlot::chunkLength, numSamples - start));
}

void TapeSimCore::processChunk (const Settings& settings, float* left, float* right, int numSamples) noexcept
{
    // Has to come before the rendering, which overwrites the input in left and right.
    runModel (settings, left, right, numSamples);

    const auto render = [&] (int start, int count) {
        for (auto i = (size_t) start; i < (size_t) (start + count); ++i)
        {
            const auto input = makeStereo (left[i], right[i]);
            const auto played = toSingle (headBump.process (toPrecise (speedLowPass.process (saturate (input, i)))));
            const auto output = addHiss (transport.process (played));
            left[i] = leftOf (output);
            right[i] = rightOf (output);

            // The count runs on across chunks, so the points stay 8 samples apart whatever the
            // block size.
            if (settings.isWatched && ++numSamplesShown % samplesPerPoint == 0)
                showPoint (input, played, i);
        }
    };

    clock.run (
        numSamples, [&] { startRun (settings); }, render);
}

void TapeSimCore::runModel (const Settings& settings, const float* left, const float* right, int numSamples) noexcept
{
    if (! modelSlot.startChunk (settings.isNeural))
    {
        // With shares of 0, saturate() ignores modelSound, which still holds an older chunk.
        std::fill_n (modelShares.begin(), numSamples, 0.0f);
        modelGain.reset();
        return;
    }

    // The model hears both channels as one, with a gain from 0.5 to 2.5: a drive of 0.3 gives 1.1.
    for (size_t i = 0; i < (size_t) numSamples; ++i)
        modelSound[i] = 0.5f * (left[i] + right[i]) * modelGain.next (0.5f + 2.0f * settings.drive);

    modelSlot.process (modelSound, modelShares, numSamples);
}

void TapeSimCore::startRun (const Settings& settings) noexcept
{
    drive.aim (settings.drive);
    saturation.aim (settings.saturation);
    bias.aim (settings.bias);
    hissLevel.aim (loudestHiss * settings.noise);
    transport.aim (settings.wow, settings.flutter);

    const std::pair tuning { speed.next (settings.speed), bump.next (settings.bump) };

    // The coefficients are worked out only while speed or bump still moves. At a speed of 0.5 and
    // a bump of 0.5 the peak lies at 80 Hz with 6 dB.
    if (std::exchange (bumpTuning, tuning) != tuning)
        headBump.setCoefficients (BiquadCoefficients::peak (
            slowestBumpFrequency + bumpFrequencySpan * speed.get(), bumpQ, highestBumpDecibels * bump.get(), sampleRate));
}

StereoSample TapeSimCore::saturate (StereoSample input, size_t place) noexcept
{
    // The glides advance even where the hysteresis is skipped below, so they are up to date when
    // it returns.
    hysteresis.setDrive (drive.next());
    hysteresis.setSaturation (saturation.next());
    hysteresis.setBias (bias.next());

    const float magnetisedShare = hysteresisShare.next(), modelShare = modelShares[place];
    auto sound = input;

    // Skipped where it would not be heard. Otherwise the model is laid over the result: with
    // shares of 1 and 0.25, three quarters are hysteresis and one quarter is the model.
    if (magnetisedShare > 0.0f && modelShare < 1.0f)
        sound += (magnetise (input) - sound) * magnetisedShare;

    if (modelShare > 0.0f)
        sound += (StereoSample (modelSound[place]) - sound) * modelShare;

    // Kept up to date even without hysteresis, so that magnetise() starts its line at the true
    // last input.
    previousInput = input;
    return sound;
}

/** In steps along a straight line from the last input: they keep the integration true where the field moves fast. */
StereoSample TapeSimCore::magnetise (StereoSample input) noexcept
{
    constexpr float share = 1.0f / oversampling;
    StereoSample sum (0.0f);

    // From 0.2 to 0.6 the steps are 0.3, 0.4, 0.5 and 0.6: the last one lands on the input itself.
    for (int step = 1; step <= oversampling; ++step)
    {
        decimated += (hysteresis.processSample (previousInput + (input - previousInput) * (share * (float) step)) - decimated)
                     * decimationShare;
        sum += decimated;
    }

    return sum * share;
}

/** Loud sound halves the hiss. */
StereoSample TapeSimCore::addHiss (StereoSample sound) noexcept
{
    // Two statements fix which channel draws first; as arguments of one call the order would be
    // open.
    const float leftNoise = hissRandom.nextBipolar(), rightNoise = hissRandom.nextBipolar();
    hiss += (makeStereo (leftNoise, rightNoise) - hiss) * hissShare;
    hissEnvelope += (StereoSample::abs (sound) - hissEnvelope) * envelopeShare;
    // The envelope counts up to 0.5, so this factor stays between 1 and 0.5: an envelope of 0.2
    // leaves 0.8 of the hiss.
    return sound + hiss * (StereoSample (1.0f) - StereoSample::min (hissEnvelope, 0.5f)) * hissLevel.next();
}

void TapeSimCore::showPoint (StereoSample input, StereoSample output, size_t place) noexcept
{
    const float mid = 0.5f * (leftOf (input) + rightOf (input));
    std::pair point { mid, mid };

    // Only a model that is fully faded in shows output over input. During its fades the hysteresis
    // curve stays, and with neither of them the point lies on the diagonal.
    if (modelShares[place] >= 1.0f)
        point.second = leftOf (output);
    else if (hysteresisShare.get() > 0.0f)
        point = { leftOf (hysteresis.getField()), leftOf (hysteresis.getMagnetisation()) };

    display.x.push (point.first);
    display.y.push (point.second);
}

} // namespace halcyne
