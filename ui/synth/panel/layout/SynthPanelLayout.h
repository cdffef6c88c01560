// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/SynthPanelStyle.h"

#include <optional>
#include <vector>

namespace halcyne
{

/** Which control stands where on the synthesiser's panel, and what is printed on it: "SynthPanelLayout.csv" once it is read.

    Everything is in design pixels. Nothing in such a file is an error: what can't be understood is passed over.
*/
struct SynthPanelLayout
{
    enum class Type
    {
        largeKnob,
        smallKnob,
        fader,
        button,
        ledRow,
        selector,
        arrows,
        waveArrows,
        solo,
        unknown
    };

    /** Two areas of the panel each show one of two pairs in the same place. */
    enum SwapRegion
    {
        alwaysShown = -1,
        lfoArea = 0,
        envelopeArea = 1
    };

    struct Swap
    {
        SwapRegion region = alwaysShown;
        bool isSecondBank = false;
    };

    struct Control
    {
        juce::String refPhrase, paramOrKey;
        Type type = Type::unknown;
        juce::Rectangle<float> bounds {};
        juce::String caption {}; // under a knob or fader
        Swap swap {};
    };

    struct Label
    {
        juce::String text, secondText; // an arrow leads from the first to the second
        juce::Point<float> position {};
        bool isSection = false, leftAligned = false;
        std::optional<juce::Colour> colour {};
        Swap swap {};
    };

    std::vector<Control> controls;
    std::vector<Label> labels;
    std::optional<juce::Rectangle<float>> waveDisplayRegion;
    PerOscillator<std::optional<juce::Rectangle<float>>> oscDropZones;

    /** The user's own file where there is one with something in it, else the compiled-in one. */
    static SynthPanelLayout load();
    static SynthPanelLayout parse (const juce::String& text);
    static juce::File getUserFile();

    /** What the controls of all parameters that begin so cover together, with room for headings and captions. */
    juce::Rectangle<float> findSectionArea (const juce::String& idPrefix) const;
};

/** What is written on the key of this name. */
juce::String buttonCaptionFor (const juce::String& refPhrase);

} // namespace halcyne
