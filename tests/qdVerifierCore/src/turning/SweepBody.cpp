/*
 * Sends a body of two boxes through random moves and compares the region that SweepBody returns
 * with a search by brute force. MakeBody and FindDepth both draw on kBoxes, so they describe one
 * shape. For each move the region tells its rings at random lengths, while poses taken from the
 * same SurfaceStep are inverted and handed to FindDepth. The two answers have to agree except
 * close to the surface.
 */
#include "qdVerifierCore/src/turning/SweepBody.h"

#include "qdVerifierCore/SolidIntersection/src/revolved/qdvRevolvedRegion.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/SurfaceStep.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <numbers>
#include <random>

namespace
{
using namespace Verifier;
using Frame = MATH::Frame<float>;
using Vector = cadcam::qdTPoint3d<float>;

/// From one corner to the other. The second one lies beside the first, and is thinner.
const std::pair<Vector, Vector> kBoxes[] = {{{-3, -2, -4}, {5, 3, 2}}, {{-3, 5, -4}, {5, 6.5f, 2}}};

SI::ClosedSurface MakeBody()
{
    auto boxes = cadcam::MakeBox(kBoxes[0].first, kBoxes[0].second);
    auto points = boxes.GetPoints();
    auto triangles = boxes.GetTriangles();
    const auto other = cadcam::MakeBox(kBoxes[1].first, kBoxes[1].second);
    for (auto triangle : other.GetTriangles())
    {
        // The second box counts its corners from zero, so they move up by the number of points in
        // the first. This needs points to hold the first box alone, which is why the others are
        // appended after the loop.
        for (auto& corner : triangle.vertexIndices)
            corner += static_cast<std::uint32_t>(points.size());
        triangles.push_back(triangle);
    }
    points.insert(points.end(), other.GetPoints().begin(), other.GetPoints().end());
    return SI::MakeClosedSurface({points, triangles, measures::qdMeasurable::Units::Metric}, 0);
}

/// How deep the boxes hold a place on their way that turns about Z: by trying angles and times.
double FindDepth(double length, double radius, const std::vector<Frame>& way)
{
    constexpr int kAngles = 360;
    double depth = -1e9;
    for (int i = 0; i < kAngles; ++i)
    {
        const double angle = 2 * std::numbers::pi * i / kAngles;
        const Vector place(cadcam::qdTPoint3d<double>{radius * std::cos(angle), radius * std::sin(angle), length});
        for (const Frame& inverse : way)
        {
            const Vector local = inverse.Transform(place);
            for (const auto& [low, high] : kBoxes)
            {
                const Vector a = local - low;
                const Vector b = high - local;
                // The least of the six distances to the sides is positive inside a box and
                // negative outside. The body's origin lies 2 deep in the first box, while a place
                // at y = 4, between the boxes, gets -1 at best from either.
                depth = std::max(depth, static_cast<double>(std::min({a.x, a.y, a.z, b.x, b.y, b.z})));
            }
        }
    }
    return depth;
}

TEST(SweepBody, CoversWhatTwoBoxesPassWhileAllTurns)
{
    const SI::ClosedSurface body = MakeBody();
    const qdvSpindleAxis axis(VerifierUtil::Z_AXIS);
    std::mt19937 random(1);
    std::uniform_real_distribution<float> coordinate(-10, 10);
    std::uniform_real_distribution<float> unit(0, 1);
    for (int move = 0; move < 24; ++move)
    {
        SCOPED_TRACE(move);
        const bool isSquare = move % 3 == 0; // to the axis
        const auto turn =
            isSquare ? MATH::Quaternion<float>()
                     : MATH::Quaternion<float>::FromAxisAngle(60 * unit(random), {unit(random), unit(random), 0.1f});
        const Frame start{{coordinate(random), coordinate(random), coordinate(random)}, turn};
        // Even moves do not swing, and moves 1, 5, 9 and so on swing without leaving their place.
        // The 0.1 keeps the axis of rotation from being zero.
        const auto swing = MATH::Quaternion<float>::FromAxisAngle(
            move % 2 == 0 ? 0 : 90 * unit(random), {unit(random), unit(random), 0.1f});
        const Frame end{
            move % 4 == 1 ? start.position : Vector{coordinate(random), coordinate(random), 0}, swing * turn};
        const SI::SurfaceStep step = SI::MakeScrew(qdvGeneralLinearToolTrace(start, end), body.middle);
        SI::qdvRevolvedRegion region;
        region.Add(SweepBody(body, step, axis, {-15, 15, 15}, 0.005));

        std::vector<Frame> way;
        for (int i = 0; i <= 50; ++i)
        {
            const auto [position, rotation] = step.GetMiddle(i / 50.0);
            const MATH::Quaternion<float> turned{static_cast<float>(rotation.w), static_cast<float>(rotation.x),
                static_cast<float>(rotation.y), static_cast<float>(rotation.z)};
            // The step tells where the body's middle goes, so the rotated middle is taken off to
            // find its origin. The inverse brings places into the body, which spares FindDepth
            // from moving the boxes.
            way.push_back(Frame{Vector(position - rotation.Rotate(body.middle)), turned}.Inverse());
        }
        std::vector<SI::qdvRevolvedRegion::Interval> radii;
        for (int i = 0; i < 40; ++i)
        {
            const double length = 1.4 * coordinate(random);
            const double radius = (i % 4 == 0 ? 0.5 : 14) * unit(random); // often near the axis
            region.FindRadii(length, radii);
            const bool isCovered = std::ranges::any_of(
                radii, [&](const auto& ring) { return radius >= ring.low.place && radius <= ring.high.place; });
            const double depth = FindDepth(length, radius, way);
            // At a radius of 14 the 360 angles lie 0.24 apart, so the search can miss by half of
            // that, and the steps in time add to it. Places this close to the surface may go
            // either way.
            constexpr double kCoarseness = 0.15;
            if (isCovered)
                EXPECT_GT(depth, -kCoarseness) << length << " " << radius;
            else
                EXPECT_LT(depth, kCoarseness) << length << " " << radius;
        }
    }
}
} // namespace
