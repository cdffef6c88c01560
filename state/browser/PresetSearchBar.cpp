// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetSearchBar.h"

#include "state/browser/PresetBrowserStyle.h"

namespace halcyne
{

namespace
{
// Narrows and orders the list of presets. Typing stores the trimmed text at once, but onChange
// waits for a pause; choosing an order writes the static PresetManager::presetSortMode and calls
// onChange right away. The owner then asks finds() about each entry. An order has two wordings,
// which are looked up by its number, so the table has to follow the values of PresetOrder.
struct OrderName
{
    const char* inMenu;
    const char* onButton;
};

/** By PresetOrder. */
constexpr std::array<OrderName, 4> orderNames { { { "Name A-Z", "SORT  A-Z" },
                                                  { "Name Z-A", "SORT  Z-A" },
                                                  { "Newest first", "SORT  NEWEST" },
                                                  { "Oldest first", "SORT  OLDEST" } } };

bool isFoundIn (const PresetEntry& entry, const juce::String& text)
{
    const auto hasText = [&] (const juce::String& other) { return other.containsIgnoreCase (text); };
    return hasText (entry.name) || hasText (entry.notes) || hasText (entry.author)
           || std::any_of (entry.tags.begin(), entry.tags.end(), hasText);
}
} // namespace

PresetSearchBar::PresetSearchBar (DesignSystem& theme)
    : typingPause (
        [this] {
            // The timer repeats, so without this onChange would be called every 200 ms.
            typingPause.stopTimer();
            juce::NullCheckedInvocation::invoke (onChange);
        })
{
    styleBrowserField (search, theme, "Search presets, notes and tags...");
    search.onTextChange = [this] {
        constexpr int pauseMilliseconds = 200;
        text = search.getText().trim();
        // Starting again resets the countdown: three letters typed 100 ms apart cause one
        // onChange, 200 ms after the last.
        typingPause.startTimer (pauseMilliseconds);
    };
    search.onReturnKey = [this] { juce::NullCheckedInvocation::invoke (onReturnKey); };
    search.onEscapeKey = [this] { juce::NullCheckedInvocation::invoke (onEscapeKey); };
    addAndMakeVisible (search);

    styleBrowserKey (order, theme);
    order.onClick = [this] { showOrderMenu(); };
    addAndMakeVisible (order);
    showOrder();
}

bool PresetSearchBar::finds (const PresetEntry& entry) const
{
    constexpr int minLength = 3;
    // "ba" lets every entry through, "bas" is the first text that is searched for.
    return text.length() < minLength || isFoundIn (entry, text);
}

void PresetSearchBar::showOrderMenu()
{
    juce::PopupMenu menu;

    // The ids begin at 1, because the menu reports 0 when it is dismissed; hence the chosen - 1
    // below.
    for (int i = 0; i < (int) orderNames.size(); ++i)
        menu.addItem (i + 1, orderNames[(size_t) i].inMenu, true, i == (int) PresetManager::presetSortMode.load());

    // The menu returns at once and answers later, when this bar may have been deleted. The
    // SafePointer is null by then.
    menu.showMenuAsync (juce::PopupMenu::Options().withTargetComponent (order),
                        [safeThis = SafePointer (this)] (int chosen) {
                            if (chosen == 0 || safeThis == nullptr)
                                return;

                            PresetManager::presetSortMode = (PresetOrder) (chosen - 1);
                            safeThis->showOrder();
                            juce::NullCheckedInvocation::invoke (safeThis->onChange);
                        });
}

void PresetSearchBar::showOrder()
{
    order.setButtonText (orderNames[(size_t) PresetManager::presetSortMode.load()].onButton);
}

void PresetSearchBar::resized()
{
    constexpr int orderWidth = 140, gap = 16;
    auto area = getLocalBounds();
    order.setBounds (area.removeFromRight (orderWidth));
    search.setBounds (area.withTrimmedRight (gap));
}

} // namespace halcyne
