// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/layers/LayerRow.h"

#include "processor/TransformerProcessor.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

namespace
{
// Draws and runs one layer's row: a header with the source box, a scrolling strip of engines, and
// a footer with meters, knobs, solo and mute. The knobs are attached to host parameters and the
// two flags write to the processor directly, while removing and collapsing are passed on through
// callbacks to the owner of the row. followPatch() reads back what can change without a new strip.
// The height depends on the collapsed state, so whoever changes that has to lay the row out again.
constexpr float corner = 6.0f;
constexpr int margin = 8;
constexpr int labelWidth = 30;
constexpr int meterX = margin + labelWidth + 4;
constexpr int arrowWidth = 20; // of the header's left end, where a single click collapses the row

const juce::Colour bandColour { 0xe60f1116 };
const juce::Colour soloColour { 0xfff4c20a };
const juce::Colour muteColour { 0xffe23b3b };
const juce::Colour leftColour { 0xff87ceeb };
const juce::Colour rightColour { 0xff960018 };
} // namespace

LayerRow::LayerRow (TransformerProcessor& p, DesignSystem& t, std::unique_ptr<EngineStripContainer> stripToShow, int layerToShow)
    : sourceBox (t), processor (p), theme (t), layer (layerToShow), strip (std::move (stripToShow))
{
    // The parameter ids are built from the layer's index, which ties the row to that layer for its
    // whole life.
    setUpKnob (inputKnob, layerInputLevelId (layer), "Layer input level", "%");
    setUpKnob (outputKnob, layerOutputLevelId (layer), "Layer output level", "%");
    setUpKnob (panKnob, layerPanId (layer), "Layer pan  -  left/right stereo position", "");
    // Replaces the plain accent that setUpKnob() gave it with a blend from left to right. The
    // tooltip is read back from the knob because styling takes one again.
    theme.styleRotaryKnob (
        panKnob, leftColour.interpolatedWith (rightColour, 0.5f), leftColour, rightColour, panKnob.getTooltip());
    setSliderValueFormat (panKnob, {}, 0);

    setUpFlag (soloButton, soloColour, "Solo this layer");
    setUpFlag (muteButton, muteColour, "Mute this layer");
    // The button toggles itself before onClick runs, so the state read here is already the new
    // one.
    soloButton.onClick = [this] { processor.setLayerSoloed (layer, soloButton.getToggleState()); };
    muteButton.onClick = [this] { processor.setLayerMuted (layer, muteButton.getToggleState()); };

    const auto removeColour = theme.getPaletteColour (DesignSystem::keyAccent);
    theme.setButtonStyle (removeButton, ButtonStyle::flat);
    setDarkKeyStyle (removeButton, removeColour, removeColour);
    removeButton.setTooltip ("Remove layer");
    removeButton.onClick = [this] { juce::NullCheckedInvocation::invoke (onRemove); };
    // Stays hidden until followPatch() has counted the layers.
    addChildComponent (removeButton);

    // With false the viewport doesn't delete the strip, which belongs to the row's unique_ptr.
    viewport.setViewedComponent (strip.get(), false);

    for (auto* child : std::initializer_list<juce::Component*> { &viewport, &sourceBox, &inputMeter, &outputMeter })
        addAndMakeVisible (child);

    // Runs at the end, as it fills and lays out the children set up above.
    followPatch();
}

// Serves the constructor as well as a rebuild that keeps this row, so it must be possible to call
// it again at any time.
void LayerRow::followPatch()
{
    sourceBox.fill (processor, layer);
    // Set without notification, or the button's onClick could write the state that was just read
    // back to the processor.
    soloButton.setToggleState (processor.isLayerSoloed (layer), juce::dontSendNotification);
    muteButton.setToggleState (processor.isLayerMuted (layer), juce::dontSendNotification);
    // The last layer can't be removed.
    removeButton.setVisible (processor.getNumLayers() > 1);
    strip->addEngineButton.setVisible (processor.canAddEngineSlot (layer));
    // The content width of the strip is read again, now that its add button may have come or gone.
    resized();
}

