// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A row of lamps of which one is lit; a click chooses another. The value is its owner's. */
class SynthLedRow : public juce::Component
{
public:
    SynthLedRow() = default;

    std::function<int()> getIndex;
    std::function<void (int)> setIndex;
    int count = 3;
    juce::StringArray labels; // shown when there is one for each lamp
    float edgeInset = 0.0f;   // moves the outer lamps inwards

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    float getLabelHeight() const;
    float getLampSize() const;
    float getSpacing() const;
    float getLampX (int lamp) const;
    int findLampAt (float x) const;
};

} // namespace halcyne
