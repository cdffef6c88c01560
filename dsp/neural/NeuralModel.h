// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <juce_core/juce_core.h>

#include <memory>
#include <stdexcept>
#include <string_view>

namespace halcyne::nam
{

/** A neural model of an amplifier, a cabinet or a tape machine: one channel in, one out, at whatever rate it is fed. */
class DSP
{
public:
    virtual ~DSP() = default;

    /** Takes any number of frames, in place or not. How they are cut into calls changes nothing. Never allocates. */
    virtual void process (const float* input, float* output, int numFrames) noexcept = 0;

    /** Lets a new model listen to silence until it has settled, and remembers that state. get_dsp() has done this. */
    virtual void prewarm() noexcept = 0;

    /** Goes back to the settled state. Fit for the audio thread. */
    virtual void reset() noexcept = 0;
};

/** Its text is meant for the user. */
struct ModelError : std::runtime_error
{
    explicit ModelError (const juce::String& reason) : std::runtime_error (reason.toStdString()) {}
};

/** Reads a .nam file and returns a model that is ready to play, or throws a ModelError. Whatever a file asks for that
    isn't built here is an error too: a model never plays wrongly. */
std::unique_ptr<DSP> get_dsp (const juce::File&);

/** The same for the text of such a file. */
std::unique_ptr<DSP> parseModel (std::string_view json);

} // namespace halcyne::nam
