// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/variants/VariantRules.h"

#include "resources/Resources.h"

namespace halcyne
{

namespace
{
using Kind = VariantRule::Kind;

// Follows the order of the fields in a line; numColumns is also the least number of fields that a
// line must have.
enum Column
{
    engineColumn,
    parameterColumn,
    ruleColumn,
    lowerColumn,
    upperColumn,
    modulateColumn,
    numColumns
};

// VARY and RARE are not listed: a word that isn't found here leaves the kind at vary, which is
// what both need.
constexpr std::pair<const char*, Kind> ruleWords[] { { "EXCLUDE", Kind::exclude },
                                                     { "BOUND", Kind::bound },
                                                     { "SPARSE", Kind::sparse },
                                                     { "BOUND_CUTOFF", Kind::cutoff },
                                                     { "WEIGHT", Kind::weight },
                                                     { "CHOICE", Kind::choice } };

/** The n of "RARE:n". */
int readCount (const juce::String& rule, int fallback)
{
    // Without a colon or digits this gives 0 and so the fallback. "RARE:3" gives 3, while "RARE:1"
    // and "RARE:500" both give 5. The result goes to Random::nextInt(), which needs a positive
    // number.
    const int count = rule.fromFirstOccurrenceOf (":", false, false).getIntValue();
    return count >= 2 && count <= 100 ? count : fallback;
}

VariantRule readRule (const juce::StringArray& fields)
{
    constexpr int usuallyRareEvery = 5, oftenWeight = 4;
    // Cuts off the count, so "sparse:4" is found as "SPARSE"; a word without a colon stays whole.
    const auto word = fields[ruleColumn].upToFirstOccurrenceOf (":", false, false).toUpperCase();
    const auto modulate = fields[modulateColumn].toUpperCase();
    VariantRule rule;

    for (const auto& [text, kind] : ruleWords)
        if (word == text)
            rule.kind = kind;

    if (word == "RARE")
        rule.rareEvery = readCount (fields[ruleColumn], usuallyRareEvery);

    if (rule.kind == Kind::sparse)
        rule.sparseEvery = readCount (fields[ruleColumn], rule.sparseEvery);

    // Both bounds are needed, in either order: 8 and 2 become 2..8. A bound rule that lacks one
    // turns into vary, since drawing between bounds relies on their being there.
    if (fields[lowerColumn].isNotEmpty() && fields[upperColumn].isNotEmpty())
        rule.bounds = juce::Range<float>::between (fields[lowerColumn].getFloatValue(), fields[upperColumn].getFloatValue());
    else if (rule.kind == Kind::bound)
        rule.kind = Kind::vary;

    // A blank or unknown word counts as NO.
    rule.modulationWeight = modulate == "OFTEN" ? oftenWeight : (int) (modulate == "YES");
    return rule;
}
} // namespace

VariantRules::VariantRules (const juce::String& table)
{
    auto lines = juce::StringArray::fromLines (table);
    lines.remove (0);

    for (const auto& line : lines)
    {
        // A comma inside quotes doesn't split a field, but the quotes stay on it and are taken off
        // below.
        auto fields = juce::StringArray::fromTokens (line, ",", "\"");

        for (auto& field : fields)
            field = field.trim().unquoted();

        // Fills both maps from one line. Where a key comes twice the later line wins, so the order
        // of the table decides what find() falls back on.
        if (fields.size() >= numColumns && fields[parameterColumn].isNotEmpty())
            rows[{ fields[engineColumn], fields[parameterColumn] }] = lastRowsById[fields[parameterColumn]] = readRule (fields);
    }
}

VariantRules VariantRules::loadVariantRules()
{
    const auto text = resources::find ("VariantRules.csv").text();
    return VariantRules (juce::String::fromUTF8 (text.data(), (int) text.size()));
}

// A row of the engine's own is taken as it is; only a borrowed one has its bounds checked against
// the range.
VariantRule VariantRules::find (const juce::String& engine, const ParameterDescriptor& parameter) const
{
    if (const auto own = rows.find ({ engine, parameter.id }); own != rows.end())
        return own->second;

    const auto other = lastRowsById.find (parameter.id);

    if (other == lastRowsById.end())
        return {};

    const auto& rule = other->second;
    // Bounds of 200..8000 don't lie within a range of 0..100, so only the modulation weight
    // survives and the rest returns to its defaults.
    const bool fits = ! rule.bounds.has_value() || juce::Range (parameter.minValue, parameter.maxValue).contains (*rule.bounds);
    return fits ? rule : VariantRule { .modulationWeight = rule.modulationWeight };
}

} // namespace halcyne
