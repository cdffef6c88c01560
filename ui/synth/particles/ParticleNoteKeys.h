// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "ui/synth/particles/ParticlePanelContext.h"

namespace halcyne
{

/** Edits the set of notes: twelve keys, and a box of scales that recognises what the keys spell on the root. Under each key a
    lamp flashes when a particle is born on that note. */
class ParticleNoteKeys final : public juce::Component
{
public:
    explicit ParticleNoteKeys (ParticlePanelContext&);

    /** The owner shows and places it. */
    juce::ComboBox& getScaleBox() noexcept { return scaleBox; }

    /** A named scale moves along when the user chooses another root in this box. */
    void followRootBox (juce::ComboBox&);

    void setUsable (bool);

    /** One tick of the lamps. */
    void updateLamps();

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    static constexpr size_t numNotes = 12;

    struct Note
    {
        juce::TextButton key;
        unsigned births = 0;
        float glow = 0.0f;
    };

    void applyScale (int index);
    void showNotes();
    juce::Rectangle<float> getLamp (const Note&, float relativeSize = 1.0f) const;

    ParticlePanelContext& context;
    std::array<Note, numNotes> notes;
    juce::ComboBox scaleBox;
};

} // namespace halcyne
