/*
 * Gives geometry tests short names for the double-precision types, a way to build contours from
 * plain values and a comparison of points.
 */
#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

namespace cadcam
{
using Point = qdTPoint2d<double>;
using PointCurve = qd2dPoint<double>;
using Line = qd2dLine<double>;
using Arc = qd2dArc<double>;
using PolyLine = qd2dPolyLine<double>;
using Contour = qd2dContour<double>;

// The fold adds the elements from left to right, so each has to start where the one before it ends
// if the contour is to be continuous.
template <class... Kinds>
Contour MakeContour(const Kinds&... elements)
{
    Contour contour;
    (contour.AddGeometry(misc::MakeAutoPointer<Kinds>(elements)), ...);
    return contour;
}

/// The closed half profile of a mill: diameter 10, corner radius 2, height 20, starting at its tip.
inline Contour MakeBullNose()
{
    // The flat of 3 and the corner radius of 2 add up to half the diameter, 5.
    return MakeContour(Line({0, 0}, {3, 0}), Arc({3, 2}, {3, 0}, {5, 2}, false), Line({5, 2}, {5, 20}),
        Line({5, 20}, {0, 20}), Line({0, 20}, {0, 0}));
}

inline void ExpectNear(const Point& a, const Point& b, double tolerance = 1e-12)
{
    EXPECT_NEAR(a.x, b.x, tolerance);
    EXPECT_NEAR(a.y, b.y, tolerance);
}
} // namespace cadcam
