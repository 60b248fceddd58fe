// Random hosts of a height field that draw after every call. `stale FIRST COUNT [v]` prints the numbers whose last
// picture isn't that of a host who draws only then (twin), or that of the same engine made anew (stale), or whose mesh
// isn't that of a fresh engine that made only the same moves (fresh).
#include "foundation/streams/qdMemoryIOStream.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdTaperMill.h"
#include <array>
#include <cstdio>
#include <cstring>
#include <map>
#include <random>
#include <set>
using Engine = qdKinetraVerifier;
using Point = MillingHost::Point;
// The source of all choices. A copy carries the generator's state along, so it gives the same
// numbers again without disturbing the original; Move and Job::Run rely on that.
struct Random
{
    std::mt19937 g;
    int Pick(int n) { return static_cast<int>(g() % static_cast<unsigned>(n)); }
    // Gives tenths between from and to, and half of the time up to 0.099 more, so that values fall
    // off the round steps too: In(1, 6) with t 23 and odd 0.047 gives 3.347. The result can thus
    // lie slightly above to.
    float In(int from, int to)
    {
        const int t = Pick(10 * (to - from) + 1);
        const float odd = Pick(2) ? 0.0f : 0.001f * Pick(100);
        return (10 * from + t) / 10.0f + odd;
    }
};
// Stands for a host's screen: it knows only what the engine has sent, so a group that the engine
// fails to update stays old here and shows up in Compare.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    using Key = std::array<float, 12>;
    std::map<std::uint32_t, std::vector<Key>> groups;
    std::map<std::uint32_t, std::size_t> lines;
    void DeleteGroup(std::uint32_t g) override { groups.erase(g); lines.erase(g); }
    void UpdateTriangles(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* t, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override
    {
        auto& all = groups[g];
        all.clear();
        for (std::size_t i = 0; i < n; ++i)
        {
            Key k;
            for (int c = 0; c < 3; ++c)
            {
                k[3 * c] = t[i].positions[c].x;
                k[3 * c + 1] = t[i].positions[c].y;
                k[3 * c + 2] = t[i].positions[c].z;
            }
            // One channel is kept from each corner, so a change of, say, only the green of the
            // first corner isn't seen.
            k[9] = t[i].colors[0].red; k[10] = t[i].colors[1].green; k[11] = t[i].colors[2].blue;
            all.push_back(k);
        }
    }
    void UpdateLines(std::uint32_t g, const VerifierUtil::qdvRenderLine*, std::size_t n) override { lines[g] = n; }
    // Drops the group numbers and the order, so engines that split the same mesh differently still
    // compare equal. Repeated triangles stay repeated, and a doubled one is a difference. The
    // counts in lines are not part of it.
    std::multiset<Key> Get() const
    {
        std::multiset<Key> s;
        for (auto& [g, all] : groups) s.insert(all.begin(), all.end());
        return s;
    }
};
// Returns the number of triangles found on one side only, compared exactly; one that has moved
// counts twice, once for each place. The algorithm needs sorted input, which a multiset gives.
static int Compare(const std::multiset<Renderer::Key>& a, const std::multiset<Renderer::Key>& b, bool verbose)
{
    std::vector<Renderer::Key> d;
    std::set_symmetric_difference(a.begin(), a.end(), b.begin(), b.end(), std::back_inserter(d));
    if (verbose && !d.empty())
    {
        float lo[3] = {1e9, 1e9, 1e9}, hi[3] = {-1e9, -1e9, -1e9};
        // The first nine values are three corners, so i % 3 is the axis; the colours behind them
        // are left out of the bounds.
        for (auto& k : d) for (int i = 0; i < 9; ++i) lo[i % 3] = std::min(lo[i % 3], k[i]), hi[i % 3] = std::max(hi[i % 3], k[i]);
        std::printf("   %zu of %zu differ, in %g %g %g to %g %g %g\n", d.size(), a.size(), lo[0], lo[1], lo[2], hi[0], hi[1], hi[2]);
    }
    // A minus marks a triangle that a has, a plus one that only b has.
    if (verbose && getenv("ALL"))
        for (auto& k : d) { std::printf("     %c", a.count(k) ? '-' : '+'); for (float f : k) std::printf(" %g", f); std::printf("\n"); }
    return static_cast<int>(d.size());
}
// Half of the picks are end mills, since kinds 2 and 3 both go to the default. The number and
// order of draws here decide what a seed means; a changed draw gives other tools for the same
// seed.
static MillingHost::Tool MakeTool(Random& r)
{
    const float d = r.In(1, 6);
    const int kind = r.Pick(4);
    if (getenv("ALL")) std::printf("   tool %d, %g\n", kind, d);
    switch (kind)
    {
    case 0: return MillingHost::MakeBallMill(d);
    case 1: return misc::MakeAutoPointer<cadcam::qdBullMill>(d, cadcam::MakeCylinderHolder(50, 30, MillingHost::kMetric), 60, 40, cadcam::MakeCylinderArbor(d, 4, MillingHost::kMetric), 0.3 * d, cadcam::qdBullMill::Shoulder(d, 40, MillingHost::kMetric), MillingHost::kMetric);
    default: return MillingHost::MakeEndMill(d, r.Pick(4) ? 30 : 3);
    }
}
// One random cut. Two of three stay at one height. Half of the kinds are free cuts between two
// points; the others run the full width or length, or make half a circle of radius 3.
static void Move(Engine& e, Random& r)
{
    const float z = r.In(1, 9), x = r.In(-2, 32), y = r.In(-2, 22);
    const float z2 = r.Pick(3) ? z : r.In(1, 9);
    // Prints from a copy of the generator, so that ALL doesn't change the moves that it shows.
    if (getenv("ALL")) { Random c = r; std::printf("   kind %d: %g %g %g, to", c.Pick(6), x, y, z); const float a = c.In(-2, 32), b = c.In(-2, 22); std::printf(" %g %g %g\n", b, a, z2); }
    switch (r.Pick(6))
    {
    // Starts and ends 5 outside the block of 30 by 20, so the cut passes through both sides.
    case 0: e.Cut(MillingHost::At(x, -5, z), MillingHost::At(x, 25, z2)); break;
    case 1: e.Cut(MillingHost::At(-5, y, z), MillingHost::At(35, y, z2)); break;
    case 2: e.CircularCut(MillingHost::At(x + 3, y, z), MillingHost::At(x - 3, y, z), {x, y, z}, {0, 0, 1}); break;
    default: e.Cut(MillingHost::At(x, y, z), MillingHost::At(r.In(-2, 32), r.In(-2, 22), z2));
    }
}
// isNeutral says that the step must leave the material as it is. Job::Run leaves such steps out
// for the second engine of a neutral job, and the meshes must still agree.
struct Step { const char* name; bool isNeutral; void (*go)(Engine&, Random&); };
// The steps are picked by index, so adding, removing or moving an entry changes what the known
// seeds do. A step marked neutral that changes the mesh would be reported as a fresh fault.
static const Step kSteps[] = {
    {"resimulate", true, [](Engine& e, Random&) { e.ResimulateStock(); }},
    {"reload", true, [](Engine& e, Random&) { misc::qdMemoryIOStream f; e.SaveSimulation(f, nullptr); f.SetPosition(0); e.LoadSimulation(f, nullptr); }},
    {"mark", true, [](Engine& e, Random&) { e.MarkChunks(); }},
    {"mesh", true, [](Engine& e, Random&) { e.GetMesh(nullptr, 0, false); }},
    {"section", true, [](Engine& e, Random&) { e.GetIntersectionPlanesStock({0, 0, 1}, {5}); }},
    {"stock", false, [](Engine& e, Random&) { misc::qdMemoryIOStream f; e.SaveStock(f, nullptr); f.SetPosition(0); e.LoadStock(f, nullptr); }},
    {"deserialize", false, [](Engine& e, Random&) { misc::qdMemoryIOStream f; e.SerializeCurrentStock(f); f.SetPosition(0); e.DeserializeCurrentStock(f); }},
    {"rapid", false, [](Engine& e, Random& r) { e.SetRapidMode(true); Move(e, r); e.SetRapidMode(false); }},
    {"boolean", false, [](Engine& e, Random& r) { const Point low{r.In(0, 20), r.In(0, 10), r.In(0, 5)};
        const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>(low, low + Point{r.In(1, 9), r.In(1, 9), r.In(1, 5)}));
        r.Pick(2) == 0 ? e.BooleanUnify(box) : e.BooleanSubtract(box); }},
    {"chunk", false, [](Engine& e, Random& r) { std::vector<int> ids; if (e.GetChunks(ids) > 1) e.DeleteChunk(ids[r.Pick(ids.size())]); }},
    {"invert", false, [](Engine& e, Random&) { e.GetExperimentalMethods().InvertStock(); }},
    {"precision", false, [](Engine& e, Random& r) { e.SetPrecision(r.Pick(2) ? 0.2f : 0.125f); e.ResimulateStock(); }},
    {"reset", false, [](Engine& e, Random& r) { e.ResetToInitialStock(); e.SetTool(MakeTool(r), 1); }},
    {"cube", false, [](Engine& e, Random&) { e.SetStockCube({0, 0, 0}, {30, 20, 10}, {0, 0, 0}, {30, 20, 12}); }},
    {"history", false, [](Engine& e, Random&) { e.SetNoCutHistory(!e.GetNoCutHistory()); }},
    {"add", false, [](Engine& e, Random& r) { VerifierUtil::qdvToolBehavior b; b.Flute = {.RemovesMaterial = false, .AddMaterial = true}; e.SetToolBehavior(b, false); Move(e, r);
        // Puts the flute back to removing, so that the moves after this step cut again.
        b.Flute = {.RemovesMaterial = true}; e.SetToolBehavior(b, false); }},
    {"checked", false, [](Engine& e, Random& r) { e.SetCollisionTolerance(r.Pick(2) * 0.3f); VerifierUtil::qdvToolBehavior b; b.Flute = {.RemovesMaterial = true, .IsCollisionChecked = r.Pick(2) == 0}; b.Shaft = {.RemovesMaterial = r.Pick(2) == 0, .IsCollisionChecked = true}; e.SetToolBehavior(b, false); }},
    {"buffered", false, [](Engine& e, Random& r) { std::vector<VerifierUtil::VerificationResult> v; for (int i = 0; i < 4; ++i) e.BufferedCut(MillingHost::At(r.In(0, 30), r.In(0, 20), r.In(1, 9)), MillingHost::At(r.In(0, 30), r.In(0, 20), r.In(1, 9))); e.SimulateBufferedCuts(v); }},
    {"waiting", false, [](Engine& e, Random& r) { e.BufferedCut(MillingHost::At(r.In(0, 30), r.In(0, 20), r.In(1, 9)), MillingHost::At(r.In(0, 30), r.In(0, 20), r.In(1, 9))); }},
    {"ended", false, [](Engine& e, Random&) { e.OnSimulationEnded(); }},
    {"merge", false, [](Engine& e, Random& r) { const MillingHost partner; std::vector<int> ids; if (e.GetChunks(ids) == 0) return; e.SplitOffChunksWithIds({ids[r.Pick(ids.size())]}, *partner.engine); Move(*partner.engine, r); e.MergeChunksAfterSplit(*partner.engine); }},
    {"zoom", false, [](Engine& e, Random& r) { if (r.Pick(2)) e.IncreaseZoomToBB({5, 5, 0}, {15, 15, 10}); else e.DecreaseZoom(); }},
    {"tools", false, [](Engine& e, Random& r) { std::vector<VerifierUtil::qdSetToolParameters> t(2); t[0].tool = MakeTool(r); t[1].tool = MakeTool(r); t[0].customId = 5; t[1].customId = 6; e.SetTools(t); e.SetCurrentCutTool(r.Pick(2)); }},
    {"constrain", false, [](Engine& e, Random& r) { e.SetConstrainBox(r.Pick(2), {3, 3, 0}, {25, 15, 9}); }},
};
// One random run that can be repeated: Run may be called for several engines and makes the same
// choices for all of them.
struct Job
{
    Random r;
    bool onlyNeutral, verbose;
    // Names of steps that are never picked, from the command line.
    std::set<std::string> left;
    /// Draws after each step if there is a renderer; leaves neutral steps out if wanted.
    void Run(Engine& e, Renderer* renderer, bool skipsNeutral)
    {
        // Works on a copy, so r stays at the start for the next call.
        Random random = r;
        e.SetTool(MakeTool(random), 1);
        const int count = 2 + random.Pick(14);
        for (int i = 0; i < count; ++i)
        {
            // 0 to 5 is a move, 6 a new tool, 7 to 9 a step from the table.
            const int what = random.Pick(10);
            // Each step draws from its own generator, seeded by one number. A step that is left
            // out, or that throws halfway, therefore doesn't shift the choices after it, and the
            // two engines stay in step.
            Random own{std::mt19937(random.g())};
            const Step* step = nullptr;
            if (what > 6)
            {
                // Draws until a step is allowed, so at least one must be: for a neutral job, a
                // neutral one that isn't in left.
                do step = &kSteps[random.Pick(std::size(kSteps))];
                while ((onlyNeutral && !step->isNeutral) || left.count(step->name));
            }
            // A call that the engine refuses with its own exception doesn't end the run; the
            // picture is still drawn and the next step follows.
            try
            {
                if (step) { if (!skipsNeutral || !step->isNeutral) step->go(e, own); }
                else if (what == 6) e.SetTool(MakeTool(own), i);
                else Move(e, own);
            }
            catch (const misc::qdException& x) { if (verbose && renderer) std::printf("   (%s)\n", "refused"); }
            if (verbose && renderer) std::printf("  %d %s\n", i, step ? step->name : what == 6 ? "tool" : "move");
            if (renderer) e.Render(renderer);
        }
    }
};
// Wants the first seed and the count. Names of steps to leave out start at the fourth argument, so
// the third must be given before them, as v or any other word.
int main(int c, char** v)
{
    const int first = atoi(v[1]), count = atoi(v[2]);
    const bool verbose = c > 3 && !strcmp(v[3], "v");
    int faults[4] = {}; std::size_t last = 0;
    for (int seed = first; seed < first + count; ++seed)
    {
        // Even seeds take only neutral steps from the table, odd seeds take all of them.
        Job job{{std::mt19937(seed)}, seed % 2 == 0, verbose};
        for (int i = 4; i < c; ++i) job.left.insert(v[i]);
        // Both engines start with the same block and precision, so any difference comes from the
        // calls.
        const MillingHost a({0, 0, 0}, {30, 20, 10}, 0.125f), b({0, 0, 0}, {30, 20, 10}, 0.125f);
        Renderer drawn, twin, anew;
        job.Run(*a.engine, &drawn, false);
        a.engine->Render(&drawn);
        // The second engine gets no renderer during the run and draws just once, at the end. In a
        // neutral job it also makes only the moves and tool changes.
        job.Run(*b.engine, nullptr, job.onlyNeutral);
        b.engine->Render(&twin);
        // Must come after drawn has its last picture: the full redraw goes into an empty renderer,
        // and whatever drawn and anew don't share was missed by the updates in between.
        a.engine->ForceRedraw();
        a.engine->Render(&anew);
        // The twin is compared with the redrawn picture rather than with drawn, so a stale picture
        // isn't counted a second time as a difference between the engines.
        const int stale = Compare(drawn.Get(), anew.Get(), verbose), other = Compare(anew.Get(), twin.Get(), verbose);
        last = anew.Get().size();
        if (getenv("HASH"))
        {
            if (getenv("DUMP")) for (const auto& k : anew.Get()) { for (float f : k) std::printf("%g ", f); std::printf("T\n"); }
            std::size_t h = 0;
            // The multiset gives the triangles in sorted order, so the hash doesn't depend on the
            // order in which they were drawn. The product wraps around, which is well defined for
            // an unsigned type.
            for (const auto& k : anew.Get()) for (float f : k) h = h * 1000003 + std::hash<float>()(f);
            std::printf("%d has %zu: %zx\n", seed, last, h);
        }
        if (stale) std::printf("%d stale %d\n", seed, stale), ++faults[0];
        // The same comparison has two meanings: for even seeds the neutral steps changed
        // something, for odd ones the drawing in between did. faults counts seeds, not triangles.
        if (other) std::printf("%d %s %d\n", seed, job.onlyNeutral ? "fresh" : "twin", other), ++faults[job.onlyNeutral ? 1 : 2];
        // Keeps the findings so far in the output if a later seed brings the program down.
        std::fflush(stdout);
    }
    std::printf("(last had %zu) ", last); std::printf("of %d: stale %d fresh %d twin %d\n", count, faults[0], faults[1], faults[2]);
}
