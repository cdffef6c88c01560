// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/HostAttachment.h"
#include "theme/HCSlider.h"
#include "theme/LevelMeter.h"

#include <juce_audio_processors/juce_audio_processors.h>

namespace halcyne
{

class DesignSystem;
struct Meters;

/** The bottom of the editor: the plug-in's own levels with their meters, its compressor and the overload lamp. */
class MasterStrip final : public juce::Component
{
public:
    static constexpr int fullHeight = 35;

    MasterStrip (DesignSystem&, juce::AudioProcessorValueTreeState&, Meters&);

    /** One step of the editor's timer. */
    void tick();

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Knob
    {
        HCSlider slider;
        std::unique_ptr<HostAttachment> attachment;
    };

    struct KnobStyle
    {
        const char* parameterId;
        juce::Colour colour;
        const char* tooltip;
        const char* unit;
        int decimals;
    };

    void setUpKnob (Knob&, juce::AudioProcessorValueTreeState&, const KnobStyle&);
    juce::Rectangle<int> getLampArea() const;
    void paintLamp (juce::Graphics&) const;
    void paintLogo (juce::Graphics&) const;

    /** A length of the strip at its full height, shortened when the window is lower than that. */
    int scaled (int length) const noexcept { return length * getHeight() / fullHeight; }

    DesignSystem& theme;
    Meters& meters;
    LevelMeter inputMeter { true }, outputMeter { true };
    Knob inputGain, outputLevel, threshold, ratio;
    juce::Image logo;
    float overloadFlash = 0.0f;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (MasterStrip)
};

} // namespace halcyne
