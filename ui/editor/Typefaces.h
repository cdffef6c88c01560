// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** The compiled-in typefaces, shared by all themes.

    While there is one, texts in a font that names no typeface are set in these too, wherever they stand, so that they
    are equally wide on every machine.
*/
class Typefaces
{
public:
    Typefaces();
    ~Typefaces();

    /** The medium weight stands for bold. Fonts of other families come from the system. */
    juce::Typeface::Ptr find (const juce::Font&) const;

    const juce::Typeface::Ptr regular, medium;

private:
    /** The framework asks its default look for the typeface of every font. */
    struct DefaultLook final : juce::LookAndFeel_V4
    {
        explicit DefaultLook (const Typefaces& t) : typefaces (t) {}
        juce::Typeface::Ptr getTypefaceForFont (const juce::Font& font) override { return typefaces.find (font); }

        const Typefaces& typefaces;
    };

    DefaultLook defaultLook { *this };
};

} // namespace halcyne
