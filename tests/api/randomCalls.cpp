/*
 * Drives one engine through random sequences of its own methods and checks that it still cuts
 * correctly afterwards. A table of named callables comes partly from the interface's call list,
 * with arguments made by parameter type, and partly from hand-written entries. For each seed the
 * test sets up a fresh host, runs 60 calls drawn from both tables, tolerates the interface's own
 * exceptions, and then mills a slot of known volume. The choice of calls and their arguments draw
 * on a single seeded generator, so the seed is what identifies a run.
 */
#include "foundation/float_exception.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "qdverifiermath/qdMatrix.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <cmath>
#include <iostream>
#include <limits>
#include <random>
#include <string_view>
#include <tuple>

namespace
{
using Verifier = qdKinetraVerifier;
using Point = MillingHost::Point;
using Frame = MillingHost::Frame;
using Mesh = cadcam::qdTMesh<float>;

/// Makes arguments of every type: most of them make sense, and some don't.
class Arguments
{
public:
    explicit Arguments(std::uint32_t seed) : m_random(seed) {}

    // Gives an index from 0 to count - 1. The count must not be 0, because the unsigned
    // subtraction would wrap to the largest value.
    std::size_t Pick(std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(m_random); }
    bool Chance(int percent) { return Pick(100) < static_cast<std::size_t>(percent); }

    template <class T>
    T Make()
    {
        // The empty tag carries the wanted type, so ordinary overload resolution picks the maker:
        // exact overloads and constrained or more specialised templates win over the catch-all at
        // the end.
        return Make(std::type_identity<T>());
    }

private:
    template <class T>
    using Type = std::type_identity<T>;

    static constexpr float kInfinity = std::numeric_limits<float>::infinity();

    float Between(float low, float high) { return std::uniform_real_distribution(low, high)(m_random); }
    float Odd()
    {
        // Zero stands twice, so it comes up in 2 of 9 draws and the others in 1 of 9.
        constexpr float kOdd[] = {0, 0, -1, 1e-30f, 1e30f, -1e30f, kInfinity, -kInfinity, std::nanf("")};
        return kOdd[Pick(std::size(kOdd))];
    }

    template <class T>
    requires std::is_enum_v<T> T Make(Type<T>)
    {
        // Gives 0 to 17, or in 5 of 100 cases -3 to 14, whatever enumerators the type has. So a
        // value may name none of them.
        return static_cast<T>(static_cast<int>(Pick(18)) - (Chance(5) ? 3 : 0));
    }

    template <class T>
    requires std::is_pointer_v<T> T Make(Type<T>) { return nullptr; }

    template <class T>
    std::vector<T> Make(Type<std::vector<T>>)
    {
        std::vector<T> items;
        for (std::size_t i = Pick(4); i > 0; --i)
            items.push_back(Make<T>());
        return items;
    }

