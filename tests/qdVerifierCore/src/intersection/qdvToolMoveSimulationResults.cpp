/*
 * Merges the results of a holder that collided and a flute that cut, and checks that the total
 * keeps both sets of flags and the flute's regions.
 */
#include "qdVerifierCore/src/intersection/qdvToolMoveSimulationResults.h"

#include <gtest/gtest.h>

namespace
{
using Results = Verifier::qdvToolMoveSimulationResults;

TEST(MergeVerificationResult, KeepsEveryFlagAndEveryRegion)
{
    Results holder;
    holder.partFlags = {0, 0, 0, Results::Collided};
    holder.flags = Results::Collided;

    Results flute;
    flute.partFlags = {Results::Touched | Results::Removed, 0, 0, 0};
    flute.flags = Results::Touched | Results::Removed;
    flute.changedBox = {{1, 2, 3}, {4, 5, 6}};
    flute.turnedSpace = {{{-1, 0, 0}, {1, 7, 7}}, 0, 3};

    Results total;
    Verifier::MergeVerificationResult(total, holder);
    EXPECT_FALSE(total.changedBox.IsValid());
    // The holder comes in a second time, after the flute: repeating a merge must change no flag,
    // and its empty regions must not wipe out the flute's.
    Verifier::MergeVerificationResult(Verifier::MergeVerificationResult(total, flute), holder);

    EXPECT_EQ(total.partFlags, (std::array<std::uint32_t, 4>{flute.flags, 0, 0, holder.flags}));
    EXPECT_EQ(total.flags, flute.flags | holder.flags);
    EXPECT_EQ(total.changedBox, flute.changedBox);
    EXPECT_EQ(total.turnedSpace, flute.turnedSpace);
}
} // namespace
