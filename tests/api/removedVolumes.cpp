/*
 * Cuts small blocks with simple mills and checks what the engine says about the material taken.
 * Expected volumes come from two sources: the geometry of the slot, and the fall from initial to
 * current stock volume. The engine is asked in two ways: by reports, which tell what has come off
 * since the last one and are summed along the way, and by a list with one volume per move, read at
 * the end. Several tests ask late, load, go back or simulate again in between, since material that
 * waits for a later pass must be neither lost nor told twice.
 */
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/api/SaveSimulation.h"
#include "tests/api/Switched.h"

#include <gtest/gtest.h>

#include <numbers>
#include <numeric>

namespace
{
/// What all moves have taken until now.
double AddUpMoves(qdKinetraVerifier& engine)
{
    std::vector<float> volumes;
    std::vector<float> ids;
    // The call fills both lists, but the sum needs just the volumes. The ids are dropped.
    engine.GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, ids);
    // The start value 0.0 makes this a sum in double. With 0.0f, adding many small volumes to a
    // large total would round too coarsely for the tolerances of 0.005 used below.
    return std::accumulate(volumes.begin(), volumes.end(), 0.0);
}

/// From above, the first move took a slot of 10 × 30, the second one another beside it.
TEST(RemovedVolumes, ShowInThePictureUntilTheNextRun)
{
    OpenGLView view(64);
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(testing::Message() << "model " << model);
        const MillingHost host({0, 0, 0}, {30, 60, 20}, 1, model);
        qdKinetraVerifier& engine = *host.engine;
        // With stock and tool hidden, neither can cover the removed volume or lend its own colour
        // to the points that are read.
        engine.SetWorkpieceVisibility(false);
        engine.SetToolVisibility(false);
        engine.SetTool(MillingHost::MakeEndMill(10, 20), 0);
        // Draws a fresh picture for each question and reads one point of it. Without the Clear,
        // red from an earlier picture could remain and spoil the checks that expect none.
        const auto isRedAt = [&](double x, double y)
        {
            view.Clear();
            engine.Draw();
            return view.GetColor(x / OpenGLView::kSize, y / OpenGLView::kSize) == OpenGLView::Color{255, 0, 0};
        };

        const Switched shown(engine, "DebugRemovedVolume");
        engine.BufferedCut(MillingHost::At(-10, 10, 10), MillingHost::At(40, 10, 10));
        engine.BufferedCut(MillingHost::At(-10, 30, 10), MillingHost::At(40, 30, 10));
        std::vector<VerifierUtil::VerificationResult> results;
        // Both buffered moves belong to this one run, so both slots must be red. The mill is 10
        // wide: the slots cover y 5 to 15 and 25 to 35, and the point at y 20.5 lies in the wall
        // between them.
        engine.SimulateBufferedCuts(results);
        EXPECT_TRUE(isRedAt(15.5, 10.5));
        EXPECT_TRUE(isRedAt(15.5, 30.5));
        EXPECT_FALSE(isRedAt(15.5, 20.5));
        // This cut is a run of its own. The picture must now drop the slot at y 10 and show the
        // one at y 50.
        engine.Cut(MillingHost::At(-10, 50, 10), MillingHost::At(40, 50, 10));
        EXPECT_FALSE(isRedAt(15.5, 10.5));
        EXPECT_TRUE(isRedAt(15.5, 50.5));
    }
}

