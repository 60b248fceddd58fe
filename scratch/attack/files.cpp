// files write DIR: states and logs of many stocks, tools and moves.  files read DIR: loads all and prints what is in them.
// files damage FILE FIRST COUNT: loads it with some bytes changed or cut off.
#include "tests/api/MillingHost.h"
#include "tests/tools/RevolvedTools.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"
#include "tools/turning/inserts/qdRoundTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"
#include <filesystem>
#include <zlib.h>
#include <bzlib.h>
#include <cstring>
#include <fstream>
#include <map>
#include <random>
#include <set>
#include <iostream>
namespace fs = std::filesystem;
using F = MillingHost::Frame;
// Writes engine states and recordings, loads them again, or loads damaged copies of one. Writing
// makes six stocks, runs the same kinds of moves on them and saves each result in several formats
// under one base name. Reading and damaging share Load, which picks the engine call by the file's
// ending and sums up the outcome in one line of text. Damaging changes the unpacked contents and
// packs them again, so that the changes reach the code that reads the fields.
misc::qdAutoPointer<cadcam::qdTMesh<float>> BoxMesh() { return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {40, 40, 15})); }
// Widens byte by byte, which is right for ASCII paths only.
misc::qdstring W(const std::string& s) { return misc::qdstring(std::wstring(s.begin(), s.end())); }
void Write(const std::string& dir)
{
    for (int kind = 0; kind < 6; ++kind)
    {
        const std::string base = dir + "/s" + std::to_string(kind);
        // Kinds 0, 1 and 5 keep this cube. Kinds 2, 3 and 4 replace it below with a cylinder, a
        // mesh and a turned part.
        MillingHost host({0, 0, 0}, {40, 40, 20}, 1, kind == 0 ? VerifierUtil::QDV_FM_FIELD : kind == 1 ? VerifierUtil::QDV_FM_EXTFIELD : VerifierUtil::QDV_FM_DEXELBLOCK);
        auto& e = *host.engine;
        try
        {
            // Recording starts before the stock is replaced, so the log can build it up again when
            // played.
            e.StartRecord(W(base + ".log"));
            if (kind == 2) e.SetStockCylinder(40, 15, {0, 0, 0}, {1, 0, 0}, {}, {});
            if (kind == 3) e.SetMesh(BoxMesh(), 0.01f, {}, {});
            // A line at radius 10 from 0 to 40, then a quarter circle around (40, 0) that closes
            // the end at 50.
            if (kind == 4) { cadcam::qd2dContour<float> p; p.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(cadcam::qdTPoint2d<float>{0, 10}, cadcam::qdTPoint2d<float>{40, 10})); p.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dArc<float>>(cadcam::qdTPoint2d<float>{40, 0}, cadcam::qdTPoint2d<float>{40, 10}, cadcam::qdTPoint2d<float>{50, 0}, true)); e.SetStockRevolved(p, VerifierUtil::TurningRotaryAxis(0), {}, {}); }
            std::vector<VerifierUtil::qdSetToolParameters> tools; int id = 1;
            for (const auto& t : MakeRevolvedTools()) tools.push_back({t, id++});
            e.SetTools(tools);
            e.SetTool(MillingHost::MakeEndMill(6, 30), 50); const int count = 1;
            // The description holds a character outside ASCII, so saved text is tried with more
            // than plain letters.
            for (int i = 0; i < 6; ++i) { e.SetMoveID(i); e.SetOperation(i); e.SetFeed(100 + i); e.SetMoveDescription(L"move \x20AC"); e.Cut({{-5.f, 5.f * i, 12}, {}}, {{45, 5.f * i, 12}, {}}); }
            e.SetTool(MillingHost::MakeBallMill(5), 51);
            e.CircularCut(MillingHost::At(10, 20, 8), MillingHost::At(30, 20, 8), {20, 20, 8}, {0, 0, 1});
            e.SetRapidMode(true); e.BufferedCut(MillingHost::At(10, 20, 40), MillingHost::At(30, 20, 40)); std::vector<VerifierUtil::VerificationResult> r; e.SimulateBufferedCuts(r); e.SetRapidMode(false);
            // Turning has its own catch: if that cut is refused, the spindle is still switched off
            // and the later moves and saves still happen.
            if (kind > 1) { e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); e.SetTool(misc::MakeAutoPointer<cadcam::qdRoundTurningTool>(MillingHost::kMetric), 60); try { e.Cut({{20, 0, 30}, {}}, {{20, 0, 9}, {}}); } catch (const misc::qdException& x) { std::cout << kind << " turn: " << x.GetMessage().ToUtf8() << "\n"; } e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
              e.SetTool(MillingHost::MakeEndMill(6, 30), 61); e.BooleanSubtract(BoxMesh()); e.ThreadCut({{10, 0, 12}, {}}, {{30, 0, 12}, {}}, 5, 0, true); }
            e.SetTargets({}, false, false); e.SetSectionPlane({1, 0, 0}, 3, true); e.SetMeshColor(0.1f, 0.2f, 0.3f, 1);
            e.SaveSimulation(W(base + ".sim"), nullptr); e.SaveStock(W(base + ".sto"), nullptr); e.SaveParameters(W(base + ".par")); e.SerializeCurrentStock(W(base + ".ser")); e.SerializeSimulatedMoveList(W(base + ".mov")); e.SaveRestorePoint(W(base + ".res"));
            e.StopRecord();
            std::cout << kind << " written " << e.GetCurrentStockVolume() << "\n";
        }
        catch (const misc::qdException& x) { std::cout << kind << " " << x.GetFullMessage().ToUtf8() << "\n"; }
    }
}
// Success gives a text that begins with "steps" and a refusal one that begins with "refused"; the
// damage run tells them apart by the first letter. The name needs at least four characters, as the
// last four choose the format. Exceptions of other types are not caught here and end the program.
std::string Load(qdKinetraVerifier& e, const std::string& file)
{
    const std::string end = file.substr(file.size() - 4); const auto n = W(file); char t[200]; int steps = 0;
    try
    {
        if (end == ".sim") e.LoadSimulation(n, nullptr);
        if (end == ".sto") e.LoadStock(n, nullptr);
        if (end == ".par") e.LoadParameters(n);
        if (end == ".ser") e.DeserializeCurrentStock(n);
        if (end == ".mov") e.DeserializeSimulatedMoveList(n);
        if (end == ".res") e.LoadRestorePoint(n);
        // An empty answer ends the playing, and 3000 steps are the limit for a log that does not
        // come to an end.
        if (end == ".log") { e.OpenPlayer(n); for (; steps < 3000 && !e.PlayNextStep().empty(); ++steps) {} }
        // -1 marks an engine without stock, which has no volume to ask for.
        float r, g, b, a; e.GetMeshColor(r, g, b, a); float before = e.HasStock() ? e.GetCurrentStockVolume() : -1, after = before;
        // Running the moves again should lead to the same volume, so the two printed numbers can
        // be compared. Parameter files are left out.
        if (e.HasStock() && end != ".par") { e.ResimulateStock(); after = e.GetCurrentStockVolume(); }
        std::snprintf(t, 200, "steps %d volume %.7g again %.7g colour %.3f %.3f %.3f", steps, before, after, r, g, b); return t;
    }
    catch (const misc::qdException& x) { return "refused after " + std::to_string(steps) + ": " + x.GetFullMessage().ToUtf8(); }
}
int main(int argc, char** argv)
{
    const std::string what = argv[1];
    if (what == "write") Write(argv[2]);
    if (what == "read")
    {
        // The set sorts the names, as a directory is listed in no fixed order, so two runs can be
        // compared line by line.
        std::set<std::string> files; for (auto& f : fs::directory_iterator(argv[2])) if (f.path().filename().string()[0] == 's' && f.path().extension().string().size() == 4) files.insert(f.path());
        for (const auto& f : files) { MillingHost h({0, 0, 0}, {9, 9, 9}, 1, VerifierUtil::QDV_FM_DEXELBLOCK); std::cout << fs::path(f).filename().string() << " " << Load(*h.engine, f) << std::endl; }
    }
    if (what == "damage")
    {
        const std::string file = argv[2]; std::ifstream in(file, std::ios::binary); std::string all((std::istreambuf_iterator<char>(in)), {}); const bool z = all.starts_with("ZLIB"), b = all.starts_with("BZIP2");
        // The unpacked size stands at byte 8 and the packed data start at byte 12.
        if (z) { unsigned n; std::memcpy(&n, &all[8], 4); std::string t(n, 0); uLongf m = n; uncompress((Bytef*)t.data(), &m, (const Bytef*)&all[12], all.size() - 12); all = t; }
        // The packed data start at byte 13. The size in the header is not used: the buffer takes
        // up to 30 million bytes and is cut to what came out.
        if (b) { std::string t(30000000, 0); unsigned m = t.size(); std::cerr << BZ2_bzBuffToBuffDecompress(t.data(), &m, &all[13], all.size() - 13, 0, 0); t.resize(m); all = t; }
        std::cout << all.size() << " bytes\n"; std::map<std::string, int> said;
        for (int seed = atoi(argv[3]), last = seed + atoi(argv[4]); seed < last; ++seed)
        {
            std::mt19937 r(seed); std::string s = all;
            // One seed in five cuts the file short, possibly to nothing. The others make one to
            // three changes, two thirds of them within the first 4000 bytes: a random byte, a
            // flipped bit, four bytes 0xff, which read as an int are -1, or 00 00 00 7f, which in
            // little-endian order is 2130706432.
            if (r() % 5 == 0) s.resize(r() % s.size());
            else for (int i = 1 + r() % 3; i > 0; --i) { const auto at = r() % 3 ? r() % std::min<std::size_t>(s.size(), 4000) : r() % s.size(); switch (r() % 4) { case 0: s[at] = char(r()); break; case 1: s[at] ^= 1 << r() % 8; break; case 2: for (int k = 0; k < 4 && at + k < s.size(); ++k) s[at + k] = char(0xff); break; case 3: for (int k = 0; k < 4 && at + k < s.size(); ++k) s[at + k] = k == 3 ? 0x7f : 0; break; } }
            // Packs again with a header that fits the damaged contents: mark, packed size,
            // unpacked size, data. Without this the unpacking itself would mostly fail and the
            // fields would not be read.
            if (z) { std::string t(compressBound(s.size()) + 12, 0); uLongf m = t.size() - 12; compress((Bytef*)&t[12], &m, (const Bytef*)s.data(), s.size()); const unsigned n = s.size(), k = m; std::memcpy(&t[0], "ZLIB", 4); std::memcpy(&t[4], &k, 4); std::memcpy(&t[8], &n, 4); t.resize(12 + m); s = t; }
            if (b) { std::string t(s.size() + s.size() / 50 + 700, 0); unsigned m = t.size() - 13; BZ2_bzBuffToBuffCompress(&t[13], &m, s.data(), s.size(), 1, 0, 0); std::memcpy(&t[0], "BZIP2", 5); const std::uint64_t n = s.size(); std::memcpy(&t[5], &n, 8); t.resize(13 + m); s = t; }
            // The process number keeps parallel runs apart, and the kept ending lets Load choose
            // the same format. The unnamed stream closes at the end of the statement, so the file
            // is complete before it is loaded.
            const std::string name = "/tmp/damaged" + std::to_string(getpid()) + file.substr(file.size() - 4); std::ofstream(name, std::ios::binary) << s;
            // Written and flushed before the load, so after a crash the last seed shown is the one
            // to repeat.
            std::cerr << "SEED " << seed << std::endl; const auto t0 = std::chrono::steady_clock::now();
            MillingHost h({0, 0, 0}, {9, 9, 9}, 1, VerifierUtil::QDV_FM_DEXELBLOCK); std::string text = Load(*h.engine, name);
            const double took = std::chrono::duration<double>(std::chrono::steady_clock::now() - t0).count(); if (took > 5) std::cout << seed << " took " << took << " s " << text << std::endl;
            if (text[0] == 's') text = "loaded"; ++said[text.substr(0, 120)];
            // Whatever the load did, the engine must still take a new stock and tool and make a
            // cut.
            try { h.engine->Reset(); h.engine->SetStockCube({0, 0, 0}, {9, 9, 9}, {}, {}); h.engine->SetTool(MillingHost::MakeEndMill(4, 10), 1); h.engine->Cut(MillingHost::At(0, 5, 5), MillingHost::At(9, 5, 5)); } catch (const misc::qdException& x) { std::cout << seed << " unusable: " << x.GetFullMessage().ToUtf8() << std::endl; }
        }
        for (auto& [k, n] : said) std::cout << n << " " << k << "\n";
    }
}
