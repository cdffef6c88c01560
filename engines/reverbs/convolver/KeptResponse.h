// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/reverbs/convolver/ResponseShaping.h"
#include "plugin/audio/AudioText.h"

#include <array>

namespace halcyne
{

/** The outline of a response, for its picture. */
struct ResponseEnvelope
{
    static constexpr int numBins = 512;

    static ResponseEnvelope of (const ImpulseResponse&);

    std::array<float, numBins> peaks {};
    int length = 0; // samples
};

/** All that the convolver knows of its response. The engine replaces it as a whole, so views and savers always see one
    that agrees with itself. */
struct KeptResponse
{
    bool isLoaded() const noexcept { return original != nullptr; }

    /** The file that it came from, as far as is known. */
    juce::File findFile() const;

    AudioText::Pointer stored;  // what a saved patch holds
    juce::NamedValueSet unread; // a state whose audio could not be loaded: until there is a response, the next save has it again
    std::shared_ptr<const ImpulseResponse> original, processed;
    ResponseEnvelope originalEnvelope, processedEnvelope;

    juce::String irFileName, irDisplayName;
    juce::File lastIRDir;
    bool neuralGenerated = false;
};

} // namespace halcyne