TEST(RemovedVolumes, LeaveOutWhatEarlierMovesTook)
{
    const MillingHost host({0, 0, 0}, {60, 60, 30}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // The first move cuts without tracking, so its volume is unknown to the engine when tracking
    // starts.
    host.engine->EnableVolumeTracking(false);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    host.engine->Cut(host.At(-10, 30, 20), host.At(20, 30, 20));
    host.engine->EnableVolumeTracking(true);
    host.engine->Cut(host.At(20, 30, 20), host.At(21, 30, 20));
    // The second move advances by 1 with a mill 10 wide and 10 deep, so it takes a crescent of 10
    // * 1 * 10 = 100. If the earlier slot were counted too, the result would be above 2000.
    EXPECT_NEAR(host.GetRemovedVolume(), 10 * 10, 5);
}

/// A slot from the side of the stock, 6 wide, whose end is round. Its walls and its bottom lie on nails or between
/// them.
TEST(RemovedVolumes, AreWhatTheStockLoses)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    // Nails are 0.2 apart. Depths such as 1.0 and positions such as 20.2 are multiples of that,
    // while 1.07 and 20.33 fall between.
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const float depth : {0.95f, 1.0f, 1.07f, 3.0f})
            for (const float y : {20.0f, 20.2f, 20.33f})
                for (const bool isBuffered : {false, true})
                {
                    SCOPED_TRACE(testing::Message() << "model " << model << ", " << depth << " deep, at " << y
                                                    << (isBuffered ? ", buffered" : ""));
                    const MillingHost host({0, 0, 0}, {60, 40, 4}, 0.2f, model);
                    host.engine->SetTool(MillingHost::MakeEndMill(6, 30), 0);
                    double removed = 0;
                    // Adds the latest report to the total by passing the total as the start value.
                    // Unbuffered cuts need this after every step, buffered ones once after the
                    // run.
                    const auto addVolumes = [&]
                    {
                        std::vector<float> volumes;
                        host.engine->GetRemovedVolumes(volumes);
                        removed = std::accumulate(volumes.begin(), volumes.end(), removed);
                    };
                    // 80 steps of 0.5 lead from x -10 to 30. As 0.5 is exact in a float, no
                    // rounding error gathers and each step starts where the last one ended.
                    for (float x = -10; x < 30; x += 0.5f)
                    {
                        const auto start = host.At(x, y, 4 - depth);
                        const auto end = host.At(x + 0.5f, y, 4 - depth);
                        if (isBuffered)
                            host.engine->BufferedCut(start, end);
                        else
                        {
                            host.engine->Cut(start, end);
                            addVolumes();
                        }
                    }
                    std::vector<VerifierUtil::VerificationResult> results;
                    if (isBuffered)
                    {
                        host.engine->SimulateBufferedCuts(results);
                        addVolumes();
                    }
                    const double width = model == QDV_FM_EXTFIELD ? 0.2 : 0.02; // by which the nails miss both walls
                    // The slot covers 6 * 30 plus the half disc of radius 3 at its end, about
                    // 194.1, times the depth. A width error of 0.2 on 6 allows about 3.3 %, one of
                    // 0.02 about 0.33 %.
                    EXPECT_NEAR(removed / (depth * (6 * 30 + std::numbers::pi * 9 / 2)), 1, width / 6);
                    const double lost = host.engine->GetInitialStockVolume() - host.engine->GetCurrentStockVolume();
                    // Much stricter than the check against geometry: however coarsely the model
                    // renders the slot, reports, stock and the list per move must agree on the
                    // same volume.
                    EXPECT_NEAR(removed, lost, 0.005);
                    EXPECT_NEAR(AddUpMoves(*host.engine), lost, 0.005);
                }
}

/// What was told already counts as it was told.
TEST(RemovedVolumes, AreWhatTheStockLosesWithoutAHistoryToo)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, model);
        // Without a history the sum has to come from the reports, so this test collects them after
        // each cut and doesn't use the list per move.
        host.engine->SetNoCutHistory(true);
        host.engine->SetTool(MillingHost::MakeBallMill(8), 0);
        double removed = 0;
        for (int i = 0; i < 20; ++i)
        {
            // The sign alternates, so the way is a zigzag without gaps: z goes from 12.5 to 15.5,
            // then from 15.5 back to 12.5, while x advances by 2 per move. Neighbouring moves thus
            // overlap at changing depths.
            const float rise = i % 2 == 0 ? 1.5f : -1.5f;
            host.engine->Cut(host.At(5 + 2.0f * i, 20, 14 - rise), host.At(7 + 2.0f * i, 20, 14 + rise));
            removed += host.GetRemovedVolume();
        }
        const double lost = host.engine->GetInitialStockVolume() - host.engine->GetCurrentStockVolume();
        EXPECT_NEAR(removed / lost, 1, 0.01) << model;
    }
}

