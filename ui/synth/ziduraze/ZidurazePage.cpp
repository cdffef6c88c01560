// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/ziduraze/ZidurazePage.h"

#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "synth/engine/SynthSource.h"
#include "synth/engine/ziduraze/ZidurazePlayer.h"
#include "ui/synth/ziduraze/StarStyle.h"
#include "ui/synth/ziduraze/ZidurazeSubject.h"

namespace halcyne
{

using namespace starStyle;
using sequencerStyle::drawCaption;

namespace
{
// Shows a column of lamps, choices, bars and keys, and turns mouse input into parameter changes
// and theme commands. On each frame advanceFrame takes a snapshot, hands it to the status display
// and describes every control as a Look, repainting those whose Look has changed. Painting uses
// the stored Looks alone, so a click shows up once a later frame has read the new value back. The
// rows table ties a control to its kind, label and parameter, and the kind selects how it is
// described, drawn and clicked.
const RegisteredSequencerPage registration (SequencerPageKind::ziduraze, makeSequencerPage<ZidurazePage>);

enum class Kind
{
    lamp,
    choice, // the last one is "automatic"
    bar,
    key
};

// The parameterId stays null for the metronome, whose state is in the global settings, and for the
// keys, which hold no value. numChoices matters for choices alone and counts the automatic one: 12
// key names and AUTO make 13.
struct Row
{
    Kind kind;
    const char* label;
    const char* parameterId = nullptr;
    int numChoices = 0;
};

// Indexed by Control, so the order must be that of the enum. A row left out would still compile,
// as a lamp without a label at the end.
constexpr std::array<Row, ZidurazePage::numControls> rows { {
    { Kind::lamp, "ZIDURAZE", "synth_star_enable" },
    { Kind::choice, "KEY", "synth_star_key", 13 },
    { Kind::choice, "SCALE", "synth_star_scale", 8 },
    { Kind::bar, "DRIFT", "synth_star_drift" },
    { Kind::bar, "GRAVITY", "synth_star_gravity" },
    { Kind::bar, "SELF", "synth_star_self" },
    { Kind::bar, "HARMONY", "synth_star_harmony" },
    { Kind::bar, "CHORDS", "synth_star_chords" },
    { Kind::lamp, "METRONOME" },
    { Kind::bar, "LISTEN", "synth_seq_listen" },
    { Kind::key, "CLEAR THEME" },
    { Kind::key, "LOAD" },
    { Kind::key, "SAVE" },
} };

GlobalSettings& globalSettings() { return GlobalSettings::instance (Edition::instrument); }

juce::String scaleName (int index)
{
    static constexpr const char* names[] { "Major", "Minor", "Dorian", "Mixolydian", "Pent Maj", "Pent Min", "Chromatic" };
    return names[std::clamp (index, 0, (int) std::size (names) - 1)];
}

// Choice 3 of the key is "Eb". Choice 12, the last, is "AUTO", or "AUTO - A" once a key with root
// 9 has been heard. A heard key only tells minor from major, hence the scale index of 1 or 0.
juce::String describeChoice (ZidurazePage::Control control, int choice, std::optional<ziduraze::Key> heard)
{
    const bool isKey = control == ZidurazePage::key;

    if (choice < rows[control].numChoices - 1)
        return isKey ? keyName (choice) : scaleName (choice);

    if (! heard.has_value())
        return "AUTO";

    return "AUTO - " + (isKey ? keyName (heard->root) : scaleName (heard->isMinor ? 1 : 0));
}

// A lamp can be on without being lit, as the enable lamp is while the snapshot says it is waiting.
// The halo belongs to the lit state.
void drawLamp (juce::Graphics& g, Area area, const char* label, bool isOn, bool isLit)
{
    sequencerStyle::drawLampRow (g, area, label, isOn, isLit ? std::optional (gold) : std::nullopt);

    if (const float diameter = 0.4f * area.getHeight(); isLit)
    {
        g.setColour (gold.withAlpha (0.28f));
        g.fillEllipse (area.getX() + 5.0f - 0.5f * diameter, area.getCentreY() - diameter, 2.0f * diameter, 2.0f * diameter);
    }
}

void drawStarBar (juce::Graphics& g, Area area, const char* label, float share, const juce::String& value)
{
    // At a share near 0 the fill comes back empty, and then the bright tip cut from its right end
    // is empty as well.
    auto fill = drawLevel (g, area, share, sequencerStyle::corner);
    g.setColour (starRampColour (share).withAlpha (0.9f));
    g.fillRoundedRectangle (fill.removeFromRight (2.5f), 1.5f);

    drawCaption (g, label, area.reduced (5.0f, 0.0f), whiteAt (0.75f), 12.0f, juce::Justification::centredLeft);
    drawCaption (g, value, area.reduced (5.0f, 0.0f), whiteAt (1.0f), 12.0f, juce::Justification::centredRight);
}

void drawStarButton (juce::Graphics& g, Area area, const char* label, bool isUsable, bool isHovered, float flash)
{
    struct Colours
    {
        juce::Colour fill, outline, text;
    };

    // The states below are tried in order of rank: a key that can't be used shows neither flash
    // nor hover, and a flash hides the hover until it has faded.
    Colours colours { sequencerStyle::box, whiteAt (0.35f), whiteAt (0.8f) };

    if (! isUsable)
        colours = { sequencerStyle::box.withAlpha (0.55f), whiteAt (0.105f), whiteAt (0.24f) };
    else if (flash > 0.01f)
        colours = { starRampColour (0.45f * flash + 0.55f).withAlpha (0.55f * flash + 0.35f), gold.withAlpha (0.9f), whiteAt (1.0f) };
    else if (isHovered)
        colours = { sequencerStyle::box, lightOrange.withAlpha (0.75f), whiteAt (1.0f) };

    sequencerStyle::drawBox (g, area, colours.fill);
    sequencerStyle::drawOutline (g, area, colours.outline);
    drawCaption (g, label, area, colours.text);
}
} // namespace

// The context is kept by reference and must outlive the page. The first advanceFrame fills the
// Looks, so there is something to paint before the timer has fired. The timer is the last member
// and so is destroyed before the state that its callback uses.
ZidurazePage::ZidurazePage (const SequencerPageContext& contextToUse) : context (contextToUse)
{
    addAndMakeVisible (status);
    advanceFrame();
}

Area ZidurazePage::getArea (Control control) const
{
    const SequencerLayout layout (getLocalBounds());

    // This relies on load and save being the last controls. For those before them the enum value
    // is the row number.
    if (control >= load)
        return control == load ? layout.loadKey() : layout.saveKey();

    return layout.row (control);
}

// Only for controls with a parameterId, which is why describe deals with keys and the metronome
// before it gets here.
float ZidurazePage::valueOf (Control control) const { return context.paramReader (rows[control].parameterId); }

//==============================================================================
void ZidurazePage::advanceFrame()
{
    auto snap = context.synth.getZiduraze().getSnap();
    // The held keys come from the synth itself and must be filled in before the status compares
    // and keeps the snapshot, or its keyboard would not follow them.
    snap.heldKeys = { context.synth.heldKeys[0], context.synth.heldKeys[1] };
    status.advance (snap, isRunning(), { context.starRouteReader (0), context.starRouteReader (1), context.starRouteReader (2) });

    for (size_t i = 0; i < shown.size(); ++i)
        if (const auto look = describe ((Control) i, snap); std::exchange (shown[i], look) != look)
            repaint (getArea ((Control) i).expanded (4.0f).getSmallestIntegerContainer()); // a lamp's halo reaches out

    // Lowered after the Looks are made, so the first frame after a press shows the full flash: 1,
    // 0.82, 0.64, 0.46, 0.28, 0.1 and then none.
    buttonFlash = std::max (buttonFlash - 0.18f, 0.0f);
}

ZidurazePage::Look ZidurazePage::describe (Control control, const StarSnap& snap) const
{
    if (rows[control].kind == Kind::key)
        return { .level = control == flashing ? buttonFlash : 0.0f, .isOn = ! isRunning(), .isHovered = control == hovered };

    if (rows[control].kind == Kind::lamp)
    {
        const bool isOn = control == enable ? isRunning() : globalSettings().getStarClick();
        return { .level = isOn && ! (control == enable && snap.waiting) ? 1.0f : 0.0f, .isOn = isOn };
    }

    const float value = valueOf (control);
    const int whole = (int) std::lround (value);

    if (rows[control].kind == Kind::choice)
        return { describeChoice (control, whole, snap.key) };

    // Bars hold percentages: 62.4 reads "62%" and fills 0.624 of the width. With a theme, gravity
    // shows the length of the movement instead, though its bar still follows the parameter.
    return { control == gravity && snap.hasTheme() ? juce::String (snap.movementBars) + " BARS" : juce::String (whole) + "%",
             0.01f * value };
}

void ZidurazePage::paint (juce::Graphics& g)
{
    for (size_t i = 0; i < rows.size(); ++i)
        drawControl (g, (Control) i);
}

void ZidurazePage::drawControl (juce::Graphics& g, Control control) const
{
    const auto& look = shown[control];
    const auto area = getArea (control);
    const auto* label = rows[control].label;

    switch (rows[control].kind)
    {
        case Kind::lamp:
            return drawLamp (g, area, label, look.isOn, look.level > 0.0f);
        case Kind::choice:
            return sequencerStyle::drawColumnRow (g, area, label, look.text);
        case Kind::bar:
            return drawStarBar (g, area, label, look.level, look.text);
        case Kind::key:
            return drawStarButton (g, area, label, look.isOn, look.isHovered, look.level);
    }
}

//==============================================================================
std::optional<ZidurazePage::Control> ZidurazePage::findControl (juce::Point<float> position) const
{
    // Empty for a position between the controls or over the status, which lets its clicks through
    // to this page.
    for (size_t i = 0; i < rows.size(); ++i)
        if (getArea ((Control) i).contains (position))
            return (Control) i;

    return {};
}

void ZidurazePage::mouseDown (const juce::MouseEvent& event)
{
    barDrag.reset();

    // The route keys are drawn by the status and have no row here, so they are tested on their
    // own, before the controls.
    for (const int oscillator : { 0, 1, 2 })
        if (SequencerLayout (getLocalBounds()).routeKey (oscillator).contains (event.position))
            return context.starRouteWriter (oscillator, ! context.starRouteReader (oscillator));

    const auto control = findControl (event.position);

    if (! control.has_value())
        return;

    switch (const auto& row = rows[*control]; row.kind)
    {
        case Kind::lamp:
            return control == enable ? setStarParameter (enable, isRunning() ? 0.0f : 1.0f)
                                     : globalSettings().setStarClick (! globalSettings().getStarClick());

        case Kind::choice:
        {
            // The right half steps forwards and the left half backwards. A step can give -1 or
            // numChoices, which wrap has to bring back into range.
            const int step = event.position.x >= getArea (*control).getCentreX() ? 1 : -1;
            return setStarParameter (*control, (float) ziduraze::wrap ((int) std::lround (valueOf (*control)) + step, row.numChoices));
        }

        case Kind::bar:
            // The target and the drag must both be set before dragStarBar, which uses them.
            // Calling it here makes the bar jump to the mouse on the press, without waiting for a
            // movement.
            starDragTarget = *control;
            barDrag = context.startDrag (row.parameterId);
            return dragStarBar (event.position.x);

        case Kind::key:
            return pressKey (*control);
    }
}

void ZidurazePage::mouseDrag (const juce::MouseEvent& event)
{
    // Empty unless the press was on a bar, so dragging from a lamp or a key does nothing.
    if (barDrag != nullptr)
        dragStarBar (event.position.x);
}

void ZidurazePage::setStarParameter (Control control, float value)
{
    context.paramWriter (rows[control].parameterId, value);
    context.onChanged();
}

void ZidurazePage::dragStarBar (float x)
{
    // The track has the same inset of 1 as the fill in drawLevel, so the fill ends under the
    // mouse. On a track from 10 to 210, x = 60 gives 25. Beyond the ends the value stays at 0 or
    // 100.
    const auto track = getArea (starDragTarget).reduced (1.0f);
    barDrag->set (100.0f * std::clamp ((x - track.getX()) / track.getWidth(), 0.0f, 1.0f));
    context.onChanged();
}

/** The theme is only handled while Ziduraze is off, since it keeps changing while that listens. */
void ZidurazePage::pressKey (Control control)
{
    if (isRunning())
        return;

    flashing = control;
    buttonFlash = 1.0f;

    if (control == clearTheme)
    {
        context.processor.editUndoably ([this] {
            context.synth.getZiduraze().clearTheme();
            context.onChanged();
            return true;
        });
    }
    else if (control == load)
    {
        // The theme is not replaced by the press itself but in the callback, once the menu hands
        // over a text.
        context.files.showMenu (zidurazeSubjectFiles, *this, getArea (load).toNearestInt(), [this] (const juce::String& text) {
            return loadZidurazeSubject (context, text);
        });
    }
    else if (context.synth.getZidurazeTheme().isNotEmpty())
    {
        // Reached only with a theme to write; without one, SAVE just flashes. The text is made
        // before the dialog is called.
        context.files.showSaveDialog (zidurazeSubjectFiles, writeZidurazeSubject (context));
    }
}

} // namespace halcyne
