// back FIRST COUNT [v]: convex solids swing along a way through a board of nails; what the shrunk solid meets on the way
// back, and how deep that lies within what the full solid truly sweeps.
#include "qdVerifierCore/SolidIntersection/src/qdvSolidIntersectorTwoSides.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/src/nails/NailOps.h"
#include "qdVerifierCore/src/nails/qdvListSurface.h"
#include "qdVerifierCore/src/tooltraces/qdvRevolvedLinearToolTrace.h"
#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"
#include "tests/qdVerifierCore/SolidIntersection/src/swept/MakeShapes.h"
#include <cstdio>
#include <cstdlib>
#include <random>
#include <map>
using namespace Verifier; using SI::qdvConvexSolid; using Vector = cadcam::qdTPoint3d<float>; using V = cadcam::qdTPoint3d<double>;
constexpr float kLength = 20;
// Signed distance of a point, given by its distance from the axis and its height, to the solid's
// profile: negative inside, positive outside. It is the largest distance beyond any tangent line,
// which is exact because the solid is convex. For a plain cylinder of radius 5, far from both
// ends, radius 4 gives -1 and radius 7 gives 2.
double GetDistance(const qdvConvexSolid& solid, double radius, double height)
{
    double farthest = -1e9;
    const auto look = [&](double r, double h, double arc, double from, double to)
    {
        // For a fixed corner the distance is a cosine of the angle, greatest in the direction of
        // the point. When that direction lies outside the corner's range the greatest value is at
        // one of its ends, so three angles are enough.
        const double nearest = std::clamp(std::atan2(height - h, radius - r), from, to);
        for (const double angle : {from, nearest, to})
            farthest = std::max(farthest, (radius - r) * std::cos(angle) + (height - h) * std::sin(angle) - arc);
    };
    const auto& discs = solid.GetDiscs();
    double last = -std::numbers::pi / 2;
    for (std::size_t i = 0; i < solid.GetWalls().size(); ++i)
    {
        const qdvConvexSolid::Wall& wall = solid.GetWalls()[i];
        // Outward directions are walked once, from straight down to straight up. Taking the
        // maximum with the last one keeps a range from running backwards when the sines are
        // slightly out of order.
        const double lower = std::max(std::asin(std::clamp(wall.lowerSine, -1., 1.)), last);
        look(discs[i].radius, discs[i].height, 0, last, lower);
        last = std::max(lower, std::asin(std::clamp(wall.upperSine, -1., 1.)));
        // An arc is looked at from its centre with its radius taken off, so its many tangents need
        // no division into pieces. A straight wall needs no look of its own, as the corners at its
        // ends share its direction.
        if (wall.IsArc())
            look(wall.centerDistance, wall.centerHeight, wall.arcRadius, lower, last);
    }
    look(discs.back().radius, discs.back().height, 0, last, std::numbers::pi / 2);
    return farthest;
}
int main(int, char** a)
{
    // 81 nails at 0.25 span exactly the 20 of the board, both edges included.
    const float spacing = 0.25f; const VerifierUtil::qdFieldCoordinateScaling axisOfGrid{81, spacing, 20, 0};
    // By default the solid shrinks by a tenth of the spacing, 0.025. The argument list ends with a
    // null pointer, so v is false when just two arguments are given.
    const double shrink = getenv("SHRINK") ? atof(getenv("SHRINK")) : 0.1 * spacing; const bool v = a[3];
    int bad = 0; std::map<int, int> left, over, leftOnly;
    for (int seed = atoi(a[1]); seed < atoi(a[1]) + atoi(a[2]); ++seed) {
        std::mt19937 random(seed);
        auto pick = [&](double l, double h) { return l + (h - l) * (random() % 100001) / 100000.; };
        const double R = pick(2, 6), c = pick(0.2, R - 0.5);
        const int kind = random() % 4; // end, ball, bull, barrel
        // A profile is a list of discs from the bottom up, then the walls between them, one fewer
        // than the discs. An arc wall gives the sines of its lowest and highest normal, its
        // radius, and its centre's distance and height; the ball's arc thus runs from straight
        // down, -1, to level, 0.
        auto make = [&](int kind) -> qdvConvexSolid {
            if (kind == 0) return {{{R, 0}, {R, 15}}, {{0, 0}}};
            if (kind == 1) return {{{0, 0}, {R, R}, {R, 15}}, {{-1, 0, R, 0, R}, {0, 0}}};
            if (kind == 2) return {{{R - c, 0}, {R, c}, {R, 15}}, {{-1, 0, c, R - c, c}, {0, 0}}};
            return {{{R - c / 3, 0}, {R, c * 2}}, {{-c / 3 / std::hypot(c / 3, c * 2), -c / 3 / std::hypot(c / 3, c * 2)}}}; };
        // The filter comes after the kind is drawn, so KIND leaves out seeds but does not change
        // what a seed makes.
        if (kind == 3 || (getenv("KIND") && atoi(getenv("KIND")) != kind)) continue;
        const qdvConvexSolid solid = make(kind), shrunk = SI::Shrink(solid, shrink);
        struct Pose { Vector point; Vector axis; };
        const double lean = pick(0, 40) * M_PI / 180, swing = pick(-30, 30) * M_PI / 180, w = pick(0, 6.28);
        // In about half the runs both ends have the same z, before pose exchanges the axes.
        const V from{pick(0, 20), pick(0, 20), pick(5, 18)}, to{pick(0, 20), pick(0, 20), random() % 2 ? from.z : pick(5, 18)};
        const int steps = std::array{1, 5, 40}[random() % 3];
        // The seed's remainder by 3 decides which axis the solid leans from: 0 for Z, 1 for Y, 2
        // for X. The nails stand along Z, so the same motions meet them lengthwise and sideways.
        // Tip and lean both change evenly with i / steps.
        auto pose = [&](int i) -> Pose { const int order = seed % 3; auto turn = [&](const V& q) -> V { return order == 0 ? q : order == 1 ? V{q.y, q.z, q.x} : V{q.z, q.x, q.y}; }; const double t = double(i) / steps, l = lean + swing * t; return {Vector(turn(from + (to - from) * t)), Vector(turn(V{std::sin(l) * std::cos(w), std::sin(l) * std::sin(w), std::cos(l)}))}; };
        const int order = random() % 3; qdvListSurface board(2); board.Initialize(axisOfGrid, axisOfGrid, 0, kLength); board.FillBox({{0, 0, 0}, {20, 20, kLength}});
        IntersectorCallContext context{{}, false, qdvNailCallbackCaller({}, NailDirection(2, 0)), true}; context.material = {{0, 0, 0}, {20, 20, kLength}};
        qdvSolidIntersectorStaticOptions options; options.m_cuttingTolerance = 0; options.m_applyImmediately = true;
        { qdvSolidIntersectorTwoSides cut(board, options, solid);
          for (int i = 0; i < steps; ++i) cut.Intersect({pose(i).point, pose(i).axis, pose(i + 1).point, pose(i + 1).axis}, {1}, context); cut.Flush(); }
        // This has to be a copy taken between the two passes, since the way back cuts the same
        // board and its result is compared with this one.
        const std::vector<qdvNail> before = board.GetNails();
        // The offset tells the intersector how much smaller the solid is, and must match the
        // amount given to Shrink.
        options.m_offset = -shrink;
        { qdvSolidIntersectorTwoSides cut(board, options, shrunk);
          // The same poses are passed in reverse. The shrunk solid stays inside the full one, so
          // ideally it finds nothing, and whatever it still removes was left by the first pass.
          for (int i = steps; i > 0; --i) cut.Intersect({pose(i).point, pose(i).axis, pose(i - 1).point, pose(i - 1).axis}, {2}, context); cut.Flush(); }
        // depth of a place in the true sweep of a solid
        auto depthOf = [&](const qdvConvexSolid& s, const V& p) { double best = -1e9, when = 0;
            // Time runs from 0 to 1 over all steps: with 5 steps, 0.5 is halfway through step 2,
            // counting from 0. The minimum puts time 1 at the end of the last step instead of past
            // it.
            auto at = [&](double t) { int i = std::min(int(t * steps), steps - 1); double u = t * steps - i; const Pose f = pose(i), g = pose(i + 1); const V x(f.axis), y(g.axis); const double turn = std::atan2(Length(Cross(x, y)), Dot(x, y));
                // The axis turns evenly along the great circle between its two directions while
                // the tip moves straight. Normalizing makes up for the missing division by the
                // sine; for almost no turn both sines vanish, so the axis is taken as it is.
                const V axis = turn > 1e-9 ? cadcam::Normalized(x * std::sin((1 - u) * turn) + y * std::sin(u * turn)) : x; const V tip = V(f.point) * (1 - u) + V(g.point) * u;
                const V q = p - tip - axis * s.GetMiddle(); const double h = Dot(q, axis); return -GetDistance(s, Length(q - axis * h), h); };
            const int n = 400; for (int k = 0; k <= n; ++k) if (double d = at(double(k) / n); d > best) best = d, when = double(k) / n;
            // Refines the best of the 401 samples by trying a shrinking step on either side. This
            // climbs only the peak near that sample, so the scan before it must be fine enough to
            // find the right one.
            for (double st = 1. / n; st > 1e-7; st /= 2) for (double o : {std::max(when - st, 0.), std::min(when + st, 1.)}) if (double d = at(o); d > best) best = d, when = o;
            return best; };
        // Measures the same depth along the straight steps into which the motion is divided, to
        // show whether the division or the sweep of a step loses material. It returns the depth,
        // the number of the deepest step counted from 1 over all moves, the time within it and the
        // count of steps.
        auto depthBySteps = [&](const V& p) { double best = -1e9; int where = -1; double when = 0; int index = 0;
            for (int i = 0; i < steps; ++i) {
                const double radius = solid.GetLargestRadius(), half = solid.GetHalfHeight(), reach = std::hypot(radius, half + std::abs(solid.GetPivot()));
                std::vector<SI::StraightStep> parts; SI::DivideIntoStraightSteps({pose(i).point, pose(i).axis, pose(i + 1).point, pose(i + 1).axis}, {solid.GetMiddle(), solid.GetMiddle() + solid.GetPivot(), std::max(reach / 3, 2 * radius)}, SI::GetTurnLimits(0, spacing, 0), parts);
                // The axis at time t is this vector plus turn * (t - 0.5). With turn square to the
                // axis, the shortening makes both ends unit vectors: a turn of length 0.2 needs
                // the factor sqrt(1 - 0.01) = 0.995.
                for (auto& step : parts) { ++index; const V common = step.axis * std::sqrt(1 - Dot(step.turn, step.turn) / 4);
                    // The pivot, not the middle, moves on a straight line; the term with the
                    // change of axis shifts the middle to allow for that. Between the ends the
                    // blended axis is a little short, hence the normalizing.
                    auto at = [&](double t) { const V now = cadcam::Normalized(common + step.turn * (t - 0.5)); const V middle = step.from + (step.to - step.from) * t + (step.axis - now) * solid.GetPivot(); const V q = p - middle; const double h = Dot(q, now); return -GetDistance(solid, Length(q - now * h), h); };
                    for (int k = 0; k <= 100; ++k) if (double d = at(k / 100.); d > best) best = d, where = index, when = k / 100.; } }
            return std::tuple(best, where, when, index); };
        int met = 0; double deepest = 0, most = 0, longest = 0;
        for (size_t n = 0; n < before.size(); ++n) {
            // Only heights are compared, so a nail that differs in nothing else counts as
            // untouched.
            const qdvNail& old = before[n]; const qdvNail& now = board.GetNails()[n]; if (old.size() == now.size() && std::equal(old.begin(), old.end(), now.begin(), [](auto& x, auto& y) { return x.height == y.height; })) continue;
            // Nails are stored row by row with x running fastest: nail 83 is column 2 of row 1.
            const double x = axisOfGrid.GetCoordinate(n % 81), y = axisOfGrid.GetCoordinate(n / 81);
            // lost pieces: scan
            for (size_t i = 0; i + 1 < old.size(); i += 2) {
                // Heights come in pairs, the bottom and top of a piece. A piece from 2 to 9 that
                // is now 2-4 and 6-9 gives the cuts 2, 4, 6, 9, and the part between 4 and 6 is
                // the one lost.
                std::vector<double> cuts{old[i].height, old[i + 1].height}; for (auto& q : now) if (q.height > old[i].height && q.height < old[i + 1].height) cuts.push_back(q.height); std::sort(cuts.begin(), cuts.end());
                // No height of the new nail lies between two neighbouring cuts, so the middle
                // speaks for the whole part. Parts shorter than 0.001 are ignored.
                for (size_t k = 0; k + 1 < cuts.size(); ++k) { const double z = (cuts[k] + cuts[k + 1]) / 2, length = cuts[k + 1] - cuts[k]; if (length < 1e-3 || NailOps::IsInsideMaterial(now, z)) continue;
                    // d tells how deep the lost part lay in the full sweep, so how much the first
                    // pass left. A negative e means that the way back took a place outside the
                    // shrunk solid's own sweep.
                    ++met; const double d = depthOf(solid, {x, y, z}), e = depthOf(shrunk, {x, y, z});
                    longest = std::max(longest, length); deepest = std::max(deepest, d); most = std::max(most, -e);
                    // Bins are twentieths of the spacing, rounded up: a depth of 0.03 at spacing
                    // 0.25 is 2.4 twentieths and counts in bin 3.
                    ++left[int(std::ceil(d / spacing * 20))]; ++over[int(std::ceil(-e / spacing * 20))];
                    if (v) std::printf("  nail %zu %zu piece %.4f-%.4f loses %.4f-%.4f: %.4f within the full sweep, %.4f within the shrunk one, %.4f by steps: %d of %d at %.2f\n", n % 81, n / 81, old[i].height, old[i + 1].height, cuts[k], cuts[k + 1], d, e, std::get<0>(depthBySteps({x, y, z})), std::get<1>(depthBySteps({x, y, z})), std::get<3>(depthBySteps({x, y, z})), std::get<2>(depthBySteps({x, y, z})));
                    // With STEP set, the step that goes deepest is swept again by itself, so its
                    // hit can be held against a plain sampling of the same step.
                    if (v && getenv("STEP")) { const int wanted = std::get<1>(depthBySteps({x, y, z})); int index = 0;
                        for (int i = 0; i < steps; ++i) { const double radius = solid.GetLargestRadius(), half = solid.GetHalfHeight(), reach = std::hypot(radius, half + std::abs(solid.GetPivot()));
                            // The arguments must be the same as in depthBySteps, or the number
                            // wanted would pick another step.
                            std::vector<SI::StraightStep> parts; SI::DivideIntoStraightSteps({pose(i).point, pose(i).axis, pose(i + 1).point, pose(i + 1).axis}, {solid.GetMiddle(), solid.GetMiddle() + solid.GetPivot(), std::max(reach / 3, 2 * radius)}, SI::GetTurnLimits(0, spacing, 0), parts);
                            for (auto& step : parts) if (++index == wanted) {
                                // Scans just the row of this nail. The bracket shows the stretch
                                // of the row to be searched, measured from the nail, so a stretch
                                // that does not hold 0 has missed it. NOEND and MIDDLE change
                                // which parts of the sweep take part.
                                qdvConvexSolid own = solid; own.SetSpacing(spacing); SI::qdvSolidSweep sweep(own); sweep.SetWay(step, true, !getenv("NOEND")); SI::GridColumns columns(axisOfGrid); std::vector<SI::qdvSolidSweep::Hit> hits; SI::RowStretches st{1, {y}}; SI::qdvSolidSweep::Scan scan; if (getenv("MIDDLE")) scan.parts = SI::SweptWay::Middle; sweep->FindStretches(scan, st); std::printf("      [%.3f %.3f]", st.Get(0).first - x, st.Get(0).last - x); sweep->ScanRow(y, st.Get(0), columns, scan, hits);
                                for (auto& hit : hits) if (hit.column == int(n % 81)) std::printf("      hit %.4f (at %.3f) - %.4f (at %.3f)", hit.lowest, hit.lowTime, hit.highest, hit.highTime);
                                double low = 1e9, high = -1e9, lt = 0, ht = 0; const V common = step.axis * std::sqrt(1 - Dot(step.turn, step.turn) / 4);
                                // Samples 1001 moments of the step and keeps the lowest and
                                // highest place where the tilted solid covers the nail, with their
                                // times. Moments when it misses the nail are passed over, so low
                                // stays 1e9 if it never does.
                                for (int k = 0; k <= 1000; ++k) { const double t = k / 1000.; const V now = cadcam::Normalized(common + step.turn * (t - 0.5)); const V middle = step.from + (step.to - step.from) * t + (step.axis - now) * solid.GetPivot(); auto in = SI::qdvTiltedSolid(solid, now).GetInterval(x - middle.x, y - middle.y); if (in.IsEmpty()) continue; if (in.low + middle.z < low) low = in.low + middle.z, lt = t; if (in.high + middle.z > high) high = in.high + middle.z, ht = t; }
                                // Lists the interval covered by a ball mill of the same radius but
                                // 90 long, carried by the same pivot, so that the top end does not
                                // come into play. Moments that miss the nail print as
                                // 0.0000-0.0000.
                                if (getenv("TABLE")) { const double R2 = solid.GetLargestRadius(); const qdvConvexSolid tall{{{0, 0}, {R2, R2}, {R2, 90}}, {{-1, 0, R2, 0, R2}, {0, 0}}}; const double shift = tall.GetPivot() - solid.GetPivot(); std::printf("\n       nail from the pivot %.5f %.5f start z %.5f R %.5f\n", x - (step.from.x + step.axis.x * solid.GetPivot()), y - (step.from.y + step.axis.y * solid.GetPivot()), step.from.z + step.axis.z * solid.GetPivot(), R2); for (int k = 0; k <= 10; ++k) { const double t = k / 10.; const V now = cadcam::Normalized(common + step.turn * (t - 0.5)); const V middle = step.from + (step.to - step.from) * t + step.axis * solid.GetPivot() - now * tall.GetPivot(); auto in = SI::qdvTiltedSolid(tall, now).GetInterval(x - middle.x, y - middle.y); std::printf("       %.1f: %.4f-%.4f\n", t, in.IsEmpty() ? 0 : in.low + middle.z, in.IsEmpty() ? 0 : in.high + middle.z); } (void)shift; }
                                std::printf("; truly %.4f (at %.3f) - %.4f (at %.3f); way %.3f %.3f %.3f axis %.3f %.3f %.3f turn %.4f %.4f %.4f\n", low, lt, high, ht, step.to.x - step.from.x, step.to.y - step.from.y, step.to.z - step.from.z, step.axis.x, step.axis.y, step.axis.z, step.turn.x, step.turn.y, step.turn.z);
                            } } } } } }
        // Only seeds with a lost part are printed and counted as bad.
        if (met) { ++bad; std::printf("%d %s R %g c %g steps %d: %d pieces met, longest %.4f, left up to %.4f deep in the sweep; check outside its own by %.4f\n", seed, kind == 0 ? "end" : kind == 1 ? "ball" : "bull", R, c, steps, met, longest, deepest, most); }
    }
    // Each entry is a bin and its number of parts; bins of zero or less hold parts that lay
    // outside the full sweep.
    std::printf("%d bad\nleft within the full sweep (1/20 spacing):", bad); for (auto& [k, n] : left) std::printf(" %d:%d", k, n);
    std::printf("\ncheck outside the shrunk sweep:"); for (auto& [k, n] : over) std::printf(" %d:%d", k, n); std::printf("\n");
}
