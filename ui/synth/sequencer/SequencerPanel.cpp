// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/sequencer/SequencerPanel.h"

#include "ui/synth/sequencer/SequencerStyle.h"

namespace halcyne
{

// Makes one page through the maker registered for its kind and shows it over a rounded frame. The
// slots are static and start as null, so the registration objects of the pages can fill them
// during start-up in any order.
RegisteredSequencerPage::Maker& RegisteredSequencerPage::makerOf (SequencerPageKind kind) noexcept
{
    static Maker sequencer = nullptr, ziduraze = nullptr;
    return kind == SequencerPageKind::ziduraze ? ziduraze : sequencer;
}

SequencerPanel::SequencerPanel (SequencerPageContext contextToUse, SequencerPageKind kindToShow)
    : context (std::move (contextToUse)), kind (kindToShow)
{
    // Hands over the member, since contextToUse has been moved from. Without a registered maker
    // the page stays null and only the frame shows.
    if (const auto make = RegisteredSequencerPage::makerOf (kind))
        addAndMakeVisible (*(page = make (context)));
}

void SequencerPanel::paint (juce::Graphics& g)
{
    constexpr float corner = 6.0f;
    const auto bounds = getLocalBounds().toFloat();
    g.setColour (sequencerStyle::background);
    g.fillRoundedRectangle (bounds, corner);
    g.setColour (sequencerStyle::outline);
    g.drawRoundedRectangle (bounds.reduced (0.5f), corner, 1.0f);
}

void SequencerPanel::resized()
{
    if (page != nullptr)
        page->setBounds (getLocalBounds());
}

} // namespace halcyne
