// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "resources/Resources.h"

#include <array>
#include <string>

/** The names of the painted pictures. They are compiled in like every other resource, see find().

    Engine panels have theirs under "engine_" and the engine's id.
*/
namespace resources::pictures
{

/** A set of backdrops that the user can choose for the whole editor. */
struct BackdropSet
{
    std::string_view name;  // as the display settings show it
    std::string_view files; // what the names of its files begin with
    int count;

    std::string fileName (int index) const
    {
        const auto number = std::to_string (index + 1);
        return std::string (files) + (number.size() < 2 ? "0" : "") + number + ".jpg";
    }

    Resource picture (int index) const { return find (fileName (index)); }
};

inline constexpr int backdropWidth = 2048;
inline constexpr int backdropHeight = 1080;

inline constexpr std::array backdropSets {
    BackdropSet { "Topology", "backdrop_topology_", 13 },
    BackdropSet { "Inspire", "backdrop_inspire_", 6 },
    BackdropSet { "Space", "backdrop_space_", 6 },
};

/** The presets' categories in the order of the catalogue. */
// clang-format off
inline constexpr std::array<std::string_view, 6> presetCategories {
    "presets_ambient.jpg",  "presets_melodic.jpg", "presets_rhythmic.jpg",
    "presets_textural.jpg", "presets_fx.jpg",      "presets_utility.jpg",
};
// clang-format on

/** How opaque an engine's picture is drawn: one that would hide its card lets the tint of the focus through. */
constexpr float getShownOpacity (float askedFor)
{
    return askedFor < 1.0f ? askedFor : 0.72f;
}

inline constexpr std::string_view synthPanel = "panel_synth.png";
inline constexpr std::string_view particlePanel = "panel_particles.png";
inline constexpr std::string_view exciterPanel = "panel_exciter.png";
inline constexpr std::string_view alertFrame = "alert_frame.png";
inline constexpr std::string_view footerLogo = "footer_logo.jpg";
inline constexpr std::string_view keyboardIcon = "icon_keyboard.png";
inline constexpr std::string_view supermassiveVisualiser = "visualiser_supermassive.jpg";

} // namespace resources::pictures
