// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/AlignmentLine.h"
#include "dsp/Fader.h"
#include "plugin/transformer/ProcessContext.h"

namespace halcyne
{

// What the sound of a slot and of a layer carries from one run to the next. It lives in the patch, so that it goes
// wherever its slot or layer goes. Only the layer's job touches it, and edits under the callback lock.

struct SlotMemory
{
    SlotMemory() = default;

    explicit SlotMemory (bool hearsSecondSignal) : dryLine (AlignmentLine::shortLength)
    {
        if (hearsSecondSignal)
            modifierLine = AlignmentLine (AlignmentLine::longLength);
    }

    /** Forgets all sound; every level starts at its value. */
    void restart() noexcept
    {
        isNew = false;
        dryLine.clear();
        modifierLine.clear();
        inputSeam.reset();
        opening.jumpTo (1.0f);

        for (auto* fader : { &dryShare, &level, &modifierShare })
            fader->restart();
    }

    bool isNew = true; // its engine has heard nothing of a sound that is going on, so its input and its mix fade in
    int latency = 0;
    AlignmentLine dryLine, modifierLine; // the latter is the sidechain's where the engine hears that by itself
    SeamSmoother inputSeam;
    Fader opening, dryShare, level, modifierShare;
};

struct LayerMemory
{
    LayerMemory() { input.jumpTo (0.0f); } // a new layer fades in

    /** Forgets all sound; every level starts at its value. */
    void restart() noexcept
    {
        isAtSeam = false;
        line.clear();
        chainSeam.reset();
        end.reset();
        outputs = {};

        for (auto* fader : { &input, &output, &left, &right, &audibility })
            fader->restart();
    }

    using Run = std::array<std::array<float, maxRunLength>, 2>;

    bool isAtSeam = false; // the layer was edited since the last run
    bool wasSoloed = false;
    AlignmentLine line { AlignmentLine::longLength };
    SeamSmoother chainSeam;
    SeamSmoother end; // of what the layer gave to the mix, for when it is removed
    Fader input, output, left, right, audibility;

    /** The layer's sound before its level: in one the stream is written, the other holds that of maxRunLength samples ago. */
    std::array<Run, 2> outputs {};
};

} // namespace halcyne
