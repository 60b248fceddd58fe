/*
 * Gives the profile tests a shared way to build contours from points and to read them back for
 * comparison. Straight profiles go in through MakeProfile and come out through GetPoints, so
 * expected results can be written as point lists. Arcs are seen only by their ends there, so tests
 * that care about them must also check lengths.
 */
#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

using namespace cadcam;
using Points = std::vector<qdTPoint2d<double>>;
using Contour = qd2dContour<double>;

constexpr double kTolerance = 1e-5;

inline Contour MakeProfile(const Points& points)
{
    Contour profile;
    for (std::size_t i = 1; i < points.size(); ++i)
        profile.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(points[i - 1], points[i]));
    return profile;
}

/// The ends of the elements, which must join without gaps.
inline Points GetPoints(const Contour& profile)
{
    if (profile.IsEmpty())
        return {};
    // A tolerance of zero means that each element must start exactly where the last one ended;
    // otherwise the end points alone would hide a gap.
    EXPECT_TRUE(profile.IsValid(0));
    Points points{profile.GetStartPoint()};
    for (const auto& element : profile.GetElements())
        points.push_back(element->GetEndPoint());
    return points;
}

inline void ExpectPoints(const Contour& profile, const Points& expected, const char* name, double tolerance = 1e-9)
{
    const Points points = GetPoints(profile);
    // The lists must also have equal lengths, so an extra corner fails even if it lies on the
    // outline.
    const auto isNear = [&](const auto& a, const auto& b) { return Length(a - b) <= tolerance; };
    EXPECT_TRUE(std::ranges::equal(points, expected, isNear)) << name << ": " << testing::PrintToString(points);
}

/// A closed outline of ten lines round the point.
inline Contour MakeStar(std::mt19937& random, const qdTPoint2d<double>& center)
{
    constexpr int kCount = 10;
    Points points;
    for (int i = 0; i < kCount; ++i)
    {
        // The directions advance by 36 degrees and only the distance, 1 to 8, is random. The
        // outline therefore runs counter-clockwise and cannot cross itself.
        const double angle = 2 * std::numbers::pi * i / kCount;
        points.push_back(center + qdTPoint2d<double>{std::cos(angle), std::sin(angle)} *
                                      std::uniform_real_distribution(1., 8.)(random));
    }
    points.push_back(points.front());
    return MakeProfile(points);
}

// Signed: positive for counter-clockwise outlines, so a comparison of areas also notices a
// reversed one.
inline double GetArea(const Contour& closed)
{
    return qd2dGeometryPolygonizer<double>::Polygonize(closed, 0.01).GetSignedArea();
}

namespace cadcam
{
// Must stay in the namespace of the point type, because GoogleTest finds it by argument-dependent
// lookup.
inline void PrintTo(const qdTPoint2d<double>& point, std::ostream* stream)
{
    *stream << '(' << point.x << ", " << point.y << ')';
}
} // namespace cadcam
