// SPDX-License-Identifier: AGPL-3.0-or-later
// CMakeLists.txt gives this file the options that turn its loops into vector instructions.
#include "dsp/FftPlan.h"

#include "dsp/Avx2.h"

#include <juce_dsp/juce_dsp.h>

#include <mutex>
#include <span>

#if JUCE_DSP_USE_STATIC_FFTW
    #include <dlfcn.h>
    #include <fftw3.h>
#endif

namespace halcyne
{

namespace
{
/** The bins from the last down to the second. */
HALCYNE_ALSO_FOR_AVX2 void mirror (const float* bins, size_t last, float* __restrict result) noexcept
{
    // Slot k gets the bin that untangle pairs with bin k. With last = 32, slot 0 takes bin 32 and
    // slot 31 takes bin 1, so `bins` must hold last + 1 of them.
    for (size_t k = 0; k < last; ++k)
        std::memcpy (result + 2 * k, bins + 2 * (last - k), sizeof (Bin));
}

/** With c the conjugate of its mirror image, a bin z becomes c + weight × (z - c). A sign of -1 undoes that. */
HALCYNE_ALSO_FOR_AVX2 void untangle (const float* bins,
                                     const float* mirrored,
                                     std::span<const float> weightsReal,
                                     const float* weightsImaginary,
                                     float sign,
                                     float* __restrict result) noexcept
{
    // The same weight serves both ways because its squared magnitude equals its real part. The
    // conjugate weight, applied to the untangled bins and their own mirror image, therefore gives
    // z back exactly, apart from rounding.
    for (size_t k = 0; k < weightsReal.size(); ++k)
    {
        const float cRe = mirrored[2 * k], cIm = -mirrored[2 * k + 1];
        const float re = bins[2 * k] - cRe, im = bins[2 * k + 1] - cIm;
        const float byRe = weightsReal.data()[k], byIm = sign * weightsImaginary[k];
        result[2 * k] = cRe + (re * byRe - im * byIm);
        result[2 * k + 1] = cIm + (re * byIm + im * byRe);
    }
}

HALCYNE_ALSO_FOR_AVX2 void applyWindow (const float* samples, const float* window, int size, float* __restrict result) noexcept
{
    for (int i = 0; i < size; ++i)
        result[i] = samples[i] * window[i];
}

HALCYNE_ALSO_FOR_AVX2 void addWindowed (const float* samples, const float* window, float gain, int size, float* __restrict sum) noexcept
{
    // This adds to what is there, so that overlapping blocks can pile up in `sum`; clearing it
    // first is up to the caller.
    for (int i = 0; i < size; ++i)
        sum[i] += samples[i] * window[i] * gain;
}
} // namespace

/** A transform's space, aligned and cut in two. The output has room for one bin more. */
struct FftPlan::Buffers
{
    // Snapping skips at most 15 floats. For 64 samples the space has 176: the output then starts
    // at 95 at the latest and ends before 159, which leaves 17 floats, and the extra bin needs
    // two.
    Buffers (float* space, int size) noexcept
        : input (juce::snapPointerToAlignment (space, alignment * sizeof (float))), output (input + size + alignment)
    {
    }

    // Each of the two also serves as scratch for the mirrored bins while it holds nothing that is
    // still needed.
    float* input;
    float* output;
};

#if JUCE_DSP_USE_STATIC_FFTW
/** Both directions, for any number of threads at once. */
class FftPlan::ComplexTransform
{
public:
    static constexpr bool canBeShared = true;

    // FFTW's inverse leaves its result too large by the number of complex points. The order here
    // is that of the half-length signal: 1024 real samples come as order 9 and are scaled by
    // 1/512.
    explicit ComplexTransform (int order) : inverseScale (1.0f / (float) (1 << order))
    {
        // The initializer of a static runs once, even if several threads arrive together, and it
        // has to run before the first plan is made below.
        [[maybe_unused]] static const bool once = (makePlannerThreadSafe(), true);

        std::vector<float> space (spaceFor (order + 1));
        const Buffers example (space.data(), 2 << order);
        // FFTW_ESTIMATE plans without running trial transforms, so this space is just a sample of
        // the layout. A plan may later run on other arrays only if they are aligned alike and
        // input and output are separate again, which Buffers provides.
        toBins = fftwf_plan_dft_1d (1 << order, asComplex (example.input), asComplex (example.output), FFTW_FORWARD, FFTW_ESTIMATE);
        toSamples = fftwf_plan_dft_1d (1 << order, asComplex (example.input), asComplex (example.output), FFTW_BACKWARD, FFTW_ESTIMATE);
    }

    ~ComplexTransform()
    {
        fftwf_destroy_plan (toBins);
        fftwf_destroy_plan (toSamples);
    }

    void perform (Buffers buffers, bool isInverse) const noexcept
    {
        fftwf_execute_dft (isInverse ? toSamples : toBins, asComplex (buffers.input), asComplex (buffers.output));
    }

    const float inverseScale;

private:
    /** FFTW has one planner in a process, which other plug-ins use too; only a lock inside FFTW keeps them apart. The library
        with that lock must stay when this module goes. */
    static void makePlannerThreadSafe()
    {
        if (void* library = dlopen ("libfftw3f_threads.so.3", RTLD_NOW | RTLD_NODELETE))
            if (void* function = dlsym (library, "fftwf_make_planner_thread_safe"))
                reinterpret_cast<void (*)()> (function)();
    }

    static fftwf_complex* asComplex (float* parts) noexcept { return reinterpret_cast<fftwf_complex*> (parts); }