void LayerRow::setUpKnob (HCSlider& knob, const juce::String& parameterId, const char* tooltip, const char* unit)
{
    const auto accent = theme.getPaletteColour (DesignSystem::themeAccent);
    theme.styleRotaryKnob (knob, accent, accent, accent, tooltip);
    // The parameter is dereferenced at once, so the id must be one that exists in the tree. The
    // attachment is kept in a member because the link lasts only as long as it does.
    attachments.push_back (std::make_unique<HostAttachment> (*processor.getParameterTree().getParameter (parameterId), knob));
    setSliderValueFormat (knob, unit, 0);
    addAndMakeVisible (knob);
}

void LayerRow::setUpFlag (juce::TextButton& button, juce::Colour colour, const char* tooltip)
{
    theme.setButtonStyle (button, ButtonStyle::flat);
    setDarkKeyStyle (button, colour, colour.withAlpha (0.75f));
    // Lets the solo and mute handlers take their new value from the button.
    button.setClickingTogglesState (true);
    button.setTooltip (tooltip);
    addAndMakeVisible (button);
}

//==============================================================================
int LayerRow::getPreferredHeight() const
{
    constexpr int scrollBar = 8;
    // The strip gets extra room for the scroll bar below it, so that the bar doesn't cover the
    // engines. A collapsed row is just its header and footer.
    return headerHeight + footerHeight + (collapsed ? 0 : strip->getContentHeight() + scrollBar);
}

void LayerRow::setCollapsed (bool shouldBeCollapsed)
{
    collapsed = shouldBeCollapsed;
    // Changes neither the row's height nor its bounds; the caller sizes the row afterwards from
    // getPreferredHeight().
    viewport.setVisible (! collapsed);
}

void LayerRow::resized()
{
    const int width = getWidth();
    const int footer = getFooter().getY();

    sourceBox.setBounds (width - 128, 2, 120, 20);
    removeButton.setBounds (width - 152, 3, 20, 18);

    // In a collapsed row the footer follows the header directly and leaves a height of 0; the
    // clamp also covers a row that has no size yet.
    viewport.setBounds (4, headerHeight, width - 8, juce::jmax (0, footer - headerHeight));
    // At least as wide as the viewport, so a short strip fills it, and wider only when the engines
    // need the room to scroll.
    strip->setSize (juce::jmax (viewport.getWidth(), strip->getContentWidth()), viewport.getHeight());

    const juce::Rectangle<int> meter (meterX, footer + (footerHeight - 6) / 2, 100, 6);
    inputMeter.setMeterBounds (meter);
    // Mirrors the input meter: that one covers 42 to 142 from the left edge, this one the same
    // distances from the right.
    outputMeter.setMeterBounds (meter.withRightX (width - meterX));

    // Starts 4 pixels after the input meter's end at 142. The controls on the right are placed
    // from the right edge, so they keep clear of the output meter at any width.
    inputKnob.setBounds (146, footer + 4, 26, 26);
    soloButton.setBounds (width - 252, footer + 6, 22, 22);
    muteButton.setBounds (width - 228, footer + 6, 22, 22);
    outputKnob.setBounds (width - 202, footer + 4, 26, 26);
    panKnob.setBounds (width - 172, footer + 4, 26, 26);
}

void LayerRow::mouseDown (const juce::MouseEvent& event)
{
    // The arrow reacts to the press itself, the rest of the header only to a double click.
    if (event.y < headerHeight && event.x < arrowWidth)
        juce::NullCheckedInvocation::invoke (onCollapseToggled);
}

void LayerRow::mouseDoubleClick (const juce::MouseEvent& event)
{
    // Leaves out the arrow, where a double click has already toggled twice through mouseDown(); a
    // third time would leave the row in the wrong state.
    if (event.y < headerHeight && event.x >= arrowWidth)
        juce::NullCheckedInvocation::invoke (onCollapseToggled);
}

void LayerRow::updateMeters()
{
    const auto& meters = processor.getMeters();
    // The peaks are read by the layer's index on each call and passed on as they are.
    inputMeter.setLevel (meters.layerInputPeaks[(size_t) layer].load());
    outputMeter.setLevel (meters.layerOutputPeaks[(size_t) layer].load());
}

