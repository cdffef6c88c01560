// SPDX-License-Identifier: AGPL-3.0-or-later
#include "synth/engine/filters/Vowels.h"

#include <complex>

namespace halcyne
{

namespace vowels
{
using namespace synthMath;

namespace
{
// Shapes a voice out of five resonators whose frequency, level and bandwidth are read between the
// entries of a table of voices and vowels. fillFormants turns one place in that table into
// coefficients, and findGain evens out how loud the places are. Its gains are measured once, by
// measureGain, on the coefficients that fillFormants delivers, so a change there reaches the gains
// by itself. For the same reason fillFormants must not call findGain: the gain table would be
// asked for while it is still being built.
constexpr double tunedRate = 44100.0; // at which the formants have their level
constexpr int numVoices = 5, numVowels = 7, numGains = 33;
constexpr auto numFormants = SynthFilterCoefficients::numFormants;

struct Formant
{
    float frequency, decibels, bandwidth;
};

// clang-format off
constexpr Formant vowelFormantTable[numVoices][numVowels][numFormants] { // I, E, AE, OE, A, O, U
    { // bass
      { { 250, 0, 60 }, { 1750, -30, 90 }, { 2600, -16, 100 }, { 3050, -22, 120 }, { 3340, -28, 120 } },
      { { 400, 0, 40 }, { 1620, -12, 80 }, { 2400, -9, 100 }, { 2800, -12, 120 }, { 3100, -18, 120 } },
      { { 480, 0, 49 }, { 1407, -10, 76 }, { 2331, -9, 104 }, { 2637, -11, 120 }, { 2937, -19, 124 } },
      { { 452, 0, 46 }, { 1305, -10, 77 }, { 2354, -9, 103 }, { 2690, -11, 120 }, { 2991, -19, 123 } },
      { { 600, 0, 60 }, { 1040, -7, 70 }, { 2250, -9, 110 }, { 2450, -9, 120 }, { 2750, -20, 130 } },
      { { 400, 0, 40 }, { 750, -11, 80 }, { 2400, -21, 100 }, { 2600, -20, 120 }, { 2900, -40, 120 } },
      { { 350, 0, 40 }, { 600, -20, 80 }, { 2400, -32, 100 }, { 2675, -28, 120 }, { 2950, -36, 120 } },
    },
    { // tenor
      { { 290, 0, 40 }, { 1870, -15, 90 }, { 2800, -18, 100 }, { 3250, -20, 120 }, { 3540, -30, 120 } },
      { { 440, 0, 70 }, { 1700, -14, 80 }, { 2600, -12, 100 }, { 3200, -14, 120 }, { 3580, -20, 120 } },
      { { 524, 0, 74 }, { 1469, -10, 84 }, { 2622, -10, 109 }, { 3061, -11, 124 }, { 3428, -21, 129 } },
      { { 495, 0, 73 }, { 1365, -12, 83 }, { 2615, -10, 106 }, { 3107, -12, 123 }, { 3478, -21, 126 } },
      { { 650, 0, 80 }, { 1080, -6, 90 }, { 2650, -7, 120 }, { 2900, -8, 130 }, { 3250, -22, 140 } },
      { { 400, 0, 70 }, { 800, -10, 80 }, { 2600, -12, 100 }, { 2800, -12, 130 }, { 3000, -26, 135 } },
      { { 350, 0, 40 }, { 600, -20, 60 }, { 2700, -17, 100 }, { 2900, -14, 120 }, { 3300, -26, 120 } },
    },
    { // countertenor
      { { 270, 0, 40 }, { 1850, -24, 90 }, { 2900, -24, 100 }, { 3350, -36, 120 }, { 3590, -36, 120 } },
      { { 440, 0, 70 }, { 1800, -14, 80 }, { 2700, -18, 100 }, { 3000, -20, 120 }, { 3300, -20, 120 } },
      { { 528, 0, 74 }, { 1541, -10, 84 }, { 2722, -20, 109 }, { 3000, -22, 124 }, { 3322, -28, 129 } },
      { { 497, 0, 73 }, { 1436, -12, 83 }, { 2715, -20, 106 }, { 3000, -21, 123 }, { 3315, -25, 126 } },
      { { 660, 0, 80 }, { 1120, -6, 90 }, { 2750, -23, 120 }, { 3000, -24, 130 }, { 3350, -38, 140 } },
      { { 430, 0, 40 }, { 820, -10, 80 }, { 2700, -26, 100 }, { 3000, -22, 120 }, { 3300, -34, 120 } },
      { { 370, 0, 40 }, { 630, -20, 60 }, { 2750, -23, 100 }, { 3000, -30, 120 }, { 3400, -34, 120 } },
    },
    { // alto
      { { 350, 0, 50 }, { 1700, -20, 100 }, { 2700, -30, 120 }, { 3700, -36, 150 }, { 4950, -60, 200 } },
      { { 400, 0, 60 }, { 1600, -24, 80 }, { 2700, -30, 120 }, { 3300, -35, 150 }, { 4950, -60, 200 } },
      { { 546, 0, 69 }, { 1462, -15, 84 }, { 2745, -26, 120 }, { 3389, -35, 141 }, { 4950, -60, 173 } },
      { { 492, 0, 66 }, { 1333, -18, 83 }, { 2730, -27, 120 }, { 3359, -35, 144 }, { 4950, -60, 182 } },
      { { 800, 0, 80 }, { 1150, -4, 90 }, { 2800, -20, 120 }, { 3500, -36, 130 }, { 4950, -60, 140 } },
      { { 450, 0, 70 }, { 800, -9, 80 }, { 2830, -16, 100 }, { 3500, -28, 130 }, { 4950, -55, 135 } },
      { { 325, 0, 50 }, { 700, -12, 60 }, { 2530, -30, 170 }, { 3500, -40, 180 }, { 4950, -64, 200 } },
    },
    { // soprano
      { { 270, 0, 60 }, { 2140, -12, 90 }, { 2950, -26, 100 }, { 3900, -26, 120 }, { 4950, -44, 120 } },
      { { 350, 0, 60 }, { 2000, -20, 100 }, { 2800, -15, 120 }, { 3600, -40, 150 }, { 4950, -56, 200 } },
      { { 508, 0, 69 }, { 1653, -14, 96 }, { 2845, -23, 120 }, { 3732, -31, 141 }, { 4950, -53, 173 } },
      { { 449, 0, 66 }, { 1559, -16, 97 }, { 2830, -20, 120 }, { 3687, -34, 144 }, { 4950, -54, 182 } },
      { { 800, 0, 80 }, { 1150, -6, 90 }, { 2900, -32, 120 }, { 3900, -20, 130 }, { 4950, -50, 140 } },
      { { 450, 0, 40 }, { 800, -11, 80 }, { 2830, -22, 100 }, { 3800, -22, 120 }, { 4950, -50, 120 } },
      { { 325, 0, 50 }, { 700, -16, 60 }, { 2700, -35, 170 }, { 3800, -40, 180 }, { 4950, -60, 200 } },
    },
};
// clang-format on

/** A place between two of so many entries. */
struct Between
{
    // The index stops at the last entry but one, so that index + 1 can be read too: place 2.25
    // gives index 2 and share 0.25, place 4 of 5 entries gives index 3 and share 1. The share is
    // not limited, so callers have to keep the place within the table.
    Between (float place, int count) noexcept : index (std::clamp ((int) place, 0, count - 2)), share (place - (float) index) {}

