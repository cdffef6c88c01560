// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterBinding.h"
#include "plugin/parameters/ParameterOwner.h"
#include "plugin/transformer/ProcessContext.h"

#include <juce_graphics/juce_graphics.h>

#include <memory>

namespace halcyne
{

class DesignSystem;
class TransformerPanel;
class TransformerVisualiserPanel;

/** An effect engine of a layer's chain.

    The processor knows engines by this interface only. It prepares an engine on the message thread before it
    joins the patch; then, for every run of samples, it sets the parameters that have changed and calls process() on
    whichever thread renders the layer. The mix with the dry signal and the slot's level are applied by the caller.
*/
class AudioTransformer : public ParameterOwner
{
public:
    virtual juce::String getId() const = 0;
    virtual juce::String getName() const = 0;
    virtual juce::String getDescription() const = 0;
    virtual bool requiresModifierSource() const = 0;
    virtual bool acceptsModifierSource() const = 0;
    virtual juce::Colour getColour() const = 0;
    virtual juce::Colour getSecondaryColour() const = 0;
    virtual juce::Colour getTertiaryColour() const = 0;

    /** The width of the control panel; every panel is 226 pixels high. */
    virtual int getPanelWidth() const = 0;

    virtual bool wantsFullVisualiserArea() const { return false; }

    virtual const void* getBackdropImageData() const { return nullptr; }
    virtual int getBackdropImageSize() const { return 0; }
    virtual float getBackdropOpacity() const { return 0.08f; }
    virtual float getBackdropOffsetX() const { return 0.0f; }
    virtual float getBackdropOffsetY() const { return 0.0f; }
    virtual float getBackdropScale() const { return 1.0f; }

    /** process() never gets more than maxBlockSize samples, and may get any number up to that. */
    virtual void prepare (double sampleRate, int maxBlockSize) = 0;
    virtual void process (const ProcessContext&, EngineOutput&) = 0;
    virtual void releaseResources() = 0;

    /** Leaves silence. It runs on the audio thread, so it takes constant time, however long a delay is. */
    virtual void reset() = 0;

    /** Follows a reset in the middle of a sound. What turns its level down would let a burst through until it has heard
        enough of it. */
    virtual void joinSound() {}

    /** The offsets count samples from the start of the next run. */
    virtual void noteOn (int /*note*/, float /*velocity*/, int /*sampleOffset*/) {}
    virtual void noteOff (int /*note*/, int /*sampleOffset*/) {}
    virtual void pitchWheel (float /*bend, -1..1*/, int /*sampleOffset*/) {}
    virtual void allNotesOff (int /*sampleOffset*/) {}

    /** Movement that keeps to the host's tempo begins anew with the song, and without a click: somebody may be playing
        through the engine. Where nobody does, a reset follows. */
    virtual void transportStarted() {}

    /** True for an engine that reads the context's sidechain, which then is as late as its input. */
    virtual bool hearsSidechain() const { return false; }

    /** The true delay of the engine's output. */
    virtual int getLatencySamples() const = 0;
    virtual double getTailLengthSeconds() const = 0;

    virtual void layerContextChanged (int /*layerIndex*/, int /*numLayers*/, bool /*sidechainActive*/) {}

    /** What the parameters don't hold, for presets and projects. */
    virtual juce::var getCustomState() const { return {}; }
    virtual void setCustomState (const juce::var&) {}

    /** Appends readable lines about the engine's inner state. */
    virtual void writeDiagnostics (juce::StringArray&) const {}

    virtual std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                           juce::AudioProcessorValueTreeState&,
                                                           const ParameterBindings&) = 0;
    virtual std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) = 0;

protected:
    using ParameterOwner::ParameterOwner;
};

} // namespace halcyne
