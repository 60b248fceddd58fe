// damaged FIRST STEP [model]: a saved simulation with every STEP-th byte changed, one at a time, and cut off there. A load
// that fails leaves the engine as it was; one that doesn't leaves an engine that works. Two threads share the file.
#include "tests/api/MillingHost.h"
#include "foundation/qdException.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include <atomic>
#include <chrono>
#include <iostream>
#include <map>
#include <set>
#include <thread>
using F = MillingHost::Frame;
// Saves a simulation with cuts, tools and restore points, damages its bytes in four ways at each
// chosen place, and loads the result into a working engine. A refused load must leave the engine
// saving the same bytes as before; an accepted one is followed by further calls that may fail only
// with the library's own exception. Two threads draw places from one counter, each with an engine
// of its own.
std::string Save(qdKinetraVerifier& e) { misc::qdMemoryIOStream s; e.SaveSimulation(s, nullptr); s.SetPosition(0); std::string t(s.GetSize(), 0); std::size_t n = t.size(); s.Read(t.data(), n); return t; }
// The stream is attached to the string's own memory, so t has to be writable and must outlive the
// call.
void Load(qdKinetraVerifier& e, std::string& t) { misc::qdMemoryIOStream s; s.Attach(t.data(), t.size()); e.LoadSimulation(s, nullptr); }
int main(int c, char** v)
{
    const int first = atoi(v[1]), step = atoi(v[2]), model = c > 3 ? atoi(v[3]) : 3;
    MillingHost h({0, 0, 0}, {12, 8, 6}, 2, VerifierUtil::WorkpieceRepresentations(model)); auto& e = *h.engine; auto& x = e.GetExperimentalMethods();
    e.SetTool(MillingHost::MakeEndMill(3, 15), 1);
    // Twelve cuts in three operations, with another tool from the seventh on. Models above 1 also
    // get restore points after the fifth and the tenth cut.
    for (int i = 0; i < 12; ++i) { e.SetMoveID(i); e.SetOperation(i / 4); if (i == 6) e.SetTool(MillingHost::MakeBallMill(4), 2); e.Cut(h.At(-3, i % 5 * 2, 5 - i * 0.2f), h.At(15, i % 5 * 2, 5 - i * 0.2f)); if (model > 1 && i % 5 == 4) x.CreateRestorePoint(); }
    e.CircularCut(h.At(3, 4, 2), h.At(9, 4, 2), {6, 4, 2}, {0, 0, 1}); if (model > 1) e.ThreadCut(h.At(3, 4, 2), h.At(9, 4, 2));
    const std::string saved = Save(e); std::cout << saved.size() << " bytes\n"; std::atomic<std::size_t> next = first; std::atomic<int> refused, taken, faults; 
    // Each thread starts with a different tool and cut than the saved simulation, so a refused
    // load that changes something shows in the bytes.
    const auto work = [&](int thread)
    {
        MillingHost o({0, 0, 0}, {12, 8, 6}, 2, VerifierUtil::WorkpieceRepresentations(model)); o.engine->SetTool(MillingHost::MakeEndMill(2, 15), 7); o.engine->Cut(o.At(-3, 2, 4), o.At(15, 2, 4));
        // before is what the engine must still save after a refused load; it is taken again
        // whenever the content changes on purpose.
        std::string good = saved, before = Save(*o.engine);
        // fetch_add hands each place to one thread, however fast the other one is.
        for (std::size_t i; (i = next.fetch_add(step)) < saved.size();)
            for (const int how : {0, 1, 2, 3})
            {
                // Flips the lowest bit, sets all bits, adds 2, or cuts the file off before byte i.
                // A byte 0x41 becomes 0x40, 0xff or 0x43.
                std::string d = saved; if (how == 0) d[i] ^= 1; if (how == 1) d[i] = char(0xff); if (how == 2) d[i] += 2; if (how == 3) d.resize(i);
                const auto begin = std::chrono::steady_clock::now();
                // Every failure goes on with the next damage, so what follows runs only after an
                // accepted load.
                try { Load(*o.engine, d); }
                catch (const misc::qdException& z) { ++refused; if (Save(*o.engine) != before) { ++faults; std::cout << "FAULT changed after error " << z.GetFullMessage().ToUtf8() << ", byte " << i << " how " << how << std::endl; before = Save(*o.engine); } continue; }
                catch (const std::exception& z) { ++faults; std::cout << "FAULT std " << z.what() << " byte " << i << " how " << how << std::endl; continue; }
                ++taken;
                // Damaged content may make later calls fail, but only with qdException; any other
                // exception counts as a fault.
                const auto attempt = [&](auto f) { try { f(); } catch (const misc::qdException&) {} catch (const std::exception& z) { ++faults; std::cout << "FAULT later std " << z.what() << " byte " << i << " how " << how << std::endl; } };
                auto& q = *o.engine; auto& y = q.GetExperimentalMethods();
                attempt([&] { q.GetNumberOfChunks(); });
                attempt([&] { std::vector<float> a, b; y.GetRemovedVolumesAndMoveIds(a, b); std::map<std::int32_t, VerifierUtil::ToolRecord> t; std::map<std::int32_t, VerifierUtil::MoveRecord> m; y.GetToolsAndMoves(t, m); });
                if (how < 2) attempt([&] { q.ResimulateStock(); });
                attempt([&] { q.SetTool(MillingHost::MakeEndMill(3, 15), 1); q.Cut(o.At(-3, 3, 3), o.At(15, 3, 3)); });
                // What an engine saves after such a load should be loadable by a fresh one.
                attempt([&] { std::string s = Save(q); MillingHost p; Load(*p.engine, s); });
                const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin; if (time.count() > 20) std::cout << "SLOW " << time.count() << " byte " << i << " how " << how << std::endl;
                // Puts sound content back, so that one damage can't affect the next test.
                Load(q, good); before = Save(q);
            }
    };
    // The counters are read after both threads have ended.
    std::thread a(work, 0), b(work, 1); a.join(); b.join();
    std::cout << refused << " refused, " << taken << " taken, " << faults << " faults\n"; return faults > 0;
}