    int index;
    float share;
};

// Reads four neighbours: first between two columns in each of two rows, then between the rows.
template <typename Read>
float interpolate (Between row, Between column, Read&& read) noexcept
{
    const auto along = [&] (int r) { return mix (read (r, column.index), read (r, column.index + 1), column.share); };
    return mix (along (row.index), along (row.index + 1), row.share);
}

/** Brings a saw of 110 Hz to one level, at half resonance. Each harmonic is weighed by the filter's response. */
float measureGain (int passes, int voice, float vowel)
{
    constexpr double rate = tunedRate, pitch = 110.0, wantedRms = 0.2508, circle = juce::MathConstants<double>::twoPi;
    SynthFilterCoefficients c;
    fillFormants (c, { .resonance = 0.5f, .vowel = vowel, .voice = (float) voice }, (float) rate);
    double power = 0.0;

    // The harmonics below half the rate, 200 of them, are weighed one by one; as they differ in
    // frequency, their powers simply add up.
    for (int harmonic = 1; harmonic * pitch < 0.5 * rate; ++harmonic)
    {
        // One sample of delay as this harmonic sees it. Each resonator's response is then b0 / (1
        // + a1 delay + a2 delay^2).
        const auto delay = std::polar (1.0, -circle * harmonic * pitch / rate);
        std::complex<double> sum;

        for (size_t i = 0; i < numFormants; ++i)
        {
            const auto poles = 1.0 + delay * ((double) c.formantA1[i] + delay * (double) c.formantA2[i]);
            const auto response = std::conj (poles) * (c.formantB0[i] / std::norm (poles));
            // The second pass squares the response of each formant on its own, before the level is
            // applied, so the level counts once.
            sum += (passes == 2 ? response * response : response) * (double) c.formantGain[i];
        }

        // A saw between -1 and 1 has harmonics of 2 / (pi n). The one-pole low-pass adds
        // vowelSmoothing here and divides by 1 - (1 - vowelSmoothing) delay in the next line.
        const double amplitude = 4.0 / (circle * harmonic) * c.vowelSmoothing;
        power += 0.5 * amplitude * amplitude * std::norm (sum) / std::norm (1.0 - (1.0 - c.vowelSmoothing) * delay);
    }

    return (float) (wantedRms / std::sqrt (power));
}

struct GainTable
{
    GainTable()
    {
        // 2 passes, 5 voices and 33 places make 330 measurements. Logarithms are kept so that
        // findGain moves between two gains in even ratios: halfway between 1 and 4 lies 2.
        for (int pass = 0; pass < 2; ++pass)
            for (int voice = 0; voice < numVoices; ++voice)
                for (int i = 0; i < numGains; ++i)
                    logarithms[pass][voice][i] = std::log (measureGain (pass + 1, voice, (float) i / (numGains - 1)));
    }

