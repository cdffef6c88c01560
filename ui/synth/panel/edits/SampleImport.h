// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/edits/SilenceTrim.h"
#include "ui/synth/panel/SynthPanelContext.h"

namespace halcyne
{

/** What a dropped file is to become. */
struct DropChoice
{
    enum class As
    {
        grains,
        partials,
        wavetable
    };

    As as = As::grains;
    TrimChoice trim {};
};

struct ImportResult
{
    bool hasWorked = false;
    juce::String status {}; // for the user; may be empty when it has worked
};

/** Makes a file an oscillator's sound, in one step of the undo history, and keeps a copy among the user's wavetables.
    When that fails, nothing has changed. It takes as long as reading and analysing the file does. */
ImportResult importSample (const SynthPanelContext&, int oscillator, const juce::File&, DropChoice);

} // namespace halcyne
