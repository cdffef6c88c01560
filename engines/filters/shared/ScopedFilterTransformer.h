// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "engines/filters/shared/FilterScope.h"
#include "engines/shared/CoreTransformer.h"

namespace halcyne
{

/** A filter engine whose visualiser shows the signal before or behind it. */
template <typename Core>
class ScopedFilterTransformer : public CoreTransformer<Core>
{
public:
    // The scope learns the rate before the core is prepared, and again at each later prepare(), so
    // it follows a change of rate.
    void prepare (double sampleRate, int maxBlockSize) final
    {
        scope.sampleRate = sampleRate;
        CoreTransformer<Core>::prepare (sampleRate, maxBlockSize);
    }

    void process (const ProcessContext& context, EngineOutput& output) final
    {
        // A filter gets no context, so it works on what the output already holds and leaves its
        // result there.
        filter (output);

        // Both signals are copied after filtering and with the same sample count, so that the two
        // pictures stay in step. Unwatched, the copies are spared.
        if (this->isWatched())
        {
            scope.pre.write (context.inputLeft, context.inputRight, output.numSamples);
            scope.post.write (output.left, output.right, output.numSamples);
        }
    }

    // The scope's state is the only custom state here; setCustomState() hands the same value back
    // to it.
    juce::var getCustomState() const final { return scope.getState(); }
    void setCustomState (const juce::var& state) final { scope.setState (state); }

    FilterScope scope;

protected:
    using CoreTransformer<Core>::CoreTransformer;

private:
    // Called once in each process(), before the scope hears the result. An exception must not
    // leave it.
    virtual void filter (EngineOutput&) noexcept = 0;
};

} // namespace halcyne
