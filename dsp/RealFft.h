// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <complex>
#include <memory>

namespace halcyne
{

using Bin = std::complex<float>;

/** The Fourier transform of real signals, for the audio thread, at every size up to the one it was made for.

    The framework's FFT won't do there: on top of FFTW it works in place, for which FFTW may allocate in every call, and
    without vector instructions. Here the plans are made once and shared by all; only the constructor locks and allocates.
    One object serves one thread at a time.
*/
class RealFft
{
public:
    static constexpr int lowestOrder = 6, highestOrder = 16;

    /** For up to 2^maxOrder samples, which is also the size at the start. */
    explicit RealFft (int maxOrder);
    ~RealFft();

    void setOrder (int newOrder) noexcept;

    int getOrder() const noexcept { return order; }
    int getSize() const noexcept { return 1 << order; }
    int getNumBins() const noexcept { return getSize() / 2 + 1; }

    /** The periodic Hann window of the present size. */
    const float* getWindow() const noexcept;

    /** N samples to N/2 + 1 bins, unscaled: a constant 1 gives N in bin 0. */
    void forward (const float* samples, Bin* bins) noexcept;

    /** The same through the window: a sine of amplitude 1 gives N/4 in its bin. */
    void forwardWindowed (const float* samples, Bin* bins) noexcept;

    /** Undoes forward(). */
    void inverse (const Bin* bins, float* samples) noexcept;

    /** The inverse through the window and times a gain, added to what is there. */
    void addInverseWindowed (const Bin* bins, float* samples, float gain) noexcept;

private:
    struct Engine;

    std::unique_ptr<Engine> engine;
    const int maxOrder;
    int order;
};

} // namespace halcyne
