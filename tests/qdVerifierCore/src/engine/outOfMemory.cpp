/*
 * Makes one chosen request for memory fail by replacing the global `operator new`, and checks that
 * the engine then throws its own exception and can go on. A test sets `requestsUntilFailure` to n;
 * requests outside `AsHost` count it down, the one that reaches 0 fails, and later ones succeed
 * again. Short calls go through `CallWithoutMemory`, which tries later and later requests, each
 * with a new engine. The long milling job runs once with a `PlaceFinder` that numbers the requests
 * from new places, and then `DoAll` repeats it with a failure at each number.
 */
#include "foundation/AtEnd.h"
#include "foundation/qdFinishing.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "settings/qdDebugSettings.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/qdVerifierCore/src/engine/programs/Move.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"

#include <gtest/gtest.h>

#include <malloc.h>

#include <atomic>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <functional>
#include <new>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace
{
/// For memory, by any thread; below 1 none fails.
std::atomic<std::int64_t> requestsUntilFailure = 0;

/// What the host requests itself neither fails nor counts.
thread_local bool isHost = false;

// Returns by value, so a copy of the result is made while the flag is still up and isn't counted
// either. The flag goes down to false, not back to what it was, so these calls mustn't be nested.
template <class Work>
auto AsHost(const Work& work)
{
    isHost = true;
    const misc::AtEnd end([] { isHost = false; });
    return work();
}

/// Finds the places in the code that request memory.
class PlaceFinder
{
public:
    using Places = std::set<const void*>;

    /// Adds those that aren't known yet.
    explicit PlaceFinder(Places& places) : m_places(places) { s_current = this; }
    // Doesn't bring back an earlier finder, so a thread can have only one at a time.
    ~PlaceFinder() { s_current = nullptr; }
    PlaceFinder& operator=(PlaceFinder&&) = delete;

    // Called by `operator new` before it decides about failing. The number noted here is therefore
    // the value of `requestsUntilFailure` that makes the same request fail in a later run, if both
    // counts begin at the same moment.
    static void Note(const void* caller)
    {
        // Growing the set and the vector below requests memory, too, and comes back here. The host
        // flag ends that recursion and keeps these requests out of the count.
        PlaceFinder* const finder = isHost ? nullptr : s_current;
        if (!finder)
            return;
        ++finder->m_count;
        AsHost(
            [&]
            {
                // Only the first request from a place gets a number: if one place requests at 1
                // and 2 and another at 3, the list is 1, 3.
                if (finder->m_places.insert(caller).second)
                    finder->m_requests.push_back(finder->m_count);
            });
    }

    /// The number of the first request from each new place.
    const std::vector<std::int64_t>& GetRequests() const { return m_requests; }

private:
    // Other threads have no finder, so their requests aren't numbered, although
    // `requestsUntilFailure` counts them.
    static inline thread_local PlaceFinder* s_current = nullptr;

    // Belongs to the test and outlives the finder, so that places found with one data model aren't
    // tried again with the next.
    Places& m_places;
    std::int64_t m_count = 0;
    std::vector<std::int64_t> m_requests;
};
} // namespace

/// The leak checker asks a function of this name for libraries that it shall overlook. These keep what they had begun
/// to make when memory ran out.
extern "C" __attribute__((visibility("default"))) const char* __lsan_default_suppressions()
{
    // One pattern in each line; the leak checker compares it with the functions in the stack of
    // the request.
    return "leak:ClipperLib::\nleak:boost::archive::detail::\n";
}

