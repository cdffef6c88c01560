// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelFiles.h"
#include "ui/synth/sampler/SampleStretchControls.h"
#include "ui/synth/sampler/SampleVoiceControls.h"

namespace halcyne
{

/** The panel of a sample, on a layer or beside an engine: it loads files and says which part is played, and how.
    Where notes play the sample it is wider, for the controls of the voices. */
class SampleControlPanel final : public juce::Component,
                                 public FileDropTarget,
                                 private juce::Timer
{
public:
    explicit SampleControlPanel (const SourceViewContext&);

    void paint (juce::Graphics&) override;
    void fileDragEnter (const juce::StringArray&, int, int) override { setDragOver (true); }
    void fileDragExit (const juce::StringArray&) override { setDragOver (false); }

private:
    PanelControls::Knob
    addKnob (SampleParameter, const juce::String& caption, const juce::String& tooltip, const std::vector<float>& detents = {});
    void addPlaybackControls();
    void addHeaderKeys();

    void fileDropped (const juce::File&) override;
    void loadNewFile (const juce::File&);
    bool load (const juce::File&);

    void timerCallback() override;
    void setDragOver (bool);
    void paintBackdrop (juce::Graphics&);
    juce::Rectangle<int> getNameArea() const;

    const SampleLink link;
    PanelControls controls;
    std::optional<SampleStretchControls> stretchControls;
    std::optional<SampleVoiceControls> voiceControls;
    juce::TextButton* reloadKey = nullptr;
    PanelFiles files;
    juce::File lastFile;

    std::shared_ptr<const SampleBuffer> shownSample;
    juce::Image backdrop; // of the shown sample; made when it is first painted
    bool isNameLit = false, dragOver = false;
};

} // namespace halcyne
