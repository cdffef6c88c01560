// SPDX-License-Identifier: AGPL-3.0-or-later
#include "dsp/RealFft.h"

#include <juce_dsp/juce_dsp.h>

#include <mutex>

#if JUCE_DSP_USE_STATIC_FFTW
    #include <dlfcn.h>
    #include <fftw3.h>
#endif

namespace halcyne
{

namespace
{
/** Where a transform takes place; aligned for the widest vector instructions. */
class Workspace
{
public:
    explicit Workspace (int size) : memory ((size_t) (3 * size) + 2 * padding)
    {
        samples = juce::snapPointerToAlignment (memory.data(), padding * sizeof (float));
        bins = reinterpret_cast<Bin*> (samples + size);
    }

    float* samples;
    Bin* bins; // room for N, which the framework's transform needs

private:
    static constexpr size_t padding = 16;
    std::vector<float> memory;
};

#if JUCE_DSP_USE_STATIC_FFTW
/** FFTW has one planner in a process, which other plug-ins use too; only a lock inside FFTW keeps them apart. The library
    with that lock must stay when this module goes. */
void makePlannerThreadSafe()
{
    if (void* library = dlopen ("libfftw3f_threads.so.3", RTLD_NOW | RTLD_NODELETE))
        if (void* function = dlsym (library, "fftwf_make_planner_thread_safe"))
            reinterpret_cast<void (*)()> (function)();
}

/** Both directions of one size, for any number of threads at once. */
class Plan
{
public:
    explicit Plan (int order)
    {
        [[maybe_unused]] static const bool once = (makePlannerThreadSafe(), true);

        const int size = 1 << order;
        const Workspace example (size);
        toBins = fftwf_plan_dft_r2c_1d (size, example.samples, binsOf (example), FFTW_ESTIMATE);
        toSamples = fftwf_plan_dft_c2r_1d (size, binsOf (example), example.samples, FFTW_ESTIMATE);
        inverseScale = 1.0f / (float) size;
    }

    ~Plan()
    {
        fftwf_destroy_plan (toBins);
        fftwf_destroy_plan (toSamples);
    }

    void forward (Workspace& work) const noexcept { fftwf_execute_dft_r2c (toBins, work.samples, binsOf (work)); }
    void inverse (Workspace& work) const noexcept { fftwf_execute_dft_c2r (toSamples, binsOf (work), work.samples); }

    float inverseScale;

private:
    static fftwf_complex* binsOf (const Workspace& work) noexcept { return reinterpret_cast<fftwf_complex*> (work.bins); }

    fftwf_plan toBins, toSamples;
};

template <typename Size>
std::shared_ptr<const Size> sizeOfOrder (int order)
{
    static std::mutex mutex;
    static std::array<std::shared_ptr<const Size>, RealFft::highestOrder + 1> sizes;

    const std::lock_guard lock (mutex);
    auto& size = sizes[(size_t) order];

    if (size == nullptr)
        size = std::make_shared<Size> (order);

    return size;
}
#else
/** Without FFTW the framework's transform serves. It can't be shared between threads. */
class Plan
{
public:
    explicit Plan (int order) : fft (order) {}

    void forward (Workspace& work) const noexcept
    {
        std::copy_n (work.samples, fft.getSize(), reinterpret_cast<float*> (work.bins));
        fft.performRealOnlyForwardTransform (reinterpret_cast<float*> (work.bins), true);
    }

    void inverse (Workspace& work) const noexcept
    {
        fft.performRealOnlyInverseTransform (reinterpret_cast<float*> (work.bins));
        std::copy_n (reinterpret_cast<float*> (work.bins), fft.getSize(), work.samples);
    }

    float inverseScale = 1.0f;

private:
    juce::dsp::FFT fft;
};

template <typename Size>
std::shared_ptr<const Size> sizeOfOrder (int order)
{
    return std::make_shared<Size> (order);
}
#endif

struct Size
{
    explicit Size (int order) : plan (order), window ((size_t) 1 << order)
    {
        for (size_t i = 0; i < window.size(); ++i)
            window[i] = (float) (0.5 - 0.5 * std::cos (juce::MathConstants<double>::twoPi * (double) i / (double) window.size()));
    }

    Plan plan;
    std::vector<float> window;
};
} // namespace

struct RealFft::Engine
{
    Workspace work;
    std::array<std::shared_ptr<const Size>, highestOrder + 1> sizes {};
};

RealFft::RealFft (int maxOrderToUse) : maxOrder (juce::jlimit (lowestOrder, highestOrder, maxOrderToUse)), order (maxOrder)
{
    engine.reset (new Engine { Workspace (1 << maxOrder) });

    for (int each = lowestOrder; each <= maxOrder; ++each)
        engine->sizes[(size_t) each] = sizeOfOrder<Size> (each);
}

RealFft::~RealFft() = default;

void RealFft::setOrder (int newOrder) noexcept
{
    order = juce::jlimit (lowestOrder, maxOrder, newOrder);
}

const float* RealFft::getWindow() const noexcept
{
    return engine->sizes[(size_t) order]->window.data();
}

void RealFft::forward (const float* samples, Bin* bins) noexcept
{
    std::copy_n (samples, getSize(), engine->work.samples);
    engine->sizes[(size_t) order]->plan.forward (engine->work);
    std::copy_n (engine->work.bins, getNumBins(), bins);
}

void RealFft::forwardWindowed (const float* samples, Bin* bins) noexcept
{
    juce::FloatVectorOperations::multiply (engine->work.samples, samples, getWindow(), getSize());
    engine->sizes[(size_t) order]->plan.forward (engine->work);
    std::copy_n (engine->work.bins, getNumBins(), bins);
}

void RealFft::inverse (const Bin* bins, float* samples) noexcept
{
    const auto& plan = engine->sizes[(size_t) order]->plan;
    std::copy_n (bins, getNumBins(), engine->work.bins);
    plan.inverse (engine->work);
    juce::FloatVectorOperations::multiply (samples, engine->work.samples, plan.inverseScale, getSize());
}

void RealFft::addInverseWindowed (const Bin* bins, float* samples, float gain) noexcept
{
    const auto& plan = engine->sizes[(size_t) order]->plan;
    std::copy_n (bins, getNumBins(), engine->work.bins);
    plan.inverse (engine->work);
    juce::FloatVectorOperations::multiply (engine->work.samples, getWindow(), getSize());
    juce::FloatVectorOperations::addWithMultiply (samples, engine->work.samples, gain * plan.inverseScale, getSize());
}

} // namespace halcyne
