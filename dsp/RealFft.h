// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/FftPlan.h"

#include <array>

namespace halcyne
{

/** The Fourier transform of real signals, for the audio thread, at every size up to the one it was made for.

    The framework's FFT won't do there: on top of FFTW it works in place, for which FFTW may allocate in every call, and
    without vector instructions. Here the plans are made once and shared by all; only the constructor locks and allocates.
    One object serves one thread at a time.
*/
class RealFft
{
public:
    static constexpr int lowestOrder = FftPlan::lowestOrder, highestOrder = FftPlan::highestOrder;

    /** For up to 2^maxOrder samples, which is also the size at the start. */
    explicit RealFft (int maxOrder);

    void setOrder (int newOrder) noexcept;

    int getOrder() const noexcept { return order; }
    int getSize() const noexcept { return 1 << order; }
    int getNumBins() const noexcept { return getSize() / 2 + 1; }

    /** The periodic Hann window of the present size. */
    const float* getWindow() const noexcept { return getPlan().getWindow(); }

    /** N samples to N/2 + 1 bins, unscaled: a constant 1 gives N in bin 0. */
    void forward (const float* samples, Bin* bins) noexcept { getPlan().forward (samples, bins, space.data()); }

    /** The same through the window: a sine of amplitude 1 gives N/4 in its bin. */
    void forwardWindowed (const float* samples, Bin* bins) noexcept { getPlan().forwardWindowed (samples, bins, space.data()); }

    /** Undoes forward(). */
    void inverse (const Bin* bins, float* samples) noexcept { getPlan().inverse (bins, samples, space.data()); }

    /** The inverse through the window and times a gain, added to what is there. */
    void addInverseWindowed (const Bin* bins, float* samples, float gain) noexcept
    {
        getPlan().addInverseWindowed (bins, samples, gain, space.data());
    }

private:
    const FftPlan& getPlan() const noexcept { return *plans[(size_t) order]; }

    const int maxOrder;
    int order;
    std::array<std::shared_ptr<const FftPlan>, highestOrder + 1> plans;
    std::vector<float> space;
};

} // namespace halcyne
