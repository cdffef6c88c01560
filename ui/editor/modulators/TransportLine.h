// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;
class TransformerProcessor;

/** The line above the master strip: tempo and metre, a lamp for arriving notes, the edition and its version. */
class TransportLine final : public juce::Component
{
public:
    static constexpr int fullHeight = 20;

    TransportLine (DesignSystem&, TransformerProcessor&);

    /** How far the title stays away from the right edge. */
    void setTitleMargin (int);

    /** One step of the editor's timer. */
    void tick();

    void paint (juce::Graphics&) override;

private:
    /** When one of the processor's counters last moved. */
    struct Activity
    {
        void update (int newCount, juce::uint32 now) noexcept;

        /** 1 when it has just moved, falling to 0. */
        float getStrength (juce::uint32 now, float fadeMilliseconds) const noexcept;

        int count = 0;
        juce::uint32 time = 0; // 0: never
    };

    struct Tempo
    {
        float beatsPerMinute;
        int numerator, denominator;

        bool operator== (const Tempo&) const = default;
    };

    Tempo readTempo() const noexcept;
    juce::String makeTempoText() const;
    juce::Rectangle<float> getLampArea() const;
    void paintLamp (juce::Graphics&) const;

    DesignSystem& theme;
    TransformerProcessor& processor;
    const juce::Font font;
    Activity midiEvents, noteOns;
    Tempo shownTempo;
    juce::String tempoText;
    float lampLight = 0.0f;
    int titleMargin = 0;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (TransportLine)
};

} // namespace halcyne
