/*
 * Checks the message that qdtoolapproximationException gives for number 2145.
 */
#include "tools/approximation/qdtoolapproximationException.h"

#include <gtest/gtest.h>

TEST(qdtoolapproximationException, HasTextsOfItsOwn)
{
    EXPECT_EQ(qdtoolapproximationException(2145).GetMessage(), L"Invalid Arbor Profile");
}
