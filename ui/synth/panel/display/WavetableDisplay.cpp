// SPDX-License-Identifier: AGPL-3.0-or-later
#include "ui/synth/panel/display/WavetableDisplay.h"

#include "theme/Curves.h"

namespace halcyne
{

namespace
{
// Draws the cycle as a line, or all frames as a terrain in 3-D. update() builds a key of what the
// frames depend on, and when it differs from the last one it throws the terrain samples away and
// renders the fold cycles anew. paint() works from what update() has stored, so update() has to
// come first. The terrain is rendered only when a paint finds it missing or of another size,
// whereas the curve at the current position is rendered in each paint.
constexpr size_t numPoints = 220, numLargePoints = 320;

/** More lines than pixels only make the picture slow. */
constexpr int mostFrames = 256;

/** Thin lines on dark blue need lighter colours. */
const std::array terrainColours { synthPanel::oscillatorColours[0], juce::Colour (0xff78bae8), juce::Colour (0xffcfa0f6) };
} // namespace

WavetableDisplay::WavetableDisplay (const SynthPanelContext& c, int index, const WaveView& v) : ModeDisplay (c, index), view (v)
{
    // Starts at the targets, so that a new display doesn't glide in from 0.
    for (size_t i = 0; i < shownWavePositions.size(); ++i)
        shownWavePositions[i] = readPosition ((int) i);
}

bool WavetableDisplay::update (double elapsedMilliseconds)
{
    const bool isAnotherWave = renew (key, buildWaveImageKey());

    if (isAnotherWave)
    {
        // An empty vector can't match the size that paintWave3D() expects, which makes it render
        // the frames again.
        terrainSamples.clear();
        renderFoldCycles();
    }

    const bool hasTurned = renew (shownAngles, view.getShownAngles());
    // glidePositions() stands first because || would otherwise skip it, and the positions would
    // stop for that step.
    return glidePositions (elapsedMilliseconds) || hasTurned || isAnotherWave;
}

WavetableDisplay::WaveImageKey WavetableDisplay::buildWaveImageKey() const
{
    WaveImageKey now { {}, view.getPhases(), context.parameters["synth_wd_oscsum"].isOn(), context.parameters["synth_wd_2d3d"].isOn() };

    // Alone, oscillator 1 gets the gains 0, 1, 0; in the sum each gets its level. A part without
    // gain keeps its defaults, so that turning the knobs of a silent oscillator doesn't discard
    // the terrain.
    for (int i = 0; i < numSynthOscillators; ++i)
        if (const float gain = now.isSum ? context.parameters.ofChannel (i, "_level").getFraction() : (float) (i == oscillator);
            gain > 0.0f)
            now.parts[(size_t) i] = { WaveShape::read (context, i), gain };

    return now;
}

void WavetableDisplay::renderFoldCycles()
{
    // The cycle is made in place and then filled. Without a source, or if rendering fails, it is
    // emptied again, and render() passes nullptr for it.
    for (size_t i = 0; i < foldCycles.size(); ++i)
        if (const int source = key.parts[i].shape.foldOscillator;
            source < 0 || ! context.synth.renderOscCycle (source, foldCycles[i].emplace()))
            foldCycles[i].reset();
}

bool WavetableDisplay::glidePositions (double elapsedMilliseconds)
{
    constexpr float close = 0.001f;
    bool hasMoved = false;
    isGliding = false;

    for (size_t i = 0; i < shownWavePositions.size(); ++i)
    {
        const float target = readPosition ((int) i);
        auto& shown = shownWavePositions[i];
        // Every position glides, even one that isn't shown, so that it is up to date when the
        // display switches to it.
        const bool moves = renew (shown, WaveView::glideTo (target, shown, WaveView::getGlideShare (elapsedMilliseconds), close));

        // Only positions that the picture uses count as movement: all of them for the sum in 2-D,
        // the first for the sum in 3-D, and otherwise that of this oscillator.
        if (key.isSum ? ! key.is3D || i == 0 : (int) i == oscillator)
        {
            hasMoved = hasMoved || moves;
            // An exact comparison will do, because glideTo() returns the target itself once it is
            // within 0.001.
            isGliding = isGliding || ! juce::exactlyEqual (shown, target);
        }
    }

    return hasMoved;
}

//==============================================================================
void WavetableDisplay::render (std::span<float> curve, const PerOscillator<float>& positions) const
{
    // addTo() adds to what is there, and the buffer from paint() isn't initialised.
    std::ranges::fill (curve, 0.0f);

    for (size_t i = 0; i < key.parts.size(); ++i)
        if (const auto& [shape, gain] = key.parts[i]; gain > 0.0f)
            shape.addTo (curve, positions[i], key.phases, gain, foldCycles[i].has_value() ? &*foldCycles[i] : nullptr);
}

int WavetableDisplay::countFrames (bool isLarge) const
{
    int frames = 0;

    for (const auto& part : key.parts)
        if (part.shape.table != nullptr)
            frames = juce::jmax (frames, part.shape.table->numFrames);

    // Tables of 64 and 512 frames give 256. The result is at least 2, which paintWave3D() needs as
    // it divides by frames - 1.
    return frames >= 2 ? juce::jmin (frames, mostFrames) : (isLarge ? 48 : 32);
}

void WavetableDisplay::paint (juce::Graphics& g, const DisplayScreen& screen)
{
    std::array<float, numLargePoints> points;
    const std::span curve (points.data(), screen.isLarge() ? numLargePoints : numPoints);

    if (key.is3D)
        paintWave3D (g, screen.bounds.reduced (2.0f), curve, screen.isLarge());
    else
        paintWave2D (g, screen.bounds.reduced (2.0f), curve);
}

void WavetableDisplay::paintWave2D (juce::Graphics& g, juce::Rectangle<float> area, std::span<float> curve) const
{
    render (curve, shownWavePositions);

    const auto range = juce::FloatVectorOperations::findMinAndMax (curve.data(), curve.size());
    // The sum is scaled to its peak: with a range of -0.5..2 it is divided by 2. The lower limit
    // avoids dividing by 0 in silence. A single oscillator keeps its true height.
    const float height = fullScale * area.getHeight() / (key.isSum ? juce::jmax (-range.getStart(), range.getEnd(), 1.0e-6f) : 1.0f);
    const float step = (area.getWidth() - 1.0f) / (float) (curve.size() - 1);
    const auto pointAt = [&] (int i) {
        return juce::Point (area.getX() + step * (float) i, area.getCentreY() - height * curve[(size_t) i]);
    };

    drawCentreLine (g, area);
    g.setColour (key.isSum ? synthColours::brightLamp : colour);
    g.strokePath (makePolyline ((int) curve.size(), pointAt), juce::PathStrokeType (1.6f));
}

void WavetableDisplay::paintWave3D (juce::Graphics& g, juce::Rectangle<float> area, std::span<float> curve, bool isLarge)
{
    // One position serves all oscillators, so in the sum they go through their frames together.
    const auto renderAt = [this] (std::span<float> frame, float position) { render (frame, { position, position, position }); };
    const auto frames = (size_t) countFrames (isLarge);

    // Besides an emptied vector this catches a change between the small and the large view, whose
    // curves have 220 and 320 points.
    if (terrainSamples.size() != frames * curve.size())
    {
        terrainSamples.resize (frames * curve.size());
        ++terrainVersion;

        // The frames are spread evenly over the positions, from 0 for the first to 1 for the last.
        for (size_t frame = 0; frame < frames; ++frame)
            renderAt (std::span (terrainSamples).subspan (frame * curve.size(), curve.size()), (float) frame / (float) (frames - 1));
    }

    const float position = shownWavePositions[key.isSum ? 0 : (size_t) oscillator];
    renderAt (curve, position);

    drawWavetableTerrain3D (g, area, terrainImage, terrainVersion, isLarge, terrainSamples.data(), (int) frames, (int) curve.size(), //
                            shownAngles.x,
                            shownAngles.y,
                            key.isSum ? synthColours::brightLamp : terrainColours[(size_t) oscillator],
                            curve.data(),
                            position - 0.5f);
}

} // namespace halcyne
