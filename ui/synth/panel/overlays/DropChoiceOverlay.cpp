// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/overlays/DropChoiceOverlay.h"

#include "ui/synth/panel/overlays/InSight.h"

namespace halcyne
{

namespace
{
// Covers the panel with a dimmed layer and a card, and hands one answer to onChoice: the chosen
// target together with both trim flags, or nothing when cancelled. The trim keys only hold a
// toggle state, which is read when an answer is pressed, so they can be switched back and forth
// until then. Nothing here hides or deletes the overlay; that is left to whoever set onChoice.
// resized() works out cardArea, which paint() draws and mouseDown() tests against.
constexpr int titleHeight = 42;
}

// The keys are references that controls hands back, so controls has to be declared before them in
// the class: members are initialised in that order, whatever the order of this list.
DropChoiceOverlay::DropChoiceOverlay (SynthPanelContext& context)
    : controls (context, *this),
      grainsKey (addAnswer ("GRAINS", DropChoice::As::grains)),
      partialsKey (addAnswer ("PARTIALS", DropChoice::As::partials)),
      wavetableKey (addAnswer ("WAVETABLE", DropChoice::As::wavetable)),
      trimStartKey (addTrimKey ("TRIM START", "Remove silence (below -60 dB of peak) from the START of the sample before import")),
      trimTailKey (addTrimKey ("TRIM TAIL",
                               "Remove silence (below -60 dB of peak) from the END of the sample before import "
                               "(leave OFF for loops - trimming the tail changes their length and BPM)")),
      cancelKey (controls.addKey (
          "X", [this] { cancel(); }, "Cancel - don't load the dropped sample"))
{
    setWantsKeyboardFocus (true);
}

juce::TextButton& DropChoiceOverlay::addAnswer (const char* text, DropChoice::As as)
{
    return controls.addKey (text, [this, as] {
        juce::NullCheckedInvocation::invoke (onChoice, DropChoice { as, { trimStartKey.getToggleState(), trimTailKey.getToggleState() } });
    });
}

juce::TextButton& DropChoiceOverlay::addTrimKey (const char* text, const char* tooltip)
{
    // A press does nothing by itself, hence the empty function.
    auto& key = controls.addKey (
        text, [] {}, tooltip);
    key.setClickingTogglesState (true);
    return key;
}

void DropChoiceOverlay::paint (juce::Graphics& g)
{
    constexpr float corner = 10.0f;
    const auto card = cardArea.toFloat();

    g.fillAll (juce::Colour (0x8c000000));
    g.setColour (juce::Colour (0xff1b2130));
    g.fillRoundedRectangle (card, corner);
    g.setColour (juce::Colour (0xff3a4560));
    g.drawRoundedRectangle (card, corner, 1.5f);
    g.setColour (juce::Colour (0xebffffff));
    g.setFont (synthPanel::makeBoldFont (15.0f));
    g.drawText ("Convert dropped sample to:", card.withHeight (titleHeight), juce::Justification::centred, false);
}

void DropChoiceOverlay::resized()
{
    constexpr int answerWidth = 117, trimWidth = 183;
    cardArea = moveIntoSight (getLocalBounds().withSizeKeepingCentre (420, 158), *this);
    auto area = cardArea.reduced (20).withTrimmedTop (titleHeight);
    // Inside the card of 420 x 158 there are 380 x 76 left: 44 for the answers, 24 for the trim
    // keys and 8 between them.
    auto answers = area.removeFromTop (44), trims = area.removeFromBottom (24);

    grainsKey.setBounds (answers.removeFromLeft (answerWidth));
    wavetableKey.setBounds (answers.removeFromRight (answerWidth));
    // Centred in what the outer two have left, so it has to come after them: 380 - 2 * 117 = 146,
    // which leaves about 14 on either side.
    partialsKey.setBounds (answers.withSizeKeepingCentre (answerWidth, answers.getHeight()));
    trimStartKey.setBounds (trims.removeFromLeft (trimWidth));
    trimTailKey.setBounds (trims.removeFromRight (trimWidth));
    cancelKey.setBounds (cardArea.getRight() - 30, cardArea.getY() + 8, 22, 22);
}

void DropChoiceOverlay::mouseDown (const juce::MouseEvent& event)
{
    // A click on the card that misses the keys must not throw the sample away.
    if (! cardArea.contains (event.getPosition()))
        cancel();
}

bool DropChoiceOverlay::keyPressed (const juce::KeyPress& key)
{
    if (key != juce::KeyPress::escapeKey)
        return false;

    cancel();
    return true;
}

} // namespace halcyne
