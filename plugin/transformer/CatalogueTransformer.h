// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/services/Watchers.h"
#include "plugin/transformer/AudioTransformer.h"
#include "plugin/transformer/TransformerCatalogue.h"
#include "resources/Resources.h"

namespace halcyne
{

/** An engine that takes its identity from the catalogue.

    What is left to the engine itself is its sound.
*/
class CatalogueTransformer : public AudioTransformer
{
public:
    juce::String getId() const override { return type.id; }
    juce::String getName() const override { return type.name; }
    juce::String getDescription() const override { return type.description; }
    bool requiresModifierSource() const override { return type.modifier == ModifierUse::required; }
    bool acceptsModifierSource() const override { return type.modifier != ModifierUse::none; }
    juce::Colour getColour() const override { return juce::Colour (type.colour); }
    juce::Colour getSecondaryColour() const override { return juce::Colour (type.secondaryColour); }
    juce::Colour getTertiaryColour() const override { return juce::Colour (type.tertiaryColour); }
    int getPanelWidth() const override { return type.panelWidth; }
    bool wantsFullVisualiserArea() const override { return type.wantsFullVisualiserArea; }

    const void* getBackdropImageData() const override;
    int getBackdropImageSize() const override;
    float getBackdropOpacity() const override { return type.backdrop.opacity; }
    float getBackdropOffsetX() const override { return type.backdrop.offsetX; }
    float getBackdropOffsetY() const override { return type.backdrop.offsetY; }
    float getBackdropScale() const override { return type.backdrop.scale; }

    void releaseResources() override {}

    int getLatencySamples() const override { return 0; }
    double getTailLengthSeconds() const override { return 0.0; }

    /** How the engine's views are made; its factory knows them. */
    struct Views
    {
        std::unique_ptr<TransformerPanel> (*makePanel) (CatalogueTransformer&,
                                                        DesignSystem&,
                                                        juce::AudioProcessorValueTreeState&,
                                                        const ParameterBindings&) = nullptr;
        std::unique_ptr<TransformerVisualiserPanel> (*makeVisualiser) (CatalogueTransformer&, DesignSystem&) = nullptr;
    };

    void setViews (const Views& newViews) noexcept { views = newViews; }

    std::unique_ptr<TransformerPanel> createPanel (DesignSystem&,
                                                   juce::AudioProcessorValueTreeState&,
                                                   const ParameterBindings&) final;
    std::unique_ptr<TransformerVisualiserPanel> createVisualiser (DesignSystem&) final;

    /** True while a visualiser of this engine exists; only then is it worth writing what one shows. For any thread. */
    bool isWatched() const noexcept { return watchers.any(); }

protected:
    /** The id must stand in the catalogue. */
    CatalogueTransformer (juce::StringRef typeId, std::vector<ParameterDescriptor>);

private:
    resources::Resource findBackdrop() const;

    const TransformerType& type;
    Views views;
    Watchers watchers;
};

} // namespace halcyne
