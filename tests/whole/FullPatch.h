// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/TransformerProcessor.h"
#include "tests/support/AudioFileOnDisk.h"

/** The plan of a patch that uses up the pool: its layers, and then engines of one type after the other while they fit. */
struct FullPatch
{
    const char* name;
    halcyne::Edition edition;
    std::vector<halcyne::LayerSource> layers;

    /** Two synthesisers, and eight layers of the other sources in either edition. */
    static std::vector<FullPatch> all();

    friend void PrintTo (const FullPatch& patch, std::ostream* stream) { *stream << patch.name; }
};

/** What a user brings into a patch from files. Wavetables lie in the user's folder while this lives: the
    synthesisers' one, which patches embed, and one for particles, which they know by its path only, like the model. */
struct Materials
{
    Materials();
    ~Materials();

    const AudioFileOnDisk sample, response;
    const juce::File model, waveTable;
};

/** Builds the patch by edits, as the editor does: everything is loaded that can be, knobs are moved, and there are routes
    into every run. Nothing in it is left to chance. */
void buildFullPatch (halcyne::TransformerProcessor&, const FullPatch&, const Materials&);
