// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"
#include "plugin/patch/HostNotifier.h"

namespace halcyne
{

class ParticleEngine;

/** Particle layers choose their tables by number, and a rescan gives tables other numbers. This notes their paths when it is
    made, and afterwards sets the numbers that they have then. Both within one PatchEdit. */
class ParticleTableKeeper
{
public:
    ParticleTableKeeper (const EngineTopology&, const HostParameters&);

    void restore (HostNotifier&) const;

private:
    struct Choice
    {
        ParticleEngine& source;
        PoolParameter& parameter;
        const ParameterDescriptor& descriptor;
        int table;
        juce::String path;
    };

    std::vector<Choice> choices;
};

} // namespace halcyne
