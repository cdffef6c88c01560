// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <complex>
#include <memory>
#include <vector>

namespace halcyne
{

using Bin = std::complex<float>;

/** The Fourier transform of real signals at one size: the tables, without the memory to work in. RealFft adds that, and
    tells what each transform does; who has transforms by the dozen, as voices do, saves memory by working on the stack.

    Even and odd samples are taken as the two parts of a complex signal of half the length, whose spectrum is then untangled
    (Numerical Recipes, "FFT of a single real function"). That is twice as fast as FFTW's own real transform.
*/
class FftPlan
{
public:
    static constexpr int lowestOrder = 6, highestOrder = 16;

    /** Locks and may allocate. Where the library allows it, all who ask get the same one; each uses it on one thread at a time. */
    static std::shared_ptr<const FftPlan> forOrder (int order);

    explicit FftPlan (int order);
    ~FftPlan();

    /** How many floats a transform needs as its `space`. They may hold anything and lie anywhere. */
    static constexpr size_t spaceFor (int order) noexcept { return ((size_t) 2 << order) + 3 * alignment; }

    int getSize() const noexcept { return (int) window.size(); }
    int getNumBins() const noexcept { return getSize() / 2 + 1; }
    const float* getWindow() const noexcept { return window.data(); }

    void forward (const float* samples, Bin* bins, float* space) const noexcept;
    void forwardWindowed (const float* samples, Bin* bins, float* space) const noexcept;
    void inverse (const Bin* bins, float* samples, float* space) const noexcept;
    void addInverseWindowed (const Bin* bins, float* samples, float gain, float* space) const noexcept;

private:
    static constexpr size_t alignment = 16; // floats in the widest vector

    class ComplexTransform;
    struct Buffers;

    void transformInput (Buffers, Bin* bins) const noexcept;
    void transformToOutput (const Bin* bins, Buffers) const noexcept;

    std::unique_ptr<ComplexTransform> transform;
    std::vector<float> window;
    std::vector<float> weightsReal, weightsImaginary; // of the untangling
};

} // namespace halcyne
