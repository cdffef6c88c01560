// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticleTableView.h"

#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "ui/synth/particles/ParticleColours.h"
#include "ui/synth/WheelZoom.h"

namespace halcyne
{

namespace
{
// Shows the chosen table as a terrain or a flat wave above a status strip, and turns mouse
// movement into angles, zoom and offset. The update method compares what was last shown with the
// engine's present state and repaints the part that differs; painting then reads that state
// afresh. The angles, the zoom and the choice of 2D or 3D live in the engine, which this component
// only refers to and must not outlive.
constexpr float widestAngle = 90.0f, snappingAngle = 5.0f, degreesPerPixel = 0.6f;
constexpr ZoomSteps cycleZoom { .maxZoom = 64.0f, .perNotch = 1.08f };

void drawNotice (juce::Graphics& g, juce::Rectangle<float> area, const juce::String& text, float height)
{
    g.setFont (height);
    g.setColour (particleColours::accent.withAlpha (0.7f));
    g.drawText (text, area, juce::Justification::centred);
}
} // namespace

ParticleTableView::ParticleTableView (ParticlePanelContext& contextToUse)
    : context (contextToUse), display (context.engine.getDisplay()), view (context.engine.view)
{
    context.styleKey (viewKey);
    viewKey.setToggleState (true, juce::dontSendNotification);
    viewKey.onClick = [this] { switchView(); };
    addAndMakeVisible (viewKey);
    context.controls.watch ("table", [this] (float) { update(); });
}

void ParticleTableView::switchView()
{
    if (context.getTable() == randomParticleTable)
        return;

    context.engine.view3D = ! context.engine.view3D;
    update();
}

void ParticleTableView::update()
{
    const int table = context.getTable();
    const bool is3D = context.engine.view3D;
    const bool hasFailed = context.library.hasFailed (context.getLibraryIndex());
    context.library.useTable (context.getLibraryIndex());

    // The failure flag and the library's version are compared as well, so a change in the library
    // repaints the wave although the table's number is the same.
    if (shownWave.update ({ (float) table,
                            is3D ? 1.0f : 0.0f,
                            hasFailed ? 1.0f : 0.0f,
                            display.position,
                            (float) context.library.getVersion() }))
    {
        viewKey.setButtonText (is3D ? "3D" : "2D");
        viewKey.setTooltip (table == randomParticleTable
                                ? "RANDOM gives every particle its own table, so there is no single table to show"
                                : "Switch between the three-dimensional terrain and a flat view of the frame being read");
        repaint();
    }

    // Only the strip is invalidated here, and paint then leaves the wave alone.
    if (shownStatus.update ({ (float) display.lastNote,
                              display.centre,
                              (float) display.numHeldNotes,
                              (float) display.liveCount,
                              (float) display.max }))
        repaint (getLocalBounds().removeFromBottom (statusHeight));
}

void ParticleTableView::resized()
{
    viewKey.setBounds (getWidth() - 40, 4, 34, 18);
}

// The part above the status strip, less a margin. In a view of 200 by 100 pixels it starts at 6, 4
// and measures 188 by 76.
juce::Rectangle<float> ParticleTableView::getWaveArea() const
{
    return getLocalBounds().withTrimmedBottom (statusHeight).reduced (6, 4).toFloat();
}

//==============================================================================
void ParticleTableView::paint (juce::Graphics& g)
{
    constexpr float corner = 6.0f;
    g.setColour (juce::Colour (0xff10141c));
    g.fillRoundedRectangle (getLocalBounds().toFloat(), corner);
    g.setColour (juce::Colours::white.withAlpha (0.1f));
    g.drawRoundedRectangle (getLocalBounds().toFloat().reduced (0.5f), corner, 1.0f);

    drawStatus (g);

    // The clip is empty when only the status strip needs painting, and the wave is then skipped.
    // The narrower clip stays in force afterwards, so the strip has to be drawn before it.
    if (g.reduceClipRegion (getWaveArea().getSmallestIntegerContainer()))
        drawWave (g);
}

void ParticleTableView::drawWave (juce::Graphics& g)
{
    const int table = context.getTable();
    // The subject shares ownership of the set, so the samples stay alive while they are drawn even
    // if the library lets go of them.
    const ParticleWaveCanvas::Subject subject {
        table, context.library.getMipSet (context.getLibraryIndex()), display.position, view
    };

    // RANDOM is tested first because it has no single wave in either view. A library table without
    // a set gets a notice; a built-in one needs no set.
    if (table == randomParticleTable)
        drawNotice (g, getWaveArea(), "RANDOM - every particle picks its own", 13.0f);
    else if (table >= numBuiltInParticleTables && subject.set == nullptr)
        drawNotice (g,
                    getWaveArea(),
                    context.library.hasFailed (context.getLibraryIndex()) ? "this wavetable cannot be loaded" : "loading",
                    12.0f);
    else if (context.engine.view3D)
        canvas.drawTerrain (g, getWaveArea(), subject);
    else
        canvas.drawFlat (g, getWaveArea(), subject);
}

void ParticleTableView::drawStatus (juce::Graphics& g) const
{
    const auto strip = getLocalBounds().removeFromBottom (statusHeight);
    const int note = display.lastNote, count = display.liveCount, max = display.max;
    auto line = strip.reduced (6, 0);

    g.setColour (juce::Colour (0xff0a0d12));
    g.fillRect (strip);
    g.setFont (10.5f);
    g.setColour (particleColours::forCount (count, max));
    g.drawText (juce::String (count) + " / " + juce::String (max), line.removeFromRight (64), juce::Justification::centredRight);

    auto text = context.getTableName();
    text << "   note " << (note >= 0 ? juce::String (note) : "-") << "  centre " << juce::roundToInt ((float) display.centre)
         << "  held " << (int) display.numHeldNotes;
    g.setColour (juce::Colours::white.withAlpha (0.8f));
    g.drawText (text, line, juce::Justification::centredLeft);
}

//==============================================================================
void ParticleTableView::mouseDown (const juce::MouseEvent&)
{
    viewAtPress = view;
}

void ParticleTableView::mouseDrag (const juce::MouseEvent& event)
{
    // The turn is added to the view at the press, so it depends only on where the mouse is now.
    // From a straight view, 100 pixels to the right give a yaw of -60 degrees; 200 would give
    // -120, which the limit holds at -90.
    const auto turn = (event.position - event.mouseDownPosition) * degreesPerPixel;
    view.yaw = juce::jlimit (-widestAngle, widestAngle, viewAtPress.yaw - turn.x);
    view.pitch = juce::jlimit (-widestAngle, widestAngle, viewAtPress.pitch + turn.y);
    repaint();
}

void ParticleTableView::mouseUp (const juce::MouseEvent&)
{
    // Each angle snaps by itself, which makes a straight view easy to find again: 4 degrees
    // becomes 0, while 6 stays.
    for (auto* angle : { &view.yaw, &view.pitch })
        if (std::abs (*angle) <= snappingAngle)
            *angle = 0.0f;

    repaint();
}

void ParticleTableView::mouseDoubleClick (const juce::MouseEvent&)
{
    view = {};
    repaint();
}

void ParticleTableView::mouseWheelMove (const juce::MouseEvent& event, const juce::MouseWheelDetails& wheel)
{
    const auto area = getWaveArea();
    // The share of the wave's width to the left of the mouse: at 106, in an area that starts at 6
    // and is 200 wide, it is 0.5. The smallest width of 1 avoids a division by zero.
    const float anchor = (event.position.x - area.getX()) / juce::jmax (1.0f, area.getWidth());

    if (turnWheel (view.zoom, view.offset, cycleZoom, anchor, wheel, event.mods.isShiftDown()))
        repaint();
}

} // namespace halcyne
