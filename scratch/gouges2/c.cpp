/*
 * Checks with random jobs that the gouge list kept up during cutting equals one worked out again.
 * Each seed picks a model, targets, tools and moves; after a cut the current list is compared with
 * the list after the deviation offset has been switched there and back, and with the list after
 * the targets are set again. Restore points are tested alongside, by comparing the list after
 * going back with the one noted when the point was made. The first mismatch ends that seed and
 * counts as one bad case.
 */
#include "Host.h"
#include <random>
#include <set>
using Key = std::vector<std::array<float, 8>>;
// Flattens the reports into plain numbers so that == compares whole lists exactly, including the
// order of the entries.
Key Get(qdKinetraVerifier& e)
{
    Key k;
    for (auto& g : e.GetGougeList()) k.push_back({g.deviation, g.x, g.y, g.z, (float)g.move, (float)g.toolId, (float)g.target, (float)g.moveId});
    return k;
}
void Show(const char* n, const Key& k) { std::printf("    %s %zu:", n, k.size()); for (auto& a : k) { std::printf(" ["); for (float f : a) std::printf("%g ", f); std::printf("]"); } std::puts(""); }
int Main(int c, char** v)
{
    int first = atoi(v[1]), count = atoi(v[2]); bool verbose = c > 3;
    int bad = 0;
    // A single seed replays one case. A third argument prints its steps and differing lists, and a
    // fourth adds the gouges after each cut.
    for (int s = first; s < first + count; ++s)
    {
        std::mt19937 r(s);
        auto pick = [&](std::initializer_list<float> l) { return l.begin()[r() % l.size()]; };
        auto m = kModels[r() % 3];
        bool pulled = r() % 2;
        auto build = [&](Host& h, std::mt19937 r) {};
        Host h({0, 0, 0}, {40, 40, 20}, pick({1, 1, 0.7f, 2}), m);
        h.engine->SetMaxGougeExcessReportSize(100000);
        std::vector<VerifierUtil::TargetData> targets;
        int n = 1 + r() % 3;
        for (int i = 0; i < n; ++i)
        {
            float x = r() % 30, y = r() % 30, z = r() % 3 ? 0 : r() % 15;
            targets.push_back({Box({x, y, z}, {x + pick({0.5f, 1, 3, 10, 10}), y + pick({0.5f, 5, 10, 10}), z + pick({0.5f, 2, 5, 20 - z})}), -0.1f, 0.1f});
        }
        const bool separate = r() % 2; h.engine->SetTargets(targets, pulled, separate);
        auto& methods = h.engine->GetExperimentalMethods();
        std::vector<misc::qdstring> rps; std::vector<Key> keys;
        for (int i = 0; i < 8; ++i)
        {
            // Half of the steps keep the previous tool, so the first step needs this fallback to
            // have one at all.
            if (r() % 2) { int id = 1 + r() % 3; float d = pick({2, 4, 6, 10, 16, 30}); if (verbose) std::printf("tool %g id %d\n", d, id); h.engine->SetTool(h.MakeEndMill(d, 50), id); }
            else if (i == 0) h.engine->SetTool(h.MakeEndMill(6, 50), 1);
            MATH::Frame<float> a = h.At(r() % 40, r() % 40, pick({25, 10, 5})), b = h.At(r() % 40, r() % 40, pick({-1, 0, 3, 10}));
            if (m != VerifierUtil::QDV_FM_FIELD && r() % 2)
            {
                // Both are unit quaternions with w first: 0.9 + 0.1 = 1 for the first, which tilts
                // by about 37 degrees around y, while the second is a quarter turn around x.
                const auto turn = r() % 2 ? decltype(a.rotation){0.9486833f, 0, 0.3162278f, 0} : decltype(a.rotation){0.7071068f, 0.7071068f, 0, 0};
                a.rotation = b.rotation = turn;
            }
            if (r() % 3 == 0) a = {{b.position.x, b.position.y, 25}, b.rotation};
            if (verbose) std::printf("cut %g %g %g to %g %g %g axis %g %g %g\n", a.position.x, a.position.y, a.position.z, b.position.x, b.position.y, b.position.z, a.GetAxis().x, a.GetAxis().y, a.GetAxis().z);
            h.engine->Cut(a, b);
            if (verbose && c > 4) { Print("", *h.engine); }
            if (verbose) for (auto& t : targets) { auto b = t.mesh->GetBoundingBox(); if (i == 0) std::printf("target %g %g %g to %g %g %g\n", b.GetMinimum().x, b.GetMinimum().y, b.GetMinimum().z, b.GetMaximum().x, b.GetMaximum().y, b.GetMaximum().z); }
            // A third of the cuts skip the list, so the next one asked for has to take in several
            // cuts at once. The single -1 entry marks such a step.
            Key now = r() % 3 ? Get(*h.engine) : Key{{-1}};
            if (now == Key{{-1}}) continue;
            // The offset ends at 0, where it began, so the next list describes the same state as
            // now and has to match it.
            h.engine->SetDeviationOffset(1); h.engine->SetDeviationOffset(0);
            Key all = Get(*h.engine);
            h.engine->SetTargets(targets, pulled, separate);
            Key fresh = Get(*h.engine);
            static int sum = 0, times = 0; sum += fresh.size(); if (++times % 2000 == 0) std::printf("gouges %d in %d\n", sum, times);
            if (now != all || all != fresh) { ++bad; std::printf("%d %s step %d: incremental %d fresh %d\n", s, Name(m), i, now == all, all == fresh); if (verbose) { Show("now", now); Show("all", all); Show("fresh", fresh); } break; }
            if (m != VerifierUtil::QDV_FM_FIELD && r() % 2) { rps.push_back(methods.CreateRestorePoint()); keys.push_back(fresh); }
            else if (!rps.empty() && r() % 3 == 0)
            {
                int k = r() % rps.size();
                methods.Restore(rps[k]);
                Key back = Get(*h.engine);
                if (back != keys[k]) { ++bad; std::printf("%d %s step %d: restored differs\n", s, Name(m), i); if (verbose) { Show("was", keys[k]); Show("back", back); } break; }
                // Points made after the restored one belong to steps that are now undone, so they
                // are dropped. Both vectors shrink together because keys[k] is the list for
                // rps[k].
                rps.resize(k + 1); keys.resize(k + 1);
            }
        }
    }
    std::printf("%d bad\n", bad);
    return 0;
}
int main(int c, char** v) try { return Main(c, v); } catch (const misc::qdException& e) { std::printf("threw %s\n", e.GetMessage().ToUtf8().c_str()); return 1; }
