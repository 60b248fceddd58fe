/*
 * Cuts with known tool moves and checks the heights, normals and move words found along short
 * lines. Cut puts moves into a ToolWays, a SweptPlaces is made over it, and Look asks it for one
 * line. The first test compares with depths from a formula. The others ask for the same places in
 * two ways, through a region, a space or the neighbouring line, and expect equal results without
 * any tolerance.
 */
#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"

#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <random>

namespace
{
using namespace Verifier;
using cadcam::Line;
using Point = SweptPlaces::Point;

constexpr float kUncut = 20;

/// A cylinder, or a cone below one. The outline begins at the bottom.
ToolWays::Part MakeTool(double radius, double bottom, double heightOfCone)
{
    // Without a cone the first line is level and the tool is a cylinder. The tool is 9 high in
    // both cases, so a cone must be lower than that to leave a side above it.
    const double edge = bottom + heightOfCone;
    const double top = bottom + 9;
    return {misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(
                cadcam::MakeContour(Line({0, bottom}, {radius, edge}), Line({radius, edge}, {radius, top}),
                    Line({radius, top}, {0, top}), Line({0, top}, {0, bottom})),
                qdvToolElementJoints()),
        0};
}

void Cut(ToolWays& ways, const ToolWays::Part& tool, const Point& from, const Point& to)
{
    ways.Add(new qdvToolMove(qdvRevolvedLinearToolTrace(from, {0, 0, 1}, to, {0, 0, 1}), {}), {&tool, 1});
}

SweptPlaces::Places Look(SweptPlaces& swept, const Point& first, const Point& last)
{
    // The places begin as level, uncut stock, and Lower gets them to change.
    SweptPlaces::Places places;
    places.fill({kUncut, {0, 0, 1}});
    swept.Lower(first, last, places);
    return places;
}

/// Hosts may move a ball mill by its centre. Shafts that cut begin above the tip.
TEST(SweptPlaces, AreAsDeepAsTheToolWhereverItsOutlineBegins)
{
    constexpr float kFloor = 5;
    constexpr float kRadius = 3;
    for (const float bottom : {-3.0f, 0.0f, 4.0f})
        for (const bool isCone : {false, true})
        {
            ToolWays ways;
            // The tool goes as much lower as its outline begins higher, so its lowest point is at
            // 5 each time: an outline that begins at -3 moves at height 8. The two ways pass the
            // ends of the line that is asked for.
            for (const float x : {0.0f, 1.0f})
                Cut(ways, MakeTool(kRadius, bottom, isCone ? kRadius : 0), {x, -9, kFloor - bottom},
                    {x, 9, kFloor - bottom});
            SweptPlaces swept(&ways);
            const SweptPlaces::Places places = Look(swept, {0, 0, 0}, {1, 0, 0});
            for (std::size_t i = 0; i < places.size(); ++i)
            {
                const float x = static_cast<float>(i) / (places.size() - 1);
                // The cone is as high as it is wide, so its flank rises by 1 per mm. Between the
                // two ways a ridge remains, 5.5 high at x = 0.5.
                EXPECT_NEAR(places[i].height, kFloor + (isCone ? std::min(x, 1 - x) : 0), 1e-3f)
                    << "at " << x << ", where the outline begins at " << bottom;
            }
        }
}

/// A region only finds the pieces around a line faster. Cells at its border ask both regions for what they share.
TEST(SweptPlaces, AreTheSameInRegions)
{
    std::mt19937 random(5);
    // Gives quarters, from 0 to 20 for draw(80), so moves and lines often meet at the very same
    // places.
    const auto draw = [&](int last) { return static_cast<float>(std::uniform_int_distribution(0, last)(random)) / 4; };
    for (int job = 0; job < 20; ++job)
    {
        ToolWays ways(0.5f);
        ways.SetUncutTop(kUncut);
        const std::array tools{MakeTool(1.5, 0, 0), MakeTool(3, 0, 2)};
        for (int i = 0; i < 400; ++i)
        {
            const float depth = 15 + draw(15);
            const float radius = 1 + draw(60);
            // Full circles around (10, 10) alternate with straight ways. Tool tips are between 15
            // and 18.75, below the uncut top at 20.
            const qdvSweepHelixToolTrace circle({{10 + radius, 10, depth}, {}}, {10, 10, depth}, {0, 0, 1}, 360, 0, 0);
            if (i % 2 == 0)
                ways.Add(new qdvToolMove(circle, {}), {&tools[job % 2], 1});
            else
                Cut(ways, tools[i % 3 == 0], {draw(80), draw(80), depth}, {draw(80), draw(80), 15 + draw(15)});
        }
        SweptPlaces swept(&ways);
        for (int i = 0; i < 200; ++i)
        {
            const Point first(draw(80), draw(80), 0);
            const Point last = first + (i % 2 == 0 ? Point(0.5f, 0, 0) : Point(0, -0.5f, 0));
            // The region is chosen by the first point alone, though the line may end beyond its
            // border.
            const SweptPlaces::Places inRegion = Look(swept.GetNear(first), first, last);
            const SweptPlaces::Places places = Look(swept, first, last);
            for (std::size_t k = 0; k < places.size(); ++k)
            {
                EXPECT_EQ(inRegion[k].height, places[k].height);
                EXPECT_EQ(inRegion[k].normal, places[k].normal);
                EXPECT_EQ(inRegion[k].moveWord, places[k].moveWord);
            }
        }
    }
}

/// With round numbers the side of a tool is right there, and one of the lines only touches it.
TEST(SweptPlaces, AreAlikeWhereTwoLinesMeet)
{
    const Point place(33.3f, 0, 0);
    const Point line(1, 0, 0);
    for (int i = 1; i <= 50; ++i)
    {
        const float radius = 0.1f * static_cast<float>(i);
        // The way goes along (0.6, 0.8) and the offset along (-0.8, 0.6), at right angles to it.
        // The place is thus one radius away from the axis but for rounding. Whether it counts as
        // cut is left open; both lines only have to agree.
        const Point middle = place + Point(-0.8f * radius, 0.6f * radius, 5);
        const Point way(180, 240, 1);
        ToolWays ways;
        Cut(ways, MakeTool(radius, 0, 0), middle - way, middle + way);
        SweptPlaces swept(&ways);
        EXPECT_EQ(Look(swept, place - line, place).back().height, Look(swept, place, place + line).front().height)
            << "beside a tool with the radius " << radius;
    }
}

/// Else cells side by side would have cracks between them: only some of them are in a space. Walls that are milled
/// level by level have many moves above each other, of which each line needs others.
TEST(SweptPlaces, AreTheSameInASpaceAndOutsideOfIt)
{
    constexpr float kSpacing = 0.3f;
    constexpr float kTolerance = 0.001f;
    std::mt19937 random(5);
    const auto choose = [&](int count) { return static_cast<float>(random() % count); };
    for (int job = 0; job < 60; ++job)
    {
        SCOPED_TRACE(job);
        ToolWays ways(kSpacing);
        ways.SetUncutTop(kUncut);
        const std::array tools{MakeTool(3, 0, 0), MakeTool(2, 0, 2)};
        // Levels go down from 19.5 to 5.5. With a lean of 0.1, the way at 5.5 is 1.45 farther
        // along Y than it would be at the uncut top. The four jobs of a cycle pair each tool with
        // level and with falling pieces.
        const float lean = 0.05f * choose(3);
        const float fall = job % 2 == 0 ? 0 : 0.1f; // along each piece
        for (float z = kUncut - 0.5f; z > 5; z -= 0.5f)
            for (float x = -4; x < 6; x += 1)
                Cut(ways, tools[job % 4 / 2], {x, 3 + lean * (kUncut - z), z},
                    {x + 1, 3 + lean * (kUncut - z), z - fall * choose(2)});
        SweptPlaces inSpace(&ways, kTolerance);
        // The lines below begin between -0.5 and 1.5 and are 0.3 long, so they stay within this
        // box.
        inSpace.Enter({{-1, -1, 0}, {3, 3, 0}});
        for (int line = 0; line < 50; ++line)
        {
            const Point first(choose(21) / 10 - 0.5f, choose(21) / 10 - 0.5f, 0);
            const Point last = first + (choose(2) == 0 ? Point(kSpacing, 0, 0) : Point(0, kSpacing, 0));
            // A new object for each line has entered no space and has nothing left over from
            // earlier lines.
            SweptPlaces alone(&ways, kTolerance);
            const SweptPlaces::Places expected = Look(alone, first, last);
            // GetRow gets no places to begin with. It can only agree with Look if the uncut top
            // set in the ways is the same kUncut.
            const SweptPlaces::Places places = line % 2 == 0 ? Look(inSpace, first, last) : inSpace.GetRow(first, last);
            for (std::size_t i = 0; i < places.size(); ++i)
            {
                ASSERT_EQ(places[i].height, expected[i].height) << "at " << i << " of line " << line;
                ASSERT_EQ(places[i].normal, expected[i].normal) << "at " << i << " of line " << line;
                ASSERT_EQ(places[i].moveWord, expected[i].moveWord) << "at " << i << " of line " << line;
            }
        }
    }
}
} // namespace
