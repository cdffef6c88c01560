// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/browser/PresetFilterColumn.h"

#include "state/browser/PresetBrowserStyle.h"
#include "theme/DesignSystem.h"

namespace halcyne
{

/** What scrolls: the keys, and the headings, which it paints. */
class PresetFilterColumn::Content final : public juce::Component
{
public:
    explicit Content (DesignSystem& t) : theme (t) {}

    struct Heading
    {
        juce::String text;
        juce::Rectangle<int> area;
        bool isTitle;
    };

    void paint (juce::Graphics& g) override
    {
        for (const auto& heading : headings)
        {
            g.setFont (theme.getMediumFont (10.5f));
            g.setColour (heading.isTitle ? theme.getPaletteColour (DesignSystem::offText)
                                         : theme.getPaletteColour (DesignSystem::titleText).withAlpha (0.8f));
            g.drawText (heading.text, heading.area, juce::Justification::centredLeft);
        }
    }

    DesignSystem& theme;
    // The keys are owned here. Their addresses stay the same when the vector grows, so derived
    // columns can hold plain pointers to them.
    std::vector<std::unique_ptr<PresetFilterKey>> keys;
    std::vector<Heading> headings;
};

//==============================================================================
PresetFilterColumn::PresetFilterColumn (DesignSystem& t) : theme (t)
{
    // The viewport owns the content and deletes it. It has to be in place before the first addKey,
    // since getContent dereferences and casts it without a check.
    setViewedComponent (new Content (theme));
    setScrollBarsShown (true, false);
    styleBrowserScrollBar (*this);
    setWantsKeyboardFocus (false);
}

PresetFilterColumn::Content& PresetFilterColumn::getContent() const
{
    return *static_cast<Content*> (getViewedComponent());
}

PresetFilterKey& PresetFilterColumn::addKey (const juce::String& text, juce::Colour accent)
{
    auto& keys = getContent().keys;
    keys.push_back (std::make_unique<PresetFilterKey> (text, theme, accent));
    getContent().addAndMakeVisible (*keys.back());
    return *keys.back();
}

void PresetFilterColumn::addTitle (const juce::String& text, int y)
{
    // The column's own width is used because the content gets its new size only after arrange has
    // returned.
    getContent().headings.push_back ({ text, { 0, y, getWidth() - browserScrollBarWidth, 16 }, true });
}

void PresetFilterColumn::addHeading (const juce::String& text, juce::Rectangle<int> area)
{
    getContent().headings.push_back ({ text, area, false });
}

void PresetFilterColumn::resized()
{
    auto& content = getContent();
    // The width of the bar is always set aside, so the keys do not change width when it appears.
    const int width = getWidth() - browserScrollBarWidth;
    // Since arrange adds the headings anew, the old ones would pile up without this.
    content.headings.clear();
    // Keys that need 304 pixels in a column 200 high make the content 304 high, and it scrolls.
    // Shorter ones leave it as high as the view.
    content.setSize (width, juce::jmax (getHeight(), arrange (width, getHeight())));
    // The headings can change while the size stays the same, and setSize alone would not repaint
    // then.
    content.repaint();
    Viewport::resized();
}

} // namespace halcyne
