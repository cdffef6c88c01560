// SPDX-License-Identifier: AGPL-3.0-or-later
#include "state/ModifierSample.h"

namespace halcyne
{

namespace
{
// Carries an engine's own sample to and from a saved patch by way of a temporary layer object, so
// that AudioSource needs only its layer format. Writing copies the two properties under their
// shorter names; reading puts them back under the layer's names.
constexpr const char* nameInLayer = "sourceSampleFileName";
constexpr const char* audioInLayer = "sourceSampleAudio";
} // namespace

void writeModifierSample (juce::DynamicObject& engine, const AudioSource& sample)
{
    juce::DynamicObject layer;
    sample.writeState (layer);

    // A property that the source didn't write stays out of the engine's object too.
    if (layer.hasProperty (nameInLayer))
        engine.setProperty ("sampleFileName", layer.getProperty (nameInLayer));

    if (layer.hasProperty (audioInLayer))
        engine.setProperty ("sampleAudio", layer.getProperty (audioInLayer));
}

void readModifierSample (EngineSettings& settings, AudioSource& sample)
{
    const juce::DynamicObject::Ptr layer = new juce::DynamicObject();
    layer->setProperty (nameInLayer, settings.sampleFileName);
    layer->setProperty (audioInLayer, settings.sampleAudio);
    sample.readState (layer.get(), settings.sampleParameters);
}

} // namespace halcyne
