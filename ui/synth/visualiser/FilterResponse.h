// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include "synth/engine/filters/SynthFilterCoefficients.h"

#include <complex>

namespace halcyne
{

/** What one of the synthesiser's filters does to each frequency, as near as a picture needs it. Always finite. */
class FilterResponse
{
public:
    explicit FilterResponse (const SynthFilterSettings&);

    std::complex<double> operator() (double frequency) const;

private:
    std::complex<double> ladder (double ratio) const;
    std::complex<double> vowel (double angle) const;

    const SynthFilterSettings settings;
    const SynthFilterCoefficients coefficients;
};

} // namespace halcyne
