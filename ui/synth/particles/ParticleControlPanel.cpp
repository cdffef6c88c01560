// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticleControlPanel.h"

#include "resources/Pictures.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "theme/DrawingBasics.h"

namespace halcyne
{

namespace
{
// Builds the particle panel from the layout table and registers it as the view for the particle
// source type. A row whose id has a parameter binding becomes a box, a key or a knob, chosen from
// the parameter's descriptor. Rules then watch switch parameters and grey the controls that depend
// on them, looking those up by id, so the controls must exist before the first layout and before a
// rule fires. One timer refreshes the lamps and the table view, while another switches the burst
// parameter off again.
const RegisteredSourcePanel registration (SourceType::particles, makeSourceView<ParticleControlPanel>);

// About 24 ticks a second, which also sets how fast the note lamps fade.
constexpr int tickMilliseconds = 41;
constexpr int burstMilliseconds = 100; // long enough for the largest block to see it
} // namespace

ParticleControlPanel::ParticleControlPanel (const SourceViewContext& viewContext) : context (*this, viewContext)
{
    // A row without a binding gets no control, so lookups by id must cope with nullptr.
    for (const auto& row : particleLayout::getRows())
        if (const auto* binding = findParameterBinding (context.bindings, row.id))
            controls.push_back (makeControl (row, binding->descriptor));

    // The scale box, table selector and arrows become children of this panel rather than of the
    // objects that hold them, because resized() places them in panel coordinates, outside the note
    // keys' own bounds.
    for (auto* part : std::initializer_list<Component*> {
             &noteKeys, &noteKeys.getScaleBox(), &tableChooser.selector, &tableChooser.arrows, &tableView, &presetsKey })
        addAndMakeVisible (part);

    // This has to follow the loop above, which creates the root box and gives it the handler that
    // followRootBox() wraps.
    if (auto* rootBox = dynamic_cast<juce::ComboBox*> (findControl ("root")))
        noteKeys.followRootBox (*rootBox);

    backdrop = loadPicture (resources::pictures::particlePanel);

    addRules();
    makeBurstMomentary();
    // Going from an empty size to this one calls resized(), so the children must exist by now.
    setSize (particleLayout::width, particleLayout::height);
    startTimer (tickMilliseconds);
}

ParticleControlPanel::~ParticleControlPanel()
{
    // The countdown ends with the panel, so closing it during a burst would otherwise leave the
    // parameter on.
    if (burstEnd.isTimerRunning())
        endBurst();
}

//==============================================================================
ParticleControlPanel::Control ParticleControlPanel::makeControl (const ParticlePanelLayoutRow& row, const ParameterDescriptor& parameter)
{
    // Tested by suffix before the choice tests, so that a solo or mute parameter gets its own kind
    // of button.
    if (parameter.id.endsWith ("_solo") || parameter.id.endsWith ("_mute"))
        return { row, makeSoloOrMuteKey (parameter.id) };

    // Three or more choices need a box. A choice parameter with fewer becomes a toggle key, and
    // the rest become knobs.
    if (parameter.choices.size() > 2)
    {
        auto& box = context.controls.addComboBox (parameter.id, { parameter.choices.data(), (int) parameter.choices.size() });
        box.setTooltip (parameter.description);
        return { row, box };
    }

    if (parameter.isChoice)
    {
        auto& key = context.controls.addToggle (parameter.id, row.caption, parameter.description);
        context.styleKey (key);
        return { row, key };
    }

    return makeKnob (row, parameter);
}

ParticleControlPanel::Control ParticleControlPanel::makeKnob (const ParticlePanelLayoutRow& row, const ParameterDescriptor& parameter)
{
    // Seconds, semitones, hertz and octaves show two decimals, other units whole numbers.
    const bool isFine = parameter.unit == "s" || parameter.unit == "st" || parameter.unit == "Hz" || parameter.unit == "oct";
    const auto knob = context.controls.addKnob (parameter.id, row.caption).withFormat (parameter.unit, isFine ? 2 : 0);
    knob.label.setInterceptsMouseClicks (false, false);
    return { row, knob.slider, &knob.label };
}

juce::Component& ParticleControlPanel::makeSoloOrMuteKey (const juce::String& id)
{
    // The array owns the button and stores a pointer, so the reference stays valid as more keys
    // are added.
    auto& key = *soloKeys.add (std::make_unique<SoloButton>());
    key.isMuteButton = id.endsWith ("_mute");
    key.getState = [this, id] { return context.getInt (id); };
    // Flips the parameter: 1 - 0 gives 1 and 1 - 1 gives 0.
    key.onClick = [this, id] { context.set (id, (float) (1 - context.getInt (id))); };
    // The key reads its state from the parameter when asked, so a change just needs a repaint.
    context.controls.watch (id, [&key] (float) { key.repaint(); });
    leaveKeysToHost (key);
    addAndMakeVisible (key);
    return key;
}

const ParticleControlPanel::Control* ParticleControlPanel::find (const juce::String& id) const
{
    // Compares the text of the ids and takes the first match. The returned pointer goes into the
    // vector, which stops growing once the constructor has filled it.
    const auto found = std::ranges::find_if (controls, [&] (const Control& control) { return id == control.row.id; });
    return found != controls.end() ? &*found : nullptr;
}

juce::Component* ParticleControlPanel::findControl (const juce::String& id) const
{
    const auto* control = find (id);
    return control != nullptr ? &control->component : nullptr;
}

//==============================================================================
void ParticleControlPanel::addRules()
{
    using Mode = ParticleSettings::PitchMode;
    const auto whileOn = [] (int value) { return value != 0; };
    const auto whileOff = [] (int value) { return value == 0; };
    const auto usesNotes = [] (int mode) { return (Mode) mode == Mode::scale || (Mode) mode == Mode::key; };

    // Opposite rules on one switch make a pair trade places: with sync at 1 the rate is greyed and
    // the division usable, at 0 the reverse.
    addRule ("sync", { "rate" }, whileOff);
    addRule ("sync", { "sync_div" }, whileOn);
    addRule ("lfo1_sync", { "lfo1_rate" }, whileOff);
    addRule ("lfo1_sync", { "lfo1_div" }, whileOn);
    addRule ("lfo2_sync", { "lfo2_rate" }, whileOff);
    addRule ("lfo2_sync", { "lfo2_div" }, whileOn);
    addRule ("track", { "centre" }, whileOff);
    // Inverted, so the wavetable position controls are greyed for a harmonic table.
    addRule ("table", { "wt_pos", "wt_pos_var", "wt_drift" }, std::not_fn (isHarmonicParticleTable));
    // The root also matters in harmonic mode, whereas the note keys below are usable in scale and
    // key mode alone.
    addRule ("pitch_mode", { "root" }, [=] (int mode) { return usesNotes (mode) || (Mode) mode == Mode::harmonic; });
    addRule ("children",
             { "generations",
               "child_solo",
               "child_mute",
               "child_count",
               "child_pitch",
               "child_pvar",
               "child_level",
               "child_life",
               "child_spread" },
             whileOn);

    context.controls.watch ("pitch_mode", [this, usesNotes] (float mode) { noteKeys.setUsable (usesNotes (juce::roundToInt (mode))); });

    if (auto* centre = dynamic_cast<juce::Slider*> (findControl ("centre")))
        context.controls.watch ("track", [centre] (float isOn) {
            centre->setTooltip (isOn > 0.5f
                                    ? "TRACK is on, so the centre follows the note you play. Switch TRACK off to set it by hand"
                                    : "The middle of the pitch range");
        });
}

void ParticleControlPanel::addRule (const char* switchId, std::vector<const char*> ids, std::function<bool (int)> isUsable)
{
    // The ids and the test are captured by value because the watcher runs long after this call has
    // returned.
    context.controls.watch (switchId,
                            [this, ids, isUsable] (float value) {
                                for (const auto* id : ids)
                                    setControlEnabled (id, isUsable (juce::roundToInt (value)));
                            });
}

void ParticleControlPanel::setControlEnabled (const juce::String& id, bool isUsable)
{
    constexpr float dimmedAlpha = 0.4f;
    const auto* control = find (id);

    if (control == nullptr)
        return;

    // Keys and boxes have a look of their own for it.
    auto& component = control->component;
    // These stay fully opaque, since dimming them on top of their disabled look would fade them
    // twice. Other controls drop to 0.4.
    const bool dimsItself =
        dynamic_cast<juce::TextButton*> (&component) != nullptr || dynamic_cast<juce::ComboBox*> (&component) != nullptr;
    PanelControls::setUsable (component, isUsable, dimsItself ? 1.0f : dimmedAlpha);

    // The caption is a separate component, so it copies whatever opacity the control ended up
    // with.
    if (control->caption != nullptr)
        control->caption->setAlpha (component.getAlpha());
}

void ParticleControlPanel::makeBurstMomentary()
{
    // Switching on starts the countdown whatever caused the change, and switching off early
    // cancels it. The reset in endBurst() comes back through here as well, where stopping a
    // stopped timer does nothing.
    context.controls.watch (
        "burst", [this] (float value) { value > 0.5f ? burstEnd.startTimer (burstMilliseconds) : burstEnd.stopTimer(); });
}

void ParticleControlPanel::endBurst()
{
    // The timer repeats until stopped, so it is stopped before the parameter is reset.
    burstEnd.stopTimer();
    context.set ("burst", 0.0f);
}

void ParticleControlPanel::timerCallback()
{
    noteKeys.updateLamps();
    tableView.update();
}

//==============================================================================
juce::Rectangle<int> ParticleControlPanel::scaled (juce::Rectangle<float> area) const
{
    // Each axis has its own factor: in a panel 787 wide, half the layout width, an x of 100
    // becomes 50.
    return (area * juce::Point ((float) getWidth() / particleLayout::width, (float) getHeight() / particleLayout::height)).toNearestInt();
}

void ParticleControlPanel::resized()
{
    for (const auto& control : controls)
    {
        control.component.setBounds (scaled (control.row.getArea()));

        if (control.caption != nullptr)
            control.caption->setBounds (scaled (control.row.getCaptionArea()));
    }

    noteKeys.setBounds (scaled (particleLayout::noteKeys));
    noteKeys.getScaleBox().setBounds (scaled (particleLayout::scale.getArea()));
    tableChooser.selector.setBounds (scaled (particleLayout::tableSelector.getArea()));
    tableChooser.arrows.setBounds (scaled (particleLayout::tableArrows.getArea()));
    tableView.setBounds (scaled (particleLayout::tableView));
    presetsKey.setBounds (scaled (particleLayout::presetsKey));
}

void ParticleControlPanel::paint (juce::Graphics& g)
{
    constexpr float corner = 6.0f;
    juce::Path outline;
    outline.addRoundedRectangle (getLocalBounds(), corner);
    // Clips everything that follows, so the square corners of the backdrop do not show.
    g.reduceClipRegion (outline);

    // The drawing below is a fallback for when the picture could not be loaded.
    if (backdrop.isValid())
        return g.drawImage (backdrop, getLocalBounds().toFloat());

    g.fillAll (juce::Colour (0xff1a1e2a));
    g.setColour (context.theme.getPaletteColour (DesignSystem::outline).withAlpha (0.35f));

    for (const auto& section : particleLayout::sections)
        g.drawRoundedRectangle (scaled (section).toFloat(), corner, 1.5f);
}

} // namespace halcyne
