// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/layout/SynthPanelLayout.h"
#include "ui/synth/panel/SynthPanelContext.h"

namespace halcyne
{

/** All that is printed on the panel: headings, labels, the captions of its children and the vowels around a knob.

    refresh() sets the texts anew and repaints those that differ, so nobody who hides or dims a control has to think of them.
*/
class PanelLettering
{
public:
    PanelLettering (const SynthPanelContext& c, const SynthPanelLayout& l, juce::Component& p) : context (c), layout (l), panel (p) {}

    void refresh();
    void paint (juce::Graphics&) const;

private:
    struct Text
    {
        juce::String text;
        juce::Rectangle<float> box;
        juce::Colour colour;
        float height;
        juce::Justification justification = juce::Justification::centred;
        juce::String afterArrow {};

        bool operator== (const Text&) const = default;
    };

    bool isShown (const SynthPanelLayout::Label&) const;
    void addLabel (const SynthPanelLayout::Label&, synthPanel::Scale);
    void addCaption (const juce::Component&, synthPanel::Scale);
    void addVowelRing (juce::Slider&, synthPanel::Scale);
    static void paintWithArrow (juce::Graphics&, const Text&);

    const SynthPanelContext& context;
    const SynthPanelLayout& layout;
    juce::Component& panel;
    std::vector<Text> texts, formerTexts;
};

/** What is printed under a child of the panel while it is visible. A line break makes two lines. */
void setPanelCaption (juce::Component&, const juce::String& text, juce::Colour = synthColours::caption);

/** Has the vowels printed around a knob, lit as far as it is turned. */
void setVowelRing (juce::Slider&, bool shown);

inline constexpr std::array vowelNames { "I", "E", "AE", "OE", "A", "O", "U" };

} // namespace halcyne
