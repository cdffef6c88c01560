// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A little screen that shows one choice and opens a menu of all of them. The value is its owner's. */
class SynthSelectorBox : public juce::Component
{
public:
    SynthSelectorBox() { setRepaintsOnMouseActivity (true); }

    std::function<int()> getIndex;
    std::function<void (int)> setIndex;

    /** While the first says so, the owner supplies the text, a "*" behind it and the menu. */
    std::function<bool()> useCustomMenu;
    std::function<juce::String()> getCustomText;
    std::function<bool()> showMarker;
    std::function<void (juce::Component&)> openCustomMenu;

    void setItems (const juce::StringArray&);
    const juce::StringArray& getItems() const noexcept { return items; }

    /** What the screen shows, without the marker. */
    juce::String getText() const;

    void paint (juce::Graphics&) override;
    void mouseDown (const juce::MouseEvent&) override;

private:
    int getCurrentIndex() const { return getIndex != nullptr ? getIndex() : 0; }
    bool isCustom() const { return useCustomMenu != nullptr && useCustomMenu(); }
    void drawText (juce::Graphics&, juce::Rectangle<float> area) const;
    void showItemMenu();

    juce::StringArray items;
};

} // namespace halcyne
