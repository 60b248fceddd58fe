// jobs FIRST COUNT FOLDER: records random jobs with tools of every kind; jobs p FIRST COUNT FOLDER: replays them.
// LD_PRELOAD another tree's library and compare output and files.
#include "foundation/qdException.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dPoint.h"
#include "meshes/qdTMesh.h"
#include "qdverifiermath/qdMatrix.h"
#include "tests/api/MillingHost.h"
#include "tests/api/SaveSimulation.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/tooltraces/GenericToolBuilder.h"
#include "tests/tools/RevolvedTools.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/sawing/qdGenericSawingTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/turning/ConvertToGenericExtrudedTool.h"
#include "tools/turning/inserts/qdContourTurningTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdParallelogramTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include <iostream>
#include <random>
using namespace cadcam;
// Records random machining jobs and plays logs back, depending on whether the first argument
// starts with p. Recording seeds the generator with the job's number, has MakeTool build tools,
// partly from the shapes of Outline, cuts twelve times and stores the log and the final simulation
// under that number. Playing reads these logs, so the recording must have been made in the same
// folder before. Try turns exceptions into output, so one refused call doesn't end a job.
constexpr auto kM = MillingHost::kMetric;
using ToolP = misc::qdAutoPointer<const qdTool>;
std::mt19937 rnd;
// n must be at least 1, so a caller that passes a size has to rule out 0.
int Pick(int n) { return std::uniform_int_distribution<int>(0, n - 1)(rnd); }
using P2 = qdTPoint2d<double>;
// Kinds 0 to 8 range from nothing at all to closed shapes; some are deliberately degenerate, so
// that a tool definition may refuse them. Kind 7 is the only one that draws a random number.
qd2dContour<double> Outline(int kind)
{
    qd2dContour<double> c;
    const auto line = [&](P2 a, P2 b) { c.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(a, b)); };
    const auto arc = [&](P2 m, P2 a, P2 b, bool cw) { c.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(m, a, b, cw)); };
    switch (kind)
    {
    case 0: break;                                                              // empty
    case 1: c.AddGeometry(misc::MakeAutoPointer<qd2dPoint<double>>(P2{2, 3})); break;
    case 2: arc({0, 3}, {0, 0}, {0, 6}, false); break;                          // half circle
    // Two half circles about the same centre, the second starting where the first ends, make a
    // full circle.
    case 3: arc({3, 3}, {0, 3}, {6, 3}, false); arc({3, 3}, {6, 3}, {0, 3}, false); break;
    case 4: line({0, 0}, {4, 0}); line({4, 0}, {4, 6}); line({4, 6}, {0, 6}); line({0, 6}, {0, 0}); break;
    case 5: line({0, 0}, {4, 0}); arc({4, 3}, {4, 0}, {4, 6}, false); line({4, 6}, {0, 6}); break; // open
    // The rectangle of kind 4 again, but as a contour within a contour.
    case 6: { auto n = misc::MakeAutoPointer<qd2dContour<double>>(Outline(4)); c.AddGeometry(n); break; }
    case 7: { auto p = misc::MakeAutoPointer<qd2dPolyLine<double>>(std::vector<P2>{{0, 0}, {5, 0}, {3, 7}, {0, 7}}); if (Pick(2)) p->Close(); c.AddGeometry(p); break; }
    case 8: c.AddGeometry(misc::MakeAutoPointer<qd2dPolyLine<double>>(std::vector<P2>{{1, 1}})); break;
    }
    return c;
}
ToolP MakeTool(bool many = false)
{
    // Built on the first call and kept for the rest of the run.
    static const RevolvedTools revolved = MakeRevolvedTools();
    using Part = Verifier::qdvToolElementType;
    // Cases 0 to 16 are one draw each, while 17 and 18 both reach the default, so a ready revolved
    // tool comes up there twice as often as any single case.
    switch (Pick(19))
    {
    case 0: return misc::MakeAutoPointer<qdTriangleTurningTool>(kM);
    case 1: return misc::MakeAutoPointer<qdDiamondTurningTool>(kM);
    case 2: return misc::MakeAutoPointer<qdParallelogramTurningTool>(kM);
    case 3: return misc::MakeAutoPointer<qdRoundTurningTool>(kM);
    case 4: return misc::MakeAutoPointer<qdGrooveTurningTool>(kM);
    case 5: return misc::MakeAutoPointer<qdSquareTurningTool>(kM);
    case 6: return ConvertToGenericExtrudedTool(qdTriangleTurningTool(kM), 0.01);
    case 7: return misc::MakeAutoPointer<qdWireTool>(0.25, 100, kM, Pick(2) == 0);
    case 8: return misc::MakeAutoPointer<qdChainSawTool>();
    // The flag many matters only in case 9, two lines down: there a tool meant for the list is a
    // revolved one in place of the sawing tool.
    case 9: if (!many) return misc::MakeAutoPointer<qdGenericSawingTool>(); return revolved[3];
    case 10: return misc::MakeAutoPointer<qdOpticDiamondTool>();
    // Both parts of this tool refer to the same mesh object. The first is the flute, the second
    // gets one of four element types at random.
    case 11: { const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(MakeBox<double>({-2, -2, 0}, {2, 2, 5.0 + Pick(4)})); mesh->SetUnits(kM, false);
        return GenericToolBuilder().Add(Part::Flute, qdMeshSolidDefinition<double>(mesh), 0).Add(Part(Pick(4)), qdMeshSolidDefinition<double>(mesh), 10).Build(); }
    case 12: return GenericToolBuilder().Add(Part(Pick(4)), qdExtrudedSolidDefinition<double>({Outline(Pick(9)), Outline(4)}, 0.01, {0, 0, 5}, 0, kM), 0).Build();
    case 13: return GenericToolBuilder().Add(Part::Flute, qdRevolvedSolidDefinition<double>(Outline(Pick(9)), kM), 0).Add(Part::Holder, 10, 20, 40).Build();
    case 14: return GenericToolBuilder().Add(Part::Flute, qdWireSolidDefinition<double>(1, 20, kM, false), 0).Build();
    case 15: return misc::MakeAutoPointer<qdContourTurningTool>(kM);
    // Holder and arbor are fixed, the cutter's outline is any of the nine kinds, including the
    // empty one.
    case 16: { qdGenericRevolvedTool t(MakeCylinderHolder(50, 30, kM), MakeCylinderArbor(8, 4, kM), qdNonCuttingPartDefinition<double>(kM), qdCuttingPartDefinition<double>(qdRevolvedSolidDefinition<double>(Outline(Pick(9)), kM)), kM); return misc::MakeAutoPointer<qdGenericRevolvedTool>(t); }
    default: return revolved[Pick(revolved.size())];
    }
}
template <class A> void Try(std::ostream& out, const char* name, const A& a)
{
    // After an exception the variables that a() should have set keep their old values: a tool
    // stays null and a cut's result stays 0.
    try { a(); } catch (const misc::qdException& e) { out << name << " throws " << e.GetFullMessage().ToUtf8() << "\n"; }
    catch (const std::exception& e) { out << name << " THROWS " << e.what() << "\n"; }
}
constexpr VerifierUtil::WorkpieceRepresentations kModels[] = {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};
int main(int argc, char** argv)
{
    const bool play = argv[1][0] == 'p';
    if (play) ++argv;
    const int first = std::atoi(argv[1]), count = std::atoi(argv[2]); const std::string folder = argv[3]; const bool wild = argc > 4;
    for (int n = first; n < first + count; ++n)
    {
        const std::string file = folder + "/" + std::to_string(n);
        if (play && argc > 4) // damaged 40 times
        {
            // The damage depends only on the job's number, so a failing attempt can be repeated.
            // The intact bytes stay in whole, and each attempt works on its own copy.
            const std::string whole = LoadBytes(file + ".log"); rnd.seed(n);
            for (int k = 0; k < 40; ++k)
            {
                // Four times in five the first 30 percent are spared, so that the player gets past
                // the beginning: of 1000 bytes, damage then starts at 300 or later.
                std::string log = whole; const int from = log.size() * (Pick(5) ? 0.3 : 0);
                // Every fourth attempt cuts the log short, the others flip one bit at one or two
                // places. With 1000 bytes and from at 300, the shortened log has 300 to 999 bytes.
                // An empty log isn't allowed here, as Pick needs at least 1.
                if (k % 4 == 0) log.resize(from + Pick(log.size() - from)); else for (int j = 1 + Pick(2); j > 0; --j) log[from + Pick(log.size() - from)] ^= char(1 << Pick(8));
                // The stream is attached to the bytes of log, which is declared first and so
                // outlives both stream and host. The counter stands outside the try block so that
                // the handler can tell how many steps went well.
                MillingHost host; misc::qdMemoryIOStream s; s.Attach(log.data(), log.size()); int i = 0;
                // An empty text ends the replay. The flush with endl keeps the last finished
                // attempt visible if the process dies in the next one.
                try { host.engine->OpenPlayer(s); for (auto t = host.engine->PlayNextStep(); !t.empty(); t = host.engine->PlayNextStep()) ++i; std::cout << n << " " << k << " steps " << i << std::endl; }
                catch (const misc::qdException& e) { std::cout << n << " " << k << " after " << i << ": " << e.GetMessage().ToUtf8().substr(0, 100) << std::endl; }
            }
            continue;
        }
        if (play)
        {
            MillingHost host; std::string log = LoadBytes(file + ".log"); misc::qdMemoryIOStream s; s.Attach(log.data(), log.size());
            Try(std::cout, "play", [&] { host.engine->OpenPlayer(s); int i = 0; for (auto t = host.engine->PlayNextStep(); !t.empty(); t = host.engine->PlayNextStep()) ++i; std::cout << n << " steps " << i; });
            const std::string save = SaveSimulation(*host.engine);
            std::cout << " " << host.engine->GetCurrentStockVolume() << (save == LoadBytes(file + ".sim") ? " same\n" : " OTHER\n");
            continue;
        }
        // Each job can be recorded again alone, whatever FIRST and COUNT were.
        rnd.seed(n);
        // The number also picks the representation, in turn: job 7 gets kModels[1].
        MillingHost host({0, 0, 0}, {30, 20, 10}, 0.8f, kModels[n % 3]);
        auto& engine = *host.engine;
        VerifierUtil::qdvToolBehavior b; for (auto* p : {&b.Flute, &b.Shaft, &b.Arbor, &b.Holder}) p->IsCollisionChecked = true;
        // Recording starts before the tools are set, so the log holds them too.
        misc::qdMemoryIOStream stream; engine.StartRecord(stream);
        std::vector<VerifierUtil::qdSetToolParameters> tools;
        // Every tenth job gets up to 400 tools, the others at most three. The numbers count down
        // to 1 and are distinct; a tool that can't be made is left out, along with its number.
        for (int i = n % 10 ? Pick(4) : 400; i > 0; --i) Try(std::cout, "make", [&] { tools.push_back({MakeTool(true), i}); });
        Try(std::cout, "SetTools", [&] { engine.SetTools(tools); });
        if (Pick(4) == 0) Try(std::cout, "spindle", [&] { engine.SetTurningRotaryAxis(VerifierUtil::X_AXIS); engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); });
        for (int i = 0; i < 12; ++i)
        {
            // A tool is drawn in each step, even if the next line then chooses one from the list.
            ToolP tool; Try(std::cout, "make", [&] { tool = MakeTool(); });
            // The lower bound of 1 keeps Pick valid when the list is empty.
            if (Pick(3) || !tool) Try(std::cout, "choose", [&] { engine.SetCurrentCutTool(Pick(std::max<int>(1, tools.size()))); });
            else Try(std::cout, "SetTool", [&] { engine.SetTool(tool, i); });
            float r = 0;
            // Starts lie between -5 and 34 in x and -5 and 24 in y, so some are outside the 30 by
            // 20 block. The move goes either along x or down, and may have length 0.
            Try(std::cout, "cut", [&] { const auto a = host.At(Pick(40) - 5, Pick(30) - 5, Pick(12)); auto e = a; if (Pick(2)) e.position.x += Pick(20); else e.position.z -= Pick(5);
                // Only with the extra argument do start and end get rotations of their own, so the
                // tool may turn during the move.
                auto s = a; if (wild) { if (Pick(2)) e.rotation = {1, 0.1f * Pick(3), 0.05f * Pick(4), 0}; if (Pick(3) == 0) s.rotation = {1, 0.1f, 0, 0}; }
                // Without wild nothing is drawn and a plain cut follows. With it, 0, 4 and 5 are
                // plain, so half of the cuts are.
                const int how = wild ? Pick(6) : 0;
                // Here r is the number of results from the simulation, not the value a cut
                // returns.
                if (how == 1) { engine.BufferedThreadCut(s, e, 2, 0, Pick(2)); std::vector<VerifierUtil::VerificationResult> rs; engine.SimulateBufferedCuts(rs); r = rs.size(); }
                else if (how == 2) { VerifierUtil::qdvToolBehavior b2; b2.Flute.AddMaterial = true; engine.SetToolBehavior(b2, false); r = engine.Cut(s, e); engine.SetToolBehavior({}, false); }
                else if (how == 3) r = engine.CircularSweepCut(s, 90 + 90 * Pick(4), {15, 10, 5}, {0, 0, 1}, 0, 0);
                else r = engine.Cut(s, e); });
            // Printing the volume after each step shows at which one two builds part ways.
            std::cout << n << " " << i << " " << r << " " << engine.GetCurrentStockVolume() << "\n";
        }
        // The recording is closed before the stream's content is stored.
        Try(std::cout, "stop", [&] { engine.StopRecord(); });
        StoreBytes(file + ".log", GetContent(stream));
        // Saved after the last cut, this is the state that the log leads up to.
        StoreBytes(file + ".sim", SaveSimulation(engine));
    }
}
