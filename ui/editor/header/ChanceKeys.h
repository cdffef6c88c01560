// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "processor/variants/VariantRules.h"
#include "ui/editor/header/VariantRightClick.h"

namespace halcyne
{

class EditorHeader;
class LayerContentComponent;
class PresetFlow;
class TransformerProcessor;

/** What R and V do: R loads stored settings into all engines by chance, V makes new ones. Each press is one step of the
    undo history. */
class ChanceKeys
{
public:
    ChanceKeys (TransformerProcessor&, EditorHeader&, LayerContentComponent&, PresetFlow&);
    ~ChanceKeys();

    void randomiseEngines();

    /** Varies what is in focus, or everything. Where that would overwrite unsaved work, it asks first. */
    void requestVariant (bool allEngines);

    /** One step of the editor's timer. */
    void tick();

private:
    void applyVariant (bool allEngines);
    juce::String getFocusedEngineKindName() const;

    TransformerProcessor& processor;
    EditorHeader& header;
    LayerContentComponent& layers;
    PresetFlow& presets;

    const VariantRules variantRules = VariantRules::loadVariantRules();
    VariantRightClick variantRightClick;
    std::optional<int> variedTopologyVersion;  // while the patch is a variant, which V may overwrite without a question
    std::optional<juce::String> lastFocusName; // in V's tooltip; empty while there is no synthesiser

    JUCE_DECLARE_NON_COPYABLE (ChanceKeys)
};

} // namespace halcyne
