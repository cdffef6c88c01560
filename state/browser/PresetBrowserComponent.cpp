// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetBrowserComponent.h"

#include "state/PresetManager.h"
#include "ui/editor/DesignSystem.h"

namespace halcyne
{

PresetBrowserComponent::PresetBrowserComponent (PresetManager& p, DesignSystem& t) : presets (p), theme (t)
{
    setWantsKeyboardFocus (true);
}

PresetBrowserComponent::~PresetBrowserComponent() = default;

void PresetBrowserComponent::setSaveMode() {}

void PresetBrowserComponent::rebuildPresetRows (bool)
{
    presets.getSortedPresetIndices (presets.getFilter().category);
}

void PresetBrowserComponent::refreshRowHighlights() {}

juce::Rectangle<int> PresetBrowserComponent::getPanelBounds() const
{
    return getLocalBounds().withSizeKeepingCentre (juce::jmin (getWidth() - 40, 1280), juce::jmin (getHeight() - 20, 820));
}

void PresetBrowserComponent::paint (juce::Graphics& g)
{
    g.fillAll (juce::Colour (0x80000000));
    g.setColour (theme.getPaletteColour (DesignSystem::lightSurface));
    g.fillRoundedRectangle (getPanelBounds().toFloat(), 10.0f);
}

void PresetBrowserComponent::mouseDown (const juce::MouseEvent& event)
{
    if (! getPanelBounds().contains (event.getPosition()))
        juce::NullCheckedInvocation::invoke (onClose);
}

bool PresetBrowserComponent::keyPressed (const juce::KeyPress& key)
{
    if (key != juce::KeyPress::escapeKey)
        return false;

    juce::NullCheckedInvocation::invoke (onClose);
    return true;
}

} // namespace halcyne
