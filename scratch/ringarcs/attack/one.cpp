// one: a single level arc of a bull-nose mill on boards; prints nails along Z that it should have cut and didn't
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/moves/qdCircularMove.h"
#include <cstdio>
#include <cstdlib>
#include <numbers>
using namespace Verifier; using namespace Verifier::Programs;
using FP = cadcam::qdTPoint3d<float>;
// Cuts one arc, then decides for each Z nail from plan geometry alone whether the mill passed over
// it. Nails where that disagrees with the engine's result are printed, in either direction.
int main(int argc, char** argv)
{
  const bool plain = argc > 1; // end mill
  const double r = 1.341, h = 8.388;
  // The bull nose has a corner radius of 0.7, and 0.641 + 0.7 gives the full radius r.
  auto tool = std::make_shared<Mill>(plain ? Mill().Line({r, 0}).Line({r, h}).Line({0, h}) : Mill().Line({0.641, 0}).Arc({0.641, 0.7}, {r, 0.7}, false).Line({r, h}).Line({0, h}));
  Program p{}; p.model = VerifierUtil::QDV_FM_DEXELBLOCK; p.precision = 0.5; p.pause = Pause::None; p.border = 0; p.origin = {}; p.isBuffered = p.hasMagazine = false; p.stockAxis = 0; p.blank = nullptr;
  const auto setup = std::make_shared<Setup>(tool, kFlute, 0);
  const Vector a{5.95, 12.687, 0.795}, b{2.64889709, 2.06246698, 0.795}, c{5.38, 7.039, 6.572};
  const auto frame = [](const Vector& t) -> Frame { return {FP(t), MATH::Quaternion<float>::FromDirection({0, 0, 1})}; };
  // This pose stands still at a. The check below doesn't use it but works from a, b and c.
  const auto getPose = [=](double) -> Move::Pose { return {a, {0, 0, 1}}; };
  p.moves.push_back({setup, false, "arc", {std::make_shared<VerifierUtil::qdCircularMove>(frame(a), frame(b), FP(c), FP(0, 0, 1))}, getPose, 10, 0});
  qdvRecordedEngine engine; p.Simulate(engine, L"1");
  // The end angle is raised by a full turn when it is below the start: here s is about 84 degrees
  // and e goes from -119 to 241.
  const double s = std::atan2(a.y - c.y, a.x - c.x), R = std::hypot(a.x - c.x, a.y - c.y); double e = std::atan2(b.y - c.y, b.x - c.x); if (e < s) e += 2 * std::numbers::pi;
  for (const Nail& nail : ReadNails(engine, p.origin))
  {
    if (nail.direction != 2) continue;
    const double x = nail.foot.x, y = nail.foot.y; double t = std::atan2(y - c.y, x - c.x); if (t < s) t += 2 * std::numbers::pi;
    // Beside the arc the distance is to the circle. Elsewhere the distances to a and b stand for
    // the round ends of the swept area.
    double d = t <= e ? std::abs(std::hypot(x - c.x, y - c.y) - R) : 1e9; d = std::min({d, std::hypot(x - a.x, y - a.y), std::hypot(x - b.x, y - b.y)});
    const bool cut = nail.points.size() > 2;
    if ((d < r) != cut) { std::printf("%.3f %.3f distance %.4f angle after the end %.2f:", x, y, d, (t - e) * 57.3); for (double z : nail.points) std::printf(" %.3f", z); std::puts(""); }
  }
}
