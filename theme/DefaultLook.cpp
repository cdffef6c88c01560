// SPDX-License-Identifier: AGPL-3.0-or-later
#include "theme/DefaultLook.h"

#include "resources/Resources.h"

namespace halcyne
{

namespace
{
juce::Typeface::Ptr loadTypeface (std::string_view fileName)
{
    const auto file = resources::find (fileName);
    jassert (file);
    return juce::Typeface::createSystemTypefaceFor (file.data, file.size);
}
} // namespace

DefaultLook::DefaultLook()
    : MenuLook (getColours()), regular (loadTypeface ("Inter-Regular.otf")), medium (loadTypeface ("Inter-Medium.otf"))
{
    // Typefaces that were cached earlier came from another look, so the cache is emptied for fonts
    // to be resolved again through this one.
    setDefaultLookAndFeel (this);
    juce::Typeface::clearTypefaceCache();
}

DefaultLook::~DefaultLook()
{
    // The framework must let go of this look before its members are destroyed, and the cache must
    // not keep handing out its typefaces.
    setDefaultLookAndFeel (nullptr);
    juce::Typeface::clearTypefaceCache();
}

juce::LookAndFeel_V4::ColourScheme DefaultLook::getColours()
{
    constexpr juce::uint32 window = 0xff1a1e2e, field = 0xff232839, menu = 0xff1f2435, outline = 0xff465068,
                           text = 0xffffffff, fill = 0xff13ad9a, selectedText = 0xffffffff, selection = 0xff0f7f73,
                           menuText = 0xffd8dce0;
    // The order is fixed by the framework's ColourScheme, which takes the colours by position.
    return { window, field, menu, outline, text, fill, selectedText, selection, menuText };
}

juce::Typeface::Ptr DefaultLook::getTypefaceForFont (const juce::Font& font)
{
    // A font that names no family carries this placeholder as its name.
    if (font.getTypefaceName() != juce::Font::getDefaultSansSerifFontName())
        return juce::Font::getDefaultTypefaceForFont (font);

    return font.isBold() ? medium : regular;
}

juce::Font DefaultLook::getPopupMenuFont()
{
    return juce::FontOptions (medium).withHeight (15.0f);
}

} // namespace halcyne
