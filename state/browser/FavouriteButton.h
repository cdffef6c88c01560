// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

/** A star, filled while it is on. */
class FavouriteButton final : public juce::Button
{
public:
    FavouriteButton() : Button ("Favourite") {}

    /** For a row that is filled with the accent. */
    void setOnAccent (bool);

private:
    void paintButton (juce::Graphics&, bool highlighted, bool down) override;

    bool onAccent = false;
};

} // namespace halcyne
