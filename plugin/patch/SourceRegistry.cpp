// SPDX-License-Identifier: AGPL-3.0-or-later
#include "plugin/patch/SourceRegistry.h"

namespace halcyne
{

namespace
{
// Looks up what belongs to a source type: its fixed names, parameter table, start values and
// maker. The last three are put in at run time by setTable and setMaker, and until then a type
// gives an empty list or nullptr.
constexpr SourceKind kinds[] { { SourceType::sample, "sample_src_L", "Sample", "sourceSampleParams" },
                               { SourceType::noise, "noise_src_L", "Noise", "sourceNoiseParams" },
                               { SourceType::synthesiser, "synth_src_L", "Synth", "sourceSynthParams" },
                               { SourceType::particles, "particles_src_L", "Particles", "sourceParticleParams" } };
} // namespace

SourceRegistry& SourceRegistry::instance()
{
    // Built on first use, so that static objects in other source files can register whatever the
    // order in which they are initialised.
    static SourceRegistry registry;
    return registry;
}

const SourceKind* SourceRegistry::findKind (SourceType type) noexcept
{
    // The types listed have gaps in their numbers (2, 4, 5, 7), so the number can't serve as an
    // index here.
    for (const auto& kind : kinds)
        if (kind.type == type)
            return &kind;

    return nullptr;
}

void SourceRegistry::setTable (SourceType type, Table table, std::vector<SourceStartValue> values)
{
    tables[(size_t) type] = std::move (table);
    // A new table makes the counts of both editions stale.
    parameterCounts[(size_t) type] = {};
    startValues[(size_t) type] = std::move (values);
}

void SourceRegistry::setMaker (SourceType type, Maker maker)
{
    makers[(size_t) type] = std::move (maker);
}

std::vector<ParameterDescriptor> SourceRegistry::getDescriptors (SourceType type, Edition edition) const
{
    const auto& table = tables[(size_t) type];
    return table != nullptr ? table (edition) : std::vector<ParameterDescriptor> {};
}

int SourceRegistry::countParameters (SourceType type, Edition edition) const
{
    auto& count = parameterCounts[(size_t) type][(size_t) edition];

    // Zero stands for not counted yet, so an empty table is asked again at each call.
    if (count == 0)
        count = (int) getDescriptors (type, edition).size();

    return count;
}

std::unique_ptr<AudioSource> SourceRegistry::create (SourceType type, const SourceServices& services) const
{
    const auto& maker = makers[(size_t) type];
    return maker != nullptr ? maker (services) : nullptr;
}

} // namespace halcyne
