// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/WaveShape.h"

#include "processor/TransformerProcessor.h"
#include "synth/sources/wavetables/BasicShapes.h"
#include "synth/sources/wavetables/WaveTableLibrary.h"
#include "ui/synth/panel/display/ModeDisplay.h"

namespace halcyne
{

namespace
{
// Turns an oscillator's settings into a plain value that can be compared, and draws its cycle from
// that value alone. read() gathers knobs and live values and settles on a basic shape or a table
// of the library. addTo() then sends each point through readWarped() and the grit and adds it to
// the curve. As it adds, the caller must clear the curve first and can sum several oscillators in
// it.
constexpr float shownPitch = 110.0f; // decides how many harmonics the picture has

// The order of the stages matters: the phase is distorted, then modulated by the wave's own value
// at that distorted phase, then split into two harmonic phases, and the mix of those is folded
// last. The higher harmonic is read only when the blend calls for it.
template <typename Reader>
float readWarped (const Reader& read, double phase, const WarpParams& warp)
{
    phase = phaseDistort (phase, warp.pd);

    if (warp.pmDepth > 0.0f)
        phase = applyPhaseModulation (phase, read (phase), warp);

    const auto harmonics = harmonicPhases (phase, warp.harm);
    const float lower = read (harmonics.lower);
    return waveFold (harmonics.blend > 0.0f ? synthMath::mix (lower, read (harmonics.higher), harmonics.blend) : lower, warp);
}
} // namespace

WaveShape WaveShape::read (const SynthPanelContext& context, int oscillator)
{
    using Live = SynthDisplay::LiveOscillator;
    const auto knob = [&] (const char* suffix) { return context.parameters.ofOscillator (oscillator, suffix); };
    const auto live = [&] (SynthDisplay::Value Live::*value, const char* suffix) {
        return readLive (context.synth, oscillator, value, knob (suffix).getFraction());
    };

    // The index is held at the last basic shape, which stays in place if no table is chosen below.
    // The bits use the knob's own value and not its fraction, as their range is 1..16.
    WaveShape shape { .basicShape = juce::jmin (knob ("_wave").getIndex(), numBasicShapes - 1),
                      .table = nullptr,
                      .pd = synthMath::clamp01 (live (&Live::phaseDistortion, "_pd")),
                      .fold = synthMath::clamp01 (live (&Live::fold, "_fold")),
                      .symmetry = juce::jlimit (-1.0f, 1.0f, live (&Live::foldSymmetry, "_foldsym")),
                      .harm = knob ("_harm").getFraction(),
                      .pmDepth = knob ("_pmdepth").getFraction(),
                      .pmAsym = knob ("_pmasym").getFraction(),
                      .foldType = (FoldType) knob ("_foldtype").getIndex(),
                      .drive = synthMath::clamp01 (live (&Live::gritDrive, "_grit_drive")),
                      .character = synthMath::clamp01 (live (&Live::gritCharacter, "_grit_char")),
                      .bits = juce::jlimit (
                          1.0f, 16.0f, readLive (context.synth, oscillator, &Live::gritBits, knob ("_grit_bits").get())) };

    if (const int index = context.synth.getOscWaveTableIndex (oscillator); index >= 0 && knob ("_wave").getIndex() >= numBasicShapes)
    {
        // Set even if the table is still nullptr, so that addTo() can tell a missing table from a
        // basic shape.
        shape.basicShape = -1;
        shape.table = context.processor.getSourceServices().waveTables.useTable (index);
    }

    // Without any folding the source stays at -1, so a change of it doesn't make two shapes
    // unequal.
    if (const int source = knob ("_foldsrc").getIndex(); source > 0 && shape.fold > 0.0f)
    {
        // For oscillator 1, source 1 gives 0 and source 2 gives 2.
        shape.foldOscillator = getFoldOscillator (oscillator, source);
        // Part of the comparison, so that a new key for the source oscillator makes this shape
        // count as changed too.
        shape.foldCycleKey = context.synth.getOscWaveformKey (shape.foldOscillator);
    }

    return shape;
}

void WaveShape::addTo (std::span<float> curve, float position, juce::Range<float> phases, float gain, const OscCycle* foldCycle) const
{
    const WarpParams warp { pd, fold, symmetry, foldType, foldCycle, harm, pmDepth, pmAsym };
    const GritParams grit { drive, character, bits };
    // 220 points have 219 steps between them, which puts the last point on the end of the range.
    // The curve needs at least two points.
    const double step = (double) phases.getLength() / (double) (curve.size() - 1);

    // Generic because the readers below are of different types. The limit of 1.0 keeps rounding in
    // the last step from running past the end of the cycle.
    const auto add = [&] (const auto& read) {
        for (size_t i = 0; i < curve.size(); ++i)
            curve[i] += gain * applyGrit (readWarped (read, juce::jmin (1.0, phases.getStart() + step * (double) i), warp), grit);
    };

    if (table != nullptr)
        add (WaveTableReader (table->left(), table->numFrames, position, pickWaveTableMipLevels (shownPitch)));
    else if (basicShape >= 0)
        add (ShapeReader (getBandLimitedTables(), basicShape, shapeParamFromPosition (position), pickShapeMipLevels (shownPitch)));
    else
        add (ShapeReader());
}

} // namespace halcyne
