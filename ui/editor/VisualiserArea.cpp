// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/VisualiserArea.h"

#include "dsp/SampleMath.h"
#include "plugin/GlobalSettings.h"
#include "processor/TransformerProcessor.h"
#include "theme/DesignSystem.h"
#include "theme/ThinCurve.h"
#include "ui/editor/EditionTitle.h"

namespace halcyne
{

namespace
{
// Lays out and paints the top of the editor, where scopes and a visualiser or overlay share the
// space under a row of toggles. The toggles' states are what everything else is derived from: a
// click copies them to the processor's view and the settings, asks the editor for a new size and
// lays out again. layoutVisualiserArea() keeps the result of findLayout() in layout, which
// painting and tick() then read. The editor's timer has to call tick(), which repaints the scopes
// and frees replaced visualisers.
constexpr int fullHeight = 320;
constexpr int toggleBarHeight = 28;
constexpr int labelWidth = 50;
constexpr int titleHeight = 16;
constexpr int resizeCorner = 24; // with some air

const juce::Colour watermarkColour { 0x596a7a8a };
const juce::Colour labelColour { 0xffc8d4e0 };
const juce::Colour scopeLabelColour { 0xff8899aa };
const juce::Colour inputColour { 0xb35588cc };
const juce::Colour outputColour { 0xb355cc88 };
} // namespace

VisualiserArea::VisualiserArea (DesignSystem& themeToUse, TransformerProcessor& processorToShow, GlobalSettings& settingsToUse)
    : theme (themeToUse), processor (processorToShow), settings (settingsToUse)
{
    auto& view = processor.getEditorView();
    const bool hasInput = ! processor.isInstrument();

    // For an instrument both scopes start switched off, whatever the settings say.
    setUpToggle (inButton, hasInput && settings.getVisIn());
    setUpToggle (outButton, hasInput && settings.getVisOut());
    setUpToggle (xfmButton, settings.getVisXfm());
    setUpToggle (nebulaButton, view.showsBackdrop, "Nebula clouds - off shows a slowly rotating photographic backdrop");
    setUpToggle (fullscreenButton, view.fullscreen, "Toggle fullscreen visualiser");

    // Comes after setUpToggle(), which has just made both buttons visible.
    inButton.setVisible (hasInput);
    outButton.setVisible (hasInput);

    // The view takes over the states in effect, which for an instrument may differ from the stored
    // ones.
    view.showsInput = inButton.getToggleState();
    view.showsOutput = outButton.getToggleState();
    view.showsTransformer = xfmButton.getToggleState();

    for (auto* button : { &inButton, &outButton, &xfmButton })
        button->onClick = [this] { toggleClicked(); };

    nebulaButton.onClick = [this] { settings.setBgSpace (nebulaButton.getToggleState()); };
    fullscreenButton.onClick = [this] {
        processor.getEditorView().fullscreen = isFullscreen();
        juce::NullCheckedInvocation::invoke (onSizeWanted);
    };

    setOpaque (true);
}

VisualiserArea::~VisualiserArea() = default;

void VisualiserArea::setUpToggle (juce::Button& button, bool isOn, const juce::String& tooltip)
{
    theme.styleToggleButton (button);
    // Sends no notification, so setting up a button never counts as a choice of the user.
    button.setToggleState (isOn, juce::dontSendNotification);
    button.setTooltip (tooltip);
    addAndMakeVisible (button);
}

void VisualiserArea::toggleClicked()
{
    auto& view = processor.getEditorView();
    view.showsInput = inButton.getToggleState();
    view.showsOutput = outButton.getToggleState();
    view.showsTransformer = xfmButton.getToggleState();

    // An instrument's IN and OUT are forced off. Storing them would replace the saved choice with
    // false.
    if (! processor.isInstrument())
    {
        settings.setVisIn (inButton.getToggleState());
        settings.setVisOut (outButton.getToggleState());
    }

    settings.setVisXfm (xfmButton.getToggleState());

    // Comes before the request for a size: if the listener takes the overlay away here,
    // wantsCompactHeader() can already answer true below.
    if (! showsScopes() && ! xfmButton.getToggleState())
        juce::NullCheckedInvocation::invoke (onAllHidden);

    juce::NullCheckedInvocation::invoke (onSizeWanted);
    // Needed even if the height stays the same and resized() is not called: switching IN off while
    // XFM is on keeps 320 pixels, but gives the visualiser the scopes' half.
    layoutVisualiserArea();
}

void VisualiserArea::toggleFullscreen()
{
    // The notification runs the button's onClick, so a double click on the visualiser takes the
    // same path as a click on the button.
    fullscreenButton.setToggleState (! isFullscreen(), juce::sendNotificationSync);
}

bool VisualiserArea::wantsCompactHeader() const
{
    // An overlay keeps the full height even if all three toggles are off.
    return ! isFullscreen() && ! showsScopes() && ! xfmButton.getToggleState() && overlay == nullptr;
}

int VisualiserArea::getWantedHeight() const
{
    // In fullscreen this still answers 320, so the caller has to ask isFullscreen() too.
    return wantsCompactHeader() ? toggleBarHeight : fullHeight;
}

//==============================================================================
void VisualiserArea::setFocusedVisualiser (std::unique_ptr<TransformerVisualiserPanel> newVisualiser, bool wantsWholeArea)
{
    if (focusedVisualiser != nullptr)
    {
        // The old visualiser is stopped and taken out of the window at once, but kept alive in
        // retired until the next tick().
        focusedVisualiser->stopUpdates();
        removeChildComponent (focusedVisualiser.get());
        retired.push_back (std::move (focusedVisualiser));
    }

    focusedVisualiser = std::move (newVisualiser);
    visualiserWantsWholeArea = wantsWholeArea;

    if (focusedVisualiser != nullptr)
    {
        focusedVisualiser->onDoubleClick = [this] { toggleFullscreen(); };
        // Added invisible; layoutVisualiserArea() decides whether it is to be seen.
        addChildComponent (*focusedVisualiser, 0); // below the toggles
    }

    layoutVisualiserArea();
}

void VisualiserArea::setOverlay (juce::Component* newOverlay)
{
    if (overlay == newOverlay)
        return;

    // Does nothing for nullptr, as when there was no overlay before.
    removeChildComponent (overlay);
    overlay = newOverlay;

    if (overlay != nullptr)
    {
        addAndMakeVisible (*overlay, 0);

        // With all toggles off the overlay would have no place, so XFM goes on. The synchronous
        // notification runs toggleClicked(), which stores that too and already sees the new
        // overlay. With a scope on, XFM may stay off, as findLayout() counts an overlay as a
        // visualiser.
        if (! showsScopes() && ! xfmButton.getToggleState())
            xfmButton.setToggleState (true, juce::sendNotificationSync);
    }

    juce::NullCheckedInvocation::invoke (onSizeWanted);
    layoutVisualiserArea();
}

VisualiserArea::Layout VisualiserArea::findLayout() const
{
    const auto belowToggles = getLocalBounds().withTrimmedTop (toggleBarHeight);
    const auto content =
        isFullscreen() ? belowToggles.reduced (4, 2).withTrimmedBottom (titleHeight) : belowToggles.reduced (8, 4);
    const bool showsVisualiser = xfmButton.getToggleState() || overlay != nullptr;

    // Here nothing is split: what is shown gets the whole content, so scopes and visualiser may
    // lie on top of each other. An empty rectangle stands for what is hidden.
    if (isFullscreen() || visualiserWantsWholeArea || ! showsScopes() || ! showsVisualiser)
        return { showsScopes() ? content : juce::Rectangle<int>(), showsVisualiser ? content : juce::Rectangle<int>() };

    // At a height of 320 the content runs from 32 to 316, which is 284 pixels: the scopes get 32
    // to 174, the visualiser 174 to 316. With an odd height the visualiser has the extra pixel.
    const int half = content.getHeight() / 2;
    return { content.withHeight (half), content.withTrimmedTop (half) };
}

void VisualiserArea::layoutVisualiserArea()
{
    layout = findLayout();

    if (overlay != nullptr)
        overlay->setBounds (isFullscreen() ? layout.visualiser : layout.visualiser.withTrimmedLeft (labelWidth));

    if (focusedVisualiser != nullptr)
    {
        const bool hasLabel = ! isFullscreen() && ! visualiserWantsWholeArea;
        focusedVisualiser->setBounds (hasLabel ? layout.visualiser.withTrimmedLeft (labelWidth) : layout.visualiser);
        // An overlay hides the visualiser without removing it. The bounds are empty while XFM is
        // off.
        focusedVisualiser->setVisible (overlay == nullptr && ! focusedVisualiser->getBounds().isEmpty());
    }

    // The labels and scopes are painted by this component itself, so moving the children does not
    // refresh them.
    repaint();
}

void VisualiserArea::resized()
{
    constexpr int gap = 4;
    constexpr int keyWidth = 50;
    constexpr int iconWidth = 28;
    constexpr int barWidth = 272;
    // The bar is 264 pixels wide inside its margins. Three keys with their gaps take 162 and the
    // two icons 60, so 42 stay free at the right.
    auto bar = getLocalBounds().withHeight (toggleBarHeight).removeFromRight (barWidth).reduced (gap);

    for (auto* key : { &inButton, &outButton, &xfmButton })
    {
        key->setBounds (bar.removeFromLeft (keyWidth));
        bar.removeFromLeft (gap);
    }

    nebulaButton.setBounds (bar.removeFromLeft (iconWidth));
    bar.removeFromLeft (gap);
    fullscreenButton.setBounds (bar.removeFromLeft (iconWidth));
    layoutVisualiserArea();
}

//==============================================================================
void VisualiserArea::tick()
{
    const bool isHeard = processor.getMeters().showsSound();
    // Runs from the editor's timer, not from a callback of a visualiser, so the retired ones can
    // go now.
    retired.clear();

    if (focusedVisualiser != nullptr)
        focusedVisualiser->isResting = theme.isResting;

    // The exchange stands on the left so that it is carried out each time. When sound stops, it
    // returns true once more, and the last repaint shows the flat line; after that both sides are
    // false.
    if (std::exchange (wasHeard, isHeard) || isHeard) // once more for the silence
        repaint (layout.scopes);
}

void VisualiserArea::paint (juce::Graphics& g)
{
    g.fillAll (theme.getPaletteColour (DesignSystem::editorBackground));

    if (isFullscreen())
        return;

    // The compact bar is too low for letters of this size.
    if (processor.isBypassed() && ! wantsCompactHeader())
    {
        g.setColour (watermarkColour);
        g.setFont (theme.getMediumFont (48.0f));
        g.drawText ("BYPASS", getLocalBounds(), juce::Justification::centred, false);
    }

    // The label fills the strip that layoutVisualiserArea() leaves free at the visualiser's left.
    if (! layout.visualiser.isEmpty() && ! visualiserWantsWholeArea)
    {
        g.setColour (labelColour);
        g.setFont (theme.getRegularFont12());
        g.drawText ("XFM", layout.visualiser.withWidth (labelWidth), juce::Justification::centredLeft, false);
    }
}

void VisualiserArea::paintOverChildren (juce::Graphics& g)
{
    // Drawn over the children because the scopes may share the visualiser's place. The test spares
    // reading the samples when only the visualiser has changed.
    if (g.clipRegionIntersects (layout.scopes)) // the visualiser is painted more often
        paintScopes (g);

    if (isFullscreen())
        drawEditionTitle (g,
                          getLocalBounds().removeFromBottom (titleHeight).reduced (resizeCorner, 0).toFloat(),
                          juce::Justification::centredRight,
                          processor.getEdition(),
                          theme.getRegularFont (9.0f),
                          labelColour);
}

void VisualiserArea::paintScopes (juce::Graphics& g) const
{
    const bool showsInput = inButton.getToggleState();
    const bool showsOutput = outButton.getToggleState();
    auto area = layout.scopes;

    // Cut off even if no label is drawn, so the traces begin at the same distance from the edge
    // either way.
    const auto label = area.removeFromLeft (labelWidth);

    if (layout.scopes != layout.visualiser) // whose own labels are there
    {
        g.setColour (scopeLabelColour);
        g.setFont (theme.getRegularFont12());
        g.drawText (showsInput && showsOutput ? "IN/OUT"
                    : showsInput              ? "INPUT"
                                              : "OUTPUT",
                    label,
                    juce::Justification::centredLeft,
                    true);
    }

    if (showsInput)
        paintScope (g, processor.getMeters().input, area.toFloat(), inputColour);

    if (showsOutput)
        paintScope (g, processor.getMeters().output, area.toFloat(), outputColour);
}

void VisualiserArea::paintScope (juce::Graphics& g,
                                 const SignalScope& scope,
                                 juce::Rectangle<float> area,
                                 juce::Colour colour) const
{
    constexpr int numShown = 1024; // the newest of the scope's samples
    constexpr float headroom = 0.85f;
    const int numPoints = (int) area.getWidth();

    if (numPoints < 1)
        return;

    std::array<float, SignalScope::size> samples;
    scope.read (samples);
    // Must come before the path is built: jlimit() only compares, so a NaN would slip through it.
    halcyne::samples::clearNonFinite (samples.data(), SignalScope::size); // a bypassed plug-in passes on whatever comes
    juce::Path trace;
    // A path stores three numbers for each line: a marker, x and y.
    trace.preallocateSpace (3 * numPoints);

    for (int i = 0; i < numPoints; ++i)
    {
        // Picks one sample for each pixel column. At 512 points every second sample is taken, from
        // size - 1024 to size - 2. It multiplies first, as numShown / numPoints alone would be
        // rounded down.
        const float sample = samples[(size_t) (SignalScope::size - numShown + i * numShown / numPoints)];
        // Positive samples go up, so they are subtracted. At a height of 100, a sample of 0.5 lies
        // 42.5 above the centre, and from about 0.59 on the trace is held at the edge.
        const float y = juce::jlimit (area.getY(), area.getBottom(), area.getCentreY() - area.getHeight() * headroom * sample);
        const juce::Point<float> point (area.getX() + (float) i, y);

        if (i == 0)
            trace.startNewSubPath (point);
        else
            trace.lineTo (point);
    }

    g.setColour (colour);
    drawThinCurve (g, trace);
}

} // namespace halcyne
