// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/dynamics/gate/NoiseGateCore.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** The noise gate, which listens to its own input, to another layer or to the sidechain. */
class NoiseGateTransformer final : public CoreTransformer<NoiseGateCore>
{
public:
    static constexpr auto typeId = "noisegate";

    /** In the order of the descriptors. */
    enum class Parameter
    {
        threshold,
        attack,
        hold,
        release,
        range,
        detectorSource
    };

    NoiseGateTransformer();

    void process (const ProcessContext&, EngineOutput&) override;
    bool hearsSidechain() const override { return true; }

    /** The values of the detector's source. Those between are the layers, counted from 1. */
    static constexpr int inputSource = 0, sidechainSource = 9;

    void layerContextChanged (int layerIndex, int numLayers, bool sidechainActive) override;

    /** False for the gate's own layer and for what the patch or the host doesn't have. */
    bool canListenTo (int source) const noexcept;

private:
    NoiseGateCore::Detector findDetector (const ProcessContext&) const noexcept;

    std::atomic<int> ownLayer { -1 }, layerCount { 1 };
    std::atomic<bool> hasSidechain { false };
};

} // namespace halcyne
