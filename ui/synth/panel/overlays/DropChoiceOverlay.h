// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/OverlayFocus.h"
#include "ui/synth/panel/binding/SynthControlSet.h"
#include "ui/synth/panel/edits/SampleImport.h"

namespace halcyne
{

/** Dims the panel, and asks on a card what a dropped sample is to become. */
class DropChoiceOverlay final : public juce::Component
{
public:
    explicit DropChoiceOverlay (SynthPanelContext&);

    /** Without a choice: cancelled, by "X", Escape or a click beside the card. */
    std::function<void (std::optional<DropChoice>)> onChoice;

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    juce::TextButton& addAnswer (const char* text, DropChoice::As);
    juce::TextButton& addTrimKey (const char* text, const char* tooltip);
    void cancel() const { juce::NullCheckedInvocation::invoke (onChoice, std::nullopt); }

    juce::Rectangle<int> cardArea;
    SynthControlSet controls;
    juce::TextButton &grainsKey, &partialsKey, &wavetableKey, &trimStartKey, &trimTailKey, &cancelKey;
    OverlayFocus focus { *this, [this] { grabKeyboardFocus(); } };
};

} // namespace halcyne
