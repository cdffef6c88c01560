// SPDX-License-Identifier: AGPL-3.0-or-later
#pragma once

#include <cmath>

namespace halcyne
{

/** The envelope of a sample's voice. Each stage approaches its target as a capacitor would. */
class SampleAdsr
{
public:
    struct Settings
    {
        /** The share of the distance that is left after one sample, when 5 % (e^-3) is left after the whole time. */
        static double coefficientFor (float milliseconds, double sampleRate) noexcept
        {
            return std::exp (-timeConstants / (milliseconds * 0.001 * sampleRate));
        }

        double attack = 0.0, decay = 0.0, sustain = 1.0, release = 0.0; // all but the sustain are coefficients
    };

    /** How long a release of this time takes from full level to the end. */
    static double secondsToSilence (float milliseconds) noexcept { return milliseconds * 0.001 * -std::log (arrived) / timeConstants; }

    void reset() noexcept { *this = {}; }

    /** From the level that it has. */
    void start() noexcept { stage = Stage::attack; }

    void release() noexcept { stage = isIdle() ? Stage::idle : Stage::release; }

    bool isIdle() const noexcept { return stage == Stage::idle; }
    float getLevel() const noexcept { return (float) level; }

    /** True while next() would change nothing. */
    bool isResting (const Settings& settings) const noexcept { return isIdle() || (stage == Stage::sustain && level == settings.sustain); }

    float next (const Settings& settings) noexcept
    {
        switch (stage)
        {
            case Stage::attack:
                if (approach (attackTarget, settings.attack); level >= 1.0)
                {
                    level = 1.0;
                    stage = Stage::decay;
                }
                break;

            case Stage::decay:
                if (approach (settings.sustain, settings.decay); std::abs (level - settings.sustain) < arrived)
                    stage = Stage::sustain;
                break;

            case Stage::sustain:
                approach (settings.sustain, std::abs (level - settings.sustain) < inaudible ? 0.0 : sustainCoefficient);
                break;

            case Stage::release:
                if (approach (0.0, settings.release); level < arrived)
                    reset();
                break;

            case Stage::idle:
                break;
        }

        return (float) level;
    }

private:
    enum class Stage
    {
        idle,
        attack,
        decay,
        sustain,
        release
    };

    static constexpr double timeConstants = 3.0;
    static constexpr double attackTarget = 1.5; // beyond 1, so that it gets there
    static constexpr double arrived = 1.0e-4, inaudible = 1.0e-7;
    static constexpr double sustainCoefficient = 0.99; // follows the knob without a click

    void approach (double target, double coefficient) noexcept { level = target + (level - target) * coefficient; }

    Stage stage = Stage::idle;
    double level = 0.0; // in a float, the steps of a long decay would be lost to rounding
};

} // namespace halcyne
