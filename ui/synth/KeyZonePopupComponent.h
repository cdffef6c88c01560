// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"

namespace halcyne
{

class SamplePlayer;

/** Edits the key zone of a source above a picture of the keyboard: its lowest and highest note, and how loud the notes
    between them are. For a sample it also has the root note, and learns notes from the keys that are played. */
class KeyZonePopupComponent final : public juce::Component,
                                    private juce::Timer
{
public:
    /** The parameters are the prefix followed by "low", "high" and "mode". A player outlives the popup. */
    KeyZonePopupComponent (juce::AudioProcessorValueTreeState&,
                           const ParameterBindings&,
                           DesignSystem&,
                           const juce::String& idPrefix,
                           const SamplePlayer* = nullptr);
    ~KeyZonePopupComponent() override;

    /** As a page of a panel, without a background of its own. */
    void setEmbedded();

    /** Floats over the editor, next to the key that opens it. */
    void showAt (juce::Component& openingKey);

    /** Escape or a press outside. It comes in a message of its own, so the popup may be deleted in it. */
    std::function<void()> onClose;

    /** Presses on it are not outside: it closes the popup by itself. */
    SafePointer<juce::Component> opener;

    void paint (juce::Graphics&) override;
    void resized() override;
    void mouseDown (const juce::MouseEvent&) override;
    bool keyPressed (const juce::KeyPress&) override;

private:
    struct NoteRow
    {
        HCSlider slider;
        juce::Label* label = nullptr;
        juce::TextButton* learnKey = nullptr;
        SliderBinding binding;

        int getNote() const { return juce::roundToInt (slider.getValue()); }
    };

    enum Row
    {
        low,
        high,
        root
    };

    void addNoteRow (juce::AudioProcessorValueTreeState&, const ParameterBindings&, const juce::String& key, const juce::String& label);
    void addLearnKeys();
    void keepInOrder (int movedRow);
    void timerCallback() override;
    void requestClose();
    juce::String describeRoot() const;

    DesignSystem& theme;
    const SamplePlayer* const player;
    PanelControls controls;
    juce::OwnedArray<NoteRow> rows;
    std::vector<juce::TextButton*> modeKeys;
    juce::TextButton* detectedRootKey = nullptr;

    bool embedded = false;
    int mode = 0;
    int rowInUsersHand = -1;
    int learnIndex = -1;
    int lastNoteCount = 0;
};

} // namespace halcyne
