// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/FrameTimer.h"
#include "ui/synth/panel/binding/ParameterDrag.h"
#include "ui/synth/sequencer/SequencerPanel.h"
#include "ui/synth/ziduraze/ZidurazeStatus.h"

namespace halcyne
{

/** Ziduraze's page of the SequencerPanel: its status, and beside that a column of controls. */
class ZidurazePage final : public juce::Component
{
public:
    /** From the top. The last two share a row. */
    enum Control
    {
        enable,
        key,
        scale,
        drift,
        gravity,
        self,
        harmony,
        chords,
        metronome,
        listen,
        clearTheme,
        load,
        save,
        numControls
    };

    explicit ZidurazePage (const SequencerPageContext&);

    SequencerLayout::Area getArea (Control) const;

    /** What a control shows at its right, as of the last frame. */
    const juce::String& getValueText (Control control) const { return shown[control].text; }

    void paint (juce::Graphics&) override;
    void resized() override { status.placeIn (getLocalBounds()); }

    void mouseDown (const juce::MouseEvent&) override;
    void mouseDrag (const juce::MouseEvent&) override;
    void mouseUp (const juce::MouseEvent&) override { barDrag.reset(); }
    void mouseEnter (const juce::MouseEvent& event) override { mouseMove (event); }
    void mouseMove (const juce::MouseEvent& event) override { hovered = findControl (event.position); }
    void mouseExit (const juce::MouseEvent&) override { hovered.reset(); }

private:
    /** All that the look of a control depends on. */
    struct Look
    {
        bool operator== (const Look&) const = default;

        juce::String text {};
        float level = 0.0f; // of a bar, a lamp or a key's flash
        bool isOn = false;  // for a key: whether it can be used
        bool isHovered = false;
    };

    void advanceFrame();
    Look describe (Control, const StarSnap&) const;
    void drawControl (juce::Graphics&, Control) const;

    std::optional<Control> findControl (juce::Point<float>) const;
    float valueOf (Control) const;
    bool isRunning() const { return valueOf (enable) > 0.5f; }
    void setStarParameter (Control, float value);
    void dragStarBar (float x);
    void pressKey (Control);

    const SequencerPageContext& context;
    ZidurazeStatus status;
    std::array<Look, numControls> shown;

    std::optional<Control> hovered, flashing;
    Control starDragTarget = drift;
    std::unique_ptr<ParameterDrag> barDrag; // while the mouse holds that bar
    float buttonFlash = 0.0f;
    FrameTimer frames { [this] { advanceFrame(); } };

    JUCE_DECLARE_NON_COPYABLE_WITH_LEAK_DETECTOR (ZidurazePage)
};

} // namespace halcyne
