// ribs FIRST COUNT: slits at round numbers in passes of some depth, from all sides, beside loose pieces and leaning mills, with ways back:
// whether the chunk handler was told what a whole look finds.
#include "perf.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include <random>
// Cuts random slits into a 16 x 12 x 10 block and compares the piece count last sent to the
// watcher with the count the engine gives when asked. The watcher starts at 1, the whole block,
// and keeps the newest number. A round draws its choices from a generator seeded with the round
// number, so a reported round can be run again alone with COUNT 1. The first mismatch ends its
// round, and a third argument adds the log of moves that led to it.
struct Watcher : VerifierUtil::qdvChunkDetectionHandler
{
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t, std::uint64_t now) override { count = now; }
    void OnChunksChanged(qdKinetraVerifier&, int, int, int, int) override {}
    std::uint64_t count = 1;
};
int main(int argc, char** argv)
{
    SetThreads(1); setenv("ONE", "1", 1);
    int bad = 0, cuts = 0;
    const bool verbose = argc > 3;
    for (int round = atoi(argv[1]); round < atoi(argv[1]) + atoi(argv[2]); ++round)
    {
        std::mt19937 random(round);
        // The sequence of picks is what a seed stands for: a pick added, dropped or moved gives
        // the later steps of old rounds other values.
        const auto pick = [&](int n) { return int(random() % n); };
        const float precision = pick(2) ? 1 : 0.5f;
        const float size[3] = {16, 12, 10};
        auto e = MakeEngine(kBoards, precision, {0, 0, 0}, {16, 12, 10});
        auto watcher = misc::MakeAutoPointer<Watcher>();
        e->EnableIncrementalChunkDetection(watcher);
        const float offs[] = {0, 0, 0, 1e-5f, 1e-3f, -1e-3f, 0.02f};
        // Snaps v to a multiple of the precision, shifts it half a step one time in three, then
        // adds a small offset that is 0 in three of seven draws. With precision 1, 6.4 becomes 6
        // or 6.5, perhaps with 0.001 added or taken away.
        const auto round_ = [&](float v) { return std::round(v / precision) * precision + (pick(3) ? 0 : precision / 2) + offs[pick(7)]; };
        std::string log; struct Pt { misc::qdstring id; std::uint64_t count; size_t at; }; std::vector<Pt> points;
        for (int step = 0; step < 12; ++step)
        {
            // a slit across `axis`, going down along `down`, the mill's way along `way`
            const int down = pick(3), across = (down + 1 + pick(2)) % 3, way = 3 - down - across;
            const bool up = pick(2);
            P3 dir{}; dir[down] = up ? 1 : -1;
            const Quat q = Quat::FromDirection(dir) * Quat{};
            // One time in three 1 to 4 times the precision, otherwise 0.1 to 0.9 of it.
            const float d = pick(3) == 0 ? precision * (1 + pick(4)) : precision * 0.1f * (1 + pick(9));
            const int kind = pick(4);
            e->SetTool(kind == 0 ? misc::MakeAutoPointer<cadcam::qdSpherMill>(std::max(d, 1.f), Holder(), 80., 60., Arbor(), kMetric) : Tool(misc::MakeAutoPointer<cadcam::qdEndMill>(d, Holder(), 80., 60., Arbor(), kMetric)), 0);
            const float at = round_(size[across] * pick(101) / 100.f);
            const float bottom = pick(3) ? -1 : round_(size[down] * pick(101) / 100.f);
            const int passes = 1 + pick(3);
            const Quat lean = pick(4) == 0 ? Lean(pick(3) * 0.1f, pick(3) * 0.1f) : Quat{};
            float from = -2, to = size[way] + 2; if (pick(3) == 0) to = round_(size[way] * pick(101) / 100.f);
            for (int pass = 1; pass <= passes; ++pass)
            {
                // Passes share the way from the top to the bottom evenly: size 12, bottom -1 and
                // two passes give 5.5 and -1. Coming from below this is mirrored to 6.5 and 13.
                const float depth = size[down] - (size[down] - bottom) * pass / passes;
                P3 a; a[across] = at; a[down] = up ? depth : size[down] - depth; a[way] = from; P3 b = a; b[way] = to;
                std::unique_ptr<misc::qdMemoryIOStream> stream;
                e->Cut({a, q * lean}, {b, q * lean}); ++cuts;
                char t[200]; snprintf(t, 200, "  d %g k%d (%g %g %g)-(%g %g %g) dir %g %g %g lean %g: told %d\n", d, kind, a.x, a.y, a.z, b.x, b.y, b.z, dir.x, dir.y, dir.z, lean.x + lean.y, int(watcher->count)); log += t;
            }
            // A point keeps the told count of its moment, which the engine's own count must equal
            // after going back. The watcher is then set by hand, so that later checks start from
            // the restored state.
            if (const auto what = pick(8); what == 0) { points.push_back({e->GetExperimentalMethods().CreateRestorePoint(), watcher->count, log.size()}); log += "  point\n"; }
            else if (what == 1 && !points.empty()) { const auto& p = points[pick(points.size())]; try { e->GetExperimentalMethods().Restore(p.id); } catch (...) { points.clear(); continue; } log += "  back\n"; const auto now = e->GetNumberOfChunks(); if (now != p.count) { ++bad; printf("round %d step %d: back at %d, were %d\n%s", round, step, int(now), int(p.count), verbose ? log.c_str() : ""); break; } watcher->count = now; }
            else if (what == 2) { VerifierUtil::RefineBox b{{}, {}, 2 + pick(3), 0}; for (int a = 0; a < 3; ++a) { b.minimum[a] = round_(size[a] * pick(50) / 100.f); b.maximum[a] = b.minimum[a] + 1 + pick(8); } e->Refine({b}); log += "  refine\n"; }
            if (pick(6) == 0) { std::vector<int> ids; e->GetChunks(ids); if (ids.size() > 1) e->DeleteChunk(ids[pick(ids.size())]), log += "  delete\n"; }
            if (pick(3)) continue;
            // The told count is read first, so a message sent while the engine counts cannot hide
            // a difference.
            const auto told = watcher->count; const auto real = e->GetNumberOfChunks();
            if (told != real) { ++bad; printf("round %d step %d: told %d, are %d (precision %g)\n%s", round, step, int(told), int(real), precision, verbose ? log.c_str() : ""); break; }
        }
        fflush(stdout);
    }
    printf("%d wrong of %d cuts\n", bad, cuts);
}
