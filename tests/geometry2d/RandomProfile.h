/*
 * Makes random closed contours for tests and measures areas by way of chords. The randomness comes
 * from the generator passed in, so the same seed and calls repeat a profile as long as the
 * standard library stays the same.
 */
#pragma once

#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <cmath>
#include <numbers>
#include <random>

namespace cadcam
{
using Random = std::mt19937;

inline double Draw(Random& random, double from, double to)
{
    return std::uniform_real_distribution<double>(from, to)(random);
}

/// A closed profile of lines and arcs round a centre. It runs counter-clockwise and doesn't meet itself.
inline Contour MakeRandomProfile(Random& random, int elementCount, const Point& center = {0, 0})
{
    for (;;)
    {
        std::vector<Point> corners;
        for (int i = 0; i < elementCount; ++i)
        {
            // Each corner stays in the first 0.7 of its slot, so the angles keep rising and
            // neighbours are at least 0.3 of a slot apart: 27 degrees for four elements.
            const double angle = 2 * std::numbers::pi * (i + Draw(random, 0, 0.7)) / elementCount;
            corners.push_back(center + Point{std::cos(angle), std::sin(angle)} * Draw(random, 4, 10));
        }
        corners.push_back(Point(corners.front()));

        Contour profile;
        for (int i = 0; i < elementCount; ++i)
        {
            const Point chord = corners[i + 1] - corners[i];
            // The offset is square to the chord and at most 0.4 of its length. A half circle would
            // need 0.5, so the arcs stay below 180 degrees.
            const Point middle = (corners[i] + corners[i + 1]) / 2 + Point{chord.y, -chord.x} * Draw(random, -0.4, 0.4);
            if (Draw(random, 0, 1) < 0.5)
                profile.AddGeometry(misc::MakeAutoPointer<Line>(corners[i], corners[i + 1]));
            else
                profile.AddGeometry(CreateArcThroughThreePoints(corners[i], middle, corners[i + 1]));
        }
        // Arcs can bulge into other elements. Such a profile is dropped, and the generator, having
        // moved on, gives a different one next time.
        if (!qd2dSelfIntersectionChecker::HasSelfIntersections(profile))
            return profile;
    }
}

inline double GetArea(const qd2dGeometry<double>& closedCurve, double tolerance = 1e-6)
{
    return qd2dGeometryPolygonizer<double>::Polygonize(closedCurve, tolerance).GetSignedArea();
}
} // namespace cadcam
