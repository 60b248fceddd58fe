/*
 * Tests how a qdKinetraVerifier reports gouges, where the stock is cut below a target, and excess,
 * where it still stands above. A typical test gives a MillingHost a box of stock, sets target
 * meshes, makes cuts with known heights and compares the reports with depths worked out by hand.
 * Deviations are negative inside the target and positive outside it. The Gouges fixture runs its
 * tests for two stock representations, while the plain tests loop over models themselves or use
 * one. Several tests change a target, a setting or the history between two queries, because
 * results are kept and must be renewed when what they depend on changes.
 */
#include "foundation/streams/qdMemoryIOStream.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/foundation/streams/StreamTesting.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <atomic>

namespace
{
using Point = MillingHost::Point;
using Reports = std::vector<VerifierUtil::GougeReport>;

// The corners are given in the same coordinates as the stock, so a box with a lower top than the
// stock leaves excess, and a cut below that top is a gouge.
auto MakeTarget(const Point& low, const Point& high)
{
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox(low, high));
}

// The parameter goes to the MillingHost as its stock model, so each test body has to hold for both
// representations named at the instantiation below.
class Gouges : public testing::TestWithParam<VerifierUtil::WorkpieceRepresentations>
{
protected:
    /// Faces the stock down to 30 and then cuts a groove 2 too deep across it.
    void MillGroove()
    {
        // The facing passes use tool 5 and the groove tool 7, so a report shows by its toolId
        // which of them made the gouge.
        m_host.engine->SetTool(m_host.MakeEndMill(20, 40), 5);
        // Passes run at y = 0, 15, 30, 45 and 60 and start and end 20 beyond the stock in x, so
        // that no ridge or rim stays above 30.
        for (float y = 0; y <= 60; y += 15)
            m_host.engine->BufferedCut(m_host.At(-20, y, 30), m_host.At(120, y, 30));
        std::vector<VerifierUtil::VerificationResult> results;
        // The buffered cuts have to be simulated before the tool changes, so that the stock is
        // already flat at 30 when the groove is cut.
        m_host.engine->SimulateBufferedCuts(results);
        m_host.engine->SetTool(m_host.MakeEndMill(10, 40), 7);
        // The fraction is deliberate: reports give the identifier back unchanged as moveId and
        // only its whole part, 12, as move.
        m_host.engine->SetMoveID(12.7f);
        m_host.engine->SetMoveDescription(L"groove");
        m_host.engine->Cut(m_host.At(50, -10, 28), m_host.At(50, 70, 28));
    }

    // The stock is 40 high, so facing it to 30 takes off 10 and the groove at 28 ends 2 below a
    // target with its top at 30.
    MillingHost m_host{{0, 0, 0}, {100, 60, 40}, 1, GetParam()};
};

TEST_P(Gouges, AreReportedWithTheirMove)
{
    EXPECT_EQ(m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true), 0);
    const Reports before = m_host.engine->GetExcessList();
    ASSERT_EQ(before.size(), 1u);
    // Nothing is cut yet: stock top 40 minus target top 30 gives 10 of excess, and -1 stands for
    // no move.
    EXPECT_NEAR(before[0].deviation, 10, 0.01);
    EXPECT_EQ(before[0].move, -1);
    EXPECT_TRUE(m_host.engine->GetGougeList().empty());

    MillGroove();
    // The facing has brought the stock exactly to the target's top, so the excess is gone and only
    // the groove differs, by 28 - 30 = -2.
    EXPECT_TRUE(m_host.engine->GetExcessList().empty());
    const Reports gouges = m_host.engine->GetGougeList();
    ASSERT_EQ(gouges.size(), 1u);
    EXPECT_NEAR(gouges[0].deviation, -2, 0.01);
    EXPECT_NEAR(gouges[0].x, 50, 5);
    EXPECT_NEAR(gouges[0].z, 28, 0.01);
    EXPECT_EQ(gouges[0].move, 12);
    EXPECT_EQ(gouges[0].moveId, 12.7f);
    EXPECT_EQ(gouges[0].description, misc::qdstring(L"groove"));
    EXPECT_EQ(gouges[0].toolId, 7);
    EXPECT_EQ(gouges[0].target, 0);
}

TEST_P(Gouges, NameNoMoveWithoutHistoryAlsoIfTheyWereKnownBefore)
{
    m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
    MillGroove();
    // Asking here makes the engine measure the gouge while the move is still known. The later
    // query must then drop the number from a result that already had it.
    ASSERT_EQ(m_host.engine->GetGougeList().at(0).move, 12);
    m_host.engine->SetNoCutHistory(true);
    const Reports gouges = m_host.engine->GetGougeList();
    ASSERT_EQ(gouges.size(), 1u);
    EXPECT_EQ(gouges[0].move, -1);
}

