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

/** Of XML and of JSON; a saved patch is a few levels deep. */
inline constexpr int deepestLevel = 200;

/** Why a patch is refused, as the user is told. */
inline constexpr const char* damaged = "It is damaged or incomplete.";
inline constexpr const char* tooLarge = "It holds far more than any patch can.";

} // namespace halcyne::stateFormat
