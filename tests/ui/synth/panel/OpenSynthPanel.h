// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/sources/wavetables/WaveTableFolders.h"
#include "tests/support/Children.h"
#include "tests/support/Mouse.h"
#include "tests/support/PlayingProcessor.h"
#include "theme/DesignSystem.h"
#include "ui/synth/panel/SynthControlPanel.h"

/** An instrument with the panel of its first layer's synthesiser. */
struct OpenSynthPanel
{
    OpenSynthPanel()
    {
        play (1);
        reopen();
    }

    /** As the editor does when the patch was replaced. */
    void reopen() { panel = open (0); }

    std::unique_ptr<halcyne::SynthControlPanel> open (int layer)
    {
        return std::unique_ptr<halcyne::SynthControlPanel> (
            dynamic_cast<halcyne::SynthControlPanel*> (createSourcePanel (*processor, theme, { layer }).release()));
    }

    void undo()
    {
        processor->undo();
        reopen();
    }

    const halcyne::SynthPanelContext& context() const { return panel->getContext(); }
    halcyne::SynthSource& synth() const { return context().synth; }
    float get (const juce::String& id) const { return context().parameters[id].get(); }

    /** As a host's automation does, and lets the panel see it. */
    void set (const juce::String& id, float value)
    {
        const auto parameter = context().parameters[id];
        processor.set (parameter.getSlot(), parameter.getDescriptor().toNormalised (value));
        panel->tick();
    }

    void play (int numBlocks, std::initializer_list<int> notes = {})
    {
        juce::MidiBuffer midi;

        for (const int note : notes)
            midi.addEvent (juce::MidiMessage::noteOn (1, note, 0.8f), 0);

        for (int i = 0; i < numBlocks; ++i)
            processor.play (std::vector<float> ((size_t) processor.blockSize), std::exchange (midi, {}));
    }

    /** The first control of a parameter, shown or not. */
    template <typename Type = juce::Component>
    Type& control (const juce::String& id) const
    {
        for (auto* child : findChildren<Type> (*panel))
            if (child->getProperties()["poolSlot"] == juce::var (context().parameters[id].getSlot())
                && child->getProperties().contains ("poolSlot"))
                return *child;

        throw std::runtime_error ("No control for " + id.toStdString());
    }

    bool isShown (const juce::Component& child) const
    {
        return &child == panel.get() || (child.isVisible() && isShown (*child.getParentComponent()));
    }
    bool shows (const juce::String& id) const { return isShown (control (id)); }

    /** The first key with this text that is shown, or nullptr. */
    juce::TextButton* findKey (const juce::String& text) const
    {
        for (auto* key : findChildren<juce::TextButton> (*panel))
            if (key->getButtonText() == text && isShown (*key))
                return key;

        return nullptr;
    }

    void click (const juce::String& text) const
    {
        auto* key = findKey (text);

        if (key == nullptr)
            throw std::runtime_error ("No key " + text.toStdString());

        press (*key);
    }

    static void press (juce::Button& key)
    {
        if (key.getClickingTogglesState())
            key.setToggleState (! key.getToggleState(), juce::dontSendNotification);

        key.onClick();
    }

    /** Gives an oscillator a tone with overtones that swells and dies away. */
    void loadSample (int oscillator, double seconds = 1.0) const { loadSample (synth(), oscillator, seconds); }

    static void loadSample (halcyne::SynthSource& synth, int oscillator, double seconds)
    {
        std::vector<float> frames ((size_t) (seconds * 48000.0));

        for (size_t i = 0; i < frames.size(); ++i)
            frames[i] = (float) ((std::fmod (261.63 * (double) i / 48000.0, 1.0) - 0.5)
                                 * std::sin (3.1 * std::sqrt ((double) i / (double) frames.size())));

        synth.setOscGrainSample (oscillator, frames, {}, 48000.0, 261.63, "Imported/Swell C3.wav");
    }

    PlayingProcessor processor { halcyne::Edition::instrument };
    halcyne::DesignSystem theme;
    std::unique_ptr<halcyne::SynthControlPanel> panel;
};

/** Deletes a folder of the tests' own home, and never one of a real user. */
inline void tidyUp (const juce::File& folder)
{
    if (folder.isAChildOf (juce::File::getSpecialLocation (juce::File::tempDirectory)))
        folder.deleteRecursively();
}

/** The item with this text, at any depth. */
inline juce::PopupMenu::Item findItem (const juce::PopupMenu& menu, const juce::String& text)
{
    for (juce::PopupMenu::MenuItemIterator items (menu, true); items.next();)
        if (items.getItem().text == text)
            return items.getItem();

    throw std::runtime_error ("No item " + text.toStdString());
}
