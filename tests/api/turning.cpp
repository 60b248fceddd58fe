/*
 * Turns bars with inserts, mills, wires and threads, and compares the volume that falls, the
 * collisions, the warnings and the mesh with values worked out from the outlines. MakeInsert
 * extrudes a polygon into a tool, and Lathe supplies the bar and, through At, the frames of a move
 * in radius and length. A test sets the stock, the tool and the behaviour before it cuts, then
 * reads TakeFall, which counts anew from each reading, or the verification result of the move. An
 * insert makes the stock turn by itself, while mills and wires do so under TURNING_SPINDLE_ON.
 * Where cases must not affect each other, a lambda or a loop body makes a new engine for each.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dLine.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/moves/qdThreadMove.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/qdGenericExtrudedTool.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <limits>
#include <numbers>
#include <random>

namespace
{
using Solid = cadcam::qdExtrudedSolidDefinition<double>;
using Point = cadcam::qdTPoint2d<double>;
using Polygon = std::vector<Point>;
using Frame = MATH::Frame<float>;
using Quaternion = MATH::Quaternion<float>;
using Tool = MillingHost::Tool;
constexpr double kPi = std::numbers::pi;

/// A flat body in the XZ plane of the tool, through whose upper side the tip goes.
Solid MakeFlatSolid(const Polygon& corners, double thickness)
{
    // The modulo joins the last corner to the first, so a polygon is given without repeating its
    // start. Its coordinates become X and Z of the tool: a box from 0 0 to 10 4 reaches 10
    // outwards and 4 along the bar.
    cadcam::qd2dContour<double> contour;
    for (std::size_t i = 0; i < corners.size(); ++i)
        contour.AddGeometry(
            misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    // Shifted by its whole thickness, the body hangs below the plane of the tip. With a thickness
    // of 3 and the tip at height 1.5 it covers -1.5 to 1.5, so the axis of the bar runs through
    // it. The tests that raise a tool rely on this.
    return {{contour}, 1e-6, {0, 0, -thickness}, 0, MillingHost::kMetric};
}

// The point 0 0 of the polygon is the tip, which the frame of a move places. Without a holder
// argument the tool gets an empty solid for it, so that nothing but the insert can cut or collide.
Tool MakeInsert(const Polygon& corners, const Solid& holder = Solid(MillingHost::kMetric), double thickness = 3)
{
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
        cadcam::qdCuttingPartDefinition<double>(MakeFlatSolid(corners, thickness)),
        cadcam::qdHolderDefinition<double>(holder), MillingHost::kMetric);
}

// The corners run counterclockwise as long as x0 is below x1 and y0 below y1. A negative x gives
// an insert that reaches nearer to the axis than its tip, as in a bore.
Polygon MakeBox(double x0, double y0, double x1, double y1)
{
    return {{x0, y0}, {x1, y0}, {x1, y1}, {x0, y1}};
}

/// Its bar is 40 long, has a radius of 20 and turns about its middle.
class Lathe : public MillingHost
{
public:
    static constexpr float kLength = 40;
    static constexpr float kRadius = 20;

    // The small block of the base class is replaced by the cylinder at once. No rotary axis is set
    // here: the engine has to take it from the direction of the cylinder.
    explicit Lathe(float precision = 0.4f, VerifierUtil::TurningRotaryAxis axis = VerifierUtil::Z_AXIS)
        : MillingHost({-1, -1, -1}, {1, 1, 1}, precision, VerifierUtil::QDV_FM_DEXELBLOCK),
          m_turn(axis == VerifierUtil::X_AXIS   ? Quaternion{0.5f, 0.5f, 0.5f, 0.5f}
                 : axis == VerifierUtil::Y_AXIS ? Quaternion{0.5f, -0.5f, -0.5f, -0.5f}
                                                : Quaternion{})
    {
        engine->SetStockCylinder(kLength, kRadius, {0, 0, 0}, m_turn.Rotate({0, 0, 1}), {}, {});
        // Changing the block for the bar alters the volume too. Reading the fall here drops that
        // difference, so the first TakeFall of a test holds just what its cuts have removed.
        TakeFall();
    }

    /// Where the tool's X points away from the axis, and its Z along it.
    Frame At(double radius, double length, float angle = 0, double height = 0) const
    {
        // The angle, in degrees, is applied about Z before the bar's own turn, so it goes round
        // the bar whatever its axis is. On a Z bar, radius 15 and length 45 give the point 15 0
        // 45, and with an angle of 90 the point 0 15 45. The height moves the tool along its own
        // Y, past the axis.
        const Quaternion turn = m_turn * Quaternion::FromAxisAngle(angle, {0, 0, 1});
        return {
            turn.Rotate({static_cast<float>(radius), static_cast<float>(height), static_cast<float>(length)}), turn};
    }

private:
    Quaternion m_turn;
};

/// They leave some of it until they are away.
TEST(Turning, TakesWithCheckedPartsWhatOthersTake)
{
    float volumes[2];
    for (const bool isChecked : {false, true})
    {
        const MillingHost host({-1, -1, -1}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        qdKinetraVerifier& engine = *host.engine;
        engine.SetCollisionTolerance(0.2f);
        engine.SetStockCylinder(30, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
        // An end mill doesn't turn the stock of its own accord, so the spindle must be switched on
        // for a cut all round the bar.
        engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        engine.SetTool(MillingHost::MakeEndMill(2, 5), 0);
        VerifierUtil::qdvToolBehavior behavior;
        // Flute and shaft both remove material in either run, so the collision check is the one
        // thing in which the runs differ.
        behavior.Flute = behavior.Shaft = {.RemovesMaterial = true, .IsCollisionChecked = isChecked};
        engine.SetToolBehavior(behavior, false);
        // The mill starts 16 from the axis, outside the radius of 10, and dives obliquely to 2.5
        // while it stays about 2 beside the axis. Flute and shaft thus both get into the bar
        // during a single move.
        engine.Cut(MillingHost::At(28, -2.6f, 16), MillingHost::At(21, -2, 2.5f));
        // A checked part may still hold back material when the move is over. The end of the
        // simulation settles that, so it has to come before the volume is read.
        engine.OnSimulationEnded();
        volumes[isChecked] = engine.GetCurrentStockVolume();
    }
    EXPECT_NEAR(volumes[0], volumes[1], 1);
}

TEST(Turning, TakesWhatTheInsertSweepsAllRoundTheAxis)
{
    struct Place
    {
        double radius;
        double length;
    };
    // Places are those of the tip, so the shape of the insert decides on which side of them
    // material goes. The bar ends at 40 and at radius 20, and moves that start at 45 or 25 begin
    // in the air.
    const struct
    {
        const char* name;
        Polygon insert;
        Place from;
        Place to;
        // What the outline passes when it goes round the axis. Along the bar, the tip at 15 goes
        // down to 10, which takes the ring from 15 to 20 over a length of 30. Across the axis, the
        // insert reaches 2 to one side and 3 to the other, and the farther side alone counts,
        // hence 9. The notched one cuts to 12 over a width of 4, but to 16 over the 2 of its
        // notch, which is 4 deep.
        double volume;
    } kCases[] = {
        {"along the bar", MakeBox(0, 0, 10, 4), {15, 45}, {15, 10}, kPi * (400 - 225) * 30},
        {"into the face", MakeBox(0, 0, 4, 10), {25, 36}, {0, 36}, kPi * 400 * 4},
        {"a groove", MakeBox(0, 0, 10, 4), {25, 20}, {12, 20}, kPi * (400 - 144) * 4},
        {"a cone", {{0, 0}, {30, 0}, {30, 1}}, {20, 0}, {0, 40}, 2 * kPi * 400 * 40 / 3},
        {"from the other side", MakeBox(-10, 0, 0, 4), {-15, 45}, {-15, 10}, kPi * (400 - 225) * 30},
        {"across the axis", MakeBox(-2, 0, 3, 4), {0, 45}, {0, 20}, kPi * 9 * 20},
        {"inside a bore", MakeBox(-3, 0, 0, 5), {8, 45}, {8, 30}, kPi * (64 - 25) * 10},
        {"a standing insert", MakeBox(0, 0, 30, 4), {10, 20}, {10, 20}, kPi * (400 - 100) * 4},
        {"a notched insert", {{0, 0}, {9, 0}, {9, 6}, {0, 6}, {0, 4}, {4, 4}, {4, 2}, {0, 2}}, {25, 20}, {12, 20},
            kPi * ((400 - 144) * 4 + (400 - 256) * 2)},
    };
    for (const auto& [name, insert, from, to, volume] : kCases)
        for (const auto axis : {VerifierUtil::X_AXIS, VerifierUtil::Y_AXIS, VerifierUtil::Z_AXIS})
        {
            SCOPED_TRACE(testing::Message() << name << ", axis " << axis);
            Lathe lathe(0.4f, axis);
            lathe.engine->SetTool(MakeInsert(insert), 1);
            // The insert stands at 30 degrees here, so the result can't depend on its lying in a
            // plane of the axes.
            EXPECT_TRUE(lathe.engine->Cut(lathe.At(from.radius, from.length, 30), lathe.At(to.radius, to.length, 30)));
            // The fixed 50 is for the small volumes: the cut across the axis takes about 565, of
            // which 2 percent would be a mere 11.
            EXPECT_NEAR(lathe.TakeFall(), volume, 0.02 * volume + 50);
            // Cut returns whether it has taken something. The same way again must find nothing.
            EXPECT_FALSE(lathe.engine->Cut(lathe.At(from.radius, from.length, 30), lathe.At(to.radius, to.length, 30)));
            // At 80 degrees the insert itself has not been. If material is gone there as well, the
            // first move has cut all round the bar and not merely where it stood.
            lathe.engine->Cut(lathe.At(from.radius, from.length, 80), lathe.At(to.radius, to.length, 80));
            EXPECT_NEAR(lathe.TakeFall(), 0, 0.1);
        }
}

// Counts warnings whatever their number or text, so a test sees how often the engine speaks but
// not what it says. The tests keep their own pointer to it and read the count after the moves.
class Warnings : public VerifierUtil::NotificationHandler
{
public:
    void OnWarning(std::uint32_t, const misc::qdstring&) override { ++count; }
    int count = 0;
};

/// The jaws of a chuck on Z aren't round, so they don't find its axis themselves.
TEST(Turning, WarnsOfAChuckWhoseAxisNobodySet)
{
    const Tool insert = MakeInsert(MakeBox(0, 0, 10, 4));
    const auto countWarnings =
        [&](const MillingHost::Point& low, const MillingHost::Point& high, VerifierUtil::TurningRotaryAxis axis)
    {
        const MillingHost host(low, high, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        const auto warnings = misc::MakeAutoPointer<Warnings>();
        // The handler goes in before axis, tool and behaviour are set, so a warning that one of
        // these calls gives is counted too.
        host.engine->SetNotificationHandler(warnings);
        host.engine->SetTurningRotaryAxis(axis);
        host.engine->SetTool(insert, 1);
        VerifierUtil::qdvToolBehavior onlyChecked;
        onlyChecked.Flute = {.IsCollisionChecked = true};
        host.engine->SetToolBehavior(onlyChecked, false);
        // The insert is 4 high from its tip upwards. At -8 it passes 2 above the jaws, which end
        // at -10, and at -12 it goes 2 into them. Two moves also show whether a warning is
        // repeated.
        for (const float z : {-8.f, -12.f})
            host.engine->Cut(MillingHost::At(-30, 0, z), MillingHost::At(30, 0, z));
        return warnings->count;
    };
    // This block lies around the Z axis but wholly below the X axis, so X can't be the axis of
    // such a chuck. The one warning must come once for both moves, and must be gone as soon as Z
    // is set.
    EXPECT_EQ(countWarnings({-20, -20, -40}, {20, 20, -10}, VerifierUtil::X_AXIS), 1);
    EXPECT_EQ(countWarnings({-20, -20, -40}, {20, 20, -10}, VerifierUtil::Z_AXIS), 0);
    EXPECT_EQ(countWarnings({10, -5, -40}, {20, 5, -10}, VerifierUtil::Z_AXIS), 0); // a steady rest stands still
}

TEST(Turning, WarnsOnceOfStocksThatCannotTurn)
{
    const Tool insert = MakeInsert(MakeBox(0, 0, 10, 4));
    const Tool mill = MillingHost::MakeEndMill(10, 20);
    const auto countWarnings =
        [](VerifierUtil::WorkpieceRepresentations model, const Tool& tool, VerifierUtil::TurningSpindleMode mode)
    {
        // Each count has an engine of its own, as a warning that is given once per engine would
        // otherwise be missing from the later counts.
        const MillingHost host({-20, -20, 0}, {20, 20, 40}, 1, model);
        const auto warnings = misc::MakeAutoPointer<Warnings>();
        host.engine->SetNotificationHandler(warnings);
        host.engine->SetTurningSpindleMode(mode);
        host.engine->SetTool(tool, 1);
        // Both heights lie within the 40 of the block, so the second move would give a second
        // warning if the engine didn't remember the first.
        for (const float z : {38.f, 36.f})
            host.engine->Cut(MillingHost::At(-30, 0, z), MillingHost::At(30, 0, z));
        return warnings->count;
    };
    using namespace VerifierUtil;
    // A field can't turn. That matters when an insert asks for it by itself, or when the mode
    // demands it for a mill. It doesn't matter for a mill under automatic choice, nor for an
    // insert while the spindle is off. The dexel block can turn, so the insert gets no warning
    // there.
    EXPECT_EQ(countWarnings(QDV_FM_FIELD, insert, TURNING_SPINDLE_AUTO_SELECT), 1);
    EXPECT_EQ(countWarnings(QDV_FM_FIELD, mill, TURNING_SPINDLE_ON), 1);
    EXPECT_EQ(countWarnings(QDV_FM_FIELD, mill, TURNING_SPINDLE_AUTO_SELECT), 0);
    EXPECT_EQ(countWarnings(QDV_FM_FIELD, insert, TURNING_SPINDLE_OFF), 0);
    EXPECT_EQ(countWarnings(QDV_FM_DEXELBLOCK, insert, TURNING_SPINDLE_AUTO_SELECT), 0);
}

TEST(Turning, ComesBackFromTheCentreWithoutACollision)
{
    Lathe lathe(1);
    // Both tolerances are far below the precision of 1, so even a tiny remainder of the first cut
    // would count as a collision on the way back.
    lathe.engine->SetCollisionTolerance(0.004f);
    lathe.engine->SetRapidCollisionTolerance(4e-5f);
    lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 30, 5)), 1);
    lathe.engine->Cut(lathe.At(13, 6), lathe.At(0, 14));
    lathe.engine->SetRapidMode(true);
    // The way back runs through the same places as the cut before it, where the insert has taken
    // everything already. Towards the axis the radius goes to 0, where the smallest rounding is
    // large compared with what is left.
    lathe.engine->BufferedCut(lathe.At(0, 14), lathe.At(13, 6));
    std::vector<VerifierUtil::VerificationResult> results;
    lathe.engine->SimulateBufferedCuts(results);
    // One move has been buffered, so the first result is that of the rapid move.
    EXPECT_EQ(results.front().collisionFlags, 0u);
}

TEST(Turning, LetsInsertsAboveAndBelowTheAxisCutWithTheirOutline)
{
    constexpr double kThickness = 3;
    const Solid noHolder(MillingHost::kMetric);
    for (const double height : {0.0, 1.5, 3.0, 6.0, -0.5, -4.0})
    {
        SCOPED_TRACE(height);
        // The body covers the heights from 3 below its tip up to the tip. From 0 to 3 the axis
        // runs through it, and the outline then cuts as if it lay level with the axis.
        const bool isLevel = height >= 0 && height <= kThickness;
        const double beside = isLevel ? 0 : height;
        const auto cut = [&](const Polygon& insert, double radius, double length)
        {
            Lathe lathe;
            lathe.engine->SetTool(MakeInsert(insert, noHolder, kThickness), 1);
            lathe.engine->Cut(lathe.At(radius, 45, 0, height), lathe.At(radius, length, 0, height));
            return lathe.TakeFall();
        };
        // Beside the axis, the tip is farther from it than its radius says. At height 6 the
        // squared distance is 225 + 36 = 261, so 139 instead of 175 is left of the square. It is
        // the height of the tip that counts, not that of the lower side at 3.
        const double outside = kPi * (400 - 225 - beside * beside) * 30;
        EXPECT_NEAR(cut(MakeBox(0, 0, 10, 4), 15, 10), outside, 0.01 * outside);
        const double bore = kPi * (64 - 25) * 10; // as far out as far in
        // The ring is thin and has two cut walls, so its error is larger against its volume than
        // that of the outer cut, and it gets 3 percent instead of 1.
        EXPECT_NEAR(cut(MakeBox(-3, 0, 0, 5), 8, 30), bore, 0.03 * bore);
    }
}

TEST(Turning, LetsAHolderHitTheShoulder)
{
    // The shank, 10 by 10, leads on the way, but the insert reaches 3 farther in.
    const Solid shank = MakeFlatSolid(MakeBox(3, -5, 40, 5), 10);
    const Tool tool = MakeInsert(MakeBox(0, 0, 6, 4), shank);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsCollisionChecked = true;
    const auto collides = [&](double radius)
    {
        Lathe lathe;
        lathe.engine->SetTool(tool, 1);
        lathe.engine->SetToolBehavior(behavior, false);
        lathe.engine->Cut(lathe.At(radius, 45), lathe.At(radius, 20));
        return lathe.engine->GetVerificationResult() != 0;
    };
    // The shank begins 3 outside the tip. At 17.05 it passes at 20.05, just over the bar, and at
    // 16.95 it passes at 19.95 and meets the shoulder, since it reaches 5 ahead of the insert.
    EXPECT_FALSE(collides(17.05));
    EXPECT_TRUE(collides(16.95));
}

/// The tool turns about an axis of its own in a block that is large enough for any direction.
TEST(Turning, TurnsToolsAboutAnyAxis)
{
    using Vector = cadcam::qdTPoint3d<float>;
    const Vector middle{30.2f, 30.3f, 30.1f};
    // Some of these are not of unit length, and they go unchanged both into the behaviour and into
    // the turn of the tool. Neither may depend on their length.
    const Vector directions[] = {{0, 0, 1}, {1, 0, 0}, {0, -1, 0}, {1, 1, 0}, {1, 2, 3}, {-3, 1, 0.2f}};
    // The insert reaches from 8 to 12 and is 3 high. With the 3 of the first move it takes a ring
    // 6 high.
    const double ring = kPi * (144 - 64) * 6;
    for (const Vector& direction : directions)
    {
        SCOPED_TRACE(testing::Message() << direction.x << " " << direction.y << " " << direction.z);
        MillingHost host({0, 0, 0}, {60, 60, 60}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MakeInsert(MakeBox(-4, 0, 0, 3)), 1);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.EccentricMode = 1;
        behavior.EccentricPosition = {middle.x, middle.y, middle.z};
        behavior.EccentricDirection = {direction.x, direction.y, direction.z};
        host.engine->SetToolBehavior(behavior, false);
        host.TakeFall();

        const Quaternion turn = Quaternion::FromDirection(direction);
        // Radius and length count from the axis of the tool's own spindle, which goes through the
        // middle, and not from that of a bar.
        const auto at = [&](float radius, float length) {
            return Frame{middle + turn.Rotate({radius, 0, length}), turn};
        };
        host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); // of the stock, which stands still
        EXPECT_TRUE(host.engine->Cut(at(12, -3), at(12, 0)));
        EXPECT_NEAR(host.TakeFall(), ring, 0.01 * ring);
        // From 12 to 4 the inner edge comes from 8 to the axis. The ring around it is gone
        // already, so what falls is a disc of radius 8 and height 3.
        EXPECT_TRUE(host.engine->Cut(at(12, 0), at(4, 0)));
        EXPECT_NEAR(host.TakeFall(), kPi * 64 * 3, 0.01 * ring);
    }
}

/// Above the block, where only the turn about an axis in its top brings the mill into it.
TEST(Turning, TakesTheAxisOfToolsAlsoFromTheSettings)
{
    const auto cut = [](const VerifierUtil::qdvToolBehavior& behavior)
    {
        MillingHost host({0, 0, 0}, {60, 60, 60}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 3, 3, 6, 1, 6), 1);
        host.engine->SetToolBehavior(behavior, false);
        host.TakeFall();
        const Quaternion along = Quaternion::FromDirection({1, 0, 0});
        const Frame start{{27.25f, 30, 72}, along};
        const Frame end{{30.25f, 30, 72}, along};
        host.engine->SetRapidMode(true);
        // The mill stands 12 above the axis and has a radius of 3, so in its own place it is 9
        // above the block. A collision at time 0 shows that its whole circle about the axis counts
        // from the start of the move.
        EXPECT_EQ(host.engine->FindToolCollisionTime(start, end, 0.01f), 0);
        host.engine->SetRapidMode(false);
        host.engine->Cut(start, end);
        return host.TakeFall();
    };
    VerifierUtil::qdvToolBehavior ofHost;
    ofHost.EccentricMode = 1;
    ofHost.EccentricPosition = {30, 30, 60};
    ofHost.EccentricDirection = {1, 0, 0};
    const float fall = cut(ofHost);
    // Going round, the mill covers the radii from 9 to 15. The axis lies in the top of the block,
    // so half of that ring is inside. Its length of 6 is made of the 3 of the flute and the 3 of
    // the move.
    EXPECT_NEAR(fall, kPi * (15 * 15 - 9 * 9) / 2 * 6, 50);

    // The cut below makes a host of its own while these settings are in force. So they must reach
    // an engine other than the one they are given here.
    const MillingHost host;
    const Switched mode(*host.engine, "EccentricMode");
    const Switched position(*host.engine, "EccentricPos", "30 30 60");
    const Switched direction(*host.engine, "EccentricDir", "1 0 0");
    // Both ways give the same numbers, so the falls must be equal to the last bit and not just
    // close.
    EXPECT_EQ(cut({}), fall);
}

TEST(Turning, CutsThreadsIntoTheBar)
{
    constexpr double kPitch = 5;
    constexpr double kDepth = 3;
    constexpr double kWidth = 2;
    // With a pitch of 5 and a width of 2, the insert passes two fifths of the surface. Over 20
    // along the bar that is as much as a closed ring 8 wide, from radius 17 to 20.
    const double groove = kPi * (400 - 17 * 17) * 20 * kWidth / kPitch;
    const Tool tool = MakeInsert(MakeBox(0, 0, 10, kWidth)); // its thickness doesn't cut
    // Gives the fall as a share of the expected groove, so 1 is a right thread. A closed ring
    // would give 2.75, because the insert passes 22 of the bar instead of 8.
    const auto turnedPart = [&](const auto& cut)
    {
        Lathe lathe;
        lathe.engine->SetTool(tool, 1);
        EXPECT_TRUE(cut(lathe));
        return lathe.TakeFall() / groove;
    };
    const double radius = Lathe::kRadius - kDepth;
    EXPECT_NEAR(turnedPart(
                    [&](Lathe& lathe)
                    {
                        // A thread move takes the whole angle of the turn in radians instead of a
                        // pitch. Here 20 / 5 = 4 turns make 8 pi, which must give the same groove
                        // as the pitch does below.
                        return lathe.engine->SimulateMove(VerifierUtil::qdThreadMove(
                            lathe.At(radius, 30), lathe.At(radius, 10), 0, static_cast<float>(2 * kPi * 20 / kPitch)));
                    }),
        1, 0.02);
    EXPECT_NEAR(turnedPart([&](Lathe& lathe)
                    { return lathe.engine->ThreadCut(lathe.At(radius, 30), lathe.At(radius, 10), kPitch, 0, true); }),
        1, 0.02);

    // Lathes cut threads with their spindle on.
    EXPECT_NEAR(turnedPart(
                    [&](Lathe& lathe)
                    {
                        // With the spindle on, other moves take a closed ring. A thread must keep
                        // its pitch even so.
                        lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
                        return lathe.engine->ThreadCut(lathe.At(radius, 30), lathe.At(radius, 10), kPitch, 0, true);
                    }),
        1, 0.02);

    // Also where the insert is checked, all of the groove goes at once.
    EXPECT_NEAR(turnedPart(
                    [&](Lathe& lathe)
                    {
                        VerifierUtil::qdvToolBehavior behavior;
                        behavior.Flute.IsCollisionChecked = true;
                        lathe.engine->SetToolBehavior(behavior, false);
                        lathe.engine->SetCollisionTolerance(0.1f);
                        return lathe.engine->ThreadCut(lathe.At(radius, 30), lathe.At(radius, 10), kPitch, 0, true);
                    }),
        1, 0.02);
}

TEST(Turning, KeepsThreadsInsideTheBar)
{
    const Lathe lathe(0.3f);
    // The tip widens to 1 within the 0.9 that it goes into the bar. With a pitch of 1.5, this
    // leaves a land of 0.5 between two grooves, whose edges must stay on the round of the bar.
    lathe.engine->SetTool(MakeInsert({{0, 0}, {0.9, -0.5}, {5, -0.5}, {5, 0.5}, {0.9, 0.5}}), 1);
    const double radius = Lathe::kRadius - 0.9;
    EXPECT_TRUE(lathe.engine->ThreadCut(lathe.At(radius, 45), lathe.At(radius, 28), 1.5f, 0, true));
    const auto mesh = lathe.engine->GetMesh(nullptr, 0, false);
    for (const auto& place : mesh->GetPoints())
        EXPECT_LT(std::hypot(place.x, place.y), Lathe::kRadius + 0.03f);
}

TEST(Turning, LeavesNoSkinOverAThreadAsDeepAsTheInsertIsHigh)
{
    const Lathe lathe;
    lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 3, 2)), 1);
    // The insert is 3 high and its tip is at 17, so its back edge runs exactly at 20, where the
    // bar ends. Rounding could then leave a skin over the groove.
    const double radius = Lathe::kRadius - 3;
    EXPECT_TRUE(lathe.engine->ThreadCut(lathe.At(radius, 30), lathe.At(radius, 10), 5, 0, true));
    const auto mesh = lathe.engine->GetMesh(nullptr, 0, false);
    // A skin would hardly show in the volume, but it would change how the surfaces hang together,
    // so the topology is compared.
    EXPECT_EQ(cadcam::GetTopology(cadcam::GetCorners(*mesh)), (cadcam::Topology{0, 1, 2}));
}

TEST(Turning, RefusesWhatNobodyCanTurn)
{
    Lathe lathe;
    lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 10, 2)), 1);
    EXPECT_EQ(
        GetError([&]
            { lathe.engine->SimulateMove(VerifierUtil::qdThreadMove(lathe.At(17, 30), lathe.At(17, 10), 0, 1e9f)); }),
        "Verifier::ToolTraceUtil::ConvertToGeneralLinearToolTrace: The thread has too many turns!");
    constexpr float kNotANumber = std::numeric_limits<float>::quiet_NaN();
    // One of the two is not a number in each round and the other is valid, so both have to be
    // checked.
    for (const auto& [pitch, offset] : {std::pair(kNotANumber, 0.f), {5.f, kNotANumber}})
        EXPECT_EQ(GetError([&] { lathe.engine->ThreadCut(lathe.At(17, 30), lathe.At(17, 10), pitch, offset, true); }),
            "The pitch and the offset of a thread must be finite numbers!");

    VerifierUtil::qdvToolBehavior behavior;
    behavior.EccentricMode = 1;
    behavior.EccentricDirection = {0, 0, 1};
    // One vector after the other gets a bad component. It is put back at the end of the round, so
    // the second error can't come from the first vector.
    for (auto* const vector : {&behavior.EccentricPosition, &behavior.EccentricDirection})
    {
        const auto valid = *vector;
        (*vector)[1] = std::numeric_limits<float>::quiet_NaN();
        EXPECT_EQ(GetError([&] { lathe.engine->SetToolBehavior(behavior, false); }),
            "The axis of an eccentric tool spindle must be given by finite numbers!");
        *vector = valid;
    }
    // A refused call must leave nothing behind: no material has gone, and the cut after it works
    // as an ordinary one, without an eccentric spindle.
    EXPECT_EQ(lathe.TakeFall(), 0);
    EXPECT_TRUE(lathe.engine->Cut(lathe.At(15, 45), lathe.At(15, 20)));
}

TEST(Turning, RoundsABarByAnArc)
{
    Lathe lathe;
    lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 25, 25)), 1);
    const float length = Lathe::kLength - Lathe::kRadius;
    // The arc has its centre on the axis at 20 and a radius of 20, so the end of the bar becomes
    // half a ball.
    EXPECT_TRUE(lathe.engine->CircularCut(
        lathe.At(0, Lathe::kLength), lathe.At(Lathe::kRadius, length), {0, 0, length}, {0, 1, 0}));
    // The last 20 of the bar hold 8000 pi, and the half ball keeps two thirds of that. One third
    // falls.
    EXPECT_NEAR(lathe.TakeFall(), kPi * 8000 / 3, 0.02 * kPi * 8000 / 3);
}

/// The arc is cut as straight pieces, which leave a film between their ends.
TEST(Turning, LetsRapidMovesReturnToAnArc)
{
    const Lathe lathe(0.1f);
    // Almost the largest float there is. The last move goes no more than 0.005 too deep and must
    // be reported all the same, so the engine may not take this tolerance literally.
    lathe.engine->SetRapidCollisionTolerance(3e38f);
    lathe.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 1);
    const auto at = [](float angle, float distance) -> Frame
    {
        // The distance is measured from the arc towards its centre, which lies outside the bar. At
        // 0 the tip is on the arc, at 10 it is in the air, and a negative distance goes into the
        // material.
        const float radius = 15 - distance;
        return {{30 - radius * std::cos(angle), 0, 20 + radius * std::sin(angle)},
            Quaternion::FromDirection({1, 0, 0}, 180)};
    };
    // Brings the tip in before the arc and out after it along the radius, so the ends of the arc
    // are cut by the same corner as the rest.
    lathe.engine->Cut(at(0.6f, 14), at(0.6f, 0));
    lathe.engine->CircularCut(at(0.6f, 0), at(-0.6f, 0), {30, 0, 20}, {0, -1, 0});
    lathe.engine->Cut(at(-0.6f, 0), at(-0.6f, 14));
    lathe.engine->SetRapidMode(true);
    // The twelve angles from -0.55 to 0.55 keep within the arc, which ends at 0.6 on both sides.
    // Each rapid move begins in the air at its own angle, so the ways between them are not tested.
    for (float angle = -0.55f; angle < 0.6f; angle += 0.1f)
    {
        lathe.engine->Cut(at(angle, 10), at(angle, 0));
        EXPECT_EQ(lathe.engine->GetVerificationResult(), 0u) << angle;
    }
    lathe.engine->Cut(at(0, 10), at(0, -0.005f));
    EXPECT_NE(lathe.engine->GetVerificationResult(), 0u);
}

/// The corner of an insert is made of longer lines than these moves.
TEST(Turning, KnowsHowSteepItIsWhereMovesAreShort)
{
    constexpr float kStep = 0.02f;
    const Lathe lathe;
    lathe.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 1);
    const auto at = [](float z) -> Frame {
        // The tip follows a sine wave that is 2 high, so its slope is 0.4 times the cosine. This
        // stays known at each place along the bar.
        return {{16 + 2 * std::sin(0.2f * z), 0, z}, Quaternion::FromDirection({1, 0, 0}, 180)};
    };
    // Counts down, so that the tool goes from 40 at the free end to 0 in 2000 moves of 0.02 along
    // the bar.
    for (int i = 2000; i > 0; --i)
        lathe.engine->BufferedCut(at(kStep * static_cast<float>(i)), at(kStep * static_cast<float>(i - 1)));
    std::vector<VerifierUtil::VerificationResult> results;
    lathe.engine->SimulateBufferedCuts(results);
    // The step of 0.37 is no multiple of the moves, so the places fall now on an end, now between
    // two ends. Both ends of the bar are left out, where the wave meets the faces.
    for (float z = 5; z < 35; z += 0.37f)
    {
        MillingHost::Point normal;
        ASSERT_TRUE(lathe.engine->SelectSurfaceInfo3d({at(z).position.x - 1, 0, z}, nullptr, &normal, nullptr, nullptr,
            nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 1));
        // On a surface whose radius grows by 0.4 cos per length, the normal leans back by the same
        // amount. The quotient needs no unit length and is the same for a normal that points
        // inwards.
        EXPECT_NEAR(normal.z / normal.x, -0.4f * std::cos(0.2f * z), 0.03f) << z;
    }
}

TEST(Turning, LetsMillsTurnTheStockWhenTheSpindleIsOn)
{
    const Tool drill = MillingHost::MakeEndMill(10, 40);
    const auto getRing = [](double inner, double outer) { return kPi * (outer * outer - inner * inner) * 20; };
    constexpr auto kMetric = MillingHost::kMetric;
    // The wall between the radii 4 and 5 is closed by repeating the first point, and nothing fills
    // the middle.
    const std::vector<Point> ring{{4, 0}, {5, 0}, {5, 40}, {4, 40}, {4, 0}};
    const Tool coreDrill =
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(ring, kMetric)), kMetric);
    // A mill covers the distances from the axis that some part of it reaches. At 12, a radius of 5
    // gives 7 to 17 for both tools. At 3 the drill lies over the axis and takes everything up to
    // 8. The core drill has the axis in its hollow there, 4 - 3 = 1 from the wall, so a core of
    // radius 1 stays.
    const struct
    {
        const Tool& tool;
        double radius;
        double volume;
    } kCases[] = {{drill, 0, getRing(0, 5)}, {drill, 12, getRing(7, 17)}, {drill, 3, getRing(0, 8)},
        {coreDrill, 0, getRing(4, 5)}, {coreDrill, 12, getRing(7, 17)}, {coreDrill, 3, getRing(1, 8)}};
    for (const auto& [tool, radius, volume] : kCases)
    {
        SCOPED_TRACE(testing::Message() << (tool == drill ? "drill " : "core drill ") << radius);
        Lathe lathe;
        lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        lathe.engine->SetTool(tool, 1);
        // From 45 to 20 the tool goes through the last 20 of the bar, which is the length that
        // getRing counts on.
        EXPECT_TRUE(lathe.engine->Cut(lathe.At(radius, 45, 20), lathe.At(radius, 20, 20)));
        EXPECT_NEAR(lathe.TakeFall(), volume, 0.01 * volume + 30);
    }

    // Across the bar it cuts a groove.
    Lathe lathe;
    lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    lathe.engine->SetTool(drill, 1);
    const Quaternion inwards = Quaternion::FromDirection({1, 0, 0});
    // The tip stops at 16, whose square is 256, and the diameter of 10 gives the width.
    const double groove = kPi * (400 - 256) * 10;
    EXPECT_TRUE(lathe.engine->Cut({{30, 0, 20}, inwards}, {{16, 0, 20}, inwards}));
    EXPECT_NEAR(lathe.TakeFall(), groove, 0.02 * groove);
}

/// Where a round tool only just comes to it.
TEST(Turning, LeavesNoFilmAtTheEndOfTheBar)
{
    MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(20, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 60), 0);
    // The mill has a radius of 3 and starts at 3, so its edge just touches the end of the bar at
    // 0. Its tip at 8 has to bring the radius from 10 to 8 over the whole length.
    EXPECT_TRUE(host.engine->Cut(MillingHost::At(3, 0, 8), MillingHost::At(25, 0, 8)));
    cadcam::qdTPoint3d<float> low;
    cadcam::qdTPoint3d<float> high;
    host.engine->GetCurrentStockBoundingBox(low, high);
    // A film left at the end would keep the radius of 10, and the box would show it however thin
    // it was.
    EXPECT_NEAR(high.z, 8, 0.1);
}

/// A cutter with a tip, a step and a waist, pointing anywhere.
TEST(Turning, LetsMillsOfAnyDirectionCutWhatTheyPass)
{
    const std::vector<Point> profile{{0, 0}, {3, 2}, {4, 5}, {4, 8}, {6, 8}, {5, 11}, {7, 15}, {0, 15}};
    // Interpolates between the two points around a height. The level edges, such as the step at 8
    // from 4 to 6, are passed over because no height is both at least 8 and below 8, and so
    // nothing is divided by zero. Outside the profile it gives -1, which no distance can be below.
    const auto getRadius = [&](double height)
    {
        for (std::size_t i = 0; i + 1 < profile.size(); ++i)
            if (height >= profile[i].y && height < profile[i + 1].y)
                return std::lerp(
                    profile[i].x, profile[i + 1].x, (height - profile[i].y) / (profile[i + 1].y - profile[i].y));
        return -1.;
    };
    constexpr auto kMetric = MillingHost::kMetric;
    const auto tool = misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
        cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
        cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(profile, kMetric)), kMetric);

    // A fixed seed repeats the same moves in each run.
    std::mt19937 random(5);
    std::uniform_real_distribution<float> unit(-1, 1);
    for (int move = 0; move < 4; ++move)
    {
        SCOPED_TRACE(move);
        // Entries in braces are evaluated from left to right, so the random numbers go to the same
        // coordinates each time. As plain function arguments they could come in another order.
        const Quaternion turn = Quaternion::FromDirection({unit(random), unit(random), unit(random)});
        const Frame start{{18 * unit(random), 18 * unit(random), 20 + 15 * unit(random)}, turn};
        const Frame end{start.position + cadcam::qdTPoint3d<float>{6 * unit(random), 6 * unit(random), 0}, turn};
        Lathe lathe(0.2f);
        lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        lathe.engine->SetTool(tool, 1);
        lathe.engine->Cut(start, end);

        constexpr double kStep = 0.25;
        constexpr int kAngles = 200;
        constexpr int kTimes = 8;
        // Follows one ring of the bar, given by its radius and length, and asks whether the tool
        // touches it anywhere at some time of the move. This check uses the profile alone and
        // shares nothing with the engine's way of cutting.
        const auto isPassed = [&](double radius, double length)
        {
            // One index counts through angles and times. The quotient by 9 is the angle and the
            // remainder the time, so 10 means the second angle, 1.8 degrees, at an eighth of the
            // move. Nine times are needed for eight steps, or the end of the move would be
            // missing.
            for (int i = 0; i < kAngles * (kTimes + 1); ++i)
            {
                const double angle = 2 * kPi * (i / (kTimes + 1)) / kAngles;
                const cadcam::qdTPoint3d<float> place(
                    cadcam::qdTPoint3d<double>{radius * std::cos(angle), radius * std::sin(angle), length});
                const auto tip = start.position + (end.position - start.position) * (i % (kTimes + 1) / float(kTimes));
                // Brings the place into the frame of the tool, where the distance from Z can be
                // compared with the profile. The conjugate undoes the turn because the rotation is
                // of unit length.
                const auto local = turn.Conjugated().Rotate(place - tip);
                if (std::hypot(local.x, local.y) < getRadius(local.z))
                    return true;
            }
            return false;
        };
        double expected = 0;
        // Sums rings 0.25 wide and 0.25 long, taken at their middle. With the middle radius, the
        // circumference times the cross section is the exact volume of such a ring.
        for (double length = kStep / 2; length < Lathe::kLength; length += kStep)
            for (double radius = kStep / 2; radius < Lathe::kRadius; radius += kStep)
                expected += isPassed(radius, length) ? 2 * kPi * radius * kStep * kStep : 0;
        EXPECT_NEAR(lathe.TakeFall(), expected, 0.02 * expected);
    }
}

TEST(Turning, LetsWiresTurnTheStockWhenTheSpindleIsOn)
{
    for (const bool isEndless : {false, true})
    {
        Lathe lathe;
        lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        lathe.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdWireTool>(2.0, 100.0, MillingHost::kMetric, isEndless), 1);
        // The wire lies across the bar, along Y, and passes beside the axis.
        const Quaternion beside = Quaternion::FromDirection({0, 1, 0});
        EXPECT_TRUE(lathe.engine->Cut({{15, 0, 45}, beside}, {{15, 0, 20}, beside}));
        // A wire of diameter 2 at 15 reaches in to 14, whose square is 196. It also reaches 1
        // below its end at 20, so 21 of the bar are turned. That its lower side is round is small
        // enough for the tolerance.
        const double volume = kPi * (400 - 196) * 21;
        EXPECT_NEAR(lathe.TakeFall(), volume, 0.02 * volume);
    }
}

TEST(Turning, ReportsRapidMovesAndSafetyDistances)
{
    const Tool tool = MakeInsert(MakeBox(0, 0, 10, 4));
    const auto collides = [&](double radius, bool isRapid)
    {
        Lathe lathe;
        lathe.engine->SetTool(tool, 1);
        VerifierUtil::qdvToolBehavior behavior;
        // Either the rapid mode or the safety distance is tested, so a result can't come from the
        // other one.
        behavior.Flute.IsSafetyDistanceChecked = !isRapid;
        lathe.engine->SetToolBehavior(behavior, false);
        lathe.engine->SetFluteSafetyDistance(2);
        lathe.engine->SetRapidMode(isRapid);
        lathe.engine->Cut(lathe.At(radius, 45), lathe.At(radius, -10));
        return lathe.engine->GetVerificationResult() != 0;
    };
    // The bar ends at 20. A rapid move collides as soon as the tip is inside that, while a safety
    // distance of 2 moves the limit out to 22. The radii lie 0.2 to either side of the limits.
    EXPECT_TRUE(collides(19.8, true));
    EXPECT_FALSE(collides(20.2, true));
    EXPECT_TRUE(collides(21.8, false));
    EXPECT_FALSE(collides(22.2, false));
}

/// A machine still accelerates there, so it may cut on.
TEST(Turning, KnowsAfterLoadingWhereCutsHaveEnded)
{
    for (const bool isLoaded : {false, true})
    {
        Lathe lathe;
        lathe.engine->SetRapidAccelerationTolerance(2);
        lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 10, 4)), 1);
        lathe.engine->Cut(lathe.At(25, 20), lathe.At(15, 20));
        if (isLoaded)
        {
            misc::qdMemoryIOStream file;
            lathe.engine->SaveSimulation(file, nullptr);
            // Writing has left the position at the end of the stream, and loading must read from
            // its start.
            file.SetPosition(0);
            lathe.engine->LoadSimulation(file, nullptr);
        }
        lathe.engine->SetRapidMode(true);
        // This goes 1 on from where the cut has ended, within the tolerance of 2. The next move
        // reaches 12, which is 3 from there, and has to be reported. If loading lost the end of
        // the cut, the first of them would fail.
        lathe.engine->Cut(lathe.At(15, 20), lathe.At(14, 20));
        EXPECT_EQ(lathe.engine->GetVerificationResult(), 0) << (isLoaded ? "loaded" : "not loaded");
        lathe.engine->Cut(lathe.At(14, 20), lathe.At(12, 20));
        EXPECT_NE(lathe.engine->GetVerificationResult(), 0) << (isLoaded ? "loaded" : "not loaded");
    }
}

/// Without an undercut, the insert is drawn back out of the material, wherever on the bar the thread has ended.
TEST(Turning, MayCutWhereItIsDrawnBackFromAThread)
{
    // From 44 with a pitch of 2, the thread ends after 12 turns or after 11.65, so the insert
    // stands at different angles round the bar when it is drawn back.
    for (const double length : {20.0, 20.7})
    {
        Lathe lathe;
        lathe.engine->SetRapidAccelerationTolerance(2);
        lathe.engine->SetTool(MakeInsert({{0, 0}, {8, 4}, {8, -4}}), 1);
        lathe.engine->ThreadCut(lathe.At(19, 44), lathe.At(19, length), 2, 0, true);
        lathe.engine->SetRapidMode(true);
        // The tip rises by 0.6 while it goes on by 1, so at its end it is still 0.4 inside the bar
        // and has cut uncut material. The way is about 1.17 long, which is within the tolerance of
        // 2.
        lathe.engine->Cut(lathe.At(19, length), lathe.At(19.6, length - 1));
        EXPECT_EQ(lathe.engine->GetVerificationResult(), 0) << length;
    }
}

/// Of which only the nail on the axis is left.
TEST(Turning, HitsAThinCore)
{
    Lathe lathe;
    lathe.engine->ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
    // The constructor has made the bar as a dexel block, so it is set again under the new model.
    lathe.engine->SetStockCylinder(lathe.kLength, lathe.kRadius, {0, 0, 0}, {0, 0, 1}, {}, {});
    lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 30, 4)), 1);
    // Leaves a core of radius 0.3, which is thinner than the precision of 0.4. The rapid move to
    // the axis must hit it even so.
    lathe.engine->Cut(lathe.At(0.3, 45), lathe.At(0.3, -10));
    lathe.engine->SetRapidMode(true);
    lathe.engine->Cut(lathe.At(0, 45), lathe.At(0, -10));
    EXPECT_NE(lathe.engine->GetVerificationResult(), 0);
}

TEST(Turning, KeepsHoldersAtTheirSafetyDistanceWhileTheySwing)
{
    for (const auto& [gap, isTooClose] : {std::pair{1.01f, false}, {0.95f, true}})
    {
        Lathe lathe;
        lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 3, 2), MakeFlatSolid(MakeBox(3, 0, 23, 2), 1)), 1);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Holder.IsSafetyDistanceChecked = true;
        lathe.engine->SetToolBehavior(behavior, false);
        lathe.engine->SetSafetyDistance(1);
        // The swing by 90 degrees about Y lays the holder along the bar. Its side, at first level
        // with the tip, then faces the surface at just the gap, while at the start of the move it
        // was still 3.3 away. The closest place is thus the end of the swing, and 1.01 and 0.95
        // lie on either side of the distance of 1.
        const Frame end = lathe.At(Lathe::kRadius + gap, 30);
        lathe.engine->Cut(lathe.At(Lathe::kRadius + 0.3f, 30),
            {end.position, end.rotation * Quaternion::FromAxisAngle(90, {0, 1, 0})});
        EXPECT_EQ(lathe.engine->GetVerificationResult() != 0u, isTooClose) << gap;
    }
}

/// While the insert goes on.
TEST(Turning, SwingsAnInsertInOneMoveAsInMany)
{
    const struct
    {
        Polygon insert;
        Point start; ///< radius and length
        Point way;
        double turn;
    } cases[] = {{MakeBox(0, 0, 6, 4), {17, 30}, {-6, -14}, 30},
        {MakeBox(0, -10, 6, 10), {17, 15}, {0, 10}, -2}}; // along its edge
    for (const auto& [insert, start, way, turn] : cases)
    {
        const auto swing = [&](int count)
        {
            Lathe lathe(0.5f);
            lathe.engine->SetTool(MakeInsert(insert), 1);
            const auto at = [&](int step)
            {
                // Place and angle both grow in proportion to the share, so ten moves follow the
                // same path as the single one, whose pose in between the engine has to find by
                // itself.
                const double share = static_cast<double>(step) / count;
                Frame frame = lathe.At(start.x + way.x * share, start.y + way.y * share);
                frame.rotation =
                    frame.rotation * Quaternion::FromAxisAngle(static_cast<float>(turn * share), {0, 1, 0});
                return frame;
            };
            for (int step = 0; step < count; ++step)
                lathe.engine->Cut(at(step), at(step + 1));
            return lathe.TakeFall();
        };
        // The ten moves serve as the measure here, and no volume is worked out. The second case
        // moves 10 along the edge with a turn of 2 degrees, where a small angle decides how deep
        // the edge goes.
        EXPECT_NEAR(swing(1), swing(10), 5) << turn;
    }
}

TEST(Turning, PartsABarOff)
{
    Lathe lathe;
    lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 25, 3)), 1);
    EXPECT_EQ(lathe.engine->MarkChunks(), 1u);
    // The tip goes right to the axis, so no core is left to hold the pieces. The insert is 3 wide
    // and leaves one piece below 20 and another above 23.
    lathe.engine->Cut(lathe.At(25, 20), lathe.At(0, 20));
    EXPECT_EQ(lathe.engine->MarkChunks(), 2u);
}

TEST(Turning, LetsAHolderHitWhatItReachesBeforeTheInsert)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsCollisionChecked = true;
    const auto collides = [&](const Polygon& holder, double from, double to)
    {
        Lathe lathe;
        lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 5, 3), MakeFlatSolid(holder, 3)), 1);
        lathe.engine->SetToolBehavior(behavior, false);
        lathe.engine->SetCollisionTolerance(0.05f);
        // The tip is at 16, so each part whose outline begins less than 4 outside it goes into the
        // bar.
        lathe.engine->Cut(lathe.At(16, from), lathe.At(16, to));
        return lathe.engine->GetVerificationResult() != 0;
    };
    const Polygon onInsert = MakeBox(0, 3, 5, 20);
    // The holder stands on the upper side of the insert and reaches as far in. Moving up, it comes
    // to the bar first and hits it. Moving down, the insert goes ahead and makes exactly the room
    // the holder needs.
    EXPECT_TRUE(collides(onInsert, -30, 50));
    EXPECT_FALSE(collides(onInsert, 50, -30));
    const Polygon aroundInsert = MakeBox(1, -2, 5, 5);
    // This holder reaches 2 beyond the insert on both sides, and at 17 it is inside the bar. One
    // side is in front in either direction.
    EXPECT_TRUE(collides(aroundInsert, -30, 50));
    EXPECT_TRUE(collides(aroundInsert, 50, -30));
}

/// Whatever describes its parts.
TEST(Turning, LetsAShaftHitWhatItReachesBeforeTheFlute)
{
    using enum Verifier::qdvToolElementType;
    using MeshSolid = cadcam::qdMeshSolidDefinition<double>;
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsCollisionChecked = true;
    const MeshSolid flute(cadcam::MakeBox<double>({-3, -3, 0}, {3, 3, 4}));
    const MeshSolid shaft(cadcam::MakeBox<double>({-3, -3, 4}, {3, 3, 20}));
    // The same flute of 4 and shaft above it, once as meshes with a square section and once as
    // bodies of revolution, so that both descriptions have to give the same answer.
    for (const auto& tool : {GenericToolBuilder().Add(Flute, flute, 0).Add(Shaft, shaft, 4).Build(),
             GenericToolBuilder().Add(Flute, 3, 0, 4).Add(Shaft, 3, 4, 20).Build()})
        for (const auto& [from, to] : {std::pair(-50, 50), std::pair(50, -10)})
        {
            Lathe lathe;
            lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
            lathe.engine->SetTool(tool, 1);
            lathe.engine->SetToolBehavior(behavior, false);
            lathe.engine->Cut(lathe.At(18, from), lathe.At(18, to));
            // Moving up, the shaft leads and hits. Moving down, the flute clears the way for a
            // shaft that is no wider.
            EXPECT_EQ(lathe.engine->GetVerificationResult() != 0, from < to);
        }
}

/// Above the axis, a body that turns with all its thickness reaches deeper than its outline.
TEST(Turning, LetsOnlyThickInsertsMakeRoomForThickHolders)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsCollisionChecked = behavior.Holder.SimulateThicknessInTurning = true;
    for (const bool isInsertThick : {false, true})
    {
        behavior.Flute.SimulateThicknessInTurning = isInsertThick;
        Lathe lathe;
        lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 5, 3), MakeFlatSolid(MakeBox(0, 3, 5, 20), 3)), 1);
        lathe.engine->SetToolBehavior(behavior, false);
        lathe.engine->SetCollisionTolerance(0.05f);
        lathe.engine->Cut(lathe.At(16, 50, 0, 6), lathe.At(16, -30, 0, 6));
        // The tip is at radius 16 and height 6, which is 17.09 from the axis. The lower side, at
        // height 3, comes to 16.28. A thin insert thus leaves 0.81 in the way of a thick holder,
        // far above the tolerance, while a thick one takes that as well.
        EXPECT_EQ(lathe.engine->GetVerificationResult() != 0, !isInsertThick);
    }
}

/// The shank stands 1 above the bar until the insert has taken 2 of that. Only a shank that follows finds it gone.
TEST(Turning, LetsAHolderKeepItsDistanceFromWhatTheInsertTakesLater)
{
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Holder.IsSafetyDistanceChecked = true;
    for (const auto& [first, isTooClose] : {std::pair(-5, true), std::pair(4, false)})
    {
        Lathe lathe;
        lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 6, 4), MakeFlatSolid(MakeBox(3, first, 40, first + 10), 10)), 1);
        lathe.engine->SetToolBehavior(behavior, false);
        lathe.engine->SetSafetyDistance(1.5f);
        lathe.engine->Cut(lathe.At(18, 50), lathe.At(18, -20));
        // Beginning at -5, the shank is ahead of the insert and passes the bar at 1, which is less
        // than 1.5. Beginning at 4, it has 3 of room over the turned part, and the shoulder is
        // more than 4 away.
        EXPECT_EQ(lathe.engine->GetVerificationResult() != 0, isTooClose) << "the shank begins at " << first;
    }
}

/// A second engine checks a steady rest, whose finger the insert passes on the other side of the bar.
TEST(Turning, LetsWhatStandsBesideTheSpindleStandStill)
{
    MillingHost host({21, -5, 20}, {60, 5, 30}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    host.engine->SetTool(MakeInsert(MakeBox(0, 0, 10, 3)), 1);
    const auto meets = [&](float angle, const VerifierUtil::qdvToolElementBehavior& flute)
    {
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute = flute;
        host.engine->SetToolBehavior(behavior, false);
        const Quaternion side = Quaternion::FromAxisAngle(angle, {0, 0, 1});
        // The insert covers the radii from 19 to 29 and passes the height of the rest, whose
        // finger begins at 21. At 0 degrees it runs into the finger, and at 180 it goes by on the
        // far side.
        host.engine->Cut({side.Rotate({19, 0, 60}), side}, {side.Rotate({19, 0, 10}), side});
        return host.engine->GetVerificationResult() != 0;
    };
    EXPECT_FALSE(meets(180, {.IsCollisionChecked = true}));
    EXPECT_TRUE(meets(0, {.IsCollisionChecked = true}));

    const double volume = host.engine->GetCurrentStockVolume();
    // This pass changes the stock, so it comes after the two checks. It runs where the check found
    // nothing, and yet material must go, because a cut turns the block.
    meets(180, {.RemovesMaterial = true});
    EXPECT_LT(host.engine->GetCurrentStockVolume(), volume - 10) << "what is turned goes around the spindle";
}

/// Of a block beside the spindle, the corner is farthest out.
TEST(Turning, TakesAllOfAStockThatLiesOnOneSideOfTheSpindle)
{
    MillingHost host({-12, -12, 0}, {-4, -4, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    host.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    host.engine->SetTool(MakeInsert(MakeBox(0, -5, 30, 30)), 1);
    // The farthest corner is about 16.97 from the axis, so the insert starts outside at 25. It
    // ends on the axis and covers -5 to 25 along it, which is more than the block.
    host.engine->Cut({{25, 0, 0}, {}}, {{0, 0, 0}, {}});
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), 0);
}

TEST(Turning, CutsTheSameWithSeveralThreadsAsMoveByMove)
{
    const Polygon insert{{0, 0}, {6, 2}, {5, 5}, {1, 4}};
    const auto turn = [&](bool isBuffered)
    {
        Lathe lathe;
        lathe.engine->EnableVolumeTracking(false); // or each way ends with its move
        lathe.engine->SetTool(MakeInsert(insert), 1);
        // The generator starts anew with the same seed in both runs, so the ways are the same.
        std::mt19937 random(11);
        std::uniform_real_distribution<double> radii(5, 22);
        Frame from = lathe.At(25, 42);
        for (int i = 0; i < 60; ++i)
        {
            const Frame to = lathe.At(radii(random), 42 - 0.5 * i);
            // The last of every ten moves is a thread, six of them in all. They stand between
            // plain cuts, so the order of both kinds must be kept when the moves are worked off
            // together.
            const float pitch = i % 10 == 9 ? 0.7f : 0;
            if (pitch > 0 && isBuffered)
                lathe.engine->BufferedThreadCut(from, to, pitch, 0, true);
            else if (pitch > 0)
                lathe.engine->ThreadCut(from, to, pitch, 0, true);
            else if (isBuffered)
                lathe.engine->BufferedCut(from, to);
            else
                lathe.engine->Cut(from, to);
            from = to;
        }
        std::vector<VerifierUtil::VerificationResult> results;
        // Buffered moves have cut nothing until they are simulated, so this must happen before the
        // mesh is taken.
        if (isBuffered)
            lathe.engine->SimulateBufferedCuts(results);
        return lathe.engine->GetMesh(nullptr, 0, false);
    };
    const auto together = turn(true);
    const auto alone = turn(false);
    // The points must be equal exactly and in their order, so the result may not depend on how the
    // work is shared out.
    EXPECT_EQ(together->GetPoints(), alone->GetPoints());
}
TEST(Turning, KeepsTheCornersOfASquareBarInItsMesh)
{
    Lathe lathe;
    lathe.engine->SetStockCube({-10, -10, 0}, {10, 10, Lathe::kLength}, {}, {});
    lathe.engine->SetTool(MakeInsert(MakeBox(0, 0, 10, 30)), 1);
    EXPECT_TRUE(lathe.engine->Cut(lathe.At(20, 20), lathe.At(8, 20)));
    // The lower 20 keep their section of 20 by 20, and the upper 20 are turned to a radius of 8.
    const double volume = (400 + kPi * 64) * 20;
    EXPECT_NEAR(cadcam::GetVolume(*lathe.engine->GetMesh(nullptr, 0, false)), volume, 0.01 * volume);

    // While the spindle is always on, only what the bar passes counts.
    lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    // Nothing has been cut in between, but the mesh now shows what the turning bar passes. The
    // corners at 10 10 are the root of 200 from the axis, so the square becomes a round of that
    // radius.
    const double passed = kPi * (200 + 64) * 20;
    EXPECT_NEAR(cadcam::GetVolume(*lathe.engine->GetMesh(nullptr, 0, false)), passed, 0.01 * passed);
}

TEST(Turning, KeepsGroovesThatBreakThroughTheEndOfTheBarInside)
{
    Lathe lathe(0.75f);
    lathe.engine->SetStockCylinder(20, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    // The lowest corner stands 0.09 beyond the end of the bar, far less than the precision of
    // 0.75. The groove breaks through the face there, and no point of the mesh may follow the
    // insert outside.
    lathe.engine->SetTool(MakeInsert({{0, -0.09}, {0, 5}, {20, 18}, {20, 8}}), 1);
    lathe.engine->Cut(lathe.At(3.5, 0), lathe.At(3.5, 0));
    const auto mesh = lathe.engine->GetMesh(nullptr, 0, false);
    for (const auto& point : mesh->GetPoints())
        EXPECT_GE(point.z, 0);
}

TEST(Turning, LetsASquareBarHitWhatStandsBesideIt)
{
    MillingHost host({-20, -20, 0}, {20, 20, 40}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
    const auto jaw = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(
        cadcam::MakeBox(cadcam::qdTPoint3d<float>{0, -2, 10}, cadcam::qdTPoint3d<float>{10, 2, 20}));
    const int id = host.engine->AddCollisionMesh(jaw, {1, 3}, host.At(26, 0, 0)); // the corners pass 28.28
    // The jaw stands at 26, between the flat sides at 20 and the way of the corners. It is free
    // while the bar stands still and is hit as soon as it turns.
    for (const auto& [mode, collides] :
        {std::pair(VerifierUtil::TURNING_SPINDLE_OFF, false), std::pair(VerifierUtil::TURNING_SPINDLE_ON, true)})
    {
        host.engine->SetTurningSpindleMode(mode);
        EXPECT_EQ(host.engine->CheckCollisionMeshes(), collides);
    }
    // Relies on the spindle mode that the loop has left on, as the distances count from the circle
    // of the corners. The reports are those of the latest check, so the check follows the move of
    // the jaw.
    const auto getDistance = [&](float radius) -> float
    {
        host.engine->MoveCollisionMesh(id, host.At(radius, 0, 0));
        host.engine->CheckCollisionMeshes();
        std::vector<VerifierUtil::MeshCollisionReport> reports;
        host.engine->GetCollidingMeshes(reports);
        return reports.empty() ? 0 : reports.front().safetyDistance;
    };
    // The jaw was added with the distances 1 and 3. At 28.6 it is 0.32 from the corners' circle,
    // and the smaller distance is reported. At 30 it is 1.72 away, which only breaks the 3, and at
    // 32 it is 3.72 away and there is no report.
    EXPECT_EQ(getDistance(28.6f), 1);
    EXPECT_EQ(getDistance(30), 3);
    EXPECT_EQ(getDistance(32), 0);
}
} // namespace
