// SPDX-License-Identifier: AGPL-3.0-or-later
#include "modulation/ui/ModulationInspectorComponent.h"

#include "modulation/ui/LiveRoute.h"
#include "modulation/ui/ModulationClipboard.h"
#include "theme/ControlStyles.h"

namespace halcyne
{

namespace
{
// Shows the routes into one target as a stack of rows, with buttons to copy and paste them and a
// box to add a source. Edits go to the engine first and are then reported through onRoutesChanged;
// showRoutes() brings the rows in line with the engine's routes. It rebuilds them only when their
// sources or via parts no longer match, and otherwise refreshes them in place. A press outside or
// the escape key closes the popup through onClose.
constexpr int headerHeight = 28, firstRowTop = 32, footerHeight = 36, emptyHeight = 48;
constexpr float corner = 6.0f;
} // namespace

ModulationInspectorComponent::ModulationInspectorComponent (ModulationEngine& e, DesignSystem& t, const Target& targetToShow)
    : engine (e), theme (t), target (targetToShow)
{
    setLookAndFeel (&theme);
    setWantsKeyboardFocus (true);

    addHeaderButton (copyButton, [this] { modulationClipboard::copy (engine, target.slot); });
    addHeaderButton (pasteButton,
                     [this] {
                         if (modulationClipboard::paste (engine, target.slot, target.takesVoiceSources))
                             juce::NullCheckedInvocation::invoke (onRoutesChanged);
                     });

    theme.styleLcdComboBox (addSourceBox);
    addSourceBox.onChange = [this] { addChosenSource(); };
    addAndMakeVisible (addSourceBox);

    // Read before the routes are copied: if one changes in between, the next showRoutes() sees a
    // newer version and catches up.
    shownVersion = engine.getRouteChangeCounter();
    rebuildRows (engine.copyRoutes());
    shadow.setOwner (this);

    // Only then, since the press that opens the inspector is still on its way.
    juce::MessageManager::callAsync (
        [inspector = SafePointer (this)] {
            if (inspector != nullptr)
                juce::Desktop::getInstance().addGlobalMouseListener (&inspector->outsidePress);
        });
}

ModulationInspectorComponent::~ModulationInspectorComponent()
{
    // The theme belongs to someone else, so the component lets go of it before it is destroyed.
    setLookAndFeel (nullptr);
}

void ModulationInspectorComponent::addHeaderButton (juce::TextButton& button, std::function<void()> onClick)
{
    setDarkKeyStyle (button, theme.getPaletteColour (DesignSystem::themeAccent), juce::Colour (0xffd0d6de));
    // The button is a member and outlives its own callback, so a reference to it will do. It
    // lights up after the action has run.
    button.onClick = [this, &button, onClick = std::move (onClick)] {
        onClick();
        flash (button);
    };
    addAndMakeVisible (button);
}

void ModulationInspectorComponent::flash (juce::TextButton& button)
{
    constexpr int milliseconds = 220;
    button.setToggleState (true, juce::dontSendNotification);
    // The inspector may be closed within these 220 ms, and its buttons with it, hence the safe
    // pointer.
    juce::Timer::callAfterDelay (milliseconds,
                                 [safeButton = SafePointer (&button)] {
                                     if (safeButton != nullptr)
                                         safeButton->setToggleState (false, juce::dontSendNotification);
                                 });
}

//==============================================================================
void ModulationInspectorComponent::showRoutes (const std::vector<ModulationRoute>& routes, juce::uint32 version)
{
    const bool wasEdited = std::exchange (shownVersion, version) != version;

    // Rows that still match are kept, because a rebuild would delete the very row whose depth or
    // via slider is being dragged.
    if (wasEdited && ! showsTheseRoutes (routes))
        rebuildRows (routes);

    // Rows stand in the order of the target's routes, so one walk pairs them. The index still
    // counts all routes: with slots 3, 7, 3 and target 3, the two rows get the indices 0 and 2.
    auto row = rows.begin();

    for (int i = 0; i < (int) routes.size() && row != rows.end(); ++i)
    {
        const auto& route = routes[(size_t) i];

        if (route.targetSlot != target.slot)
            continue;

        if (wasEdited)
            (*row)->showRoute (route);

        (*row)->showSourceValue (getLiveSourceValue (engine, route, i));
        ++row;
    }
}

/** True when each row only has to bring its controls up to date. */
bool ModulationInspectorComponent::showsTheseRoutes (const std::vector<ModulationRoute>& routes) const
{
    auto row = rows.begin();

    for (const auto& route : routes)
    {
        if (route.targetSlot != target.slot)
            continue;

        // Only whether there is a via counts, as that changes the row's height. A different via
        // source or amount is handled by showRoute().
        const bool hasVia = route.viaKind != ModulationKind::none;

        if (row == rows.end() || (*row)->getSource() != ModulationSourceId { route.sourceKind, route.sourceIndex }
            || (*row)->hasVia() != hasVia)
            return false;

        ++row;
    }

    // Rows left over stand for routes that are gone.
    return row == rows.end();
}

void ModulationInspectorComponent::rebuildRows (const std::vector<ModulationRoute>& routes)
{
    std::vector<ModulationSourceId> sources;
    rows.clear();

    for (const auto& route : routes)
    {
        if (route.targetSlot != target.slot)
            continue;

        auto& row = *rows.emplace_back (std::make_unique<ModulationInspectorRow> (engine, theme, route));
        row.onEdited = [this] { juce::NullCheckedInvocation::invoke (onRoutesChanged); };
        addAndMakeVisible (row);
        sources.push_back (row.getSource());
    }

    fillAddSourceBox (addSourceBox, engine.getEdition(), target.takesVoiceSources, sources);

    // Without rows the height is 32 + 48 + 36 = 116. A plain row and one with a via need 48 + 74 =
    // 122, which makes 190.
    auto bounds = getBounds().withSize (width, firstRowTop + juce::jmax (emptyHeight, getRowsHeight()) + footerHeight);

    // There is no parent yet when the constructor builds the first rows.
    if (const auto* parent = getParentComponent())
        bounds = bounds.constrainedWithin (parent->getLocalBounds().reduced (4));

    setBounds (bounds);
    // setBounds() lays nothing out when the size stays the same, as when one row takes the place
    // of another, yet the new rows need their bounds.
    resized();
    repaint();
}

int ModulationInspectorComponent::getRowsHeight() const
{
    int height = 0;

    for (const auto& row : rows)
        height += row->getPreferredHeight();

    return height;
}

void ModulationInspectorComponent::addChosenSource()
{
    const auto [kind, index] = getChosenSource (addSourceBox);

    // A source can have one route into a slot, since rows find theirs by source and slot.
    if (kind == ModulationKind::none || engine.findRoute (kind, index, target.slot) >= 0)
        return;

    // Starts at half depth and without a via. The row itself appears once showRoutes() finds a
    // route that it has no row for.
    engine.addRoute ({ .sourceKind = kind,
                       .sourceIndex = index,
                       .targetSlot = target.slot,
                       .depth = 0.5f,
                       .bipolar = isBipolarSource (kind, index),
                       .viaIndex = -1 });
    juce::NullCheckedInvocation::invoke (onRoutesChanged);
}

//==============================================================================
void ModulationInspectorComponent::dismiss()
{
    // Put off until the current mouse or key callback has returned, as that still runs inside this
    // object. Taking onClose out also means that a second request, queued before the first was
    // served, finds nothing to call.
    juce::MessageManager::callAsync (
        [inspector = SafePointer (this)] {
            // The function deletes the inspector, and so must not belong to it any more.
            if (inspector != nullptr)
                juce::NullCheckedInvocation::invoke (std::exchange (inspector->onClose, nullptr));
        });
}

void ModulationInspectorComponent::OutsidePress::mouseDown (const juce::MouseEvent& event)
{
    // Menus open outside the inspector's bounds, so a press in one must not close it. The listener
    // hears presses on other components too, whose positions are converted to the inspector's own
    // before the test.
    if (! isMenuOpen() && ! inspector.getLocalBounds().contains (event.getEventRelativeTo (&inspector).getPosition()))
        inspector.dismiss();
}

bool ModulationInspectorComponent::keyPressed (const juce::KeyPress& key)
{
    // Other keys are left for the components further up.
    if (key != juce::KeyPress (juce::KeyPress::escapeKey))
        return false;

    dismiss();
    return true;
}

//==============================================================================
void ModulationInspectorComponent::resized()
{
    copyButton.setBounds (8, 5, 50, 18);
    pasteButton.setBounds (60, 5, 54, 18);
    int y = firstRowTop;

    // Rows differ in height, so each starts where the one before it ends.
    for (const auto& row : rows)
    {
        row->setBounds (0, y, getWidth(), row->getPreferredHeight());
        y = row->getBottom();
    }

    addSourceBox.setBounds (8, y + 4, getWidth() - 16, 22);
}

void ModulationInspectorComponent::paint (juce::Graphics& g)
{
    const auto area = getLocalBounds().toFloat();
    const auto outline = theme.getPaletteColour (DesignSystem::outline);
    const auto surface = theme.getPaletteColour (DesignSystem::lightSurface);

    g.setColour (juce::Colours::black.withAlpha (0.4f)); // the shadow around leaves the corners out
    g.fillRoundedRectangle (area, 0.5f * corner);
    g.setColour (surface.interpolatedWith (juce::Colours::white, 0.2f));
    g.fillRoundedRectangle (area, corner);
    g.setColour (outline);
    g.drawRoundedRectangle (area.reduced (0.5f), corner, 1.0f);
    g.fillRect (8, headerHeight, getWidth() - 16, 1);

    g.setColour (theme.getPaletteColour (DesignSystem::themeAccent));
    g.setFont (theme.getMediumFont14());
    // Starts to the right of the paste button, which ends at 114, and shrinks long names to fit.
    g.drawFittedText (
        target.name.toUpperCase(), 124, 0, getWidth() - 132, headerHeight, juce::Justification::centredRight, 1, 0.72f);

    // A lighter band behind every second row, starting with the second.
    for (size_t i = 1; i < rows.size(); i += 2)
    {
        g.setColour (juce::Colour (0x4df5f8fa));
        g.fillRoundedRectangle (rows[i]->getBounds().reduced (8, 0).toFloat(), 4.0f);
    }

    if (rows.empty())
    {
        g.setColour (theme.getPaletteColour (DesignSystem::offText).withAlpha (0.5f));
        g.setFont (theme.getRegularFont12());
        // Centred in what remains below the box: from 58 down to 116 when there are no rows.
        g.drawText ("No modulation assigned",
                    getLocalBounds().withTop (addSourceBox.getBottom()),
                    juce::Justification::centred);
    }
}

} // namespace halcyne