//==============================================================================
void LayerRow::paint (juce::Graphics& g)
{
    // A repaint that lies wholly in the footer, where the meters are, skips the frame and with it
    // the costly drawing behind the strip.
    if (g.getClipBounds().getY() < getFooter().getY())
        paintFrame (g);

    paintFooter (g);
}

void LayerRow::paintFrame (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    const auto header = area.withHeight ((float) headerHeight);
    const auto stripArea = getLocalBounds().withTrimmedTop (headerHeight).withTrimmedBottom (footerHeight);

    // The order matters: first what shines through, then a half-transparent dark layer over it,
    // then the light film over the whole row. A collapsed row has no strip area and needs only the
    // film.
    if (! collapsed)
    {
        juce::NullCheckedInvocation::invoke (paintGlass, g, *this, stripArea);
        g.setColour (juce::Colour (0x800f1116));
        g.fillRect (stripArea);
    }

    g.setColour (juce::Colour (0x1affffff));
    g.fillRoundedRectangle (area, corner);

    juce::Path headerShape;
    // Only the upper corners are round, so that the header meets the strip with a straight edge;
    // the footer does the same with its lower ones.
    headerShape.addRoundedRectangle (
        header.getX(), header.getY(), header.getWidth(), header.getHeight(), corner, corner, true, true, false, false);
    g.setColour (bandColour);
    g.fillPath (headerShape);
    g.setColour (juce::Colour (0x1affffff));
    // A light line near the top and a dark one at the bottom give the header its raised edge. The
    // upper one is shortened by the corner radius to stay off the curves.
    g.fillRect (header.reduced (corner, 0.0f).withY (1.0f).withHeight (1.0f));
    g.setColour (juce::Colour (0x99000000));
    g.fillRect (header.reduced (4.0f, 0.0f).removeFromBottom (1.0f));

    const float centre = header.getCentreY();
    juce::Path arrow;

    // Points right when collapsed and down when open. Both shapes lie between x = 6 and 14, inside
    // the 20 pixels that take a single click.
    if (collapsed)
        arrow.addTriangle (8.0f, centre - 4.0f, 8.0f, centre + 4.0f, 12.0f, centre);
    else
        arrow.addTriangle (6.0f, centre - 2.0f, 14.0f, centre - 2.0f, 10.0f, centre + 2.0f);

    g.setColour (juce::Colours::white.withAlpha (0.75f));
    g.fillPath (arrow);

    g.setColour (juce::Colours::white);
    g.setFont (theme.getRegularFont12());
    // Layers count from 0 in the code and from 1 on screen, so layer 0 reads "LAYER 1". The text
    // starts at 24, clear of the arrow.
    g.drawText ("LAYER " + juce::String (layer + 1), header.withTrimmedLeft (24.0f), juce::Justification::centredLeft, true);
}

void LayerRow::paintFooter (juce::Graphics& g)
{
    const auto footer = getFooter();

    juce::Path shape;
    shape.addRoundedRectangle ((float) footer.getX(),
                               (float) footer.getY(),
                               (float) footer.getWidth(),
                               (float) footer.getHeight(),
                               corner,
                               corner,
                               false,
                               false,
                               true,
                               true);
    g.setColour (bandColour);
    g.fillPath (shape);
    g.setColour (juce::Colour (0x1affffff));
    g.fillRect (footer.reduced (margin, 0).withHeight (1));
    g.setColour (theme.getPaletteColour (DesignSystem::themeAccent).withAlpha (0.3f));
    // The outline goes round the whole row and is drawn last, over header and footer. Moving it in
    // by half a pixel keeps the line of one pixel inside the bounds and sharp.
    g.drawRoundedRectangle (getLocalBounds().toFloat().reduced (0.5f), corner, 1.0f);

    const auto content = footer.reduced (margin, 0);
    g.setColour (juce::Colours::white.withAlpha (0.9f));
    g.setFont (theme.getRegularFont12());
    // The label takes x = 8 to 38, which leaves 4 pixels before the meter at 42; "OUT" is its
    // mirror image on the right.
    g.drawText ("IN", content.withWidth (labelWidth), juce::Justification::centredLeft, false);
    g.drawText ("OUT", content.withTrimmedLeft (content.getWidth() - labelWidth), juce::Justification::centredRight, false);
}

} // namespace halcyne
