// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/chorus/ChorusCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The chorus. */
class ChorusTransformer final : public CoreTransformer<ChorusCore>
{
public:
    static constexpr auto typeId = "chorus";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        rate,
        depth,
        width,
        tone,
        // How strong WIDE is; it counts only while the switch wide is on.
        wideDepth,
        hyperDepth,
        // The index of the choice, 0..2, not the number of voices, 2..4.
        voices,
        wide,
        hyper,
        sync,
        division
    };

    ChorusTransformer();

    juce::String getDescription() const override;

    void process (const ProcessContext&, EngineOutput&) override;
    void transportStarted() override;

private:
    // Reads all parameters afresh; the tempo matters only to the rate.
    ChorusCore::Settings getSettings (double hostTempo) const noexcept;
};

} // namespace halcyne
