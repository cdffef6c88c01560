// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/StateVariableFilter.h"
#include "synth/engine/filters/LadderBank.h"
#include "synth/engine/filters/QuadratureSplitter.h"

#include <span>

namespace halcyne
{

/** One channel of one of a voice's filters, in whichever of the six models its coefficients ask for. */
class SynthFilter
{
public:
    /** The comb's line must have getCombLength() samples. Nothing is read from it that has not been written. */
    void prepare (double sampleRate, std::span<float> line) noexcept;
    static size_t getCombLength (double sampleRate) noexcept;

    /** Takes no time to speak of: the comb's line is forgotten, not cleared. */
    void reset() noexcept { state = {}; }

    /** For a new note on what still sounds. True where the LPG's gate had begun to close. */
    bool openGate() noexcept { return std::exchange (state.gate, 1.0f) < 1.0f; }

    /** Goes on from where another filter of the same rate is. */
    void copyStateFrom (const SynthFilter&) noexcept;

    /** In place. A ladder's work is left with the bank. A new model starts from silence. */
    void process (float* samples, TickSpan, const SynthFilterGlide&, LadderBank&) noexcept;

    /** The ladder's largest input since the last call. */
    float takeDrivePeak() noexcept { return 0.5f * std::exchange (state.ladder.values[LadderState::drivePeak], 0.0f); }

private:
    using Formants = SynthFilterCoefficients::Formants;

    void processZdf (float* samples, TickSpan, const SynthFilterGlide&) noexcept;
    void processLpg (float* samples, TickSpan, const SynthFilterGlide&) noexcept;
    void processComb (float* samples, TickSpan, const SynthFilterGlide&) noexcept;
    void processShift (float* samples, TickSpan, const SynthFilterGlide&) noexcept;
    void processVowel (float* samples, TickSpan, const SynthFilterGlide&) noexcept;

    struct State
    {
        SynthFilterModel model = SynthFilterModel::ladder;
        LadderState ladder;
        StateVariableFilter<float> twoPole;
        float gate = 1.0f; // of the LPG: it closes from a note's start on

        int combPosition = 0;
        bool hasCombWrapped = false;
        float lastDelayed = 0.0f;

        QuadratureSplitter splitter;
        double shifterPhase = 0.0;
        std::array<float, 2> shifterLows {};

        std::array<Formants, 2> formantLast {}, formantBeforeLast {}; // for each pass
        float vowelInput = 0.0f;
    };

    State state;
    std::span<float> combLine;
    float shifterHighPass = 0.003f;
};

} // namespace halcyne
