// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/display/SampleDisplay.h"

namespace halcyne
{

/** A granular oscillator: its sample, the beats it was stretched to, and a marker for every grain that sounds. */
class GrainDisplay final : public SampleDisplay
{
public:
    GrainDisplay (const SynthPanelContext& c, int index) : SampleDisplay (c, index) {}

    bool update (double elapsedMilliseconds) override;
    void paint (juce::Graphics&, const DisplayScreen&) override;

private:
    struct Settings
    {
        float spread = 0.0f, bakedTempo = 0.0f;
        float trimmedAway = 0.0f; // by the knobs alone
        bool showsAllNotes = false;
        const char* stretchStatus = nullptr;

        bool operator== (const Settings&) const = default;
    };

    struct Grain
    {
        float position, length; // as shares of the trimmed sample
        float phase, rate, frequency, attack, release;
        int tag; // tells the notes apart
    };

    /** The lowest and highest sample in each column of pixels, and the view that they are of. */
    struct Columns
    {
        std::weak_ptr<const GrainSample> sample;
        juce::Range<float> window;
        std::vector<juce::Range<float>> values;
    };

    void readGrains();
    Settings readSettings() const;
    bool advanceNotice (double elapsedMilliseconds);

    void paintOutline (juce::Graphics&, const DisplayScreen&);
    juce::Path makeColumnOutline (const Axes&);
    void paintBeatGrid (juce::Graphics&, const Axes&) const;
    void paintStretchStatus (juce::Graphics&, juce::Rectangle<float> area) const;
    void paintSpread (juce::Graphics&, const Axes&) const;
    void drawGrainMarker (juce::Graphics&, const Axes&, const Grain&) const;
    void paintNotice (juce::Graphics&, juce::Rectangle<float> area) const;

    Settings settings;
    std::vector<Grain> grains;
    int numHiddenGrains = 0;
    Columns columns;

    double noticeAge = std::numeric_limits<double>::infinity(); // in milliseconds
    int noticedGrains = 0;                                      // 0: there is no notice
};

} // namespace halcyne
