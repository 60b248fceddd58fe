// handover FIRST COUNT: a bar is parted, maybe not quite, and a sub-spindle comes for its end: what its jaws and those of
// the chuck touch, by chunk, while the stock turns and while it stands; then one part goes.
#define main main2
#include "/work/desk/breaker/lathe/holders.cpp"
#undef main
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
// now starts at 1 because the bar is whole before the first call. If parting leaves a core and no
// change is told, it still holds the right number.
struct Watcher : VerifierUtil::qdvChunkDetectionHandler { int now = 1;
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t n) override { now = n; }
    void OnChunksChanged(qdKinetraVerifier&, int, int, int, int) override {} };
int main(int, char** a)
{
    int bad = 0;
    for (int seed = atoi(a[1]); seed < atoi(a[1]) + atoi(a[2]); ++seed) {
        std::mt19937 r(seed); const int axis = r() % 3; const Q bars[] = {{0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, -0.5f, -0.5f, -0.5f}, {}}; const Q bar = bars[axis];
        qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); const float precision = r() % 2 ? 0.5f : 0.3f; e.SetPrecision(precision); e.SetCollisionTolerance(0); e.SetRapidCollisionTolerance(0);
        e.SetStockCylinder(40, 9, {0, 0, 0}, bar.Rotate({0, 0, 1}), {}, {});
        e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const bool watches = r() % 2; const auto watcher = misc::MakeAutoPointer<Watcher>(); if (watches) e.EnableIncrementalChunkDetection(watcher);
        // The insert is made 12 long so that it reaches the axis from outside the bar. The holder
        // begins at 11, which at the deepest end of -0.2 puts it at 10.8, still clear of the bar's
        // radius of 9. That is why no collision is expected when parting.
        Tool t = kTools[1]; t.holder = {{6, 0.3}, {6, 1.7}, {30, 1.7}, {30, 0.3}}; t.flute = {{0, 0}, {0, 2}, {12, 2}, {12, 0}}; t.holder = {{11, 0.3}, {11, 1.7}, {30, 1.7}, {30, 0.3}}; t.holderThick = t.fluteThick;
        e.SetTool(Make(t), 1);
        VerifierUtil::qdvToolBehavior b; e.GetToolBehavior(b, false); b.Flute.SimulateThicknessInTurning = b.Holder.SimulateThicknessInTurning = true; b.Holder.IsCollisionChecked = true; e.SetToolBehavior(b, false);
        auto at = [&](float x, float z) { return Frame{bar.Rotate({x, 0, z}), bar}; };
        // The tip stops on the axis, a little past it, a hair to either side, or at radius 1. Only
        // the last leaves a core that holds the bar together, so 1e-5 counts as parted.
        const float end = std::array{0.f, -0.2f, 1.f, 1e-5f, -1e-5f}[r() % 5], z = r() % 2 ? 20 : 19.7f;
        // Compares exactly, which suits the counts, flags and ids given to it, and prints only
        // what differs.
        auto tell = [&](const char* what, double got, double expected) { if (got != expected) ++bad, std::printf("%d axis %d end %g z %g precision %g watches %d: %s %g, expected %g\n", seed, axis, end, z, precision, watches, what, got, expected); };
        e.Cut(at(12, z), at(end, z)); tell("collision when parting", e.GetVerificationResult(), 0);
        e.SetRapidMode(true); e.Cut(at(end, z), at(12, z)); tell("collision on the way back", e.GetVerificationResult(), 0);
        e.Cut(at(12, z), at(12, 50)); tell("collision beside the bar", e.GetVerificationResult(), 0);
        const int pieces = end == 1 ? 1 : 2;
        if (watches) tell("told pieces", watcher->now, pieces);
        std::vector<int> ids; e.GetChunks(ids); tell("pieces", ids.size(), pieces);
        // jaws
        e.SetCollidingChunksEnabled(true);
        // low and high reach in to radius 8 and so 1 into the bar, one on each side of the cut.
        // clear stays 0.2 outside the bar's radius of 9.
        const auto low = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({8, -3, 2}, {15, 3, 10})), high = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({8, -3, 30}, {15, 3, 38})), clear = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({9.2f, -3, 2}, {15, 3, 38}));
        // Stands inside the groove, which runs from z to z + 2, with 0.4 to spare on both sides.
        // It ends at radius 1.5, so it also misses a core of radius 1.
        const auto between = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({1.5f, -3, z + 0.4f}, {15, 3, z + 1.6f}));
        // The order matters: the checks below expect the first two meshes to have the ids 1 and 2.
        for (auto& m : {low, high, clear, between}) e.AddCollisionMesh(m, 0.f, {{}, bar});
        for (int turns : {1, 0}) {
            e.SetTurningSpindleMode(turns ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
            e.CheckCollisionMeshes(); std::vector<VerifierUtil::MeshCollisionReport> reports; e.GetCollidingMeshes(reports);
            tell("jaws that touch", reports.size(), 2);
            // The two jaws must name the same chunk while the core holds, and different ones once
            // the bar is parted.
            if (reports.size() == 2) { tell("first", reports[0].meshId, 1); tell("second", reports[1].meshId, 2); tell("same chunk", reports[0].chunkId == reports[1].chunkId, pieces == 1); }
        }
        // Takes away the chunk that the high jaw touches, so only the low jaw may still be told.
        // With a single piece this would remove the whole bar, hence the test for two.
        if (pieces == 2) { std::vector<VerifierUtil::MeshCollisionReport> reports; e.GetCollidingMeshes(reports); if (reports.size() == 2) { const int other = reports[1].chunkId; e.DeleteChunk(other);
            for (int turns : {1, 0}) { e.SetTurningSpindleMode(turns ? VerifierUtil::TURNING_SPINDLE_ON : VerifierUtil::TURNING_SPINDLE_OFF);
                e.CheckCollisionMeshes(); e.GetCollidingMeshes(reports); tell("jaws that touch after the part has gone", reports.size(), 1); }
            // Rapid mode is still on from the way back. The tool comes down the axis through the
            // place of the deleted part and stops 2.5 above the cut, so any material remembered
            // there would show as a collision.
            e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); e.Cut(at(0, 40), at(0, z + 2.5f)); tell("collision where the part was", e.GetVerificationResult(), 0); } }
    }
    std::printf("%d bad\n", bad);
}
