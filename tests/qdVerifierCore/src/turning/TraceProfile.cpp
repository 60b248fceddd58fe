#include "qdVerifierCore/src/turning/TraceProfile.h"

#include "qdVerifierCore/src/turning/qdvRotationalField.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;

/// A slit ends at one of the lines across the axis. What it has there for a corner lies beyond the top of the body.
TEST(TraceProfile, LetsNoCornerLieBehindAnotherSurface)
{
    constexpr double kTop = 1.8;
    const auto getNormal = [](double x, double y) { return Normalized(cadcam::qdTPoint2d<double>(x, y)); };
    const auto makeNail = [&](double bottom, const auto& ofBottom, double top, const auto& ofTop) {
        return qdvRotationalField::Intervals{{{0, {0, -1}}, {bottom, ofBottom}}, {{top, ofTop}, {kTop, {0, 1}}}};
    };
    const auto beside = makeNail(1.3, getNormal(-1, 0), 1.6, getNormal(-1, -0.2));
    const qdvRotationalField::Intervals whole{{{0, {-1, 0}}, {2, {1, 0}}}};
    const qdvRotationalField field{.places = {0, 1, 2},
        .radii = {0, 1, 2},
        .radialNails = {makeNail(1.2, getNormal(-0.56, 0.83), 1.65, getNormal(-1, 0)), beside, beside},
        .axialNails = {whole, whole, {}}};
    const auto outlines = TraceProfile(field);
    ASSERT_FALSE(outlines.empty());
    for (const auto& outline : outlines)
        for (const auto& point : outline.GetPoints())
            EXPECT_LE(point.y, kTop) << point.x;
}
} // namespace
