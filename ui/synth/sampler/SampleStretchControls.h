// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/sampler/SampleLink.h"

namespace halcyne
{

/** The right column of a sample's panel: whether and how it is stretched, and what is known of its tempo and root. */
class SampleStretchControls
{
public:
    /** SPEED has no effect while the sample is stretched. The full panel shows tempo and root at all times. */
    SampleStretchControls (juce::Component& panel, PanelControls&, const SampleLink&, PanelControls::Knob speed, bool isFullPanel);

    /** Brings the readouts up to date. */
    void refresh();

private:
    juce::TextButton& addStretchKey (PanelControls&);
    void setUpTempoField (juce::Component& panel);
    void enterTempo();

    StretchMode getStretchMode() const;
    juce::String getTempoText() const;
    juce::String getRootText() const;

    const SampleLink& link;
    const bool isInstrument, isFull;
    const PanelControls::Knob speed, shift;
    juce::TextButton &stretchKey, &fftKey;
    juce::Label &rootReadout, &tempoCaption, &hostTempoReadout;
    juce::TextEditor tempoField;
    juce::String shownTempo;
};

} // namespace halcyne
