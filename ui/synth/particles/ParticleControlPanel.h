// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/synth/SynthIconButtons.h"
#include "ui/synth/particles/ParticleNoteKeys.h"
#include "ui/synth/particles/ParticlePanelLayout.h"
#include "ui/synth/particles/ParticlePresetsKey.h"
#include "ui/synth/particles/ParticleTableChooser.h"
#include "ui/synth/particles/ParticleTableView.h"

namespace halcyne
{

/** The panel of a particle layer: a control for each row of its layout, greyed while it has no effect. */
class ParticleControlPanel final : public juce::Component,
                                   private juce::Timer
{
public:
    explicit ParticleControlPanel (const SourceViewContext&);
    ~ParticleControlPanel() override;

    /** The control of a parameter in the layout, or nullptr. */
    juce::Component* findControl (const juce::String& id) const;

    void paint (juce::Graphics&) override;
    void resized() override;

private:
    struct Control
    {
        // Refers into the layout table, which lives as long as the program.
        const ParticlePanelLayoutRow& row;
        // Not owned here: it belongs to the shared controls or, for a solo or mute button, to
        // soloKeys.
        juce::Component& component;
        // Set for knobs alone. Keys and boxes leave it null, so check it before use.
        juce::Label* caption = nullptr;
    };

    Control makeControl (const ParticlePanelLayoutRow&, const ParameterDescriptor&);
    Control makeKnob (const ParticlePanelLayoutRow&, const ParameterDescriptor&);
    juce::Component& makeSoloOrMuteKey (const juce::String& id);
    const Control* find (const juce::String& id) const;

    void addRules();
    void addRule (const char* switchId, std::vector<const char*> ids, std::function<bool (int value)> isUsable);
    // Ignores an id that has no control, so a rule may name a parameter the layout lacks.
    void setControlEnabled (const juce::String& id, bool);
    void makeBurstMomentary();
    void endBurst();

    juce::Rectangle<int> scaled (juce::Rectangle<float>) const;
    void timerCallback() override;

    // Must stay the first member: the parts below take a reference to it while being constructed,
    // and are destroyed before it.
    ParticlePanelContext context;
    ParticleNoteKeys noteKeys { context };
    ParticleTableChooser tableChooser { context };
    ParticleTableView tableView { context };
    ParticlePresetsKey presetsKey { context };
    juce::OwnedArray<SoloButton> soloKeys;
    // In the order of the layout rows, filled in the constructor and not resized afterwards, since
    // find() hands out pointers into it.
    std::vector<Control> controls;
    juce::TimedCallback burstEnd { [this] { endBurst(); } };
    // Stays invalid if loading fails, which paint() checks.
    juce::Image backdrop;
};

} // namespace halcyne
