// vol NUMBER [STEP]: volume by outlines within the mesh's box, nails, mesh, mesh refined by 4, area
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
// The cross product of two sides is twice as long as the triangle's area, hence the half.
template <class M> double Area(const M& m) { double a = 0; for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) { D p(m.GetTriangleVertex(i,0)), q(m.GetTriangleVertex(i,1)), r(m.GetTriangleVertex(i,2)); a += Length(Cross(q-p, r-p))/2; } return a; }
// Adds signed tetrahedra between each triangle and o. For a closed mesh the sum doesn't depend on
// o; a corner of the mesh itself keeps the terms small and so the rounding too. An empty mesh
// returns before its first corner is read.
template <class M> double Vol(const M& m) { double a = 0; if (!m.GetTrianglesCount()) return 0; D o(m.GetTriangleVertex(0,0)); for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) { D p(m.GetTriangleVertex(i,0)), q(m.GetTriangleVertex(i,1)), r(m.GetTriangleVertex(i,2)); a += Dot(p-o, Cross(q-o, r-o))/6; } return a; }
int main(int argc, char** argv)
{
  for (int k = 1; k < argc; ++k)
  {
    Program program = DrawProgram(strtoul(argv[k], nullptr, 10));
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const auto mesh = e.GetMesh(nullptr, 0, false);
    D lo(1e9,1e9,1e9), hi(-1e9,-1e9,-1e9);
    for (const auto& q : mesh->GetPoints()) for (int i = 0; i < 3; ++i) { lo[i] = std::min(lo[i], (double)q[i]); hi[i] = std::max(hi[i], (double)q[i]); }
    const double p = e.GetActiveWorkpiece().GetPrecision();
    // The box grows by one precision on each side, so that material of the outlines just outside
    // the mesh is sampled too.
    lo -= D(p,p,p); hi += D(p,p,p);
    double in = 0, near = 0; const int n = 160; const D s = (hi - lo) / n;
    // Samples the middles of 160 x 160 x 160 cells. An answer without a value means the place is
    // too near the surface to decide, and such cells are summed apart in near. A box 32 wide in
    // each direction has cells of 0.2, so each one stands for a volume of 0.008.
    for (int i = 0; i < n; ++i) for (int j = 0; j < n; ++j) for (int l = 0; l < n; ++l)
    { const auto f = program.FindMaterial(lo + D((i+.5)*s.x, (j+.5)*s.y, (l+.5)*s.z) - program.origin, 1e-4); if (!f) near += 1; else if (*f) in += 1; }
    const double c = s.x*s.y*s.z;
    // A plate of thickness h has about 2 / h times as much area as volume, so 2 * volume / area
    // gives the mean thickness, here in units of p.
    std::printf("%s model %d precision %g: outlines %.4f (+ %.4f), nails %.4f, mesh %.4f area %.3f, thickness %.3f nail distances", argv[k], (int)program.model, p, in * c, near * c, e.GetCurrentStockVolume(), Vol(*mesh), Area(*mesh), 2*in*c/Area(*mesh)/p);
    VerifierUtil::RefineBox part{{(float)lo.x,(float)lo.y,(float)lo.z},{(float)hi.x,(float)hi.y,(float)hi.z}, 4, 0};
    // Where the engine refuses to refine, the line is ended here and the next program follows.
    try { e.Refine({part}); } catch (...) { std::puts(", no refinement"); continue; } const auto fine = e.GetMesh(nullptr, 0, false);
    std::printf(", refined %.4f\n", Vol(*fine));
  }
}
