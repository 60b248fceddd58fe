// Several threads at two engines that exchange chunks, refine in the background and are drawn; handlers throw at times.
#include "tests/api/MillingHost.h"
#include "examples/Picture.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include <atomic>
#include <map>
#include <mutex>
#include <random>
#include <thread>
// Lets six threads call two engines at random for about 24 seconds, while the progress handlers
// abort, throw and call back into their engine. Four threads mill, split, merge, save and load,
// and two only draw. Exceptions are counted by their text and the loop goes on, so the result is a
// table of messages and a note for a thread that stood still. The handlers need their engine
// pointer before they are set.
struct Thrower : qdKinetraVerifierProgressHandler
{
    std::atomic<int> n = 0; qdKinetraVerifier* e;
    // Holds as long as the count stands at 5, 42, 79 and so on, not for a single question.
    bool IsAborted() override { return n % 37 == 5; }
    void SetCount(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}
    // The order decides when multiples meet: at 55 the engine is called before the throw, and at
    // 253 the first throw leaves the rest out.
    void SetPosition(std::int32_t) override { if (++n % 23 == 0) throw std::runtime_error("host"); if (n % 5 == 0) e->GetCurrentStockVolume(); if (n % 11 == 0) misc::ThrowException("host's own"); }
};
int main()
{
    MillingHost a({0, 0, 0}, {40, 40, 20}, 0.7f, VerifierUtil::QDV_FM_DEXELBLOCK), b({0, 0, 0}, {40, 40, 20}, 0.7f, VerifierUtil::QDV_FM_DEXELBLOCK);
    Thrower ta, tb; ta.e = a.engine.get(); tb.e = b.engine.get();
    std::mutex m; std::map<std::string, int> said; std::atomic<bool> stop = false; std::atomic<long> calls = 0; std::atomic<long> beat[6] = {};
    for (auto* h : {&a, &b}) { h->engine->SetTool(MillingHost::MakeEndMill(6, 30), 1); h->engine->SetProgressHandler(h == &a ? &ta : &tb); }
    // Threads 4 and 5 make their picture inside the thread, because an OpenGL context is current
    // for one thread.
    auto work = [&](int id) {
        std::mt19937 r(id); std::unique_ptr<Picture> picture; if (id >= 4) picture = std::make_unique<Picture>(60);
        while (!stop) {
            auto& e = *(r() % 2 ? a : b).engine; auto& o = &e == a.engine.get() ? *b.engine : *a.engine; ++calls; ++beat[id];
            try {
                if (picture) { e.Draw(); glFinish(); continue; }
                const float x = r() % 40, y = r() % 40, z = r() % 20 - 1.f;
                switch (r() % 16) {
                case 0: case 1: case 2: e.Cut(MillingHost::At(x, -9, z), MillingHost::At(x, 49, z)); break;
                case 3: for (int i = 0; i < 30; ++i) e.BufferedCut(MillingHost::At(x, y, z), MillingHost::At(y, x, z)); { std::vector<VerifierUtil::VerificationResult> v; e.SimulateBufferedCuts(v); } break;
                case 4: e.GetMesh(nullptr, 0, false); break;
                case 5: { std::vector<int> ids; e.GetChunks(ids); if (ids.size() > 1) e.SplitOffChunksWithIds({ids.back()}, o); } break;
                case 6: e.MergeChunksAfterSplit(o); break;
                case 7: e.StartRefine({}, 0); break;
                case 8: e.StopRefine(); break;
                case 9: e.SetCollisionTolerance(0.1f); e.SetMeshQuality(1 + r() % 2); break;
                case 10: e.ResetToInitialStock(); break;
                case 11: e.GetCurrentStockVolume(); e.GetNumberOfChunks(); break;
                case 12: e.SetStockCube({0, 0, 0}, {40, 40, 20}, {}, {}); break;
                case 13: e.DiscardBufferedCuts(); break;
                // The file name carries the thread's number, so two threads do not write to the
                // same file. The loading engine gets its own handler set again afterwards.
                case 14: e.SaveSimulation(misc::qdstring(L"/tmp/attack" + std::to_wstring(id)), nullptr); o.LoadSimulation(misc::qdstring(L"/tmp/attack" + std::to_wstring(id)), nullptr); o.SetProgressHandler(&o == a.engine.get() ? &ta : &tb); break;
                case 15: e.StartAutoRefine(10, {}); break;
                }
            }
            catch (const misc::qdException& x) { std::scoped_lock l(m); ++said[x.GetMessage().ToUtf8().substr(0, 110)]; }
            catch (const std::exception& x) { std::scoped_lock l(m); ++said[std::string("std ") + x.what()]; }
        } };
    std::vector<std::thread> t; for (int i = 0; i < 6; ++i) t.emplace_back(work, i);
    // The beat rises before a call starts, so an unchanged beat means one call has lasted the
    // whole 3 seconds.
    long last[6] = {}; for (int s = 0; s < 8; ++s) { std::this_thread::sleep_for(std::chrono::seconds(3)); for (int i = 0; i < 6; ++i) { if (beat[i] == last[i]) std::printf("thread %d did nothing for 3 s\n", i); last[i] = beat[i]; } }
    stop = true; for (auto& x : t) x.join();
    for (auto& [k, n] : said) std::printf("%6d %s\n", n, k.c_str());
    // The handlers were declared after the hosts and are destroyed before them, so the engines
    // must let go of them first.
    a.engine->SetProgressHandler(nullptr); b.engine->SetProgressHandler(nullptr);
    std::printf("%ld calls\n", calls.load());
}
