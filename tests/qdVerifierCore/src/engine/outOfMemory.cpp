#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/Move.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"

#include <gtest/gtest.h>

#include <malloc.h>

#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <new>
#include <utility>

namespace
{
thread_local std::int64_t requestsUntilFailure = 0; ///< for memory; below 1 none fails
} // namespace

// The compiler would take them for a mismatched pair wherever it inlines only one of them.
__attribute__((noinline)) void* operator new(std::size_t size)
{
    void* const memory = --requestsUntilFailure == 0 ? nullptr : std::malloc(size);
    return memory ? memory : throw std::bad_alloc();
}
__attribute__((noinline)) void operator delete(void* memory) noexcept
{
    if (memory)
        std::memset(memory, 0xdd, malloc_usable_size(memory)); // shows who still uses it
    std::free(memory);
}
__attribute__((noinline)) void operator delete(void* memory, std::size_t) noexcept
{
    operator delete(memory);
}

namespace
{
using namespace Verifier;

/// Lets requests for memory fail, a later one each time, until the call needs no more. Hosts only know the engine's own
/// exceptions. The process would end if a request failed in a function that the compiler takes for one that never
/// throws.
void CallWithoutMemory(
    const std::function<void(qdvRecordedEngine&)>& prepare, const std::function<void(qdvRecordedEngine&)>& call)
{
    bool hasFailed = true;
    for (std::int64_t request = 1; hasFailed; request += 1 + request / 64)
    {
        qdvRecordedEngine engine;
        prepare(engine);
        requestsUntilFailure = request;
        try
        {
            call(engine);
        }
        catch (const misc::qdException&)
        {
        }
        hasFailed = std::exchange(requestsUntilFailure, 0) <= 0;
    }
}

TEST(OutOfMemory, ReachesTheHostFromCutsAndMeshes)
{
    const auto leaning = MATH::Quaternion<float>::FromDirection({0.3f, 0.1f, 1});
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const auto prepare = [&](qdvRecordedEngine& engine)
        {
            engine.ForceDataModel(model);
            engine.SetPrecision(1);
            engine.SetStockCube({0, 0, 0}, {8, 8, 8}, {}, {});
            engine.SetTool(Programs::Mill().Arc({0, 2}, {2, 2}, false).Line({2, 20}).Line({0, 20}).Make(), 0);
            engine.EnableVolumeTracking(true);
        };
        const auto cut = [&](qdvRecordedEngine& engine)
        {
            engine.Cut({{2, 3, 5}, leaning}, {{7, 3, 6}, leaning});
            engine.Cut({{7, 3, 6}, leaning}, {{3, 6, 6}, {}});
            engine.CircularSweepCut({{3, 6, 6}, {}}, 200, {4, 4, 6}, {0, 0, 1}, 0, 0);
        };
        CallWithoutMemory(prepare, cut);
        CallWithoutMemory(prepare,
            [&](qdvRecordedEngine& engine)
            {
                try
                {
                    cut(engine);
                }
                catch (const misc::qdException&)
                {
                    const std::int64_t requests = std::exchange(requestsUntilFailure, 0);
                    cut(engine); // the host may go on
                    requestsUntilFailure = requests;
                }
            });
        const auto prepareMesh = [&](qdvRecordedEngine& engine)
        {
            prepare(engine);
            cut(engine);
        };
        CallWithoutMemory(prepareMesh, [](qdvRecordedEngine& engine) { engine.GetMesh(nullptr, 0, false); });
    }
}