/// Moves that are made later have the numbers of those that nobody knows any more.
TEST_P(Gouges, NameNoMoveOfAStockThatWasSavedWithoutHistory)
{
    // The history is off before the first cut, so the saved stock has no moves to go with its
    // groove.
    m_host.engine->SetNoCutHistory(true);
    MillGroove();
    misc::qdMemoryIOStream file;
    m_host.engine->SaveStock(file, nullptr);
    // Writing leaves the position at the end, so the stream must be rewound before it can be read.
    file.SetPosition(0);
    const MillingHost later;
    later.engine->LoadStock(file, nullptr);
    later.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
    later.engine->SetTool(later.MakeEndMill(10, 40), 8);
    // These cuts run at 30 over stock that is already faced to 30, so they take nothing away. They
    // only add moves, none of which may be named for the old groove.
    for (int i = 0; i < 10; ++i)
        later.engine->Cut(later.At(0, 0, 30), later.At(9, 0, 30));
    const Reports gouges = later.engine->GetGougeList();
    ASSERT_EQ(gouges.size(), 1u);
    EXPECT_EQ(gouges[0].move, -1);
}

TEST_P(Gouges, NameNewMovesWhateverBecameOfALoadedStock)
{
    const TemporaryFolder folder;
    MillGroove();
    m_host.engine->SaveStock(folder.File("stock"), nullptr);
    m_host.engine->SerializeCurrentStock(folder.File("other stock"));
    // Each case disturbs the link between a loaded stock and its moves in another way. Afterwards
    // a fresh cut must still be reported under its own number.
    const std::pair<const char*, std::function<void(qdKinetraVerifier&)>> cases[] = {
        {"no history for a while",
            [](auto& engine)
            {
                engine.SetNoCutHistory(true);
                engine.SetTool(MillingHost::MakeEndMill(10, 40), 8);
                // The stock is already at 30 here, so this cut leaves no gouge. It is a move made
                // while the history is off.
                engine.Cut(MillingHost::At(80, -10, 30), MillingHost::At(80, 70, 30));
                engine.SetNoCutHistory(false);
            }},
        {"another stock",
            [&](auto& engine)
            {
                engine.Reset();
                engine.DeserializeCurrentStock(folder.File("other stock"));
            }},
        {"parameters that were saved with it",
            [&](auto& engine)
            {
                engine.SaveParameters(folder.File("parameters"));
                // Another stock is set between saving and loading the parameters, so that loading
                // them meets an engine whose stock has changed in the meantime.
                engine.SetStockCube({0, 0, 0}, {100, 60, 30}, {}, {});
                engine.LoadParameters(folder.File("parameters"));
            }},
    };
    for (const auto& [name, change] : cases)
    {
        SCOPED_TRACE(name);
        const MillingHost host;
        host.engine->LoadStock(folder.File("stock"), nullptr);
        change(*host.engine);
        host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
        host.engine->SetTool(host.MakeEndMill(10, 40), 8);
        host.engine->SetMoveID(3);
        // At 29 the new groove is 1 deep and lies at x = 20, away from the old one at x = 50, so
        // the two stay separate gouges.
        host.engine->Cut(host.At(20, -10, 29), host.At(20, 70, 29));
        EXPECT_EQ(host.engine->GetGougeList().at(0).move, 3);
    }
}

/// A flute that must not touch cuts what lies within its tolerance when it has left.
TEST_P(Gouges, AreKnownAlthoughTheMoveThatCompletesThemMissesTheStock)
{
    m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 40}), true);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 40), 7);
    // The target is as high as the stock, so this groove is 40 - 31 = 9 deep.
    m_host.engine->Cut(m_host.At(50, -10, 31), m_host.At(50, 70, 31));
    VerifierUtil::qdvToolBehavior behavior;
    behavior.Flute.IsCollisionChecked = true;
    m_host.engine->SetToolBehavior(behavior, false);
    // The next cut goes only 1 deeper, from 31 to 30, which is within the tolerance of 1.1. The
    // material therefore isn't taken at once.
    m_host.engine->SetCollisionTolerance(1.1f);
    m_host.engine->Cut(m_host.At(50, -10, 30), m_host.At(50, 70, 30));
    const auto getDeepest = [&] { return m_host.engine->GetGougeList().at(0).deviation; };
    // The depth is still about 9 and not 10, because the flute hasn't left the groove yet.
    EXPECT_GT(getDeepest(), -9.1f);
    // This move runs far above the stock and touches nothing, yet it completes the cut before. The
    // gouges must be measured again although the move itself misses.
    m_host.engine->Cut(m_host.At(50, 70, 80), m_host.At(50, 90, 80));
    const float deepest = getDeepest();
    // Setting an equal target again forces a new measurement, which must agree exactly with the
    // one that followed the last move.
    m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 40}), true);
    EXPECT_EQ(deepest, getDeepest());
}