/// A checked flute leaves some material for later. The next report tells it once, wherever the host comes from.
TEST(RemovedVolumes, IncludeWhatWasLeftBeforeALoadOrAWayBack)
{
    // The bits of a way choose its steps. 0 and 4 are left out because they would neither load nor
    // go back.
    for (const unsigned way : {1, 2, 3, 5, 6, 7})
    {
        const bool isLoaded = way & 1, goesBack = way & 2, isCutBefore = way & 4;
        SCOPED_TRACE(way);
        MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetCollisionTolerance(1);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = true;
        host.engine->SetToolBehavior(behavior, false);
        host.engine->SetTool(MillingHost::MakeEndMill(10, 30), 1);
        host.engine->Cut(host.At(-10, 20, 15), host.At(30, 20, 15));
        double removed = host.GetRemovedVolume();
        // Here the waiting material is cut before the restore point is made, but has not been
        // reported yet. Otherwise it is still waiting in the saved state.
        if (isCutBefore)
            host.engine->OnSimulationEnded();
        const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
        if (isLoaded)
        {
            MillingHost other;
            LoadSimulation(*other.engine, SaveSimulation(*host.engine));
            // From here on the test runs on the loaded engine. For ways 3 and 7 the restore point
            // made in the first engine is then used in this one, so it has to survive saving and
            // loading.
            std::swap(host.engine, other.engine);
        }
        if (goesBack)
        {
            host.engine->Cut(host.At(30, 5, 15), host.At(50, 5, 15));
            // The detour is undone by Restore, so its volume is fetched but not added to the sum.
            host.GetRemovedVolume();
            host.engine->GetExperimentalMethods().Restore(point);
        }
        host.engine->OnSimulationEnded();
        // The stock ends at z 20 and this move runs at 30, so it takes nothing itself. Whatever
        // its report tells is what had been left over.
        host.engine->Cut(host.At(30, 5, 30), host.At(50, 5, 30)); // above the stock
        removed += host.GetRemovedVolume();
        EXPECT_NEAR(removed, host.engine->GetInitialStockVolume() - host.engine->GetCurrentStockVolume(), 0.01);
    }
}

/// An upright move goes on where a mill has turned, whose end may still wait to be cut.
TEST(RemovedVolumes, CanBeWantedAfterAFiveAxisMove)
{
    std::vector<float> volumes;
    for (const bool wasWanted : {true, false})
    {
        const MillingHost host({0, 0, 0}, {20, 15, 10}, 1);
        host.engine->SetTool(MillingHost::MakeBallMill(4), 1);
        host.engine->EnableVolumeTracking(wasWanted);
        // The mill starts tilted about x and ends upright, at the place where the next move
        // begins.
        host.engine->Cut({{5, 5, 8}, MATH::Quaternion<float>::FromAxisAngle(20, {1, 0, 0})}, host.At(10, 5, 7));
        host.engine->EnableVolumeTracking(true);
        host.engine->Cut(host.At(10, 5, 7), host.At(15, 5, 7));
        volumes.push_back(host.GetRemovedVolume());
    }
    // Makes sure that the comparison below is not between two zeros.
    EXPECT_GT(volumes[0], 10);
    // The second move must report the same volume whether or not tracking was already on during
    // the tilted one.
    EXPECT_FLOAT_EQ(volumes[0], volumes[1]);
}

