// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "dsp/PreciseStereoSample.h"

#include <complex>

namespace halcyne
{

/** What a second-order section does, with a0 divided out. A new one lets everything pass.

    The makers are those of Bristow-Johnson's "Audio EQ Cookbook". Frequencies are in Hz and kept below half the rate.
*/
struct BiquadCoefficients
{
    static constexpr double butterworthQ = 0.70710678118654752;

    static BiquadCoefficients lowPass (double frequency, double q, double sampleRate) noexcept;
    static BiquadCoefficients highPass (double frequency, double q, double sampleRate) noexcept;

    /** Its gain at the frequency is 1. */
    static BiquadCoefficients bandPass (double frequency, double q, double sampleRate) noexcept;
    static BiquadCoefficients peak (double frequency, double q, double decibels, double sampleRate) noexcept;

    /** The cookbook's slope of 1 is butterworthQ. */
    static BiquadCoefficients lowShelf (double frequency, double q, double decibels, double sampleRate) noexcept;
    static BiquadCoefficients highShelf (double frequency, double q, double decibels, double sampleRate) noexcept;

    std::complex<double> responseAt (double frequency, double sampleRate) const noexcept;

    /** Goes a share, 0..1, of the way to other coefficients. What lies between two stable filters is stable. */
    void approach (const BiquadCoefficients& target, double share) noexcept
    {
        b0 += (target.b0 - b0) * share;
        b1 += (target.b1 - b1) * share;
        b2 += (target.b2 - b2) * share;
        a1 += (target.a1 - a1) * share;
        a2 += (target.a2 - a2) * share;
    }

    bool operator== (const BiquadCoefficients&) const = default;

    double b0 = 1.0, b1 = 0.0, b2 = 0.0, a1 = 0.0, a2 = 0.0;
};

/** A second-order section in transposed direct form II, for filters that stand still or move slowly.

    Sample is float, double, StereoSample or PreciseStereoSample. Below some 200 Hz, floats are not precise enough.
*/
template <typename Sample>
class Biquad
{
public:
    /** Keeps what the filter remembers. */
    void setCoefficients (const BiquadCoefficients& c) noexcept
    {
        b0 = (Number) c.b0;
        b1 = (Number) c.b1;
        b2 = (Number) c.b2;
        a1 = (Number) c.a1;
        a2 = (Number) c.a2;
    }

    void reset() noexcept { first = second = Sample {}; }

    forcedinline Sample process (Sample input) noexcept
    {
        const Sample output = input * b0 + first;
        first = input * b1 + second - output * a1;
        second = input * b2 - output * a2;
        return output;
    }

private:
    using Number = typename juce::dsp::SampleTypeHelpers::ElementType<Sample>::Type;

    Number b0 = 1, b1 = 0, b2 = 0, a1 = 0, a2 = 0;
    Sample first {}, second {};
};

} // namespace halcyne
