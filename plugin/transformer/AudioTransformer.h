// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/parameters/ParameterBinding.h"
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
    joins the patch; then, for every audio block, it sets each parameter and calls process() on whichever
    thread renders the layer. The mix with the dry signal and the slot's level are applied by the caller.
*/
class AudioTransformer
{
public:
    virtual ~AudioTransformer() = default;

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

    virtual void prepare (double sampleRate, int maxBlockSize) = 0;
    virtual void process (const ProcessContext&, EngineOutput&) = 0;
    virtual void releaseResources() = 0;
    virtual void reset() = 0;

    virtual void noteOn (int /*note*/, float /*velocity*/) {}
    virtual void noteOff (int /*note*/) {}
    virtual void pitchWheel (float /*bend, -1..1*/) {}
    virtual void allNotesOff() {}

    /** In the order of the engine's pool slots. */
    virtual std::vector<ParameterDescriptor> getParameterDescriptors() const = 0;
    virtual void setParameter (const juce::String& id, float value) = 0;
    virtual float getParameter (const juce::String& id) const = 0;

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
};

} // namespace halcyne
