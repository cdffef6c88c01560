// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

namespace halcyne
{

/** The two plug-ins that are built from this tree. */
enum class Edition
{
    instrument,
    effect
};

/** What tells the editions apart for hosts and in stored files. */
struct EditionIdentity
{
    const char* name;
    unsigned int pluginCode;
    const char* vst3Category;
    const char* modeWord; ///< in state and presets
    const char* editorTitle;
    const char* settingsPrefix; ///< of the keys in the global settings file
};

inline constexpr const char* manufacturerName = "Brontex";
inline constexpr unsigned int manufacturerCode = 0x426e7478; // "Bntx"
inline constexpr const char* productVersion = "2.17.48";

constexpr EditionIdentity identityOf (Edition edition)
{
    return edition == Edition::instrument
               ? EditionIdentity { "Halcyne Instrument", 0x42785869 /* "BxXi" */, "Instrument", "instrument", "INSTRUMENT", "inst_" }
               : EditionIdentity { "Halcyne", 0x42785866 /* "BxXf" */, "Fx", "effect", "EFFECT", "fx_" };
}

} // namespace halcyne
