// SPDX-License-Identifier: AGPL-3.0-or-later
#include "processor/ParticleTableKeeper.h"

#include "synth/sources/particles/ParticleEngine.h"

namespace halcyne
{

// Carries the particle layers' table choices over a rescan. The constructor notes number and path;
// restore() asks each engine which number the path has now. The choices hold references into the
// patch, so its layers must stay in place between the two.
ParticleTableKeeper::ParticleTableKeeper (const EngineTopology& patch, const HostParameters& parameters)
{
    constexpr int index = (int) ParticleParameter::table;

    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
    {
        const auto& slot = patch.getLayer (layer).source;

        if (auto* source = dynamic_cast<ParticleEngine*> (slot.object.get()))
        {
            auto& parameter = parameters.pool (slot.allocation.start + index);
            const auto& descriptor = slot.allocation.descriptors[index];
            const int table = juce::roundToInt (descriptor.fromNormalised (parameter.get()));
            choices.push_back ({ *source, parameter, descriptor, table, source->getTablePaths().getPath (table) });
        }
    }
}

void ParticleTableKeeper::restore (HostNotifier& notifier) const
{
    // A table noted as 4 that now resolves to 6 is written as 6; one still at 4 is left alone.
    for (const auto& choice : choices)
        if (const int table = choice.source.getTablePaths().resolve (choice.path, choice.table); table != choice.table)
            notifier.setParameter (choice.parameter, choice.descriptor.toNormalised ((float) table));
}

} // namespace halcyne
