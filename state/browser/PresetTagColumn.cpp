// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetTagColumn.h"

#include "state/PresetCatalogue.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

// Offers the edition's tags as keys under group headings. The keys are made once, from
// allPresetTags(); show() and mark() find theirs by the text on the key, ignoring case, and a
// click only reports its tag.
PresetTagColumn::PresetTagColumn (DesignSystem& t, Edition e) : PresetFilterColumn (t), edition (e)
{
    for (const auto& tag : allPresetTags (edition))
    {
        auto& key = addKey (tag, theme.getPaletteColour (DesignSystem::themeAccent));
        key.onClick = [this, tag] { juce::NullCheckedInvocation::invoke (onTagClicked, tag); };
        tags.push_back (&key);
    }
}

void PresetTagColumn::setSaving()
{
    saving = true;
    resized();
}

void PresetTagColumn::show (const juce::StringArray& chosen)
{
    for (auto* key : tags)
        key->setToggleState (chosen.contains (key->getButtonText(), true), juce::dontSendNotification);
}

void PresetTagColumn::mark (const juce::StringArray& present)
{
    for (auto* key : tags)
        key->setMarked (present.contains (key->getButtonText(), true));
}

int PresetTagColumn::arrange (int width, int)
{
    constexpr int keyHeight = 22, gap = 4, headingHeight = 16, groupGap = 6;
    const auto font = theme.getRegularFont12();

    addTitle (saving ? "TAGS  -  CLICK TO SET" : "TAGS", 0);
    // One iterator runs through the keys across all groups, so allPresetTags() has to list the
    // tags in the order of presetTagGroups().
    auto key = tags.begin();
    int y = titleHeight;

    for (const auto& group : presetTagGroups (edition))
    {
        addHeading (group.name, { 0, y, width, 14 });
        y += headingHeight;
        int x = 0;

        for (const auto& tag : group.tags)
        {
            const int textWidth = (int) std::ceil (juce::GlyphArrangement::getStringWidth (font, tag));
            const int keyWidth = juce::jmin (textWidth + 22, width);

            // In a width of 200, keys of 90 go to 0 and 94; a third would end at 278 and so wraps.
            // The first key of a row never wraps, however wide.
            if (x > 0 && x + keyWidth > width)
            {
                x = 0;
                y += keyHeight + gap;
            }

            (*key)->setBounds (x, y, keyWidth, keyHeight);
            (*key++)->setTextHeight (12.0f);
            x += keyWidth + gap;
        }

        y += keyHeight + gap + groupGap;
    }

    // Takes back the spacing after the last group, so that the height ends at its last key.
    return y - groupGap - gap;
}

} // namespace halcyne
