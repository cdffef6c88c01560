// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;

/** Makes a button one of the light keys of the preset browser. The arrow keys stay with the browser. */
void styleBrowserKey (juce::Button&, DesignSystem&, juce::Colour accent);
void styleBrowserKey (juce::Button&, DesignSystem&);

inline constexpr int browserScrollBarWidth = 8;
void styleBrowserScrollBar (juce::Viewport&);

void styleBrowserField (juce::TextEditor&, DesignSystem&, const juce::String& hint);

} // namespace halcyne
