// Level arcs while somebody follows them, and of moves that add material
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvFieldWorkpiece.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include <cstdio>
using namespace Verifier;
using namespace Verifier::Programs;
using F = cadcam::qdTPoint3d<float>;
// Makes the same three-quarter arc under different conditions and hands back its heights, volume
// and report flags. The mode chooses whether engagement is tracked, material is added or
// collisions are checked, and whether the arc is cut in one move or in chords. The main function
// runs modes in pairs that ought to agree, and counts the nails that do not. Each run has its own
// engine, so nothing carries over from one to the next.
std::vector<float> Run(const Mill& mill, int mode, double& volume, std::uint32_t& flags)
{
    qdvRecordedEngine e;
    e.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    e.SetPrecision(0.25f);
    e.SetStockCube({0, 0, 0}, {30, 30, 15}, {}, {});
    std::fprintf(stderr, "%d ", mode);
    e.SetTool(mill.Make(), 0);
    if (mode == 1) e.StartEngagementTracking(0.5f, 0.1f, 0.1f);
    const bool adds = mode == 3 || mode == 4;
    // Nine passes at y = 3 to 27 first lower the stock to 2, as the arc at 8 needs room to add
    // material. The behaviour is changed only afterwards, or these passes would add as well.
    if (adds) { for (float y = 3; y < 30; y += 3) e.Cut({{0, y, 2}, {}}, {{30, y, 2}, {}}); VerifierUtil::qdvToolBehavior b; b.Flute = {.AddMaterial = true}; e.SetToolBehavior(b, false); }
    if (mode == 5 || mode == 6) { VerifierUtil::qdvToolBehavior b; b.Flute.IsCollisionChecked = true; b.Flute.RemovesMaterial = false; e.SetToolBehavior(b, false); }
    const float z = adds ? 8 : 6;
    const auto cut = [&] {
        if (mode == 4 || mode == 6)
        {
            F last{20, 15, z};
            // 1600 chords over 270 degrees at radius 5 stay within about 5e-6 of the arc, far
            // below the 2e-3 allowed in the comparison.
            for (int i = 1; i <= 1600; ++i) { const double a = i * std::numbers::pi * 1.5 / 1600; const F next(15 + 5 * std::cos(a), 15 + 5 * std::sin(a), z); e.Cut({last, {}}, {next, {}}); last = next; }
        }
        else e.CircularSweepCut({{20, 15, z}, {}}, 270, {15, 15, z}, {0, 0, 1}, 0, 0);
        flags = e.GetVerificationResult();
    };
    // Cuts once, goes back and lets the cut below do it again from the restored stock.
    if (mode == 2) { const auto id = e.CreateRestorePoint(); cut(); e.Restore(id); }
    cut();
    e.OnSimulationEnded();
    volume = e.GetCurrentStockVolume();
    const auto heights = dynamic_cast<qdvFieldWorkpiece&>(e.GetActiveWorkpiece()).GetHeightField().GetHeights();
    // The heights are copied, since the field goes away with the engine on return.
    return {heights.begin(), heights.end()};
}
int main() try
{
    const std::pair<const char*, Mill> mills[] = {{"flat", Mill().Line({3, 0}).Line({3, 20}).Line({0, 20})}, {"ball", Mill().Arc({0, 3}, {3, 3}, false).Line({3, 20}).Line({0, 20})}};
    for (const auto& [name, mill] : mills)
        for (const auto& [a, b, what] : {std::tuple{0, 1, "followed"}, {3, 4, "added"}, {5, 6, "checked"}})
        {
            double va, vb; std::uint32_t fa, fb;
            const auto x = Run(mill, a, va, fa), y = Run(mill, b, vb, fb);
            int wrong = 0; float worst = 0;
            // One index fits both lists because stock and precision are equal in every run.
            for (std::size_t i = 0; i < x.size(); ++i) { const float d = std::abs(x[i] - y[i]); wrong += d > 2e-3f; worst = std::max(worst, d); }
            std::printf("%s %s: %d differ, by %g; volumes %.3f %.3f; reports %x %x\n", name, what, wrong, worst, va, vb, fa, fb);
        }
}
catch (const misc::qdException& e) { std::fflush(stdout); std::puts("threw"); }
