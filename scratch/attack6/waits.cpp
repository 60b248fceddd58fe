// waits FIRST COUNT: what a checked flute leaves waiting must be cut in the end, also when the state was loaded K times.
#include "tests/api/MillingHost.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <random>
using F = MillingHost::Frame;
// Plays each seed's random milling job three times, on engines left as they are, saved and loaded
// once, or saved and loaded twice, and compares the stock volumes after OnSimulationEnded. Save
// and Load carry the state through a string, and main then works on with the engine that was
// loaded. The three runs are comparable only because each draws the same random numbers, so a draw
// must never depend on k.
std::string Save(qdKinetraVerifier& e) { misc::qdMemoryIOStream s; e.SaveSimulation(s, nullptr); s.SetPosition(0); std::string t(s.GetSize(), 0); std::size_t n = t.size(); s.Read(t.data(), n); return t; }
void Load(qdKinetraVerifier& e, std::string t) { misc::qdMemoryIOStream s; s.Attach(t.data(), t.size()); e.LoadSimulation(s, nullptr); }
int main(int c, char** v)
{
    int faults = 0, waits = 0; const float lean = getenv("LEAN") ? atof(getenv("LEAN")) : 0.1f;
    for (unsigned seed = atoi(v[1]); seed < unsigned(atoi(v[1]) + atoi(v[2])); ++seed)
    {
        float waiting = 0, ends[3]; std::string told;
        for (int k = 0; k < 3; ++k)
        {
            // Reseeding here, inside the k loop, gives all three runs the same job. The lambda
            // yields steps of 0.5 and never reaches b: in(3, 11) with a remainder of 500 gives 3 +
            // floor(8) / 2 = 7, and at most 10.5.
            std::mt19937 r(seed); const auto in = [&](float a, float b) { return a + std::floor((b - a) * 2 * (r() % 1000) / 1000) / 2; };
            MillingHost h({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::WorkpieceRepresentations(2 + r() % 2)); auto* e = h.engine.get();
            const int d = 2 + r() % 4; const bool ball = r() % 2; const float tolerance = r() % 3 * 0.5f; e->SetCollisionTolerance(tolerance);
            e->SetTool(ball ? MillingHost::MakeBallMill(d) : MillingHost::MakeEndMill(d, 15), 1);
            VerifierUtil::qdvToolBehavior b; b.Flute.IsCollisionChecked = true; b.Shaft.IsCollisionChecked = r() % 2; e->SetToolBehavior(b, false);
            // With CUTS set no number is drawn for the count, so the same seed then gives other
            // positions than without it.
            const int cuts = getenv("CUTS") ? atoi(getenv("CUTS")) : 1 + r() % 3; F last = MillingHost::At(in(-4, 34), in(-4, 24), in(3, 11)); char t[300]; std::snprintf(t, 300, "d %d %s tolerance %g: %g %g %g", d, ball ? "ball" : "flat", tolerance, last.position.x, last.position.y, last.position.z); told = t;
            const float ax = r() % 2 * lean, ay = r() % 2 * lean; const bool turns = r() % 2; last.rotation = {1, ax, ay, 0};
            for (int i = 0; i < cuts; ++i) { F f = MillingHost::At(in(-4, 34), in(-4, 24), in(3, 11)); if (!turns) f.rotation = last.rotation; e->Cut(last, f); last = f; std::snprintf(t, 300, " to %g %g %g", f.position.x, f.position.y, f.position.z); told += t; }
            std::snprintf(t, 300, " axis %g %g turns %d", ax, ay, turns); told += t;
            if (getenv("CHUNKS")) e->GetNumberOfChunks();
            MillingHost o1, o2;
            if (k > 0) { Load(*o1.engine, Save(*e)); e = o1.engine.get(); }
            // The second save happens with another tool set, so what waits has to outlive a tool
            // change as well.
            if (k > 1) { e->SetTool(MillingHost::MakeEndMill(3, 15), 1); Load(*o2.engine, Save(*e)); e = o2.engine.get(); }
            const float before = e->GetCurrentStockVolume();
            if (getenv("NEXT")) { e->SetTool(MillingHost::MakeEndMill(2, 15), 1); const F s = MillingHost::At(in(-4, 34), in(-4, 24), 14), f = MillingHost::At(in(-4, 34), in(-4, 24), 14); if (atoi(getenv("NEXT")) == 1) e->Cut(s, f); else { e->BufferedCut(s, f); e->BufferedCut(f, s); std::vector<VerifierUtil::VerificationResult> results; e->SimulateBufferedCuts(results); } }
            // What waited is measured on the unloaded run alone, from the volume before the
            // optional NEXT moves to the one after the end.
            e->OnSimulationEnded(); ends[k] = e->GetCurrentStockVolume(); if (k == 0) waiting = before - ends[0];
        }
        waits += waiting > 0.01f;
        if (std::abs(ends[1] - ends[0]) > 0.15f || std::abs(ends[2] - ends[0]) > 0.15f) { ++faults; std::printf("%u waited %.3f; ends %.3f, loaded %.3f, twice %.3f  %s\n", seed, waiting, ends[0], ends[1], ends[2], told.c_str()); }
    }
    std::printf("%d waited, %d faults\n", waits, faults);
}