// The compiler would take them for a mismatched pair wherever it inlines only one of them.
__attribute__((noinline)) void* operator new(std::size_t size)
{
    // The return address tells the place that requests. It has to be taken in this function
    // itself, as inside `Note` it would be the same for all.
    PlaceFinder::Note(__builtin_return_address(0));
    // With 3, the first two requests leave 2 and 1, the third reaches 0 and fails, and the fourth
    // finds 0 and gets its memory. When two threads both see 1, one of them gets 0 and fails while
    // the other leaves -1, so whoever asks later whether something failed must accept values below
    // 0.
    const bool fails = !isHost && requestsUntilFailure > 0 && --requestsUntilFailure == 0;
    void* const memory = fails ? nullptr : std::malloc(size);
    return memory ? memory : throw std::bad_alloc();
}
// Sanitizers have one of their own, which doesn't go with these.
__attribute__((noinline)) void* operator new(std::size_t size, const std::nothrow_t&) noexcept
try
{
    // Goes through the throwing one, so that these requests are counted and can fail as well.
    return operator new(size);
}
catch (const std::bad_alloc&)
{
    return nullptr;
}
__attribute__((noinline)) void operator delete(void* memory) noexcept
{
    // Overwrites the whole block that `malloc` gave, which may be larger than what was requested.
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
/// throws. After a call that was refused there is memory again, and `goOn` does what a host may do then.
void CallWithoutMemory(
    const std::function<void(qdvRecordedEngine&)>& prepare, const std::function<void(qdvRecordedEngine&)>& call,
    const std::function<void(qdvRecordedEngine&)>& goOn = [](qdvRecordedEngine&) {})
{
    // True at first only to let the loop begin.
    bool hasFailed = true;
    // Up to 64 each request has its turn, then the steps grow: 66 comes after 64, and from 640 on
    // at least 10 are skipped each time. That keeps long calls affordable, as every round repeats
    // the preparation.
    for (std::int64_t request = 1; hasFailed; request += 1 + request / 64)
    {
        // A new engine each time, so that no round inherits what an earlier failure left behind.
        qdvRecordedEngine engine;
        prepare(engine);
        // Set after the preparation, which therefore has all the memory it wants.
        requestsUntilFailure = request;
        bool isDone = true;
        try
        {
            call(engine);
        }
        catch (const misc::qdException&)
        {
            // Another exception, even `std::bad_alloc`, isn't caught here and makes the test fail.
            isDone = false;
        }
        // Ends the countdown and reads it in one step. A value still above 0 means that the call
        // made fewer requests than that, so no later number could fail either. A call may also
        // return normally although a request failed; then the loop goes on without `goOn`.
        hasFailed = requestsUntilFailure.exchange(0) <= 0;
        if (!isDone)
            goOn(engine);
    }
}

// Has no expectations of its own: it fails when something other than a `qdException` comes out, or
// when the repeated cuts throw although there is memory again.
TEST(OutOfMemory, ReachesTheHostFromCutsAndMeshes)
{
    const auto leaning = MATH::Quaternion<float>::FromDirection({0.3f, 0.1f, 1});
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        // Captures by reference, which is enough as `CallWithoutMemory` uses it only before it
        // returns.
        const auto prepare = [&](qdvRecordedEngine& engine)
        {
            engine.ForceDataModel(model);
            engine.SetPrecision(1);
            engine.SetStockCube({0, 0, 0}, {8, 8, 8}, {}, {});
            engine.SetTool(Programs::Mill().Arc({0, 2}, {2, 2}, false).Line({2, 20}).Line({0, 20}).Make(), 0);
            engine.EnableVolumeTracking(true);
        };
        // Two straight moves and an arc, each starting where the last one ended, with a tool that
        // leans, then straightens up, then stands upright.
        const auto cut = [&](qdvRecordedEngine& engine)
        {
            engine.Cut({{2, 3, 5}, leaning}, {{7, 3, 6}, leaning});
            engine.Cut({{7, 3, 6}, leaning}, {{3, 6, 6}, {}});
            engine.CircularSweepCut({{3, 6, 6}, {}}, 200, {4, 4, 6}, {0, 0, 1}, 0, 0);
        };
        // After a refusal all three cuts are made again from the first, whichever of them failed.
        CallWithoutMemory(prepare, cut, cut);
        const auto prepareMesh = [&](qdvRecordedEngine& engine)
        {
            // The cuts belong to the preparation here, so that only requests of the mesh can fail.
            prepare(engine);
            cut(engine);
        };
        CallWithoutMemory(prepareMesh, [](qdvRecordedEngine& engine) { engine.GetMesh(nullptr, 0, false); });
    }
}

/// What a job keeps between its steps.
struct Workshop
{
    std::unique_ptr<misc::qdMemoryIOStream> log; // first, as the engine writes its end
    qdvRecordedEngine engine;
    std::string file;
};

using Steps = std::vector<std::function<void(Workshop&)>>;

// Takes what the engine draws and drops it, so that `Render` can run without a screen.
class Viewer : public VerifierUtil::qdvAbstractRenderer
{
public:
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
};

MATH::Frame<float> At(float x, float y, float z, const MATH::Quaternion<float>& rotation = {})
{
    return {{x, y, z}, rotation};
}