    fftwf_plan toBins, toSamples;
};
#else
/** Without FFTW the framework's transform serves. */
class FftPlan::ComplexTransform
{
public:
    static constexpr bool canBeShared = false;

    explicit ComplexTransform (int order) : fft (order) {}

    void perform (Buffers buffers, bool isInverse) const noexcept
    {
        fft.perform (reinterpret_cast<Bin*> (buffers.input), reinterpret_cast<Bin*> (buffers.output), isInverse);
    }

    // The inverse functions multiply by this in either build; 1 leaves the framework's result as
    // it is.
    const float inverseScale = 1.0f;

private:
    juce::dsp::FFT fft;
};
#endif

std::shared_ptr<const FftPlan> FftPlan::forOrder (int order)
{
    if (! ComplexTransform::canBeShared)
        return std::make_shared<FftPlan> (order);

    static std::mutex mutex;
    static std::array<std::shared_ptr<const FftPlan>, highestOrder + 1> plans;

    // Held while a plan is built as well, so two threads that ask for a new order end up with one
    // plan. The order is used as an index unchecked and must not exceed highestOrder.
    const std::lock_guard lock (mutex);
    auto& plan = plans[(size_t) order];

    if (plan == nullptr)
        plan = std::make_shared<FftPlan> (order);

    return plan;
}

// The weights take their size from the window, so the window must stay declared before them.
FftPlan::FftPlan (int order)
    : transform (std::make_unique<ComplexTransform> (order - 1)),
      window ((size_t) 1 << order),
      weightsReal (window.size() / 2),
      weightsImaginary (window.size() / 2)
{
    const auto angleOf = [this] (size_t i) { return juce::MathConstants<double>::twoPi * (double) i / (double) window.size(); };

    // Divided by the size and not by one less, so the window is periodic: it starts at 0, reaches
    // 1 in the middle, and copies half a window apart add up to 1.
    for (size_t i = 0; i < window.size(); ++i)
        window[i] = (float) (0.5 - 0.5 * std::cos (angleOf (i)));

    for (size_t k = 0; k < weightsReal.size(); ++k) // (1 - i e^(-i angle)) / 2
    {
        // The first weight is 0.5 - 0.5i; halfway through the table the angle is 90 degrees and
        // the weight 0, so that bin is just the conjugate of its mirror image.
        weightsReal[k] = (float) (0.5 - 0.5 * std::sin (angleOf (k)));
        weightsImaginary[k] = (float) (-0.5 * std::cos (angleOf (k)));
    }
}

// Defined here, where ComplexTransform is complete, since the unique_ptr has to delete one.
FftPlan::~FftPlan() = default;

// The first and the last bin are real, and share the first bin of the complex signal.
void FftPlan::transformInput (Buffers buffers, Bin* bins) const noexcept
{
    const auto last = weightsReal.size();
    transform->perform (buffers, false);

    // The sums of all even and of all odd samples. Together they make the bin at 0 Hz, their
    // difference the one at half the sample rate.
    const float even = buffers.output[0], odd = buffers.output[1];
    // The complex spectrum repeats after `last` bins, so bin 0 is its own mirror partner. The copy
    // spares mirror() a wrap-around.
    std::copy_n (buffers.output, 2, buffers.output + 2 * last);
    mirror (buffers.output, last, buffers.input);
    untangle (buffers.output, buffers.input, weightsReal, weightsImaginary.data(), 1.0f, reinterpret_cast<float*> (bins));
    // Must follow untangle(), which writes a bin 0 with rounding in its imaginary part and doesn't
    // reach bins[last].
    bins[0] = even + odd;
    bins[last] = even - odd;
}

void FftPlan::transformToOutput (const Bin* bins, Buffers buffers) const noexcept
{
    const auto last = weightsReal.size();
    const auto* parts = reinterpret_cast<const float*> (bins);

    mirror (parts, last, buffers.output);
    untangle (parts, buffers.output, weightsReal, weightsImaginary.data(), -1.0f, buffers.input);
    // Replaces what untangle() left in the first bin. Only the real parts of the outer bins count:
    // from even + odd and even - odd this gets even, the next line odd.
    buffers.input[0] = 0.5f * (bins[0].real() + bins[last].real());
    buffers.input[1] = 0.5f * (bins[0].real() - bins[last].real());
    transform->perform (buffers, true);
}

void FftPlan::forward (const float* samples, Bin* bins, float* space) const noexcept
{
    const Buffers buffers (space, getSize());
    // The copy brings the samples into alignment and keeps the caller's intact, as the input is
    // overwritten later. Each pair of neighbours is now one complex number.
    std::copy_n (samples, getSize(), buffers.input);
    transformInput (buffers, bins);
}

void FftPlan::forwardWindowed (const float* samples, Bin* bins, float* space) const noexcept
{
    const Buffers buffers (space, getSize());
    applyWindow (samples, getWindow(), getSize(), buffers.input);
    transformInput (buffers, bins);
}

void FftPlan::inverse (const Bin* bins, float* samples, float* space) const noexcept
{
    const Buffers buffers (space, getSize());
    transformToOutput (bins, buffers);
    // The real and imaginary parts lie in turn as even and odd samples, so the output is already
    // in the order of time.
    juce::FloatVectorOperations::multiply (samples, buffers.output, transform->inverseScale, getSize());
}

void FftPlan::addInverseWindowed (const Bin* bins, float* samples, float gain, float* space) const noexcept
{
    const Buffers buffers (space, getSize());
    transformToOutput (bins, buffers);
    addWindowed (buffers.output, getWindow(), gain * transform->inverseScale, getSize(), samples);
}

} // namespace halcyne
