#include "qdVerifierCore/src/triangulation/Flank.h"

#include <gtest/gtest.h>

namespace Verifier
{
/// Mesh tools leave nails in walls that are exactly upright.
TEST(Flank, StaysAtItsNailWhereItIsUprightThere)
{
    const Flank flank(5, {1, 0, 0}, {0.1f, 0, 0}, {1, 0, 0});
    for (const float place : {0.0f, 0.5f, 1.0f})
        EXPECT_EQ(flank.GetHeight(place), 5) << place;
}
} // namespace Verifier
