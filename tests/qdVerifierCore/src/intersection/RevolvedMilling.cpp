/*
 * Cuts a small box with an end mill and compares what is left with shapes worked out by hand.
 * Milling sets up tool, stock and parameters; a test then sends a move through IntersectMove,
 * directly for arcs or by Cut for straight ways, and calls FlushChanges before it reads the cut
 * stock. Tests on qdvFieldWorkpiece look at single heights, those on qdvExtFieldWorkpiece at
 * volumes, changed boxes and flags.
 */
#include "qdVerifierCore/src/intersection/RevolvedMilling.h"

#include "qdVerifierCore/src/intersection/ToolTraceConversion.h"
#include "qdVerifierCore/src/intersection/qdvCommonIntersectionStructures.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "qdVerifierCore/src/tooltraces/qdvTwoPointHelixToolTrace.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "tests/qdVerifierCore/src/tooltraces/MakeMill.h"
#include "tests/qdVerifierCore/src/workpiece/MeasureBoard.h"

#include <gtest/gtest.h>

#include <numbers>

namespace
{
using namespace Verifier;
using namespace Verifier::qdvMoveIntersection;
using Point = cadcam::qdTPoint3d<float>;

/// A box of 30 x 30 x 20 and the flute of an end mill, 10 wide and 20 long.
template <class Stock>
struct Milling
{
    // The parameters keep the addresses of this object's own members, so a copy would still point
    // into the object it was made from. Set3Ortho comes before Initialize, and PrepareStock after
    // it.
    Milling() : tool(MakeMill(), 0)
    {
        toolData.PrecomputeNewTool(tool);
        if constexpr (std::is_same_v<Stock, qdvExtFieldWorkpiece>)
            stock.Set3Ortho(true);
        stock.Initialize(VerifierUtil::qdvInitStockCube({0, 0, 0}, {30, 30, 20}), 0, {}, 0.25f, {});
        PrepareStock(stock, 1);
        parameters.workpiece = &stock;
        parameters.toolElement = &tool.GetElements().front();
        parameters.toolData = &toolData;
        parameters.cutting = true;
        parameters.stampingAngle = 1;
    }

    // A straight move is its own single piece, hence the deviation of 0.
    Result Cut(const Frame& start, const Frame& end)
    {
        const LinearizedToolTrace pieces{{{start, end}}, 0};
        return IntersectMove(pieces.segments.front(), pieces, parameters);
    }

