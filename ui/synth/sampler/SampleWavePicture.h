// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/sampler/SampleBuffer.h"
#include "ui/synth/sampler/SampleTimeline.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The wave and the beat grid of the waveform view. It is kept as an image, since the playheads over it move far more often. */
class SampleWavePicture final : public juce::Component
{
public:
    struct Subject
    {
        std::shared_ptr<const SampleBuffer> sample;
        SampleTimeline timeline;
        double offset = 0.0; // frames by which the wave is moved against the markers

        bool operator== (const Subject&) const = default;
    };

    SampleWavePicture (juce::Colour wave, juce::Colour grid);

    /** True when it is another one than before. */
    bool show (Subject);

    const Subject& getSubject() const noexcept { return subject; }

    void paint (juce::Graphics&) override;

private:
    void paintGrid (juce::Graphics&) const;

    const juce::Colour waveColour, gridColour;
    Subject subject;
};

} // namespace halcyne
