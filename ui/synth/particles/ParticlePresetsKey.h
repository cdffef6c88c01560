// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/SourcePatches.h"
#include "ui/synth/particles/ParticlePanelContext.h"

namespace halcyne
{

/** Loads the particle settings of any saved preset, or the defaults, into this layer alone. */
class ParticlePresetsKey final : public juce::TextButton
{
public:
    explicit ParticlePresetsKey (ParticlePanelContext&);

    /** What the patch lacks goes back to its default. */
    void apply (const ParticlePatch&);

private:
    void clicked() override;

    ParticlePanelContext& context;
    juce::String lastPatchName;
};

} // namespace halcyne
