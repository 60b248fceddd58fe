/*
 * Checks that exceptions turn their number into a text, with a fallback for others.
 */
#include "qdVerifierUtil/src/interface/qdVerifierException.h"

#include <gtest/gtest.h>

TEST(qdVerifierException, HasTextsOfItsOwn)
{
    EXPECT_EQ(qdVerifierException(3326).GetMessage(), L"Invalid restore point.");
    EXPECT_EQ(qdVerifierException(2019).GetMessage(), L"Unknown error."); // one of tools
}
