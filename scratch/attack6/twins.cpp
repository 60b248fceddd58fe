// twins FIRST COUNT [v]: two engines get the same calls; one of them is saved and loaded again and again in between. They
// must agree. MODEL=1..3 takes one model, CACHE=1 keeps moves in files, THREADS=4 runs as many seeds at once.
#include "tests/api/MillingHost.h"
#include "foundation/qdException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include <atomic>
#include <cmath>
#include <cstring>
#include <functional>
#include <iostream>
#include <map>
#include <random>
#include <sstream>
#include <thread>
using E = qdKinetraVerifier; using F = MillingHost::Frame; using P = MillingHost::Point;
using Host = std::unique_ptr<E, decltype(&FreeVerifier)>;
// Gives two engines the same random calls and saves and loads one of them in between, in several
// ways. Seed runs one such history: both passes each call to the two engines and compares their
// errors, Ask turns the state of an engine into text, and Agree compares the texts. The first
// disagreement ends the seed, while the counters are shared by all threads and summed up by main.
std::string Content(misc::qdMemoryIOStream& s) { s.SetPosition(0); std::string t(s.GetSize(), 0); std::size_t n = t.size(); s.Read(t.data(), n); return t; }
// Disturbs a running load from inside its progress calls, once left of them have gone by.
struct Stop : qdKinetraVerifierProgressHandler
{
    int left; int how; ///< 0 stops, 1 throws something, 2 asks, 3 tries to change
    E* engine; int calls = 0;
    Stop(int left, int how, E* engine) : left(left), how(how), engine(engine) {}
    // The exception is thrown once, as left is set far out of reach first. Asking and changing
    // repeat with each later call. A Reset during the load has to be refused.
    void Act() { ++calls; if (--left > 0) return; if (how == 1) { left = 1 << 30; throw std::runtime_error("host"); } if (how == 2) engine->GetCurrentStockVolume(); if (how == 3) try { engine->Reset(); std::cout << "RESET WAS TAKEN\n"; } catch (const misc::qdException&) {} }
    bool IsAborted() override { return how == 0 && left <= 0; }
    void SetCount(std::int32_t) override { Act(); } void SetPosition(std::int32_t) override { Act(); } std::uint32_t Advance(std::uint32_t) override { Act(); return 0; } void SetOperationKind(std::int32_t) override {}
};
struct Twin { E* e; std::vector<misc::qdstring> points; std::string said; };
// Takes the generator by value, so both engines are asked about the same points. Nine digits keep
// different floats apart. Agree depends on the form of the text: a colon between id and volume,
// and spaces between values.
std::string Ask(E& e, std::mt19937 r)
{
    std::ostringstream o; o.precision(9);
    o << "volume " << e.GetCurrentStockVolume() << " initial " << e.GetInitialStockVolume();
    std::vector<float> v, ids; e.GetExperimentalMethods().GetRemovedVolumesAndMoveIds(v, ids);
    o << " removed"; for (std::size_t i = 0; i < v.size(); ++i) o << ' ' << ids[i] << ':' << v[i];
    std::vector<std::int32_t> t; e.GetExperimentalMethods().GetAllCustomToolIds(t); o << " tools"; for (int i : t) o << ' ' << i;
    std::map<std::int32_t, VerifierUtil::ToolRecord> tools; std::map<std::int32_t, VerifierUtil::MoveRecord> moves; e.GetExperimentalMethods().GetToolsAndMoves(tools, moves);
    o << " moves"; for (auto& [n, m] : moves) o << ' ' << n << '/' << m.toolIndex << '/' << m.partCode << '/' << m.startLength << '/' << m.end.position.x;
    o << " surface";
    for (int i = 0; i < 12; ++i)
    {
        // Points lie in the stock of 30 by 20 by 10, in steps of a tenth. The outputs start with
        // fixed values, so one that isn't set reads the same for both engines.
        P at{float(r() % 300) / 10, float(r() % 200) / 10, float(r() % 100) / 10}, point, normal; float id = -5, dev = 0; int part = -5, tool = -5, target = -5; bool cut = false, flag = false, hasDev = false, chunk = false;
        const bool found = e.SelectSurfaceInfo3d(at, &point, &normal, &id, &dev, &part, &tool, &cut, &flag, &target, &hasDev, &chunk, 5);
        o << " [" << found; if (found) o << ' ' << id << ' ' << part << ' ' << tool << ' ' << cut << ' ' << flag; o << ']';
    }
    // The toss comes from the copied generator, so both list their chunks or neither does.
    std::vector<int> chunks; if (r() % 3 == 0) { e.GetChunks(chunks); o << " chunks"; for (int i : chunks) o << ' ' << i; }
    return o.str();
}
/// Axes that turn go in other steps after a load, which takes some hundredths more or less.
bool Agree(const std::string& a, const std::string& b)
{
    // Goes through both texts word by word. EXACT allows no difference at all.
    std::istringstream x(a), y(b); std::string s, t; const float most = getenv("EXACT") ? 0 : 0.3f;
    for (;;)
    {
        const bool more = !!(x >> s), also = !!(y >> t); if (more != also) return false; if (!more) return true; if (s == t) continue;
        // What stands before a colon is an id and has to match exactly.
        const auto p = s.find(':'), q = t.find(':'); if (p != q || (p != std::string::npos && s.substr(0, p) != t.substr(0, q))) return false;
        if (p != std::string::npos) { s = s.substr(p + 1); t = t.substr(q + 1); }
        // Numbers may differ by most if neither is negative and at least one has a decimal point;
        // ids and counts, written without one, must be equal. So 7:12.4 agrees with 7:12.6, but
        // not with 8:12.4, and 12 doesn't agree with 13. Words with slashes are no plain numbers
        // and must match as they are.
        char *e, *f; const float u = strtof(s.c_str(), &e), v = strtof(t.c_str(), &f); if (*e || *f || u < 0 || v < 0 || std::abs(u - v) > most || s.find('.') == std::string::npos && t.find('.') == std::string::npos) return false;
    }
}
std::atomic<int> faults, loads, refused, restored, missing;
// a is never loaded, b is the one that goes through files. Every draw comes from r in order, so a
// changed toss changes the rest of the history.
void Seed(unsigned seed, bool verbose)
{
    std::mt19937 r(seed); const auto pick = [&](int n) { return int(r() % n); };
    const int model = getenv("MODEL") ? atoi(getenv("MODEL")) : 1 + seed % 3;
    MillingHost plain({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::WorkpieceRepresentations(model)), loaded({0, 0, 0}, {30, 20, 10}, 1, VerifierUtil::WorkpieceRepresentations(model));
    // Owns the engines that take over from b. They stay until the seed ends, as b is just a
    // pointer.
    std::vector<std::unique_ptr<MillingHost>> others; E* b = loaded.engine.get(); E* a = plain.engine.get();
    // Restore points come in pairs, the name in a and the name in b, as each engine gives its own.
    // lost ends the seed.
    std::vector<std::pair<misc::qdstring, misc::qdstring>> points; std::string history; bool lost = false; int loadCount = 0;
    std::function<MillingHost::Tool()> make = [] { return MillingHost::MakeEndMill(4, 15); }; MillingHost::Tool tool = make(); int toolId = 1; bool rapid = false, tracks = true; int id = 0, operation = 0; VerifierUtil::qdvToolBehavior behavior = {}; bool hasBehavior = false;
    const auto both = [&](const char* what, auto f)
    {
        // An error is no fault as long as both engines give the same one. The history marks it
        // with an exclamation mark.
        std::string errors[2]; int i = 0; for (E* e : {a, b}) { try { f(*e); } catch (const misc::qdException& x) { errors[i] = x.GetFullMessage().ToUtf8(); } ++i; }
        history += std::string(what) + (errors[0].empty() ? "; " : "!; ");
        if (errors[0] != errors[1]) { ++faults; std::cout << "FAULT " << seed << " " << what << ": \"" << errors[0] << "\" but loaded \"" << errors[1] << "\"\n   " << history << std::endl; lost = true; }
    };
    // set and said send again what the calls depend on. After a load both engines get it, so a
    // difference can't come from settings alone.
    const auto set = [&](E& e) { e.SetTool(tool, toolId); if (hasBehavior) e.SetToolBehavior(behavior, false); };
    both("tool", set);
    const auto said = [&](E& e) { e.SetMoveID(id); e.SetOperation(operation); e.SetRapidMode(rapid); e.EnableVolumeTracking(tracks); e.SetMoveDescription(L"move"); };
    both("say", said);
    // Positions go in halves from a up to just below b: at(-4, 34) gives -4 to 33.5. A third of
    // the tips are at 14, above the stock of height 10. Tilted axes are kept for models above 1.
    const auto frame = [&] { const auto at = [&](int a, int b) { return float(a * 2 + pick(2 * (b - a))) / 2; }; F f = MillingHost::At(at(-4, 34), at(-4, 24), pick(3) ? at(3, 11) : 14); if (pick(6) == 0 && model > 1) f.rotation = {1, 0.1f * pick(3), 0.05f * pick(3), 0}; return f; };
    for (int step = 0, steps = getenv("STEPS") ? atoi(getenv("STEPS")) : 8 + pick(30); step < steps && !lost; ++step)
    {
        switch (pick(16))
        {
        case 0: { const bool flat = pick(2); const int d = 1 + pick(5); if (verbose) history += (flat ? "flat " : "ball ") + std::to_string(d) + " "; make = [=] { return flat ? MillingHost::MakeEndMill(d, 15) : MillingHost::MakeBallMill(d); }; tool = make(); } toolId = pick(9); behavior = {}; hasBehavior = false; if (pick(3) == 0) { hasBehavior = true; behavior.Flute.IsCollisionChecked = pick(2); behavior.Shaft.IsCollisionChecked = true; if (verbose) history += behavior.Flute.IsCollisionChecked ? "checked " : "shaft "; } both("tool", set); break;
        case 1: id = pick(100); operation = pick(5); rapid = pick(5) == 0; tracks = pick(4) != 0; if (verbose) history += std::string(rapid ? "rapid " : "") + (tracks ? "" : "untracked "); both("say", said); break;
        // There and back under two move numbers, then back to the number that the other calls
        // expect.
        case 2: { const F s = frame(), e = frame(); if (verbose) { std::ostringstream o; o << "(" << s.position.x << " " << s.position.y << " " << s.position.z << ";" << s.rotation.x << " " << s.rotation.y << " to " << e.position.x << " " << e.position.y << " " << e.position.z << ";" << e.rotation.x << " " << e.rotation.y << ") "; history += o.str(); } both("buffered", [&](E& x) { x.BufferedCut(s, e); x.SetMoveID(id + 1); x.BufferedCut(e, s); std::vector<VerifierUtil::VerificationResult> results; x.SimulateBufferedCuts(results); x.SetMoveID(id); }); break; }
        // Half a circle of radius 3, from the start to a point 6 further along X.
        case 3: { const F s = frame(); F e = s; e.position.x += 6; const P c = s.position + P{3, 0, 0}; both("arc", [&](E& x) { x.CircularCut(s, e, c, {0, 0, 1}); }); break; }
        // If a returns the name of its latest point again, no new pair is stored.
        case 4: if (model > 1) { misc::qdstring i[2]; int n = 0; both("point", [&](E& x) { i[n++] = x.GetExperimentalMethods().CreateRestorePoint(); }); if (points.empty() || points.back().first != i[0]) points.emplace_back(i[0], i[1]); } break;
        case 5: case 6: if (!points.empty())
            {
                const int n = pick(points.size()); 
                // b goes first, as a load may have cost it the point. That isn't a fault: the pair
                // is dropped while a is still untouched, so the two stay alike.
                try { b->GetExperimentalMethods().Restore(points[n].second); } catch (const misc::qdException& x) { history += "missing point; "; ++missing; points.erase(points.begin() + n); break; }
                history += "restore " + std::to_string(n) + "; "; ++restored;
                // b has gone back already, so a has to follow, or the two would no longer match.
                try { a->GetExperimentalMethods().Restore(points[n].first); } catch (const misc::qdException& x) { std::cout << "FAULT " << seed << " only the loaded one has a point\n   " << history << "\n"; ++faults; lost = true; }
                break;
            }
            break;
        case 7: both("resimulate", [&](E& x) { x.ResimulateStock(); }); break;
        case 8: if (pick(3) == 0) { const P at = frame().position; both("delete", [&](E& x) { x.DeleteChunksTouching({at}, 1); }); } break;
        case 9: case 10: case 11:
        {
            misc::qdMemoryIOStream file; std::string bytes;
            try { b->SaveSimulation(file, nullptr); bytes = Content(file); } catch (const misc::qdException& x) { std::cout << "FAULT " << seed << " save: " << x.GetFullMessage().ToUtf8() << "\n"; ++faults; lost = true; break; }
            // A skipped load still makes the tosses its way would make, so the rest of the history
            // stays the same and a fault can be pinned to one load. Tosses added to a way below
            // have to be added here too. SKIP names loads by letter: ac leaves out the first and
            // the third.
            const int way = pick(6); if (getenv("NOLOAD") || (getenv("SKIP") && strchr(getenv("SKIP"), 'a' + loadCount++))) { tool = make(); set(*b); said(*b); set(*a); said(*a); if (way == 1) { frame(); frame(); } if (way == 3) pick(bytes.size()); if (way == 4) { pick(4); pick(60); } break; } history += "load " + std::to_string(way) + "; "; ++loads;
            const auto load = [](E& e, std::string& t) { misc::qdMemoryIOStream s; s.Attach(t.data(), t.size()); e.LoadSimulation(s, nullptr); };
            try
            {
                // Ways 0 and 1 go on in a new engine, the latter with a cut of its own that
                // loading has to replace. The other ways load into the engine that wrote the file.
                if (way == 0 || way == 1) { others.push_back(std::make_unique<MillingHost>()); b = others.back()->engine.get(); if (way == 1) { b->SetTool(tool, 1); b->Cut(frame(), frame()); } }
                load(*b, bytes);
                // Loading the same file twice must not add anything.
                if (way == 2) load(*b, bytes);
                // A file cut off anywhere has to be refused, and b must keep what it had.
                if (way == 3) { std::string d = bytes; d.resize(pick(d.size())); try { load(*b, d); std::cout << "FAULT " << seed << " took a cut-off file\n"; ++faults; } catch (const misc::qdException&) { ++refused; } }
                // Whether the disturbed load fails or goes through, b holds the content of the
                // file afterwards, as it held it before.
                if (way == 4) { Stop stop(1 + pick(60), pick(4), b); b->SetProgressHandler(&stop); bool whole = false; try { load(*b, bytes); whole = true; } catch (const misc::qdException&) { ++refused; } catch (const std::runtime_error&) { ++refused; } b->SetProgressHandler(nullptr); }
                // The common test for all ways: saving once more has to give the same bytes.
                misc::qdMemoryIOStream again; b->SaveSimulation(again, nullptr); if (Content(again) != bytes) { std::cout << "FAULT " << seed << " other bytes after way " << way << "\n   " << history << "\n"; ++faults; lost = true; }
                // The tool is made anew and given to both, so that a gets the same calls as b.
                tool = make(); set(*b); said(*b); set(*a); said(*a);
            }
            catch (const misc::qdException& x) { std::cout << "FAULT " << seed << " load: " << x.GetFullMessage().ToUtf8() << "\n   " << history << "\n"; ++faults; lost = true; }
            break;
        }
        default: { const F s = frame(), e = frame(); ++id; if (verbose) { std::ostringstream o; o << "(" << s.position.x << " " << s.position.y << " " << s.position.z << ";" << s.rotation.x << " " << s.rotation.y << " " << s.rotation.z << " to " << e.position.x << " " << e.position.y << " " << e.position.z << ";" << e.rotation.x << " " << e.rotation.y << " " << e.rotation.z << (rapid ? " rapid" : "") << (tracks ? "" : " untracked") << ") "; history += o.str(); } both("cut", [&](E& x) { x.SetMoveID(id); x.Cut(s, e); }); }
        }
        if (lost) break;
        // Ask draws from a copy and r moves on by one, so the number of questions has no influence
        // on the rest of the history.
        std::string answers[2]; int n = 0; const auto ask = r; r();
        for (E* e : {a, b}) try { answers[n++] = Ask(*e, ask); } catch (const misc::qdException& x) { answers[n - 1] = x.GetFullMessage().ToUtf8(); }
        // Loads a copy of each engine and ends the simulation there, so a and b themselves aren't
        // ended.
        if (getenv("TRACE")) { for (E* e : {a, b}) { misc::qdMemoryIOStream f; e->SaveSimulation(f, nullptr); f.SetPosition(0); MillingHost o; o.engine->LoadSimulation(f, nullptr); const float v = o.engine->GetCurrentStockVolume(); o.engine->OnSimulationEnded(); std::cout << "would end with " << o.engine->GetCurrentStockVolume() << " from " << v << "\n"; } std::cout << history.substr(history.size() > 70 ? history.size() - 70 : 0) << "\n"; for (auto& t : answers) std::cout << "      " << t.substr(0, t.find(" surface")) << "\n"; }
        // Shows the texts from 30 characters before the first difference. The search for it stops,
        // as equal texts would have agreed. Ending both simulations then tells whether the volumes
        // still differ; it changes the engines, but the seed is over by now.
        if (!Agree(answers[0], answers[1])) { ++faults; lost = true; std::ostringstream o; o << "FAULT " << seed << " model " << model << " differ after " << history << "\n"; if (verbose) o << "   plain  " << answers[0] << "\n   loaded " << answers[1] << "\n"; std::size_t i = 0; while (answers[0][i] == answers[1][i]) ++i; i -= std::min<std::size_t>(i, 30); o << "   ..." << answers[0].substr(i, 80) << "\n   ..." << answers[1].substr(i, 80) << "\n"; a->OnSimulationEnded(); b->OnSimulationEnded(); o << "   in the end " << a->GetCurrentStockVolume() << " and " << b->GetCurrentStockVolume() << "\n"; std::cout << o.str() << std::flush; }
    }
}
int main(int argc, char** argv)
{
    const unsigned first = atoi(argv[1]), count = atoi(argv[2]); const int threads = getenv("THREADS") ? atoi(getenv("THREADS")) : 1;
    // Done before the threads start, so that their engines are made with the cache already set.
    if (getenv("CACHE")) { MillingHost h; h.engine->SetDebugIniSetting(L"MoveCache", L"true"); h.engine->SetDebugIniSetting(L"MoveCachePageSize", L"16"); std::cout << "cache " << h.engine->GetDebugIniSetting(L"MoveCache").ToUtf8() << "\n"; }
    std::atomic<unsigned> next = first; std::vector<std::thread> all;
    // Each thread takes the next seed when it is done with one, so long histories don't hold up
    // the others.
    for (int i = 0; i < threads; ++i) all.emplace_back([&] { for (unsigned s; (s = next++) < first + count;) Seed(s, argc > 3); });
    for (auto& t : all) t.join();
    std::cout << count << " jobs, " << faults << " faults, " << loads << " loads, " << refused << " refused, " << restored << " restored, " << missing << " missing points\n"; return faults > 0;
}
