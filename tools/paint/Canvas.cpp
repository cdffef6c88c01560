// SPDX-License-Identifier: AGPL-3.0-or-later
#include "tools/paint/Canvas.h"

#include <atomic>
#include <thread>

namespace halcyne::paint
{

// Runs work over the rows of a picture on several threads, and builds sampling, antialiasing,
// blur, scaling and bloom for a canvas. forEachRow deals out rows from one atomic counter to its
// helpers and the caller, and returns once the helpers have joined; the function runs on several
// threads at once and should write only to its own row. Places are in pixels, with (0.5, 0.5) in
// the middle of the first, hence the halves taken off before indexing. halved, blurred and resized
// return new canvases, while shade, splat and bloom change this one.
void forEachRow (int height, const std::function<void (int)>& function)
{
    std::atomic<int> next { 0 };
    const auto work = [&] {
        for (int row = next++; row < height; row = next++)
            function (row);
    };

    std::vector<std::jthread> helpers;

    // Counts from 1 because the caller works too. If the number of cores is unknown it is 0, and
    // the caller does it all.
    for (unsigned i = 1; i < std::thread::hardware_concurrency(); ++i)
        helpers.emplace_back (work);

    work();
}

//==============================================================================
Vec3 Canvas::sample (Vec2 place) const
{
    // Clamping repeats the border pixels outwards. A place at x = 1.25 gives px = 0.75, so a
    // quarter of the first pixel and three quarters of the second.
    const float px = std::clamp (place.x - 0.5f, 0.0f, (float) (width - 1));
    const float py = std::clamp (place.y - 0.5f, 0.0f, (float) (height - 1));
    const int x = (int) px, y = (int) py, right = std::min (x + 1, width - 1), below = std::min (y + 1, height - 1);
    const float fx = px - (float) x, fy = py - (float) y;
    return mix (mix (at (x, y), at (right, y), fx), mix (at (x, below), at (right, below), fx), fy);
}

void Canvas::splat (Vec2 place, Vec3 light)
{
    // Rounds down, not towards zero, so a place just outside the left or top border gets -1 and is
    // dropped below.
    const int x = floorToInt (place.x - 0.5f), y = floorToInt (place.y - 0.5f);

    if (x < 0 || y < 0 || x + 1 >= width || y + 1 >= height)
        return;

    const float fx = place.x - 0.5f - (float) x, fy = place.y - 0.5f - (float) y;
    // The four weights add up to 1, so the light is spread but its sum is kept. The additions are
    // not synchronised, so threads must not splat onto the same pixels.
    at (x, y) += light * ((1.0f - fx) * (1.0f - fy));
    at (x + 1, y) += light * (fx * (1.0f - fy));
    at (x, y + 1) += light * ((1.0f - fx) * fy);
    at (x + 1, y + 1) += light * (fx * fy);
}

//==============================================================================
std::vector<char> Canvas::findEdges() const
{
    constexpr float visibleStep = 0.02f;
    // Chars and not bools, as a vector of bool packs its bits and threads writing neighbours would
    // disturb each other.
    std::vector<char> edges (pixels.size());

    forEachRow (height,
                [&] (int y) {
                    for (int x = 0; x < width; ++x)
                    {
                        const auto here = at (x, y);
                        float largest = 0.0f;

                        for (const auto& there : { at (std::max (x - 1, 0), y), at (std::min (x + 1, width - 1), y),
                                                   at (x, std::max (y - 1, 0)), at (x, std::min (y + 1, height - 1)) })
                        {
                            const auto step = here - there;
                            const float size = std::abs (step.x) + std::abs (step.y) + std::abs (step.z);
                            // Measures the step against the brightness of the pair. A step of 0.03
                            // counts where their luminances add up to 0.2 (0.03 / 0.4 = 0.075),
                            // but not where they add up to 2 (0.03 / 2.2 = 0.014). The 0.2 also
                            // keeps black from dividing by zero.
                            largest = std::max (largest, size / (0.2f + luminance (here + there)));
                        }

                        edges[(std::size_t) (y * width + x)] = largest > visibleStep;
                    }
                });

    return edges;
}

// Shades each pixel once, then again with a grid of samples only where findEdges sees a visible
// step, which saves most of the work in smooth areas.
void Canvas::shade (const std::function<Vec3 (Vec2)>& shader, int samplesAcross)
{
    change ([&] (Vec2 place, Vec3) { return shader (place); });

    if (samplesAcross < 2)
        return;

    // Found before the second pass, which overwrites the pixels that they are judged by.
    const auto edges = findEdges();
    const float step = 1.0f / (float) samplesAcross;

    change (
        [&] (Vec2 place, Vec3 light) {
            if (edges[(std::size_t) ((int) place.y * width + (int) place.x)] == 0)
                return light;

            Vec3 sum;

            for (int i = 0; i < samplesAcross * samplesAcross; ++i)
            {
                const Vec2 cell { (float) (i % samplesAcross), (float) (i / samplesAcross) };
                // A single glint must not outshine all the other samples.
                const auto sampled = shader (place - Vec2 { 0.5f, 0.5f } + (cell + Vec2 { 0.5f, 0.5f }) * step);
                sum += sampled / (1.0f + luminance (sampled));
            }

            const auto mean = sum * (step * step);
            // Undoes the weighting of the samples: a luminance of 3 was stored as 3 / 4 = 0.75 and
            // comes back as 0.75 / 0.25 = 3. The lower bound keeps very bright means from dividing
            // by almost nothing.
            return mean / std::max (1.0f - luminance (mean), 0.01f);
        });
}

//==============================================================================
Canvas Canvas::halved() const
{
    // Rounded up, so an odd last row or column is not lost: 5 becomes 3.
    Canvas result ((width + 1) / 2, (height + 1) / 2);
    result.change (
        [this] (Vec2 place, Vec3) {
            // The corner where four source pixels meet. Samples 0.75 away from it blend in the
            // next pixels as well, with weights of 1, 3, 3 and 1 eighths along each axis.
            const auto corner = place * 2.0f;
            return (sample (corner + Vec2 { -0.75f, -0.75f }) + sample (corner + Vec2 { 0.75f, -0.75f })
                    + sample (corner + Vec2 { -0.75f, 0.75f }) + sample (corner + Vec2 { 0.75f, 0.75f }))
                   * 0.25f;
        });
    return result;
}

// Large radii are handled by halving picture and radius together until the radius is at most 6 or
// a side at most 8: 20 becomes 10 and then 5, at a quarter of the width.
Canvas Canvas::blurred (float radius) const
{
    // A wide blur needs no fine picture.
    if (radius > 6.0f && std::min (width, height) > 8)
        return halved().blurred (radius * 0.5f).resized (width, height);

    const int reach = std::max (1, (int) std::ceil (radius * 2.5f));
    std::vector<float> weights;
    float total = 0.0f;

    for (int i = -reach; i <= reach; ++i)
    {
        // The lower bound allows a radius of 0, where the neighbours' weights vanish and the
        // picture stays as it is.
        weights.push_back (std::exp (-0.5f * (float) (i * i) / std::max (radius * radius, 1.0e-4f)));
        total += weights.back();
    }

    // A Gaussian can be split into a pass along the rows and one along the columns, which costs
    // two short sums a pixel instead of a square of them.
    const auto pass = [&] (const Canvas& source, int dx, int dy) {
        Canvas result (width, height);
        forEachRow (height,
                    [&] (int y) {
                        for (int x = 0; x < width; ++x)
                        {
                            Vec3 sum;

                            for (int i = -reach; i <= reach; ++i)
                                sum += source.at (std::clamp (x + i * dx, 0, width - 1), std::clamp (y + i * dy, 0, height - 1))
                                       * weights[(std::size_t) (i + reach)];

                            // Dividing by the total keeps the brightness, although the curve is
                            // cut off at the reach.
                            result.at (x, y) = sum / total;
                        }
                    });
        return result;
    };

    return pass (pass (*this, 1, 0), 0, 1);
}

Canvas Canvas::resized (int newWidth, int newHeight) const
{
    Canvas result (newWidth, newHeight);
    const Vec2 scale { (float) width / (float) newWidth, (float) height / (float) newHeight };

    // Cubic B-splines: soft, and without the creases of a straight blend.
    const auto weights = [] (float t, float (&w)[4]) {
        // The four weights add up to 1 for any t. At t = 0 they are 1/6, 4/6, 1/6 and 0, so the
        // picture is softened even where a place falls on a pixel's centre.
        const float u = 1.0f - t;
        w[0] = u * u * u / 6.0f;
        w[1] = (4.0f - 6.0f * t * t + 3.0f * t * t * t) / 6.0f;
        w[2] = (4.0f - 6.0f * u * u + 3.0f * u * u * u) / 6.0f;
        w[3] = t * t * t / 6.0f;
    };

    result.change (
        [&] (Vec2 place, Vec3) {
            const auto from = place * scale - Vec2 { 0.5f, 0.5f };
            const int x = floorToInt (from.x), y = floorToInt (from.y);
            float across[4], down[4];
            weights (from.x - (float) x, across);
            weights (from.y - (float) y, down);
            Vec3 sum;

            for (int j = 0; j < 4; ++j)
                for (int i = 0; i < 4; ++i)
                    sum +=
                        at (std::clamp (x + i - 1, 0, width - 1), std::clamp (y + j - 1, 0, height - 1)) * (across[i] * down[j]);

            return sum;
        });
    return result;
}

void Canvas::bloom (float amount, float reach)
{
    constexpr int levels = 6;
    std::vector<Canvas> pyramid { halved() };

    // Stops early for small pictures, so there may be fewer levels than the constant says.
    while ((int) pyramid.size() < levels && std::min (pyramid.back().width, pyramid.back().height) > 8)
        pyramid.push_back (pyramid.back().halved().blurred (1.0f));

    // Goes from the coarsest level to the finest, so each one passes on what it has gathered and
    // level n reaches the first with a factor of reach to the power n.
    for (auto level = pyramid.size() - 1; level > 0; --level)
    {
        auto& finer = pyramid[level - 1];
        const auto spread = pyramid[level].resized (finer.width, finer.height);
        finer.change ([&] (Vec2 place, Vec3 light) { return light + spread.at ((int) place.x, (int) place.y) * reach; });
    }

    float total = 0.0f;

    // Adds up those factors: three levels with a reach of 0.5 give 1 + 0.5 + 0.25 = 1.75. Dividing
    // the glow by this keeps an even area as bright as it was.
    for (std::size_t level = 0; level < pyramid.size(); ++level)
        total += std::pow (reach, (float) level);

    const auto glow = pyramid.front().resized (width, height);
    change ([&] (Vec2 place, Vec3 light) { return mix (light, glow.at ((int) place.x, (int) place.y) / total, amount); });
}

} // namespace halcyne::paint
