// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/editor/layers/EngineStripEntry.h"
#include "ui/editor/layers/SourceColumn.h"

namespace halcyne
{

/** A layer's source and its chain of engines, side by side.

    Engines are dragged by their headers to another place of the chain. The focused one brightens slowly.
*/
class EngineStripContainer final : public juce::Component,
                                   private juce::Timer
{
public:
    /** What of a layer is focused. */
    struct Focus
    {
        int engine = -1; // -1: none
        bool modifierSample = false;
        bool source = false;

        bool operator== (const Focus&) const = default;
    };

    EngineStripContainer (DesignSystem&, std::unique_ptr<SourceColumn>);
    ~EngineStripContainer() override;

    std::function<void (int engine, bool modifierSample)> onEngineSelected;
    std::function<void()> onSourceSelected;
    std::function<void (int from, int to)> onMoveEngine;

    juce::TextButton addEngineButton { "+" };

    void addEntry (std::unique_ptr<EngineStripEntry>);
    const std::vector<std::unique_ptr<EngineStripEntry>>& getEntries() const noexcept { return entries; }
    juce::Component* getSourcePanel() const noexcept { return source != nullptr ? &source->getPanel() : nullptr; }

    /** For the strip that takes this one's place. */
    std::unique_ptr<SourceColumn> releaseSource();

    void setFocus (const Focus&);

    /** The height and width at which everything is to be seen. */
    int getContentHeight() const;
    int getContentWidth() const;

    void paint (juce::Graphics&) override;
    void paintOverChildren (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    void mouseWheelMove (const juce::MouseEvent&, const juce::MouseWheelDetails&) override;

private:
    void timerCallback() override;

    void startDrag (int engine);
    void dragTo (const juce::MouseEvent&);
    void drop();
    int findColumnAt (int x) const;

    DesignSystem& theme;
    std::unique_ptr<SourceColumn> source; // goes after the entries, which may listen to it
    std::vector<std::unique_ptr<EngineStripEntry>> entries;
    std::vector<float> highlights; // how bright each engine's labels are
    Focus focus;
    int dragSource = -1; // -1: nothing is dragged
    int dropTarget = -1;

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (EngineStripContainer)
};

} // namespace halcyne
