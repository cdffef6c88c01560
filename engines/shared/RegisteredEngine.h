// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/panels/EnginePanel.h"
#include "plugin/panels/TransformerVisualiserPanel.h"
#include "plugin/transformer/CatalogueTransformer.h"
#include "plugin/transformer/TransformerRegistry.h"

namespace halcyne
{

/** Makes the engines of one type of the catalogue, and tells each what its views are.

    A panel is made from an EnginePanel::Context, and from the engine too where it asks for that. A visualiser is made
    from the theme and the engine.
*/
template <typename Engine, typename Panel, typename Visualiser>
class EngineFactory final : public TransformerFactory
{
public:
    TransformerInfo getInfo() const override { return describeTransformerType (Engine::typeId); }

    std::unique_ptr<AudioTransformer> create() const override { return createFor (Edition::effect); }

    std::unique_ptr<AudioTransformer> createFor ([[maybe_unused]] Edition edition) const override
    {
        std::unique_ptr<Engine> engine;

        if constexpr (std::is_constructible_v<Engine, Edition>)
            engine = std::make_unique<Engine> (edition);
        else
            engine = std::make_unique<Engine>();

        engine->setViews ({ makePanel, makeVisualiser });
        return engine;
    }

private:
    static std::unique_ptr<TransformerPanel> makePanel (CatalogueTransformer& engine,
                                                        DesignSystem& theme,
                                                        juce::AudioProcessorValueTreeState& tree,
                                                        const ParameterBindings& bindings)
    {
        const EnginePanel::Context context { theme, tree, bindings, engine };

        if constexpr (std::is_constructible_v<Panel, const EnginePanel::Context&, Engine&>)
            return std::make_unique<Panel> (context, static_cast<Engine&> (engine));
        else
            return std::make_unique<Panel> (context);
    }

    static std::unique_ptr<TransformerVisualiserPanel> makeVisualiser (CatalogueTransformer& engine, DesignSystem& theme)
    {
        return std::make_unique<Visualiser> (theme, static_cast<Engine&> (engine));
    }
};

/** Put one of these, static, into an engine's source file and the engine exists. */
template <typename Engine, typename Panel, typename Visualiser>
using RegisteredEngine = RegisteredTransformer<EngineFactory<Engine, Panel, Visualiser>>;

} // namespace halcyne
