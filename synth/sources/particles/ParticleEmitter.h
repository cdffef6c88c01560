// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/particles/ParticleCloud.h"

#include <optional>

namespace halcyne
{

/** Decides when particles are born: at a rate, or on the host's grid. */
class ParticleEmitter
{
public:
    /** Where the host is at the start of a chunk. */
    struct Playhead
    {
        double beats, beatsPerSample;
    };

    /** The births of one chunk. There is no playhead while the host stands still. */
    void emit (ParticleCloud&, const ParticleScene&, std::optional<Playhead>) noexcept;

private:
    void emitFreely (ParticleCloud&, const ParticleScene&) noexcept;
    void emitOnGrid (ParticleCloud&, const ParticleScene&, Playhead) noexcept;

    double accumulated = 0.0, threshold = 1.0; // in mean distances between births
    std::optional<double> gridDoneUntil;
    bool hasJustMetLine = false;
};

} // namespace halcyne
