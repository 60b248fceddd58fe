/*
 * A nail is a list of rising heights, taken in pairs: material begins at the first of each pair
 * and ends at the second. The tests build such lists with MakeNail, cut, fill or clip them, and
 * read them back with HeightsOf, while ChangeList gathers what is reported through the callback.
 * Some results are worked out by hand and others are compared with a row of cells. The rest covers
 * thin remains, the data of surfaces and heights that are no numbers.
 */
#include "qdVerifierCore/src/nails/NailOps.h"

#include "qdVerifierCore/src/nails/qdvNailSetParameters.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

namespace
{
using namespace Verifier;

class ChangeList : public qdvAbstractNailCallback
{
public:
    void NailChanged(std::uint32_t, std::uint32_t, const NailDirection&, const qdvNailChange& first,
        const qdvNailChange& second) override
    {
        kinds.push_back(first.kind);
        // The kind comes from the first change, but the length from the second. A point may move
        // either way, hence the absolute value.
        removed += std::abs(second.to - second.from);
    }

    std::vector<qdvNailChangeKind> kinds;
    float removed = 0;
};

qdvNailSetParameters MakeParameters(ChangeList& changes, float tolerance = 0)
{
    // The callback holds the address of the list, which has to outlive the parameters.
    return {tolerance, 0, 0.999f, qdvNailCallbackCaller({&changes}, NailDirection(2, 0))};
}

qdvNail MakeNail(std::initializer_list<float> heights)
{
    qdvNail nail;
    for (const float height : heights)
    {
        nail.push_back({height, {}});
        // The size already counts the new point, so odd ones, where material begins, look down and
        // even ones look up.
        nail.back().data.normal.z = nail.size() % 2 ? -1 : 1;
    }
    return nail;
}

std::vector<float> HeightsOf(const qdvNail& nail)
{
    std::vector<float> heights;
    for (const qdvSurfaceElement& point : nail)
        heights.push_back(point.height);
    return heights;
}

/// What a cut leaves: the lower end gets a surface that looks up, the upper end one that looks down.
bool Subtract(qdvNail& nail, float low, float high, const qdvNailSetParameters& parameters)
{
    qdvVertexData lowData;
    qdvVertexData highData;
    highData.normal.z = -1;
    return NailOps::Subtract(nail, low, high, lowData, highData, parameters);
}

bool ReportSubtract(qdvNail& nail, float low, float high, const qdvNailSetParameters& parameters)
{
    qdvVertexData lowData;
    qdvVertexData highData;
    highData.normal.z = -1;
    return NailOps::ReportSubtract(nail, low, high, lowData, highData, parameters);
}

// Added material faces outward, down at its lower end and up at its upper, the reverse of what a
// cut leaves.
bool Add(qdvNail& nail, float low, float high, const qdvNailSetParameters& parameters)
{
    qdvVertexData lowData;
    qdvVertexData highData;
    lowData.normal.z = -1;
    return NailOps::Add(nail, low, high, lowData, highData, parameters);
}

TEST(NailOps, SubtractReportsWhatItTakes)
{
    using Kind = qdvNailChangeKind;
    const struct
    {
        float low, high;
        std::vector<float> left;
        std::vector<Kind> kinds;
        float removed;
    } cases[] = {
        {2, 3, {0, 2, 3, 5, 8, 10}, {Kind::IntervalSplit}, 1},
        {4, 9, {0, 4, 9, 10}, {Kind::PointMoves, Kind::PointMoves}, 2},
        {-1, 11, {}, {Kind::IntervalRemoved, Kind::IntervalRemoved}, 7},
        {5.5f, 7.5f, {0, 5, 8, 10}, {}, 0},
        {0.05f, 3, {3, 5, 8, 10}, {Kind::PointMoves}, 3}, // no sliver is left below the cut
        {3, 2, {0, 5, 8, 10}, {}, 0},
    };
    for (const auto& c : cases)
    {
        ChangeList changes;
        qdvNail nail = MakeNail({0, 5, 8, 10});
        // Cutting 4 to 9 from 0-5 and 8-10 takes 4-5 and 8-9, together 2. From 0.05 to 3 the whole
        // 3 goes, as the rest of 0.05 is below the tolerance of 0.1. The result is true just when
        // something was reported.
        EXPECT_EQ(Subtract(nail, c.low, c.high, MakeParameters(changes, 0.1f)), !c.kinds.empty());
        EXPECT_EQ(HeightsOf(nail), c.left);
        EXPECT_EQ(changes.kinds, c.kinds);
        EXPECT_FLOAT_EQ(changes.removed, c.removed);
    }
}

/// Compares against a row of small cells, each full or empty. What a removal takes is foretold.
TEST(NailOps, RandomChangesMatchARowOfCells)
{
    constexpr int kCells = 64;
    std::mt19937 random(7);
    for (int run = 0; run < 300; ++run)
    {
        qdvNail nail;
        std::vector<bool> cells(kCells, false);
        for (int step = 0; step < 20; ++step)
        {
            const int a = random() % kCells;
            // b lies between a + 1 and 64, so no range is empty or leaves the cells.
            const int b = a + 1 + random() % (kCells - a);
            const bool add = random() % 2;
            ChangeList changes;
            ChangeList foretold;
            if (add)
                Add(nail, a, b, MakeParameters(changes));
            else if (random() % 2)
            {
                // The report has to come before the cut, which changes the nail.
                const bool changesNail = ReportSubtract(nail, a, b, MakeParameters(foretold));
                ASSERT_EQ(Subtract(nail, a, b, MakeParameters(changes)), changesNail);
                // Cells are 1 high, so the number of full ones is the length removed. They still
                // show the state before the cut and are updated only afterwards.
                ASSERT_EQ(changes.removed, std::count(cells.begin() + a, cells.begin() + b, true));
                ASSERT_EQ(foretold.removed, changes.removed);
            }
            else
                NailOps::SubtractDefault(nail, a, b);
            std::fill(cells.begin() + a, cells.begin() + b, add);

            ASSERT_EQ(nail.size() % 2, 0u);
            // Asking at the middle of a cell avoids the heights where material begins or ends.
            for (int cell = 0; cell < kCells; ++cell)
                ASSERT_EQ(NailOps::IsInsideMaterial(nail, cell + 0.5f), cells[cell]) << run << ' ' << cell;
        }
    }
}

TEST(NailOps, LeavesNothingAsThinAsTheToleranceWhereverItLies)
{
    ChangeList changes;
    constexpr float kLargest = 100;
    const auto parameters = MakeParameters(changes, NailOps::GetTolerance(kLargest, 0.5f));
    for (float place = 0; place < kLargest / 2; place += 0.37f)
    {
        SCOPED_TRACE(place);
        qdvNail nail = MakeNail({place, kLargest - place});
        // The cut stops 0.001 short of both ends, wherever they lie, and both remains have to
        // vanish.
        Subtract(nail, place + 0.001f, kLargest - place - 0.001f, parameters);
        EXPECT_TRUE(nail.empty());
    }
}

TEST(NailOps, ChecksWithoutCutting)
{
    ChangeList changes;
    qdvNail nail = MakeNail({0, 5, 8, 10});
    EXPECT_TRUE(ReportSubtract(nail, 4, 9, MakeParameters(changes)));
    EXPECT_EQ(HeightsOf(nail), (std::vector<float>{0, 5, 8, 10}));
    // The report makes four calls, while the cut over the same range in the table above makes two.
    EXPECT_EQ(changes.kinds.size(), 4u);

    // A nail from a damaged file may lack its last exit.
    qdvNail odd = MakeNail({0, 5, 8});
    // Reporting leaves the nail as it is, so the cut after it meets the same odd number of points.
    EXPECT_TRUE(ReportSubtract(odd, 4, 9, MakeParameters(changes)));
    EXPECT_TRUE(Subtract(odd, 4, 9, MakeParameters(changes)));
}

TEST(NailOps, LeavesASurfaceToItsMoveHoweverItLiesAcrossTheNail)
{
    struct Case
    {
        float slope; // the part of the normal that lies along the nail
        float depth;
        bool isKept;
    };
    // What counts is the depth across the surface, depth times slope, against keepDistance: 0.7 *
    // 1.4 = 0.98 stays below 1 and keeps the first move, 0.7 * 1.5 = 1.05 does not.
    for (const auto& [slope, depth, isKept] : {Case{1, 0.9f, true}, {1, 1.1f, false}, {0.7f, 1.4f, true},
             {0.7f, 1.5f, false}, {0.2f, 4.9f, true}, {0.2f, 5.1f, false}})
    {
        qdvNail nail = MakeNail({0, 10});
        qdvVertexData cut;
        cut.normal = {std::sqrt(1 - slope * slope), 0, slope};
        cut.SetMove(1);
        nail.back().data = cut;
        cut.SetMove(2);
        qdvVertexData none;
        ChangeList changes;
        qdvNailSetParameters parameters = MakeParameters(changes);
        parameters.keepDistance = 1;
        NailOps::Subtract(nail, 10 - depth, 20, cut, none, parameters);
        EXPECT_EQ(nail.back().data.GetMove(), isKept ? 1 : 2) << slope << " " << depth;
    }
}

TEST(NailOps, FillsBetweenWallsAlongTheNailHoweverTheyAreRounded)
{
    for (const float slope : {-1e-7f, 0.0f, 1e-7f})
    {
        qdvNail nail;
        ChangeList changes;
        qdvVertexData wall;
        // The wall runs along the nail, so the sign of this tiny part is mere rounding and must
        // not decide whether the fill succeeds.
        wall.normal = {1, 0, slope};
        qdvVertexData opposite = wall;
        EXPECT_TRUE(NailOps::Add(nail, 2, 3, wall, opposite, MakeParameters(changes))) << slope;
    }
}

TEST(NailOps, RefusesHeightsThatArentNumbers)
{
    ChangeList changes;
    const float noNumber = std::nanf("");
    // Comparisons with such a value are false, so a test for low >= high would let it pass. The
    // pairs start in material and in the gap between 5 and 8.
    for (const auto& [low, high] : {std::pair(2.0f, noNumber), std::pair(noNumber, 2.0f), std::pair(6.0f, noNumber)})
    {
        qdvNail nail = MakeNail({0, 5, 8, 10});
        EXPECT_FALSE(Subtract(nail, low, high, MakeParameters(changes)));
        EXPECT_FALSE(Add(nail, low, high, MakeParameters(changes)));
        EXPECT_EQ(HeightsOf(nail), (std::vector<float>{0, 5, 8, 10}));
    }
}

TEST(NailOps, ClipsToARange)
{
    qdvNail nail = MakeNail({0, 5, 8, 10});
    NailOps::ClipNailPoints(nail, 1, 9);
    EXPECT_EQ(HeightsOf(nail), (std::vector<float>{1, 5, 8, 9}));
    // The range lies in the gap from 5 to 8, so nothing remains.
    NailOps::ClipNailPoints(nail, 6, 7);
    EXPECT_TRUE(nail.empty());
}

TEST(qdvVertexData, KeepsThePartBesideTheMove)
{
    qdvVertexData data;
    data.SetPart(3);
    // The largest move number that is accepted, 2^30 - 2; one more throws. Setting -1 means no
    // move and leaves the part alone.
    data.SetMove(1073741822);
    EXPECT_EQ(data.GetMove(), 1073741822);
    data.SetMove(-1);
    EXPECT_FALSE(data.HasMove());
    EXPECT_EQ(data.GetPart(), 3u);
    EXPECT_ANY_THROW(data.SetMove(1073741823));
}
} // namespace