    bool Make(Type<bool>) { return Chance(50); }
    // Mostly -1 to 4, which covers "none", zero and small indices; 5 in 100 are the largest int,
    // where adding one would overflow.
    int Make(Type<int>) { return Chance(5) ? 2147483647 : static_cast<int>(Pick(6)) - 1; }
    std::uint64_t Make(Type<std::uint64_t>) { return Pick(4); }
    std::uint32_t Make(Type<std::uint32_t>) { return static_cast<std::uint32_t>(Pick(64)); }
    float Make(Type<float>) { return Chance(15) ? Odd() : Between(0, 10); }
    Point Make(Type<Point>)
    {
        // Whole numbers from -5 to 35 reach beyond the 30 x 20 x 10 stock on every side and often
        // land exactly on its faces. Each component is drawn separately, so a single coordinate
        // can be infinite or NaN while the others stay ordinary.
        const auto component = [this] { return Chance(2) ? Odd() : std::round(Between(-5, 35)); };
        return {component(), component(), component()};
    }
    Frame Make(Type<Frame>)
    {
        Frame frame{Make<Point>(), {}};
        // The other 60 percent keep the default rotation. These four components aren't normalised:
        // 1, 0.3, 0.3, 0 has a length of about 1.09.
        if (Chance(40))
            frame.rotation = {1, Between(-0.3f, 0.3f), Between(-0.3f, 0.3f), Chance(5) ? Odd() : 0};
        return frame;
    }
    // The percent signs matter if a callee ever uses the text as a format string instead of as
    // plain data.
    misc::qdstring Make(Type<misc::qdstring>) { return Chance(50) ? L"missing/%s %n" : L""; }
    Verifier::ToolPointer Make(Type<Verifier::ToolPointer>)
    {
        if (Chance(5))
            return {};
        return MillingHost::MakeEndMill(2.0 + static_cast<double>(Pick(8)), 5.0 + static_cast<double>(Pick(20)));
    }
    Verifier::MeshPointer Make(Type<Verifier::MeshPointer>)
    {
        if (Chance(5))
            return {};
        // Four random corners form a tetrahedron. The index triples run along each edge once in
        // both directions, so the full set is closed and consistently wound, though the corners
        // may coincide or turn it inside out.
        Mesh::Points points{Make<Point>(), Make<Point>(), Make<Point>(), Make<Point>()};
        Mesh::Triangles triangles;
        // Each triangle has a 3 percent chance of being dropped, which leaves a hole, and a 1
        // percent chance of an index of 99, far beyond the four points.
        for (const auto& [a, b, c] : {std::array<std::uint32_t, 3>{0, 2, 1}, {0, 1, 3}, {1, 2, 3}, {0, 3, 2}})
            if (!Chance(3))
                triangles.push_back({{a, b, Chance(1) ? 99 : c}});
        return misc::MakeAutoPointer<Mesh>(points, triangles, MillingHost::kMetric);
    }
    Verifier::Contour Make(Type<Verifier::Contour>)
    {
        Verifier::Contour contour;
        cadcam::qdTPoint2d<float> start{0, Between(0, 10)};
        // Adds 0 to 3 lines, each starting where the last one ended, so the contour is connected
        // but may be empty. An end can lie below y = 0, down to -1.
        for (std::size_t i = Pick(4); i > 0; --i)
        {
            const cadcam::qdTPoint2d<float> end{Between(0, 30), Between(-1, 15)};
            contour.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(start, end));
            start = end;
        }
        return contour;
    }
    VerifierUtil::qdSetToolParameters Make(Type<VerifierUtil::qdSetToolParameters>)
    {
        return {Make<Verifier::ToolPointer>(), Make<int>()};
    }
    VerifierUtil::qdSetCustomToolParameters Make(Type<VerifierUtil::qdSetCustomToolParameters>)
    {
        return {Make<Verifier::ToolPointer>(), Make<int>(), Make<Frame>()};
    }
    VerifierUtil::TargetData Make(Type<VerifierUtil::TargetData>)
    {
        return {Make<Verifier::MeshPointer>(), Make<float>(), Make<float>()};
    }
    VerifierUtil::RefineBox Make(Type<VerifierUtil::RefineBox>)
    {
        const Point a = Make<Point>();
        const Point b = Make<Point>();
        // The corners aren't sorted, so the first may exceed the second and the box may be
        // inverted or flat.
        return {{a.x, a.y, a.z}, {b.x, b.y, b.z}, static_cast<int>(Pick(5)) - 1, 7};
    }
    VerifierUtil::qdvToolBehavior Make(Type<VerifierUtil::qdvToolBehavior>)
    {
        VerifierUtil::qdvToolBehavior behavior;
        for (auto* part : {&behavior.Flute, &behavior.Shaft, &behavior.Arbor, &behavior.Holder})
            *part = {Chance(50), Chance(50), Chance(50), Chance(50), Chance(50), Chance(50), Chance(20)};
        behavior.EccentricMode = Chance(10);
        return behavior;
    }
    VerifierUtil::qdPolyLine3dTreeNode Make(Type<VerifierUtil::qdPolyLine3dTreeNode>) { return {}; }

    /// Whatever a call fills or takes as it is.
    template <class T>
    T Make(Type<T>)
    {
        // A type without its own overload ends up here, for example double, which is then always
        // 0.
        return {};
    }

    // All draws share this state, so one more or one fewer draw changes everything after it for
    // the same seed. The standard distributions may also give other values with another standard
    // library.
    std::mt19937 m_random;
};

using Call = std::function<void(Verifier&, Arguments&)>;

/// Loads what the engine saves, maybe after a cut.
template <class Save, class Load>
Call MakeRoad(const Save& save, const Load& load)
{
    return [save, load](Verifier& engine, Arguments& arguments)
    {
        misc::qdMemoryIOStream saved;
        // Saving comes before the optional cut, so half of the loads meet an engine that has moved
        // on from the saved state.
        save(engine, saved);
        if (arguments.Chance(50))
            engine.Cut(arguments.Make<Frame>(), arguments.Make<Frame>());
        // Declared before the stream attached to it, so the buffer is destroyed after that stream.
        std::string bytes = GetContent(saved);
        misc::qdMemoryIOStream stream;
        stream.Attach(bytes.data(), bytes.size());
        load(engine, stream);
    };
}