/// After small cuts only what has changed is looked at again.
void ExpectSameAnew(qdKinetraVerifier& engine)
{
    // Reduces reports to place and deviation. The lists are compared exactly and in order, so a
    // partial update may not even sort its reports differently.
    const auto getPlaces = [](const Reports& reports)
    {
        std::vector<std::array<float, 4>> places;
        for (const VerifierUtil::GougeReport& report : reports)
            places.push_back({report.x, report.y, report.z, report.deviation});
        return places;
    };
    const auto gouges = getPlaces(engine.GetGougeList());
    const auto excesses = getPlaces(engine.GetExcessList());
    // Going to 1 and back to 0 ends with the old offset but discards what was measured, so both
    // later lists come from a full pass.
    engine.SetDeviationOffset(1);
    engine.SetDeviationOffset(0); // looks at everything again
    EXPECT_EQ(gouges, getPlaces(engine.GetGougeList()));
    EXPECT_EQ(excesses, getPlaces(engine.GetExcessList()));
}

// The lists are asked for after each cut, so every partial update builds on the one before and an
// error would be carried along.
TEST_P(Gouges, AreTheSameWhereverTheStockHasChangedLast)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
    engine.SetTool(m_host.MakeEndMill(6, 40), 0);
    for (int i = 0; i < 12; ++i)
    {
        SCOPED_TRACE(i);
        // The remainders scatter the cuts without chance. For i = 3 they give x = 111 % 100 = 11,
        // y = 69 % 60 = 9 and z = 24 + 15 % 11 = 28. Heights run from 24 to 34, so some cuts gouge
        // and others leave excess above 30.
        const auto x = static_cast<float>(i * 37 % 100);
        const auto y = static_cast<float>(i * 23 % 60);
        const auto z = static_cast<float>(24 + i * 5 % 11);
        engine.Cut(m_host.At(x, y, z), m_host.At(x + 9, y + 4, z));
        ExpectSameAnew(engine);
    }
    EXPECT_GT(engine.GetGougeList().size(), 2u);
}

/// Slots go through a tall part from the side, some right through the target.
TEST_P(Gouges, AreTheSameAtWhateverHeightTheStockHasChangedLast)
{
    const MillingHost host({0, 0, 0}, {20, 20, 100}, 1, GetParam());
    host.engine->SetTarget(MakeTarget({4, 4, 0}, {16, 16, 90}), false);
    // The short tool leaves material standing above a slot, so the stock changes at one height
    // while what is over it stays.
    host.engine->SetTool(host.MakeEndMill(8, 5), 0);
    for (int i = 0; i < 12; ++i)
    {
        SCOPED_TRACE(i);
        const auto y = static_cast<float>(i * 7 % 20);
        const auto z = static_cast<float>(92 - i * 37 % 90);
        // The target reaches from x = 4 to 16. A cut that ends at x = 11 (i = 1) stops inside it,
        // and one that ends at 22 (i = 2) passes through.
        host.engine->Cut(host.At(-10, y, z), host.At(static_cast<float>(i * 11 % 40), y, z));
        ExpectSameAnew(*host.engine);
    }
    EXPECT_FALSE(host.engine->GetGougeList().empty());
}

TEST_P(Gouges, StayWhenTheHostHasNoNumberForThem)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
    MillGroove();
    // Comparisons with NaN are false, so a threshold like this would silently decide which gouges
    // count. Each way in has to refuse it.
    constexpr float kNone = std::numeric_limits<float>::quiet_NaN();
    Reports gouges;
    EXPECT_THROW(engine.SetGougeThreshold(kNone, -1), misc::qdException);
    EXPECT_THROW(engine.SetGougeThreshold(kNone, 0), misc::qdException);
    EXPECT_THROW(engine.SetDeviationOffset(kNone), misc::qdException);
    EXPECT_THROW(engine.GetGougeList(kNone, gouges), misc::qdException);
    EXPECT_THROW(engine.SetTargets({{engine.GetTarget(0), kNone}}, true, false), misc::qdException);
    // The refused calls must leave the old thresholds, offset and target in force, so the groove
    // is still found.
    EXPECT_EQ(engine.GetGougeList().size(), 1u);
    // Minus infinity is a number that can be compared, so it is accepted. No finite depth reaches
    // it, and the list is empty.
    engine.SetGougeThreshold(-std::numeric_limits<float>::infinity(), -1);
    EXPECT_TRUE(engine.GetGougeList().empty());
}

