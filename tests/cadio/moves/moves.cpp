/*
 * Exercises moves through their side angles, visitors, copies, comparisons and weighted sums.
 * MakeMove builds them through their setters, ExpectNear compares rounded vectors, and MessageOf
 * turns an expected exception into its text. A side is a unit vector at a right angle to the tool
 * direction, and a six-axis move describes its side by an angle, so its tests build on the rules
 * that the SideAngle tests set.
 */
#include "cadio/moves/CombineMoves.h"
#include "cadio/moves/CopyMove.h"
#include "cadio/moves/MovesExactlyEqual.h"
#include "cadio/moves/qd6axMove.h"
#include "cadio/moves/qdMoveTypeAndDataVisitor.h"
#include "qdverifiermath/Normalize.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <numbers>

namespace
{
using namespace cadcam;
using Point = qdTPoint3d<double>;
using std::numbers::pi;

constexpr double kSame = 1e-12;

// Compares the distance with the tolerance. A NaN fails too, because it is not less than anything.
void ExpectNear(const Point& a, const Point& b)
{
    EXPECT_LT(Length(a - b), kSame) << a.x << ' ' << a.y << ' ' << a.z;
}

template <class Move>
misc::qdAutoPointer<Move> MakeMove(const Point& position, const Point& orientation = {0, 0, 1})
{
    const auto move = misc::MakeAutoPointer<Move>();
    move->SetPosition(position);
    move->SetOrientation(orientation);
    return move;
}

// The directions include both z directions, where the direction alone gives no axis to tilt about,
// and {1e-5, 0, 1}, which is almost upright.
TEST(SideAngle, LeadsToTheSideAndBack)
{
    const Point directions[] = {{0, 0, 1}, {0, 0, -1}, {1, 0, 0}, {0, -1, 0}, {1, 2, 3}, {-2, 1, -0.5}, {1e-5, 0, 1}};
    for (const Point& direction : directions)
        for (const double angle : {-3.0, -pi / 2, 0.0, 0.3, 2.5, pi})
        {
            const Point up = Normalize(direction);
            const Point side = SideFromUpAndAngle(up, angle);
            EXPECT_NEAR(Dot(side, side), 1, kSame);
            EXPECT_NEAR(Dot(side, up), 0, kSame);
            // Angles a whole turn apart mean the same side. If pi came back as -pi, the difference
            // would be -2 pi, which the remainder reduces to 0.
            EXPECT_NEAR(std::remainder(AngleFromUpAndSide(up, side) - angle, 2 * pi), 0, 1e-9);
        }
}

/// A tool that leans towards x by 90 degrees takes what was its x with it.
TEST(SideAngle, IsThatOfTheToolTiltedUpright)
{
    ExpectNear(SideFromUpAndAngle({0, 0, 1}, 0.4), {std::cos(0.4), std::sin(0.4), 0});
    // Tilting z onto x turns x onto -z, the side at angle 0, and leaves y in place, the side at
    // angle pi / 2.
    ExpectNear(SideFromUpAndAngle({1, 0, 0}, 0), {0, 0, -1});
    ExpectNear(SideFromUpAndAngle({1, 0, 0}, pi / 2), {0, 1, 0});
    // A null side gives the undefined angle, here even with an up vector of length 5, which is
    // refused next to a real side.
    EXPECT_EQ(AngleFromUpAndSide({5, 0, 0}, {}), kUndefinedSideAngle);
}

// Each action breaks one precondition. {0.6, 0, 0.8} has length 1, but its dot product with z is
// 0.8. An angle of exactly pi is allowed, as the round trip shows.
TEST(SideAngle, RefusesWhatIsNoFrame)
{
    const std::pair<std::function<void()>, std::wstring> cases[] = {{[] {
                                                                         AngleFromUpAndSide({0, 0, 2}, {1, 0, 0});
                                                                     },
                                                                        L"up not normalized"},
        {[] {
             AngleFromUpAndSide({0, 0, 1}, {2, 0, 0});
         },
            L"side not normalized"},
        {[] {
             AngleFromUpAndSide({0, 0, 1}, {0.6, 0, 0.8});
         },
            L"up and side don't have right angle"},
        {[] {
             SideFromUpAndAngle({0, 0, 2}, 0);
         },
            L"up not normalized"},
        {[] {
             SideFromUpAndAngle({0, 0, 1}, -pi - 2e-12);
         },
            L"angle smaller than -pi"},
        {[] {
             SideFromUpAndAngle({0, 0, 1}, pi + 2e-12);
         },
            L"angle bigger than pi"}};
    for (const auto& [action, message] : cases)
        EXPECT_EQ(MessageOf(action), message);
}

TEST(SixAxisMove, KeepsItsSideWhenItIsTilted)
{
    qd6axMove move;
    move.SetOrientation({0, 0, 2});
    EXPECT_EQ(move.GetOrientation(), (Point{0, 0, 1}));
    EXPECT_EQ(move.angle, kUndefinedSideAngle);

    move.angle = pi / 2; // to y
    move.SetOrientation({3, 0, 3});
    ExpectNear(move.GetSide(), {0, 1, 0});
    move.SetOrientation({0, 1, 1});
    // Here y is no longer at a right angle to the tool. Without its part along the new direction,
    // (0, 0.5, 0.5), it is (0, 0.5, -0.5), which normalizes to the expected side.
    ExpectNear(move.GetSide(), Normalize(Point{0, 1, -1}));
    EXPECT_EQ(MessageOf([&] { move.SetOrientation({}); }), L"Can't normalize null vector.");
}

// One visitor serves the whole table, so each visit must overwrite the type left by the one
// before. Visiting the copy shows that CopyMove keeps the dynamic type behind a base pointer.
TEST(MoveTypes, AreToldToVisitors)
{
    const std::pair<misc::qdAutoPointer<qdCNCMove>, qdMoveType> cases[] = {
        {misc::MakeAutoPointer<qdCNCMove>(), qdMoveType::CNC},
        {misc::MakeAutoPointer<qd3axMove>(), qdMoveType::ThreeAxis},
        {misc::MakeAutoPointer<qd5axMove>(), qdMoveType::FiveAxis},
        {misc::MakeAutoPointer<qd6axMove>(), qdMoveType::SixAxis},
        {misc::MakeAutoPointer<qd5axMarkedMove>(), qdMoveType::MarkedFiveAxis}};
    qdMoveTypeAndDataVisitor visitor;
    EXPECT_EQ(visitor.GetType(), qdMoveType::None);
    for (const auto& [move, type] : cases)
    {
        move->AcceptVisitor(visitor);
        EXPECT_EQ(visitor.GetType(), type);
        CopyMove(move)->AcceptVisitor(visitor);
        EXPECT_EQ(visitor.GetType(), type);
    }
    EXPECT_EQ(MessageOf([&] { visitor.Get5axMove(); }), L"Invalid Move Type"); // a marked one was last

    // The overloads that are not overridden stay with the base class and throw, so a five-axis
    // move is not quietly treated as a plain one.
    struct : qdCNCMoveVisitor
    {
        void Visit(const qdCNCMove&) override {}
    } plainOnly;
    qdCNCMove().AcceptVisitor(plainOnly);
    EXPECT_EQ(
        MessageOf([&] { qd5axMove().AcceptVisitor(plainOnly); }), L"Visitor's method 'Visit' is not implemented.");
}

TEST(CopyMove, SharesOnlyMarkers)
{
    const auto move = MakeMove<qd5axMarkedMove>({1, 2, 3}, {0, 1, 0});
    move->code = 7;
    move->auxiliaryData = {.point = {4, 5, 6}, .direction = {1, 0, 0}, .identifier = 8};
    move->markers = misc::MakeAutoPointer<qdMoveMarkers>();
    const auto copy = misc::DynamicCast<qd5axMarkedMove>(CopyMove(move));
    copy->SetPosition({});
    EXPECT_EQ(move->GetPosition(), (Point{1, 2, 3}));
    EXPECT_EQ(copy->GetOrientation(), (Point{0, 1, 0}));
    EXPECT_EQ(copy->code, 7);
    EXPECT_EQ(copy->auxiliaryData->identifier, 8u);
    // Both moves hold the same markers object, as this compares pointers, while the new position
    // of the copy left the original alone.
    EXPECT_EQ(copy->markers, move->markers);
    EXPECT_EQ(MessageOf([] { CopyMove({}); }), L"Accessing QD_NULL pointer");
}

// The limits are a distance, which 0.4 keeps and exactly 0.5 does not, and the cosine of an angle,
// which falls as the angle grows. A lean of 1 degree gives 0.99985, above the 0.99939 of 2 degrees
// but below the 0.99996 of 0.5 degrees.
TEST(MovesExactlyEqual, ComparesKindPlaceAndDirection)
{
    const double radians = pi / 180;
    const Point leaning{std::sin(radians), 0, std::cos(radians)};
    const auto isEqual = [](const qdCNCMove& a, const qdCNCMove& b, double degrees)
    { return MovesExactlyEqual(a, b, 0.5, std::cos(degrees * pi / 180)); };

    const auto move = MakeMove<qd5axMove>({});
    EXPECT_TRUE(isEqual(*move, *MakeMove<qd5axMove>({}, leaning), 2));
    EXPECT_FALSE(isEqual(*move, *MakeMove<qd5axMove>({}, leaning), 0.5));
    EXPECT_TRUE(isEqual(*move, *MakeMove<qd5axMove>({0.4, 0, 0}), 2));
    EXPECT_FALSE(isEqual(*move, *MakeMove<qd5axMove>({0.5, 0, 0}), 2));
    EXPECT_TRUE(isEqual(*move, *MakeMove<qd5axMarkedMove>({}), 2));
    EXPECT_TRUE(isEqual(*MakeMove<qd5axMarkedMove>({}), *move, 2));
    EXPECT_FALSE(isEqual(*move, *MakeMove<qd3axMove>({}), 2));
    EXPECT_FALSE(isEqual(*MakeMove<qd3axMove>({}), *MakeMove<qdCNCMove>({}), 2));

    const auto turned = MakeMove<qd6axMove>({});
    const auto other = MakeMove<qd6axMove>({});
    // Both angles are still undefined, so there are no sides to compare and the call throws
    // instead of answering.
    EXPECT_EQ(MessageOf([&] { isEqual(*turned, *other, 2); }), L"Can't normalize null vector.");
    turned->angle = 0;
    other->angle = radians;
    EXPECT_TRUE(isEqual(*turned, *other, 2));
    EXPECT_FALSE(isEqual(*turned, *other, 0.5));
}

TEST(CombineMoves, AddsThemUpByTheirWeights)
{
    const auto first = MakeMove<qd5axMove>({0, 0, 0}, {1, 0, 0});
    const auto second = MakeMove<qd5axMove>({4, 0, 8}, {0, 1, 0});
    first->pathValue = 10;
    second->pathValue = 20;
    second->code = 3;
    second->endPointValue = 0.5;
    second->endPointFlag = true;
    first->auxiliaryData = {.point = {1, 1, 1}, .direction = {0, 0, 1}, .identifier = 5};

    // Step 1 of 2 weighs both moves by a half: the path value is 5 + 10 = 15, and the orientation
    // (0.5, 0.5, 0) is normalized. Code and end point data are taken from the second move, and
    // auxiliary data that one move lacks is dropped.
    const auto halfway = misc::DynamicCast<qd5axMove>(InterpolateMove(1, 2, {first, second}));
    EXPECT_EQ(halfway->GetPosition(), (Point{2, 0, 4}));
    ExpectNear(halfway->GetOrientation(), {std::sqrt(0.5), std::sqrt(0.5), 0});
    EXPECT_EQ(halfway->pathValue, 15);
    EXPECT_EQ(halfway->code, 3);
    EXPECT_EQ(halfway->endPointValue, 0.5);
    EXPECT_TRUE(halfway->endPointFlag);
    EXPECT_FALSE(halfway->auxiliaryData);

    second->auxiliaryData = {.point = {3, 1, 1}, .direction = {0, 0, 3}, .identifier = 5};
    // These weights do not add up to 1. Point and direction are plain sums, so x is 1 * 1 + 2 * 3
    // = 7, and the direction keeps its length of 7.
    const auto sum = misc::DynamicCast<qd5axMove>(CombineMoves({first, second}, 1, 2));
    EXPECT_EQ(sum->auxiliaryData->point, (Point{7, 3, 3}));
    EXPECT_EQ(sum->auxiliaryData->direction, (Point{0, 0, 7}));
    EXPECT_EQ(sum->auxiliaryData->identifier, 5u);
}

// Six-axis moves are refused even as a pair of one kind. Opposite orientations with equal weights
// cancel, 0.5 - 0.5 = 0, which leaves nothing to normalize.
TEST(CombineMoves, RefusesWhatHasNoSum)
{
    const auto move = MakeMove<qd3axMove>({});
    const std::pair<qdMovePair, std::wstring> cases[] = {{{move, MakeMove<qd5axMove>({})}, L"Mixed move type defined"},
        {{MakeMove<qd6axMove>({}), MakeMove<qd6axMove>({})}, L"Undefined move type"},
        {{move, MakeMove<qd3axMove>({}, {0, 0, -1})}, L"Can't normalize null vector."},
        {{move, {}}, L"Accessing QD_NULL pointer"}};
    for (const auto& [moves, message] : cases)
        EXPECT_EQ(MessageOf([&] { CombineMoves(moves, 0.5, 0.5); }), message);
}
} // namespace
