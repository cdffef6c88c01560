// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/ControlStyles.h"
#include "theme/IconButton.h"

namespace halcyne
{

/** The mixer's "S" or "M" key. It asks its owner at every paint whether it is lit. */
class SoloButton final : public juce::Button
{
public:
    SoloButton() : Button ("solo") { leaveKeysToHost (*this); }

    bool isMuteButton = false;
    std::function<int()> getState;

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) override;
};

/** A little keyboard that opens the key zone. */
class SynthKeyIconButton final : public juce::Button
{
public:
    SynthKeyIconButton();

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) override;

    juce::Image picture;
};

/** Four corners: makes the wave display large. */
class WaveMaxIconButton final : public IconButton
{
    void drawIcon (juce::Graphics&, juce::Rectangle<float>) const override;
};

/** A few dots for one note's grains, many for those of all notes. */
class GrainViewIconButton final : public IconButton
{
    void drawIcon (juce::Graphics&, juce::Rectangle<float>) const override;
    juce::Colour getIconColourWhenOn() const override { return juce::Colour (0xffffd400); }
};

/** One cycle of a sine: shows the modulation routes. */
class ModIconButton final : public IconButton
{
    void drawIcon (juce::Graphics&, juce::Rectangle<float>) const override;
};

} // namespace halcyne