TEST_P(Gouges, CountFromOffsetAndThreshold)
{
    m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
    MillGroove();
    Reports gouges;
    // The groove is 2 deep, so it doesn't reach -3 but does reach -1.
    m_host.engine->GetGougeList(-3, gouges);
    EXPECT_TRUE(gouges.empty());
    m_host.engine->GetGougeList(-1, gouges);
    EXPECT_EQ(gouges.size(), 1u);
    m_host.engine->SetDeviationOffset(0.5f);
    // The list passed in still holds a gouge from the last call. One entry afterwards shows that
    // it is replaced and not added to.
    m_host.engine->GetGougeList(-1, gouges);
    ASSERT_EQ(gouges.size(), 1u);
    // An offset of 0.5 moves the deviation from -2 to -2.5 and the threshold from -1 to -1.5, so
    // the same gouges count as before.
    EXPECT_NEAR(gouges[0].deviation, -2.5, 0.01);
    EXPECT_EQ(m_host.engine->GetGougeThreshold(0), -1.5f);

    m_host.engine->SetMaxGougeExcessReportSize(0);
    // Zero means no reports at all, not an unlimited number.
    EXPECT_TRUE(m_host.engine->GetGougeList().empty());
    m_host.engine->SetMaxGougeExcessReportSize(1);
    EXPECT_EQ(m_host.engine->GetGougeList().size(), 1u);
    // There is one target with index 0, so index 1 must throw.
    EXPECT_NE(GetError([&] { m_host.engine->GetGougeThreshold(1); }), "nothing thrown");
    m_host.engine->ClearTargets();
    EXPECT_TRUE(m_host.engine->GetGougeList().empty());
}

TEST_P(Gouges, BelongToTheNearestOfSeveralTargets)
{
    // The tops are at 30 and 35 with a gap from x = 30 to 70. Facing to 30 just meets the first
    // and goes 5 into the second, while the groove at x = 50 falls into the gap and gouges
    // neither.
    const std::vector<VerifierUtil::TargetData> targets{
        {MakeTarget({0, 0, 0}, {30, 60, 30}), -0.1f, 0.1f}, {MakeTarget({70, 0, 0}, {100, 60, 35}), -0.1f, 0.1f}};
    m_host.engine->SetTargets(targets, true, true);
    MillGroove();
    const Reports gouges = m_host.engine->GetGougeList();
    ASSERT_EQ(gouges.size(), 1u);
    EXPECT_EQ(gouges[0].target, 1);
    EXPECT_NEAR(gouges[0].deviation, -5, 0.01);
    for (const auto& excess : m_host.engine->GetExcessList())
        EXPECT_TRUE(excess.x > 30 && excess.x < 70) << excess.x;
}

TEST_P(Gouges, CountFromTheThresholdOfEachTargetUntilTheCommonOneChanges)
{
    MillGroove();
    // The common threshold of -5 would hide the groove of depth 2. It is found only because the
    // target brings its own threshold of -1.
    m_host.engine->SetGougeThreshold(-5, -1);
    const auto target = MakeTarget({0, 0, 0}, {100, 60, 30});
    m_host.engine->SetTargets({{target, -1, 1}}, true, false);
    EXPECT_EQ(m_host.engine->GetGougeList().size(), 1u);

    misc::qdMemoryIOStream file;
    m_host.engine->SaveSimulation(file, nullptr);
    MillingHost other;
    file.SetPosition(0);
    other.engine->LoadSimulation(file, nullptr);
    // The target's own threshold has to be saved with the simulation, otherwise the loaded engine
    // would show no gouge.
    EXPECT_EQ(other.engine->GetGougeThreshold(0), -1);
    EXPECT_EQ(other.engine->GetGougeList().size(), 1u);

    // A common threshold that is set later replaces the target's own -1, and at -3 the groove no
    // longer counts.
    m_host.engine->SetGougeThreshold(-3, -1);
    EXPECT_TRUE(m_host.engine->GetGougeList().empty());
}

TEST_P(Gouges, AreMeasuredOnceForEachChange)
{
    // Counts how often the engine announces a computation of deviations and lets the test abort
    // one. The comparison adds 1 for that kind and 0 for others.
    class Counter : public qdKinetraVerifierProgressHandler
    {
    public:
        bool IsAborted() override { return isAborted; }
        void SetAborted(bool aborted) override { isAborted = aborted; }
        void SetCount(std::int32_t) override {}
        void SetPosition(std::int32_t) override {}
        void SetOperationKind(std::int32_t kind) override { computations += kind == Deviations; }

        std::atomic<bool> isAborted = false;
        int computations = 0;
    };
    Counter counter;
    MillGroove();
    m_host.engine->SetProgressHandler(&counter);
    m_host.engine->EnableZGouge(true);
    m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
    // Measures ahead of time. The two lists that follow must use this result, so the count stays
    // at 1.
    m_host.engine->CalculateGougeExcess();
    EXPECT_EQ(m_host.engine->GetGougeList().size(), 1u);
    m_host.engine->GetExcessList();
    EXPECT_EQ(counter.computations, 1);

    // A new cut makes the result out of date, so there is something to compute that can be
    // aborted.
    m_host.engine->Cut(m_host.At(20, -10, 28), m_host.At(20, 70, 28));
    counter.isAborted = true;
    m_host.engine->CalculateGougeExcess(); // ends quietly
    // Unlike the calculation, a query can't end quietly, because an incomplete list would look
    // like a valid answer.
    EXPECT_NE(GetError([&] { m_host.engine->GetGougeList(); }), "nothing thrown");
    counter.isAborted = false;
    // An aborted measurement must not pass for a finished one: once it may run again, both grooves
    // are found.
    EXPECT_EQ(m_host.engine->GetGougeList().size(), 2u);
}

