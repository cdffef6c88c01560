// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/display/ModeDisplay.h"

namespace halcyne
{

/** A modal oscillator: the spectrum of its resonator with the modes and both filters, and in a corner its exciter. */
class ModalDisplay final : public ModeDisplay
{
public:
    ModalDisplay (const SynthPanelContext& c, int index) : ModeDisplay (c, index) {}

    bool update (double elapsedMilliseconds) override;
    void paint (juce::Graphics&, const DisplayScreen&) override;

private:
    using Source = SynthDisplay::Modal;
    // Only declared here, which is enough for the paint methods to take it by const reference.
    // Code that reads its members needs the full definition first.
    struct Plot;

    struct ModalDisplayReading
    {
        bool isActive = false, listensToOscillator3 = false;
        float envelope = 0.0f, strike = 0.0f, input = 0.0f;
        float fundamental = 0.0f, exciterFrequency = 0.0f;
        float inputFilter = 0.0f, feedbackFilter = 0.0f;

        // Compares member by member and exactly, with no tolerance. A NaN in one of the floats
        // makes a reading differ even from itself.
        bool operator== (const ModalDisplayReading&) const = default;
    };

    ModalDisplayReading readLiveValues() const;
    // The live reading arrives by value, so changes to it here leave the caller's own untouched.
    // Unlike readLiveValues, this isn't const and may alter the display's state.
    ModalDisplayReading hold (ModalDisplayReading live, double elapsedMilliseconds);
    void readScope();

    void paintGrid (juce::Graphics&, const Plot&) const;
    void paintSpectrum (juce::Graphics&, const Plot&) const;
    void paintModes (juce::Graphics&, const Plot&) const;
    void paintFilters (juce::Graphics&, const Plot&) const;
    void paintPitches (juce::Graphics&, const Plot&) const;
    void paintExciter (juce::Graphics&, const Plot&) const;

    ModalDisplayReading reading, modalHoldReading;
    double silentFor = 0.0; // milliseconds

    std::vector<float> spectrum; // 0..1 over 60 dB; empty in silence
    int numModes = 0;
    // Both have fixed room for Source::maxModes entries and start as zeros, so an index must stay
    // below that limit whatever numModes says.
    std::array<float, Source::maxModes> modeFrequencies {}, modeAmplitudes {};
    std::array<float, Source::shapeLength> exciterShape {};
};

} // namespace halcyne
