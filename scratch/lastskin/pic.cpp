// pic NUMBER…: volume, area and box of mesh and picture (judge's program after shortening)
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <cstdlib>
#include <map>
#include <span>
#include <vector>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
using Tri = std::array<D, 3>;
// Keeps the triangles by group number, so an update replaces what the group held before instead of
// adding to it.
struct Pic : VerifierUtil::qdvAbstractRenderer {
  std::map<std::uint32_t, std::vector<Tri>> g;
  void DeleteGroup(std::uint32_t i) override { g.erase(i); }
  void UpdateTrianglesBasic(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* t, std::size_t n) override
  { auto& v = g[i]; v.clear(); for (auto& x : std::span(t, n)) v.push_back({D(x.positions[0]), D(x.positions[1]), D(x.positions[2])}); }
  // Lines have no volume or area, so they are dropped.
  void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
};
// The volume is a sum of signed tetrahedra with their tips at o, so it holds for a closed surface
// whose triangles all wind the same way. Thickness takes the body for a thin sheet whose area
// counts both sides: 10 by 10 by 0.1 has volume 10 and area 204, so 2*10/204 is about 0.098, then
// divided by p.
static void Tell(const char* name, const std::vector<Tri>& ts, const D& o, double p)
{ double v = 0, a = 0; D lo(1e9,1e9,1e9), hi(-1e9,-1e9,-1e9);
  for (auto& t : ts) { v += Dot(t[0]-o, Cross(t[1]-o, t[2]-o))/6; a += Length(Cross(t[1]-t[0], t[2]-t[0]))/2; for (auto& c : t) for (int i=0;i<3;++i) { lo[i]=std::min(lo[i],c[i]-o[i]); hi[i]=std::max(hi[i],c[i]-o[i]); } }
  std::printf("  %-8s %6zu triangles, volume %.4f area %.3f thick %.3f nail distances, from %.3f %.3f %.3f to %.3f %.3f %.3f\n", name, ts.size(), v, a, 2*v/a/p, lo.x,lo.y,lo.z,hi.x,hi.y,hi.z);
}
// One corner a line, three lines a triangle, relative to o.
static void Write(const std::string& f, const std::vector<Tri>& ts, const D& o)
{ FILE* h = std::fopen(f.c_str(), "w"); for (auto& t : ts) for (auto& c : t) std::fprintf(h, "%.5f %.5f %.5f\n", c.x-o.x, c.y-o.y, c.z-o.z); std::fclose(h); }
int main(int argc, char** argv)
{
  for (int k = 1; k < argc; ++k)
  {
    const unsigned n = strtoul(argv[k], nullptr, 10);
    Program program = DrawProgram(n);
    // Tries to leave out one move at a time and puts it back if the fault goes away with it. Going
    // from the last to the first keeps the indexes still to come valid. It is a single pass, so a
    // move that became needless later on stays.
    if (getenv("SHORT")) for (std::size_t i = program.moves.size(); i-- > 0;) { const Move m = program.moves[i]; program.moves.erase(program.moves.begin() + i); if (FindFaultInSurface(program, n).empty()) program.moves.insert(program.moves.begin() + i, m); }
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const double p = e.GetActiveWorkpiece().GetPrecision(); const D o(program.origin);
    const auto mesh = e.GetMesh(nullptr, 0, false);
    std::vector<Tri> ms, ps; for (std::size_t i = 0; i < mesh->GetTrianglesCount(); ++i) ms.push_back({D(mesh->GetTriangleVertex(i,0)), D(mesh->GetTriangleVertex(i,1)), D(mesh->GetTriangleVertex(i,2))});
    // The map hands the groups over in the order of their numbers.
    Pic pic; e.Render(&pic); for (auto& [i, v] : pic.g) ps.insert(ps.end(), v.begin(), v.end());
    std::printf("%u model %d precision %g nails' volume %.4f moves %zu\n", n, (int)program.model, p, (double)e.GetCurrentStockVolume(), program.moves.size());
    Tell("mesh", ms, o, p); Tell("picture", ps, o, p);
    // OUT is a prefix, and the names don't hold the number: with several numbers the last
    // program's files remain.
    if (getenv("OUT")) { Write(std::string(getenv("OUT")) + ".mesh", ms, o); Write(std::string(getenv("OUT")) + ".pic", ps, o); }
  }
}
