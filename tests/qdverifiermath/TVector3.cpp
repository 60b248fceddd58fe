/*
 * Checks the vector class and its free functions, above all where the input leaves no obvious
 * answer: a wrong index, zero vectors, lengths at a threshold, and parallel or opposite
 * directions. Where several perpendicular vectors would do, the result is judged by its length and
 * its right angle instead of by value.
 */
#include "qdverifiermath/TVector3.h"

#include "platform/qdDebugOutput.h"
#include "qdverifiermath/qdcadcamException.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numbers>
#include <string>

namespace
{
using Verifier::math::TVector3;
using Vector = TVector3<float>;

constexpr float kPi = std::numbers::pi_v<float>;

TEST(TVector3, ReportsAWrongIndexAndGoesOn)
{
    std::wstring output;
    platform::SetDebugOutputSink([&output](std::wstring_view text) { output += text; });
    const Vector v{1, 2, 3};
    EXPECT_EQ(v[2], 3);
    EXPECT_EQ(output, L"");
    // The wrong index is reported and then yields the first component.
    EXPECT_EQ(v[3], 1);
    // The sink refers to the local output, so it is removed before that goes out of scope.
    platform::SetDebugOutputSink({});
    EXPECT_NE(output.find(L"(n >= 0) && (n<3)"), std::wstring::npos) << "the report names the broken condition";
}

TEST(TVector3, FindsPerpendicularVectors)
{
    const float h = std::sqrt(0.5f);
    const struct
    {
        // The second result is as long as the vector: for {1, 1, 1} its components are sqrt(3) *
        // sqrt(0.5) = sqrt(1.5).
        Vector vector, unitOrthogonal, orthogonal;
    } cases[] = {
        {{0, 0, 0}, {1, 0, 0}, {0, 0, 0}},
        {{0, 0, 5}, {0, 1, 0}, {0, 5, 0}},
        {{3, 0, 0}, {0, 0, 1}, {0, 0, 3}},
        {{1, 1, 1}, {0, h, -h}, {0, std::sqrt(1.5f), -std::sqrt(1.5f)}},
    };
    for (const auto& c : cases)
    {
        EXPECT_LT(Length(c.vector.GetUnitOrthogonal() - c.unitOrthogonal), 1e-6);
        EXPECT_LT(Length(c.vector.GetOrthogonal() - c.orthogonal), 1e-6);
    }

    // The last two lie so near the diagonal that the plain formula keeps no digits in float.
    for (const Vector& v : {Vector{0, 0, 1}, {0.6f, -0.8f, 0}, {0.57735026f, 0.57735026f, 0.57735026f},
             {0.57735026f, 0.57735032f, 0.57735026f}, {0.5773f, 0.5774f, 0.57735f}})
    {
        const Vector perpendicular = Verifier::math::AnyPerpendicular(v);
        EXPECT_NEAR(Dot(perpendicular, v), 0, 1e-7);
        EXPECT_NEAR(Length(perpendicular), 1, 1e-6);
    }
}

TEST(TVector3, ReplacesWhatIsTooShortToNormalize)
{
    Vector v{0, 1e-6f, 0};
    EXPECT_EQ(Verifier::math::NormalizeOrDefaultLength(v), 0) << "as long as the threshold is still too short";
    EXPECT_NEAR(v.x, 1 / std::sqrt(3.0f), 1e-7);
    EXPECT_EQ(v.x, v.z);

    TVector3<double> w{0, 0, -1e-6};
    // In double the same length of 1e-6 is above the threshold, so the direction survives.
    EXPECT_EQ(Verifier::math::NormalizeOrDefault(w), (TVector3<double>{0, 0, -1}));
}

TEST(TVector3, MeasuresAngles)
{
    const Vector x{1, 0, 0};
    const Vector y{0, 1, 0};
    const Vector z{0, 0, 1};
    EXPECT_NEAR(Verifier::math::SignedAngleAroundAxis(x, y, z), kPi / 2, 1e-6);
    // The part along the axis does not count, and the reversed axis turns the sign.
    EXPECT_NEAR(Verifier::math::SignedAngleAroundAxis(x, y + z * 7, -z), -kPi / 2, 1e-6);
    EXPECT_EQ(Verifier::math::SignedAngleAroundAxis(z, x, z), 0);

    const TVector3<double> from{0.6, 0, 0.8};
    for (const TVector3<double>& to : {from, -from, TVector3<double>{0, 1, 0}, {-0.8, 0.0, 0.6}})
    {
        const Verifier::math::AxisAngle turn = Verifier::math::AxisAngleBetween(from, to);
        // Near 0 and pi the arc cosine turns a rounding error of 1e-16 into about 1e-8, which
        // calls for a wider tolerance than the axis needs.
        EXPECT_NEAR(turn.angle, std::acos(Dot(from, to)), 1e-7);
        EXPECT_NEAR(Dot(turn.axis, from), 0, 1e-12);
        EXPECT_NEAR(Length(turn.axis), 1, 1e-12);
    }
}

TEST(TVector3, ComparesDirectionsByTheirAngle)
{
    using Verifier::math::AreDirectionsClose;
    // A vector may be extremely short and still have a direction; zero length, also when written
    // with -0., is refused by an exception.
    EXPECT_TRUE(AreDirectionsClose({1, 0, 0}, {1e-150, 0, 0}, 0.99));
    // The cosine 0 equals the limit 0, and that is not enough.
    EXPECT_FALSE(AreDirectionsClose({1, 0, 0}, {0, 1, 0}, 0));
    EXPECT_THROW(AreDirectionsClose({1, 0, 0}, {0, -0., 0}, 0), qdcadcamException);
}

TEST(TVector3, RoundsOnlySmallComponents)
{
    // Components below 1e-6 go to multiples of 1e-9: 4.2e-9 becomes 4e-9 and -4.6e-9 becomes
    // -5e-9.
    const Vector rounded = Verifier::math::RoundNearZeroComponents({4.2e-9f, -4.6e-9f, 5}, 1e-6f);
    EXPECT_FLOAT_EQ(rounded.x, 4e-9f);
    EXPECT_FLOAT_EQ(rounded.y, -5e-9f);
    EXPECT_EQ(rounded.z, 5);
}
} // namespace
