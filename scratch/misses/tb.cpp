// turnmill FIRST COUNT: random mills on a spinning bar; and each way back in two rapid moves, which must hit nothing
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tools/mills/qdBullMill.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdSpherMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "qdVerifierCore/src/tooltraces/qdvGeneralLinearToolTrace.h"
#include <cstdio>
#include <cmath>
#include <chrono>
#include <memory>
#include <random>
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
using namespace Verifier;
using Frame = MATH::Frame<float>; using Q = MATH::Quaternion<float>; using V = cadcam::qdTPoint3d<float>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
// Each seed makes a new engine, tool and chain of three cuts. After a cut the nails and the volume
// are noted, the tool goes back over the same way in rapid mode, and whatever differs afterwards
// was taken by the way back.
int main(int argc, char** argv)
{
    const int first = atoi(argv[1]), count = atoi(argv[2]);
    for (int seed = first; seed < first + count; ++seed)
    {
        std::mt19937 r(seed);
        // All choices come from this one generator in the order of the calls, so a draw added,
        // dropped or moved changes the programs of existing seeds.
        auto pick = [&](int a, int b) { return (int)(a + r() % (b - a + 1)); };
        const bool round = pick(0, 1);
        // Half of the seeds use only multiples of 0.5, where faces and cells meet exactly: 3.3
        // becomes 3.5.
        auto real = [&](float a, float b) { float v = a + (b - a) * (r() % 100001) / 100000.f; return round ? std::round(v * 2) / 2 : v; };
        auto engine = std::make_unique<qdvRecordedEngine>();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetRapidCollisionTolerance(0); engine->SetPrecision(0.5f);
        engine->SetStockCylinder(40, 15, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const double d = pick(2, 6) * 2;
        const auto holder = cadcam::MakeCylinderHolder(10, d + 4, kMetric);
        const auto arbor = cadcam::MakeCylinderArbor(10, d + 2, kMetric);
        misc::qdAutoPointer<const cadcam::qdTool> tool;
        const int kind = pick(0, 2);
        if (kind == 0) tool = misc::MakeAutoPointer<cadcam::qdEndMill>(d, holder, 40., 20., arbor, kMetric);
        if (kind == 1) tool = misc::MakeAutoPointer<cadcam::qdSpherMill>(d, holder, 40., 20., arbor, kMetric);
        if (kind == 2) tool = misc::MakeAutoPointer<cadcam::qdBullMill>(d, holder, 40, 20, arbor, 1, cadcam::qdBullMill::Shoulder(d, 40, kMetric), kMetric);
        engine->SetTool(tool, 1);
        const int lean = pick(0, 4);
        auto orient = [&] {
            const float angle = lean == 0 ? 0 : lean == 1 ? 90 : lean == 2 ? 45 : real(0, 120);
            // The turn about z is multiplied by 0 unless lean is 4, yet its number is drawn each
            // time, so the sequence of draws goes on alike.
            return Q::FromAxisAngle(real(-180, 180) * (lean == 4), {0, 0, 1}) * Q::FromAxisAngle(angle, {0, 1, 0});
        };
        auto place = [&] { return V{real(-2, 16), pick(0, 1) ? 0 : real(-12, 12), real(-3, 43)}; };
        Frame from{place(), orient()};
        std::printf("%d k%d l%d:", seed, kind, lean);
        // Leans 0 to 2 have one fixed angle, so another call of orient() would give them the same
        // rotation. Only 3 and 4 can swing during a move.
        const bool swings = lean >= 3 && pick(0, 1);
        for (int move = 0; move < 3; ++move)
        {
            Frame to{place(), swings ? orient() : from.rotation};
            std::vector<VerifierUtil::VerificationResult> results;
            engine->BufferedCut(from, to);
            engine->SimulateBufferedCuts(results);
            // This must be read after the cut is simulated and before the rapid moves, or the
            // cut's own work would show up as damage.
            const float before = engine->GetCurrentStockVolume(); const auto was = Programs::ReadNails(*engine, {});
            const Verifier::qdvGeneralLinearToolTrace way(from, to);
            engine->SetRapidMode(true);
            // The way back is split at 0.4 of the cut's own trace, so that it passes through a
            // place the tool has already been in, also when the move swings.
            engine->BufferedCut(to, way.GetPositionAt(0.4f));
            engine->BufferedCut(way.GetPositionAt(0.4f), from);
            engine->SimulateBufferedCuts(results);
            engine->SetRapidMode(false);
            for (const auto& r : results) std::printf(" %x", (unsigned)r.collisionFlags);
            std::printf(" %.1f", before - engine->GetCurrentStockVolume());
            { const auto is = Programs::ReadNails(*engine, {}); double most = 0, sum = 0, far = 0; int many = 0; std::string text; for (size_t i = 0; i < is.size(); ++i) { const auto& a = was[i].points; const auto& b = is[i].points; if (a == b) continue; double la = 0, lb = 0; for (size_t k = 0; k + 1 < a.size(); k += 2) la += a[k+1]-a[k]; for (size_t k = 0; k + 1 < b.size(); k += 2) lb += b[k+1]-b[k]; double dr = 0; if (is[i].direction != 2 && a.size() == b.size()) for (size_t k = 0; k < a.size(); ++k) { const double o = is[i].direction == 0 ? is[i].foot.y : is[i].foot.x; dr = std::max(dr, std::abs(std::hypot(o, a[k]) - std::hypot(o, b[k]))); }
 // Nails along the axis are compared end by end, which makes sense only while both have the same
 // number of points.
 if (is[i].direction == 2 && a.size() == b.size()) for (size_t k = 0; k < a.size(); ++k) far = std::max(far, std::abs(a[k] - b[k])); 
 // A nail's points come in pairs of entry and exit, so la - lb is the length of material lost. For
 // nails across the bar the distance from its axis is compared: at an offset of 3, an end that
 // moves from 4 to 3.9 goes from radius 5 to about 4.92. The text describes the nail with the
 // largest such change.
 if (la - lb > 1e-3) ++many; sum += la - lb; if (dr > most) { most = dr; char t[400]; snprintf(t, 400, " %d (%g %g %g) %zu->%zu points", is[i].direction, is[i].foot.x, is[i].foot.y, is[i].foot.z, a.size(), b.size()); text = t; if (a.size() >= 2 && a.size()<9) for (auto h : a) text += " " + std::to_string(h); text += " ->"; if (b.size() < 9) for (auto h : b) text += " " + std::to_string(h); } }
              // Only a change of radius above 0.006 brings this line out. A change of the axial
              // nails alone does not.
              if (most > 0.006) printf("\n   move %d: %d nails, radius off by up to %.4f, axial nails by %.4f%s", move, many, most, far, text.c_str()); }
            // The next cut goes on from the end of this one, although the rapid moves have left
            // the tool at its start.
            from = to;
        }
        // Flushed for each seed, so the finished ones are on the screen if a later one stops the
        // program.
        std::printf("\n"); std::fflush(stdout);
    }
}
