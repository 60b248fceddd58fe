/*
 * Checks the ends that an upright sweep finds for a bull-nose solid against plain plan geometry.
 * Each piece sets one short arc as the way, and the rows then query that same sweep in batches of
 * 16 columns, for the low and the high ends. A column should be met when it lies closer to the arc
 * than the radius 1.341. Disagreements are counted, and the times of the two ends are compared as
 * well.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include <cstdio>
#include <cmath>
#include <cstdlib>
#include <vector>
using namespace Verifier; using namespace Verifier::SI;
int main(int argc, char** argv)
{
  // bull nose
  std::vector<qdvConvexSolid::Disc> discs{{0.641, 0}, {1.341, 0.7}, {1.341, 8.388}};
  std::vector<qdvConvexSolid::Wall> walls{{-1, 0, 0.7, 0.641, 0.7}, {0, 0}};
  qdvConvexSolid solid(discs, walls); solid.SetSpacing(0.5);
  const double R = 5.677, cx = 5.38, cy = 7.039; const double mz = 0.795 + solid.GetMiddle();
  qdvUprightSweep sweep;
  int bad = 0, all = 0;
  for (int piece = 0; piece < 400; ++piece)
  {
    // The starts run over more than six turns, and neighbouring pieces turn in opposite
    // directions.
    const double s = piece * 0.1, turn = piece % 2 ? 0.685 : -0.685;
    using V = qdvUprightSweep::Vector;
    const V from{cx + R * cos(s), cy + R * sin(s), mz}, to{cx + R * cos(s + turn), cy + R * sin(s + turn), mz + (argc > 1 ? atof(argv[1]) : 0)};
    // The curvature takes the sign of the turn, so it must agree with the order of from and to.
    sweep.SetWay(solid, {0, 0, 1}, from, to, true, copysign(1 / R, turn));
    std::vector<double> columns(48); for (int i = 0; i < 48; ++i) columns[i] = -0.07 + 0.5045 * i;
    for (int row = 0; row < 32; ++row)
    {
      const double y = -0.07 + row * 0.5045;
      for (int b = 0; b < 32; b += 16)
      {
        qdvUprightSweep::Ends lows, highs; const auto r = sweep.GetRow(y);
        sweep.FindEnds(r, columns.data() + b, 16, {-1e30, 1e30}, false, lows);
        sweep.FindEnds(r, columns.data() + b, 16, {-1e30, 1e30}, true, highs);
        for (int i = 0; i < 16; ++i)
        {
          // Measured from the middle of the arc and wrapped to within pi, so one test serves both
          // directions.
          const double x = columns[b + i]; double a = std::remainder(atan2(y - cy, x - cx) - s - turn / 2, 2 * M_PI);
          double d = std::abs(a) <= std::abs(turn) / 2 ? std::abs(hypot(x - cx, y - cy) - R) : std::min(hypot(x - from.x, y - from.y), hypot(x - to.x, y - to.y));
          const bool met = highs.heights[i] - lows.heights[i] > 1; ++all;
          // Columns within 1e-4 of the radius are too close to call and don't count as bad.
          if (met != (d < 1.341) && std::abs(d - 1.341) > 1e-4) { if (++bad < 10) std::printf("piece %d nail %.3f %.3f distance %.4f: low %g high %g times %g %g\n", piece, x, y, d, lows.heights[i], highs.heights[i], lows.times[i], highs.times[i]); }
          // Sorts a time into before, during or after the move: 0.4 gives 1 and 1.0 gives 0, so
          // that pair is printed.
          if (d < 1.341 && (lows.times[i] < 0) + (lows.times[i] < 1) != (highs.times[i] < 0) + (highs.times[i] < 1)) std::printf("times differ %g %g\n", lows.times[i], highs.times[i]);
        }
      }
    }
  }
  std::printf("%d of %d\n", bad, all);
}
