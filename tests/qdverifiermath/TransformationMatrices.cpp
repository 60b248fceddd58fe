/*
 * Checks the 4x4 and 3x3 transformation matrices by moving points through them, with angles in
 * degrees. The typed test runs the rotation between two directions in float and double, including
 * equal, opposite and almost parallel ones. The last test holds the exact matrices for parallel
 * directions.
 */
#include "qdverifiermath/TransformationMatrices.h"

#include "qdverifiermath/qdcadcamException.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;
using Vector = qdTPoint3d<double>;

template <class T>
qdTPoint3d<T> Apply(const qdMatrix<T, 4, 4>& matrix, const qdTPoint3d<T>& point)
{
    // The fourth coordinate of 1 lets translations take effect, and it must come out as 1, since
    // the result is not divided by it.
    const auto moved = matrix * qdMatrix<T, 4, 1>({point.x, point.y, point.z, 1});
    EXPECT_EQ(moved(3, 0), 1);
    return {moved(0, 0), moved(1, 0), moved(2, 0)};
}

TEST(TransformationMatrices, TurnMoveAndMirror)
{
    // The mirror plane is z = 5, so z = 3 goes to 5 + 2 = 7. Seen from {1, 1, 0} on the line, the
    // last point is at {1, 0, 3}, turns to {0, 1, 3} and ends at {1, 2, 3}.
    const struct
    {
        const char* name;
        qdMatrix<double, 4, 4> matrix;
        Vector from;
        Vector to;
    } cases[] = {
        {"turn", GetRotationMatrix<double>({0, 0, 1}, 90), {1, 0, 0}, {0, 1, 0}},
        {"turn about x", GetRotationMatrix<double>({1, 0, 0}, 90), {0, 1, 0}, {0, 0, 1}},
        {"turn about y", GetRotationMatrix<double>({0, 1, 0}, 90), {0, 0, 1}, {1, 0, 0}},
        {"move", GetTranslationMatrix<double>({1, 2, 3}), {1, 1, 1}, {2, 3, 4}},
        {"mirror", GetMirrorMatrix<double>({0, 0, 1}, {0, 0, 5}), {1, 2, 3}, {1, 2, 7}},
        {"turn about a line", GetRotationAroundLineMatrix({1, 1, 0}, {0, 0, 1}, 90), {2, 1, 3}, {1, 2, 3}},
    };
    for (const auto& c : cases)
        EXPECT_EQ(Apply(c.matrix, c.from), c.to) << c.name;
}

TEST(TransformationMatrices, TurnThePlane)
{
    // {2, 0} lies 1 to the right of the centre {1, 0}, so half a turn takes it to {0, 0}.
    const auto moved = Get2dRotationMatrix<double>({1, 0}, 180) * qdMatrix<double, 3, 1>({2, 0, 1});
    EXPECT_EQ(moved, (qdMatrix<double, 3, 1>({0, 0, 1})));
    EXPECT_EQ(Get2dRotationMatrix(90) * (qdMatrix<double, 3, 1>({1, 0, 1})), (qdMatrix<double, 3, 1>({0, 1, 1})));
}

template <class T>
class RotationFromTo : public testing::Test
{
};
using Numbers = testing::Types<float, double>;
TYPED_TEST_SUITE(RotationFromTo, Numbers);

TYPED_TEST(RotationFromTo, MeetsTheTarget)
{
    using T = TypeParam;
    using V = qdTPoint3d<T>;
    const T tolerance = std::is_same_v<T, float> ? T(2e-7) : T(1e-13);
    const V sources[] = {{0, 0, 1}, {1, 1, 1}, {-3, 4, 12}};
    for (const V& source : sources)
    {
        const V from = Normalized(source);
        // From {0, 0, 1} the angle is 0.001, whose cosine is about 1 - 5e-7, some eight float
        // steps below 1.
        const V nearlyFrom = Normalized(from + V{T(1e-3), 0, 0}); // an angle whose cosine says next to nothing
        for (const V& to : {from, -from, nearlyFrom, -nearlyFrom, V{0, 1, 0}})
        {
            const auto matrix = GetRotationFromToMatrix<T>(from, to, {});
            EXPECT_LE(Length(Apply(matrix, from) - to), tolerance) << to.x << ' ' << to.y << ' ' << to.z;
            // Meeting the target is not enough: a vector across the source must stay a unit vector
            // and end up across the target.
            const V across = from.GetUnitOrthogonal();
            EXPECT_NEAR(Dot(Apply(matrix, across), to), 0, tolerance);
            EXPECT_NEAR(Length(Apply(matrix, across)), 1, tolerance);
        }
    }
}

TEST(TransformationMatrices, ParallelDirections)
{
    EXPECT_EQ(
        GetRotationFromToMatrix<double>({1, 0, 0}, {1, 0, 0}, {1, 2, 3}), GetTranslationMatrix<double>({1, 2, 3}));
    // Opposite directions leave the axis open; from z it is x.
    EXPECT_EQ(GetRotationFromToMatrix<double>({0, 0, 1}, {0, 0, -1}, {}), GetRotationMatrix<double>({1, 0, 0}, 180));
    EXPECT_THROW(GetRotationFromToMatrix<double>({}, {0, 0, 1}, {}), qdcadcamException);
}
} // namespace
