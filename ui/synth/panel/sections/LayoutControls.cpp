// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/sections/LayoutControls.h"

#include "ui/synth/panel/sections/PanelLettering.h"
#include "ui/synth/panel/sections/SoloMutePair.h"
#include "ui/synth/panel/sections/WaveSelector.h"

namespace halcyne
{

namespace
{
using Type = SynthPanelLayout::Type;

// Decides which controls followView hides on pages other than the mixer. Unison and detune lack
// the common prefix and are named one by one.
bool isInMixer (const juce::String& id)
{
    return id.startsWith ("synth_mix_") || id == "synth_unison" || id == "synth_detune";
}

juce::Colour findCaptionColour (const juce::String& refPhrase)
{
    if (refPhrase == "MIX NOISE LEVEL" || refPhrase == "NOISE COLOUR")
        return juce::Colour (0xffff6600);

    // The phrases count from 1 and the colours from 0, so "MIX OSC2 LEVEL" takes the second
    // colour.
    for (size_t i = 0; i < synthPanel::oscillatorColours.size(); ++i)
        if (refPhrase == "MIX OSC" + juce::String (i + 1) + " LEVEL")
            return synthPanel::oscillatorColours[i];

    return synthColours::caption;
}

/** The thumb is wider than the track, and keeps half its width from the track's ends. */
void placeFader (juce::Component& fader, juce::Rectangle<int> track, synthPanel::Scale scale)
{
    // A track 20 wide gives 10, and from a width of 24 on the limit of 12 holds.
    fader.getProperties().set ("synth_thumbR", juce::jmin (track.getWidth() / 2, 12));
    // The component is wider than its track by this margin on either side. LevelLamps::findBar
    // subtracts the same margin to get back to the track, so both must change together.
    fader.setBounds (track.expanded (synthPanel::getFaderMargin (scale), 0));
}
} // namespace

// The swap keys are made in the initialiser list, and addSwapKey uses the control set. The member
// set must therefore stay declared before the two keys.
LayoutControls::LayoutControls (SynthPanelContext& c, const SynthPanelLayout& layout, SynthControlSet& s)
    : context (c), set (s), lfoBankSwapTab (addSwapKey (c.lfoBankSwapped)), envBankSwapTab (addSwapKey (c.envBankSwapped))
{
    // Each item refers to its control in the layout instead of copying it, so the layout must live
    // at least as long as this object.
    for (const auto& control : layout.controls)
    {
        // A control of unknown type gets no widget and no item, so findAll doesn't report it
        // either.
        if (auto* widget = build (control))
        {
            setPanelCaption (*widget, control.caption, findCaptionColour (control.refPhrase));
            followView (items.emplace_back (control, *widget));
        }
    }
}

juce::Component* LayoutControls::build (const SynthPanelLayout::Control& control)
{
    const auto& id = control.paramOrKey;

    // clang-format off
    switch (control.type)
    {
        case Type::largeKnob:  return &set.addKnob (id, true);
        case Type::smallKnob:  return &set.addKnob (id);
        case Type::fader:      return &set.addFader (id);
        case Type::selector:   return &addWaveSelector (context, set, id);
        case Type::waveArrows: return &addWaveArrows (context, set, id);
        case Type::ledRow:     return &set.addLedRow (id);
        case Type::arrows:     return &set.addStepper (id);
        case Type::solo:       return &buildSoloPair (id);
        case Type::button:     return &buildButton (control);
        case Type::unknown:    break;
    }
    // clang-format on

    return nullptr;
}

juce::Component& LayoutControls::buildButton (const SynthPanelLayout::Control& control)
{
    const auto& id = control.paramOrKey;
    // A question mark matches exactly one character, so "F? TYPE" fits both "F1 TYPE" and "F2
    // TYPE". Case is ignored.
    const auto isNamed = [&] (const char* pattern) { return control.refPhrase.matchesWildcard (pattern, false); };

    if (isNamed ("F? TYPE") || isNamed ("F? MODEL"))
        return set.addSelector (id);

    // The division's parameter is derived from the key's own: an id ending in "lfo1_sync" leads to
    // one ending in "lfo1_div".
    if (isNamed ("LFO? SYNC") || isNamed ("?ENV SYNC") || isNamed ("ENV? SYNC"))
        return set.addSyncKey (id, id.upToFirstOccurrenceOf ("_sync", false, false) + "_div");

    if (id.matchesWildcard ("synth_f?_fdepth", false))
        return set.addSwitch (id, { "1x", "2x" });

    return set.addSwitch (id, { id.matchesWildcard ("synth_f?_res_comp", false) ? "BASS" : buttonCaptionFor (control.refPhrase) });
}

juce::Component& LayoutControls::buildSoloPair (const juce::String& id)
{
    const SoloMute channel (context.parameters, id);
    auto& pair = set.add<SoloMutePair> (channel);
    set.repaintOnChange (pair, [channel] { return std::pair (channel.isSoloed(), channel.isMuted()); });
    return pair;
}

/** The key names the bank that it leads to. */
juce::TextButton& LayoutControls::addSwapKey (bool& isSwapped)
{
    // The key is made without text, which the follower below supplies. Both lambdas hold a
    // reference to the flag in the context, so that must outlive them.
    auto& key = set.addKey ({}, [&isSwapped] { isSwapped = ! isSwapped; });
    set.follow ([&key, &isSwapped] { key.setButtonText (isSwapped ? "1-2" : "3-4"); });
    return key;
}

// The lambdas copy the item. A reference into items would dangle as soon as a later emplace_back
// in the constructor moved the vector's storage.
void LayoutControls::followView (const Item& item)
{
    // A control that belongs to a bank follows that bank alone, even if its parameter is one of
    // the mixer's. One with neither tie gets no visibility rule here.
    if (item.control.swap.region != SynthPanelLayout::alwaysShown)
        set.follow ([this, item] { item.widget.setVisible (isInShownBank (context, item.control.swap)); });
    else if (isInMixer (item.control.paramOrKey))
        set.follow ([this, item] { item.widget.setVisible (context.currentPage == SynthPageId::mixer); });

    // Detuned unison voices spread themselves over the stereo field.
    if (item.control.refPhrase.matchesWildcard ("MIX OSC*PAN", false))
    {
        set.follow ([item, unison = context.parameters["synth_unison"], detune = context.parameters["synth_detune"]] {
            // The voice count is read as a float, and 1.5 separates one voice from two. Only the
            // caption fades; the control itself isn't disabled.
            const bool isSpread = unison.get() > 1.5f && detune.get() > 0.0f;
            setPanelCaption (item.widget, item.control.caption, synthColours::caption.withAlpha (isSpread ? 0.28f : 1.0f));
        });
    }
}

//==============================================================================
std::vector<juce::Component*> LayoutControls::findAll (const juce::String& id) const
{
    // Keeps the order of the layout, on which find relies for its first widget.
    std::vector<juce::Component*> found;

    for (const auto& item : items)
        if (item.control.paramOrKey == id)
            found.push_back (&item.widget);

    return found;
}

juce::Component* LayoutControls::find (const juce::String& id) const
{
    const auto found = findAll (id);
    return found.empty() ? nullptr : found.front();
}

void LayoutControls::place (synthPanel::Scale scale)
{
    for (const auto& [control, widget] : items)
    {
        if (control.type == Type::fader)
            placeFader (widget, scale (control.bounds), scale);
        else
            widget.setBounds (scale (control.bounds));

        if (auto* row = dynamic_cast<SynthLedRow*> (&widget); row != nullptr && control.refPhrase == "ORDER LEDS")
            row->edgeInset = 5.0f * scale.x;
    }

    // The swap keys aren't among the items, so their places are given here, in the layout's units
    // before scaling.
    lfoBankSwapTab.setBounds (scale ({ 380.0f, 16.0f, 54.0f, 26.0f }));
    envBankSwapTab.setBounds (scale ({ 382.0f, 228.0f, 48.0f, 24.0f }));
}

bool isInShownBank (const SynthPanelContext& context, SynthPanelLayout::Swap swap) noexcept
{
    // A control shows when its bank agrees with the flag of its area: one of the second bank needs
    // the flag set, one of the first needs it clear. Any region other than the LFO area goes by
    // the envelopes' flag.
    return swap.region == SynthPanelLayout::alwaysShown
           || swap.isSecondBank == (swap.region == SynthPanelLayout::lfoArea ? context.lfoBankSwapped : context.envBankSwapped);
}

} // namespace halcyne