TEST(RemovedVolumes, AddUpWhereWaysTurnBack)
{
    const MillingHost host({0, 0, 0}, {20, 20, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 30), 0);
    host.engine->Cut(host.At(4, 22, 11), host.At(2, 16, 10));
    // The report is fetched for its effect, not its value: it makes the engine account for the
    // first move before the second one turns back through part of the same slot.
    host.GetRemovedVolume();
    host.engine->Cut(host.At(2, 16, 10), host.At(-1, 23, 10));
    const double lost = host.engine->GetInitialStockVolume() - host.engine->GetCurrentStockVolume();
    // Material near the turning point is reached by both moves. It must count for one of them, or
    // the sum would exceed what the stock lost.
    EXPECT_NEAR(AddUpMoves(*host.engine), lost, 0.01);
}

/// A ball mill D8 makes a slot in steps of 1 mm and slowly rises. Hosts ask at the end, after each step, or now and
/// then.
TEST(RemovedVolumes, DependOnNobodyWhoAsksInBetween)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    constexpr float kSlope = 0.05f;
    const auto getHeight = [](float x) { return 14 + kSlope * x; };
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
    {
        std::vector<float> volumes;
        // With 30 steps, 1000 means that nobody asks on the way, 1 means after every step, and 3
        // after every third.
        for (const int stepsPerQuestion : {1000, 1, 3})
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", asked after " << stepsPerQuestion);
            const MillingHost host({0, 0, 0}, {40, 20, 20}, 0.5f, model);
            host.engine->SetTool(MillingHost::MakeBallMill(8), 0);
            const auto at = [&](float x) { return host.At(x, 10.25f, getHeight(x)); };
            for (int step = 0; step < 30; ++step)
            {
                const auto x = static_cast<float>(step);
                host.engine->Cut(at(x), at(x + 1));
                if ((step + 1) % stepsPerQuestion == 0)
                    host.engine->GetCurrentStockVolume();
            }
            std::vector<float> told;
            std::vector<float> ids;
            host.engine->GetExperimentalMethods().GetRemovedVolumesAndMoveIds(told, ids);
            ASSERT_EQ(told.size(), 30u);
            // The round without questions comes first and sets the reference. The others must
            // match it exactly, not just within a tolerance.
            if (volumes.empty())
                volumes = told;
            EXPECT_EQ(told, volumes);
        }
        // Step 0 is skipped because it also takes the half of the mill that stands in the stock at
        // x 0. For step 1 the depth at its middle is 20 - 14.075 = 5.925, which gives 8 * 1.925 +
        // 25.13 - 1.26, or about 39.3.
        for (int step = 1; step < 30; ++step)
        {
            const double depth = 20 - getHeight(static_cast<float>(step) + 0.5f);
            const double halfDisc =
                std::numbers::pi * 4 * 4 / 2; // round bottom; the tool's front leaves through the top
            EXPECT_NEAR(volumes[step] / (8 * (depth - 4) + halfDisc - kSlope * halfDisc), 1, 0.03)
                << "model " << model << ", step " << step;
        }
    }
}

/// Nobody asks about the first move before the second one has begun.
TEST(RemovedVolumes, BelongToTheirMoveWhereverTheNextOneGoes)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    // The second move goes straight back through the slot, back at a slant, out to the left, or
    // onwards across the stock.
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
        for (const auto& [x, y] : {std::pair(4, 30), {12, 30}, {-10, 10}, {25, -10}})
        {
            SCOPED_TRACE(testing::Message() << "model " << model << ", to " << x << ", " << y);
            const MillingHost host({0, 0, 0}, {20, 20, 20}, 1, model);
            host.engine->SetTool(MillingHost::MakeEndMill(6, 30), 0);
            std::vector<VerifierUtil::VerificationResult> results;
            host.engine->BufferedCut(host.At(4, 30, 11), host.At(4, 16, 11));
            host.engine->SimulateBufferedCuts(results);
            host.engine->Cut(host.At(4, 16, 11), host.At(static_cast<float>(x), static_cast<float>(y), 11));
            // On the straight way back nothing is left to take. The volume may be zero there, but
            // a correction in favour of the first move must not make it negative.
            EXPECT_GE(host.GetRemovedVolume(), 0);
            std::vector<float> volumes;
            std::vector<float> ids;
            host.engine->GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, ids);
            // The first move enters at y 20 and stops at 16, 9 deep: 4 of straight slot, 6 wide,
            // plus the half disc of radius 3, about 343 in all. The half disc must stay with this
            // move although the next one starts in it.
            EXPECT_NEAR(volumes.front(), 9 * (6 * 4 + std::numbers::pi * 9 / 2), 5);
        }
}

