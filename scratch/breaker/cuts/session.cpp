// session FIRST COUNT [v]: cuts of all kinds with restore points in odd order, against an engine that made only those cuts
// that count in the end; THREADS=n: n engines make it at once and must agree
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/mills/qdBullMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <functional>
#include <random>
#include <thread>
using namespace Verifier;
using Engine = qdvRecordedEngine;
using Op = std::function<void(Engine&)>;
using P = cadcam::qdTPoint3d<float>;
static MATH::Quaternion<float> toQ(double a, double b) { const double v[3] = {std::sin(a), -std::sin(b) * std::cos(a), std::cos(b) * std::cos(a)}; const double w = std::sqrt((1 + v[2]) / 2); return {float(w), float(-v[1] / (2 * w)), float(v[0] / (2 * w)), 0.0f}; }
// text is empty if the seed went well. nails are those of the engine with the restore points, kept
// so that main can compare threads.
struct Outcome { std::string text; std::vector<Programs::Nail> nails; };
// Plays a random session on one engine while ops keeps the list of cuts that still count, then
// plays that list on a fresh engine and compares nail by nail. All state is local and comes from
// the seed, so several threads can run it at once.
static Outcome run(unsigned seed, bool v)
{
    constexpr auto M = measures::qdMeasurable::Units::Metric;
    std::mt19937 dice(seed);
    const auto roll = [&](double a, double b) { return a + (b - a) * (dice() % 10001) / 10000.; };
    const auto round = [&](double x) { return dice() % 2 ? std::round(x * 2) / 2 : x; };
    const int model = dice() % 2 ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_EXTFIELD;
    const double precision = roll(0.5, 1);
    const bool hasBar = dice() % 4 == 0, checks = dice() % 2;
    const double tolerance = roll(0, 1);
    std::string log; char line[300];
    // Uses only values drawn before and rolls no dice, so both engines get the same stock and
    // settings.
    const auto make = [&]
    {
        auto e = std::make_unique<Engine>();
        e->ForceDataModel(VerifierUtil::WorkpieceRepresentations(model));
        e->SetPrecision(float(precision));
        if (hasBar) e->SetStockCylinder(14, 12, {20, 20, 0}, {0, 0, 1}, {}, {}); else e->SetStockCube({0, 0, 0}, {40, 40, 14}, {}, {});
        e->SetCollisionTolerance(float(tolerance));
        VerifierUtil::qdvToolBehavior behavior;
        behavior.Flute.IsCollisionChecked = checks;
        e->SetToolBehavior(behavior, false);
        return e;
    };
    const auto engine = make();
    std::vector<Op> ops;
    Op tool; int toolNumber = 0; // stays when the stock goes back
    // What has to come back with the stock: the cuts made up to then and the place of the tool.
    // volume is what the engine said at that moment.
    struct Point { misc::qdstring id; std::vector<Op> ops; int tool; float volume; P at; };
    std::vector<Point> points;
    P at{20, 20, 16}; double la = 0, lb = 0;
    int unreachable = 0;
    // Rolls all dice now and moves at, la and lb on. The Op it returns holds copies, so it does
    // the same on any engine and at any later time.
    const auto draw = [&]() -> Op
    {
        const int what = dice() % 8;
        // With no cuts in the list a tool must come first; this also holds after going back to a
        // point made before the first tool.
        if (what == 0 || ops.empty())
        {
            const int kind = dice() % 3, feed = dice() % 100; const double R = 1 + dice() % 5;
            std::snprintf(line, 300, "tool %d R %.1f\n", kind, R); log += line;
            ++toolNumber;
            return tool = [=](Engine& e) {
                const auto holder = cadcam::MakeCylinderHolder(50, 30, M); const auto arbor = cadcam::MakeCylinderArbor(2 * R, 5, M);
                if (kind == 0) e.SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(2 * R, holder, 60, 40, arbor, M), feed);
                if (kind == 1) e.SetTool(misc::MakeAutoPointer<cadcam::qdSpherMill>(2 * R, holder, 60, 40, arbor, M), feed);
                if (kind == 2) e.SetTool(misc::MakeAutoPointer<cadcam::qdBullMill>(2 * R, holder, 60., 40., arbor, R / 3, cadcam::qdBullMill::Shoulder(2 * R, 60, M), M), feed);
            };
        }
        if (what < 3)
        {
            const P c{at.x + float(roll(-6, 6)), at.y + float(roll(-6, 6)), at.z}; const float degrees = dice() % 2 ? 360 : float(roll(-360, 360)), drop = dice() % 2 ? 0 : float(roll(-3, 2));
            const P from = at; const double w = degrees * M_PI / 180, x = from.x - c.x, y = from.y - c.y;
            // The engine does not tell where an arc ends, so the start is turned about c here: 2
            // to the right of c and 90 degrees gives 2 above it.
            at = {float(c.x + x * std::cos(w) - y * std::sin(w)), float(c.y + x * std::sin(w) + y * std::cos(w)), from.z + drop};
            // Arcs are cut upright, so the next way has to start upright too.
            la = lb = 0;
            std::snprintf(line, 300, "arc %.3f %.3f %.3f about %.3f %.3f by %.1f drop %.3f\n", from.x, from.y, from.z, c.x, c.y, degrees, drop); log += line;
            return [=](Engine& e) { e.CircularSweepCut({from, {}}, degrees, c, {0, 0, 1}, drop, 0); };
        }
        std::vector<std::pair<P, MATH::Quaternion<float>>> way{{at, toQ(la, lb)}};
        // Two of three ways are a single cut, the others 2 to 9 buffered moves.
        const bool swings = dice() % 2; const int n = dice() % 3 ? 1 : 2 + dice() % 8;
        for (int i = 0; i < n; ++i)
        {
            // A swinging way changes each angle by at most 0.1 in a move. Without swing the lean
            // stays, or goes back to upright within the move.
            if (swings) la = std::clamp(la + roll(-0.1, 0.1), -0.7, 0.7), lb = std::clamp(lb + roll(-0.1, 0.1), -0.7, 0.7); else if (dice() % 3 == 0) la = lb = 0;
            // A single cut may cross the whole stock and leave it; buffered moves stay short, like
            // those of a finishing path.
            at = n == 1 ? P{float(round(roll(-5, 45))), float(round(roll(-5, 45))), float(round(roll(3, 18)))} : P{at.x + float(roll(-3, 3)), at.y + float(roll(-3, 3)), at.z + float(roll(-0.5, 0.5))};
            way.emplace_back(at, toQ(la, lb));
            std::snprintf(line, 300, "%s to %.3f %.3f %.3f lean %.4f %.4f\n", n > 1 ? "  buffered" : "cut", at.x, at.y, at.z, la, lb); log += line;
        }
        if (n == 1) return [=](Engine& e) { e.Cut({way[0].first, way[0].second}, {way[1].first, way[1].second}); };
        // The buffer is filled and simulated within one Op, so a restore point never falls between
        // buffered moves.
        return [=](Engine& e) {
            for (std::size_t i = 1; i < way.size(); ++i) e.BufferedCut({way[i - 1].first, way[i - 1].second}, {way[i].first, way[i].second});
            std::vector<VerifierUtil::VerificationResult> results; e.SimulateBufferedCuts(results); };
    };
    std::string fault;
    auto& methods = engine->GetExperimentalMethods();
    // Of ten rolls six cut, two make a point, one goes back and one removes a point. While there
    // are no points, the last two make one as well.
    for (int step = 0; step < 25; ++step)
    {
        const int action = dice() % 10;
        if (action < 6) { const Op op = draw(); op(*engine); ops.push_back(op); }
        else if (action < 8 || points.empty())
        {
            const misc::qdstring id = methods.CreateRestorePoint();
            std::snprintf(line, 300, "point %zu\n", points.size()); log += line;
            // ops is copied, so cuts made later do not change the point.
            points.push_back({id, ops, toolNumber, engine->GetCurrentStockVolume(), at});
        }
        else if (action == 8)
        {
            const Point& p = points[dice() % points.size()];
            try
            {
                // Restore comes first: if it throws, ops, at and the lean stay as they are, and
                // the session goes on from the present stock. The point stays in the list, and so
                // do later ones, so a session can also go forward again.
                methods.Restore(p.id), ops = p.ops, at = p.at, la = lb = 0;
                std::snprintf(line, 300, "back to %d\n", int(&p - &points[0])); log += line;
                // Compared exactly: going back must give the very same volume, not one near it.
                if (engine->GetCurrentStockVolume() != p.volume) { std::snprintf(line, 300, "volume %.6f was %.6f at point %d; ", engine->GetCurrentStockVolume(), p.volume, int(&p - &points[0])); fault += line; }
            }
            catch (const misc::qdException&) { ++unreachable; }
        }
        else { const int k = dice() % points.size(); std::snprintf(line, 300, "remove point %d\n", k); log += line; try { methods.RemoveRestorePoint(points[k].id); } catch (const misc::qdException&) {} points.erase(points.begin() + k); }
    }
    const auto fresh = make();
    for (const Op& op : ops) op(*fresh);
    Outcome o;
    engine->GetCurrentStockVolume(), fresh->GetCurrentStockVolume(); // ends of ways wait until somebody asks
    o.nails = Programs::ReadNails(*engine, {});
    const auto other = Programs::ReadNails(*fresh, {});
    double worst = 0, sum = 0; int many = 0; const Programs::Nail* which = nullptr;
    // Nails are matched by index, which works because both engines come from make.
    for (std::size_t k = 0; k < other.size(); ++k)
    {
        if (other[k].points == o.nails[k].points) continue;
        ++many;
        // Ends come in pairs, start and stop of material, so the alternating sum is the length of
        // material: 0, 4, 6, 14 gives 4 + 8 = 12. b - a above 0 means that the session left more
        // than the fresh engine.
        double a = 0, b = 0; for (std::size_t i = 0; i < other[k].points.size(); ++i) a += (i % 2 ? 1 : -1) * other[k].points[i];
        for (std::size_t i = 0; i < o.nails[k].points.size(); ++i) b += (i % 2 ? 1 : -1) * o.nails[k].points[i];
        sum += b - a; if (std::abs(b - a) > std::abs(worst)) worst = b - a, which = &other[k];
    }
    if (std::abs(worst) > 0.02) { // ways that a restore point has parted may end a little otherwise
        std::snprintf(line, 300, "%d nails differ, worst %.5f (%d %.2f %.2f %.2f), sum %.4f", many, worst, which ? which->direction : 0, which ? which->foot.x : 0, which ? which->foot.y : 0, which ? which->foot.z : 0, sum); fault += line; }
    // One line for the seed with all its faults; the log of moves follows only with v.
    if (!fault.empty()) { std::snprintf(line, 300, "%u model %d bar %d checks %d tol %.3f unreachable %d: ", seed, model, hasBar, checks, tolerance, unreachable); o.text = line + fault + "\n" + (v ? log : ""); }
    return o;
}
int main(int n, char** argv)
{
    const int threads = std::getenv("THREADS") ? atoi(std::getenv("THREADS")) : 1;
    for (unsigned seed = atoll(argv[1]); seed < unsigned(atoll(argv[1]) + atoll(argv[2])); ++seed)
    {
        // Has its full size before the threads start, and each thread writes only its own element,
        // so no lock is needed. It is read after all have joined.
        std::vector<Outcome> all(threads);
        std::vector<std::thread> workers;
        for (int t = 1; t < threads; ++t) workers.emplace_back([&, t] { all[t] = run(seed, false); });
        all[0] = run(seed, n > 3);
        for (auto& w : workers) w.join();
        std::fputs(all[0].text.c_str(), stdout);
        // Same seed, so the ends must be equal to the last bit. Only the first nail that differs
        // is told for each engine.
        for (int t = 1; t < threads; ++t) for (std::size_t k = 0; k < all[0].nails.size(); ++k) if (all[t].nails[k].points != all[0].nails[k].points) { std::printf("%u: engine %d differs at nail %zu\n", seed, t, k); break; }
        std::fflush(stdout);
    }
}