/// Mills a plate in all ways, and cuts it into pieces.
Steps MakeMillingJob(VerifierUtil::WorkpieceRepresentations model)
{
    // Static, as the steps use it without capturing it and are called after this function has
    // returned.
    static const auto kLeaning = MATH::Quaternion<float>::FromDirection({0.3f, 0.1f, 1});
    // Captures the model by value for the same reason: the steps outlive the parameter.
    const auto start = [model](Workshop& shop)
    {
        shop.engine.ForceDataModel(model);
        shop.engine.SetPrecision(1);
        shop.engine.EnableVolumeTracking(true);
        shop.engine.SetStockCube({0, 0, 0}, {12, 9, 6}, {}, {});
    };
    const auto setTool = [](Workshop& shop)
    {
        using Programs::kShaft;
        // The tool is the host's work, so its requests neither fail nor count; handing it to the
        // engine below does both.
        const auto tool = AsHost(
            []
            {
                Programs::Mill mill = Programs::Mill().Arc({0, 2}, {2, 2}, false).Line({2, 5}).Line({0, 5});
                return mill.Top(kShaft, 2, 9).Make();
            });
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.RemovesMaterial = true;
        // The shaft cuts as well as the flute, and is also checked for collisions.
        behavior.Shaft.RemovesMaterial = behavior.Shaft.IsCollisionChecked = true;
        shop.engine.SetTool(tool, 0);
        shop.engine.SetToolBehavior(behavior, false);
        shop.engine.SetCollisionTolerance(0.5f);
    };
    // The order matters: the log is there before anything is recorded, and the file that is saved
    // before the plate is cut through is the one that gets loaded later. `Do` may repeat a step,
    // or all before it, so each has to bear being done again.
    return {
        [](Workshop& shop)
        {
            // Kept in the shop, as the engine goes on writing to it after this step.
            shop.log = AsHost([] { return std::make_unique<misc::qdMemoryIOStream>(); });
            shop.engine.StartRecord(*shop.log);
        },
        start,
        setTool,
        [](Workshop& shop) { shop.engine.Cut(At(-3, 3, 3), At(6, 3, 2, kLeaning)); },
        [](Workshop& shop) {
            shop.engine.CircularSweepCut(At(6, 3, 2), 200, {8, 5, 2}, {0, 0, 1}, 1, 0);
        },
        [](Workshop& shop)
        {
            // Lives only as long as this step.
            const auto viewer = AsHost([] { return std::make_unique<Viewer>(); });
            shop.engine.Render(viewer.get());
        },
        [](Workshop& shop)
        {
            misc::qdMemoryIOStream file;
            shop.engine.SaveSimulation(file, nullptr);
            // Requests of the stream count, those of the copy don't. The copy replaces the old
            // content, so a repeated step doesn't append to it.
            AsHost([&] { return shop.file.assign(static_cast<const char*>(file.GetData()), file.GetSize()); });
        },
        [](Workshop& shop) { shop.engine.Cut(At(9, -3, -1), At(9, 12, -1)); },
        [](Workshop& shop) { shop.engine.MarkChunks(); },
        [](Workshop& shop) {
            // The cut before went along x = 9 with a radius of 2, so this point lies in the narrow
            // strip from about 11 to 12 that it has parted from the plate.
            shop.engine.DeleteChunksTouching({{11.5f, 0.5f, 1}}, 0.1f);
        },
        [](Workshop& shop) { shop.engine.GetMesh(nullptr, 0.1f, false); },
        [](Workshop& shop)
        {
            misc::qdMemoryIOStream file;
            // Reads from the string in the shop, which stays unchanged meanwhile.
            file.Attach(shop.file.data(), shop.file.size());
            shop.engine.LoadSimulation(file, nullptr);
        },
        setTool,
        [](Workshop& shop)
        {
            // Without this, a step that failed after two of its four cuts would leave six when it
            // is repeated.
            shop.engine.DiscardBufferedCuts();
            for (const float y : {2.0f, 4.0f, 6.0f, 8.0f})
                shop.engine.BufferedCut(At(-3, y, 1), At(4, y, 1));
        },
        [](Workshop& shop)
        {
            std::vector<VerifierUtil::VerificationResult> results;
            shop.engine.SimulateBufferedCuts(results);
        },
    };
}

