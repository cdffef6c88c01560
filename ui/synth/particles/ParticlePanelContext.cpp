// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/particles/ParticlePanelContext.h"

#include "processor/TransformerProcessor.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "theme/ControlStyles.h"
#include "theme/DesignSystem.h"
#include "ui/synth/particles/ParticleColours.h"

namespace halcyne
{

// Gives the parts of the particle panel one way to the layer's parameters and table names. Reads
// and writes go by parameter id through the bindings to the processor's parameter tree, and a
// write first checks that the engine is still in the patch. The source must be a ParticleEngine,
// or the reference cast throws. The controls are initialised last because they take the theme and
// bindings set before them.
ParticlePanelContext::ParticlePanelContext (juce::Component& panel, const SourceViewContext& context)
    : theme (context.theme), processor (context.processor), engine (dynamic_cast<ParticleEngine&> (context.source)),
      library (processor.getSourceServices().waveTables), bindings (context.bindings),
      controls (panel,
                theme,
                processor.getParameterTree(),
                bindings,
                { particleColours::accent, particleColours::accent.withAlpha (0.3f), juce::Colour (0xff4399ac) })
{
}

int ParticlePanelContext::getInt (const juce::String& id) const
{
    return readBoundValueAsInt (processor.getParameterTree(), bindings, id);
}

void ParticlePanelContext::set (const juce::String& id, float value) const
{
    const auto* binding = findParameterBinding (bindings, id);

    // An unknown id or a source that has left the patch makes this do nothing.
    if (binding != nullptr && isInPatch())
        setParameterWithGesture (processor.getParameterTree(), binding->hostId, binding->descriptor.toNormalised (value));
}

bool ParticlePanelContext::isInPatch() const
{
    // Held for the whole walk, so the layers cannot change between the comparisons.
    const juce::ScopedLock structureLock (processor.getNotifier().getStructureLock());
    const auto& patch = processor.getPatch();

    for (int layer = 0; layer < patch.getNumLayers(); ++layer)
        if (patch.getLayer (layer).source.object.get() == &engine)
            return true;

    return false;
}

void ParticlePanelContext::styleKey (juce::Button& key) const
{
    theme.setButtonStyle (key, ButtonStyle::flat);
    setButtonAccent (key, particleColours::accent);
    key.setColour (juce::TextButton::textColourOffId, juce::Colour (0xff2a3340));
}

juce::String ParticlePanelContext::getTableName() const
{
    const int table = getTable();

    if (table < numBuiltInParticleTables)
        return table == randomParticleTable ? "RANDOM" : getBuiltInParticleTableName (table);

    // Without an entry, as when the library index is -1, the name comes from the stored path
    // below.
    if (const auto entry = library.getEntry (getLibraryIndex()))
        return entry->displayName;

    // A table whose file is not in the library is still named after its path. With no path either,
    // a general word stands in.
    const auto missing = engine.getTablePaths().getPath (table);
    return missing.isNotEmpty() ? WaveTableEntry::make (library.getUserFile (missing), missing, true).displayName : "Library";
}

} // namespace halcyne
