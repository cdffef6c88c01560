// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/control/SynthControls.h"
#include "synth/engine/oscillators/OscillatorSignal.h"
#include "synth/engine/oscillators/PartialAir.h"

namespace halcyne
{

using PartialBandGains = std::array<float, numPartialBands>;

/** The gains of the eight octaves of partials, 0..2: the knobs, and two sweeps that pass over them. */
PartialBandGains computeGridWeights (const ControlValues&, const SynthParameters::Partials&) noexcept;

/** Partials mode: up to 128 sines that follow an analysed sample at any position, and its noise. */
class PartialsOscillator
{
public:
    struct Tuning
    {
        float increment, sampleRate; // the note's cycles per sample
        float lead;                  // its cycles that have passed when it starts
        float position;
        SampleTrim trim;
    };

    /** Without a left table it is silent. A first tick takes the phases from the tables. */
    void update (const ControlValues&,
                 const SynthParameters::Partials&,
                 const PartialTable* left,
                 const PartialTable* right,
                 const Tuning&,
                 SynthTick) noexcept;

    /** It stays mute for as long as a note's attack has hardly begun: quietSamples says how many of the span's that are. */
    void render (TickSpan, const PartialAir&, int quietSamples, OscillatorSignal&) noexcept;

    bool wantsAir() const noexcept { return hasAir; }

private:
    static constexpr size_t maxPartials = PartialTable::maxPartials;
    static constexpr int fadeLength = 128;

    struct alignas (32) Values : std::array<float, maxPartials>
    {
    };

    struct Channel
    {
        Values phases {}, from {}, to {}; // the amplitudes across the tick
        std::array<TickRamp, PartialAir::numBands> air {};
    };

    void updateHarmonicGains (float tilt, float oddEven) noexcept;
    size_t updateIncrements (const PartialTable&, const Tuning&, float stretch, float shift) noexcept;
    void aim (Channel&, const PartialTable&, float frame, size_t count, const PartialBandGains&, float airLevel, SynthTick) noexcept;
    void renderSines (Channel&, TickSpan, float* output) const noexcept;

    std::array<Channel, 2> channels;
    Values increments {}, harmonicGains {};
    std::optional<std::pair<float, float>> gainsFor; // tilt and odd/even
    size_t numSounding = 0, numAimed = 0;
    bool isStereo = false, hasAir = false;
    float width = 1.0f;
    int fade = 0;
};

} // namespace halcyne
