// cut NUMBER [refined]: pairs of triangles of the whole mesh that go through each other, from the program's corner
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
int main(int argc, char** argv)
{
  number = strtoul(argv[1], nullptr, 10); Run r{DrawProgram(number)}; auto& e = r.e; const D o = r.program.origin; r.program.Simulate(e, L"2"); r.Finish();
  const auto m = e.GetMesh(nullptr, 0, false); const auto& p = m->GetPoints(); std::printf("p %g model %d\n", r.p, (int)r.program.model);
  for (auto& [a, b] : Dual::FindCuts(Dual::ToSurface(*m))) { std::array<D,3> x, y; for (int i = 0; i < 3; ++i) x[i] = D(p[a[i]]), y[i] = D(p[b[i]]); const double d = cadcam::GetDepthOfCut(x, y); if (d < 0.01 * r.p) continue; std::printf("%.4f:", d); for (auto& t : {x, y}) { for (auto& q : t) std::printf(" (%.4f %.4f %.4f)", q.x-o.x, q.y-o.y, q.z-o.z); std::printf(" | "); } std::puts(""); }
}
