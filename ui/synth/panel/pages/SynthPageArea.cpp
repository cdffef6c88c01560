// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/pages/SynthPageArea.h"

#include "theme/synth/SynthIconButtons.h"

namespace halcyne
{

// Runs the row of tab keys and decides which page is in front. A static table describes the tabs,
// and the constructor makes a key and a page from each row. Clicks and oscillator changes only set
// the current page in the shared context and ask the panel to refresh; refresh() then checks that
// page against the oscillator's mode and updates keys and pages. Place and visibility are
// separate: place() sets bounds for all tabs, hidden ones too.
struct SynthPageArea::Description
{
    SynthPageId id;
    const char* text; // nullptr: the keyboard
    int slot;
    std::vector<OscMode> modes {}; // none: all
    int lift = 0;                  // pixels above the other pages
};

// The rows must be in the order of the SynthPageId values, because tabs are looked up with the id
// as index. Tabs may share a slot only if no mode has both: slot 3 serves WARP, GRAINS, PARTIALS
// and EXCITER, one for each mode.
const SynthPageArea::Description SynthPageArea::descriptions[] {
    { SynthPageId::mixer, "MIXER", 2 },
    { SynthPageId::warp, "WARP", 3, { OscMode::wavetable } },
    { SynthPageId::grit, "GRIT", 4, { OscMode::wavetable } },
    { SynthPageId::grains, "GRAINS", 3, { OscMode::granular } },
    { SynthPageId::partials, "PARTIALS", 3, { OscMode::partials } },
    { SynthPageId::process, "PROCESS", 4, { OscMode::granular, OscMode::partials } },
    { SynthPageId::keyZone, nullptr, 5, {}, 11 },
    { SynthPageId::presets, "PRESETS", 6, {}, 12 },
    { SynthPageId::exciter, "EXCITER", 3, { OscMode::modal } },
    { SynthPageId::resonator, "RES", 4, { OscMode::modal } },
};

namespace
{
/** The first two of the seven belong to the display's own switches. */
juce::Rectangle<float> getSlot (int slot)
{
    // Slots from 1 on are 63.5 apart and 54 wide: slot 2 starts at 1250 and slot 3 at 1313.5. The
    // gap of 9.5 is the same after the wider slot 0.
    constexpr float top = 312.0f, height = 24.0f;
    return slot == 0 ? juce::Rectangle (1129.0f, top, 48.0f, height)
                     : juce::Rectangle (1186.5f + 63.5f * (float) (slot - 1), top, 54.0f, height);
}

bool isRemembered (SynthPageId id)
{
    // Compares by the order of the enum, so where a new id is inserted decides whether oscillators
    // remember it.
    return id <= SynthPageId::process;
}
} // namespace

SynthPageArea::SynthPageArea (SynthPanelContext& c, SynthControlSet& set, const LayoutControls& layout, juce::Component& panel)
    : context (c), displaySwitches { layout.findAll ("synth_wd_2d3d"), layout.findAll ("synth_wd_oscsum") }
{
    for (const auto& description : descriptions)
    {
        tabs.push_back ({ description, addTab (set, description), makeSynthPage (description.id, context) });
        // Added hidden, as refresh() decides what is visible. The mixer has no page, and JUCE
        // ignores a null child here.
        panel.addChildComponent (tabs.back().page.get());
    }
}

juce::Button& SynthPageArea::addTab (SynthControlSet& set, const Description& description)
{
    auto& key = description.text != nullptr ? (juce::Button&) set.addKey (description.text, {}) : set.add<SynthKeyIconButton>();
    // Set here for both kinds of key, which is why addKey above gets an empty action. The id is
    // copied, so the action doesn't depend on the description.
    key.onClick = [this, id = description.id] { showTab (id); };
    return key;
}

bool SynthPageArea::exists (SynthPageId id) const
{
    const auto& modes = tabs[(size_t) id].description.modes;
    return modes.empty() || std::ranges::count (modes, context.getSelectedMode()) > 0;
}

void SynthPageArea::showTab (SynthPageId id)
{
    context.currentPage = id;

    if (isRemembered (id))
        rememberedPages[(size_t) context.selectedOscillator] = id;

    // The page prepares its contents before the panel refresh below brings it to the front.
    if (const auto& page = tabs[(size_t) id].page)
        page->opened();

    context.refreshPanel();
}

void SynthPageArea::selectOscillator (int oscillator)
{
    if (! juce::isPositiveAndBelow (oscillator, numSynthOscillators) || oscillator == context.selectedOscillator)
        return;

    context.selectedOscillator = oscillator;

    // Pages that aren't remembered stay in front across the change, such as PRESETS. Otherwise the
    // new oscillator's own last page returns, and either falls back to the mixer if the new mode
    // lacks it.
    const auto wanted = isRemembered (context.currentPage) ? rememberedPages[(size_t) oscillator] : context.currentPage;
    context.currentPage = exists (wanted) ? wanted : SynthPageId::mixer;
    context.refreshPanel();
}

void SynthPageArea::refresh()
{
    // The mode can change while one of its pages is open. The remembered page is reset too, or
    // coming back to this oscillator would ask for the lost page again.
    if (! exists (context.currentPage))
        context.currentPage = rememberedPages[(size_t) context.selectedOscillator] = SynthPageId::mixer;

    for (const auto& [description, key, page] : tabs)
    {
        const bool isInFront = description.id == context.currentPage;
        key.setVisible (exists (description.id));
        key.setToggleState (isInFront, juce::dontSendNotification);

        if (page == nullptr)
            continue;

        // Refreshed before it is made visible, so it doesn't appear with old values. Pages behind
        // it are not refreshed at all.
        if (isInFront)
            page->refresh();

        page->setVisible (isInFront);
    }

    for (const auto& switches : displaySwitches)
        for (auto* key : switches)
            key->setVisible (context.getSelectedMode() == OscMode::wavetable);
}

void SynthPageArea::place (synthPanel::Scale scale) const
{
    // The display switches take slots 0 and 1, in the order of the array; the tabs start at slot
    // 2.
    for (size_t slot = 0; slot < displaySwitches.size(); ++slot)
        for (auto* key : displaySwitches[slot])
            key->setBounds (scale (getSlot ((int) slot)));

    for (const auto& [description, key, page] : tabs)
    {
        key.setBounds (scale (getSlot (description.slot)));

        // The lift is applied after scaling, so it stays the same number of pixels at every panel
        // size.
        if (page != nullptr)
            page->setBounds (scale (synthPanel::pageArea).translated (0, -description.lift));
    }
}

} // namespace halcyne
