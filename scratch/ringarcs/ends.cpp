// ends FIRST COUNT [v]: how far the ends of nails are from what a mill sweeps on level arcs over three boards (PREC: the nails' distance)
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include <cstdio>
#include <cstdlib>
#include <map>
#include <random>
using namespace Verifier; using namespace Verifier::Programs;
// Totals for one kind of program. Distances are in units of the nails' spacing: off is their sum,
// farthest their maximum and far the number above 0.001.
struct Sum { double ends = 0, off = 0, farthest = 0, far = 0; int programs = 0, wide = 0, narrow = 0; double most = 0, deepest = 0, least = 0, tallest = 0; unsigned worst = 0, worstNarrow = 0; };

// Distance of a point from the tool at one pose, measured after moving the point into the tool's
// own frame.
double At(const Move& m, const Vector& p, const Move::Pose& pose) { return m.setup->tool->GetDistance(pose.Locate(p), m.setup->changing, pose.shareOfWire); }
// Samples the poses once so that Nearest can reuse them for all ends of a program. A length of 10
// gives 104 steps, and neighbouring samples are always less than 0.25 of the length unit apart. It
// holds a reference, so the move must outlive it.
struct Way { const Move& m; int n; std::vector<Move::Pose> poses; Way(const Move& m) : m(m), n(64 + int(4 * m.length)) { for (int i = 0; i <= n; ++i) poses.push_back(m.getPose(double(i) / n)); } };
// Smallest distance from a point to the tool during the whole move. It scans the sampled poses,
// then narrows the search around the promising ones. It returns early once the distance falls
// below enough, so the result is then merely some value under that bound.
double Nearest(const Way& w, const Vector& p, double enough)
{
  // The buffer is kept between calls to save allocations, which rules out calling this from
  // several threads at once.
  const int n = w.n; static std::vector<double> d; d.resize(n + 1); double best = 1e9;
  for (int i = 0; i <= n; ++i) { d[i] = At(w.m, p, w.poses[i]); if (d[i] < best) best = d[i]; if (best < enough) return best; }
  const double rough = best;
  // Refines each local minimum within 0.3 of the best sample, not just the best one, because the
  // true minimum between samples may lie in another valley. Equal neighbours count as minima, so
  // flat stretches aren't missed.
  for (int i = 0; i <= n; ++i)
    if ((i == 0 || d[i] <= d[i - 1]) && (i == n || d[i] <= d[i + 1]) && d[i] < rough + 0.3)
    {
      double a = std::max(i - 1, 0) / double(n), b = std::min(i + 1, n) / double(n);
      // Golden section: each step keeps about 0.618 of the interval, so 30 steps shrink it to less
      // than a millionth.
      for (int k = 0; k < 30; ++k) { const double u = a + (b - a) * 0.382, v = a + (b - a) * 0.618; const double du = At(w.m, p, w.m.getPose(u)), dv = At(w.m, p, w.m.getPose(v)); best = std::min({best, du, dv}); if (best < enough) return best; (du < dv ? b : a) = du < dv ? v : u; }
    }
  return best;
}
using FP = cadcam::qdTPoint3d<float>;
Frame MF(const Vector& t, const Vector& a) { return {FP(t), MATH::Quaternion<float>::FromDirection(FP(a))}; }
const char* kAxes = "XYZ";
/// One move of a tool with round numbers, about and along the coordinate axes.
bool Draw(unsigned seed, Program& p, std::string& kind)
{
  // All choices come from this one generator, so a seed repeats its program. Adding, removing or
  // reordering a draw changes what the same seed gives.
  std::mt19937 random(seed); const auto t = [&](int n) { return int(random() % n); };
  const auto unit = [](int i) { Vector v{}; v[i] = 1; return v; };
  const double r = 1 + t(2), h = 40; std::shared_ptr<Mill> tool; const int form = t(3); const char* forms[] = {"end", "ball", "bull", "mesh", "wire", "end"};
  if (form == 1) tool = std::make_shared<Mill>(Mill().Arc({0, r}, {r, r}, false).Line({r, h}).Line({0, h}));
  else if (form == 2) tool = std::make_shared<Mill>(Mill().Line({r / 2, 0}).Arc({r / 2, r / 2}, {r, r / 2}, false).Line({r, h}).Line({0, h}));
  else if (form == 4) tool = std::make_shared<Mill>(Mill::Wire(r, h));
  else { tool = std::make_shared<Mill>(Mill().Line({r, 0}).Line({r, h}).Line({0, h})); if (form == 3) tool->AsMesh(); }
  p.model = std::getenv("FIELD") ? VerifierUtil::QDV_FM_FIELD : VerifierUtil::QDV_FM_DEXELBLOCK; p.precision = std::getenv("PREC") ? std::atof(std::getenv("PREC")) : 1; p.pause = Pause::None; p.border = p.model == 1 ? 0 : 0.143497 * p.precision; p.origin = {}; p.isBuffered = p.hasMagazine = false; p.stockAxis = 0; p.blank = nullptr;
  const int ax = 2; const Vector axis = unit(ax);
  // In two of three cases the tip ends at a height from 1 to 10. Otherwise it starts at -20, and
  // the tool, 40 high, reaches up to 20.
  const auto setup = std::make_shared<Setup>(tool, kFlute, 0); Vector tip{4. + t(9), 4. + t(9), 4. + t(9)}; tip[ax] = t(3) ? 1. + t(10) : -20; if (form == 4) tip[ax] = -10;
  const int what = 0;
  if (what < 2) // arc
  {
    const int nx = 2; const Vector up = unit(nx); Vector center = tip; center[(nx + 1) % 3] += t(15) - 7; center[(nx + 2) % 3] += t(15) - 7;
    // The offsets are whole numbers, so this happens when both are 0 and there is no radius to
    // turn about. The caller then skips the seed.
    const Vector radial = tip - center; if (Length(radial) < 1) return false;
    // From 15 to 360 degrees in steps of 15, in either direction.
    const double sweep = (t(2) ? 1 : -1) * 15 * (1 + t(24)), height = 0, widening = 0;
    // Turns the radius about up; time 0 gives the tip itself. It captures by value because the
    // move keeps it after Draw has returned. The ends are judged by these poses, so they must
    // follow the same path as the sweep move below.
    const auto getPose = [=](double time) -> Move::Pose { const double a = sweep * time * std::numbers::pi / 180; return {tip - radial + radial * std::cos(a) + Cross(up, radial) * std::sin(a) + up * (height * time), axis}; };
    p.moves.push_back({setup, false, "CircularSweepCut(" + Print(tip) + ' ' + Print(axis) + ", " + Print(sweep) + ", " + Print(center) + ", " + Print(up) + ", " + Print(height) + ", 0)",
      {std::make_shared<VerifierUtil::qdCircularSweepMove>(MF(tip, axis), float(sweep), FP(center), FP(up), float(height), 0.f)}, getPose, std::abs(sweep) * std::numbers::pi / 180 * Length(radial) + std::abs(height), 0});
    kind = std::string(p.model == 1 ? "field " : "ext ") + (nx == ax ? "level arc " : "upright arc ") + (height ? "helix " : "") + forms[form];
  }
  else // swing in a coordinate plane
  {
    if (form == 4) return false;
    const int to = (ax + 1 + t(2)) % 3; const double angle = (5 + 5 * t(14)) * std::numbers::pi / 180; Vector end = tip; for (int i : {ax, to}) end[i] += t(2) * (t(9) - 4);
    const Vector last = unit(to) * std::sin(angle) + axis * std::cos(angle);
    const auto getPose = [=](double time) -> Move::Pose { return {tip + (end - tip) * time, unit(to) * std::sin(angle * time) + axis * std::cos(angle * time)}; };
    p.moves.push_back({setup, false, "Cut(" + Print(tip) + ' ' + Print(axis) + ", " + Print(end) + ' ' + Print(last) + ")",
      {std::make_shared<VerifierUtil::qdLinearMove>(MF(tip, axis), MF(end, last))}, getPose, Length(end - tip) + 20 * angle, angle});
    kind = std::string(p.model == 1 ? "field " : "ext ") + "swing " + forms[form];
  }
  return true;
}
int main(int argc, char** argv)
{
  const unsigned first = std::strtoul(argv[1], 0, 10), count = std::strtoul(argv[2], 0, 10); const bool v = argc > 3;
  const char* only = std::getenv("ONLY");
  std::map<std::string, Sum> sums;
  for (unsigned s = first; s < first + count; ++s)
  {
    Program p{}; std::string kind; if (!Draw(s, p, kind)) continue; const Move& m = p.moves[0]; const Way way(m);
    // ONLY picks kinds by a part of their name, such as ball.
    if (only && kind.find(only) == std::string::npos) continue;
    qdvRecordedEngine engine;
    // A program that throws is reported by its seed and stays out of the sums.
    try { p.Simulate(engine, L"1"); } catch (std::exception& e) { std::printf("%u %s\n", s, e.what()); continue; }
    Sum& sum = sums[kind]; ++sum.programs;
    int wide = 0, narrow = 0; double worst = 0, wn = 0, deep = 0, tall = 0;
    for (const Nail& nail : ReadNails(engine, p.origin))
      for (const auto& end : nail.points)
      {
        Vector place = nail.foot; place[nail.direction] = end;
        // Ends on the outer faces of the stock weren't made by the tool, so they are left out.
        if (std::min({place.x, place.y, place.z}) < p.border + 1e-3 || std::max({place.x, place.y, place.z}) > kSize - p.border - 1e-3) continue;
        // The absolute value counts cutting too deep and too little alike. An error of 0.002 at a
        // precision of 0.5 is 0.004 nails. The bound of -1e9 keeps Nearest from stopping early.
        const double off = std::abs(Nearest(way, place, -1e9)) / p.precision; ++sum.ends; sum.off += off; sum.farthest = std::max(sum.farthest, off); sum.far += off > 1e-3;
        if (v && off > 2e-3 && ++wide < 8) std::printf("  nail %d at %s off by %g nails\n", nail.direction, Print(place).c_str(), off);
      }
    if (v) std::printf("%u %s\n%s", s, kind.c_str(), p.GetText().c_str());
  }
  for (auto& [kind, s] : sums) std::printf("%-24s %3d programs, %8.0f ends: off by %.6f nails on average, %.5f at most, %.0f by more than 0.001\n", kind.c_str(), s.programs, s.ends, s.off / s.ends, s.farthest, s.far);
}
