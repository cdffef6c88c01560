// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/display/ModeDisplay.h"

namespace halcyne
{

/** The part of an oscillator's sample, 0..1, that OFFSET and INSET leave as they are modulated now. */
juce::Range<float> getTrimRange (const SynthPanelContext&, int oscillator);

/** What the pictures of the two modes that play a sample have in common: its outline, name, trim and position. */
class SampleDisplay : public ModeDisplay
{
protected:
    using ModeDisplay::ModeDisplay;

    /** Where the sample lies on the screen. */
    struct Axes
    {
        float x (float place) const noexcept { return area.getX() + width (place - window.getStart()); }
        float width (float length) const noexcept { return length / window.getLength() * area.getWidth(); }
        float y (float value) const noexcept
        {
            return area.getCentreY() - fullScale * area.getHeight() * juce::jlimit (-1.0f, 1.0f, value);
        }

        juce::Rectangle<float> area;
        juce::Range<float> window;
    };

    struct Reading
    {
        std::shared_ptr<const GrainSample> sample;
        juce::Range<float> trim;
        bool isBaked = false; // and so trimmed already
        float position = 0.0f;

        bool operator== (const Reading&) const = default;
    };

    /** True when anything in the reading has changed. */
    bool readSample();

    bool hasSample() const noexcept { return ! peaks.empty(); }
    double getSeconds() const noexcept;
    Axes makeAxes (const DisplayScreen&) const;

    /** The part of the sample that positions count in. */
    juce::Range<float> getPlayedRange() const noexcept { return reading.isBaked ? juce::Range (0.0f, 1.0f) : reading.trim; }
    float getPlace (float position) const noexcept { return getPlayedRange().getStart() + position * getPlayedRange().getLength(); }

    /** The samples themselves, where the large view has zoomed in far enough. False where it hasn't. */
    bool paintSampleZoom (juce::Graphics&, const DisplayScreen&) const;
    juce::Path makePeakOutline (const Axes&) const;
    void paintPosition (juce::Graphics&, const Axes&) const;
    void paintTrimHandles (juce::Graphics&, const DisplayScreen&) const;

    /** The name on the left and the length on the right, at the top or bottom of the area. */
    void paintLabel (juce::Graphics&,
                     const DisplayScreen&,
                     juce::Rectangle<float> area,
                     int verticalPlace,
                     const char* mark,
                     double seconds) const;

    Reading reading;

private:
    void rebuildGrainOverview();

    std::vector<float> peaks;
};

} // namespace halcyne
