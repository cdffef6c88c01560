// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/TwisterRandom.h"
#include "engines/delays/delay/SupComCompressor.h"
#include "engines/delays/granular/GrainStream.h"

namespace halcyne
{

/** What a picture shows of a grain. */
struct GrainDisplayRecord
{
    SharedValue<int> length;     // samples; 0 where there is no grain
    SharedValue<float> distance; // samples behind the newest
    SharedValue<float> progress; // 0..1
    SharedValue<float> ratio { 1.0f };
};

/** Records without pause and plays two streams of grains from the past, one forwards and one backwards. */
class GrainEngine
{
public:
    static constexpr int maxGrains = GrainStream::maxGrains; // in each stream
    static constexpr size_t forward = 0, reverse = 1;

    /** Presets count by this order. */
    enum class Size
    {
        small,
        medium,
        large,
        tiny
    };

    struct Settings
    {
        Size size = Size::medium;
        int numGrains = 12;                         // at most
        float pitch = 0.0f;                         // semitones
        std::array<float, 2> levels { 1.0f, 0.0f }; // of the streams; 0..1, like the next five
        float spray = 0.3f;                         // how far back grains reach
        float density = 0.5f;
        float pitchRandom = 0.0f;
        float smear = 0.2f;
        float panorama = 0.0f;
        float attack = 0.0f, release = 0.0f; // seconds
        bool addsOctaves = false, addsFifths = false;
        double syncedTempo = 0.0; // 0 lets grains be born freely
        SupCom supCom {};
    };

    /** For any thread. */
    struct Display
    {
        std::array<std::array<GrainDisplayRecord, maxGrains>, 2> streams;
        SharedValue<float> sampleRate { 48000.0f };
    };

    void prepare (double newSampleRate);
    void reset() noexcept;

    /** The next grains come one interval from now. */
    void restartSpawning() noexcept;

    /** Replaces both channels with the grains. */
    void process (const Settings&, float* left, float* right, int numSamples) noexcept;

    const Display& getDisplay() const noexcept { return display; }
    const GrainRecording& getRecording() const noexcept { return recording; }

private:
    static constexpr size_t numLengths = 5;

    struct Stream
    {
        GrainStream grains;
        int sinceSpawn = 0;
        RampedGlide gain;
    };

    void updateSpawnInterval (const Settings&) noexcept;
    void startRun (const Settings&) noexcept;
    void render (const Settings&, float* left, float* right, int numSamples) noexcept;
    void advance (const Settings&, StereoSample input, bool isOpen) noexcept;
    StereoSample mixStreams (size_t place) noexcept;
    float suppress (float inputMagnitude, float suppression) noexcept;
    void spawnGrain (const Settings&, size_t stream) noexcept;
    float drawSemitones (const Settings&) noexcept;
    void snapshotGrains() noexcept;

    double sampleRate = 48000.0;
    ControlClock clock;
    size_t numRendered = 0; // samples of its run
    GrainRecording recording;

    std::array<std::array<int, numLengths>, 4> grainLengths {}; // primes, for each size
    int spawnInterval = 48000;
    TwisterRandom random { 42 };
    std::array<Stream, 2> streams;
    Grain::Shape shape;
    RampedGlide panorama;

    LevelFollower inputLevel, suppressGain;
    SupComCompressor compressor { { .threshold = 0.04f, .ratio = 10.0f, .makeUp = 2.0f, .lowestGain = 0.15f } };

    int runsToSnapshot = 0;
    Display display;
};

} // namespace halcyne