TEST_P(Gouges, AreForgottenWithTheirTarget)
{
    // Picks the floor of the groove. The pick itself must succeed with or without a target, and
    // only the flag tells whether a deviation belongs to the place.
    const auto pick = [&]
    {
        bool hasDeviation = false;
        EXPECT_TRUE(m_host.engine->SelectSurfaceInfo3d({50, 30, 28}, nullptr, nullptr, nullptr, nullptr, nullptr,
            nullptr, nullptr, nullptr, nullptr, &hasDeviation, nullptr, 1));
        return hasDeviation;
    };
    m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 30}), true);
    MillGroove();
    // Has the deviations measured, so that the first pick finds one and the second would show a
    // leftover.
    m_host.engine->GetGougeList();
    EXPECT_TRUE(pick());
    m_host.engine->ClearTargets();
    EXPECT_FALSE(pick());
}

INSTANTIATE_TEST_SUITE_P(, Gouges, testing::Values(VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK));

/// No surface is left inside the target that could tell.
TEST(GougesRightThroughTheTarget, AreReportedByAllStocks)
{
    using Host = MillingHost;
    // The target is a plate from 10 to 14. The tips end below the stock, below the plate, on its
    // underside and 0.05 above that.
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const bool isPulledDown : {true, false})
            for (const float tip : {-1.0f, 3.0f, 10.0f, 10.05f}) // also just to the underside
            {
                SCOPED_TRACE(testing::Message() << model << ' ' << isPulledDown << ' ' << tip);
                Host host({0, 0, 0}, {60, 60, 40}, 1, model);
                host.engine->SetTarget(MakeTarget({10, 10, 10}, {50, 50, 14}), isPulledDown);
                host.engine->SetTool(host.MakeEndMill(80, 50), 4);
                // Faces the stock to the plate's top, so that no gouge exists before the drilling
                // starts.
                host.engine->Cut(host.At(30, -60, 14), host.At(30, 120, 14));
                EXPECT_TRUE(host.engine->GetGougeList().empty());
                host.engine->SetTool(host.MakeEndMill(10, 50), 5);
                host.engine->Cut(host.At(30, 30, 50), host.At(30, 30, 13)); // is deeper later
                EXPECT_EQ(host.engine->GetGougeList().size(), 1u);
                host.engine->Cut(host.At(30, 30, 50), host.At(30, 30, tip));
                const Reports gouges = host.engine->GetGougeList();
                ASSERT_EQ(gouges.size(), 1u);
                // Inside a plate 4 thick no point is more than 2 from its top or underside, so
                // -1.9 is asked for and not the full thickness.
                EXPECT_LT(gouges[0].deviation, -1.9f);
                EXPECT_EQ(gouges[0].toolId, 5);
                host.engine->SetTool(host.MakeEndMill(80, 50), 5);
                host.engine->Cut(host.At(30, -60, tip), host.At(30, 120, tip)); // nothing is left of it
                EXPECT_EQ(host.engine->GetGougeList().size(), 1u);
            }
}

TEST(GougesRightThroughTheTarget, AreAsDeepBelowUndercuts)
{
    MillingHost host({0, 0, 0}, {60, 60, 40}, 1, VerifierUtil::QDV_FM_FIELD);
    auto target = MakeTarget({10, 10, 5}, {50, 50, 15});
    // The gap between 15 and 20 makes an undercut within one mesh. Pulled down, it counts as
    // inside the target.
    target->Merge(cadcam::MakeBox<float>({10, 10, 20}, {50, 50, 30}));
    host.engine->SetTarget(target, true);
    host.engine->EnableZGouge(true);
    host.engine->SetTool(host.MakeEndMill(10, 80), 5);
    for (const float tip : {10.0f, -1.0f})
    {
        host.engine->Cut(host.At(30, 30, 60), host.At(30, 30, tip));
        const Reports gouges = host.engine->GetGougeList();
        ASSERT_EQ(gouges.size(), 1u);
        // Depth counts from the upper top at 30: tip 10 gives -20. Tip -1 gives -30 and not -31,
        // since the stock ends at 0.
        EXPECT_NEAR(gouges[0].deviation, std::max(tip, 0.0f) - 30, 0.01);
    }
}

