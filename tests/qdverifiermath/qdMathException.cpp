/*
 * Checks that the exception derives its number and its text from a type and appends the caller's
 * words.
 */
#include "qdverifiermath/qdMathException.h"

#include <gtest/gtest.h>

namespace
{
using misc::qdMathException;

TEST(qdMathException, TakesNumberAndTextFromItsType)
{
    const qdMathException singular(L"det", qdMathException::SingularMatrix);
    EXPECT_EQ(singular.GetCode(), 7113u);
    EXPECT_EQ(singular.GetMessage(), L"Determinant is zero, cannot find matrix inverse: det");
    EXPECT_EQ(singular.GetType(), 7u);

    // 9 is no known type, so number and text fall back to the undefined ones.
    const qdMathException undefined(L"x", 9);
    EXPECT_EQ(undefined.GetCode(), 7100u);
    EXPECT_EQ(undefined.GetMessage(), L"Undefined MATH EXCEPTION TYPE!!! Please review qdMathException: x");
}
} // namespace
