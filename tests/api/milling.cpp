/*
 * Drives simulated cutting moves against a block of stock and checks the volume taken away, the
 * collision flags, and what is reported for single moves, buffered batches and motions of several
 * tools. A test builds its own MillingHost, so no stock or tool passes from one test to the next.
 * The usual order is to make the stock, set a tool and, where collisions of its parts matter, its
 * behavior, and then to move and ask. TakeFall is first called with its result dropped, so that
 * the next call measures just the moves in between. Expected volumes are mostly plain geometry,
 * length times width times depth, with positions chosen so that rows of nails match it.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"

#include <gtest/gtest.h>

#include <array>
#include <functional>
#include <limits>
#include <numbers>
#include <numeric>
#include <random>
#include <utility>

namespace
{
using Volumes = std::vector<float>;

// For cuts that should match the geometry nail by nail. With nails 0.5 apart, one nail that is
// wrongly cut 10 deep already changes the volume by 0.5 * 0.5 * 10 = 2.5, so this allows for
// rounding but not for a nail too many.
constexpr float kVolumeTolerance = 0.5f;

// Three buffered moves must be reported one by one though they are simulated together. The first
// slot takes 100 * 10 * 10 = 10000. The third would take 60 * 10 * 15 = 9000, but 10 * 10 * 10 of
// that went with the first, which leaves 8000. So the volumes depend on the order in which the
// moves were buffered, and 240000 - 18000 = 222000 remains.
TEST(Milling, CutsCrossingSlotsInOneBatch)
{
    MillingHost host;
    EXPECT_FLOAT_EQ(host.engine->GetCurrentStockVolume(), 240000);
    host.engine->SetTool(host.MakeEndMill(10, 20), 7);

    host.engine->SetMoveID(1);
    host.engine->BufferedCut(host.At(-10, 30.25f, 30), host.At(110, 30.25f, 30));
    host.engine->SetMoveID(2);
    host.engine->BufferedCut(host.At(-10, 30.25f, 50), host.At(110, 30.25f, 50)); // above the stock
    host.engine->SetMoveID(3);
    host.engine->BufferedCut(host.At(50.25f, -10, 25), host.At(50.25f, 70, 25));
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);

    EXPECT_FLOAT_EQ(host.engine->GetCurrentStockVolume(), 222000);
    Volumes removed;
    host.engine->GetRemovedVolumes(removed);
    ASSERT_EQ(removed.size(), 3u);
    EXPECT_NEAR(removed[0], 10000, kVolumeTolerance);
    EXPECT_EQ(removed[1], 0);
    EXPECT_NEAR(removed[2], 8000, kVolumeTolerance);

    ASSERT_EQ(results.size(), 3u);
    for (std::size_t i = 0; i < 3; ++i)
    {
        // The move numbers set before BufferedCut come back with the results, so the mode and
        // number of a move are those at the time it was buffered.
        EXPECT_EQ(results[i].moveId, static_cast<float>(i + 1));
        EXPECT_EQ(results[i].customToolId, 7);
        EXPECT_EQ(results[i].collisionFlags, 0u);
        EXPECT_EQ(results[i].removedMaterial, i != 1);
        EXPECT_FALSE(results[i].maybeCutting);
    }
}

/// Walls at round numbers run along rows of nails, in diagonal slots, too. The last digits don't decide about a row.
TEST(Milling, TakesAsMuchWithASlotThatIsHardlyMoved)
{
    // Radius 1 puts the walls of straight slots at 9 and 11. On the diagonals the walls are lines
    // of constant x - y or x + y, whose offset is the radius times the root of 2: 2 for the second
    // radius and 1 for the third.
    for (const float radius : {1.0f, std::sqrt(2.0f), std::sqrt(0.5f)})
        for (const auto& [x, y] : {std::pair(20.0f, 0.0f), {0.0f, 20.0f}, {15.0f, 15.0f}, {15.0f, -15.0f}})
        {
            SCOPED_TRACE(testing::Message() << "radius " << radius << " along " << x << ", " << y);
            const auto measure = [&, x = x, y = y](float shift)
            {
                // A new stock for each measurement, as a second slot in the same place would find
                // nothing left to take.
                MillingHost host({0, 0, 0}, {20, 20, 10}, 0.5f);
                host.engine->SetTool(MillingHost::MakeEndMill(2 * radius, 30), 0);
                host.TakeFall();
                host.engine->Cut(host.At(10 - x + shift, 10 - y, 5), host.At(10 + x + shift, 10 + y, 5));
                return host.TakeFall();
            };
            const float volume = measure(0);
            // If a shift flipped a whole row of nails, a straight slot 20 long and 5 deep would
            // change by 20 * 0.5 * 5 = 50, far more than the 1 allowed here.
            for (const float shift : {-3e-4f, -1e-5f, 1e-5f, 3e-4f})
                EXPECT_NEAR(measure(shift), volume, 1) << shift; // one nail more at an end
        }
}

// Divisions by zero or invalid operations that otherwise pass unnoticed become exceptions here.
// The test goes through stock models, tool shapes and leans, since degenerate values tend to come
// from special directions, and asks for nothing but that no move throws.
TEST(Milling, GoesOnWhenArithmeticFaultsAreExceptions)
{
    using cadcam::qdBullMill;
    const auto units = MillingHost::kMetric;
    const MillingHost::Tool bullNose = misc::MakeAutoPointer<qdBullMill>(10, cadcam::MakeCylinderHolder(50, 30, units),
        40, 15, cadcam::MakeCylinderArbor(10, 4, units), 2, qdBullMill::Shoulder(10, 20, units), units);
    // Upright, leaning by 15 degrees and lying flat. Quaternions hold half angles: 0.9914449 and
    // 0.1305262 are the cosine and sine of 7.5 degrees, 0.7071068 is both for 45 degrees.
    const MATH::Quaternion<float> leans[]{{}, {0.9914449f, 0, 0.1305262f, 0}, {0.7071068f, 0, 0.7071068f, 0}};
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const auto& [name, tool] : {std::pair("end mill", MillingHost::MakeEndMill(10, 15)),
                 {"end mill smaller than a unit", MillingHost::MakeEndMill(0.8, 0.5)},
                 {"ball mill", MillingHost::MakeBallMill(10)}, {"bull-nose mill", bullNose}})
            for (const auto& lean : leans)
            {
                MillingHost host({0, 0, 0}, {40, 30, 20}, 0.25f, model);
                host.engine->SetFloatingPointExceptionsEnabled(true);
                host.engine->SetTool(tool, 0);
                const auto at = [&](float x, float y, float z) { return MillingHost::Frame{{x, y, z}, lean}; };
                SCOPED_TRACE(testing::Message() << model << ' ' << name << ' ' << lean.y);
                // The four ways differ in kind: along an axis, oblique, straight down, and a
                // quarter circle of radius 10 about (20, 15). With a leaning tool, the same ways
                // are no longer square to its axis or along it.
                EXPECT_NO_THROW(host.engine->Cut(at(-10, 15, 12), at(20, 15, 12)));
                EXPECT_NO_THROW(host.engine->Cut(at(-10, 11, 12), at(20, 25, 12)));
                EXPECT_NO_THROW(host.engine->Cut(at(30, 15, 30), at(30, 15, 12)));
                EXPECT_NO_THROW(host.engine->CircularCut(at(20, 5, 15), at(30, 15, 15), {20, 15, 15}, {0, 0, 1}));
            }
}

// The slot lies wholly inside the stock, so both rounded ends count. It is 3 deep, less than the
// corner radius of 4, so the curved part of the mill shapes the whole wall. The way is 30 long (24
// across, 18 up); the cross-section of about 53.2 gives 1596.5, and the two half ends together
// give 748.6, in sum about 2345.
TEST(Milling, CutsAClosedSlotWithABullNose)
{
    using cadcam::qdBullMill;
    MillingHost host;
    const auto holder = cadcam::MakeCylinderHolder(50, 30, host.kMetric);
    const auto arbor = cadcam::MakeCylinderArbor(20, 4, host.kMetric);
    host.engine->SetTool(misc::MakeAutoPointer<qdBullMill>(
                             20, holder, 40, 20, arbor, 4, qdBullMill::Shoulder(20, 20, host.kMetric), host.kMetric),
        0);
    host.TakeFall();
    EXPECT_TRUE(host.engine->Cut(host.At(30, 20.1f, 37), host.At(54, 38.1f, 37)));
    EXPECT_NEAR(host.TakeFall(), 2345.31f, kVolumeTolerance);
    // The volume reported for the move has to agree with the fall of the stock's volume, which is
    // found on another path.
    EXPECT_NEAR(host.GetRemovedVolume(), 2345.31f, kVolumeTolerance);
}

// Two arcs that don't join, so what still waits at the end of the first must be finished at its
// own place and not be carried over to the second. The tracks are 30 apart and 10 wide, so their
// volumes simply add up.
TEST(Milling, FinishesAnArcBeforeTheNextOneElsewhere)
{
    MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    host.TakeFall();
    host.engine->EnableVolumeTracking(false); // or nothing waits for the next move
    constexpr float kFloor = 29.785f;         // halfway between two nails
    for (const float y : {15.1f, 45.1f})      // two nearly straight arcs
        host.engine->CircularSweepCut(host.At(10.1f, y, kFloor), 2, {10.1f, y + 1000, kFloor}, {0, 0, 1}, 0, 0);
    // Depth times the area of the track: 10 wide along an arc of 1000 * 2 * pi / 180 = 34.9, plus
    // a full circle of radius 5 for the two round ends. That is 10.215 * (349.1 + 78.5), about
    // 4368 for one arc.
    constexpr double kArc = (40 - kFloor) * std::numbers::pi * (10 * 1000 * 2 / 180.0 + 5 * 5);
    EXPECT_NEAR(host.TakeFall(), 2 * kArc, 0.007 * 2 * kArc);
}

// Compares one arc of 231 degrees with 231 chords of one degree. At a radius of 18 such a chord
// leaves the arc by at most 18 * (1 - cos 0.5 degrees), about 0.0007, so both must leave nearly
// the same stock.
TEST(Milling, CutsArcsLikeShortStraightWays)
{
    constexpr int kEnd = 231;
    for (const double fall : {2e-4, 9.0, -9.0}) // rounded off, so level arcs of programs go down; and helices
    {
        MillingHost arc;
        MillingHost chords;
        for (const MillingHost* const host : {&arc, &chords})
        {
            host->engine->SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(), 0);
            host->engine->EnableVolumeTracking(false); // or nothing waits for the next piece
        }
        // Both helices run between heights 25 and 34, one down and one up, so they stay below the
        // top of the stock at 40.
        const double start = fall < 0 ? 25 : 34;
        // Height changes in proportion to the angle. The chords use the same function as the ends
        // of the arc, so any difference in volume comes from the way between the points.
        const auto at = [&](int degrees)
        {
            const double angle = degrees * std::numbers::pi / 180;
            return MillingHost::At(static_cast<float>(50 + 18 * std::cos(angle)),
                static_cast<float>(30 + 18 * std::sin(angle)), static_cast<float>(start - fall * degrees / kEnd));
        };
        arc.engine->CircularCut(at(0), at(kEnd), {50, 30, 34}, {0, 0, 1});
        for (int degrees = 0; degrees < kEnd; ++degrees)
            chords.engine->Cut(at(degrees), at(degrees + 1));
        const float volume = chords.engine->GetCurrentStockVolume();
        EXPECT_NEAR(arc.engine->GetCurrentStockVolume(), volume, 1e-4f * volume) << fall;
    }
}

// The wide mill first clears everything beyond y = 30.25 down to 20, which takes 100 * 29.75 * 20
// = 59500 and leaves a wall up to 40. The second tool then works on that floor while its holder
// passes the wall at different distances.
TEST(Milling, ReportsTheHolderBesideAWall)
{
    MillingHost host;
    host.TakeFall();
    host.engine->SetTool(host.MakeEndMill(40, 30), 0);
    host.engine->Cut(host.At(-30, 50.25f, 20), host.At(130, 50.25f, 20));
    EXPECT_NEAR(host.TakeFall(), 59500, kVolumeTolerance);
    EXPECT_NEAR(host.GetRemovedVolume(), 59500, kVolumeTolerance);

    host.engine->SetTool(host.MakeEndMill(10, 15, 18, 12, 4, 40), 0); // the holder starts 22 above the tip
    VerifierUtil::qdvToolBehavior behavior;
    // Read, change and write back, so that what isn't named here keeps its setting.
    host.engine->GetToolBehavior(behavior, false);
    behavior.Shaft.IsCollisionChecked = true;
    behavior.Arbor.IsCollisionChecked = true;
    behavior.Holder.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);

    constexpr std::uint32_t kHolder = VerifierUtil::VerificationResult::HolderCollision;
    const struct
    {
        float y;
        float z;
        std::uint32_t flags;
        float removed;
    } passes[] = {
        {51.25f, 15, 0, 5000}, {49.25f, 15, kHolder, 1000}, {49.25f, 18.5f, 0, 0}, // over the wall
    };
    // With the tip at 15 the holder begins at 37, below the wall's top, and reaches 20 sideways.
    // At y = 51.25 it ends at 31.25, clear of the wall; at 49.25 it ends at 29.25 and hits. The
    // second pass still removes just the 2 * 5 * 100 = 1000 that the flute newly reaches, so a
    // part that is merely checked takes nothing. At 18.5 the holder begins at 40.5.
    for (const auto& pass : passes)
    {
        host.engine->Cut(host.At(-10, pass.y, pass.z), host.At(110, pass.y, pass.z));
        EXPECT_EQ(host.engine->GetVerificationResult(), pass.flags) << pass.y << " " << pass.z;
        EXPECT_NEAR(host.TakeFall(), pass.removed, kVolumeTolerance);
        EXPECT_NEAR(host.GetRemovedVolume(), pass.removed, kVolumeTolerance);
    }
}

TEST(Milling, LetsARapidMoveRunOutOfTheMaterial)
{
    constexpr std::uint32_t kFlute = VerifierUtil::VerificationResult::FluteCollision;
    // The feed move stops at x = 92 and leaves two corners beside the round front of the mill. The
    // flanks of the mill leave the stock when its axis is at x = 100, so the rapid move touches
    // material for 8: within a tolerance of 10, but not within 3.
    const struct
    {
        float accelerationLength;
        std::uint32_t flags;
    } cases[] = {{10, 0}, {3, kFlute}};
    for (const auto& [accelerationLength, flags] : cases)
    {
        MillingHost host;
        host.TakeFall();
        host.engine->SetTool(host.MakeEndMill(10, 20), 0);
        host.engine->SetRapidAccelerationTolerance(accelerationLength);

        host.engine->Cut(host.At(-10, 30.25f, 35), host.At(92, 30.25f, 35));
        EXPECT_NEAR(host.GetRemovedVolume(), 4795, kVolumeTolerance);
        host.engine->SetRapidMode(true);
        host.engine->Cut(host.At(92, 30.25f, 35), host.At(120, 30.25f, 35));
        EXPECT_EQ(host.engine->GetVerificationResult(), flags) << accelerationLength;
        // The corners hold 5 * (8 * 10 - 12.5 * pi), about 204, and 205 when counted in nails.
        // They are removed whether or not the move counts as a collision.
        EXPECT_NEAR(host.GetRemovedVolume(), 205, kVolumeTolerance) << accelerationLength;
        EXPECT_NEAR(host.TakeFall(), 5000, kVolumeTolerance);

        // Rapid mode is still on. This way enters uncut stock and goes on through it far beyond
        // either tolerance, so it is a collision in both cases, and the material is gone all the
        // same.
        host.engine->Cut(host.At(-10, 10.25f, 35), host.At(110, 10.25f, 35));
        EXPECT_EQ(host.engine->GetVerificationResult(), kFlute);
        EXPECT_NEAR(host.GetRemovedVolume(), 5000, kVolumeTolerance);
        EXPECT_NEAR(host.TakeFall(), 5000, kVolumeTolerance);
    }
}

// The second move starts where the first one ended, but the tool may have turned in between. Its
// way goes along its own axis, so unturned it leaves through the space that it has cut, while at
// angle 30 it stands in uncut material at once.
TEST(Milling, HitsWhatItTurnsIntoBetweenTwoMoves)
{
    for (const float angle : {0.f, 30.f})
    {
        MillingHost host;
        host.engine->SetRapidAccelerationTolerance(5);
        host.engine->SetTool(host.MakeEndMill(10, 30), 0);
        host.engine->Cut(host.At(-10, 30, 30), host.At(50, 30, 30));
        host.engine->SetRapidMode(true);
        // The way is turned along with the tool; otherwise the turned tool would also move
        // sideways and the collision would prove nothing about the turn.
        const auto turn = MATH::Quaternion<float>::FromAxisAngle(angle, {0, 1, 0});
        const MillingHost::Frame start{{50, 30, 30}, turn};
        host.engine->Cut(start, {start.position + turn.Rotate({0, 0, 60}), turn});
        EXPECT_EQ(host.engine->GetVerificationResult() != 0u, angle != 0);
    }
}

/// Along the tool's axis more may be touched than on other ways, and what is left of that isn't hit later.
TEST(Milling, ReportsACrashOnlyOnce)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {100, 60, 40}, 1, model);
        host.engine->SetCollisionTolerance(0.01f);
        host.engine->SetRapidCollisionTolerance(1e-4f);
        host.engine->SetTool(MillingHost::MakeEndMill(10.5f, 30), 0); // touches no nails that it leaves
        const auto low = host.At(50, 30, 20);
        const auto high = host.At(50, 30, 30);
        // Simulates a batch of one move, so the first result is that of the move. Rapid mode must
        // be set before the move is buffered. Returns whether it collided and whether it removed
        // material.
        const auto move = [&](const MillingHost::Frame& from, const MillingHost::Frame& to, bool isRapid)
        {
            host.engine->SetRapidMode(isRapid);
            host.engine->BufferedCut(from, to);
            std::vector<VerifierUtil::VerificationResult> results;
            host.engine->SimulateBufferedCuts(results);
            return std::pair(results.front().collisionFlags != 0, results.front().removedMaterial);
        };
        // The first move starts inside the stock, so it collides and clears the space up to the
        // top. The two moves after it go through the same space, rapidly and at feed, and may
        // neither hit nor take anything.
        EXPECT_EQ(move(low, high, true), std::pair(true, true));
        EXPECT_EQ(move(high, low, true), std::pair(false, false));
        EXPECT_EQ(move(low, high, false), std::pair(false, false));
    }
}

/// Machines count from far away, where places are coarser than the parts of a micron that rapid moves are allowed. Few
/// walls run so close to nails that this matters.
TEST(Milling, LetsRapidMovesSlideAlongFinishedWalls)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    // The fixed seed makes a run repeat the same sequence of random numbers, so a failing round
    // can be found again.
    std::minstd_rand random(5);
    // Near 20000 neighbouring floats are 1/512 apart, about 0.002, and near 1300 about 0.0001. The
    // same small block is tried at the origin and at both distances so that this rounding gets
    // into the ways and walls.
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const float start : {0.0f, -1300.0f, 20000.0f})
            for (int round = 0; round < 150; ++round)
            {
                MillingHost host({start, start, start}, {start + 16, start + 16, start + 16}, 0.5f, model);
                host.engine->SetTool(MillingHost::MakeEndMill(6, 30), 0);
                const auto pick = [&](float low, float high)
                { return start + std::uniform_real_distribution<float>(low, high)(random); };
                std::array<MillingHost::Frame, 3> corners;
                for (MillingHost::Frame& corner : corners)
                    corner = host.At(pick(0, 16), pick(0, 16), pick(5, 12));
                // Goes round the triangle and gathers the flags of its three moves, so that a
                // collision on an early side isn't lost when the next side is asked.
                const auto goAround = [&]
                {
                    std::uint32_t collisions = 0;
                    for (const int i : {0, 1, 2})
                    {
                        host.engine->Cut(corners[i], corners[(i + 1) % 3]);
                        collisions |= host.engine->GetVerificationResult();
                    }
                    return collisions;
                };
                // The first round at feed clears the way and its flags don't matter. The second
                // takes exactly the same way, so whatever it hits is due to rounding alone.
                goAround();
                host.engine->SetRapidMode(true);
                EXPECT_EQ(goAround(), 0u) << "model " << model << " at " << start << ", round " << round;
            }
}

TEST(Milling, CutsWhatTheRapidMoveBeforeHasOnlyTouched)
{
    // Runs the same two moves with the first either rapid or at feed and returns the volume that
    // is left. The second move is at feed in both runs.
    const auto getRest = [](bool isRapid)
    {
        constexpr float kStart = -1300; // where a wall that stands on nails is within the rounding of ways
        const MillingHost host({kStart, kStart, kStart}, {kStart + 16, kStart + 16, kStart + 16});
        const auto at = [](float x, float z) { return MillingHost::At(kStart + x, kStart + 8, kStart + z); };
        host.engine->SetTool(MillingHost::MakeEndMill(6, 30), 0);
        host.engine->SetRapidMode(isRapid);
        // The mill is 6 wide about the middle of a block of 16, so its walls lie at 5 and 11 from
        // the edge, on whole numbers.
        host.engine->Cut(at(20, 4), at(10, 4));
        host.engine->SetRapidMode(false);
        host.engine->Cut(at(10, 4), at(5, 9));
        return host.engine->GetCurrentStockVolume();
    };
    // Nails that the rapid move touches without counting them as cut must not be treated as done,
    // or the next move would leave them standing and more stock would remain.
    EXPECT_FLOAT_EQ(getRest(true), getRest(false));
}

// The flute is 10 long and the hole 25 deep, so the shaft enters the hole by 15. It goes where the
// flute has been in the same move, which must not count as a hit, neither on the way down nor on
// the way up.
TEST(Milling, MakesHolesWithoutFalseCollisionsOfTheShaft)
{
    MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 10), 0);
    VerifierUtil::qdvToolBehavior behavior;
    host.engine->GetToolBehavior(behavior, false);
    behavior.Shaft.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);

    host.engine->Cut(host.At(50, 30, 45), host.At(50, 30, 15)); // deeper than the flute is long
    EXPECT_EQ(host.engine->GetVerificationResult(), 0u);
    host.engine->Cut(host.At(50, 30, 15), host.At(50, 30, 45));
    EXPECT_EQ(host.engine->GetVerificationResult(), 0u);
    // This way starts at x = 80, away from the hole. The shaft begins at height 25 and meets uncut
    // material up to 40. The flute cuts at feed, so the shaft's flag is the only one expected.
    host.engine->Cut(host.At(80, 30, 15), host.At(120, 30, 15)); // sideways, with the shaft in the material
    EXPECT_EQ(host.engine->GetVerificationResult(), VerifierUtil::VerificationResult::ShaftCollision);
}

TEST(Milling, ReportsAHoleWithTheMoveThatMakesIt)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
        host.engine->EnableVolumeTracking(false); // else every move is finished at once
        host.engine->SetTool(host.MakeEndMill(10, 60), 0);
        // Down, up and down again in one place. The first move makes the hole; the others pass
        // through empty space and must not be given credit for it, and none of the answers may be
        // left open.
        for (const auto& [from, to, removesMaterial] : {std::tuple(60, 20, true), {20, 60, false}, {60, 20, false}})
        {
            host.engine->Cut(host.At(20, 30, from), host.At(20, 30, to));
            VerifierUtil::VerificationResult result;
            host.engine->GetVerificationResult(result);
            EXPECT_EQ(result.removedMaterial, removesMaterial) << model << " " << from;
            EXPECT_FALSE(result.maybeCutting) << model << " " << from;
        }
    }
}

TEST(Milling, TellsWhichMovesRemoveMaterialWhateverIsAskedBetweenThem)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    // The ways join up, beginning at (-10, 30, 35). The first three go on in one direction, partly
    // by a single nail. The next ones stand still, retract and come back to places that are
    // already cut, and the last one goes 1 deeper.
    const struct
    {
        MillingHost::Point end;
        bool removesMaterial;
    } moves[] = {
        {{20, 30, 35}, true},
        {{20.5f, 30, 35}, true}, // by one nail
        {{21, 30, 35}, true},
        {{21, 30, 35}, false},
        {{21, 30, 60}, false},
        {{21, 30, 35}, false},
        {{15, 30, 50}, false},
        {{15, 30, 35}, false},
        {{15, 30, 34}, true},
    };
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const auto& tool : {MillingHost::MakeEndMill(8, 60), MillingHost::MakeBallMill(8)})
            for (const bool asks : {false, true})
            {
                MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
                host.engine->SetTool(tool, 0);
                MillingHost::Point place{-10, 30, 35};
                for (const auto& [end, removesMaterial] : moves)
                {
                    host.engine->Cut({place, {}}, {end, {}});
                    place = end;
                    VerifierUtil::VerificationResult result;
                    host.engine->GetVerificationResult(result);
                    EXPECT_EQ(result.removedMaterial, removesMaterial)
                        << model << (asks ? ", asked for the volume" : "") << ", move to X " << end.x << ", Z "
                        << end.z;
                    if (asks)
                        host.engine->GetCurrentStockVolume();
                }
            }
}

/// The rim runs on by what the mill takes beside it, also below the stock.
TEST(Milling, LeavesTheSameRimOfAHoleWhateverIsAskedBetweenItsMoves)
{
    // A way that slopes down through the bottom of the stock, in three short moves. The places are
    // off the grid of 1, so a small difference in what counts as cut shows in the rim.
    const MillingHost::Point places[] = {
        {7.9f, 14.7f, -0.1f}, {6.3f, 15.9f, -0.9f}, {5.3f, 17.1f, -1.3f}, {4.2f, 18.3f, -1.7f}};
    const auto cut = [&](bool asks)
    {
        const MillingHost host({0, 0, 0}, {30, 20, 10}, 1);
        host.engine->SetTool(MillingHost::MakeBallMill(3), 0);
        for (std::size_t i = 0; i + 1 < std::size(places); ++i)
        {
            host.engine->Cut({places[i], {}}, {places[i + 1], {}});
            if (asks)
                host.engine->GetCurrentStockVolume();
        }
        return host.engine->GetMesh(nullptr, 0, false)->GetPoints();
    };
    // The points are compared without any tolerance: asking for the volume between the moves must
    // not change the mesh at all.
    EXPECT_TRUE(cut(true) == cut(false));
}

/// A move's last bit waits for the next one, which mustn't claim it.
TEST(Milling, ReportsTheEndOfAWayWithTheMoveThatMadeIt)
{
    // Things that happen between two moves. They are called after the first cut and before the
    // second, when the end of the first may still be waiting and could wrongly get the new mode or
    // tool.
    const std::pair<const char*, std::function<void(qdKinetraVerifier&)>> changes[] = {
        {"rapid retract", [](qdKinetraVerifier& engine) { engine.SetRapidMode(true); }},
        {"another tool", [](qdKinetraVerifier& engine) { engine.SetCurrentCutTool(1); }},
    };
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const auto& [name, change] : changes)
        {
            SCOPED_TRACE(name);
            MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
            qdKinetraVerifier& engine = *host.engine;
            engine.EnableVolumeTracking(false); // or nothing waits
            engine.SetRapidAccelerationTolerance(0.1f);
            // The first tool in the list is the current one, with index 0 and number 1. Index 1
            // therefore means the tool with number 2.
            engine.SetTools({{host.MakeEndMill(16, 25), 1}, {host.MakeEndMill(16, 25), 2}});
            engine.SetMoveID(1);
            engine.Cut(host.At(-10, 30, 35), host.At(50, 30, 35));
            change(engine);
            engine.SetMoveID(2);
            engine.Cut(host.At(50, 30, 35), host.At(50, 30, 60));

            float moveId = 0;
            int toolId = 0;
            // The point lies on the floor of the slot, 4 ahead of where the axis stopped at x = 50
            // and so under the front of the mill, which has a radius of 8. The first move made
            // this spot; the second one goes straight up from it.
            ASSERT_TRUE(engine.SelectSurfaceInfo3d({54, 30, 35}, nullptr, nullptr, &moveId, nullptr, nullptr, &toolId,
                nullptr, nullptr, nullptr, nullptr, nullptr, 0.5f));
            EXPECT_EQ(moveId, 1);
            EXPECT_EQ(toolId, 1);
        }
}

TEST(Milling, TakesAHolderThatReachesDownOverTheShaft)
{
    using enum Verifier::qdvToolElementType;
    // The shaft goes from 20 to 60 above the tip and the holder begins at 30, so the two overlap
    // in height. Parts can't be assumed to follow one another without overlapping.
    const auto tool = GenericToolBuilder()
                          .Add(Flute, 5, 0, 20)
                          .Add(Shaft, 5, 20, 60)
                          .Add(Holder, GenericToolBuilder::MakeCone(3, 23, 10), 30)
                          .Build();
    MillingHost host;
    host.engine->SetTool(tool, 0);
    VerifierUtil::qdvToolBehavior behavior;
    host.engine->GetToolBehavior(behavior, false);
    behavior.Holder.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);

    host.TakeFall();
    // With the tip at 30 the holder begins at 60, above the stock, so the slot of 100 * 10 * 10 is
    // cut without a collision.
    host.engine->Cut(host.At(-10, 30.25f, 30), host.At(110, 30.25f, 30));
    EXPECT_EQ(host.engine->GetVerificationResult(), 0u);
    EXPECT_NEAR(host.TakeFall(), 10000, kVolumeTolerance);
    host.engine->Cut(host.At(-10, 30.25f, 5), host.At(110, 30.25f, 5)); // the holder begins at 35
    EXPECT_EQ(host.engine->GetVerificationResult(), VerifierUtil::VerificationResult::HolderCollision);
}

TEST(Milling, FindsWhenTheToolFirstCollides)
{
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    engine.SetTool(host.MakeEndMill(10, 20), 0);
    // In rapid mode the flute may not touch material. At feed it would just cut, and there would
    // be no collision to find.
    engine.SetRapidMode(true);
    constexpr float kNever = 3e38f;
    constexpr float kPrecision = 0.01f;

    // The first nails are those at x = 0; the tool has a radius of 5.
    EXPECT_NEAR(engine.FindToolCollisionTime(host.At(-25, 30, 30), host.At(75, 30, 30), kPrecision), 0.2f, 2e-4f);
    // Times are fractions of the way. Here the tip meets the top at 40 after 20 of 40, which is
    // 0.5. A tool that starts inside the stock gives 0, and one that passes above it gives the
    // large number for never.
    EXPECT_NEAR(engine.FindToolCollisionTime(host.At(50, 30, 60), host.At(50, 30, 20), kPrecision), 0.5f, 5e-4f);
    EXPECT_EQ(engine.FindToolCollisionTime(host.At(50, 30, 20), host.At(50, 30, 60), kPrecision), 0);
    EXPECT_EQ(engine.FindToolCollisionTime(host.At(-25, 30, 41), host.At(75, 30, 41), kPrecision), kNever);
    // A precision of 0 is accepted and gives the same answer as above, 20 of 100.
    EXPECT_NEAR(engine.FindToolCollisionTime(host.At(-25, 30, 30), host.At(75, 30, 30), 0), 0.2f, 2e-4f);
    // The tip stays in place while the tool tips over by 90 degrees. The rim is 20 above the tip
    // and 5 from the axis, so it reaches x = 0 when 5 * cos(a) + 20 * sin(a) = 10, that is at
    // 14.98 degrees. The time is that angle's share of 90.
    const MillingHost::Frame lying{{-10, 30, 20}, MATH::Quaternion<float>::FromDirection({1, 0, 0})};
    constexpr float kAngle = 14.98f; // at which the upper rim of the flute comes to the stock
    EXPECT_NEAR(engine.FindToolCollisionTime(host.At(-10, 30, 20), lying, kPrecision), kAngle / 90, 1e-3f);
    // Searching for a collision must leave the stock as it is.
    EXPECT_FLOAT_EQ(engine.GetCurrentStockVolume(), 240000);
}

/// A hole goes as deep as the chuck allows, also where it holds a tool without an arbor or a shaft, or isn't there.
TEST(Milling, FindsCollisionsOfToolsThatLackAPart)
{
    // The part above the shoulder stops at the top of the stock, so the tip gets as deep as 40
    // minus the shoulder length: 0 for a length of 40 and 10 for 30. A height or diameter of 0
    // leaves out the arbor or the holder, and a shoulder of 30 leaves no shaft above the flute.
    const struct
    {
        double shoulderLength;
        double arborHeight;
        double holderDiameter;
        float bottom;
    } cases[] = {{40, 4, 50, 0}, {40, 0, 50, 0}, {30, 4, 50, 10}, {40, 4, 0, 0}};
    for (const auto& [shoulderLength, arborHeight, holderDiameter, bottom] : cases)
    {
        const MillingHost host;
        host.engine->SetTool(host.MakeEndMill(8, 30, shoulderLength, 20, arborHeight, holderDiameter), 1);
        VerifierUtil::qdvToolBehavior behavior;
        for (auto* const part : {&behavior.Shaft, &behavior.Arbor, &behavior.Holder})
            part->IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        host.engine->Cut(host.At(50, 30, 60), host.At(50, 30, 20));
        const float time = host.engine->FindToolCollisionTime(host.At(50, 30, 60), host.At(50, 30, -20), 0.01f);
        // Turns the time back into a height on the way from 60 down to -20. For a bottom of 10,
        // the time is 50 / 80 = 0.625.
        EXPECT_NEAR(60 - 80 * time, bottom, 0.05f) << shoulderLength << ", " << arborHeight << ", " << holderDiameter;
    }
}

/// On a full circle of radius 50 about the origin, of which a straight look along a fifth would see the chord.
TEST(Milling, FindsCollisionsAlongTheArcItself)
{
    // The mill sweeps a ring between radii 47 and 53. The first block reaches into it: its lower
    // side at y = 30 is touched when the axis is at y = 27, after asin(27 / 50) = 32.7 degrees or
    // about 0.09 of the circle. The far corner of the second is only 43.6 from the origin, yet the
    // chord of 72 degrees runs through that block.
    const struct
    {
        const char* name;
        MillingHost::Point corner;
        MillingHost::Point oppositeCorner;
        float time;
    } cases[] = {
        {"within the arc", {41, 30, 0}, {46, 35, 10}, 0.0899f}, {"on the chord", {30, 21, 0}, {35, 26, 10}, 3e38f}};
    for (const auto& [name, corner, oppositeCorner, time] : cases)
    {
        const MillingHost host(corner, oppositeCorner);
        host.engine->SetTool(host.MakeEndMill(6, 20), 0);
        host.engine->SetRapidMode(true);
        const VerifierUtil::qdCircularSweepMove circle(host.At(50, 0, 5), 360, {}, {0, 0, 1}, 0, 0);
        EXPECT_NEAR(host.engine->FindToolCollisionTime(circle, 0.01f), time, 1e-3f) << name;
        // Carrying out the move must agree with the search: a time below 1 means a collision, and
        // the large number means none.
        host.engine->SimulateMove(circle);
        EXPECT_EQ(host.engine->GetVerificationResult() != 0, time < 1) << name;
    }
}

TEST(Milling, AllowsPartsToTouchWithinTheirTolerance)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    // The depth is how far the holder reaches into the step. An overlap of 0.6 is forgiven by a
    // tolerance of 0.7 but not by 0 or 0.3. A gap of 0.3 isn't a collision either, so the
    // tolerance may not act as a safety distance.
    for (const auto model : {QDV_FM_FIELD, QDV_FM_DEXELBLOCK})
        for (const auto& [depth, tolerance, flags] :
            {std::tuple(0.6f, 0.0f, 8u), {0.6f, 0.7f, 0u}, {0.6f, 0.3f, 8u}, {-0.3f, 0.3f, 0u}})
        {
            // The holder, 30 wide, passes a step at x = 50 that is higher than its lower end.
            MillingHost host({0, 0, 0}, {100, 60, 40}, 0.25f, model);
            qdKinetraVerifier& engine = *host.engine;
            engine.SetTool(host.MakeEndMill(60, 50), 0);
            // A radius of 30 about x = 20 clears the stock up to x = 50 and leaves a floor at 10.
            engine.Cut(host.At(20, -40, 10), host.At(20, 100, 10));
            // The holder begins 20 + 5 = 25 above the tip. At a height of 12 it begins at 37, so
            // it is 3 lower than the top of the step. The flute runs 2 above the floor and has
            // nothing to cut.
            engine.SetTool(host.MakeEndMill(10, 15, 20, 10, 5, 30), 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Holder.IsCollisionChecked = true;
            engine.SetToolBehavior(behavior, false);
            engine.SetCollisionTolerance(tolerance);
            const float x = 50 - 15 + depth;
            engine.Cut(host.At(x, -20, 12), host.At(x, 80, 12));
            EXPECT_EQ(engine.GetVerificationResult(), flags) << model << " " << depth << " " << tolerance;
        }
}

// The flute both cuts and is checked here. The tolerance is meant for checking; if it also made
// the cutting shape thinner by 1 at the walls and the floor, the slot would lose 8 * 7 * 100 =
// 5600 instead of 10 * 8 * 100 = 8000.
TEST(Milling, LeavesNoSkinWherePartsAreCheckedAndCut)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    for (const auto model : {QDV_FM_FIELD, QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
        host.engine->SetCollisionTolerance(1);
        host.engine->SetTool(host.MakeEndMill(10, 10), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        host.TakeFall();
        host.engine->Cut(host.At(-10, 30.2f, 32), host.At(110, 30.2f, 32));
        host.engine->OnSimulationEnded();
        EXPECT_NEAR(host.TakeFall(), 8000, 160) << model;
    }
}

TEST(Milling, MovesToolsTogetherUntilOneCollides)
{
    // One tool clears a slot, in which the shaft of the other follows it; then that one runs into the wall.
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    engine.SetTools({{host.MakeEndMill(12, 30), 1}, {host.MakeEndMill(10, 5), 2}});
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Shaft.IsCollisionChecked = true;
    engine.SetToolBehavior(behavior, false);

    VerifierUtil::qdMotion first;
    VerifierUtil::qdMotion second;
    // The second tool follows 40 behind the first, in a slot 12 wide that leaves it 1 on either
    // side. From frame 8 on it is at y = 45, so the step from frame 7 to 8 takes it obliquely into
    // the wall, where its shaft, which begins 5 above the tip, hits.
    for (int i = 0; i <= 10; ++i)
    {
        first.frames.push_back(host.At(-20 + 10.0f * i, 30, 20));
        second.frames.push_back(host.At(-60 + 10.0f * i, i < 8 ? 30 : 45, 20));
    }
    VerifierUtil::qdMotions motions;
    motions.toolMotions.Set(0, first);
    motions.toolMotions.Set(1, second);
    VerifierUtil::qdSimulateMotionResults results;
    EXPECT_TRUE(engine.SimulateMotion(motions, {.stopOnCollision = true}, results));
    EXPECT_TRUE(results.collided);
    EXPECT_TRUE(results.cut);
    // The index is that of the frame at the end of the step that collides. Both tools have gone
    // that far, also the one that hit nothing.
    EXPECT_EQ(results.lastSimulatedFrameIdx, 8);
    ASSERT_EQ(results.toolResults.size(), 2u);
    EXPECT_EQ(results.toolResults[0].collisionFlags, 0u);
    EXPECT_EQ(results.toolResults[1].customToolId, 2);
    EXPECT_EQ(results.toolResults[1].collisionFlags, VerifierUtil::VerificationResult::ShaftCollision);

    // The run moves several tools, but afterwards the behavior and the current tool must be what
    // they were before: the first tool, standing at the frame where the motion stopped.
    VerifierUtil::qdvToolBehavior after;
    engine.GetToolBehavior(after, true);
    EXPECT_EQ(after, behavior);
    EXPECT_EQ(engine.GetCurrentCutToolPosition(), first.frames[8]);
}

TEST(Milling, TellsOfACollisionThoughTheMotionEndsInTheAir)
{
    const MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 30), 1);
    VerifierUtil::qdMotion motion;
    motion.rapid = true;
    // The first step crosses the whole stock and the second lies in the air beyond it. Without
    // stopping, the later step must not wipe out the collision of the earlier one.
    for (const float x : {-20.f, 120.f, 140.f})
        motion.frames.push_back(host.At(x, 30, 20));
    VerifierUtil::qdMotions motions;
    motions.toolMotions.Set(0, motion);
    VerifierUtil::qdSimulateMotionResults results;
    EXPECT_TRUE(host.engine->SimulateMotion(motions, {.stopOnCollision = false}, results));
    EXPECT_TRUE(results.collided);
}

TEST(Milling, StopsMotionsWhereTheyCollide)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    const auto goAlong = [](float x, float z)
    {
        VerifierUtil::qdMotion way;
        for (int i = 0; i < 8; ++i)
            way.frames.push_back(MillingHost::At(x + 10.0f * i, 30.2f, z));
        return way;
    };
    // The mill has a radius of 2, so it touches the stock at x = -2, between frame 1 at -5 and
    // frame 2 at 5.
    VerifierUtil::qdMotion rapid = goAlong(-15, 35);
    rapid.rapid = true;
    VerifierUtil::qdMotion tilted = goAlong(15, 45); // where it lies, its holder dips into the stock
    tilted.frames[2].rotation = MATH::Quaternion<float>::FromDirection({1, 0, 0});
    // The holder begins 11 + 1 = 12 above the tip. At a height of 20 it is at 32, inside the stock
    // from the start, so the motion ends at frame 0 with nothing cut. The tilted tool lies at 45
    // with a holder radius of 15 and so reaches down to 30; its positions alone form a straight
    // line, which must not hide the turn.
    const struct
    {
        const char* name;
        VerifierUtil::qdMotion way;
        int lastStep;
        bool cuts;
    } cases[] = {{"rapid", rapid, 2, true}, {"begins in the stock", goAlong(30, 20), 0, false},
        {"tilts on a straight way", tilted, 2, false}, {"free", goAlong(15, 45), 7, false}};
    for (const auto model : {QDV_FM_FIELD, QDV_FM_DEXELBLOCK})
        for (const auto& [name, way, lastStep, cuts] : cases)
        {
            SCOPED_TRACE(testing::Message() << name << " on model " << model);
            MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
            host.engine->SetTool(host.MakeEndMill(4, 10, 11, 4, 1, 30), 1);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Shaft.IsCollisionChecked = true;
            behavior.Holder.IsCollisionChecked = true;
            host.engine->SetToolBehavior(behavior, false);
            VerifierUtil::qdMotions motions;
            motions.toolMotions.Set(0, way);
            VerifierUtil::qdSimulateMotionResults results;
            const bool collides = host.engine->SimulateMotion(motions, {.stopOnCollision = true}, results);
            // The last of the 8 frames has index 7. Just the free motion gets there, and the
            // return value has to tell the same as the result.
            EXPECT_EQ(collides, lastStep < 7);
            EXPECT_EQ(results.collided, collides);
            EXPECT_EQ(results.lastSimulatedFrameIdx, lastStep);
            EXPECT_EQ(results.cut, cuts);
        }
}

/// One tool cuts too deep and then another one cuts as well, in one run or in one for each step.
TEST(Milling, ReportsAllMovesOfAMotion)
{
    for (const bool stops : {false, true})
    {
        SCOPED_TRACE(stops);
        MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        const auto mill = host.MakeEndMill(10, 15, 20, 20, 4, 50);
        host.engine->SetTools({{mill, 1}, {mill, 2}});
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Arbor.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        // Does nothing when chunks change. It is here so that chunk detection can be switched on,
        // before the motion runs.
        struct Handler : VerifierUtil::qdvChunkDetectionHandler
        {
            void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t) override {}
        };
        host.engine->EnableIncrementalChunkDetection(misc::MakeAutoPointer<Handler>());
        host.engine->SetCollidingChunksEnabled(true);
        VerifierUtil::qdMotions motions;
        // The second step of the first tool goes down to 15, where its arbor, 20 above the tip,
        // begins at 35 and hits. This is also the last step, so stopping on a collision leaves out
        // no move and both runs can be held to the same numbers.
        motions.toolMotions.Set(0, {{host.At(-30, 10, 32), host.At(20, 10, 32), host.At(20, 10, 15)}});
        motions.toolMotions.Set(1, {{host.At(130, 50, 30), host.At(80, 50, 30), host.At(60, 50, 30)}});
        host.TakeFall();
        VerifierUtil::qdSimulateMotionResults results;
        EXPECT_TRUE(host.engine->SimulateMotion(motions, {.stopOnCollision = stops}, results));
        Volumes volumes;
        host.engine->GetRemovedVolumes(volumes);
        const float fall = host.TakeFall();
        // If the volumes of some moves were dropped or counted twice, their sum would no longer
        // match what the stock has lost.
        EXPECT_NEAR(std::accumulate(volumes.begin(), volumes.end(), 0.0f), fall, 1e-3f * fall);
        std::vector<VerifierUtil::ToolChunkCollisions> chunks;
        host.engine->GetCollidingChunks(chunks);
        // There is one entry of chunks for each volume, also for moves that hit nothing, so both
        // lists can be read side by side. The arbor shows up in the one move that goes too deep.
        EXPECT_EQ(chunks.size(), volumes.size());
        EXPECT_EQ(std::ranges::count_if(chunks, [](const auto& ofMove) { return !ofMove.arbor.empty(); }), 1);
    }
}

/// The two ways cross, and it matters which tool is there first.
TEST(Milling, MeetsWhatAnotherToolHasAddedInTheSameMotion)
{
    for (const bool stops : {false, true})
        for (const bool isAddedFirst : {false, true})
        {
            MillingHost host({0, 0, 0}, {100, 60, 10}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
            // The block is 10 high, but the second box goes up to 40, as the flute adds its
            // material between heights 10 and 20.
            host.engine->SetStockCube({0, 0, 0}, {100, 60, 10}, {0, 0, 0}, {100, 60, 40});
            const auto tool = host.MakeEndMill(8, 10);
            host.engine->SetTools({{tool, 1}, {tool, 2}});
            // Adding first is given to the tool with the higher index. If whole motions were run
            // one after the other in the order of their indices, the checked tool would pass
            // before anything was there and the collision would be missed.
            const int adder = isAddedFirst ? 1 : 0; // the other way round than whole motions would need it
            for (const auto& [index, behavior] :
                {std::pair(adder, VerifierUtil::qdvToolElementBehavior{.AddMaterial = true}),
                    {1 - adder, {.IsCollisionChecked = true}}})
            {
                // Passing true to SetToolBehavior gives the behavior to the current tool alone, so
                // that tool has to be chosen first. Otherwise both would end up with the same
                // task.
                host.engine->SetCurrentCutTool(index);
                VerifierUtil::qdvToolBehavior ofTool;
                ofTool.Flute = behavior;
                host.engine->SetToolBehavior(ofTool, true);
            }
            VerifierUtil::qdMotions motions;
            const auto cross = [](float first, float second, float third) -> VerifierUtil::qdMotion {
                return {
                    {MillingHost::At(50, first, 10), MillingHost::At(50, second, 10), MillingHost::At(50, third, 10)}};
            };
            // Added first, the material covers y = 12 in the first step. Otherwise the adder only
            // comes there in the second step, from 40 to 10.
            motions.toolMotions.Set(adder, isAddedFirst ? cross(20, 10, 50) : cross(50, 40, 10));
            const float end = isAddedFirst ? 40 : 100; // of the first step
            // This tool runs at 12, above the block, so it can hit nothing but added material. In
            // one case it stops at 40, where its radius of 4 keeps it off the material that begins
            // at 46, and goes through it in the second step. In the other it has already reached
            // 100 when the material comes.
            motions.toolMotions.Set(1 - adder, {{host.At(0, 12, 12), host.At(end, 12, 12), host.At(100, 12, 12)}});
            VerifierUtil::qdSimulateMotionResults results;
            EXPECT_EQ(host.engine->SimulateMotion(motions, {.stopOnCollision = stops}, results), isAddedFirst);
        }
}

TEST(Milling, CutsWhereAMotionStandsStill)
{
    // A motion of one frame has no way at all, and one of two equal frames has a way of length 0.
    // In both the mill stands in the stock and must clear the place where it stands.
    for (const std::size_t frames : {1, 2})
    {
        MillingHost host;
        host.engine->SetTool(host.MakeEndMill(10, 30), 1);
        VerifierUtil::qdMotions motions;
        motions.toolMotions.Set(0, {std::vector(frames, host.At(30, 30, 20))});
        VerifierUtil::qdSimulateMotionResults results;
        EXPECT_FALSE(host.engine->SimulateMotion(motions, {.stopOnCollision = true}, results));
        EXPECT_TRUE(results.cut);
        EXPECT_EQ(results.lastSimulatedFrameIdx, frames - 1);
    }
}

// A motion is checked as a whole before its first step. If a fault were only found on the way, the
// stock would already be partly cut when the exception comes.
TEST(Milling, RefusesMotionsBeforeTheyBegin)
{
    MillingHost host({0, 0, 0}, {100, 60, 40}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    qdKinetraVerifier& engine = *host.engine;
    VerifierUtil::qdMotion way;
    way.frames = {host.At(-10, 30, 30), host.At(50, 30, 30), host.At(110, 30, 30)};
    VerifierUtil::qdMotions withoutTool;
    withoutTool.toolMotions.Set(0, way);
    VerifierUtil::qdSimulateMotionResults none;
    EXPECT_ANY_THROW(engine.SimulateMotion(withoutTool, {}, none));
    engine.SetTool(host.MakeEndMill(10, 20), 0);
    VerifierUtil::qdMotion endless = way;
    // The bad value is in the last frame, while the first step is a proper cut. So a check made
    // step by step would show as lost volume.
    endless.frames[2].position.x = std::numeric_limits<float>::quiet_NaN();
    VerifierUtil::qdMotion tooShort = way;
    tooShort.frames.pop_back();
    const struct
    {
        const char* name;
        VerifierUtil::qdMotion ofTool;
        VerifierUtil::qdMotion ofMesh; ///< of a mesh that doesn't exist
    } cases[] = {{"endless", endless, {}}, {"without a mesh", way, way}, {"too short", way, tooShort}};
    host.TakeFall();
    for (const auto& [name, ofTool, ofMesh] : cases)
    {
        SCOPED_TRACE(name);
        VerifierUtil::qdMotions motions;
        motions.toolMotions.Set(0, ofTool);
        if (!ofMesh.frames.empty())
            motions.meshMotions.Set(0, ofMesh);
        VerifierUtil::qdSimulateMotionResults results;
        EXPECT_THROW(engine.SimulateMotion(motions, {}, results), misc::qdException);
        // Nothing may have been cut, and the tool must still be able to move. The move in the air
        // takes nothing, so it doesn't disturb the measurement of the next case.
        EXPECT_EQ(host.TakeFall(), 0);
        EXPECT_NO_THROW(engine.Cut(host.At(0, 0, 80), host.At(0, 0, 90)));
    }
    // After the refused motions, the same way is cut as usual.
    engine.Cut(way.frames[0], way.frames[2]);
    EXPECT_GT(host.TakeFall(), 0);
}

TEST(Milling, OnlyMovesToolsWhileItIsSwitchedOff)
{
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    engine.SetTool(host.MakeEndMill(10, 20), 0);
    host.TakeFall();
    {
        // The setting holds for this block and ends with the object, which is why the last cut of
        // the test works again.
        const Switched off(engine, "DisableMoveSimulation");
        EXPECT_FALSE(engine.Cut(host.At(-10, 30, 30), host.At(110, 30, 30)));
        // The tool's position follows the move though nothing is simulated, so later moves and
        // displays start from the right place.
        EXPECT_EQ(engine.GetCurrentCutToolPosition(), host.At(110, 30, 30));
        VerifierUtil::qdMotion way;
        way.frames = {host.At(-10, 30, 30), host.At(110, 30, 30)};
        VerifierUtil::qdMotions motions;
        motions.toolMotions.Set(0, way);
        VerifierUtil::qdSimulateMotionResults results;
        EXPECT_FALSE(engine.SimulateMotion(motions, {}, results));
    }
    EXPECT_EQ(host.TakeFall(), 0);
    EXPECT_TRUE(engine.Cut(host.At(-10, 30, 30), host.At(110, 30, 30)));
}

// The second tool replaces the first one, yet making the stock anew has to repeat each move with
// the tool that it was made with. At the same precision the volume must come out exactly the same.
TEST(Milling, MakesTheStockAnewWithAllMoves)
{
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    engine.SetTool(host.MakeEndMill(10, 20), 0);
    engine.Cut(host.At(-10, 30.25f, 30), host.At(110, 30.25f, 30));
    engine.SetTool(host.MakeEndMill(6, 20), 0);
    engine.Cut(host.At(50.25f, -10, 25), host.At(50.25f, 70, 25));
    const float volume = engine.GetCurrentStockVolume();

    engine.ResimulateStock();
    EXPECT_EQ(engine.GetCurrentStockVolume(), volume);
    // The new precision doesn't change the stock that exists; it takes effect when the stock is
    // made again.
    engine.SetPrecision(0.25f);
    engine.ResimulateStock();
    EXPECT_NEAR(engine.GetCurrentStockVolume(), volume, 500); // the slots are a nail wider
    EXPECT_EQ(engine.GetCurrentStockPrecision(), 0.25f);

    // Going back to the initial stock drops the moves and the tools too, so a tool must be set
    // before the next cut.
    engine.ResetToInitialStock();
    EXPECT_NEAR(engine.GetCurrentStockVolume(), 240000, 5);
    EXPECT_THROW(engine.Cut(host.At(0, 0, 0), host.At(9, 9, 9)), misc::qdException) << "the tools are gone";
}

/// Marks need memory that the threads, which make a stock anew, share.
TEST(Milling, MakesAStockWithMarksAnew)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1);
    qdKinetraVerifier& engine = *host.engine;
    engine.SetTool(host.MakeEndMill(6, 4), 0);
    engine.SetMoveModes(true, true, false, false);
    for (float y = 0; y < 40; y += 5)
        engine.Cut(host.At(-5, y, 12), host.At(65, y, 12));
    const float volume = engine.GetCurrentStockVolume();
    // Mistakes between threads show up only now and then, so the stock is made many times. The
    // volumes must be equal to the last digit, and the first difference ends the test.
    for (int i = 0; i < 30; ++i)
    {
        engine.ResimulateStock();
        ASSERT_EQ(engine.GetCurrentStockVolume(), volume);
    }
}

TEST(Milling, CutsWithTheRightToolAfterManyToolChanges)
{
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    engine.SetNoCutHistory(true);
    const auto cutHole = [&](double diameter, float x)
    {
        engine.SetTool(host.MakeEndMill(diameter, 20), 0);
        engine.Cut(host.At(x, 30, 45), host.At(x, 30, 30));
    };
    // Many tools are set without a history of cuts to keep them. They all drill the same hole, so
    // just the first of them removes anything.
    for (int i = 0; i < 70; ++i)
        cutHole(10, 20);
    host.TakeFall();
    cutHole(4, 50);
    const float volume = host.TakeFall();

    // A host that has known one tool only drills the same small hole. If the first host had
    // confused the tool with an earlier one, it would have taken the volume of a hole 10 wide
    // instead of 4.
    MillingHost other;
    other.engine->SetTool(other.MakeEndMill(4, 20), 0);
    other.TakeFall();
    other.engine->Cut(other.At(50, 30, 45), other.At(50, 30, 30));
    EXPECT_FLOAT_EQ(volume, other.TakeFall());
}

/// Many hosts name the tool before each move.
TEST(Milling, KeepsAToolOnceThatIsSetAgainAndAgain)
{
    // Returns the size of a saved simulation after the same tool was set so many times. If each
    // call stored the tool again, a thousand calls would give a larger file than two.
    const auto measureFile = [](int count)
    {
        const MillingHost host;
        const MillingHost::Tool mill = host.MakeEndMill(10, 20);
        for (int i = 0; i < count; ++i)
            host.engine->SetTool(mill, 1);
        misc::qdMemoryIOStream stream;
        host.engine->SaveSimulation(stream, nullptr);
        return stream.GetSize();
    };
    EXPECT_EQ(measureFile(1000), measureFile(2));

    const MillingHost host;
    const MillingHost::Tool mill = host.MakeEndMill(10, 20);
    host.engine->SetTool(mill, 1);
    // A tool that removes nothing, set for this tool alone. Its move ends at x = 50 without
    // cutting, so both the position and the behavior would show if they were kept when the tool is
    // set again.
    VerifierUtil::qdvToolBehavior idle;
    idle.Flute.RemovesMaterial = false;
    host.engine->SetToolBehavior(idle, true);
    host.engine->Cut(host.At(0, 30, 30), host.At(50, 30, 30));
    host.engine->SetTool(mill, 1);
    EXPECT_EQ(host.engine->GetCurrentCutToolPosition().position.x, 0);
    host.engine->Cut(host.At(0, 30, 30), host.At(50, 30, 30));
    EXPECT_GT(host.GetRemovedVolume(), 0) << "a tool that is set again does what new tools do";
}

// All tools share one shape, so a mix-up shows in the numbers alone. SetTool replaces the list of
// two by a single tool while two moves still wait; their results must name index 1 and number 101
// from when they were buffered, not what is set when they are simulated.
TEST(Milling, NamesTheToolsOfMovesThatWaitedWhileOthersCame)
{
    const MillingHost host;
    const MillingHost::Tool mill = host.MakeEndMill(10, 20);
    host.engine->SetTools({{mill, 100}, {mill, 101}});
    host.engine->SetCurrentCutTool(1);
    host.engine->BufferedCut(host.At(0, 30, 30), host.At(50, 30, 30));
    host.engine->BufferedCut(host.At(0, 30, 60), host.At(50, 30, 60)); // above the stock
    host.engine->SetTool(mill, 102);
    host.engine->BufferedCut(host.At(0, 30, 20), host.At(50, 30, 20));
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    std::vector<std::pair<std::uint64_t, int>> tools;
    for (const auto& result : results)
        tools.emplace_back(result.relativeToolIndex, result.customToolId);
    EXPECT_EQ(tools, (std::vector<std::pair<std::uint64_t, int>>{{1, 101}, {1, 101}, {0, 102}}));
}

// Wrong calls must throw and leave the engine as it was. So the faults follow one another on a
// single engine, with proper cuts in between to show that it still works.
TEST(Milling, StaysUsableAfterBadInput)
{
    constexpr float kNotANumber = std::numeric_limits<float>::quiet_NaN();
    MillingHost host;
    qdKinetraVerifier& engine = *host.engine;
    const auto start = host.At(-10, 30, 30);
    const auto end = host.At(110, 30, 30);

    EXPECT_THROW(engine.Cut(start, end), misc::qdException) << "no tool";
    EXPECT_THROW(engine.SetTool({}, 0), misc::qdException);
    engine.SetTool(host.MakeEndMill(10, 20), 0);
    EXPECT_THROW(engine.SetCurrentCutTool(1), misc::qdException);
    // The second value is a finite float, close to the largest there is, so a check for NaN or
    // infinity alone would let it through.
    for (const float coordinate : {kNotANumber, 3e38f})
    {
        EXPECT_THROW(engine.Cut(start, host.At(0, coordinate, 0)), misc::qdException);
        EXPECT_THROW(engine.FindToolCollisionTime(start, host.At(0, coordinate, 0), 1), misc::qdException);
    }
    // SetPrecision itself accepts such values; the exception comes when a stock is to be made with
    // them. A good value has to be set again before the next test of the corners.
    for (const float precision : {0.0f, -1.0f, kNotANumber})
    {
        engine.SetPrecision(precision);
        EXPECT_THROW(engine.SetStockCube({0, 0, 0}, {1, 1, 1}, {}, {}), misc::qdException) << precision;
    }
    engine.SetPrecision(1);
    EXPECT_THROW(engine.SetStockCube({0, 0, 0}, {kNotANumber, 1, 1}, {}, {}), misc::qdException);

    EXPECT_FLOAT_EQ(engine.GetCurrentStockVolume(), 240000) << "the old stock stays";
    EXPECT_TRUE(engine.Cut(start, end));

    // A direct cut would overtake the buffered one, so it is refused until the buffer is simulated
    // or discarded.
    engine.BufferedCut(start, end);
    EXPECT_THROW(engine.Cut(start, end), misc::qdException) << "a move is pending";
    engine.DiscardBufferedCuts();
    EXPECT_EQ(engine.GetCurrentCutToolPosition(), end);
    EXPECT_NO_THROW(engine.Cut(start, end));

    // Reset takes the stock away. A tool can be set without one, but moves and motions throw until
    // there is a stock again, and making it doesn't drop the tool.
    engine.Reset();
    engine.SetTool(host.MakeEndMill(10, 20), 0);
    EXPECT_THROW(engine.Cut(start, end), misc::qdException) << "no stock";
    VerifierUtil::qdMotion way;
    way.frames = {start, end};
    VerifierUtil::qdMotions motions;
    motions.toolMotions.Set(0, way);
    VerifierUtil::qdSimulateMotionResults results;
    EXPECT_THROW(engine.SimulateMotion(motions, {}, results), misc::qdException);
    engine.SetStockCube({0, 0, 0}, {100, 60, 40}, {}, {});
    EXPECT_TRUE(engine.Cut(start, end)) << "the tool is still there";
}

/// Without a history of cuts, old tools are forgotten when there are many, and their numbers given anew.
TEST(Milling, CutsWithTheShapeOfTheToolThatHasTheNumberNow)
{
    const MillingHost host({0, 0, 0}, {40, 30, 20}, 1);
    host.engine->SetNoCutHistory(true);
    // 70 tools in one call, all 4 wide, and later one that is 10 wide with the same custom number.
    // If anything kept for a forgotten tool were found under the reused number, the old narrow
    // shape would cut.
    host.engine->SetTools(std::vector<VerifierUtil::qdSetToolParameters>(70, {host.MakeEndMill(4, 25), 1}));
    host.engine->Cut(host.At(-10, 15, 10), host.At(20, 15, 10));
    host.engine->SetTool(host.MakeEndMill(10, 25), 1);
    host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
    // The second slot covers the first one, so a single slot 10 wide and 10 deep along 40 remains
    // to be counted, 4000. With the old shape it would be only 40 * 4 * 10 = 1600.
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), 40 * 30 * 20 - 40 * 10 * 10, 50);
}
} // namespace
