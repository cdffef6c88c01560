// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/levelpan/BallGame.h"
#include "plugin/panels/EngineVisualiser.h"

namespace halcyne
{

class LevelPanTransformer;

/** A ball game that plays by itself: the level moves the left paddle, and the pan the right one. */
class LevelPanVisualiserPanel final : public EngineVisualiser
{
public:
    LevelPanVisualiserPanel (DesignSystem&, const LevelPanTransformer&);

    void paint (juce::Graphics&) override;

private:
    bool advanceFrame() override;
    BallGame::Court getCourt() const;

    const LevelPanTransformer& engine;
    BallGame game;
};

} // namespace halcyne
