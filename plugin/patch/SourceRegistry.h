// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/SharedValue.h"
#include "plugin/Edition.h"
#include "plugin/patch/AudioSource.h"

#include <array>
#include <functional>

namespace halcyne
{

struct SourceServices;

/** Where a layer's audio starts. The numbers are part of the saved patch. */
enum class SourceType
{
    pluginInput = 0,
    sidechain = 1,
    sample = 2,
    layerOutput = 3,
    noise = 4,
    synthesiser = 5,
    synthOscillator = 6,
    particles = 7
};

inline constexpr int numSourceTypes = 8;

/** What the patch knows of a kind of source that has an object and parameters of its own. */
struct SourceKind
{
    SourceType type;
    const char* slotOwner; // owner name of its pool allocation, before the layer's index
    const char* hostName;  // how the host's parameter list calls it
    const char* stateKey;  // of its parameters in a saved layer
};

/** What a parameter of a layer's new source starts with in place of its default. */
struct SourceStartValue
{
    const char* id;
    float value;
};

/** The kinds of sources, each with its parameter table and its maker.

    Both are put in by the kind's own source files, with a static SourceTable and a static SourceMaker.
*/
class SourceRegistry
{
public:
    using Table = std::function<std::vector<ParameterDescriptor> (Edition)>;
    using Maker = std::function<std::unique_ptr<AudioSource> (const SourceServices&)>;

    static SourceRegistry& instance();

    /** nullptr for types without an object of their own. */
    static const SourceKind* findKind (SourceType) noexcept;

    void setTable (SourceType, Table, std::vector<SourceStartValue>);
    void setMaker (SourceType, Maker);

    std::vector<ParameterDescriptor> getDescriptors (SourceType, Edition) const;

    /** How many of them there are. Menus ask for all sources at once, and the synthesiser's table takes a while to make. */
    int countParameters (SourceType, Edition) const;

    const std::vector<SourceStartValue>& getStartValues (SourceType type) const noexcept { return startValues[(size_t) type]; }

    /** A new source, not yet prepared; nullptr for types without an object of their own. */
    std::unique_ptr<AudioSource> create (SourceType, const SourceServices&) const;

private:
    SourceRegistry() = default;

    std::array<Table, numSourceTypes> tables;
    std::array<std::vector<SourceStartValue>, numSourceTypes> startValues;
    std::array<Maker, numSourceTypes> makers;
    mutable std::array<std::array<SharedValue<int>, 2>, numSourceTypes> parameterCounts; // by edition; 0 until somebody asks
};

struct SourceTable
{
    SourceTable (SourceType type, SourceRegistry::Table table, std::vector<SourceStartValue> startValues = {})
    {
        SourceRegistry::instance().setTable (type, std::move (table), std::move (startValues));
    }
};

struct SourceMaker
{
    SourceMaker (SourceType type, SourceRegistry::Maker maker) { SourceRegistry::instance().setMaker (type, std::move (maker)); }
};

} // namespace halcyne
