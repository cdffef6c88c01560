// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "plugin/Edition.h"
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

    /** The same, unless the type differs between the editions. */
    virtual std::unique_ptr<AudioTransformer> createFor (Edition) const { return create(); }
};

/** The engine types of this build, in the catalogue's order.

    A type is here as soon as its files are part of the build: each engine's source file holds one
    RegisteredEngine, so there is no list to edit.
*/
class TransformerRegistry
{
public:
    static TransformerRegistry& instance();

    void registerFactory (std::unique_ptr<TransformerFactory>);

    /** A new engine, or nullptr when no type has this id. */
    std::unique_ptr<AudioTransformer> createTransformer (const juce::String& id, Edition = Edition::effect) const;

    /** How many parameters an engine of this type has; nothing when no type has this id. */
    std::optional<int> countParameters (const juce::String& id, Edition) const;

    const std::vector<TransformerInfo>& getInfos() const noexcept { return infos; }

private:
    TransformerRegistry() = default;

    std::vector<std::unique_ptr<TransformerFactory>> factories;
    std::vector<TransformerInfo> infos; // beside the factories, in the same order

    juce::CriticalSection countsLock;
    mutable std::map<std::pair<juce::String, Edition>, int> parameterCounts; // making an engine only to ask it takes long
};

/** Describes a catalogue row to the picker. */
TransformerInfo describeTransformerType (juce::StringRef id);

/** Registers a factory while the program starts. */
template <typename Factory>
struct RegisteredTransformer
{
    RegisteredTransformer() { TransformerRegistry::instance().registerFactory (std::make_unique<Factory>()); }
};

} // namespace halcyne