/// Nobody has looked at the end of the straight way yet when an arc goes on there.
TEST(RemovedVolumes, BelongToTheirMoveBeforeAnArc)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    for (const auto model : {QDV_FM_FIELD, QDV_FM_EXTFIELD, QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(testing::Message() << "model " << model);
        const MillingHost host({0, 0, 0}, {40, 40, 20}, 1, model);
        host.engine->SetTool(MillingHost::MakeEndMill(6, 30), 0);
        host.engine->Cut(host.At(-10, 10, 12), host.At(20, 10, 10));
        // Half a turn about (20, 20) leads from (20, 10) to (20, 30), where the last straight move
        // starts.
        host.engine->CircularSweepCut(host.At(20, 10, 10), 180, {20, 20, 10}, {0, 0, 1}, 0, 0);
        host.engine->Cut(host.At(20, 30, 10), host.At(-10, 30, 10));
        std::vector<float> volumes;
        std::vector<float> ids;
        host.engine->GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, ids);
        // The way sinks from 12 to 10 over 30, so at the stock's edge, x 0, it is at 11.33. The
        // depth grows from 8.67 to 10, on average 9.33. With the half disc at the end, 10 deep,
        // this makes about 1261.
        EXPECT_NEAR(volumes.front(), 9.33 * 6 * 20 + 10 * std::numbers::pi * 9 / 2, 20);
    }
}

/// A flute that is checked for collisions removes its material only when it has left.
class CheckedFlute : public MillingHost
{
public:
    CheckedFlute() : MillingHost({0, 0, 0}, {60, 40, 20}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK)
    {
        engine->SetTool(MakeEndMill(6, 30), 0);
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = true;
        engine->SetToolBehavior(behavior, false);
        engine->SetCollisionTolerance(1);
        // Ends at x 20, inside the stock. The flute has not left yet, so material is still waiting
        // when the constructor is done, and the tests start from that state.
        engine->Cut(At(-10, 20, 15), At(20, 20, 15));
    }
};

TEST(RemovedVolumes, IncludeWhatWaitedWhenTheMovesWereSimulatedAgain)
{
    const CheckedFlute host;
    // Simulates the constructor's cut again while some of its material waits. The sum per move
    // must still match the stock afterwards, with nothing lost or counted twice.
    host.engine->ResimulateStock();
    host.engine->Cut(host.At(20, 20, 15), host.At(22, 20, 15)); // takes some of that
    host.engine->OnSimulationEnded();
    const double lost = host.engine->GetInitialStockVolume() - host.engine->GetCurrentStockVolume();
    EXPECT_NEAR(AddUpMoves(*host.engine), lost, 0.01);
}

/// What waited is told with the next move.
TEST(RemovedVolumes, AreToldAlsoWhenTheStockWasMadeAnewSince)
{
    const CheckedFlute host;
    double told = host.GetRemovedVolume();
    // Cuts what waited, but no report is fetched before the stock is made anew. The next report
    // has to include it.
    host.engine->OnSimulationEnded();
    host.engine->ResimulateStock();
    host.engine->Cut(host.At(40, 50, 15), host.At(40, 30, 15));
    told += host.GetRemovedVolume();
    host.engine->OnSimulationEnded();
    // Runs from y 50 to 60, outside the stock, which ends at 40. It takes nothing and just brings
    // the report of what the previous move, ending at y 30 inside the stock, had left.
    host.engine->Cut(host.At(40, 50, 15), host.At(40, 60, 15));
    told += host.GetRemovedVolume();
    EXPECT_NEAR(told, host.engine->GetInitialStockVolume() - host.engine->GetCurrentStockVolume(), 0.01);
}

