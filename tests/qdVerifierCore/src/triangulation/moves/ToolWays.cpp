/*
 * Records tool moves and checks the pieces that they are split into: that these follow the way,
 * are found by box, tell distances that can be relied on, and are grouped by tool shape. Moves are
 * added one at a time with the parts of their tool; FindPieces then searches a group, and GoBack
 * drops the latest moves. Expected values mostly come from plain sampling or counting, which is
 * slower than the search but simple.
 */
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/src/tooltraces/qdvSweepHelixToolTrace.h"
#include "tests/geometry2d/GeometryTesting.h"

#include <array>
#include <random>

namespace
{
using namespace Verifier;
using cadcam::Line;

// Of the arcs that the tools follow; the tools themselves have the radius 1 or reach that far.
constexpr float kRadius = 8;
// Wider than the ways searched with it, which stay within 48 along X, so no piece is left out for
// its place.
constexpr ToolWays::Box kAll{{-99, -99, -99}, {99, 99, 99}};

misc::qdAutoPointer<const qdvRevolvedToolElementProfileData> MakeTool(double bottom = 0)
{
    const double top = bottom + 9;
    const auto contour = cadcam::MakeContour(Line({0, bottom}, {1, bottom}), Line({1, bottom}, {1, top}),
        Line({1, top}, {0, top}), Line({0, top}, {0, bottom}));
    return misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(contour, qdvToolElementJoints());
}

TEST(ToolWays, FollowArcsThatGoDownAndUp)
{
    // The axis is level, so half a turn begins and ends at height 30 and is 8 away from it in the
    // middle. Pieces made from both ends alone would miss that.
    const qdvSweepHelixToolTrace way({{kRadius, 0, 30}, {}}, {0, 0, 30}, {0, 1, 0}, 180, 0, 0);
    ToolWays ways;
    const ToolWays::Part part{MakeTool(), 0};
    ways.Add(new qdvToolMove(way, {}), {&part, 1});
    const std::vector<ToolWays::Piece> pieces = ways.GetGroups().front().FindPieces(kAll);
    for (float time = 0; time <= 1; time += 0.01f)
        EXPECT_TRUE(std::ranges::any_of(pieces,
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
        const std::vector<ToolWays::Piece> pieces = ways.GetGroups().front().FindPieces(kAll);
        // Eight pieces a turn and one more are allowed: 1 for 0.05 turns, 9 for a whole one and 83
        // for 10.3.
        EXPECT_LE(pieces.size(), 8 * turns + 1) << "pieces of the way";
        for (const ToolWays::Piece& piece : pieces)
            for (const float share : {0.0f, 0.3f, 0.5f, 1.0f})
            {
                // Places between the ends must be on the arc, not on its chord: over an eighth of
                // a turn, the middle of the chord would be 0.6 too far inside.
                const auto place = piece.GetPlace(share);
                EXPECT_NEAR(std::hypot(place.x, place.y), kRadius, 0.01f) << "radius of a piece";
            }
        for (float time = 0; time <= 1; time += 0.01f)
        {
            const auto place = way.GetPositionAt(time).position;
            EXPECT_TRUE(std::ranges::any_of(
                pieces, [&](const ToolWays::Piece& piece) { return Length(piece.FindNearest(place) - place) < 0.01f; }))
                << "no piece goes there at time " << time;
        }
    }
}

TEST(ToolWays, PassAPointAsNearAsTheirNearestPlace)
{
    std::mt19937 random(3);
    std::uniform_real_distribution<float> draw(-1, 1);
    const auto drawPoint = [&](float reach)
    { return ToolWays::Box::Vector(draw(random), draw(random), draw(random)) * reach; };
    for (int i = 0; i < 2000; ++i)
    {
        const float reach = i % 2 == 0 ? 5 : 50;
        ToolWays::Piece piece{drawPoint(reach), drawPoint(reach), 0};
        const float length = std::hypot(piece.to.x - piece.from.x, piece.to.y - piece.from.y);
        // The bend is 1 / radius, and 2 * sin(a) / length for an arc with half the angle a over a
        // chord of this length. The factor 1.7 keeps the sine below 0.85, so the arcs stay shorter
        // than half a turn. Powers of ten lead down to nearly straight ones, and every fifth piece
        // is quite straight.
        piece.bend = i % 5 == 0 ? 0 : 1.7f * draw(random) * std::pow(10.0f, static_cast<float>(-(i % 7))) / length;
        const auto point = drawPoint(reach);
        float nearest = ToolWays::Box::kFar;
        // Steps of 1/256 add up without rounding, so the end at 1 is sampled, too.
        for (float share = 0; share <= 1; share += 1.0f / 256)
            nearest =
                std::min(nearest, std::hypot(piece.GetPlace(share).x - point.x, piece.GetPlace(share).y - point.y));
        EXPECT_LE(piece.FindGap(point).length, nearest + 1e-4f) << "with the bend " << piece.bend;
        // Samples may miss the nearest place by half a step. The arcs are at most 1.2 times as
        // long as their chords, so a step along the chord is margin enough.
        EXPECT_GE(piece.FindGap(point).length, nearest - length / 256) << "with the bend " << piece.bend;
    }
}

/// Else pictures of a place would take longer with every pass over it.
TEST(ToolWays, AreFoundOnceWhereTheSameToolGoesAgain)
{
    constexpr int kCount = 400;
    const ToolWays::Part part{MakeTool(), 0};
    ToolWays ways;
    const auto go = [&](bool goesBack, float height) // returns how many pieces are found then
    {
        const auto at = [&](int i)
        {
            // The way makes loops that advance by 1 along X per radian, over six turns in 400
            // moves. Going back passes the same points in reverse order.
            const float angle = 0.1f * static_cast<float>(goesBack ? kCount - i : i);
            return ToolWays::Box::Vector(kRadius * std::cos(angle) + angle, kRadius * std::sin(angle), height);
        };
        for (int i = 0; i < kCount; ++i)
            ways.Add(
                new qdvToolMove(qdvRevolvedLinearToolTrace(at(i), {0, 0, 1}, at(i + 1), {0, 0, 1}), {}), {&part, 1});
        return ways.GetGroups().front().FindPieces(kAll).size();
    };
    constexpr std::size_t kAround = 100; // moves where a way begins and ends, which may be found again
    EXPECT_EQ(go(false, 30), kCount);
    // These ten passes add 4000 moves, but fewer than 100 more pieces may be found than after the
    // first pass.
    for (int i = 0; i < 10; ++i)
        EXPECT_LT(go(i % 2 == 0, 30), kCount + kAround) << "pieces found after the same way again";
    // A way 1 lower removes more, so it is no repetition: its pieces must be found besides those
    // of the first one.
    EXPECT_GE(go(false, 29), 2 * kCount) << "and after a lower one";
    qdvVertexData again;
    // Move 600 belongs to the second pass, the first one that repeats. Looking up a cut by its
    // word must work for it even if a search doesn't return it.
    again.SetMove(3 * kCount / 2);
    EXPECT_EQ(ways.FindCut(again.moveWord).pieces.size(), 1) << "the repeated move has pieces, too";
    // Only the first 200 moves stay, and all of them must be found again, even where later passes
    // stood for them. The next pass must not count as a repetition of moves that are gone.
    ways.GoBack(kCount / 2);
    EXPECT_EQ(ways.GetGroups().front().FindPieces(kAll).size(), kCount / 2) << "after going back";
    EXPECT_GE(go(false, 30), kCount);
}

/// Else each picture would ask them all, if a host sets its tools anew before each operation.
TEST(ToolWays, AreKeptTogetherForToolsOfOneShape)
{
    using cadcam::Arc;
    // Both arcs go from (0, 0) to (1, 1), around (0, 1) for a ball and around (1, 0) for a hollow.
    // Their ends are the same, so the shapes differ only in centre and direction.
    const auto makeMill = [](const cadcam::qdTPoint2d<double>& center, bool isClockwise)
    {
        const auto contour = cadcam::MakeContour(
            Arc(center, {0, 0}, {1, 1}, isClockwise), Line({1, 1}, {1, 9}), Line({1, 9}, {0, 9}), Line({0, 9}, {0, 0}));
        return misc::MakeAutoPointer<const qdvRevolvedToolElementProfileData>(contour, qdvToolElementJoints());
    };
    const qdvSweepHelixToolTrace way({{kRadius, 0, 30}, {}}, {0, 0, 30}, {0, 0, 1}, 90, 0, 0);
    ToolWays ways;
    // Each part gets a profile object of its own, also in the second round. The eight moves only
    // make four groups if shapes are compared instead of objects, while flute and shaft of the
    // same shape stay apart.
    for (int i = 0; i < 2; ++i)
        for (const ToolWays::Part& part :
            {ToolWays::Part{MakeTool(), 0}, {MakeTool(), 1}, {makeMill({0, 1}, false), 0}, {makeMill({1, 0}, true), 0}})
            ways.Add(new qdvToolMove(way, {}), {&part, 1});
    EXPECT_EQ(ways.GetGroups().size(), 4) << "a flat mill as a flute and as a shaft, a ball mill, and a hollow one";
}

/// Else pictures after hundreds of tools would spend most of their time on it.
TEST(ToolWays, AskForNoMemoryWhereTheirToolWasNever)
{
    const ToolWays::Part part{MakeTool(), 0};
    ToolWays ways;
    ways.Add(new qdvToolMove(qdvSweepHelixToolTrace({{kRadius, 0, 30}, {}}, {0, 0, 30}, {0, 0, 1}, 90, 0, 0), {}),
        {&part, 1});
    const ToolWays::Box above{{0, 0, 60}, {kRadius, kRadius, 80}};
    // The tool reaches from 30 to 39 and the box begins at 60. Having no capacity says more than
    // being empty: the vector that comes back holds no memory at all.
    EXPECT_EQ(ways.GetGroups().front().FindPieces(above).capacity(), 0u);
}

TEST(ToolWays, FindWhatReachesABoxAmongAnyNumberOfMoves)
{
    const ToolWays::Part part{MakeTool(), 0};
    ToolWays ways;
    // Compares the search with a plain count over the pieces of all stretches, and returns how
    // many pieces there are.
    const auto check = [&]
    {
        const ToolWays::Group& group = ways.GetGroups().front();
        std::vector<ToolWays::Piece> all;
        for (const ToolWays::Stretch* const stretch : group.stretches)
            std::ranges::copy(stretch->GetPieces().all, std::back_inserter(all));
        for (const float height : {0.0f, 30.0f, 60.0f})
        {
            const ToolWays::Box box{{0, 0, height}, {kRadius, kRadius, height + 20}};
            const auto reaches = [&](const ToolWays::Piece& piece) { return piece.GetBox().Overlaps(box); };
            EXPECT_EQ(group.FindPieces(box).size(), std::ranges::count_if(all, reaches))
                << "of " << all.size() << " pieces, above " << height;
        }
        return all.size();
    };
    for (int i = 0; i < 80; ++i)
    {
        // As 37 and 80 have no common divisor, the moves take each height from 0 to 79 once, in
        // mixed order. Each arc of 60 degrees is one piece, so the number of pieces is that of the
        // moves.
        const auto height = static_cast<float>(i * 37 % 80);
        const qdvSweepHelixToolTrace way({{kRadius, 0, height}, {}}, {0, 0, height}, {0, 0, 1}, 60, 0, 0);
        ways.Add(new qdvToolMove(way, {}), {&part, 1});
        EXPECT_EQ(check(), i + 1);
    }
    // The counts must fall, since going back only takes moves away.
    for (const std::uint64_t count : {65, 8, 1})
    {
        ways.GoBack(count);
        EXPECT_EQ(check(), count);
    }
    ways.GoBack(0);
    // After the last move even its group is gone, so check, which asks for the first group, can't
    // be used here.
    EXPECT_TRUE(ways.GetGroups().empty());
}

/// Hosts may move a mill by its centre. Pictures are made again where the tool was, not only beside that point.
TEST(ToolWays, TellChangesWhereverTheOutlineOfTheToolBegins)
{
    for (const float bottom : {-3.0f, 0.0f, 4.0f})
    {
        const ToolWays::Part part{MakeTool(bottom), 0};
        ToolWays ways;
        ways.Add(
            new qdvToolMove(qdvRevolvedLinearToolTrace({0, 0, 30}, {0, 0, 1}, {9, 0, 30}, {0, 0, 1}), {}), {&part, 1});
        ways.FindChanges();
        ASSERT_EQ(ways.GetChanges().size(), 1);
        // The box covers the outline, not the point that is moved: one that begins at -3 has
        // changed the heights from 27 to 36.
        EXPECT_NEAR(ways.GetChanges().front().min.z, 30 + bottom, 0.01f);
        EXPECT_NEAR(ways.GetChanges().front().max.z, 39 + bottom, 0.01f);
    }
}

/// The least gap must hold everywhere, or lines would miss moves that have cut there. Arcs may be nearly straight. A
/// point on the piece, or in an arc's centre, has no certain direction away from it.
TEST(ToolWays, TellHowFarAPieceIsFromPlacesAroundAPoint)
{
    constexpr float kError = 1e-4f;
    std::mt19937 random(3);
    std::uniform_real_distribution<float> choose(-9, 9);
    const auto choosePoint = [&] { return ToolWays::Box::Vector(choose(random), choose(random), 0); };
    for (const float sine : {0.0f, 1e-5f, 0.01f, -0.3f, 0.7f, -0.86f}) // of half the arc's angle
        for (int i = 0; i < 100; ++i)
        {
            ToolWays::Piece piece{choosePoint(), choosePoint(), 0};
            piece.bend = 2 * sine / Length(piece.to - piece.from);
            const auto getLength = [&](const ToolWays::Box::Vector& point)
            {
                float least = ToolWays::Box::kFar;
                for (int k = 0; k <= 2000; ++k)
                    least = std::min(least, Length(piece.GetPlace(static_cast<float>(k) / 2000) - point));
                return least;
            };
            const ToolWays::Box::Vector way = piece.to - piece.from;
            // The centre is cos / (2 * sin) chords away from the middle of the chord, about 0.51
            // for the sine 0.7, and on the other side for negative ones. Nearly straight arcs have
            // it too far away, so the middle of the chord is taken for them.
            const float toCenter = std::abs(sine) < 0.1f ? 0 : std::sqrt(1 - sine * sine) / (2 * sine); // chords
            // Takes in turn any point, one on the piece and the centre. For the second, the share
            // goes through 0, 1/4, 1/2, 3/4 and 1.
            const ToolWays::Box::Vector point = std::array{choosePoint(), piece.GetPlace(static_cast<float>(i % 5) / 4),
                (piece.from + piece.to) / 2 + ToolWays::Box::Vector(-way.y, way.x, 0) * toCenter}[i % 3];
            const ToolWays::Piece::Gap gap = piece.FindGap(point);
            const float length = getLength(point);
            EXPECT_NEAR(gap.length, length, 0.01f) << "sine " << sine;
            for (int k = 0; k < 5; ++k)
            {
                const ToolWays::Box::Vector other = choosePoint();
                // From the point on, the least gap changes evenly along outwards. For any other
                // place this estimate may be too short, but it must not exceed the real distance
                // by more than rounding.
                EXPECT_LE(gap.least + Dot(gap.outwards, other - point), getLength(other) + kError) << "sine " << sine;
            }
        }
}
} // namespace
