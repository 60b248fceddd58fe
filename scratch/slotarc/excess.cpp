// excess FIRST COUNT [v]: nails that one move of a random program with round numbers cuts longer, or shorter, than the tool sweeps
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
// Makes one random move from each seed, lets the engine cut it, and holds every nail against the
// swept tool computed directly. Draw describes the move twice, as the engine's own move and as a
// function giving the pose at any time from 0 to 1; the two must agree, or the comparison means
// nothing. Nearest searches that function for the tool's closest approach to a place. Material
// left where the tool passed makes a nail narrow, material missing where it never came makes it
// wide, and the results are summed by kind of move and tool.
struct Sum { int programs = 0, wide = 0, narrow = 0; double most = 0, deepest = 0, least = 0, tallest = 0; unsigned worst = 0, worstNarrow = 0; };

// The place is taken into the tool's frame first. Below zero means inside the tool.
double At(const Move& m, const Vector& p, const Move::Pose& pose) { return m.setup->tool->GetDistance(pose.Locate(p), m.setup->changing, pose.shareOfWire); }
// Poses are worked out once, as every sample on every nail needs them. A move of length 10 gets
// 104 steps and 105 poses. The move is held by reference and must outlive this.
struct Way { const Move& m; int n; std::vector<Move::Pose> poses; Way(const Move& m) : m(m), n(64 + int(4 * m.length)) { for (int i = 0; i <= n; ++i) poses.push_back(m.getPose(double(i) / n)); } };
// Gives the least distance over the whole move, unless one below enough turns up: then it returns
// at once, and the result only shows that the least is no greater.
double Nearest(const Way& w, const Vector& p, double enough)
{
  // The buffer is kept between calls to save allocations, so two calls must not run at the same
  // time.
  const int n = w.n; static std::vector<double> d; d.resize(n + 1); double best = 1e9;
  for (int i = 0; i <= n; ++i) { d[i] = At(w.m, p, w.poses[i]); if (d[i] < best) best = d[i]; if (best < enough) return best; }
  const double rough = best;
  // Every dip of the coarse pass is refined, the two ends included, if it comes within 0.3 of the
  // best: the deepest sample need not lie beside the deepest point.
  for (int i = 0; i <= n; ++i)
    if ((i == 0 || d[i] <= d[i - 1]) && (i == n || d[i] <= d[i + 1]) && d[i] < rough + 0.3)
    {
      double a = std::max(i - 1, 0) / double(n), b = std::min(i + 1, n) / double(n);
      // Golden section search: each round keeps 0.618 of the span, on the side of the lower probe.
      // Thirty rounds leave less than a millionth of it.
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
  // All draws come from this one generator in a fixed order, so an added or removed draw changes
  // the program of every seed.
  std::mt19937 random(seed); const auto t = [&](int n) { return int(random() % n); };
  const auto unit = [](int i) { Vector v{}; v[i] = 1; return v; };
  const double r = 1 + t(2), h = 40; std::shared_ptr<Mill> tool; const int form = t(6); const char* forms[] = {"end", "ball", "bull", "mesh", "wire", "end"};
  if (form == 1) tool = std::make_shared<Mill>(Mill().Arc({0, r}, {r, r}, false).Line({r, h}).Line({0, h}));
  else if (form == 2) tool = std::make_shared<Mill>(Mill().Line({r / 2, 0}).Arc({r / 2, r / 2}, {r, r / 2}, false).Line({r, h}).Line({0, h}));
  else if (form == 4) tool = std::make_shared<Mill>(Mill::Wire(r, h));
  else { tool = std::make_shared<Mill>(Mill().Line({r, 0}).Line({r, h}).Line({0, h})); if (form == 3) tool->AsMesh(); }
  p.model = t(5) == 0 && form != 4 ? VerifierUtil::QDV_FM_FIELD : VerifierUtil::QDV_FM_DEXELBLOCK; p.precision = std::getenv("PREC") ? std::atof(std::getenv("PREC")) : 1; p.pause = Pause::None; p.border = p.model == 1 ? 0 : 0.143497 * p.precision; p.origin = {}; p.isBuffered = p.hasMagazine = false; p.stockAxis = 0; p.blank = nullptr;
  // In the field model the tool stands along Z only; otherwise it takes any of the three axes.
  const int ax = p.model == VerifierUtil::QDV_FM_FIELD ? 2 : t(3); const Vector axis = unit(ax);
  const auto setup = std::make_shared<Setup>(tool, kFlute, 0); Vector tip{4. + t(9), 4. + t(9), 4. + t(9)}; tip[ax] = t(3) ? 1. + t(10) : -20; if (form == 4) tip[ax] = -10;
  const int what = t(3);
  if (what < 2) // arc
  {
    const int nx = t(3); const Vector up = unit(nx); Vector center = tip; center[(nx + 1) % 3] += t(15) - 7; center[(nx + 2) % 3] += t(15) - 7;
    // The offsets are whole numbers, so a length under 1 means that the centre is the tip itself
    // and there is no arc.
    const Vector radial = tip - center; if (Length(radial) < 1) return false;
    const double sweep = (t(2) ? 1 : -1) * 15 * (1 + t(24)), height = t(4) ? 0 : t(7) - 3, widening = 0;
    // The centre differs from the tip only across up, so radial is square to up and turning it
    // takes just the cosine and sine terms. With up Z, radial (5, 0, 0) and 90 degrees, the tip
    // comes to the centre plus (0, 5, 0). The tool's axis keeps its direction.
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
    // Both directions are square to each other, so the axis keeps length 1 and turns evenly:
    // halfway through 60 degrees it has 0.5 of one and 0.866 of the other.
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
    // The kind is known only after Draw, but this still comes before the costly part.
    if (only && kind.find(only) == std::string::npos) continue;
    qdvRecordedEngine engine;
    try { p.Simulate(engine, L"1"); } catch (std::exception& e) { std::printf("%u %s\n", s, e.what()); continue; }
    Sum& sum = sums[kind]; ++sum.programs;
    const double step = 0.2, eps = 2e-4; 
    int wide = 0, narrow = 0; double worst = 0, deep = 0, wn = 0, tall = 0;
    std::string text;
    for (const Nail& nail : ReadNails(engine, p.origin))
    {
      // Only nails on whole coordinates are judged, within a fiftieth of the precision.
      bool isRound = true; for (int i = 0; i < 3; ++i) isRound &= i == nail.direction || std::abs(nail.foot[i] - std::round(nail.foot[i])) < p.precision / 50;
      if (!isRound) continue;
      double more = 0, less = 0, depth = 0, height = 0;
      // Samples start at 0.113 and go on by 0.2, so none falls on a whole number, where the faces
      // of round-numbered tools tend to lie and a tie would decide.
      for (double h = step / 2 + 0.013; h < kSize; h += step)
      {
        Vector place = nail.foot; place[nail.direction] = h;
        const bool there = nail.HasMaterial(h);
        if (std::min({place.x, place.y, place.z}) < p.border || std::max({place.x, place.y, place.z}) > kSize - p.border) continue;
        // Only material left behind counts in the field model; more stays 0. The limit is out of
        // reach, so Nearest searches to the end.
        if (p.model == 1) { if (there) { const double d = Nearest(way, place, -eps - 1e9); if (d < -eps) less += step, height = std::max(height, -d); } continue; }
        // Where material stands, the full depth is wanted, so nothing may stop the search. Where
        // it is gone, one pose within eps already explains it.
        const double d = Nearest(way, place, there ? -1e9 : eps);
        if (there && d < -eps) less += step, height = std::max(height, -d);
        if (!there && d > eps) more += step, depth = std::max(depth, d);
      }
      // Three samples are needed to pass 0.5, as two make only 0.4. This keeps single samples at a
      // slanting face from counting.
      if (more > 0.5) { ++wide; if (v && wide < 6) std::printf("  wide nail %d at %s more %g, up to %g away\n", nail.direction, Print(nail.foot).c_str(), more, depth); worst = std::max(worst, more); deep = std::max(deep, depth); }
      if (less > 0.5) { ++narrow; if (v && narrow < 6) std::printf("  narrow nail %d at %s less %g, up to %g deep\n", nail.direction, Print(nail.foot).c_str(), less, height); wn = std::max(wn, less); tall = std::max(tall, height); }
    }
    sum.wide += wide; sum.narrow += narrow;
    // The seed is kept with the record, so the worst program can be run again alone.
    if (worst > sum.most) sum.most = worst, sum.worst = s;
    if (wn > sum.least) sum.least = wn, sum.worstNarrow = s;
    sum.deepest = std::max(sum.deepest, deep); sum.tallest = std::max(sum.tallest, tall);
    if (v || std::getenv("LIST")) if (wide || narrow) std::printf("%u %s: wide %d (%.2f, %.4f), narrow %d (%.2f, %.4f)\n", s, kind.c_str(), wide, worst, deep, narrow, wn, tall);
    if (v) std::printf("%s", p.GetText().c_str());
  }
  for (auto& [kind, s] : sums) std::printf("%-36s %4d programs; wide nails %5d, by %5.2f at most (%u), %.4f away; narrow %5d, by %5.2f (%u), %.4f deep\n", kind.c_str(), s.programs, s.wide, s.most, s.worst, s.deepest, s.narrow, s.least, s.worstNarrow, s.tallest);
}