struct NamedCall
{
    // The table of left-out calls is matched against this text, and the history of a failure is
    // built from it.
    const char* name;
    Call call;
};

/// Calls the method with random arguments. Nothing if it wants a stream, another engine or a move.
template <class... Parameters, class Method>
Call MakeCallOf(Method method)
{
    // The empty function returned otherwise must not be called; MakeCalls removes such entries.
    if constexpr ((std::is_default_constructible_v<std::decay_t<Parameters>> && ...))
        return [method](Verifier& engine, Arguments& arguments)
        {
            // The tuple owns the decayed values until the method returns, so reference parameters
            // have something to bind to, including those the method fills. The braces make the
            // draws run from left to right; the cast restores each parameter's exact type, such as
            // an rvalue reference. The result is dropped.
            std::tuple<std::decay_t<Parameters>...> values{arguments.Make<std::decay_t<Parameters>>()...};
            std::apply([&](auto&... value) { (engine.*method)(static_cast<Parameters>(value)...); }, values);
        };
    else
        return {};
}
template <class Result, class... Parameters>
Call MakeCall(Result (Verifier::*method)(Parameters...))
{
    return MakeCallOf<Parameters...>(method);
}
// A pointer to a const method is a different type, so it needs its own overload.
template <class Result, class... Parameters>
Call MakeCall(Result (Verifier::*method)(Parameters...) const)
{
    return MakeCallOf<Parameters...>(method);
}

/// Those that need more than random arguments.
const NamedCall kPreparedCalls[] = {
    {"SetPrecision",
        [](Verifier& engine, Arguments& arguments) {
            // The finest valid step is 0.5, which bounds the memory that a random value wouldn't;
            // zero, a negative and NaN are for the engine to reject or survive.
            engine.SetPrecision(std::array{0.5f, 1.f, 2.f, 0.f, -1.f, std::nanf("")}[arguments.Pick(6)]);
        }},
    {"SetMesh",
        [](Verifier& engine, Arguments& arguments) {
            engine.SetMesh(
                arguments.Make<Verifier::MeshPointer>(), 1, arguments.Make<Point>(), arguments.Make<Point>());
        }},
    {"StartEngagementTracking", [](Verifier& engine, Arguments& arguments)
        { engine.StartEngagementTracking(static_cast<float>(arguments.Pick(3)), 0.1f, 0.1f); }},
    {"SimulateMove", [](Verifier& engine, Arguments& arguments)
        { engine.SimulateMove(VerifierUtil::qdLinearMove(arguments.Make<Frame>(), arguments.Make<Frame>())); }},
    {"save and load the simulation",
        MakeRoad([](Verifier& engine, auto& stream) { engine.SaveSimulation(stream, nullptr); },
            [](Verifier& engine, auto& stream) { engine.LoadSimulation(stream, nullptr); })},
    {"save and load the stock", MakeRoad([](Verifier& engine, auto& stream) { engine.SaveStock(stream, nullptr); },
                                    [](Verifier& engine, auto& stream) { engine.LoadStock(stream, nullptr); })},
    {"save and load a restore point", MakeRoad([](Verifier& engine, auto& stream) { engine.SaveRestorePoint(stream); },
                                          [](Verifier& engine, auto& stream) { engine.LoadRestorePoint(stream); })},
    {"split off and merge",
        [](Verifier& engine, Arguments& arguments)
        {
            // The partner lives for this entry only. If the split throws, the merge is skipped and
            // the partner is destroyed on the way out.
            const MillingHost partner;
            engine.SplitOffClampedChunks({arguments.Make<Point>()}, arguments.Make<float>(), *partner.engine);
            engine.MergeChunksAfterSplit(*partner.engine);
        }},
};

