#include "qdVerifierCore/src/persistence/StoredGrid.h"
#include "foundation/qdException.h"

#include <gtest/gtest.h>

/// Nails are found by dividing by their distance.
TEST(StoredGrid, NeedsADistanceBetweenNailsThatOneCanDivideBy)
{
    const VerifierUtil::qdFieldCoordinateScaling sound{5, 1, 4, 0};
    EXPECT_NO_THROW((Verifier::StoredGrid{sound, sound}.Check()));
    for (const float spacing : {0.0f, -1.0f, 1e-41f, INFINITY, NAN})
        EXPECT_THROW((Verifier::StoredGrid{sound, {5, spacing, 4, 0}}.Check()), misc::qdException) << spacing;
}

/// Whoever works with places out there gets infinite areas and distances that are no numbers.
TEST(StoredGrid, MustNotLieWhereItsEndsAreOne)
{
    for (const float start : {1e12f, -2e38f, INFINITY, NAN})
        EXPECT_THROW((Verifier::StoredGrid{{5, 1, 4, start}, {5, 1, 4, 0}}.Check()), misc::qdException) << start;
}
