// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sampler/SampleControlPanel.h"

#include "plugin/panels/EnginePanel.h"
#include "processor/TransformerProcessor.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "ui/synth/sampler/SampleOutline.h"

namespace halcyne
{

namespace
{
using Parameter = SampleParameter;

// Builds the sample panel and joins it to the player: knobs and keys act through the link, while a
// timer polls the player for what to show. A chosen or dropped file goes through loadNewFile to
// load, and RELOAD calls load directly. Loading does not repaint the sample itself; the next tick
// notices the new buffer, drops the old backdrop and repaints. The controls are placed during
// construction, where the order of the steps matters.
constexpr int compactWidth = 326, panelHeight = 226;
constexpr float cornerSize = 8.0f;
constexpr int pollMilliseconds = 66;
constexpr juce::uint32 blinkMilliseconds = 500;
constexpr const char* audioPatterns = "*.wav;*.aiff;*.aif;*.flac;*.ogg;*.mp3;*.m4a;*.aac";

const juce::Colour arcStart { 0xff33aa99 }, soloColour { 0xffeecc44 }, emptyBorder { 0xffcc4444 };
// Indexed by the mode's number without a check, so a new play mode needs an entry here as well as
// a label on the mode key.
constexpr juce::uint32 modeColours[] { 0xff888888, 0xff44ee44, 0xffee8844, 0xffbb66ff, 0xff44ccbb, 0xff44aaee };

const RegisteredSourcePanel registration (SourceType::sample, makeSourceView<SampleControlPanel>);
} // namespace

SampleControlPanel::SampleControlPanel (const SourceViewContext& context)
    : FileDropTarget (audioPatterns),
      link (context),
      controls (*this, link.theme, link.tree, link.bindings, { sampleAccent, arcStart, sampleAccent }),
      files (*this, link.theme)
{
    // This comes first because the panel's width and the stretch controls both depend on whether
    // there are voices.
    if (link.player.hasVoices())
        voiceControls.emplace (*this, link);

    // The size must be known before the header keys are added, as they are placed from the right
    // edge.
    setSize (compactWidth + (voiceControls.has_value() ? SampleVoiceControls::width : 0), panelHeight);
    addPlaybackControls();
    addHeaderKeys();
    // Fills in the first state without waiting for a tick. It uses the reload key and the stretch
    // controls, so both must exist by now.
    timerCallback();
    startTimer (pollMilliseconds);
}

PanelControls::Knob SampleControlPanel::addKnob (Parameter parameter,
                                                 const juce::String& caption,
                                                 const juce::String& tooltip,
                                                 const std::vector<float>& detents)
{
    const auto knob = controls.addKnob<DetentSlider> (link.keyOf (parameter), caption, tooltip);

    if (! detents.empty())
        setSliderDetents (knob.slider, detents);

    return knob.withFormat (link.bindings[(size_t) parameter].descriptor.unit, 0);
}

void SampleControlPanel::addPlaybackControls()
{
    const std::vector quarters { 25.0f, 50.0f, 75.0f };
    const auto start = addKnob (Parameter::start, "START", "Sample start position (%)", quarters);
    const auto end = addKnob (Parameter::end, "END", "One-shot end position (%)", quarters);
    const auto speed = addKnob (Parameter::speed,
                                "SPEED",
                                "Playback speed: 0% freeze, 100% normal, 400% two octaves up",
                                { 0, 25, 50, 75, 100, 200, 300, 400 });
    const auto loopStart = addKnob (Parameter::loopStart, "LP START", "Loop start position (%)", quarters);
    const auto loopEnd = addKnob (Parameter::loopEnd, "LP END", "Loop end position (%)", quarters);
    const auto crossfade = addKnob (Parameter::crossfade, "XFADE", "Loop crossfade duration (% of loop length)");
    const auto offset = addKnob (
        Parameter::offset,
        "OFFSET",
        "Sample playback offset. Shifts the sample's effective start point by +/- 500 ms. Positive trims silence from the front; negative delays the sample. The visualiser and audio playback both shift together. Markers stay where they are. Resets to 0 when a new sample is loaded.",
        { 0.0f });
    const auto trigger = addKnob (Parameter::trigger, "TRIGGER", {});
    const auto position =
        addKnob (Parameter::position, "POSITION", "Direct playback position - active in Position mode, ideal for modulation");
    auto& division = controls.addDivisionBox ("sync_interval");
    auto& modeKey = controls.addCyclingKey (
        "mode", { "ONE SHOT", "LOOP FWD", "LOOP BWD", "PENDULUM", "POSITION", "SYNC" }, "Sample playback mode");

    for (int i = 0; const auto& knob : { start, end, speed, loopStart, loopEnd, crossfade, offset, trigger })
    {
        // The order of the list is the layout, three to a row: LP END is number 4 and comes to
        // column 1 of row 1, TRIGGER is number 7 and comes to column 1 of row 2.
        knob.setBounds (EnginePanel::cell (i % 3, i / 3));
        ++i;
    }

    offset.slider.setRange (offset.slider.getRange(), 1.0);
    position.setBounds (trigger.slider.getPosition());
    division.setBounds (86, 175, 74, 22);
    modeKey.setBounds (165, 186, 76, 22);
    modeKey.setToggleState (true, juce::dontSendNotification); // only a lit key shows its colour

    // The knobs are captured by value because these locals end with the method, while the box and
    // the key are references to components that live on. SYNC shows the loop's knobs too. In all
    // those modes END stays visible but cannot be used.
    controls.watch ("mode", [=, &division, &modeKey] (float value) {
        const auto mode = (PlayMode) juce::roundToInt (value);
        const bool showsLoop = isLooping (mode) || mode == PlayMode::sync;

        for (const auto& knob : { loopStart, loopEnd, crossfade })
            knob.setVisible (showsLoop);

        end.setUsable (! showsLoop);
        trigger.setVisible (isPlayedByNotes (mode));
        position.setVisible (mode == PlayMode::position);
        division.setVisible (mode == PlayMode::sync);
        setButtonAccent (modeKey, juce::Colour (modeColours[(size_t) mode]));
    });

    stretchControls.emplace (*this, controls, link, speed, voiceControls.has_value());
}

void SampleControlPanel::addHeaderKeys()
{
    auto& loadKey = controls.addKey ("LOAD", {}, [this] {
        files.chooseToOpen ({ "Select Audio File", audioPatterns, lastFile.getParentDirectory() },
                            [this] (const auto& file) { loadNewFile (file); });
    });

    // This calls load and not loadNewFile, so a reload keeps the user's OFFSET, although it resets
    // the start, the end and the loop.
    reloadKey = &controls.addKey ("RELOAD", {}, [this] { load (lastFile); });

    auto& soloKey = controls.addKey ("S", "Solo: bypass engine chain, hear raw sample", {});
    soloKey.setClickingTogglesState (true);
    soloKey.setToggleState (link.player.isSoloed(), juce::dontSendNotification);
    setButtonAccent (soloKey, soloColour);
    // The click has already toggled the key, so its state is the new one. The player is switched
    // first, so that the latency is updated with solo in its new state.
    soloKey.onClick = [this, &soloKey] {
        link.player.setSoloed (soloKey.getToggleState());
        link.processor.updateLatency();
    };

    for (auto* key : { &loadKey, reloadKey, &soloKey })
        link.theme.setButtonStyle (*key, ButtonStyle::flat);

    loadKey.setBounds (getWidth() - 122, 2, 40, 18);
    reloadKey->setBounds (getWidth() - 80, 2, 52, 18);
    soloKey.setBounds (getWidth() - 24, 2, 20, 20);
}

//==============================================================================
void SampleControlPanel::fileDropped (const juce::File& file)
{
    // A drop ends the drag without a call to fileDragExit, so the highlight has to be cleared
    // here.
    setDragOver (false);
    loadNewFile (file);
}

void SampleControlPanel::loadNewFile (const juce::File& file)
{
    // After a failure the last file and OFFSET stay as they were, so RELOAD still refers to the
    // file that loaded before.
    if (! load (file))
        return;

    lastFile = file;
    link.set (Parameter::offset, 0.0f);
}

bool SampleControlPanel::load (const juce::File& file)
{
    DecodeResult result;

    // The lambda tells the processor whether the edit succeeded and leaves the result outside,
    // where the message, the tempo and the shortened flag are read later. On failure the
    // parameters below are not touched.
    if (! link.processor.editUndoably ([&] { return (result = link.player.loadSampleFile (file, link.processor.getSampleRate())).ok(); }))
    {
        files.showWarning ("Could Not Load Sample", file.getFileName() + "\n" + result.message);
        return false;
    }

    // The tempo is saved as a parameter: guessed anew beside another tempo of the host's, it might come out differently.
    for (const auto& [parameter, value] : { std::pair { Parameter::originalBpm, result.sample->detected.bpm },
                                            { Parameter::start, 0.0f },
                                            { Parameter::end, 100.0f },
                                            { Parameter::loopStart, 0.0f },
                                            { Parameter::loopEnd, 100.0f } })
        link.set (parameter, value);

    link.processor.markDirty();
    link.processor.getNotifier().note (HostNotifier::patchChanged);

    if (result.truncated)
        files.showWarning ("Sample Shortened", file.getFileName() + "\nOnly its first ten minutes were loaded.");

    return true;
}

//==============================================================================
void SampleControlPanel::timerCallback()
{
    // Polling also catches a sample that was changed by some other way than this panel. Holding
    // the pointer keeps the buffer alive for paint, and the backdrop is dropped because it shows
    // the previous sample.
    if (auto sample = link.player.getSampleBuffer(); sample != shownSample)
    {
        shownSample = std::move (sample);
        backdrop = {};
        repaint();
    }

    // While something plays, the name is lit in every other half second: at 1700 ms the division
    // gives 3, which is odd, so it is lit; at 2100 ms it gives 4, so it is not.
    const bool isLit = link.player.getDisplay().numPlayheads > 0 && juce::Time::getMillisecondCounter() / blinkMilliseconds % 2 == 1;

    if (std::exchange (isNameLit, isLit) != isLit)
        repaint (getNameArea());

    // The last file is empty until one has been loaded through this panel, and it may have been
    // moved or deleted since. In either case the key cannot be used.
    PanelControls::setUsable (*reloadKey, lastFile.existsAsFile(), 0.35f);
    stretchControls->refresh();
}

void SampleControlPanel::setDragOver (bool isOver)
{
    dragOver = isOver;
    repaint();
}

juce::Rectangle<int> SampleControlPanel::getNameArea() const
{
    // Ends 4 pixels before the LOAD key: at the compact width of 326 it runs from 66 to 200, and
    // the key starts at 204.
    return { 66, 2, getWidth() - 192, 18 };
}

void SampleControlPanel::paintBackdrop (juce::Graphics& g)
{
    // The outline is kept as an image because the blinking name repaints the panel again and
    // again. It is drawn opaque and faded only when copied to the panel. The caller must have
    // checked that there is a sample.
    if (backdrop.isNull())
    {
        const auto height = (float) getHeight();
        const auto area = getLocalBounds().toFloat().reduced (8.0f, 0.0f).withY (0.2f * height).withHeight (0.7f * height);
        backdrop = juce::Image (juce::Image::ARGB, getWidth(), getHeight(), true);

        juce::Graphics onBackdrop (backdrop);
        onBackdrop.setColour (sampleAccent);
        onBackdrop.fillPath (makeSampleOutline (shownSample->getChannel (0), { 0.0, (double) shownSample->getNumSamples() }, area));
    }

    g.setOpacity (0.1f);
    g.drawImageAt (backdrop, 0, 0);
}

void SampleControlPanel::paint (juce::Graphics& g)
{
    const auto bounds = getLocalBounds().toFloat();
    const auto outline = link.theme.getPaletteColour (DesignSystem::outline);

    g.setColour (juce::Colours::white.overlaidWith (sampleAccent.withAlpha (0.1f)));
    g.fillRoundedRectangle (bounds, cornerSize);

    if (shownSample != nullptr)
    {
        paintBackdrop (g);
        g.setColour (isNameLit ? soloColour : sampleAccent);
        g.setFont (link.theme.getRegularFont11());
        g.drawText (shownSample->name, getNameArea(), juce::Justification::centredLeft);
    }

    // A drag outranks the other states, and without a sample the border is red.
    g.setColour (dragOver                 ? sampleAccent
                 : shownSample != nullptr ? outline
                                          : emptyBorder);
    g.drawRoundedRectangle (bounds.reduced (0.5f), cornerSize, dragOver ? 2.0f : 1.0f);
    g.setColour (sampleAccent);
    g.setFont (link.theme.getMediumFont14());
    g.drawText ("SAMPLE", 8, 2, 58, 18, juce::Justification::centredLeft);

    if (voiceControls.has_value())
    {
        g.setColour (outline);
        g.fillRect (compactWidth - 3, 24, 1, getHeight() - 28);
    }
}

} // namespace halcyne
