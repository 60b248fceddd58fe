/*
 * Checks that a transform's matrix does what its translation, rotation and scale say, and that two
 * transforms blend part by part.
 */
#include "qdverifiermath/qdvTransform3d.h"

#include <gtest/gtest.h>

namespace
{
using Verifier::qdvTransform3d;
using Vector = Verifier::math::TVector3<double>;
using Quaternion = Verifier::math::TQuaternion<double>;

TEST(qdvTransform3d, MovesPointsAsItsPartsDo)
{
    const Quaternion rotation = Quaternion::FromAxisAngle(50, {1, 2, -3});
    const qdvTransform3d transform({4, 5, 6}, rotation, 2);
    const Vector point{-1, 0.5, 7};
    // The order is fixed: turn, scale, then move, so the translation is not scaled.
    EXPECT_LT(Length(transform.matrix.TransformPoint(point) - (rotation.Rotate(point) * 2 + Vector{4, 5, 6})), 1e-12);
}

TEST(qdvTransform3d, ExchangesTheAxes)
{
    const auto& cycle = Verifier::math::CyclicAxesTransform<double>.matrix;
    const auto& back = Verifier::math::CyclicAxesInverseTransform<double>.matrix;
    // The components move on by one place, and the last becomes the first.
    EXPECT_EQ(cycle.TransformPoint({1, 2, 3}), (Vector{3, 1, 2}));
    EXPECT_EQ(back * cycle, Verifier::math::IdentityTransform<double>.matrix);
}

TEST(qdvTransform3d, InterpolatesAlongTheShortestWay)
{
    const qdvTransform3d a({0, 0, 0}, Quaternion::FromAxisAngle(10, {0, 0, 1}), 1);
    const qdvTransform3d b({4, 0, 0}, Quaternion::FromAxisAngle(370 + 80, {0, 0, 1}), 3); // the sign is turned round
    const qdvTransform3d middle = qdvTransform3d::Interpolate(a, b, 0.25);
    // 450 degrees count as 90, so a quarter of the way from 10 is 30; likewise 0 to 4 gives 1, and
    // the scale from 1 to 3 gives 1.5.
    const qdvTransform3d expected({1, 0, 0}, Quaternion::FromAxisAngle(30, {0, 0, 1}), 1.5);
    for (const Vector& p : {Vector{1, 0, 0}, {0, 1, 1}})
        EXPECT_LT(Length(middle.matrix.TransformPoint(p) - expected.matrix.TransformPoint(p)), 1e-12);
}
} // namespace