/// Does a step. If memory runs out, it does what the engine tells, and then the step again, as hosts do.
void Do(const Steps& steps, std::size_t step, Workshop& shop)
try
{
    // Exceptions from the handlers below aren't caught again. That suffices, as a countdown makes
    // just one request fail and the repetition finds memory.
    steps[step](shop);
}
catch (const misc::qdException& exception)
{
    // The text decides what to do, so these phrases have to match the engine's messages. With
    // neither of them, the step is simply repeated.
    const std::wstring text = exception.GetFullMessage().ToWString();
    if (text.find(L"ResimulateStock") != std::wstring::npos)
        shop.engine.ResimulateStock();
    // Step 5, for example, is preceded by steps 0 to 4 again, so that the engine has its stock,
    // tool and earlier cuts.
    if (text.find(L"The engine is empty now") != std::wstring::npos)
        for (std::size_t i = 0; i < step; ++i)
            steps[i](shop);
    steps[step](shop);
}
catch (const std::bad_alloc&) // nothing has been done yet; hosts get another exception
{
    steps[step](shop);
}

/// Returns the volume that is left in the end.
float DoAll(
    const Steps& steps, std::int64_t failingRequest, const std::function<void()>& beginning = [] {})
{
    // Made before `beginning`, so that what the constructor requests gets no number.
    Workshop shop;
    beginning();
    // Follows `beginning` directly: a finder that starts there counts from the same request as
    // this countdown. With 0 nothing fails.
    requestsUntilFailure = failingRequest;
    for (std::size_t i = 0; i < steps.size(); ++i)
        Do(steps, i, shop);
    // The failing number may lie beyond the last step; reading the volume mustn't hit it.
    requestsUntilFailure = 0;
    return shop.engine.GetCurrentStockVolume();
}

/// Memory runs out once at each place in the code that requests some.
TEST(OutOfMemory, LeavesAStockWithWhichTheJobGoesOn)
{
    constexpr float kRounding = 0.01f;
    PlaceFinder::Places places;
    for (const auto model :
        {VerifierUtil::QDV_FM_DEXELBLOCK, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_FIELD})
    {
        const Steps steps = MakeMillingJob(model);
        // If the counted run made such things, its numbers would include requests that later runs
        // don't repeat, and would point at other places there.
        DoAll(steps, 0); // makes what a process has only once
        std::optional<PlaceFinder> finder;
        // Gives the volume to compare with and, in the same run, the numbers of the requests from
        // new places.
        const float volume = DoAll(steps, 0, [&] { finder.emplace(places); });
        // Copied as the host, because the finder is still watching and would count the copy.
        const std::vector<std::int64_t> requests = AsHost([&] { return finder->GetRequests(); });
        // The runs below must not add places of their own, such as those that handle exceptions.
        finder.reset();
        for (const std::int64_t request : requests)
            EXPECT_NEAR(DoAll(steps, request), volume, kRounding) << "model " << model << ", request " << request;
    }
}

