// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/editor/Typefaces.h"

#include "resources/Resources.h"

namespace halcyne
{

namespace
{
// Loads two compiled-in fonts and installs a default look that hands them out through find() for
// fonts that name no family of their own.
juce::Typeface::Ptr load (std::string_view fileName)
{
    const auto file = resources::find (fileName);
    jassert (file);
    return juce::Typeface::createSystemTypefaceFor (file.data, file.size);
}
} // namespace

Typefaces::Typefaces() : regular (load ("Inter-Regular.otf")), medium (load ("Inter-Medium.otf"))
{
    juce::LookAndFeel::setDefaultLookAndFeel (&defaultLook);
    // Typefaces cached before would be used again without a question to the new look.
    juce::Typeface::clearTypefaceCache();
}

Typefaces::~Typefaces()
{
    // The look is a member, so it is withdrawn before it is destroyed.
    juce::LookAndFeel::setDefaultLookAndFeel (nullptr);
    juce::Typeface::clearTypefaceCache();
}

juce::Typeface::Ptr Typefaces::find (const juce::Font& font) const
{
    if (font.getTypefaceName() != juce::Font::getDefaultSansSerifFontName())
        return juce::Font::getDefaultTypefaceForFont (font);

    return font.isBold() ? medium : regular;
}

} // namespace halcyne
