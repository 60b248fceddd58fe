// holes: gouges right through targets of odd form, on all models
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
using H = MillingHost; using P = H::Point;
// An end mill plunges twice at the middle of the stock, first to a middle height and then right
// through, and the gouges are printed after each plunge. Boxes merges a list of boxes into the one
// mesh of a target, so a target can have gaps along the tool's path. Run repeats the case for
// three models, with pull on and off.
auto Boxes(std::vector<std::array<P, 2>> b)
{
    std::vector<cadcam::qdTMesh<float>> all; for (auto& [l, h] : b) all.push_back(cadcam::MakeBox(l, h));
    // The first box seeds the result, so the list must not be empty.
    auto r = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(all[0]);
    for (size_t i = 1; i < all.size(); ++i) r->Merge(all[i]);
    return r;
}
void Run(const char* name, const std::vector<std::vector<std::array<P, 2>>>& targets, float d, float from, float tip, bool multi, P stock = {60, 60, 40}, bool byZ = true)
{
    for (auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (bool pull : {true, false})
        {
            H h({0, 0, 0}, stock, 1, model);
            std::vector<VerifierUtil::TargetData> t;
            for (auto& b : targets) { VerifierUtil::TargetData x; x.mesh = Boxes(b); t.push_back(x); }
            h.engine->SetTargets(t, pull, multi); h.engine->EnableZGouge(byZ);
            h.engine->SetTool(h.MakeEndMill(d, 80), 5);
            // The list is kept in g0 because the deeper plunge below changes what the engine
            // reports.
            h.engine->Cut(h.At(30, 30, 60), h.At(30, 30, from)); auto g0 = h.engine->GetGougeList();
            h.engine->Cut(h.At(30, 30, 60), h.At(30, 30, tip));
            std::printf("%-12s model %d pulled %d: before %zu", name, model, pull, g0.size());
            for (auto& g : g0) std::printf(" [%d: %g at %g %g %g]", g.target, g.deviation, g.x, g.y, g.z);
            std::printf("  after");
            for (auto& g : h.engine->GetGougeList()) std::printf(" [%d: %g at %g %g %g tool %d]", g.target, g.deviation, g.x, g.y, g.z, g.toolId);
            std::puts("");
        }
}
int main()
{
    using B = std::array<P, 2>;
    // The box spans z 5 to 30, so the first plunge stops inside it at 10 and the second leaves it
    // and the stock at -1.
    Run("plain", {{B{P{10, 10, 5}, P{50, 50, 30}}}}, 10, 10, -1, false);
    // One target with a gap from 15 to 20: the plunge to 10 has already crossed the upper box and
    // cut 5 into the lower.
    Run("stacked", {{B{P{10, 10, 5}, P{50, 50, 15}}, B{P{10, 10, 20}, P{50, 50, 30}}}}, 10, 10, -1, false);
    Run("two", {{B{P{10, 10, 5}, P{50, 50, 15}}}, {B{P{10, 10, 20}, P{50, 50, 30}}}}, 10, 10, -1, true);
    // Two targets share the plane z = 15.
    Run("touching", {{B{P{10, 10, 5}, P{50, 50, 15}}}, {B{P{10, 10, 15}, P{50, 50, 30}}}}, 10, 10, -1, true);
}
