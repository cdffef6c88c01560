// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_graphics/juce_graphics.h>

#include <span>

namespace halcyne
{

/** A control's place on the particle panel: its centre and size, in the pixels of the backdrop. */
struct ParticlePanelLayoutRow
{
    const char *id, *caption;
    float x, y, width = 44, height = 44;

    juce::Rectangle<float> getArea() const { return juce::Rectangle (width, height).withCentre ({ x, y }); }
    juce::Rectangle<float> getCaptionArea() const { return { x - 40, y + 24, 80, 14 }; }
};

namespace particleLayout
{
inline constexpr int width = 1574, height = 591;

/** The controls that stand for one parameter each. Its descriptor says which kind of control it gets. */
std::span<const ParticlePanelLayoutRow> getRows();

inline constexpr ParticlePanelLayoutRow tableSelector { "table", "WAVETABLE", 640, 180, 107, 26 };
inline constexpr ParticlePanelLayoutRow tableArrows { "table", "ARROWS", 640, 208, 60, 22 };
inline constexpr ParticlePanelLayoutRow scale { "notes", "SCALE", 1140, 96, 150, 26 };

inline const juce::Rectangle<float> noteKeys { 1001, 165, 12 * 44, 60 }; // with the lamps below them
inline const juce::Rectangle<float> presetsKey { 700, 24, 70, 26 };
inline const juce::Rectangle<float> tableView { 1145, 381, 411, 192 };

/** The boxes that the backdrop shows. */
// clang-format off
inline const juce::Rectangle<float> sections[] { { 14, 14, 378, 222 },   { 404, 14, 378, 222 },  { 794, 14, 766, 222 },
                                                 { 14, 248, 768, 116 },  { 794, 248, 766, 116 }, { 14, 376, 1114, 201 },
                                                 { 1140, 376, 420, 201 } };
// clang-format on
} // namespace particleLayout

} // namespace halcyne
