// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SwitchFade.h"
#include "engines/filters/phaser/PhaserCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The phaser. */
class PhaserTransformer final : public CoreTransformer<SwitchFade<PhaserCore>>
{
public:
    // Connects the phaser's parameters to a PhaserCore inside a SwitchFade, which covers the click
    // of a new number of stages, and lets the visualiser read that core.
    static constexpr auto typeId = "phaser";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        rate,
        depth,
        feedback,
        spread,
        stereo,
        // Holds the index of the choice, 0 to 2, not the number of stages.
        stages,
        sync,
        division
    };

    PhaserTransformer();

    juce::String getDescription() const override;

    void process (const ProcessContext&, EngineOutput&) override;
    void transportStarted() override;

    const PhaserCore& getCore() const noexcept { return *core; }

private:
    // Takes the tempo because a synced rate depends on it.
    PhaserCore::Settings getSettings (double hostTempo) const noexcept;
};

} // namespace halcyne
