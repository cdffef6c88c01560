// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetRowButtons.h"

namespace halcyne
{

// Lays a star and a dustbin over a row. Both buttons report whatever index show() stored last, so
// show() has to run again whenever the row's entry, its favourite flag or the hover changes.
PresetRowButtons::PresetRowButtons()
{
    setInterceptsMouseClicks (false, true);
    addAndMakeVisible (favourite);
    addChildComponent (trash);
    favourite.setTooltip ("Favourite");
    trash.setTooltip ("Delete this preset");

    favourite.onClick = [this] { juce::NullCheckedInvocation::invoke (onFavouriteClicked, entryIndex); };
    trash.onClick = [this] { juce::NullCheckedInvocation::invoke (onDeleteClicked, entryIndex); };

    for (auto* button : { static_cast<juce::Button*> (&favourite), static_cast<juce::Button*> (&trash) })
        button->setWantsKeyboardFocus (false);
}

void PresetRowButtons::show (const PresetEntry* entry, int index, bool hovered, bool lit)
{
    entryIndex = index;
    favourite.setVisible (entry != nullptr);
    favourite.setToggleState (entry != nullptr && entry->favourite, juce::dontSendNotification);
    favourite.setOnAccent (lit);
    // The null test comes first, so that isFactory is only read from an entry that exists.
    trash.setVisible (entry != nullptr && hovered && ! entry->isFactory);
}

void PresetRowButtons::resized()
{
    // Of the 60 pixels at the right edge 10 stay empty, 28 go to the star and the remaining 22 to
    // the dustbin.
    auto area = getLocalBounds().removeFromRight (width).withTrimmedRight (10);
    favourite.setBounds (area.removeFromRight (28));
    trash.setBounds (area);
}

} // namespace halcyne
