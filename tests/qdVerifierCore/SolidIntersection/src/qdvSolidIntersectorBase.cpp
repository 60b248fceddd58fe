/*
 * Mills a board of nails with the solid intersectors and compares what is left with a slow model
 * that puts the solid at many places along its way. Mill feeds the moves in order and then
 * flushes, since the end of a way is held back until then. StandAt gives the solid's place at a
 * time, and FindMaterial and FindLowest derive the expected nails from it. Further tests look at
 * surface normals, slices, completed moves, callbacks and adding material.
 */
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorOneSide.h"
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdverifiermath/Frame.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>

namespace
{
using namespace Verifier;
using SI::qdvConvexSolid;
using SI::qdvNailInterval;
using Vector = cadcam::qdTPoint3d<float>;
using Vector64 = cadcam::qdTPoint3d<double>;

constexpr float kLength = 30;
// 41 nails stand 0.5 apart from 0 to 20, so nail i is at i / 2.
const VerifierUtil::qdFieldCoordinateScaling kAxis{41, 0.5f, 20, 0};

struct FullBoard : qdvListSurface
{
    // Nails run along z, and each starts as one piece from 0 to 30.
    FullBoard() : qdvListSurface(2)
    {
        Initialize(kAxis, kAxis, 0, kLength);
        FillBox({{0, 0, 0}, {20, 20, kLength}});
    }
};

IntersectorCallContext MakeContext(bool cuts = true, bool reportsNails = false)
{
    IntersectorCallContext context{{}, reportsNails, qdvNailCallbackCaller({}, NailDirection(2, 0)), cuts};
    context.stampingStep = 1;
    // Covers the whole FullBoard; a test with a higher board has to raise it.
    context.material = {{0, 0, 0}, {20, 20, kLength}};
    return context;
}

qdvConvexSolid MakeBallMill()
{
    // First come radius and height of the profile's corners. Then each stretch between them has
    // the axial part of its outward normal at both ends, here from -1 at the tip to 0 at the side.
    // An arc adds its radius, and its centre's distance from the axis and height.
    return {{{0, 0}, {3, 3}, {3, 12}}, {{-1, 0, 3, 0, 3}, {0, 0}}};
}

qdvConvexSolid MakeBullNose()
{
    // The corner's arc has radius 1 around a centre 2 from the axis and 1 up. The flat end inside
    // radius 2 has no stretch of its own.
    return {{{2, 0}, {3, 1}, {3, 9}}, {{-1, 0, 1, 2, 1}, {0, 0}}};
}

qdvConvexSolid MakeCone()
{
    // The side rises 3 while it widens by 3, so its normal points down by the same -0.707 all
    // along.
    return {{{1, 0}, {4, 3}}, {{-std::sqrt(0.5), -std::sqrt(0.5)}}};
}

struct Position
{
    // Where height 0 of the solid's profile lies on its axis.
    Vector point;
    Vector axis;
};

/// Moves on which the axis stays, turns, or stands in the way's direction; some also go straight on or stand.
std::vector<Position> MakeWay(std::mt19937& random, bool turns)
{
    const auto pick = [&random](float from, float to)
    { return std::uniform_real_distribution<float>(from, to)(random); };
    const auto pickAxis = [&] { return cadcam::Normalized(Vector{pick(-1, 1), pick(-1, 1), pick(-0.3f, 1)}); };
    // One way in three starts upright.
    std::vector<Position> way{{{pick(2, 18), pick(2, 18), pick(5, 25)}, random() % 3 ? pickAxis() : Vector{0, 0, 1}}};
    for (int i = 0; i < 5; ++i)
    {
        Position next = way.back();
        const Vector step{pick(-6, 6), pick(-6, 6), random() % 2 ? pick(-4, 4) : 0};
        // One move in six stays in place. A quarter of the others go along x by a whole number, so
        // 2.6 becomes 3, which also lets ways meet nails exactly.
        if (random() % 6)
            next.point += random() % 4 ? step : Vector{std::round(step.x), 0, 0};
        // Together with a point that stays, this gives moves that purely turn about it.
        if (turns)
            next.axis = cadcam::Normalized(next.axis + Vector{pick(-0.4f, 0.4f), pick(-0.4f, 0.4f), 0});
        way.push_back(next);
    }
    return way;
}

struct Stand
{
    Vector64 axis;
    // Where the solid's own middle lies; qdvTiltedSolid measures nails from there.
    Vector64 middle;
};

/// On the way from one position to the other the axis turns evenly.
Stand StandAt(const qdvConvexSolid& solid, const Position& from, const Position& to, double t)
{
    const Vector64 first(from.axis);
    const Vector64 last(to.axis);
    // This form stays exact for tiny angles, where the arc cosine of the dot product would lose
    // its digits.
    const double turn = std::atan2(Length(Cross(first, last)), Dot(first, last));
    // Normalizing replaces the division by the sine of the whole turn. Equal axes would give a
    // null vector and therefore keep the first one. Opposite axes cancel as well, so no move may
    // turn by half a circle.
    const Vector64 axis =
        turn > 1e-6 ? cadcam::Normalized(first * std::sin((1 - t) * turn) + last * std::sin(t * turn)) : first;
    return {axis, Vector64(from.point) * (1 - t) + Vector64(to.point) * t + axis * solid.GetMiddle()};
}

/// What moves a solid goes through, and whether nails lose all above it.
struct Milling
{
    // Held by reference, so the solid must outlive this; the way is copied.
    const qdvConvexSolid& solid;
    std::vector<Position> way;
    bool isFromAbove;
};

/// How much of the nail at (x, y) is left of heights in small steps, with the solid at many places.
std::vector<bool> FindMaterial(const Milling& milling, double x, double y)
{
    const auto& [solid, way, isFromAbove] = milling;
    constexpr int kPlaces = 150;
    // Each of the 300 flags stands for 0.1 of height and is tested at its middle: flag 100 at
    // 10.05.
    std::vector<bool> material(300, true);
    for (std::size_t i = 1; i < way.size(); ++i)
        for (int place = 0; place <= kPlaces; ++place)
        {
            const auto [axis, middle] = StandAt(solid, way[i - 1], way[i], double(place) / kPlaces);
            // The interval is relative to the solid's middle, both sideways and in height, hence
            // the subtraction here and below.
            const qdvNailInterval taken = SI::qdvTiltedSolid(solid, axis).GetInterval(x - middle.x, y - middle.y);
            if (taken.IsEmpty())
                continue;
            for (std::size_t k = 0; k < material.size(); ++k)
            {
                const double height = (k + 0.5) * kLength / material.size() - middle.z;
                // From above, the lower end alone decides, because a height field can't keep
                // material over a cut.
                if (height > taken.low && (isFromAbove || height < taken.high))
                    material[k] = false;
            }
        }
    return material;
}

/// Whether the nail agrees with what the way leaves, but for surfaces nearer than the tolerance, also sideways.
bool Agrees(const qdvNail& nail, const Milling& milling, double x, double y, double tolerance)
{
    const std::vector<bool> material = FindMaterial(milling, x, y);
    const int count = static_cast<int>(material.size());
    // The tolerance in flags, rounded up: 0.02 gives 1 and 0.25 gives 3.
    const int near = static_cast<int>(std::ceil(tolerance * count / kLength));
    std::vector<std::vector<bool>> around;
    for (int k = 0; k < count; ++k)
    {
        const float height = (k + 0.5f) * kLength / count;
        if (NailOps::IsInsideMaterial(nail, height) == material[k])
            continue;
        // Costs five more runs of the slow model, so it waits for the first height that disagrees
        // and is then kept for the rest.
        if (around.empty())
            for (const auto& [dx, dy] : {std::pair{0, 0}, {1, 0}, {-1, 0}, {0, 1}, {0, -1}})
                around.push_back(FindMaterial(milling, x + dx * tolerance, y + dy * tolerance));
        const auto first = std::max(k - near, 0);
        const auto last = std::min(k + near + 1, count);
        // Forgives the height if the model, within the tolerance up, down or sideways, has
        // somewhere what the nail has here.
        const bool isNearSurface = std::ranges::any_of(around, [&](const std::vector<bool>& other)
            { return std::find(other.begin() + first, other.begin() + last, !material[k]) != other.begin() + last; });
        if (!isNearSurface)
            return false;
    }
    return true;
}

// Takes a temporary intersector, which serves one way and is then used up. Moves are numbered from
// 1.
void Mill(qdvSolidIntersectorBase&& intersector, const std::vector<Position>& way)
{
    for (std::size_t i = 1; i < way.size(); ++i)
        intersector.Intersect(qdvRevolvedLinearToolTrace(way[i - 1].point, way[i - 1].axis, way[i].point, way[i].axis),
            {static_cast<std::int32_t>(i)}, MakeContext());
    intersector.Flush();
}

void CompareWithManyPlaces(bool turns, double tolerance)
{
    // A fixed seed repeats the same ways, so a failing run can be found again by its number.
    std::mt19937 random(3);
    for (const qdvConvexSolid& solid : {MakeBallMill(), MakeBullNose(), MakeCone()})
        for (int run = 0; run < 8; ++run)
        {
            const std::vector<Position> way = MakeWay(random, turns);
            FullBoard board;
            Mill(qdvSolidIntersectorTwoSides(board, {}, solid), way);
            qdvHeightField2d field;
            field.Initialize(kAxis, kAxis, 0, kLength);
            field.SetAllHeights(kLength);
            // The same way goes through both intersectors, each on its own fresh stock.
            Mill(qdvSolidIntersectorOneSide(field, {}, solid), way);

            for (int j = 1; j < kAxis.count; j += 3)
                for (int i = 1; i < kAxis.count; i += 3)
                {
                    SCOPED_TRACE(testing::Message() << "run " << run << " nail " << i << ' ' << j);
                    const float x = kAxis.GetCoordinate(i);
                    const float y = kAxis.GetCoordinate(j);
                    ASSERT_TRUE(Agrees(board.GetNail(i, j), {solid, way, false}, x, y, tolerance));
                    qdvNail nail;
                    // The field knows the upper end alone. An element in front supplies the lower
                    // end, so Agrees can read it like a nail of the board.
                    nail.insert(nail.begin(), {{}, field.GetNail(field.GetIndex(i, j))});
                    ASSERT_TRUE(Agrees(nail, {solid, way, true}, x, y, tolerance)) << "of the height field";
                }
        }
}

TEST(qdvSolidIntersectorBase, ChainsOfMovesLeaveWhatTheSolidNeverTouches)
{
    CompareWithManyPlaces(false, 0.02);
}

TEST(qdvSolidIntersectorBase, TurningMovesStayWithinHalfANail)
{
    // Half of 0.5 is 0.25, allowed in height as well as sideways.
    CompareWithManyPlaces(true, kAxis.spacing / 2);
}

/// On the only move of a way.
double FindLowest(const qdvConvexSolid& solid, const std::vector<Position>& way, double x, double y)
{
    // Starts at the top of the board, so the result can't lie above uncut material.
    double lowest = kLength;
    for (int place = 0; place <= 4000; ++place)
    {
        const auto [axis, middle] = StandAt(solid, way[0], way[1], place / 4000.0);
        const qdvNailInterval taken = SI::qdvTiltedSolid(solid, axis).GetInterval(x - middle.x, y - middle.y);
        lowest = std::min(lowest, taken.low + middle.z);
    }
    return lowest;
}

/// Mills finish a plane while they swing by ten degrees, however they lean along and across their way.
TEST(qdvSolidIntersectorBase, SwingingMillsFinishTrueToTheirPlaces)
{
    constexpr double kRadius = 3;
    constexpr double kPlane = 10;
    const std::pair<double, qdvConvexSolid> mills[] = {{0, {{{3, 0}, {3, 25}}, {{0, 0}}}},
        {1, {{{2, 0}, {3, 1}, {3, 25}}, {{-1, 0, 1, 2, 1}, {0, 0}}}},
        {3, {{{0, 0}, {3, 3}, {3, 25}}, {{-1, 0, 3, 0, 3}, {0, 0}}}}};
    for (const auto& [rounding, mill] : mills)
        for (const double across : {0.0, 0.4})
            for (const double along : {0.25, 0.6, 1.2})
            {
                const auto stand = [&, &rounding = rounding](double x, double lean) -> Position
                {
                    const Vector64 axis = cadcam::Normalized(Vector64{std::tan(lean), across, 1});
                    const Vector64 up{0, 0, 1};
                    // Points from the axis to the rim's highest side, square to the axis. Its
                    // length is the distance of the rounding's centre from the axis. It vanishes
                    // for an upright axis, so the mill has to lean.
                    const Vector64 toRim = cadcam::Normalized(up - axis * axis.z) * (kRadius - rounding);
                    // Puts the centre of the lowest rounding above (x, 10). With rounding 1 it is
                    // at height 11, and the mill touches the plane at 10. Without rounding the rim
                    // itself is there.
                    return {Vector(Vector64{x, 10, kPlane + rounding} + toRim - axis * rounding), Vector(axis)};
                };
                const std::vector<Position> way{stand(5, along - 0.09), stand(13, along + 0.09)};
                FullBoard board;
                Mill(qdvSolidIntersectorTwoSides(board, {}, mill), way);
                for (int i = 14; i <= 24; ++i)
                {
                    const double x = kAxis.GetCoordinate(i);
                    // Element 1 is the upper end of the lowest piece, which is the floor under the
                    // mill even if material remains above it.
                    EXPECT_NEAR(board.GetNail(i, 20)[1].height, FindLowest(mill, way, x, kAxis.GetCoordinate(20)), 0.01)
                        << "rounding " << rounding << " leans " << along << ' ' << across << " at " << x;
                }
            }
}

/// A long mill lies nearly flat, goes on by a millimetre and swings by one degree, so that its end falls behind.
TEST(qdvSolidIntersectorBase, SwingingMillsCutTrueUpToTheirEnds)
{
    const qdvConvexSolid mill{{{2, 0}, {2, 25}}, {{0, 0}}};
    const std::vector<Position> way{
        {{2, 9, 14}, {0.9975f, -0.035f, -0.062f}}, {{1.82f, 8.02f, 14.08f}, {0.9961f, -0.0453f, -0.076f}}};
    FullBoard board;
    Mill(qdvSolidIntersectorTwoSides(board, {}, mill), way);
    // These rows lie at y from 7 to 8.5, on the side towards which the mill moves.
    for (int j = 14; j < 18; ++j)
        for (int i = 8; i < 40; ++i)
            EXPECT_NEAR(board.GetNail(i, j)[1].height,
                FindLowest(mill, way, kAxis.GetCoordinate(i), kAxis.GetCoordinate(j)), 0.01)
                << i << ' ' << j;
}

/// Then parts of the mill go another way than its tip, or much faster.
TEST(qdvSolidIntersectorBase, MillsThatSwingFarCutWhatTheyPass)
{
    const double half = std::sqrt(0.5);
    const qdvConvexSolid ball{{{0, 0}, {3, 3}, {3, 10}}, {{-1, 0, 3, 0, 3}, {0, 0}}};
    // In the first case the tip moves by about 0.03 while the axis turns by more than a right
    // angle, so nearly all cutting comes from the turn.
    const struct
    {
        const char* name;
        qdvConvexSolid solid;
        Position from;
        Position to;
    } cases[] = {
        {"hardly goes on", {{{2.2, 0}, {2.2, 60}}, {{0, 0}}}, {{15.37f, 11.47f, 3.08f}, {-0.18f, -0.63f, -0.75f}},
            {{15.36f, 11.44f, 3.08f}, {-0.34f, 0.88f, -0.33f}}},
        {"goes far", {{{0.55, 0}, {1.91, 1.36}}, {{-half, -half}}}, {{0.02f, 9.02f, 0.49f}, {0.49f, 0.56f, 0.66f}},
            {{11.54f, 7.75f, 5.36f}, {0.4f, 0.62f, 0.67f}}},
        {"ends upright", ball, {{4, 4, 12}, {0.47f, -0.83f, 0.3f}}, {{12, 9, 14}, {0, 0, 1}}},
        {"comes along its axis", {{{2.15, 0}, {2.15, 14.9}}, {{0, 0}}},
            {{9.05f, 27.7f, 35.4f}, {-0.054f, -0.99f, -0.125f}}, {{9.05f, 15.2f, 8.1f}, {0.048f, -0.99f, -0.125f}}},
    };
    for (const auto& [name, solid, from, to] : cases)
    {
        const std::vector<Position> way{from, to};
        FullBoard board;
        qdvSolidIntersectorStaticOptions options;
        // Finer than the 0.1 allowed below, which leaves room for the steps of the model.
        options.m_cuttingTolerance = 0.05f;
        Mill(qdvSolidIntersectorTwoSides(board, options, solid), way);
        for (int j = 1; j < kAxis.count; ++j)
            for (int i = 1; i < kAxis.count; ++i)
                EXPECT_TRUE(Agrees(
                    board.GetNail(i, j), {solid, way, false}, kAxis.GetCoordinate(i), kAxis.GetCoordinate(j), 0.1))
                    << name << " at nail " << i << ' ' << j;
    }
}

/// The material of all nails, in millimetres.
double Measure(const qdvListSurface& board)
{
    double sum = 0;
    // Ends alternate between lower and upper, so each pair is one piece. The condition also holds
    // for an empty nail, where size() - 1 would wrap. A full board gives 41 * 41 * 30 = 50430.
    for (const qdvNail& nail : board.GetNails())
        for (std::size_t i = 0; i + 1 < nail.size(); i += 2)
            sum += nail[i + 1].height - nail[i].height;
    return sum;
}

const qdvRevolvedLinearToolTrace kMove({5, 5, 20}, {0, 0.6f, 0.8f}, {12, 9, 18}, {0, 0.6f, 0.8f});

TEST(qdvSolidIntersectorTwoSides, SlicesTogetherCutLikeTheWholeGrid)
{
    const auto cut = [](int slices)
    {
        FullBoard board;
        for (int i = 0; i < slices; ++i)
        {
            qdvSolidIntersectorStaticOptions options;
            // Each intersector takes its own share of the grid, and all of them cut the same board
            // one after another.
            options.m_interleaving = {slices, i};
            qdvSolidIntersectorTwoSides intersector(board, options, MakeBullNose());
            intersector.Intersect(kMove, {}, MakeContext());
            intersector.Flush();
        }
        return Measure(board);
    };
    const double whole = cut(1);
    EXPECT_LT(whole, Measure(FullBoard()) - 100);
    // Equality is exact on purpose: a nail must get the same heights whichever slice it falls
    // into.
    EXPECT_EQ(cut(3), whole);
    EXPECT_EQ(cut(8), whole);
}

TEST(qdvSolidIntersectorTwoSides, SurfacesLookAwayFromTheMaterial)
{
    // A ball goes along a straight way and ends: every surface looks at its middle, from where it was nearest.
    FullBoard board;
    // Two arcs around the same centre, 3 above the tip, make a whole ball.
    const qdvConvexSolid ball{{{0, 0}, {3, 3}, {0, 6}}, {{-1, 0, 3, 0, 3}, {0, 1, 3, 0, 3}}};
    qdvSolidIntersectorTwoSides intersector(board, {}, ball);
    const Vector start{6, 7, 9};
    const Vector way{6, 3, 2};
    intersector.Intersect(qdvRevolvedLinearToolTrace(start, {0, 0, 1}, start + way, {0, 0, 1}), {}, MakeContext());
    intersector.Flush();
    int count = 0;
    for (int j = 0; j < kAxis.count; ++j)
        for (int i = 0; i < kAxis.count; ++i)
            for (const qdvSurfaceElement& point : board.GetNail(i, j))
            {
                // Passes over ends that carry flags but no move, as these weren't left by the
                // ball. An end with neither is still compared.
                if (!point.data.HasMove() && point.data.flags != 0)
                    continue;
                const Vector place{kAxis.GetCoordinate(i), kAxis.GetCoordinate(j), point.height};
                const Vector toPlace = place - start - Vector{0, 0, 3};
                // The time at which the ball's middle was nearest, kept within the move. A dot
                // product of 24.5 over 49 gives 0.5, which puts the middle at (9, 8.5, 13).
                const float time = std::clamp(Dot(toPlace, way) / Dot(way, way), 0.0f, 1.0f);
                // The vector from the place to that middle has the ball's radius of 3, so dividing
                // by it gives the unit normal.
                EXPECT_LT(Length(point.data.normal - (way * time - toPlace) / 3), 0.01f) << i << ' ' << j;
                ++count;
            }
    EXPECT_GT(count, 400);
}

/// An end mill rolls around a cylinder on a helix. Its rim leaves what is beside the middle of the groove, and nails
/// beside each other tell how that rises.
TEST(qdvSolidIntersectorTwoSides, SurfacesLookAsTheyRiseWhereARimSwings)
{
    constexpr float kSpacing = 0.1f;
    constexpr int kMoves = 8;
    const VerifierUtil::qdFieldCoordinateScaling axis{101, kSpacing, 10, 0};
    qdvListSurface board(2);
    board.Initialize(axis, axis, 0, kLength);
    board.FillBox({{0, 0, 0}, {10, 10, 7}});
    IntersectorCallContext context = MakeContext();
    qdvSolidIntersectorTwoSides intersector(board, {}, {{{1.5, 0}, {1.5, 20}}, {{0, 0}}});
    const auto getPosition = [](int i) -> Position
    {
        const float angle = 0.08f * static_cast<float>(i - kMoves / 2);
        const Vector up{std::sin(angle), 0, std::cos(angle)};
        // The flat end touches a cylinder of radius 5.2 around a line along y, and advances by 0.8
        // for each 0.08 of turn.
        return {Vector{5, 5 + 0.8f * static_cast<float>(i - kMoves / 2), 0} + up * 5.2f, up};
    };
    for (int i = 0; i < kMoves; ++i)
        intersector.Intersect(
            {getPosition(i).point, getPosition(i).axis, getPosition(i + 1).point, getPosition(i + 1).axis}, {},
            context);
    intersector.Flush();
    int count = 0;
    for (int j = 30; j <= 70; ++j)
        for (int i = 30; i <= 70; ++i)
        {
            const auto& [height, data] = board.GetNail(i, j).back();
            for (const auto& [x, y] : {std::pair(1, 0), {0, 1}})
            {
                // The steps from the nail before and to the nail behind, first along x and then
                // along y.
                const float before = height - board.GetNail(i - x, j - y).back().height;
                const float behind = board.GetNail(i + x, j + y).back().height - height;
                // Where the two steps differ by more than 0.01 the surface has an edge, and their
                // mean says nothing about the normal.
                if (data.normal.z < 0.8f || std::abs(behind - before) > 0.1f * kSpacing)
                    continue; // at a wall
                // The slope of the plane across the normal, over one nail. A normal of (0.6, 0,
                // 0.8) falls by 0.075 along x.
                const float rise = -(data.normal.x * x + data.normal.y * y) / data.normal.z * kSpacing;
                EXPECT_NEAR(rise, (before + behind) / 2, 0.08f * kSpacing) << i << " " << j;
                ++count;
            }
        }
    // Out of 3362 comparisons, so that skipping can't empty the test.
    EXPECT_GT(count, 1000);
}

/// A rapid move first takes less, where it is checked, and then the rest from the nails that it has hit.
TEST(qdvSolidIntersectorTwoSides, CompletedNailsAreAsIfCutAtOnce)
{
    constexpr std::int32_t kMoveNumber = 3;
    const auto cut = [](FullBoard& board, const qdvConvexSolid& solid, bool completes)
    {
        qdvSolidIntersectorTwoSides intersector(board, {}, solid);
        // Both passes over a board use the same move number, by which the compared nails are also
        // picked out below.
        intersector.Intersect(kMove, {.move = kMoveNumber, .completes = completes}, MakeContext());
        intersector.Flush();
    };
    FullBoard expected;
    cut(expected, MakeBallMill(), false);
    FullBoard board;
    // This smaller ball has its centre at the same height 3 but a radius of 2.8, so it lies wholly
    // within the real one.
    cut(board, {{{0, 0.2}, {2.8, 3}, {2.8, 12}}, {{-1, 0, 2.8, 0, 3}, {0, 0}}}, false);
    cut(board, MakeBallMill(), true);
    int count = 0;
    for (std::size_t i = 0; i < board.GetNailCount(); ++i)
    {
        const qdvNail& nail = board.GetNail(i);
        // Nails that the smaller ball missed aren't completed and may differ from a cut at once.
        if (std::ranges::none_of(nail, [](const auto& point) { return point.data.GetMove() == kMoveNumber; }))
            continue;
        ASSERT_EQ(nail.size(), expected.GetNail(i).size()) << i;
        for (std::size_t k = 0; k < nail.size(); ++k)
        {
            EXPECT_EQ(nail[k].height, expected.GetNail(i)[k].height) << i;
            EXPECT_EQ(nail[k].data.normal, expected.GetNail(i)[k].data.normal) << i;
        }
        ++count;
    }
    EXPECT_GT(count, 200);
}

/// Rounding must not let the nails there look along the hole now and then.
TEST(qdvSolidIntersectorTwoSides, HolesKeepTheirWallWhereTheyEndOnANail)
{
    // Neighbouring floats are about 0.00003 apart here.
    constexpr float kHeight = 415; // where floats are coarse
    qdvListSurface board(2);
    board.Initialize(kAxis, kAxis, 0, 500);
    board.FillBox({{0, 0, 0}, {20, 20, 500}});
    qdvSolidIntersectorTwoSides intersector(board, {}, {{{3, 0}, {3, 20}}, {{0, 0}}});
    IntersectorCallContext context = MakeContext();
    context.material.max.z = 500;
    // The mill lies along x and stops with its flat end at x = 5, exactly on nail 10. Rounding
    // alone could then decide between end and wall.
    intersector.Intersect(
        qdvRevolvedLinearToolTrace({25, 10, kHeight}, {1, 0, 0}, {5, 10, kHeight}, {1, 0, 0}), {}, context);
    for (int j = 15; j <= 25; ++j)
    {
        // Four ends are the board's bottom, the hole's floor and roof, and the board's top.
        ASSERT_EQ(board.GetNail(10, j).size(), 4u);
        EXPECT_EQ(board.GetNail(10, j)[1].data.normal.x, 0) << j;
        EXPECT_EQ(board.GetNail(10, j)[2].data.normal.x, 0) << j;
    }
}

TEST(qdvSolidIntersectorTwoSides, TheEndOfAWayWaitsForItsContinuation)
{
    FullBoard board;
    qdvSolidIntersectorTwoSides intersector(board, {}, MakeBallMill());
    const auto cut = [&](const Vector& from, const Vector& to, std::int32_t move) {
        return intersector.Intersect(qdvRevolvedLinearToolTrace(from, {0, 0, 1}, to, {0, 0, 1}), {move}, MakeContext());
    };
    EXPECT_TRUE(cut({5, 5, 20}, {10, 5, 20}, 7).changed);
    // Two millimetres ahead of the end:
    EXPECT_EQ(board.GetNail(24, 10).back().height, kLength);
    // Starts elsewhere and so doesn't continue the first way, whose end is now cut.
    cut({15, 15, 20}, {16, 15, 20}, 8);
    // Two beside the axis, the ball's underside is at 23 - sqrt(9 - 4), about 20.76.
    EXPECT_LT(board.GetNail(24, 10).back().height, 22);
    EXPECT_EQ(board.GetNail(24, 10).back().data.GetMove(), 7);
    // The end of the second way is still waiting; after that nothing is left.
    EXPECT_TRUE(intersector.Flush());
    EXPECT_FALSE(intersector.Flush());
}

TEST(qdvSolidIntersectorTwoSides, ChecksReportAndLeaveTheStock)
{
    struct Counter : qdvAbstractNailCallback
    {
        void NailChanged(std::uint32_t, std::uint32_t, const NailDirection&, const qdvNailChange& first,
            const qdvNailChange&) override
        {
            // Relies on the order of the kinds: the one named and those after it count.
            found += first.kind >= qdvNailChangeKind::WouldLoseLowerPart;
        }
        int found = 0;
    };
    Counter counter;
    FullBoard board;
    // Reports nails but doesn't cut, so "changed" below tells what a cut would do.
    IntersectorCallContext context{{}, true, qdvNailCallbackCaller({&counter}, board.GetNailDirection()), false};
    qdvSolidIntersectorTwoSides intersector(board, {}, MakeBallMill());
    const auto result = intersector.Intersect(kMove, {}, context);
    EXPECT_TRUE(result.changed);
    EXPECT_GT(counter.found, 100);
    EXPECT_EQ(Measure(board), Measure(FullBoard()));
}

TEST(qdvSolidIntersectorTwoSides, TurningMovesTellTheirSteps)
{
    struct Follower : qdvAbstractNailCallback
    {
        void BeginSegment(const qdvInterpolationInterval& interval, const MATH::Frame<float>& start,
            const MATH::Frame<float>& end) override
        {
            // Each step must begin at the time and place where the one before ended, without gaps.
            EXPECT_NEAR(interval.GetStart(), time, 1e-6);
            EXPECT_LT(Length(start.position - position), 1e-4f);
            time = interval.GetEnd();
            position = end.position;
            ++steps;
        }
        float time = 0.5f;
        // The solid moves in the nails' own coordinates, whose third axis is X here. The start (5,
        // 5, 10) therefore has X = 10 + 3 and keeps 5 and 5 for Y and Z.
        Vector position{13, 5, 5}; // nails along X count from 3
        int steps = 0;
    };
    Follower follower;
    FullBoard board;
    IntersectorCallContext context = MakeContext();
    // The move covers just the second half of the time, so steps run from 0.5 to 1.
    context.caller = {{&follower}, NailDirection(0, 3), {0.5f, 1}};
    qdvSolidIntersectorTwoSides intersector(board, {}, MakeBallMill());
    intersector.Intersect(qdvRevolvedLinearToolTrace({5, 5, 10}, {0, 0, 1}, {8, 5, 10}, {0, 0.5f, 1}), {}, context);
    EXPECT_GT(follower.steps, 5);
    EXPECT_EQ(follower.time, 1);
    EXPECT_LT(Length(follower.position - Vector{13, 8, 5}), 1e-4f);
}

TEST(qdvSolidIntersectorTwoSides, AddsMaterialWithinItsBox)
{
    qdvListSurface board(2);
    // Without a FillBox the nails start empty.
    board.Initialize(kAxis, kAxis, 0, kLength);
    IntersectorCallContext context = MakeContext(false);
    context.adds = true;
    context.workspace = {{0, 0, 0}, {20, 10, 25}};
    qdvSolidIntersectorTwoSides intersector(board, {}, {{{3, 0}, {3, 8}}, {{0, 0}}});
    EXPECT_TRUE(
        intersector.Intersect(qdvRevolvedLinearToolTrace({5, 10, 20}, {0, 0, 1}, {15, 10, 20}, {0, 0, 1}), {}, context)
            .changed);

    // At (10, 9), halfway along the move, so it is filled without a flush. The mill reaches from
    // 20 to 28, but the box ends at 25.
    const qdvNail& nail = board.GetNail(20, 18);
    ASSERT_EQ(nail.size(), 2u);
    EXPECT_EQ(nail[0].height, 20);
    EXPECT_EQ(nail[1].height, 25);
    EXPECT_EQ(nail[1].data.normal.z, 1);
    // At y = 11 the mill passes over this nail, but the box ends at 10.
    EXPECT_TRUE(board.GetNail(20, 22).empty());
}
} // namespace
