#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "tests/geometry2d/GeometryTesting.h"

namespace
{
using namespace Verifier;
using cadcam::Line;

constexpr float kRadius = 8;

misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> MakeTool()
{
    const auto contour =
        cadcam::MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 9}), Line({1, 9}, {0, 9}), Line({0, 9}, {0, 0}));
    return misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(contour, qdvToolElementJoints());
}

TEST(ToolWays, FollowArcsThatGoDownAndUp)
{
    const qdvSweepHelixToolTrace way({{kRadius, 0, 30}, {}}, {0, 0, 30}, {0, 1, 0}, 180, 0, 0);
    ToolWays ways;
    const ToolWays::Part part{MakeTool(), 0};
    ways.Add(new qdvToolMove(way, {}), {&part, 1});
    for (float time = 0; time <= 1; time += 0.01f)
        EXPECT_TRUE(std::ranges::any_of(ways.GetGroups().front().pieces,
            [&](const ToolWays::Piece& piece) {
                return piece.GetBox().Grown({0.01f, 0.01f, 0.01f}).Contains(way.GetPositionAt(time).position);
            }))
            << "no piece goes there at time " << time;
}

/// Whole numbers of turns end where they begin.
TEST(ToolWays, FollowArcsOfAnyNumberOfTurns)
{
    const auto tool = MakeTool();
    for (const float turns : {0.05f, 0.4f, 1.0f, 4.0f, 10.0f, 10.3f})
    {
        SCOPED_TRACE(turns);
        const qdvSweepHelixToolTrace way({{kRadius, 0, 30}, {}}, {0, 0, 30}, {0, 0, 1}, 360 * turns, -2 * turns, 0);
        ToolWays ways;
        const ToolWays::Part part{tool, 0};
        ways.Add(new qdvToolMove(way, {}), {&part, 1});
        const ToolWays::Group& group = ways.GetGroups().front();
        EXPECT_LE(group.pieces.size(), 8 * turns + 1) << "pieces of the way";
        for (const ToolWays::Piece& piece : group.pieces)
            for (const float share : {0.0f, 0.3f, 0.5f, 1.0f})
            {
                const auto place = piece.GetPlace(share);
                EXPECT_NEAR(std::hypot(place.x, place.y), kRadius, 0.01f) << "radius of a piece";
            }
        for (float time = 0; time <= 1; time += 0.01f)
        {
            const auto place = way.GetPositionAt(time).position;
            EXPECT_TRUE(std::ranges::any_of(group.pieces,
                [&](const ToolWays::Piece& piece) { return Length(piece.FindNearest(place) - place) < 0.01f; }))
                << "no piece goes there at time " << time;
        }
    }
}

/// Else pictures of a place would take longer with every pass over it.
TEST(ToolWays, AreFoundOnceWhereTheSameToolGoesAgain)
{
    const ToolWays::Part part{MakeTool(), 0};
    ToolWays ways;
    const auto go = [&](float angle, float height)
    {
        const qdvSweepHelixToolTrace way({{kRadius, 0, height}, {}}, {0, 0, height}, {0, 0, 1}, angle, 0, 0);
        ways.Add(new qdvToolMove(way, {}), {&part, 1});
        return ways.GetGroups().front().FindPieces({{-20, -20, 0}, {20, 20, 40}}).size();
    };
    const std::size_t once = go(90, 30);
    EXPECT_EQ(go(90, 30), once) << "pieces found after the same way again";
    EXPECT_EQ(go(-90, 30), 2 * once) << "and after another one";
    EXPECT_EQ(go(90, 29), 3 * once) << "and after a lower one";
    qdvVertexData again;
    again.SetMove(1);
    EXPECT_FALSE(ways.FindCut(again.moveWord).pieces.empty()) << "the repeated move has pieces, too";
    ways.GoBack(1);
    EXPECT_EQ(go(-90, 30), 2 * once) << "pieces of the first way, and of this one";
}

/// Else each picture would ask them all, if a host sets its tools anew before each operation.
TEST(ToolWays, AreKeptTogetherForToolsOfOneShape)
{
    using cadcam::Arc;
    const auto makeMill = [](const cadcam::qdTPoint2d<double>& center, bool isClockwise)
    {
        const auto contour = cadcam::MakeContour(
            Arc(center, {0, 0}, {1, 1}, isClockwise), Line({1, 1}, {1, 9}), Line({1, 9}, {0, 9}), Line({0, 9}, {0, 0}));
        return misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(contour, qdvToolElementJoints());
    };
    const qdvSweepHelixToolTrace way({{kRadius, 0, 30}, {}}, {0, 0, 30}, {0, 0, 1}, 90, 0, 0);
    ToolWays ways;
    for (int i = 0; i < 2; ++i)
        for (const ToolWays::Part& part :
            {ToolWays::Part{MakeTool(), 0}, {MakeTool(), 1}, {makeMill({0, 1}, false), 0}, {makeMill({1, 0}, true), 0}})
            ways.Add(new qdvToolMove(way, {}), {&part, 1});
    EXPECT_EQ(ways.GetGroups().size(), 4) << "a flat mill as a flute and as a shaft, a ball mill, and a hollow one";
}

TEST(ToolWays, FindWhatReachesABoxAmongAnyNumberOfPieces)
{
    const ToolWays::Part part{MakeTool(), 0};
    ToolWays ways;
    const auto check = [&]
    {
        const ToolWays::Group& group = ways.GetGroups().front();
        for (const float height : {0.0f, 30.0f, 60.0f})
        {
            const ToolWays::Box box{{0, 0, height}, {kRadius, kRadius, height + 20}};
            const auto reaches = [&](const ToolWays::Piece& piece) { return piece.GetBox().Overlaps(box); };
            EXPECT_EQ(group.FindPieces(box).size(), std::ranges::count_if(group.pieces, reaches))
                << "of " << group.pieces.size() << " pieces, above " << height;
        }
    };
    for (int i = 0; i < 80; ++i)
    {
        const auto height = static_cast<float>(i * 37 % 80);
        const qdvSweepHelixToolTrace way({{kRadius, 0, height}, {}}, {0, 0, height}, {0, 0, 1}, 60, 0, 0);
        ways.Add(new qdvToolMove(way, {}), {&part, 1});
        check();
    }
    for (const std::uint64_t count : {65, 8, 1, 0})
    {
        ways.GoBack(count);
        check();
    }
}
} // namespace
