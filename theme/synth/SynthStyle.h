// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The colours and the caption font that the panels of the sources have in common. */
namespace synthColours
{
inline const juce::Colour lamp { 0xff32b8ff }, brightLamp { 0xff8fe0ff }, caption { 0xffb8c0cc }, modulation { 0xffe24b4a };
}

/** The default typeface with its letters set wide. */
inline juce::Font makeTrackedFont (float height)
{
    return juce::Font (juce::FontOptions (height)).withExtraKerningFactor (0.12f);
}

/** The colour of a knob's or fader's value, and that of its brightest part. */
struct SynthAccent
{
    juce::Colour normal = synthColours::lamp, bright = synthColours::brightLamp;

    /** From the control's "synth_accent" property, an ARGB number. */
    static SynthAccent of (const juce::Component& control)
    {
        const auto* value = control.getProperties().getVarPointer ("synth_accent");

        if (value == nullptr)
            return {};

        const juce::Colour colour ((juce::uint32) (juce::int64) *value);
        return { colour, colour.brighter (0.35f) };
    }
};

} // namespace halcyne