    qdvTool tool;
    qdvAdditionalToolData toolData;
    Stock stock;
    Parameters parameters;
};

Frame MakeFrame(const Point& tip, const Point& axis)
{
    return {tip, MATH::Quaternion<float>::FromDirection(axis)};
}

// The tip circles the corner at 5, the radius of the mill, so the flute touches the corner all the
// way without cutting into it.
TEST(RevolvedMilling, CornersOfBossesStaySharpWhenAMillRollsAroundThem)
{
    Milling<qdvFieldWorkpiece> milling;
    const Point corner{15, 15, 8};
    const qdvTwoPointHelixToolTrace way(
        {corner - Point{5, 0, 0}, {}}, corner, {0, 0, 1}, {corner - Point{0, 5, 0}, {}});
    LinearizedToolTrace pieces;
    // The conversion fills the segments and returns their deviation, so it has to run before
    // IntersectMove, which gets both the true arc and its pieces.
    pieces.deviation = ToolTraceUtil::ConvertToGeneralLinearToolTrace(way, pieces.segments, milling.stock);
    IntersectMove(way, pieces, milling.parameters);
    milling.stock.FlushChanges();

    const qdvHeightField2d& field = milling.stock.GetHeightField();
    for (std::int32_t j = 0; j < field.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < field.GetFirstAxis().count; ++i)
        {
            const float x = field.GetFirstAxis().GetCoordinate(i) - corner.x;
            const float y = field.GetSecondAxis().GetCoordinate(j) - corner.y;
            // The mill sweeps a quarter disc of radius 10 around the corner, plus the full circles
            // at both ends of the way. At x = y = -6 the distance is 8.5, so the point is taken
            // although it lies 6.1 from both end positions. The comparisons are strict: a point
            // right on the corner is 5 from both and has to stay at 20.
            const bool isTaken =
                (x < 0 && y < 0 && std::hypot(x, y) < 10) || std::hypot(x + 5, y) < 5 || std::hypot(x, y + 5) < 5;
            ASSERT_EQ(field.GetHeights()[field.GetIndex(i, j)], isTaken ? 8 : 20) << x << ' ' << y;
        }
}

TEST(RevolvedMilling, SlotsAreAsWideAsTheirToolOnUprightArcs)
{
    // Nails stand every 0.25, also a hair beyond the walls at 10 and 20.
    Milling<qdvFieldWorkpiece> milling;
    // The arc of radius 10 lies in the plane x = 15 while the mill stays upright, so the slot
    // reaches from 10 to 20 in x wherever the tip is.
    const qdvTwoPointHelixToolTrace way({{15, 5, 15}, {}}, {15, 15, 15}, {1, 0, 0}, {{15, 15, 5}, {}});
    LinearizedToolTrace pieces;
    pieces.deviation = ToolTraceUtil::ConvertToGeneralLinearToolTrace(way, pieces.segments, milling.stock);
    IntersectMove(way, pieces, milling.parameters);
    milling.stock.FlushChanges();

    const qdvHeightField2d& field = milling.stock.GetHeightField();
    for (std::int32_t j = 0; j < field.GetSecondAxis().count; ++j)
        for (std::int32_t i = 0; i < field.GetFirstAxis().count; ++i)
        {
            const float x = field.GetFirstAxis().GetCoordinate(i);
            // Only the material beside the slot is checked, and exactly: a single nail lowered on
            // a wall fails the test. Heights inside the slot are left open.
            ASSERT_TRUE((x > 10 && x < 20) || field.GetHeights()[field.GetIndex(i, j)] == 20) << x;
        }
}

TEST(RevolvedMilling, AllBoardsLoseTheSameVolume)
{
    // The mill lies across the way with its flute inside the stock: it leaves a hole of 20 x 10 x 8 with round ends.
    Milling<qdvExtFieldWorkpiece> milling;
    const auto getVolumes = [&milling]
    {
        std::vector<double> volumes;
        for (qdvListSurface& surface : milling.stock.GetSurfaces())
            volumes.push_back(MeasureBoard(surface, milling.stock.GetNailVolumes()));
        return volumes;
    };
    const std::vector<double> before = getVolumes();
    // Leans the mill by about 11 degrees out of the y direction. The way along x is still square
    // to its axis, so the cross-section of the hole keeps its plain shape.
    const Point across = cadcam::Normalized(Point{0, 1, 0.2f});
    const Point start{11, 5, 8};
    const Result result = milling.Cut(MakeFrame(start, across), MakeFrame(start + Point{8, 0, 0}, across));
    EXPECT_EQ(result.flags, Result::Touched);
    milling.stock.FlushChanges();
    const qdvWorkpiece::Box changed = result.changedBox;
    milling.stock.InvalidateRegion(changed);

    // The cross-section is a circle of radius 5 drawn out by the way of 8, 78.5 + 80, times the
    // flute length of 20: about 3171. The nails of each board sample the same hole along another
    // direction, so each has to come within 2 percent, or 63.
    const double expected = 20 * (std::numbers::pi * 25 + 10 * 8);
    const std::vector<double> after = getVolumes();
    for (std::size_t i = 0; i < after.size(); ++i)
        EXPECT_NEAR(before[i] - after[i], expected, 0.02 * expected) << "nails along " << i;
}

TEST(RevolvedMilling, TellsWhatWasCutAndNotWhatStandsBesideTheFlute)
{
    Milling<qdvExtFieldWorkpiece> milling;
    const auto cut = [&milling](float z) {
        return milling.Cut(MakeFrame({10, 15, z}, {0, 0, 1}), MakeFrame({20, 15, z}, {0, 0, 1})).changedBox;
    };
    cut(10);
    milling.stock.FlushChanges();
    // Taken after the first cut is flushed, so that GetChangesSince returns only boxes of the
    // second.
    const std::uint64_t changeCount = milling.stock.GetChangeCount();
    // The flute now spans z from 8 to 28, but the first pass has emptied all above 10. Only the
    // layer from 8 to 10 is really cut, and a box that reached up to 20 would be wrong.
    qdvWorkpiece::Box changed = cut(8);
    milling.stock.FlushChanges(); // the end of the way
    for (const qdvWorkpiece::Box& finished : milling.stock.GetChangesSince(changeCount))
        changed.Extend(finished);
    const qdvWorkpiece::Box expected{{5, 10, 8}, {25, 20, 10}};
    constexpr float kSpacing = 0.25f;
    for (int axis = 0; axis < 3; ++axis)
    {
        EXPECT_NEAR(changed.min[axis], expected.min[axis], 2 * kSpacing) << axis;
        EXPECT_NEAR(changed.max[axis], expected.max[axis], 2 * kSpacing) << axis;
    }
}

TEST(RevolvedMilling, LeaningMillsCutHeightFieldsFromTheirUndersideUp)
{
    Milling<qdvFieldWorkpiece> milling;
    const Point axis = cadcam::Normalized(Point{0, 1, 1});
    milling.Cut(MakeFrame({5, 10, 10}, axis), MakeFrame({25, 10, 10}, axis));
    milling.stock.FlushChanges();

    // The flat end rises towards the front from its lowest corner, the flute towards the back.
    const qdvHeightField2d& field = milling.stock.GetHeightField();
    // Rounds to the nearest nail. This relies on both axes starting at 0 and sharing the spacing
    // of x.
    const auto getHeight = [&field](float x, float y)
    {
        const float spacing = field.GetAxisX().spacing;
        return field.GetHeight(field.GetIndex(std::lround(x / spacing), std::lround(y / spacing)));
    };
    // At 45 degrees the edge of the flat end lies 3.54 behind the tip and as much below it, at y =
    // 13.54 and z = 6.46. From there the flute climbs one to one, so 4 further back the height is
    // 10.46. Towards the front the end stops at y = 6.46, which leaves y = 2 untouched.
    const float corner = 5 * std::sqrt(0.5f);
    EXPECT_NEAR(getHeight(15, 10), 10, 0.3);
    EXPECT_NEAR(getHeight(15, 10 + corner + 4), 10 - corner + 4, 0.3);
    EXPECT_EQ(getHeight(15, 2), 20);
}

TEST(RevolvedMilling, ChecksFindTheStockAndLeaveIt)
{
    Milling<qdvExtFieldWorkpiece> milling;
    milling.parameters.cutting = false;
    milling.parameters.collisionCheck = true;
    milling.parameters.stopAtFirstHit = true;
    const float volume = milling.stock.GetMaterialVolume();
    const auto check = [&milling](float y) {
        return milling.Cut(MakeFrame({5, y, 5}, {0, 0, 1}), MakeFrame({25, y, 5}, {0, 0, 1})).flags;
    };
    // The mill has a radius of 5 and the stock begins at y = 0, so it reaches 0.5 into the stock
    // at -4.5 and passes 0.5 beside it at -5.5.
    EXPECT_EQ(check(-4.5f), Result::Touched);
    EXPECT_EQ(check(-5.5f), 0u);
    EXPECT_EQ(milling.stock.GetMaterialVolume(), volume);
}
} // namespace