    float logarithms[2][numVoices][numGains];
};
} // namespace

void fillFormants (SynthFilterCoefficients& c, const SynthFilterSettings& settings, float sampleRate) noexcept
{
    const Between voice (settings.voice, numVoices), vowel (settings.vowel * (numVowels - 1), numVowels);
    // Falls from 2 through 1.2 at half resonance to 0.4 at full, so more resonance means narrower
    // formants.
    const float widening = 2.0f - 1.6f * clamp01 (settings.resonance);
    const float rateGain = (float) tunedRate / sampleRate; // a resonator rings as much louder as the rate is higher

    for (size_t i = 0; i < numFormants; ++i)
    {
        // In octaves, so that halfway between 400 and 800 Hz lies 566 Hz and not 600.
        const float octaves = interpolate (voice, vowel, [i] (int r, int v) { return std::log2 (vowelFormantTable[r][v][i].frequency); });
        const float decibels = interpolate (voice, vowel, [i] (int r, int v) { return vowelFormantTable[r][v][i].decibels; });
        const float bandwidth = interpolate (voice, vowel, [i] (int r, int v) { return vowelFormantTable[r][v][i].bandwidth; });

        // The upper limit stays below half the rate, past which a formant shifted upwards would
        // fold back.
        const float frequency = std::min (std::max (std::exp2 (octaves + settings.formantShift), 20.0f), 0.45f * sampleRate);
        // The radius of the poles: a bandwidth of 60 Hz at half resonance becomes 72 Hz, which
        // gives 0.995 at 44,100 Hz. The minimum of 10 Hz keeps it below 1, so that the resonator
        // dies away.
        const float radius = std::exp (-pi * std::clamp (bandwidth * widening, 10.0f, 2000.0f) / sampleRate);

        // Shrinks with the bandwidth while the ringing grows, so the height of the peak hardly
        // depends on the resonance.
        c.formantB0[i] = 0.5f * (1.0f - radius * radius) * rateGain;
        c.formantA1[i] = -2.0f * radius * std::cos (twoPi * frequency / sampleRate);
        c.formantA2[i] = radius * radius;
        c.formantGain[i] = juce::Decibels::decibelsToGain (decibels);
    }

    c.vowelSmoothing = onePoleShare (900.0, sampleRate);
}

float findGain (const SynthFilterSettings& settings) noexcept
{
    // Built by the first call and shared by the later ones; C++ lets one thread build it while
    // others wait.
    static const GainTable vowelGainTable;
    const auto& rows = vowelGainTable.logarithms[settings.structure.passes >= 2 ? 1 : 0];

    return std::exp (interpolate ({ settings.voice, numVoices },
                                  { settings.vowel * (numGains - 1), numGains },
                                  [&] (int voice, int i) { return rows[voice][i]; }));
}
} // namespace vowels

} // namespace halcyne
