// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "state/PresetManager.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** Where the user types what to look for, and chooses the order of the presets. */
class PresetSearchBar final : public juce::Component
{
public:
    explicit PresetSearchBar (DesignSystem&);

    /** Another text to look for, or another order. */
    std::function<void()> onChange;

    /** The user is done with typing. */
    std::function<void()> onReturnKey, onEscapeKey;

    /** True when the text is in the preset's name, notes, author or tags. Too short a text finds everything. */
    bool finds (const PresetEntry&) const;

    void resized() override;

private:
    void showOrderMenu();
    void showOrder();

    juce::TextEditor search;
    juce::TextButton order;
    juce::String text;
    juce::TimedCallback typingPause;

    JUCE_DECLARE_NON_COPYABLE (PresetSearchBar)
};

} // namespace halcyne
