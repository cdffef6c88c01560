// SPDX-License-Identifier: AGPL-3.0-or-later
#include "engines/spectral/twoinput/RingModTransformer.h"

#include "engines/shared/RegisteredEngine.h"
#include "engines/spectral/twoinput/RingModVisualiserPanel.h"
#include "engines/spectral/twoinput/TwoInputPanels.h"
#include "plugin/parameters/EngineParameters.h"

namespace halcyne
{

namespace
{
// Multiplies the carrier by the modifier, channel by channel and in place, and mixes the product
// with the plain carrier by a depth that glides. prepare fits the glide to the sample rate and has
// to come before process, which moves it on by one step per sample.
const RegisteredEngine<RingModTransformer, RingModPanel, RingModVisualiserPanel> registration;
}

RingModTransformer::RingModTransformer()
    : CatalogueTransformer (
        typeId, { makePercentage ("depth", "Depth", "Ring modulation depth  -  0% = dry, 100% = full ring mod", 100.0f) })
{
}

void RingModTransformer::prepare (double sampleRate, int)
{
    constexpr double glideSeconds = 0.005;
    depthGlide.prepare (glideSeconds, sampleRate);
}

void RingModTransformer::process (const ProcessContext& context, EngineOutput& output)
{
    if (context.modifierLeft != nullptr)
    {
        const float wantedDepth = parameters.getShare (Parameter::depth);

        for (int i = 0; i < output.numSamples; ++i)
        {
            // One step of the glide serves both channels, so they stay at the same depth. With a
            // depth of 0.5, a carrier of 0.8 and a modifier of 0.5, the result is 0.8 + 0.5 * (0.4
            // - 0.8) = 0.6.
            const float depth = depthGlide.next (wantedDepth), left = output.left[i], right = output.right[i];
            output.left[i] = left + depth * (context.modifierLeft[i] * left - left);
            output.right[i] = right + depth * (context.modifierRight[i] * right - right);
        }
    }
    else
    {
        depthGlide.jumpTo (0.0f); // so a modifier comes in gently
    }

    if (isWatched())
        scopeRing.write (output.left, output.right, output.numSamples);
}

} // namespace halcyne
