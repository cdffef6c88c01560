// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/ControlStyles.h"

namespace halcyne
{

/** A key with a drawn sign in place of a caption. */
class IconButton : public juce::TextButton
{
public:
    IconButton() { leaveKeysToHost (*this); }

protected:
    /** Draws the sign into the key's inner area. Its colour is set already. */
    virtual void drawIcon (juce::Graphics&, juce::Rectangle<float> area) const = 0;

    /** The sign's colour while the button is on. */
    virtual juce::Colour getIconColourWhenOn() const { return juce::Colours::white; }

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) final;
};

} // namespace halcyne
