// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"

namespace halcyne
{

/** The rate of an engine that can follow the host: a knob, whose place a box with the tempo divisions takes while the
    SYNC button is on. Bound to "rate", "sync" and "beatdiv". */
class SyncedRateKnob
{
public:
    SyncedRateKnob (PanelControls&, const juce::String& rateTooltip, const juce::String& syncTooltip);

    /** Places the knob, or the box instead of it. */
    void setBounds (juce::Point<int>) const;

    /** The panel places this one with its other buttons. */
    juce::TextButton& syncButton;

private:
    PanelControls::Knob knob;
    juce::ComboBox& division;
};

} // namespace halcyne