/// A call that returns has cut, and a refused cut can be undone.
TEST(OutOfMemory, LeavesNoCutHalfDone)
{
    const MATH::Frame<float> start{{0, 0, 1}, {}};
    const MATH::Frame<float> end{{4, 0, 1}, {}};
    for (const auto spindle : {VerifierUtil::TURNING_SPINDLE_OFF, VerifierUtil::TURNING_SPINDLE_ON})
    {
        const auto prepare = [&](qdvRecordedEngine& engine)
        {
            engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
            engine.SetPrecision(1);
            engine.SetStockCylinder(8, 4, {0, 0, 0}, {1, 0, 0}, {}, {});
            engine.SetTurningSpindleMode(spindle);
            engine.SetTool(
                misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(measures::qdMeasurable::Units::Metric), 0);
        };
        qdvRecordedEngine done;
        prepare(done);
        const float full = done.GetCurrentStockVolume();
        done.Cut(start, end);
        const float cut = done.GetCurrentStockVolume();
        ASSERT_LT(cut, full);
        CallWithoutMemory(prepare,
            [&](qdvRecordedEngine& engine)
            {
                bool isDone = true;
                try
                {
                    engine.Cut(start, end);
                }
                catch (const misc::qdException&)
                {
                    isDone = false;
                }
                const std::int64_t requests = std::exchange(requestsUntilFailure, 0);
                if (!isDone)
                    engine.ResimulateStock();
                EXPECT_EQ(engine.GetCurrentStockVolume(), isDone ? cut : full);
                requestsUntilFailure = requests;
            });
    }
}

/// The end of a move is cut when somebody looks at the stock.
TEST(OutOfMemory, LosesNoEndOfAMove)
{
    const auto prepare = [](qdvRecordedEngine& engine)
    {
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(1);
        engine.SetStockCube({0, 0, 0}, {20, 20, 20}, {}, {});
        engine.SetTool(Programs::Mill().Arc({0, 6}, {6, 6}, false).Line({6, 40}).Line({0, 40}).Make(), 0);
        engine.Cut({{0, 10, 10}, {}}, {{10, 10, 10}, {}});
    };
    qdvRecordedEngine untroubled;
    prepare(untroubled);
    const float cut = untroubled.GetCurrentStockVolume();
    CallWithoutMemory(prepare,
        [&](qdvRecordedEngine& engine)
        {
            try
            {
                engine.GetCurrentStockVolume();
            }
            catch (const misc::qdException&)
            {
                const std::int64_t requests = std::exchange(requestsUntilFailure, 0);
                EXPECT_EQ(engine.GetCurrentStockVolume(), cut);
                requestsUntilFailure = requests;
            }
        });
}

TEST(OutOfMemory, LosesNoRestorePoint)
{
    misc::qdstring first;
    const auto prepare = [&](qdvRecordedEngine& engine)
    {
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetStockCube({0, 0, 0}, {8, 8, 8}, {}, {});
        engine.SetTool(Programs::Mill().Line({2, 0}).Line({2, 20}).Line({0, 20}).Make(), 0);
        first = engine.GetExperimentalMethods().CreateRestorePoint();
        engine.Cut({{-5, 4, 5}, {}}, {{15, 4, 5}, {}});
    };
    CallWithoutMemory(prepare,
        [&](qdvRecordedEngine& engine)
        {
            auto& methods = engine.GetExperimentalMethods();
            const float cut = engine.GetCurrentStockVolume();
            try
            {
                methods.CreateRestorePoint();
            }
            catch (const misc::qdException&)
            {
                const std::int64_t requests = std::exchange(requestsUntilFailure, 0);
                const misc::qdstring second = methods.CreateRestorePoint();
                methods.Restore(first);
                EXPECT_EQ(engine.GetCurrentStockVolume(), 512);
                methods.Restore(second);
                EXPECT_EQ(engine.GetCurrentStockVolume(), cut);
                requestsUntilFailure = requests;
            }
        });
}

/// A stock has several boards: one that fails would leave it halfway.
TEST(OutOfMemory, DoesntKeepNailsFromGoingBack)
{
    const qdvListSurface::Scaling axis{10, 1, 9, 0};
    qdvListSurface board(2);
    board.Initialize(axis, axis, 0, 10);
    board.FillBox({{0, 0, 0}, {10, 10, 10}});
    const auto cut = [&board](std::size_t first)
    {
        for (std::size_t nail = first; nail < first + 50; ++nail)
            NailOps::SubtractDefault(board.GetNailForChange(nail), 2, 4);
    };
    cut(0);
    board.CreateRestorePoint(1);
    cut(20);
    board.CreateRestorePoint(2);
    cut(40);
    requestsUntilFailure = 1;
    EXPECT_NO_THROW(board.Restore(1));
    requestsUntilFailure = 0;
    for (std::size_t nail = 0; nail < board.GetNailCount(); ++nail)
        EXPECT_EQ(board.GetNail(nail).size(), nail < 50 ? 4u : 2u) << nail;
}
} // namespace
