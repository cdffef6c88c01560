// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/patch/EngineTopology.h"

#include <juce_gui_basics/juce_gui_basics.h>

namespace halcyne
{

class DesignSystem;
class TransformerProcessor;

/** Chooses what a layer takes its audio from. It offers the kinds of sources that this build has. */
class LayerSourceBox final : public juce::ComboBox
{
public:
    explicit LayerSourceBox (DesignSystem&);

    std::function<void (const LayerSource&)> onSourceChosen;

    /** Offers what the patch allows this layer by now. */
    void fill (TransformerProcessor&, int layer);
};

} // namespace halcyne
