/*
 * Lets callbacks trouble the engine that calls them: they try to change it, throw, stop it, ask
 * for its mesh or use it while it is destroyed. A test sets up a MillingHost, installs its
 * handler, starts a simulation, a rendering or a new stock, and then checks what the volumes, the
 * gouges or the handler's counters show. The engine gets plain pointers to objects on the test's
 * stack, so a progress handler is taken off with SetProgressHandler(nullptr) once its work is
 * done.
 */
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/meshes/MeshTesting.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <atomic>
#include <vector>

/// What the host's own code may do while the engine calls it.
namespace
{
/// Tries to start anew in the middle of every call, as a window does whose buttons still work.
class Meddler : public qdKinetraVerifierProgressHandler,
                public VerifierUtil::qdvAbstractRenderer,
                public VerifierUtil::qdRawNailAccess::Callback
{
public:
    explicit Meddler(qdKinetraVerifier& engine) : m_engine(engine) {}

    bool IsAborted() override { return false; }
    void SetCount(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}
    void SetPosition(std::int32_t) override { Meddle(); }

    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override { Meddle(); }

    void ReceiveNails(std::span<const VerifierUtil::qdRawNailAccess::Nail>) override { Meddle(); }

    /// Returns how often it was called since the last question.
    int TakeCount() { return std::exchange(m_count, 0); }

private:
    void Meddle()
    {
        // Counts first, so that TakeCount can prove that the checks below have run; a callback
        // that never came would otherwise pass unnoticed.
        ++m_count;
        EXPECT_THROW(m_engine.Reset(), misc::qdException);
        EXPECT_THROW(m_engine.ResetToInitialStock(), misc::qdException);
        EXPECT_THROW(m_engine.SetStockCube({0, 0, 0}, {9, 9, 9}, {}, {}), misc::qdException);
        EXPECT_THROW(m_engine.Cut(MillingHost::At(0, 0, 0), MillingHost::At(9, 0, 0)), misc::qdException);
        EXPECT_GT(m_engine.GetInitialStockVolume(), 0);
    }

    qdKinetraVerifier& m_engine;
    int m_count = 0;
};

TEST(Handlers, CannotChangeTheEngineInTheMiddleOfACall)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    // TakeFall gives the volume lost since it was last asked: both cuts below yield 3000, not 3000
    // and then 6000. This call sets the starting point.
    host.TakeFall();
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 1);
    Meddler meddler(*host.engine);

    host.engine->SetProgressHandler(&meddler);
    // All twenty moves are the same, so just the first removes material, yet twenty results must
    // come. From x = -10 to 70 the mill passes both ends of the block and cuts a slot 60 long, 10
    // wide and 20 - 15 = 5 deep, which is 3000.
    for (int i = 0; i < 20; ++i)
        host.engine->BufferedCut(MillingHost::At(-10, 20, 15), MillingHost::At(70, 20, 15));
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    host.engine->SetProgressHandler(nullptr);
    EXPECT_GT(meddler.TakeCount(), 0);
    EXPECT_EQ(results.size(), 20u);
    EXPECT_NEAR(host.TakeFall(), 60 * 10 * 5, 200);

    host.engine->Render(&meddler);
    EXPECT_GT(meddler.TakeCount(), 0);

    host.engine->GetExperimentalMethods().SetNailCallback(&meddler, nullptr, nullptr, 1);
    host.engine->Cut(MillingHost::At(-10, 20, 10), MillingHost::At(70, 20, 10));
    EXPECT_GT(meddler.TakeCount(), 0);
    EXPECT_NEAR(host.TakeFall(), 60 * 10 * 5, 200);
}

TEST(Handlers, AreToldWhatMovesWithoutMemoryHaveCut)
{
    class Glutton : public Meddler
    {
        using Meddler::Meddler;
        // Does not meddle here: positions up to 30 pass, and the next higher one fails as if
        // memory had run out.
        void SetPosition(std::int32_t position) override
        {
            if (position > 30)
                throw std::bad_alloc();
        }
    };
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const Switched oneThread(*host.engine, "ParallelSolidThreadCount"); // several would have come differently far
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 1);
    // The uncut stock is its own target, so there is no gouge yet, and whatever the moves remove
    // becomes one.
    host.engine->SetTarget(host.engine->GetMesh(nullptr, 0, false), false);
    EXPECT_TRUE(host.engine->GetGougeList().empty());
    host.TakeFall();
    Glutton glutton(*host.engine);
    host.engine->SetProgressHandler(&glutton);
    // The steps of length 1 form one line. The first also frees half the mill's circle, about 39 *
    // 5 = 196, and every step adds 1 * 10 * 5 = 50, so a fall of more than 300 means that about
    // three steps or more were kept.
    for (float x = 0; x < 60; ++x)
        host.engine->BufferedCut(MillingHost::At(x, 20, 15), MillingHost::At(x + 1, 20, 15));
    try
    {
        std::vector<VerifierUtil::VerificationResult> results;
        host.engine->SimulateBufferedCuts(results);
        ADD_FAILURE() << "nothing thrown";
    }
    catch (const misc::qdException& exception)
    {
        EXPECT_EQ(exception.GetMessage(), L"Out of memory.");
        ASSERT_EQ(exception.GetNestedExceptions().size(), 1u);
        EXPECT_EQ(exception.GetNestedExceptions().front().second,
            L"The stock keeps what was cut. Call ResimulateStock to undo that.");
    }
    host.engine->SetProgressHandler(nullptr);
    EXPECT_NEAR(host.engine->GetCurrentStockVolume(), cadcam::GetVolume(*host.engine->GetMesh(nullptr, 0, false)), 20);
    EXPECT_GT(host.TakeFall(), 300);
    EXPECT_EQ(host.engine->GetGougeList().size(), 1u);
    host.engine->ResimulateStock();
    host.TakeFall();
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), host.engine->GetInitialStockVolume());
}