TEST(RemovedVolumes, AreThoseOfWhatWaitedWhenTheStockWasSaved)
{
    std::vector<float> volumes[3];
    // Way 0 neither saves nor loads, 1 only saves, and 2 also loads the result into the same
    // engine. Way 1 shows that saving by itself leaves the waiting material as it was.
    for (const int way : {0, 1, 2})
    {
        const CheckedFlute host;
        const std::string saved = way > 0 ? SaveSimulation(*host.engine) : std::string();
        if (way == 2)
            LoadSimulation(*host.engine, saved);
        host.engine->Cut(host.At(20, 20, 15), host.At(20, 50, 15));
        host.engine->OnSimulationEnded();
        std::vector<float> ids;
        host.engine->GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes[way], ids);
    }
    // One volume for the constructor's cut and one for the move above. The sizes are asserted
    // because the lines below index into the lists.
    ASSERT_EQ(volumes[0].size(), 2u);
    for (const std::vector<float>& others : volumes)
    {
        ASSERT_EQ(others.size(), 2u);
        EXPECT_NEAR(volumes[0][0], others[0], 0.01);
        EXPECT_NEAR(volumes[0][1], others[1], 0.01);
    }
}

/// Though nails are farther apart than the layers are thick, or lie in their faces.
TEST(RemovedVolumes, MeasureThinLayers)
{
    constexpr float kPrecision = 0.2f;
    for (const float thickness : {0.1f, 0.2f, 0.3f, 0.5f, 1.0f})
    {
        SCOPED_TRACE(testing::Message() << thickness << " thick");
        MillingHost host({0, 0, 0}, {60, 40, 20}, kPrecision, VerifierUtil::QDV_FM_DEXELBLOCK);
        // At y 20 a mill of 60 covers y -10 to 50, more than the whole width of 40. Each pass
        // starts and ends clear of the stock, so it takes one full layer of 60 * 40.
        host.engine->SetTool(MillingHost::MakeEndMill(60, 30), 0);
        for (const float layers : {1.0f, 2.0f})
        {
            const float z = 20 - layers * thickness;
            host.engine->Cut(host.At(-40, 20, z), host.At(100, 20, z));
            EXPECT_NEAR(host.GetRemovedVolume() / (60 * 40 * thickness), 1, 0.01);
        }
        host.engine->Cut(host.At(-40, 60, 5), host.At(100, 60, 5)); // leaves 30 of the width
        // Clears the report, so that the next one holds just the thin layer at the side.
        host.GetRemovedVolume();
        host.engine->Cut(host.At(-40, 60 - thickness, 5), host.At(100, 60 - thickness, 5));
        // The mill now reaches to y 30 - thickness. Two layers are already gone from the top, so
        // the wall is 15 - 2 * thickness high. For 0.5 this makes 60 * 14 * 0.5 = 420.
        EXPECT_NEAR(host.GetRemovedVolume() / (60 * (15 - 2 * thickness) * thickness), 1, 0.02);
    }
}

