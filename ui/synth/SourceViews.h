// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/parameters/ParameterBinding.h"
#include "plugin/patch/SourceRegistry.h"

namespace halcyne
{

class DesignSystem;
class TransformerProcessor;

/** Where in the patch a source is: it is a layer's own, or the modifier sample of one of the layer's engines. */
struct SourcePlace
{
    int layer = 0;
    int engine = -1; // -1: the layer's own
};

/** What the panel or the visualiser of a source is made from. Only the bindings don't outlive the view. */
struct SourceViewContext
{
    DesignSystem& theme;
    TransformerProcessor& processor;
    AudioSource& source;
    const ParameterBindings& bindings;
    SourcePlace place;
};

/** What the panel of a source can ask of the editor. A panel that needs it derives from this too, publicly; the editor
    connects it once the panel is made. */
struct SourcePanelHooks
{
    virtual ~SourcePanelHooks() = default;

    std::function<void()> onShowVisualiser; // the enlarged wave view, on or off
    std::function<void()> onShowSequencer;
    std::function<void()> onChanged; // something has changed that is saved with the patch but is no parameter
};

/** The views of the sources. Sound knows no windows, so each view says here which type of source it shows, with a
    static SourceView in its own file. */
template <typename Base>
struct SourceView
{
    using Maker = std::unique_ptr<Base> (*) (const SourceViewContext&);

    SourceView (SourceType type, Maker maker) { makers[(size_t) type] = maker; }

    static inline std::array<Maker, numSourceTypes> makers {};
};

/** @code const RegisteredSourcePanel registration (SourceType::noise, makeSourceView<NoisePanel>); @endcode */
using RegisteredSourcePanel = SourceView<juce::Component>;
using RegisteredSourceVisualiser = SourceView<TransformerVisualiserPanel>;

template <typename View, typename Base>
std::unique_ptr<Base> makeSourceView (const SourceViewContext& context)
{
    return std::make_unique<View> (context);
}

/** nullptr where the place has no source with such a view. */
std::unique_ptr<juce::Component> createSourcePanel (TransformerProcessor&, DesignSystem&, SourcePlace);
std::unique_ptr<TransformerVisualiserPanel> createSourceVisualiser (TransformerProcessor&, DesignSystem&, SourcePlace);

} // namespace halcyne
