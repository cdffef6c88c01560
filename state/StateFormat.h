// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

/** The names that several readers and writers of the saved patch share. */
namespace halcyne::stateFormat
{

inline constexpr const char* root = "TRANSFORMER_STATE";
inline constexpr const char* savedWithVersion = "savedWithVersion";

/** Every host parameter, as the framework keeps it. */
inline constexpr const char* parameter = "PARAM";

/** Holds the layers as a JSON text. */
inline constexpr const char* topology = "Topology";
inline constexpr const char* json = "json";

inline constexpr const char* modulators = "Modulators";
inline constexpr const char* routing = "ModRouting";
inline constexpr const char* route = "Route";

inline constexpr const char* presetRoot = "HalcynePreset";

} // namespace halcyne::stateFormat
