// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/flanger/FlangerCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The flanger. */
class FlangerTransformer final : public CoreTransformer<FlangerCore>
{
public:
    static constexpr auto typeId = "flanger";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        rate,
        range,
        manual,
        // Its id is "color"; the descriptor is found by its position, not by this name.
        colour,
        tone,
        width,
        matrix,
        invert,
        sync,
        division
    };

    FlangerTransformer();

    juce::String getDescription() const override;

    void process (const ProcessContext&, EngineOutput&) override;
    void transportStarted() override;
    // The same half second for all settings, however strong the feedback is.
    double getTailLengthSeconds() const override { return 0.5; }
    juce::var getCustomState() const override;
    void setCustomState (const juce::var&) override;

private:
    // Called once for each block, so a parameter that changes meanwhile counts from the next block
    // on.
    FlangerCore::Settings getSettings (double hostTempo) const noexcept;
};

} // namespace halcyne
