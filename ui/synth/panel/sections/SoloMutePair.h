// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthIconButtons.h"
#include "ui/synth/panel/binding/SynthPanelParameters.h"

namespace halcyne
{

/** The two switches of a mixer channel. Older patches have "mute" as a third state of the solo parameter. */
struct SoloMute
{
    SoloMute (const SynthPanelParameters& parameters, const juce::String& soloId)
        : solo (parameters[soloId]), mute (parameters[soloId.replace ("_solo", "_mute")])
    {
    }

    enum SoloState
    {
        off,
        soloed,
        legacyMuted
    };

    bool isSoloed() const noexcept { return solo.getIndex() == soloed; }
    bool isMuted() const noexcept { return solo.getIndex() == legacyMuted || mute.isOn(); }

    BoundSynthParam solo, mute;
};

/** The keys "S" and "M" under a fader of the mixer. */
class SoloMutePair final : public juce::Component
{
public:
    explicit SoloMutePair (const SoloMute&);

    void resized() override;

private:
    void resolveLegacySoloMute() const;

    const SoloMute channel;
    SoloButton soloKey, muteKey;
};

} // namespace halcyne