TEST(GougesRightThroughTheTarget, BelongToTheToolThatHasTakenTheMaterial)
{
    using Host = MillingHost;
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const bool asksBetween : {false, true})
        {
            SCOPED_TRACE(testing::Message() << model << ' ' << asksBetween);
            Host host({0, 0, 0}, {60, 60, 20}, 1, model);
            host.engine->SetTarget(MakeTarget({10, 10, 0}, {50, 50, 15}), true);
            host.engine->SetTool(host.MakeEndMill(10, 50), 5);
            host.engine->Cut(host.At(30, 30, 50), host.At(30, 30, -1));
            // The list is asked for only if asksBetween is set, as the query itself would change
            // what is tested.
            EXPECT_TRUE(!asksBetween || host.engine->GetGougeList().size() == 1);
            host.engine->SetTool(host.MakeEndMill(8, 50), 6);
            host.engine->Cut(host.At(30, 30, 50), host.At(30, 30, -2)); // deeper, but only through air
            const Reports gouges = host.engine->GetGougeList();
            ASSERT_EQ(gouges.size(), 1u);
            EXPECT_EQ(gouges[0].toolId, 5);

            misc::qdMemoryIOStream file;
            host.engine->SaveSimulation(file, nullptr);
            file.SetPosition(0);
            const Host later;
            later.engine->LoadSimulation(file, nullptr);
            const Reports laterGouges = later.engine->GetGougeList();
            ASSERT_EQ(laterGouges.size(), 1u);
            // The tool must also survive saving, since the loaded engine can't see from the hole
            // which of the two cuts made it.
            EXPECT_EQ(laterGouges[0].toolId, 5);
        }
}

/// Whatever is gone between two heights, its ends lie on the surface of one of the bodies.
TEST(GougesRightThroughTheTarget, AreReportedWhereSeparateBodiesOverlap)
{
    using Host = MillingHost;
    const auto lower = MakeTarget({10, 10, 0}, {50, 50, 20});
    const auto upper = MakeTarget({10, 10, 10}, {50, 50, 30});
    // Each case removes the band from low to high and nothing above it. The last one gives the
    // same body twice, so that all its surfaces coincide.
    const struct
    {
        const char* name;
        std::vector<VerifierUtil::TargetData> targets;
        float low;
        float high;
    } cases[] = {{"what both have", {{lower}, {upper}}, 10, 20}, {"all", {{lower}, {upper}}, 0, 30},
        {"all of equal ones", {{lower}, {lower}}, 0, 20}};
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const auto& c : cases)
        {
            SCOPED_TRACE(testing::Message() << model << ' ' << c.name);
            Host host({0, 0, 0}, {60, 60, 30}, 1, model);
            host.engine->SetTargets(c.targets, false, true);
            // The flute is exactly as high as the band, so its ends meet the surfaces of the
            // bodies.
            host.engine->SetTool(host.MakeEndMill(100, c.high - c.low, c.high - c.low, 2, 60, 2), 5);
            host.engine->Cut(host.At(30, -60, c.low), host.At(30, 120, c.low));
            const Reports gouges = host.engine->GetGougeList();
            ASSERT_FALSE(gouges.empty());
            // The band from 10 to 20 has its middle 5 away from both ends, hence -4.9. The minimum
            // needs a list that isn't empty, which is checked before.
            EXPECT_LT(std::ranges::min(gouges, {}, &VerifierUtil::GougeReport::deviation).deviation, -4.9f);
        }
}

TEST(GougesRightThroughTheTarget, CountFromTheThresholdOfTheNearestBody)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {60, 60, 30}, 1, model);
        // Only the upper body has a threshold of its own, -8. If it were applied to the band from
        // 0 to 10, which lies in the lower body alone, the gouge could be lost.
        host.engine->SetTargets(
            {{MakeTarget({10, 10, 0}, {50, 50, 20})}, {MakeTarget({10, 10, 10}, {50, 50, 30}), -8}}, false, true);
        host.engine->SetTool(host.MakeEndMill(100, 10, 10, 2, 60, 2), 5);
        host.engine->Cut(host.At(30, -60, 0), host.At(30, 120, 0)); // below the one that may have deep gouges
        const Reports gouges = host.engine->GetGougeList();
        ASSERT_FALSE(gouges.empty()) << model;
        EXPECT_EQ(gouges[0].target, 0);
    }
}

