// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/spectral/shared/FallingSpectrum.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class FilamentTransformer;

/** Filament's output over its input, and the fundamental that stays where it is. */
class FilamentVisualiser final : public EngineVisualiser
{
public:
    FilamentVisualiser (DesignSystem&, const FilamentTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;

    const FilamentTransformer& engine;
    FallingSpectrum input, output;
    ShownValues shownFundamental { 0.1f };
};

} // namespace halcyne
