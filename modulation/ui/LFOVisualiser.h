// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/LFOModulator.h"
#include "modulation/ui/ModulatorVisualiserPanel.h"
#include "modulation/ui/ValueHistory.h"

namespace halcyne
{

/** Shows where an LFO is on its waveform, or its last values where that couldn't be seen: at random shapes and high rates. */
class LFOVisualiser final : public ModulatorVisualiserPanel
{
public:
    LFOVisualiser (DesignSystem&, const LFOModulator&);

private:
    struct Moment
    {
        int shape = 0;
        float phase = 0.0f;
        bool isFast = false;

        bool operator== (const Moment&) const = default;
    };

    static constexpr int historySize = 64;

    bool advanceFrame() override;
    void paintContent (juce::Graphics&, juce::Rectangle<float>) override;
    void paintHistory (juce::Graphics&, juce::Rectangle<float>) const;
    void paintWaveform (juce::Graphics&, juce::Rectangle<float>) const;
    void paintDot (juce::Graphics&, juce::Point<float>) const;

    Moment findMoment() const noexcept;
    bool showsHistory() const noexcept { return moment.isFast || moment.shape >= LFOModulator::sampleAndHold; }

    const LFOModulator& lfo;
    const juce::Colour colour;
    ValueHistory<historySize> history;
    Moment moment;
};

} // namespace halcyne
