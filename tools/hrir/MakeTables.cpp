// SPDX-License-Identifier: AGPL-3.0-or-later
// Makes the tables of resources/HrirTables.h from a set of measurements: halcyne_hrir SET.sofa TABLES.bin
#include "resources/HrirTables.h"

#include <mysofa.h>

#include <cmath>
#include <fstream>
#include <iostream>
#include <map>
#include <memory>

using namespace resources::hrir;

namespace
{
// Turns a set of measured ear responses into a table on a regular grid of angles and elevations.
// For each elevation main lets findCircle gather the measurements there, and interpolate blends
// the two nearest in azimuth for each ear and angle. Elevations are not blended, so the set must
// have each one of the grid. The table is written as it lies in memory, so its reader needs the
// same layout and byte order.
constexpr float level = 1.116f;

/** The measurements at one elevation by their azimuth, once round and a turn further to both sides. */
using Circle = std::map<float, unsigned int>;

// Takes measurements within half a degree of the elevation. The turned copies give angles near the
// seam a neighbour on both sides: 357 lies between 355 and 0 + 360.
Circle findCircle (const MYSOFA_HRTF& set, float elevation)
{
    Circle circle;

    for (unsigned int i = 0; i < set.M; ++i)
        if (const float* position = set.SourcePosition.values + 3 * i; std::abs (position[1] - elevation) < 0.5f)
            for (const float turn : { -720.0f, -360.0f, 0.0f, 360.0f })
                circle[position[0] + turn] = i;

    return circle;
}

Response interpolate (const MYSOFA_HRTF& set, const Circle& circle, float angle, unsigned int ear)
{
    // upper_bound is strictly greater, so the two azimuths differ and the division is sound. An
    // angle of 12 between 10 and 15 gives a share of 0.4.
    const auto after = circle.upper_bound (angle), before = std::prev (after);
    const float share = (angle - before->first) / (after->first - before->first);
    // Responses lie by measurement, then ear, then tap.
    const auto tapsOf = [&] (unsigned int measurement) { return set.DataIR.values + (measurement * set.R + ear) * set.N; };
    Response response;

    for (size_t i = 0; i < response.size(); ++i)
        response[i] = level * std::lerp (tapsOf (before->second)[i], tapsOf (after->second)[i], share);

    return response;
}

int fail (const char* reason)
{
    std::cerr << "halcyne_hrir: " << reason << '\n';
    return 1;
}
} // namespace

int main (int argc, char* argv[])
{
    if (argc != 3)
        return fail ("name the set of measurements and the file to write");

    int error = 0;
    const std::unique_ptr<MYSOFA_HRTF, decltype (&mysofa_free)> set (mysofa_load (argv[1], &error), mysofa_free);

    if (set == nullptr || error != MYSOFA_OK || set->R != 2 || set->N < numTaps)
        return fail ("the set can't be read, or isn't one of two ears");

    // Must come before findCircle, which reads positions as azimuth and elevation in degrees.
    mysofa_tospherical (set.get());
    const auto tables = std::make_unique<Tables>();

    for (size_t elevation = 0; elevation < numElevations; ++elevation)
    {
        const auto circle = findCircle (*set, firstElevation + gridStep * (float) elevation);

        if (circle.empty())
            return fail ("the set lacks an elevation");

        for (unsigned int ear = 0; ear < 2; ++ear)
            for (size_t angle = 0; angle < numAngles; ++angle)
                (*tables)[ear][angle][elevation] = interpolate (*set, circle, firstAngle + gridStep * (float) angle, ear);
    }

    std::ofstream file (argv[2], std::ios::binary);
    file.write (reinterpret_cast<const char*> (tables.get()), sizeof (Tables));
    // Closing flushes the file, so a late write error still shows in the test below.
    file.close();
    return file ? 0 : fail ("the tables can't be written");
}
