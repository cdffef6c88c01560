// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_gui_basics/juce_gui_basics.h>

#include <memory>
#include <vector>

namespace halcyne
{

class DesignSystem;

/** Draws the theme's rotary knobs.

    What doesn't turn is painted once for each look, size and scale and kept as pictures.
*/
class KnobDrawing
{
public:
    KnobDrawing();
    ~KnobDrawing();

    struct Travel
    {
        float position; // 0..1
        float startAngle, endAngle;

        float angleAt (float proportion) const noexcept { return startAngle + proportion * (endAngle - startAngle); }
    };

    void draw (juce::Graphics&, juce::Rectangle<int> area, const Travel&, const juce::Slider&, const DesignSystem&);

private:
    struct Look;
    class Pictures;

    Pictures& getPictures (const Look&);

    std::vector<std::unique_ptr<Pictures>> cache; // the latest used last
};

} // namespace halcyne