/// Moves that failed go on waiting.
TEST(OutOfMemory, LosesNoMovesThatThreadsShare)
{
    constexpr const char* kThreads = "ParallelSolidThreadCount";
    // Reads the old value before it is changed below, and sets it again however the test ends.
    const misc::AtEnd goBack([before = qdDebugSettings::GetValue(kThreads)]
        { misc::FinishOrReport([&] { qdDebugSettings::SetValue(kThreads, before); }); });
    qdDebugSettings::SetValue(kThreads, "3");
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const auto prepare = [&](qdvRecordedEngine& engine)
        {
            engine.ForceDataModel(model);
            engine.SetPrecision(1);
            engine.SetStockCube({0, 0, 0}, {30, 30, 10}, {}, {});
            engine.SetTool(Programs::Mill().Arc({0, 2}, {2, 2}, false).Line({2, 20}).Line({0, 20}).Make(), 0);
            // The ways are 3 apart and the tool is 4 wide, so neighbouring moves meet in the
            // stock.
            for (int i = 0; i < 10; ++i)
            {
                const auto y = static_cast<float>(3 * i);
                engine.BufferedCut(At(-3, y, 5), At(33, y + 2, 4));
            }
        };
        std::vector<VerifierUtil::VerificationResult> results;
        // An engine that never lacks memory provides the volume to compare with.
        qdvRecordedEngine untroubled;
        prepare(untroubled);
        untroubled.SimulateBufferedCuts(results);
        const float volume = untroubled.GetCurrentStockVolume();
        const auto simulate = [&](qdvRecordedEngine& engine) { engine.SimulateBufferedCuts(results); };
        CallWithoutMemory(prepare, simulate,
            [&](qdvRecordedEngine& engine)
            {
                // The moves aren't handed over again. If the refused call had dropped some, more
                // material would be left than in the untroubled engine. The tolerance is a
                // thousandth of what is left, so less than 9 for this stock of 30 x 30 x 10.
                simulate(engine);
                EXPECT_NEAR(engine.GetCurrentStockVolume(), volume, 1e-3f * volume);
            });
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
        // If the tool missed the stock, both volumes would be equal and the comparisons below
        // would prove nothing.
        ASSERT_LT(cut, full);
        CallWithoutMemory(
            prepare,
            [&](qdvRecordedEngine& engine)
            {
                engine.Cut(start, end);
                // Stops the countdown while the volume is read, which could fail otherwise, and
                // puts it back afterwards, because `CallWithoutMemory` learns from it whether a
                // request has failed. When `Cut` throws, these lines are skipped and the count
                // stays as it is.
                const std::int64_t requests = requestsUntilFailure.exchange(0);
                EXPECT_EQ(engine.GetCurrentStockVolume(), cut);
                requestsUntilFailure = requests;
            },
            [&](qdvRecordedEngine& engine)
            {
                // After a refusal the stock may be as before or wholly cut, but nothing between.
                engine.ResimulateStock();
                const float volume = engine.GetCurrentStockVolume();
                EXPECT_TRUE(volume == full || volume == cut) << volume; // memory may only lack for what the call tells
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
        // Made during the preparation, so that the call below has just the open end left to cut.
        engine.Cut({{0, 10, 10}, {}}, {{10, 10, 10}, {}});
    };
    qdvRecordedEngine untroubled;
    prepare(untroubled);
    const float cut = untroubled.GetCurrentStockVolume();
    // The first question may be refused. The second must give the full cut; a lost end would leave
    // a larger volume.
    CallWithoutMemory(
        prepare, [](qdvRecordedEngine& engine) { engine.GetCurrentStockVolume(); },
        [&](qdvRecordedEngine& engine) { EXPECT_EQ(engine.GetCurrentStockVolume(), cut); });
}

/// What was refused has changed nothing. When the host asks again, the chunk goes for good.
TEST(OutOfMemory, DeletesAChunkWhenTheHostAsksAgain)
{
    const std::vector<qdKinetraVerifier::Point> place{{2, 4, 3}};
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const auto prepare = [model](qdvRecordedEngine& engine)
        {
            engine.ForceDataModel(model);
            engine.SetPrecision(1);
            engine.SetStockCube({0, 0, 0}, {20, 8, 6}, {}, {});
            engine.SetTool(Programs::Mill().Arc({0, 2}, {2, 2}, false).Line({2, 20}).Line({0, 20}).Make(), 0);
            // The tool has its full radius of 2 from z = -1 upwards and passes the whole height of
            // 6. That leaves pieces from x = 0 to 8 and from 12 to 20, and `place` lies in the
            // first.
            engine.Cut(At(10, -3, -3), At(10, 11, -3));
            engine.MarkChunks();
        };
        const auto remove = [&](qdvRecordedEngine& engine) { engine.DeleteChunksTouching(place, 1); };
        qdvRecordedEngine untroubled;
        prepare(untroubled);
        // The volume of both pieces, as nothing is deleted here.
        const float volume = untroubled.GetCurrentStockVolume();
        CallWithoutMemory(prepare, remove,
            [&](qdvRecordedEngine& engine)
            {
                EXPECT_EQ(engine.GetCurrentStockVolume(), volume);
                remove(engine);
                EXPECT_EQ(engine.GetNumberOfChunks(), 1);
                // Repeats the recorded work. The deletion has to be part of that, or the piece
                // would come back.
                engine.ResimulateStock();
                EXPECT_EQ(engine.GetNumberOfChunks(), 1);
            });
    }
}

