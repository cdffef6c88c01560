// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthIconButtons.h"
#include "ui/synth/KeyZonePopupComponent.h"
#include "ui/synth/sampler/SampleLink.h"

namespace halcyne
{

/** What the panel of a sample has more when notes play it: envelopes, filter, voices, velocity and the key zone. */
class SampleVoiceControls
{
public:
    static constexpr int width = 400;

    SampleVoiceControls (juce::Component& panel, const SampleLink&);

private:
    void toggleKeyZonePopup();

    const SampleLink& link;
    PanelControls amplitude, filter;
    SynthKeyIconButton keyZoneKey;
    std::unique_ptr<KeyZonePopupComponent> keyZonePopup;
};

} // namespace halcyne