std::vector<NamedCall> MakeCalls()
{
    using MeshPointer = Verifier::MeshPointer;
    using ToolPointer = Verifier::ToolPointer;
    using Contour = Verifier::Contour;
    using AngleIntervals = Verifier::AngleIntervals;
    // Each QD_FORWARD line of the included list becomes one table entry, while recorder lines
    // expand to nothing. The cast to the exact signature picks one method when the name is
    // overloaded.
    std::vector<NamedCall> calls{
#define QD_FORWARD_RECORDER(...)
#define QD_FORWARD(how, result, operation, parameters, arguments)                                                      \
    {#operation, MakeCall(static_cast<result(Verifier::*) parameters>(&Verifier::operation))},
#include "qdVerifierUtil/src/interface/Calls.inc"
#undef QD_FORWARD
#undef QD_FORWARD_RECORDER
    };
    // A random precision can take all memory, nothing works without a logger, and the others hold for the whole
    // process.
    constexpr std::string_view kLeftOut[] = {"SetPrecision", "SetMesh", "SetMeshes", "StartEngagementTracking",
        "SetLogger", "SetMaxMemoryLoad", "SetDebugIniName"};
    // Names are compared by content through string_view, so every overload of a left-out name
    // goes. Three of them return in kPreparedCalls with bounded values.
    std::erase_if(calls, [&](const NamedCall& call)
        { return !call.call || std::ranges::find(kLeftOut, call.name) != std::end(kLeftOut); });
    return calls;
}

void Prepare(Verifier& engine, Arguments& arguments)
{
    // Picks one of the values 1 to 3, so different seeds start on different workpiece models.
    engine.ForceDataModel(static_cast<VerifierUtil::WorkpieceRepresentations>(1 + arguments.Pick(3)));
    engine.SetPrecision(1);
    engine.SetStockCube({0, 0, 0}, {30, 20, 10}, {0, 0, 0}, {0, 0, 0});
    engine.SetTool(MillingHost::MakeEndMill(6, 15), 1);
}

/// A known slot in a new stock.
void CheckThatItCuts(Verifier& engine)
{
    // The random calls may have left any setting behind, so those the slot depends on are set
    // again before measuring.
    engine.Reset();
    engine.SetConstrainBox(false, {}, {});
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    engine.SetPrecision(1);
    engine.SetStockCube({0, 0, 0}, {30, 20, 10}, {0, 0, 0}, {0, 0, 0});
    const float volume = engine.GetCurrentStockVolume();
    engine.SetTool(MillingHost::MakeEndMill(6, 15), 1);
    engine.SetToolBehavior({}, false);
    engine.SetRapidMode(false);
    // The path starts 10 before the stock and ends 10 after it, more than the tool's radius of 3,
    // so the slot runs the full length without rounded ends.
    engine.Cut(MillingHost::At(-10, 10, 5), MillingHost::At(40, 10, 5));
    // Length 30, width 6 and depth 5 give 900, so a removed volume of 700 to 1100 passes. A cut
    // that does nothing gives 0 and fails.
    EXPECT_NEAR(volume - engine.GetCurrentStockVolume(), 30 * 6 * 5, 200);
}

TEST(RandomCalls, EndInAResultOrAnExceptionOfTheInterface)
{
    // Without the variable, seeds 0 to 9 run. "100,5" runs 100 to 104, and "7" alone keeps the
    // count of 10.
    const char* const wanted = std::getenv("QD_RANDOM_CALLS"); // "first seed,count" for a long run
    const std::vector<NamedCall> calls = MakeCalls();
    unsigned firstSeed = 0;
    unsigned count = 10;
    if (wanted)
        std::sscanf(wanted, "%u,%u", &firstSeed, &count);
    for (unsigned seed = firstSeed; seed < firstSeed + count; ++seed)
    {
        // Generator and host are new for each seed, so a failing seed can be repeated alone with a
        // count of 1.
        Arguments arguments(seed);
        const MillingHost host;
        Verifier& engine = *host.engine;
        std::string history;
        Prepare(engine, arguments);
        for (int step = 0; step < 60; ++step)
        {
            const NamedCall& call = arguments.Chance(10) ? kPreparedCalls[arguments.Pick(std::size(kPreparedCalls))]
                                                         : calls[arguments.Pick(calls.size())];
            // Recorded before the call, so the history ends with the call that failed.
            history += std::string(call.name) + "; ";
            // endl flushes, so the last name is visible even if the call ends the process.
            if (wanted)
                std::cerr << seed << ": " << call.name << std::endl;
            const auto begin = std::chrono::steady_clock::now();
            try
            {
                call.call(engine, arguments);
            }
            catch (const misc::qdException&)
            {
            }
            catch (const misc::float_exception&) // which the host can ask for
            {
            }
            catch (const std::exception& exception)
            {
                // Records the failure without stopping; the remaining steps and seeds still run.
                ADD_FAILURE() << "seed " << seed << ": " << call.name << " threw " << exception.what() << "\n"
                              << history;
            }
            const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
            // Slow calls are only reported, and don't fail the test.
            if (wanted && time.count() > 5)
                std::cerr << "SLOW " << seed << ": " << call.name << " " << time.count() << " s\n";
        }
        SCOPED_TRACE("seed " + std::to_string(seed) + ": " + history);
        // Runs even when steps ended in exceptions: a rejected call must leave the engine usable.
        EXPECT_EQ(MessageOf([&] { CheckThatItCuts(engine); }), L"");
    }
}
} // namespace
