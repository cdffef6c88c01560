// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticleNoteKeys.h"

#include "dsp/pitch/Scales.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Edits one integer parameter, "notes", in which bit i stands for key i. The keys and the scale
// box write to that parameter, and a watcher on it and on the root then calls showNotes(), which
// updates both without notifying, so no change loops back. Scale masks count from the root, so
// they are transposed on the way in and back again to recognise a scale. The lamps are independent
// of this and follow the engine's birth counters, polled by updateLamps().
struct Scale
{
    const char* name;
    unsigned mask; // bit k is k semitones above the root
};

constexpr Scale scaleChoices[] {
    { "Chromatic", scales::chromatic },
    { "Major", scales::major },
    { "Natural Minor", scales::minor },
    { "Harmonic Minor", scales::harmonicMinor },
    { "Melodic Minor", scales::melodicMinor },
    { "Dorian", scales::dorian },
    { "Phrygian", scales::phrygian },
    { "Lydian", scales::lydian },
    { "Mixolydian", scales::mixolydian },
    { "Locrian", scales::locrian },
    { "Major Pentatonic", scales::majorPentatonic },
    { "Minor Pentatonic", scales::minorPentatonic },
    { "Blues", scales::blues },
};

// As a multiple of the lamp's size. Painting and repainting share it, so the refreshed area covers
// the whole halo.
constexpr float haloSize = 3.2f;
} // namespace

ParticleNoteKeys::ParticleNoteKeys (ParticlePanelContext& contextToUse) : context (contextToUse)
{
    // Indexed by the enum, so the descriptors must be in its order, and the root needs a name for
    // each of the twelve keys.
    const auto& names = context.engine.getParameterDescriptors()[(size_t) ParticleParameter::root].choices;

    for (size_t i = 0; i < numNotes; ++i)
    {
        auto& key = notes[i].key;
        key.setButtonText (names[i]);
        // Flips one bit: with notes at 5 (keys 0 and 2), clicking key 2 gives 5 ^ 4 = 1.
        key.onClick = [this, i] { context.set ("notes", (float) (context.getInt ("notes") ^ (1 << i))); };
        context.styleKey (key);
        addAndMakeVisible (key);
        // Starting from the current count keeps earlier births from flashing when the panel opens.
        notes[i].births = context.engine.getDisplay().pitchClassBirths[i];
    }

    // Item ids start at 1 because a combo box reserves 0 for no selection. The item index matches
    // the table index.
    for (const auto& scale : scaleChoices)
        scaleBox.addItem (scale.name, scaleBox.getNumItems() + 1);

    context.theme.styleComboBox (scaleBox);
    scaleBox.onChange = [this] { applyScale (scaleBox.getSelectedItemIndex()); };

    for (const auto* id : { "notes", "root" })
        context.controls.watch (id, [this] (float) { showNotes(); });

    // The gaps and lamps let clicks through, while the keys still receive theirs.
    setInterceptsMouseClicks (false, true);
}

void ParticleNoteKeys::followRootBox (juce::ComboBox& rootBox)
{
    rootBox.onChange = [this, setRoot = rootBox.onChange] {
        // Read before the root changes, as showNotes() may then reselect the box by what the old
        // notes spell on the new root.
        const int scale = scaleBox.getSelectedItemIndex();
        setRoot();

        // Index 0 is also shown for an unrecognised set, so transposing it would overwrite notes
        // picked by hand.
        if (scale > 0)
            applyScale (scale);
    };
}

void ParticleNoteKeys::applyScale (int index)
{
    // The check also rejects -1, the index of a box with nothing selected.
    if (juce::isPositiveAndBelow (index, std::size (scaleChoices)))
        context.set ("notes", (float) transposeNoteMask (scaleChoices[index].mask, context.getInt ("root")));
}

void ParticleNoteKeys::showNotes()
{
    const auto mask = (unsigned) context.getInt ("notes");

    for (size_t i = 0; i < numNotes; ++i)
        notes[i].key.setToggleState ((mask >> i & 1) != 0, juce::dontSendNotification);

    // What is no scale goes by the first name.
    const auto* found = std::ranges::find (scaleChoices, transposeNoteMask (mask, -context.getInt ("root")), &Scale::mask);
    // Sending a notification here would apply the fallback scale and replace the user's notes.
    scaleBox.setSelectedItemIndex (found != std::end (scaleChoices) ? (int) (found - scaleChoices) : 0, juce::dontSendNotification);
}

void ParticleNoteKeys::setUsable (bool isUsable)
{
    setEnabled (isUsable);
    // The box is a child of the owner, so disabling this component does not reach it.
    scaleBox.setEnabled (isUsable);
}

void ParticleNoteKeys::updateLamps()
{
    // A flash fades from 1 to 0 in six ticks.
    constexpr float fadePerTick = 0.18f;

    for (size_t i = 0; i < numNotes; ++i)
    {
        auto& note = notes[i];
        const unsigned births = context.engine.getDisplay().pitchClassBirths[i];
        // Any difference in the counter counts as a birth, so several births within one tick make
        // a single flash.
        const float glow = std::exchange (note.births, births) != births ? 1.0f : juce::jmax (0.0f, note.glow - fadePerTick);

        if (! juce::exactlyEqual (std::exchange (note.glow, glow), glow))
            repaint (getLamp (note, haloSize).getSmallestIntegerContainer());
    }
}

void ParticleNoteKeys::resized()
{
    const float step = (float) getWidth() / numNotes;

    for (size_t i = 0; i < numNotes; ++i)
        notes[i].key.setBounds (juce::Rectangle ((float) i * step, 0.0f, step, 0.5f * (float) getHeight())
                                    .reduced (step / 22.0f, 0.0f)
                                    .toNearestInt());
}

juce::Rectangle<float> ParticleNoteKeys::getLamp (const Note& note, float relativeSize) const
{
    const auto key = note.key.getBounds().toFloat();
    // A key 30 high gets a lamp of 7, centred 0.9 * 7 + 10 = 16.3 below it. The halo, 22.4 across,
    // then ends 27.5 below the key, inside the 30 that remain.
    const float size = juce::jlimit (5.0f, 9.0f, key.getHeight() * 7.0f / 30.0f);
    return juce::Rectangle (size * relativeSize, size * relativeSize)
        .withCentre ({ key.getCentreX(), key.getBottom() + 0.9f * size + key.getHeight() / 3.0f });
}

void ParticleNoteKeys::paint (juce::Graphics& g)
{
    const juce::Colour dark (0xff0d1b2e), lit (0xff3aa0ff);

    for (const auto& note : notes)
    {
        const auto lamp = getLamp (note);
        g.setColour (lit.withAlpha (0.3f * note.glow));
        g.fillEllipse (getLamp (note, haloSize));
        g.setColour (dark.interpolatedWith (lit, note.glow));
        g.fillEllipse (lamp);
        g.setColour (juce::Colours::white.withAlpha (0.25f + 0.65f * note.glow));
        g.fillEllipse (getLamp (note, 0.36f).translated (0.0f, -0.04f * lamp.getHeight()));
        g.setColour (juce::Colours::black.withAlpha (0.35f));
        g.drawEllipse (lamp, 0.8f);
    }
}

} // namespace halcyne