/// The host is shown a search, and asks the same meanwhile.
TEST(OutOfMemory, OfAQuestionDoesntDisturbWorkThatTheHostIsShown)
{
    // Asks the engine from inside its own progress report, and lets that question run out of
    // memory.
    class Asker : public ImpatientUser
    {
    public:
        explicit Asker(qdvRecordedEngine& engine) : m_engine(engine) {}

        bool IsAborted() override { return false; }
        void SetPosition(std::int32_t) override
        {
            // The inner question may report progress to this same object, which would ask again
            // without end.
            if (std::exchange(m_isAsking, true))
                return;
            constexpr std::int64_t kInTheMiddle = 100;
            // Has to be less than what the question requests in all, or nothing would be thrown.
            requestsUntilFailure = kInTheMiddle;
            EXPECT_THROW(m_engine.GetNumberOfChunks(), misc::qdException);
            // The search that is being shown goes on after this and needs its memory.
            requestsUntilFailure = 0;
            m_isAsking = false;
            hasAsked = true;
        }

        // Shows that progress was reported at all; otherwise the test would pass without having
        // tried anything.
        bool hasAsked = false;

    private:
        qdvRecordedEngine& m_engine;
        bool m_isAsking = false;
    };
    qdvRecordedEngine engine;
    engine.SetStockCube({0, 0, 0}, {100, 60, 6}, {}, {});
    engine.SetTool(Programs::Mill().Arc({0, 2}, {2, 2}, false).Line({2, 20}).Line({0, 20}).Make(), 0);
    engine.Cut(At(50, -3, -3), At(50, 63, -3));
    engine.MarkChunks();
    engine.ResimulateStock();
    Asker asker(engine);
    // Set only now, so that the cuts and the simulation above don't lead to questions.
    engine.SetProgressHandler(&asker);
    // The search has to find both pieces, although the questions within it failed.
    EXPECT_EQ(engine.GetNumberOfChunks(), 2);
    EXPECT_TRUE(asker.hasAsked);
    // The asker is destroyed before the engine, which mustn't keep a pointer to it.
    engine.SetProgressHandler(nullptr);
}

TEST(OutOfMemory, LosesNoRestorePoint)
{
    // Both are written anew by each preparation, so they belong to the engine that `goOn` gets.
    misc::qdstring first;
    float cut = 0;
    const auto prepare = [&](qdvRecordedEngine& engine)
    {
        engine.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetStockCube({0, 0, 0}, {8, 8, 8}, {}, {});
        engine.SetTool(Programs::Mill().Line({2, 0}).Line({2, 20}).Line({0, 20}).Make(), 0);
        first = engine.GetExperimentalMethods().CreateRestorePoint();
        engine.Cut({{-5, 4, 5}, {}}, {{15, 4, 5}, {}});
        cut = engine.GetCurrentStockVolume();
    };
    CallWithoutMemory(
        prepare, [](qdvRecordedEngine& engine) { engine.GetExperimentalMethods().CreateRestorePoint(); },
        [&](qdvRecordedEngine& engine)
        {
            // A refused restore point must harm neither the earlier one nor the next. Going back
            // to the first gives the whole cube, 8 x 8 x 8 = 512, and then the second still brings
            // back the cut.
            auto& methods = engine.GetExperimentalMethods();
            const misc::qdstring second = methods.CreateRestorePoint();
            methods.Restore(first);
            EXPECT_EQ(engine.GetCurrentStockVolume(), 512);
            methods.Restore(second);
            EXPECT_EQ(engine.GetCurrentStockVolume(), cut);
        });
}

/// A stock has several boards: one that fails would leave it halfway.
TEST(OutOfMemory, DoesntKeepNailsFromGoingBack)
{
    const qdvListSurface::Scaling axis{10, 1, 9, 0};
    qdvListSurface board(2);
    board.Initialize(axis, axis, 0, 10);
    board.FillBox({{0, 0, 0}, {10, 10, 10}});
    // Takes 2 to 4 out of 50 nails in a row. A nail that was whole from 0 to 10 then has four ends
    // instead of two; cutting it again changes nothing.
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
    // The very first request fails, so going back has to manage without any new memory.
    requestsUntilFailure = 1;
    EXPECT_NO_THROW(board.Restore(1));
    requestsUntilFailure = 0;
    // Before the first restore point nails 0 to 49 were cut, afterwards 20 to 69 and 40 to 89.
    // Going back leaves only the first 50 with four ends.
    for (std::size_t nail = 0; nail < board.GetNailCount(); ++nail)
        EXPECT_EQ(board.GetNail(nail).size(), nail < 50 ? 4u : 2u) << nail;
}
} // namespace
