// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/transformer/AudioTransformer.h"

namespace halcyne
{

/** What the engine picker shows of an engine type. */
struct TransformerInfo
{
    juce::String id;
    juce::String name;
    juce::String description;
    bool requiresModifier = false;
    bool acceptsModifier = false;
    juce::Colour colour;
};

/** Describes one engine type and makes engines of it. */
class TransformerFactory
{
public:
    virtual ~TransformerFactory() = default;

    virtual TransformerInfo getInfo() const = 0;

    /** A new engine in its default state; prepare it before it processes. */
    virtual std::unique_ptr<AudioTransformer> create() const = 0;
};

/** The engine types of this build, in the catalogue's order.

    A type is here as soon as its files are part of the build: each engine's source file holds one
    RegisteredTransformer, so there is no list to edit.
*/
class TransformerRegistry
{
public:
    static TransformerRegistry& instance();

    void registerFactory (std::unique_ptr<TransformerFactory>);

    /** A new engine, or nullptr when no type has this id. */
    std::unique_ptr<AudioTransformer> createTransformer (const juce::String& id) const;

    const std::vector<TransformerInfo>& getInfos() const noexcept { return infos; }

private:
    TransformerRegistry() = default;

    std::vector<std::unique_ptr<TransformerFactory>> factories;
    std::vector<TransformerInfo> infos; // beside the factories, in the same order
};

/** The factory of an engine whose type stands in the catalogue under Engine::typeId. */
template <typename Engine>
class CatalogueTransformerFactory : public TransformerFactory
{
public:
    TransformerInfo getInfo() const override;
    std::unique_ptr<AudioTransformer> create() const override { return std::make_unique<Engine>(); }
};

/** Describes a catalogue row to the picker. */
TransformerInfo describeTransformerType (juce::StringRef id);

template <typename Engine>
TransformerInfo CatalogueTransformerFactory<Engine>::getInfo() const
{
    return describeTransformerType (Engine::typeId);
}

/** Put one of these, static, into an engine's source file and the engine exists. */
template <typename Factory>
struct RegisteredTransformer
{
    RegisteredTransformer() { TransformerRegistry::instance().registerFactory (std::make_unique<Factory>()); }
};

} // namespace halcyne