/// A slot of 100 x 10 x 10, by a flute that cuts, is checked for collisions, or does so in rapid.
TEST(RemovedVolumes, CountWhateverPassTakesThem)
{
    using enum VerifierUtil::WorkpieceRepresentations;
    for (const auto model : {QDV_FM_FIELD, QDV_FM_DEXELBLOCK})
        for (const auto& [isChecked, isRapid] : {std::pair(false, false), {true, false}, {false, true}})
        {
            SCOPED_TRACE(testing::Message()
                         << "model " << model << (isChecked ? ", checked" : "") << (isRapid ? ", rapid" : ""));
            MillingHost host({0, 0, 0}, {100, 60, 40}, 0.5f, model);
            qdKinetraVerifier& engine = *host.engine;
            engine.SetTool(MillingHost::MakeEndMill(10, 20), 0);
            VerifierUtil::qdvToolBehavior behavior;
            behavior.Flute.IsCollisionChecked = isChecked;
            engine.SetToolBehavior(behavior, false);
            engine.SetRapidMode(isRapid);
            engine.Cut(MillingHost::At(-10, 15.2f, 30), MillingHost::At(110, 15.2f, 30));
            EXPECT_NEAR(host.GetRemovedVolume(), 10000, 200);

            // What the first pass leaves within the tolerance waits. It is this move's, but the next report tells of
            // it.
            engine.SetCollisionTolerance(1);
            engine.SetRapidCollisionTolerance(1);
            // This slot covers y 25.2 to 35.2 and the first one 10.2 to 20.2. They don't touch, so
            // both have the full volume.
            engine.Cut(MillingHost::At(-10, 30.2f, 30), MillingHost::At(110, 30.2f, 30));
            const float told = host.GetRemovedVolume();
            // The way passes the corner at a distance of about 14, while the mill's radius is 5.
            // It takes nothing, so removedMaterial must be false even though its report still
            // brings volume of the move before.
            engine.Cut(MillingHost::At(-40, 20, 30), MillingHost::At(20, -40, 30)); // past the corner
            VerifierUtil::VerificationResult result;
            engine.GetVerificationResult(result);
            EXPECT_FALSE(result.removedMaterial);
            EXPECT_NEAR(told + host.GetRemovedVolume(), 10000, 200);
            std::vector<float> volumes;
            std::vector<float> ids;
            engine.GetExperimentalMethods().GetRemovedVolumesAndMoveIds(volumes, ids);
            ASSERT_GE(volumes.size(), 2u);
            // In the list per move, the waiting part belongs to the second slot, not to the move
            // whose report told it.
            EXPECT_NEAR(volumes[1], 10000, 200);
        }
}

/// With history, the end of a cut can wait for the next move and still counts for its own one.
TEST(RemovedVolumes, CountForTheirOwnMoveAlsoWithoutHistory)
{
    const MillingHost host;
    host.engine->SetNoCutHistory(true);
    host.engine->SetTool(MillingHost::MakeBallMill(10), 0);
    VerifierUtil::VerificationResult result;
    host.engine->Cut(MillingHost::At(-10, 30, 20), MillingHost::At(50, 30, 20));
    host.engine->GetVerificationResult(result);
    EXPECT_TRUE(result.removedMaterial) << "in the cut";
    // Lifts the mill straight up from where the cut ended. If the end of the cut were left for
    // this move, it would wrongly seem to remove material.
    host.engine->Cut(MillingHost::At(50, 30, 20), MillingHost::At(50, 30, 50));
    host.engine->GetVerificationResult(result);
    EXPECT_FALSE(result.removedMaterial) << "on the way out";
}

TEST(RemovedVolumes, AreWholeOnceTheToolHasLeftTheStock)
{
    MillingHost host;
    // The result is dropped, so that the call at the end starts from the uncut stock.
    host.TakeFall();
    host.engine->SetCollisionTolerance(1);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    host.engine->SetToolBehavior(behavior, false);
    host.engine->Cut(MillingHost::At(-10, 30.2f, 30), MillingHost::At(110, 30.2f, 30));
    // Lifts the tool beyond the end of the slot. No OnSimulationEnded follows: leaving the stock
    // must be enough for the full 100 * 10 * 10 to be gone, including what the check held back.
    host.engine->Cut(MillingHost::At(110, 30.2f, 30), MillingHost::At(110, 30.2f, 90));
    EXPECT_NEAR(host.TakeFall(), 10000, 200);
}
} // namespace
