// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "theme/MenuLook.h"

namespace halcyne
{

/** The framework's default look for as long as there is a theme; all themes share one.

    It draws what was given no theme, such as menus, and the framework asks it for the typeface of every font that names
    none. So texts are set in the compiled-in typefaces wherever they stand, and are equally wide on every machine.
*/
class DefaultLook final : public MenuLook
{
public:
    DefaultLook();
    ~DefaultLook() override;

    /** For everything that the framework draws by itself. */
    static ColourScheme getColours();

    /** The medium weight stands for bold. Fonts of other families come from the system. */
    juce::Typeface::Ptr getTypefaceForFont (const juce::Font&) override;
    juce::Font getPopupMenuFont() override;

    const juce::Typeface::Ptr regular, medium;
};

} // namespace halcyne
