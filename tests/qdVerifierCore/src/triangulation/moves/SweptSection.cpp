/*
 * Looks at the section between two nails that tool moves have cut, and checks where it has edges
 * and walls and where one move takes over from another. The moves run at right angles to the
 * section, so the expected places follow from the outline of the tool and the middle of its way.
 * Moves go into a ToolWays, a SweptPlaces reads them, and the section is built from that.
 */
#include "qdVerifierCore/src/triangulation/moves/SweptSection.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "tests/geometry2d/GeometryTesting.h"

namespace
{
using namespace Verifier;
using cadcam::Line;
using cadcam::MakeContour;
using Point = SweptSection::Point;

using Profile = misc::qdAutoPointer<const qdvRevolvedToolElementProfileData>;

constexpr SweptSection::Limits kLimits{0.1f, 0.1f};

/// The nails are 1 apart. A groove beside the second one runs along the rows of nails or across.
TEST(SweptSection, FindsWallsAndEdgesBetweenNails)
{
    constexpr float kBase = -2;
    constexpr float kTop = 5; // above the base
    const auto makeTool = [](const auto& contour)
    { return misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(contour, qdvToolElementJoints()); };
    const Profile cone = makeTool(MakeContour(Line({0, 0}, {5, 5}), Line({5, 5}, {0, 5}), Line({0, 5}, {0, 0})));
    const Profile cylinder =
        makeTool(MakeContour(Line({0, 0}, {1, 0}), Line({1, 0}, {1, 9}), Line({1, 9}, {0, 9}), Line({0, 9}, {0, 0})));
    const Profile steep = makeTool(MakeContour(Line({0, 0}, {0.95, 0}), Line({0.95, 0}, {1, 1}), Line({1, 1}, {1, 9}),
        Line({1, 9}, {0, 9}), Line({0, 9}, {0, 0})));
    struct Case
    {
        Profile tool;
        float middle;
        float depth;
        float first; ///< break
        float last;
        float lowest; ///< at the last one
        bool isWall;
    };
    // The cone has 45 degrees, so 0.75 deep it is 0.75 wide to each side: with its middle at 1.05
    // it begins at 0.3. The second one also begins at 0.3, but its tip at 0.8 lies before the nail
    // and is another edge, 5 - 0.5 = 4.5 high. The cylinder has its wall at 1.4 - 1 = 0.4 and its
    // floor at 5 - 2 = 3.
    for (const auto& [tool, middle, depth, firstBreak, lastBreak, lowest, isWall] :
        {Case{cone, 1.05f, 0.75f, 0.3f, 0.3f, 5, false}, Case{cone, 0.8f, 0.5f, 0.3f, 0.8f, 4.5f, false},
            Case{cylinder, 1.4f, 2, 0.4f, 0.4f, 3, true}, Case{steep, 1.99f, 2, 0.99f, 0.99f, 3.9f, true}})
        for (const bool isAlongX : {false, true})
        {
            const auto place = [&](float across, float along, float z)
            { return isAlongX ? Point(across, along, z) : Point(along, across, z); };
            // Heights in the cases count from the base, but moves need real ones: 2 deep is -2 + 5
            // - 2 = 1.
            const float tip = kBase + kTop - depth;
            const qdvRevolvedLinearToolTrace way(place(middle, -9, tip), {0, 0, 1}, place(middle, 9, tip), {0, 0, 1});
            ToolWays ways;
            const ToolWays::Part part{tool, 0};
            ways.Add(new qdvToolMove(way, {}), {&part, 1});
            SweptPlaces swept(&ways);
            const SweptSection section(swept, place(0, 0, kBase), place(1, 0, 0), {kTop, {0, 0, 1}}, kLimits);
            ASSERT_TRUE(section.IsKnown()) << "the moves tell the section";
            const auto breaks = section.FindBreaks(section.GetStart().normal, section.GetEnd().normal);
            ASSERT_TRUE(breaks) << "the section has edges";
            // Where a case has a single edge, the first and the last break are expected at the
            // same place.
            const auto& [first, highest, last] = *breaks;
            EXPECT_EQ(highest.isWall, isWall) << "whether the highest one is a wall";
            EXPECT_NEAR(first.from, firstBreak, 5e-3f) << "place of the first edge";
            EXPECT_NEAR(first.before.height, kTop, 5e-3f) << "height before it";
            EXPECT_NEAR(last.to, lastBreak, 5e-3f) << "place of the last edge";
            // The steep tool has its wall at 1.99 - 1 = 0.99. From there its leaning flank falls
            // from 4 to 3.8 at the nail, and the wide margin around 3.9 admits both.
            EXPECT_NEAR(last.behind.height, lowest, tool == steep ? 0.11f : 5e-3f) << "height behind it";
        }
}

/// One of them also touches what the other one has left: steps between passes stand out a little.
TEST(SweptSection, FindsWhereTheMostOfTwoMovesMeets)
{
    constexpr std::uint32_t kFloor = 4; // the word of the first move
    const auto makeMill = [](float radius)
    {
        return misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(
            MakeContour(Line({0, 0}, {radius, 0}), Line({radius, 0}, {radius, 9}), Line({radius, 9}, {0, 9}),
                Line({0, 9}, {0, 0})),
            qdvToolElementJoints());
    };
    for (const bool isDeeperFirst : {true, false})
    {
        ToolWays ways;
        const auto cut = [&](float radius, float middle, float height)
        {
            // Mirrors the cuts for the second round, so the deeper mill is then at the end of the
            // section.
            const float x = isDeeperFirst ? middle : 1 - middle;
            const ToolWays::Part part{makeMill(radius), 0};
            const qdvRevolvedLinearToolTrace way({x, -9, height}, {0, 0, 1}, {x, 9, height}, {0, 0, 1});
            ways.Add(new qdvToolMove(way, {}), {&part, 1});
        };
        // The floor has to be cut first to get the word 4. The second mill is 0.01 deeper up to
        // 0.4, and the third leaves a narrow groove in the floor from 0.66 to 0.74.
        cut(3, 0.5f, 3);
        cut(0.4f, 0, 2.99f);
        cut(0.04f, 0.7f, 2.99f);
        SweptPlaces swept(&ways);
        const SweptSection section(swept, {0, 0, 0}, {1, 0, 0}, {5, {0, 0, 1}}, kLimits);
        // If the deeper mill is at the start, the end shows the floor. In the mirrored round words
        // other than the floor's count as the end, also that of the narrow groove from 0.26 to
        // 0.34. It must not pass for the change, which is expected at 0.6.
        const auto isLikeEnd = [&](std::uint32_t moveWord) { return (moveWord == kFloor) == isDeeperFirst; };
        const std::size_t change = section.FindChange(0, isLikeEnd);
        ASSERT_GT(change, 0u) << "the moves should meet";
        EXPECT_NEAR(section.GetChange(change, isLikeEnd).to, isDeeperFirst ? 0.4f : 0.6f, 0.01f) << "where they meet";
    }
}
} // namespace
