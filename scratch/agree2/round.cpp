// round: how far upright round stocks with upright nails stray from their circle, and lying ones
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
using namespace Verifier; using D = cadcam::qdTPoint3d<double>;
int main()
{
  double all = 0; 
  for (int lying = 0; lying < 2; ++lying) for (double radius : {5.0, 7.3, 10.0, 20.0, 40.0}) for (double p : {0.1, 0.25, 0.37, 0.5, 1.0}) {
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD); e.SetPrecision((float)p); const float r = (float)radius;
    // Both stocks have the same size and differ only in their axis, x for the lying one and z for
    // the upright one.
    if (lying) e.SetStockCylinder(30, r, {0, 0, 0}, {1, 0, 0}, {0, -r, -r}, {30, r, r}); else e.SetStockCylinder(30, r, {0, 0, 0}, {0, 0, 1}, {-r, -r, 0}, {r, r, 30});
    const auto m = e.GetMesh(nullptr, 0, false); double in = 0, out = 0;
    // The flat ends are passed over by their normal along the axis, since places inside them lie
    // far within the circle and would hide the error of the round side.
    for (std::size_t i = 0; i < m->GetTrianglesCount(); ++i) { D c[3]; for (int k = 0; k < 3; ++k) c[k] = D(m->GetTriangleVertex(i, k)); const D n = Normalized(Cross(c[1]-c[0], c[2]-c[0])); if (std::abs(lying ? n.x : n.z) > 0.7) continue;
      // The centre is tested besides the corners, because a flat triangle can have all corners on
      // the circle and still run inside it.
      for (const D& q : {c[0], c[1], c[2], (c[0]+c[1]+c[2])/3}) { const double d = (lying ? std::hypot(q.y, q.z) : std::hypot(q.x, q.y)) - radius; out = std::max(out, d); in = std::min(in, d); } }
    // in starts at 0 and only falls while out only rises, so the first number is the deepest dent
    // and the second the highest bump. The volume is a share of the true cylinder's.
    std::printf("%s r %g p %g: %.3f %.3f nail distances, volume %.4f\n", lying ? "lying" : "upright", radius, p, in / p, out / p, cadcam::GetVolume(*m) / (M_PI * radius * radius * 30)); }
}
