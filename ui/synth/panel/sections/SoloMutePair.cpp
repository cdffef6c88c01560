// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/SoloMutePair.h"

#include "theme/ControlStyles.h"

namespace halcyne
{

// Two keys that keep no state of their own but read and change the channel's parameters. Each
// click first turns an old-style mute into the separate mute parameter, then acts.
SoloMutePair::SoloMutePair (const SoloMute& channelToShow) : channel (channelToShow)
{
    soloKey.getState = [this] { return (int) channel.isSoloed(); };
    soloKey.onClick = [this] {
        resolveLegacySoloMute();
        channel.solo.setIndex (channel.isSoloed() ? SoloMute::off : SoloMute::soloed);
    };

    muteKey.isMuteButton = true;
    muteKey.getState = [this] { return (int) channel.isMuted(); };
    muteKey.onClick = [this] {
        resolveLegacySoloMute();
        channel.mute.flip();
    };

    for (auto* key : { &soloKey, &muteKey })
    {
        leaveKeysToHost (*key);
        addAndMakeVisible (key);
    }
}

void SoloMutePair::resolveLegacySoloMute() const
{
    if (channel.solo.getIndex() != SoloMute::legacyMuted)
        return;

    // Without this, pressing "M" on a channel muted the old way would switch the mute parameter on
    // and leave the channel muted. Now mute is set first, and the flip that follows clears it.
    channel.mute.setIndex (1);
    channel.solo.setIndex (SoloMute::off);
}

void SoloMutePair::resized()
{
    constexpr int gap = 2;
    auto area = getLocalBounds();
    soloKey.setBounds (area.removeFromLeft (juce::jmax (0, (getWidth() - gap) / 2)));
    area.removeFromLeft (gap);
    muteKey.setBounds (area);
}

} // namespace halcyne
