#include "qdVerifierCore/src/nails/qdvFieldInterleaving.h"

#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/qdvIntersectionStructures.h"
#include "tests/GetError.h"

#include <gtest/gtest.h>

namespace
{
using namespace Verifier;

TEST(qdvFieldInterleaving, FindsTheRowsOfASliceFromAnyRowOn)
{
    const qdvFieldInterleaving slices[] = {{}, {3, 2}, {3, 1, 4, 7}, {3, 2, 7, 7}};
    const std::vector<std::int32_t> expected[] = {{2, 3, 4, 5, 6, 7, 8}, {2, 5, 8}, {4, 5, 6}, {}};
    for (std::size_t i = 0; i < std::size(slices); ++i)
    {
        std::vector<std::int32_t> rows;
        SI::ForRowsOfSlice({10, 1, 9, 0}, slices[i], {2, 8}, [&](std::int32_t row, float) { rows.push_back(row); });
        EXPECT_EQ(rows, expected[i]) << i;
    }
}

TEST(qdvFieldInterleaving, RefusesSlicesThatDontExist)
{
    EXPECT_EQ(GetError([] { qdvFieldInterleaving(0, 0); }), "Division-count smaller 1 in FieldInterleaving!");
    EXPECT_EQ(GetError([] { qdvFieldInterleaving(3, -1); }), "Division-number smaller than 0 in FieldInterleaving!");
    EXPECT_EQ(GetError([] { qdvFieldInterleaving(3, 3); }),
        "Division-number bigger than DivisionCount in FieldInterleaving!");
}

/// Counts how often it was finished.
struct SliceScratch
{
    bool Flush() { return ++flushes > 0; }
    void Reset() { flushes = 0; }

    int flushes = 0;
};

TEST(qdvIntersectionStructures, KeepOneStructureForEverySlice)
{
    qdvIntersectionStructures<SliceScratch> scratch("SliceScratch");
    EXPECT_FALSE(scratch.Flush());
    EXPECT_EQ(GetError([&] { scratch.GetStructures({}); }),
        "Verifier::qdvIntersectionStructures<class Verifier::SliceScratch>::GetStructures: "
        "Interleaving division-count mismatch.");

    scratch.PrepareForDivisionCount(1);
    SliceScratch* const whole = &scratch.GetStructures({});
    scratch.PrepareForDivisionCount(1);
    EXPECT_EQ(whole->flushes, 0) << "the same count changes nothing";
    scratch.PrepareForDivisionCount(4);
    EXPECT_EQ(whole->flushes, 1);
    SliceScratch* const last = &scratch.GetStructures({4, 3});
    EXPECT_NE(last, &scratch.GetStructures({4, 2}));
    EXPECT_NE(GetError([&] { scratch.GetStructures({}); }), "nothing thrown");

    scratch.PrepareForDivisionCount(1);
    EXPECT_EQ(&scratch.GetStructures({}), whole);
    scratch.PrepareForDivisionCount(4);
    EXPECT_EQ(&scratch.GetStructures({4, 3}), last);
    EXPECT_EQ(GetError([&] { scratch.PrepareForDivisionCount(0); }),
        "Verifier::qdvIntersectionStructures<class Verifier::SliceScratch>::PrepareForDivisionCount: "
        "Unreachable code.");
}
} // namespace
