// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/panel/edits/SampleImport.h"
#include "ui/synth/panel/layout/SynthPanelLayout.h"

namespace halcyne
{

/** Lies over the panel and leads a dragged file to an oscillator: lights the one under it, asks what the file is to
    become, imports it and reports. */
class SampleDropLayer final : public juce::Component
{
public:
    SampleDropLayer (SynthPanelContext&, const SynthPanelLayout&);
    ~SampleDropLayer() override;

    /** The oscillator has got a sample for grains or partials. */
    std::function<void (int oscillator)> onSampleLoaded;

    static bool canImport (const juce::StringArray& paths);

    /** Where a file is being dragged, or nowhere. */
    void hover (std::optional<juce::Point<int>>);
    void drop (const juce::File&, juce::Point<int>);

    /** What the pill at the bottom says; empty while there is none. */
    const juce::String& getStatus() const noexcept { return dropStatusText; }

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    int dropZoneAt (juce::Point<int>) const;
    void runSampleDropJob (int oscillator, const juce::File&, DropChoice);
    void showStatus (const juce::String&);
    void paintDropZone (juce::Graphics&) const;
    void paintStatus (juce::Graphics&) const;

    SynthPanelContext& context;
    const SynthPanelLayout& layout;
    int hoveredDropZone = -1;
    std::unique_ptr<juce::Component> dropOverlay;
    juce::String dropStatusText;
    juce::Rectangle<int> statusArea;
    juce::TimedCallback statusTimer;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (SampleDropLayer)
};

} // namespace halcyne