/// A user who waits for some questions before he stops the work.
class PatientUser : public ImpatientUser
{
public:
    explicit PatientUser(int patience) : m_patience(patience) {}
    // Counts before it compares: with a patience of 50, questions 1 to 50 get false and question
    // 51 stops the work. The counter is atomic, so questions from several threads are all counted.
    bool IsAborted() override { return ++questionCount > m_patience; }

    std::atomic<int> questionCount = 0;

private:
    const int m_patience;
};

/// A board may take seconds, and so may its repair.
TEST(Handlers, StopNewStocksInTheMiddleOfABoard)
{
    constexpr int kFewest = 100; // the three boards have some more rows
    const auto body = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {60, 40, 20}));
    body->GetPoints().back().z = 15; // boxes are no work
    const MillingHost host({0, 0, 0}, {1, 1, 1}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetCheckStock(true);
    // Only a patience of 1000 outlasts the work; 100 and 50 stop it. The host had a stock of 1 * 1
    // * 1 before, so a false HasStock also shows that the old stock does not stay after a stop.
    for (const int patience : {10 * kFewest, kFewest, kFewest / 2})
    {
        PatientUser user(patience);
        host.engine->SetProgressHandler(&user);
        host.engine->SetMesh(body, -1, {}, {});
        host.engine->SetProgressHandler(nullptr);
        EXPECT_EQ(host.engine->HasStock(), patience > kFewest);
        EXPECT_GE(user.questionCount, std::min(patience, kFewest));
    }
}

TEST(Handlers, StopNewStocksAndTheirRefinement)
{
    MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(8), 1);
    host.engine->Cut(MillingHost::At(10, 20, 15), MillingHost::At(50, 20, 15));
    ImpatientUser user;
    host.engine->SetProgressHandler(&user);
    // An interrupted Refine throws, but an interrupted SetStockCylinder returns as usual and
    // leaves no stock, so its callers have to ask HasStock.
    EXPECT_THROW(host.engine->Refine({{{0, 0, 0}, {60, 40, 20}, 4, 0}}), misc::qdException);
    host.engine->SetStockCylinder(20, 10, {0, 0, 0}, {0, 0, 1}, {}, {});
    EXPECT_FALSE(host.engine->HasStock());
    host.engine->SetProgressHandler(nullptr);
}

TEST(Handlers, MayCallAnEngineThatGoes)
{
    class Guest : public VerifierUtil::qdvMoveFinishedHandler
    {
    public:
        void OnMoveFinished() override {}
        // Runs while the engine is being destroyed, and the engine must still answer and take
        // orders then. The guest even unregisters itself during the very call.
        void OnEngineDestroyed() override
        {
            hadStock = engine->HasStock();
            engine->StopRecord();
            engine->Reset();
            engine->UnregisterMoveFinishedHandler(this);
        }

        qdKinetraVerifier* engine = nullptr;
        bool hadStock = false;
    };
    Guest guest;
    {
        const MillingHost host;
        guest.engine = host.engine.get();
        host.engine->RegisterMoveFinishedHandler(&guest);
    }
    EXPECT_TRUE(guest.hadStock);
}

/// Shows the stock in the middle of its simulation.
class Spectator : public qdKinetraVerifierProgressHandler
{
public:
    explicit Spectator(qdKinetraVerifier& engine) : m_engine(engine) {}

    bool IsAborted() override { return false; }
    void SetCount(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}
    void SetPosition(std::int32_t) override
    {
        // GetMesh may report progress to this same handler; without the flag, SetPosition would
        // then call GetMesh again and again.
        if (std::exchange(m_isLooking, true))
            return;
        meshCount += m_engine.GetMesh(nullptr, 0, false)->GetTrianglesCount() > 0;
        m_isLooking = false;
    }

    int meshCount = 0;

private:
    qdKinetraVerifier& m_engine;
    bool m_isLooking = false;
};

TEST(Handlers, SeeTheStockWhileSeveralThreadsCut)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        float volumes[2] = {};
        for (const bool isWatched : {false, true})
        {
            MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, model);
            const Switched threads(*host.engine, "ParallelSolidThreadCount", "4");
            Spectator spectator(*host.engine);
            host.engine->EnableVolumeTracking(false); // needs a single thread
            host.engine->SetTool(MillingHost::MakeBallMill(8), 1);
            host.engine->SetProgressHandler(isWatched ? &spectator : nullptr);
            for (int i = 0; i < 1500; ++i)
            {
                // The lines creep over the block's width of 40 while the height repeats every 300
                // moves: move 750 runs at y = 20 and z = 12 + 0.01 * 150 = 13.5.
                const float y = 40.0f * static_cast<float>(i) / 1500;
                const float z = 12 + 0.01f * static_cast<float>(i % 300);
                host.engine->BufferedCut(MillingHost::At(-10, y, z), MillingHost::At(70, y, z));
            }
            std::vector<VerifierUtil::VerificationResult> results;
            host.engine->SimulateBufferedCuts(results);
            host.engine->SetProgressHandler(nullptr);
            EXPECT_EQ(spectator.meshCount > 0, isWatched);
            volumes[isWatched] = host.engine->GetCurrentStockVolume();
        }
        // Has to be exactly equal: neither the looking nor the order in which four threads finish
        // may change the stock.
        EXPECT_EQ(volumes[0], volumes[1]);
    }
}
} // namespace
