/*
 * Checks matrix inverses by multiplying back to the identity, and checks that matrices without a
 * usable inverse are refused with the output untouched.
 */
#include "qdverifiermath/TMatrix4.h"

#include <gtest/gtest.h>

namespace
{
using Verifier::math::TMatrix3;
using Verifier::math::TMatrix4;

void ExpectIdentity(const TMatrix4<double>& m)
{
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            EXPECT_NEAR(m[row][column], row == column, 1e-12) << "row " << row << ", column " << column;
}

TEST(TMatrix4, InvertsInBothWays)
{
    const TMatrix4<double> m{{{{2, 1, 0, 3}, {0, -1, 4, 1}, {5, 0, 1, 2}, {1, 2, 0, 7}}}};
    TMatrix4<double> inverse;
    ASSERT_TRUE(m.Inverse(inverse));
    ExpectIdentity(m * inverse);
    ASSERT_TRUE(m.InverseGaussJordan(inverse));
    ExpectIdentity(inverse * m);

    // The zero in the first corner forces a row exchange, and the pivot of 1e-7 is small but must
    // be accepted.
    const TMatrix4<double> needsSwaps{{{{0, 0, 1, 0}, {1, 0, 0, 0}, {0, 0, 0, 1e-7}, {0, 1, 0, 0}}}};
    ASSERT_TRUE(needsSwaps.InverseGaussJordan(inverse));
    ExpectIdentity(inverse * needsSwaps);
}

TEST(TMatrix4, RefusesWhatHasNoInverse)
{
    TMatrix4<float> inverse;
    // The second row is twice the first, so the determinant is 0.
    const TMatrix4<float> flat{{{{1, 2, 3, 4}, {2, 4, 6, 8}, {0, 0, 1, 0}, {0, 0, 0, 1}}}};
    EXPECT_FALSE(flat.Inverse(inverse));
    EXPECT_FALSE(flat.InverseGaussJordan(inverse));
    EXPECT_EQ(inverse, TMatrix4<float>());
}

TEST(TMatrix3, InvertsUnlessItIsNearlyFlat)
{
    // The determinant is -8, a power of two, so the inverse is exact in float and the product can
    // be compared for equality.
    const TMatrix3<float> m{{0, 2, 0}, {0, 0, 4}, {-1, 1, 0}};
    TMatrix3<float> inverse;
    ASSERT_TRUE(m.Inverse(inverse));
    EXPECT_EQ(m * inverse, TMatrix3<float>());

    const TMatrix3<float> kept = inverse;
    // A determinant of 1e-7 is already too small for the 3x3 inverse in float.
    EXPECT_FALSE((TMatrix3<float>{{1e-7f, 0, 0}, {0, 1, 0}, {0, 0, 1}}.Inverse(inverse)));
    EXPECT_EQ(inverse, kept);
}
} // namespace