TEST(GougesOfSeveralEngines, CountFromTheTargetOfTheOneThatHasTheMaterial)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    host.engine->Cut(host.At(30, -10, -1), host.At(30, 50, -1)); // parts it
    host.engine->SetTarget(MakeTarget({0, 0, 0}, {60, 40, 15}), false);
    const MillingHost other;
    // The point lies in the part right of the cut at x = 30, and that part goes to the other
    // engine.
    host.engine->SplitOffClampedChunks({{50, 20, 10}}, 1, *other.engine);
    other.engine->SetTarget(MakeTarget({0, 0, 0}, {60, 40, 18}), false);
    // Looks only at x above 30, where the part that changes engines lies, and gives 0 if nothing
    // is in excess there.
    const auto getLargestExcess = [](qdKinetraVerifier& engine)
    {
        float largest = 0;
        for (const auto& excess : engine.GetExcessList())
            largest = std::max(largest, excess.x > 30 ? excess.deviation : 0);
        return largest;
    };
    // The same material at height 20 has 20 - 18 = 2 of excess here and, once merged back, 20 - 15
    // = 5 against the host's target.
    EXPECT_NEAR(getLargestExcess(*other.engine), 2, 0.01);
    host.engine->MergeChunksAfterSplit(*other.engine);
    EXPECT_NEAR(getLargestExcess(*host.engine), 5, 0.01);
}

TEST(GougesOfSeveralEngines, NameNoMoveThatOnlyTheOtherHas)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTarget(MakeTarget({0, 0, 0}, {60, 40, 20}), false);
    host.engine->SetTool(host.MakeEndMill(10, 40), 0);
    const auto cut = [&](qdKinetraVerifier& engine, float moveId, float x, float z)
    {
        engine.SetMoveID(moveId);
        engine.Cut(host.At(x, -10, z), host.At(x, 50, z));
    };
    cut(*host.engine, 1, 30, -1); // parts it
    const MillingHost other;
    host.engine->SplitOffClampedChunks({{50, 20, 10}}, 1, *other.engine);
    cut(*other.engine, 2, 50, 19);
    // This cut runs along the stock's top at 20 and removes nothing. It gives the host a later
    // move of its own, which must not be taken for the one from the other engine.
    cut(*host.engine, 3, 10, 20);
    host.engine->MergeChunksAfterSplit(*other.engine);
    // The key tells whether a gouge lies right of x = 40. The parting cut at 30 belongs to move 1,
    // which the host knows, and the groove at 50 to move 2, which it doesn't, so that one gets -1.
    std::map<bool, int> moves;
    for (const VerifierUtil::GougeReport& gouge : host.engine->GetGougeList())
        moves[gouge.x > 40] = gouge.move;
    EXPECT_EQ(moves, (std::map<bool, int>{{false, 1}, {true, -1}}));
}

TEST(GougesOfBoards, FollowTheSettingThatTellsInsideFromOutside)
{
    MillingHost host{{0, 0, 0}, {20, 20, 20}, 1, VerifierUtil::QDV_FM_EXTFIELD};
    host.engine->SetTarget(MakeTarget({0, 0, 0}, {20, 20, 20}), true);
    host.engine->SetTool(host.MakeEndMill(6, 40), 0);
    host.engine->Cut(host.At(-10, 10, 17), host.At(30, 10, 17));
    EXPECT_EQ(host.engine->GetGougeList().size(), 1u);
    {
        // The switch holds for this block only. The gouge is gone within it and back after it, so
        // a changed setting must also renew results that were already measured.
        const Switched isUnsigned(*host.engine, "UseGECalculationMode", "4");
        EXPECT_TRUE(host.engine->GetGougeList().empty());
    }
    EXPECT_EQ(host.engine->GetGougeList().size(), 1u);
}

class GougesFromAbove : public testing::Test
{
protected:
    MillingHost m_host{{0, 0, 0}, {100, 60, 40}, 1};
};

TEST_F(GougesFromAbove, AreAsDeepAsWhatIsGoneAboveAnUnderside)
{
    const auto plate = MakeTarget({0, 0, 20}, {100, 60, 30});
    m_host.engine->SetTool(m_host.MakeEndMill(40, 40), 0);
    // The remaining surface at 19.95 is only 0.05 from the plate's underside. Measured to the
    // nearest face it would hardly count, but from the top at 30 it is 10.05 deep.
    m_host.engine->Cut(m_host.At(50, -30, 19.95f), m_host.At(50, 90, 19.95f)); // right through the plate
    m_host.engine->SetTarget(plate, true);
    const Reports gouges = m_host.engine->GetGougeList();
    ASSERT_EQ(gouges.size(), 1u);
    EXPECT_NEAR(gouges[0].deviation, -10.05, 0.01);
}

