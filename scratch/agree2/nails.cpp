// nails NUMBER: the material on all nails of the program's last stock, from its corner, and the mesh's corners
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
  // The spindle is turned off, the zoom undone and the chunks marked before the workpiece is
  // fetched, so that w is the one that stays active for the rest of the run.
  Program program = DrawProgram(strtoul(argv[1], nullptr, 10)); qdvRecordedEngine e; program.Simulate(e, L"2"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
  if (program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
  // The cast to a reference throws for a stock of another kind, which ends the run for such
  // programs.
  const auto& w = dynamic_cast<const qdvExtFieldWorkpiece&>(e.GetActiveWorkpiece());
  const auto& s = w.GetScaling(); std::printf("p %g grid %.4f %.4f %.4f + %.4f volume %.4f\n", w.GetPrecision(), s[0].GetCoordinate(0)-program.origin.x, s[1].GetCoordinate(0)-program.origin.y, s[2].GetCoordinate(0)-program.origin.z, s[0].spacing, e.GetCurrentStockVolume());
  // Each nail prints its surface's direction, its two indices and then the place and normal of
  // each point. Only the coordinate along the nail changes from point to point, so the other two
  // are given once by the foot, the place at height 0. Nails without material are left out.
  for (const auto& b : w.GetSurfaces()) for (int i = 0; i < b.GetFirstAxis().count; ++i) for (int j = 0; j < b.GetSecondAxis().count; ++j) { const auto& n = b.GetNail(i, j); if (n.empty()) continue; std::printf("%c %d %d:", "XYZ"[b.GetDirection()], i, j); for (const auto& p : n) { const auto at = b.ToStock(i, j, p.height); std::printf(" %.4f (n %.2f %.2f %.2f)", at[b.GetDirection()]-program.origin[b.GetDirection()], p.data.normal.x, p.data.normal.y, p.data.normal.z); } const auto at = b.ToStock(i, j, 0); std::printf("   foot %.3f %.3f %.3f\n", at.x-program.origin.x, at.y-program.origin.y, at.z-program.origin.z); }
  // The corners are given from the program's corner like the nails, so the two lists can be
  // matched by their numbers.
  const auto m = e.GetMesh(nullptr, 0, false); for (auto& p : m->GetPoints()) std::printf("v %.4f %.4f %.4f\n", p.x-program.origin.x, p.y-program.origin.y, p.z-program.origin.z);
}
