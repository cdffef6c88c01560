// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/editor/modulators/ModulatorBlockComponent.h"

namespace halcyne
{

/** The envelope followers in the modulation strip. */
class EFBlockComponent final : public ModulatorBlockComponent
{
public:
    explicit EFBlockComponent (const Context& c) : ModulatorBlockComponent (c, "EF", ModulationKind::envelopeFollower)
    {
        displayMargin = 30; // the strip's HIDE key stands in this corner
        selectModulator (0);
    }
};

} // namespace halcyne
