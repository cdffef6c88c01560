// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "modulation/ModulationRoute.h"
#include "plugin/parameters/ParameterPool.h"
#include "processor/variants/VariantRules.h"

namespace halcyne
{

class SynthSource;
class TransformerProcessor;

/** Makes settings that nobody has stored: it moves parameters by chance, as the rules allow, and gives them new routes.

    Message thread. Places that hold nothing to vary are left as they are; undo is up to the caller.
*/
class Variation
{
public:
    /** The amount, 0.01..1, is the share of its travel by which a knob may move. */
    Variation (TransformerProcessor&, const VariantRules&, float amount, juce::Random&);

    void varyEffectEngine (int layer, int slot);
    void varySynthSource (int layer);
    void varyEverything();

private:
    class Draft;

    std::optional<float> drawValue (const ParameterDescriptor&, const VariantRule&, float current);
    float drawFilterModel();
    float stray (float from);

    Draft varyParameters (const juce::String& engine, const PoolAllocation&);
    void varyFilter (Draft&, const juce::String& prefix);
    void varyWave (Draft&, SynthSource&, int oscillator);
    void apply (const Draft&);

    void replaceRoutes (const juce::String& engine, const PoolAllocation&, ModulationRoute (Variation::*drawSource)());
    ModulationRoute drawVoiceSource();
    ModulationRoute drawModulator();

    TransformerProcessor& processor;
    const VariantRules& rules;
    const float amount;
    juce::Random& random;
};

} // namespace halcyne
