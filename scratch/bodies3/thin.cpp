// thin COUNT [SEED]: small bodies of known volume, askew, in meshes and pictures of three boards: share of the volume that is missing or too much, self-cuts deeper than 0.05 nail distances
#define main pic_main
#include "pic.cpp"
#undef main
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include <random>
// Compares the volume of small bodies with what is left of it in the stock, in the engine's mesh
// and in the rendered picture. Six shapes are made in four ranges of size, each at a random place
// and angle, and given as stock or, for the last shape, cut out of a cube. Vol adds up signed
// tetrahedra seen from one corner of the first triangle, which gives a volume only for a closed
// surface. It returns 0 for an empty list, which has no such corner.
static double Vol(const std::vector<Tri>& ts) { double v = 0; if (ts.empty()) return 0; const D o = ts[0][0]; for (auto& t : ts) v += Dot(t[0]-o, Cross(t[1]-o, t[2]-o))/6; return v; }
static std::vector<Tri> Get(const cadcam::qdTMesh<float>& m) { std::vector<Tri> r; for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) r.push_back({D(m.GetTriangleVertex(i,0)), D(m.GetTriangleVertex(i,1)), D(m.GetTriangleVertex(i,2))}); return r; }
int main(int argc, char** argv)
{
  const int count = atoi(argv[1]); std::mt19937 rnd(argc > 2 ? atoi(argv[2]) : 1);
  auto pick = [&](double a, double b) { return std::uniform_real_distribution(a, b)(rnd); };
  const char* names[] = {"rod", "ball", "cone", "disc", "mushroom", "hole"};
  for (int kind = 0; kind < 6; ++kind) for (const auto& [rl, rh] : {std::pair(0.4, 0.7), std::pair(0.7, 1.0), std::pair(1.0, 1.5), std::pair(1.5, 3.0)})
  {
    // In these sums m stands for the mesh, p for the picture and ns for the engine's own volume.
    // The second letter is s for the sum, q for the squares and w for the worst.
    double ms = 0, mq = 0, mw = 0, ps = 0, pq = 0, pw = 0, ns = 0; int cuts = 0; std::size_t tm = 0, tp = 0;
    for (int k = 0; k < count; ++k)
    {
      const double r = pick(rl, rh); Mill m; const float p = 1;
      // Profiles are points of radius and height that are turned about the axis. The disc, for
      // instance, has radius 4 and thickness 1.3 r, so 0.52 at r 0.4.
      switch (kind) {
        case 0: case 5: m.Line({r, 0}).Line({r, 8}).Line({0, 8}); break;
        case 1: m.Arc({0, r}, {0, 2*r}, false); break;
        case 2: m.Line({r*0.3, 0}).Line({r*1.5, 6}).Line({0, 6}); break;
        case 3: m.Line({4, 0}).Line({4, r*1.3}).Line({0, r*1.3}); break;
        case 4: m.Line({r, 0}).Arc({r, r*.7}, {r, r*1.4}, false).Line({r*.7, r*1.4}).Line({r*.7, 8}).Line({0, 8}); break; }
      // With these numbers a body stays within 7 of the cube's middle, so a hole lies wholly
      // inside the cube. The volume left can then be taken as 8000, the cube of 20, minus the
      // body. Larger shapes or shifts would break that.
      const D axis = Normalized(D(pick(-1,1), pick(-1,1), pick(-1,1))); const D foot = D(10,10,10) + D(pick(-.5,.5), pick(-.5,.5), pick(-.5,.5));
      const Frame f{cadcam::qdTPoint3d<float>(foot - axis * 4.0), MATH::Quaternion<float>::FromDirection(cadcam::qdTPoint3d<float>(axis))};
      qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(p);
      // The sign of Vol depends on the winding, hence the absolute value. Truth is the volume of
      // the faceted body, so its own facets don't count as errors when it is the stock.
      const auto solid = m.MakeMesh(f); double truth = std::abs(Vol(Get(*solid)));
      if (kind == 5) { e.SetStockCube({0,0,0}, {20,20,20}, {0,0,0}, {20,20,20}); e.SetTool(m.Make(), 0); e.Cut(f, f); truth = 8000 - truth; }
      else e.SetMesh(m.MakeMesh(f), -1, {0,0,0}, {20,20,20});
      const double q = e.GetActiveWorkpiece().GetPrecision();
      const auto mesh = e.GetMesh(nullptr, 0, false); auto ts = Get(*mesh); Pic pic; e.Render(&pic); std::vector<Tri> pt; for (auto& [i, v] : pic.g) pt.insert(pt.end(), v.begin(), v.end());
      // The loop ends at the first deep cut, so cuts counts bodies and not pairs. The indices from
      // FindCuts are looked up in the mesh's own points, which needs ToSurface to keep their
      // order.
      for (auto& [a, b] : Dual::FindCuts(Dual::ToSurface(*mesh))) { auto t = [&](const auto& c) { const auto& P = mesh->GetPoints(); return std::array<Vector,3>{Vector(P[c[0]]), Vector(P[c[1]]), Vector(P[c[2]])}; }; if (cadcam::GetDepthOfCut(t(a), t(b)) > 0.05*q) { ++cuts; break; } }
      // Errors are shares of the body, for a hole too, and not of the cube around it. With a hole
      // of 10 the truth is 7990, and a mesh of 7991 gives +0.1: too much material, so too small a
      // hole.
      const double sz = kind == 5 ? 8000 - truth : truth;
      const double a = (Vol(ts) - truth) / sz, b = (Vol(pt) - truth) / sz, n = (e.GetCurrentStockVolume() - truth)/sz;
      ms += a; mq += a*a; mw = std::max(mw, std::abs(a)); ps += b; pq += b*b; pw = std::max(pw, std::abs(b)); ns += n; tm += ts.size(); tp += pt.size();
    }
    std::printf("%-9s r %.1f..%.1f  nails %+.3f | mesh mean %+.3f rms %.3f worst %.3f cut %d/%d tri %zu | picture mean %+.3f rms %.3f worst %.3f tri %zu\n", names[kind], rl, rh, ns/count, ms/count, std::sqrt(mq/count), mw, cuts, count, tm/count, ps/count, std::sqrt(pq/count), pw, tp/count);
    std::fflush(stdout);
  }
}
