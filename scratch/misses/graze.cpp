// graze KIND [v]: swings in a plane along the nails: what a turning step takes from nails that stand just inside the side, against the true sweep
#include "tests/qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.cpp"
#include "qdVerifierCore/SolidIntersection/src/swept/StraightSteps.h"
#include <cstdio>
#include <cstdlib>
// Goes through 40 cases of inset, skew and side, each with a swing of 30 steps. For each step it
// asks the sweep for its hits on a row of 20 nails and compares them with the solid itself, placed
// at 101 moments of the same step.
int main(int n, char** a)
{
  const int kind = atoi(a[1]); const bool v = n > 2;
  const double L = 40, R = kind == 2 ? 1 : 2; const bool falls = kind == 2; // the program 2390000132 of ../slotarc
  qdvConvexSolid cyl = kind ? qdvConvexSolid({{0, 0}, {R, R}, {R, L}}, {{-1, 0, R, 0, R}, {0, 0}}) : qdvConvexSolid({{R, 0}, {R, L}}, {{0, 0}});
  cyl.SetSpacing(0.25);
  const int steps = 30; const double total = 50 * M_PI / 180; const double mid = cyl.GetMiddle(), piv = cyl.GetPivot();
  for (double inside : {3e-4, 1e-3, 1e-2, 0.1, 1.0}) for (double skew : {0., 1e-6, 1e-4, 1e-3}) for (int side : {-1, 1})
  {
    double most = 0, sum = 0, over = 0; int count = 0, missed = 0;
    for (int k = 0; k < steps; ++k)
    {
      // Axis at time t from 0 to 1. The angle rises from 0.1 by 50 degrees, or for kind 2 falls
      // from 90 to 35 degrees. The skew tips it a little out of the plane y = 0.
      auto ax = [&](double t) { double g = falls ? M_PI / 2 - 55 * M_PI / 180 * t : .1 + total * t; return cadcam::Normalized(Vector{std::cos(g), skew, std::sin(g)}); };
      const Vector A = ax(double(k) / steps), B = ax((k + 1.) / steps), M = ax((k + .5) / steps);
      const auto tip = [&](double t) { return falls ? Vector{10 - 3 * t, 0, -20 + 3 * t} : Vector{}; };
      const Vector pa = tip(double(k) / steps) + A * (mid + piv), pb = tip((k + 1.) / steps) + B * (mid + piv); // of the pivot
      // The pivot runs straight from pa to pb. The sweep wants the middle of a solid with the
      // fixed axis M, hence the same M * piv is taken off both ends.
      const Vector from = pa - M * piv, to = pb - M * piv; // middle with that axis
      qdvSolidSweep sweep(cyl); sweep.SetWay({M, from, to, 0, 1, B - A}, true, kind == 0);
      const GridColumns columns({20, 1.0f, 1, 5}); const double y = side * (R - inside);
      std::vector<qdvSolidSweep::Hit> hits; ScanRow(sweep, y, columns, {qdvSolidSweep::Middle}, hits);
      for (int i = 0; i < 20; ++i)
      {
        double low = 1e9, high = -1e9;
        // The axis is blended linearly and normalized again, while the middle is found back from
        // the pivot. Low and high become the outermost heights over all samples.
        for (int j = 0; j <= 100; ++j) { const Vector now = cadcam::Normalized(A + (B - A) * (j / 100.)); const Vector m = pa + (pb - pa) * (j / 100.) - now * piv;
          auto in = qdvTiltedSolid(cyl, now).GetInterval(columns.GetPlace(i) - m.x, y - m.y); if (!in.IsEmpty()) low = std::min(low, in.low + m.z), high = std::max(high, in.high + m.z); }
        // No sample reaches this nail, so it counts neither as a nail nor as a miss.
        if (low > high) continue;
        const auto hit = std::ranges::find(hits, i, &qdvSolidSweep::Hit::column);
        // what neither it nor the solid at either end takes
        double less = 0; double taken = low; std::vector<std::pair<double, double>> cuts; if (hit != hits.end()) cuts.push_back({hit->lowest, hit->highest});
        // The solids at both ends of the step are added to the cuts, so only what the turning
        // between them should take can be lacking.
        for (int e : {0, 1}) { const Vector now = e ? B : A; const Vector m = (e ? pb : pa) - now * piv; auto in = qdvTiltedSolid(cyl, now).GetInterval(columns.GetPlace(i) - m.x, y - m.y); if (!in.IsEmpty()) cuts.push_back({in.low + m.z, in.high + m.z}); }
        // Sorted by lower end, the cuts are walked upwards and the gaps added. With 0 to 10 wanted
        // and cuts 1..4 and 6..9, the gaps are 1, 2 and 1, so less is 4.
        std::sort(cuts.begin(), cuts.end()); for (auto [f, l] : cuts) { less += std::max(0., f - taken); taken = std::max(taken, l); } less += std::max(0., high - taken);
        ++count; missed += hit == hits.end(); most = std::max(most, less); sum += less; if (hit != hits.end()) over = std::max({over, low - hit->lowest, hit->highest - high});
        if (v && less > 0.01) std::printf("   step %d nail %g: %.4f %.4f instead of %.4f %.4f  times %g %g\n", k, columns.GetPlace(i), hit == hits.end() ? 0 : hit->lowest, hit == hits.end() ? 0 : hit->highest, low, high, hit == hits.end() ? -9 : hit->lowTime, hit == hits.end() ? -9 : hit->highTime);
      }
    }
    std::printf("inside %g skew %g side %d: %d nails, %d missed, most %.4f, mean %.4f, over %.4f\n", inside, skew, side, count, missed, most, sum / count, over);
  }
}
