// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/PanelControls.h"
#include "synth/sources/particles/ParticleEngine.h"
#include "ui/synth/SourceViews.h"

namespace halcyne
{

/** What the parts of the particle panel share: the source, its parameters and the library. */
struct ParticlePanelContext
{
    ParticlePanelContext (juce::Component& panel, const SourceViewContext&);

    /** A parameter as the host has it, and a change of it as one gesture. */
    int getInt (const juce::String& id) const;
    void set (const juce::String& id, float value) const;

    /** A panel outlives its source's place in the patch by a moment, in which the slots may be another owner's. */
    bool isInPatch() const;

    /** Gives a key the panel's light look. */
    void styleKey (juce::Button&) const;

    int getTable() const { return getInt ("table"); }
    int getLibraryIndex() const { return engine.getTablePaths().getLibraryIndex (getTable()); } // -1: not in the library
    juce::String getTableName() const;

    DesignSystem& theme;
    TransformerProcessor& processor;
    ParticleEngine& engine;
    WaveTableLibrary& library;
    const ParameterBindings bindings;
    PanelControls controls;
};

} // namespace halcyne
