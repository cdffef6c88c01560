// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthArrowStepper.h"
#include "theme/synth/SynthSelectorBox.h"
#include "ui/synth/particles/ParticlePanelContext.h"

namespace halcyne
{

/** The two controls that choose the particles' table: a box with a menu, and arrows. The owner shows and places them. */
class ParticleTableChooser
{
public:
    explicit ParticleTableChooser (ParticlePanelContext&);

    SynthSelectorBox selector;
    SynthArrowStepper arrows;

private:
    void showMenu();
    void choose (int table);

    ParticlePanelContext& context;
};

} // namespace halcyne
