// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** A key that switches one part of the filter on. It can be marked as something that the shown preset has. */
class PresetFilterKey final : public juce::TextButton
{
public:
    PresetFilterKey (const juce::String& text, DesignSystem&, juce::Colour accent);

    void setMarked (bool);

    /** Makes the text as high as this, or smaller when it would not fit. */
    void setTextHeight (float);

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) override;

    DesignSystem& theme;
    bool marked = false;
};

} // namespace halcyne
