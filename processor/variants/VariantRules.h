// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterDescriptor.h"

#include <optional>

namespace halcyne
{

/** What a variant may do to one parameter. */
struct VariantRule
{
    enum class Kind
    {
        vary,    // VARY: moves it from where it is; a choice is drawn afresh
        exclude, // EXCLUDE: leaves it alone
        bound,   // BOUND: draws it between the bounds
        sparse,  // SPARSE:n: does that once in n times, and else sets the default
        cutoff,  // BOUND_CUTOFF: moves it where its filter lets something through
        weight,  // WEIGHT: draws a filter model, the odd ones seldom
        choice   // CHOICE: puts the filters in series or in parallel
    };

    Kind kind = Kind::vary;
    std::optional<juce::Range<float>> bounds {}; // in the parameter's own unit
    int rareEvery = 1;                           // RARE:n varies it once in n times
    int sparseEvery = 8;
    int modulationWeight = 0; // its lots in the draw for a route: NO 0, YES 1, OFTEN 4

    bool operator== (const VariantRule&) const = default;
};

/** The table that keeps variants musical. After its header, each line holds the engine, the parameter, the rule, the
    lower and the upper bound, and whether the parameter may be modulated. */
class VariantRules
{
public:
    /** An engine's id, or "synth" or "particles", and the id of one of its parameters. */
    using Key = std::pair<juce::String, juce::String>;

    /** Lines that make no sense are skipped. */
    explicit VariantRules (const juce::String& table);

    /** Those of resources/VariantRules.csv. */
    static VariantRules loadVariantRules();

    /** A parameter without a row of its own follows the last row of its id; but bounds that don't fit into its range were
        meant for another unit, and it is varied freely then. */
    VariantRule find (const juce::String& engine, const ParameterDescriptor&) const;

    const std::map<Key, VariantRule>& getRows() const noexcept { return rows; }

private:
    std::map<Key, VariantRule> rows;
    std::map<juce::String, VariantRule> lastRowsById;
};

} // namespace halcyne