TEST_F(GougesFromAbove, ArentPickedOnTheUnderside)
{
    m_host.engine->SetTarget(MakeTarget({0, 0, 0}, {100, 60, 40}), true);
    float deviation = 0;
    // Starts as true, so the check below proves that the call has cleared it.
    bool hasDeviation = true;
    EXPECT_TRUE(m_host.engine->SelectSurfaceInfo3d({50, 30, 0}, nullptr, nullptr, nullptr, &deviation, nullptr, nullptr,
        nullptr, nullptr, nullptr, &hasDeviation, nullptr, 1));
    EXPECT_EQ(deviation, 0);
    EXPECT_FALSE(hasDeviation);
}

/// Two cones that share their rim. Below it a tool from above could only leave an upright wall.
TEST_F(GougesFromAbove, DontCountFromUndersidesHoweverManyThereAre)
{
    constexpr std::uint32_t kSides = 60;
    // Points 0 and 1 are the upper and lower tips, and the rim starts at 2. The next index wraps,
    // so the last side (i = 59) closes with point 2.
    std::vector<Point> points{{50, 30, 38}, {50, 30, 2}};
    std::vector<cadcam::Corners> triangles;
    for (std::uint32_t i = 0; i < kSides; ++i)
    {
        const float angle = 2 * std::numbers::pi_v<float> * static_cast<float>(i) / kSides;
        points.push_back({50 + 20 * std::cos(angle), 30 + 20 * std::sin(angle), 20});
        const std::uint32_t next = 2 + (i + 1) % kSides;
        // The two triangles of a side run along the rim in opposite directions, so that both face
        // outwards.
        triangles.insert(triangles.end(), {{2 + i, next, 0}, {next, 2 + i, 1}});
    }
    m_host.engine->SetTool(m_host.MakeEndMill(200, 40), 0);
    m_host.engine->Cut(m_host.At(50, -10, 12), m_host.At(50, 70, 12));
    m_host.engine->SetTarget(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeMesh(points, triangles)), true);
    const Reports gouges = m_host.engine->GetGougeList();
    ASSERT_EQ(gouges.size(), 1u);
    const float toTop = 520 / std::hypot(20.0f, 18.0f);
    EXPECT_NEAR(gouges[0].deviation, -toTop, 0.05);
}

TEST_F(GougesFromAbove, AreFoundAtTheEndOfAnOpenTarget)
{
    // A single layer without sides or underside, whose edges lie exactly above those of the stock.
    // The places at the rim must still count as inside, 2 below the surface.
    const auto surface = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(
        cadcam::MakeMesh<float>({{0, 0, 30}, {100, 0, 30}, {100, 60, 30}, {0, 60, 30}}, {{0, 1, 2}, {0, 2, 3}}));
    m_host.engine->SetTool(m_host.MakeEndMill(200, 40), 0);
    m_host.engine->Cut(m_host.At(50, -10, 28), m_host.At(50, 70, 28));
    m_host.engine->SetTarget(surface, true);
    EXPECT_TRUE(m_host.engine->GetExcessList().empty());
    EXPECT_EQ(m_host.engine->GetGougeList().size(), 1u);
}

TEST_F(GougesFromAbove, LeaveTheirTargetsInFilesWhenASettingWantsThem)
{
    const TemporaryFolder folder;
    const Switched files(*m_host.engine, "PullDownMeshWriteDebugSTL");
    // Taking the parent of the path removes its final separator, so the setting has to work for a
    // folder given without one.
    const std::filesystem::path withoutSlash = std::filesystem::path(folder.File("")).parent_path();
    const Switched location(*m_host.engine, "LogFilesLocation", misc::qdstring(withoutSlash.string()));
    m_host.engine->SetTarget(MakeTarget({0, 0, 20}, {100, 60, 30}), true);
    m_host.engine->GetGougeList();
    // A binary STL file has 80 bytes of header and a 4 byte count, then 50 bytes for each
    // triangle.
    constexpr std::size_t kHeader = 84;
    constexpr std::size_t kFacet = 50;
    EXPECT_EQ(LoadBytes(folder.File("PullDownMesh_0_Initial.stl")).size(), kHeader + 12 * kFacet);
    EXPECT_EQ(LoadBytes(folder.File("PullDownMesh_3_Result_Curtains.stl")).size(), kHeader);
    // The box has 12 triangles. Its underside with 2 of them is left out of the result, which
    // leaves 10, and upright sides need no curtains.
    EXPECT_EQ(LoadBytes(folder.File("PullDownMesh_5_Complete_Qd_Mesh.stl")).size(), kHeader + 10 * kFacet);
}

TEST_F(GougesFromAbove, NeedTargetsWithTriangles)
{
    // An empty mesh is accepted as a target. The error comes only when a list is asked for and
    // there is nothing to measure against.
    m_host.engine->SetTarget(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(m_host.kMetric), true);
    EXPECT_EQ(GetError([&] { m_host.engine->GetGougeList(); }), "The targets have no triangles!");
}
} // namespace
