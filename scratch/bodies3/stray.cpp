// stray COUNT: rods, balls and holes askew: how far corners of the mesh and of the picture lie from the true surface (rms, worst), in nail distances; and the rms of triangles' middles
#define main pic_main
#include "pic.cpp"
#undef main
#include <random>
// Measures how far the triangles of the mesh and of the rendered picture lie from a shape whose
// true surface is known by formula. The shape is a round-ended rod at a random angle, either given
// as the stock itself or cut out of a cube as a hole. Get and the Pic renderer bring both sources
// into the same triangle lists, so one loop measures them. Results are gathered for each kind and
// range of radius.
static std::vector<Tri> Get(const cadcam::qdTMesh<float>& m) { std::vector<Tri> r; for (std::size_t i = 0; i < m.GetTrianglesCount(); ++i) r.push_back({D(m.GetTriangleVertex(i,0)), D(m.GetTriangleVertex(i,1)), D(m.GetTriangleVertex(i,2))}); return r; }
int main(int argc, char** argv)
{
  const int count = atoi(argv[1]); std::mt19937 rnd(1);
  auto pick = [&](double a, double b) { return std::uniform_real_distribution(a, b)(rnd); };
  for (int kind = 0; kind < 2; ++kind) for (const auto& [rl, rh] : {std::pair(0.5, 0.7), std::pair(0.7, 1.0), std::pair(1.0, 1.5), std::pair(1.5, 3.0)})
  {
    // The first entry gathers the mesh, the second the picture, in the order of the loop over ts
    // and pt.
    struct { double area = 0, sum = 0, mean = 0, worst = 0, corner = 0; } s[2];
    for (int k = 0; k < count; ++k)
    {
      const double r = pick(rl, rh); Mill m; m.Arc({0, r}, {r, r}, false).Line({r, 8}).Line({0, 8});
      // The foot lies 4 back along the axis from a point near the cube's middle, so the rod of
      // length 8 is roughly centred there.
      const D axis = Normalized(D(pick(-1,1), pick(-1,1), pick(-1,1))); const D foot = D(10,10,10) + D(pick(-.5,.5), pick(-.5,.5), pick(-.5,.5)) - axis * 4.0;
      const Frame f{cadcam::qdTPoint3d<float>(foot), MATH::Quaternion<float>::FromDirection(cadcam::qdTPoint3d<float>(axis))};
      qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(1);
      if (kind == 1) { e.SetStockCube({0,0,0}, {20,20,20}, {0,0,0}, {20,20,20}); e.SetTool(m.Make(), 0); e.Cut(f, f); }
      else e.SetMesh(m.MakeMesh(f), -1, {0,0,0}, {20,20,20});
      const auto mesh = e.GetMesh(nullptr, 0, false); auto ts = Get(*mesh); Pic pic; e.Render(&pic); std::vector<Tri> pt; for (auto& [i, v] : pic.g) pt.insert(pt.end(), v.begin(), v.end());
      // Signed distance from the true surface, positive outside the rod. Below height r it is a
      // ball of radius r centred at height r, above that a cylinder: the tip, with d 0 and h 0,
      // gives r - r = 0.
      const auto get = [&](const D& p) { const D w = p - foot; const double h = Dot(w, axis), d = Length(w - axis * h); return h < r ? std::hypot(d, h - r) - r : d - r; };
      int which = 0;
      // The formula knows neither the rod's flat end at height 8 nor the cube's faces. So
      // triangles with their middle above 6.5 are left out, and for holes also those touching a
      // face of the cube.
      for (auto* t : {&ts, &pt}) { auto& x = s[which++]; for (auto& c : *t) { const D mid = (c[0]+c[1]+c[2])/3.0; const double h = Dot(mid - foot, axis); if (h < -1 || h > 6.5) continue; bool ok = true; for (auto& q : c) if (kind == 1 && (std::min({q.x,q.y,q.z}) < .01 || std::max({q.x,q.y,q.z}) > 19.99)) ok = false; if (!ok) continue; 
        // a is twice the area, but the factor cancels when the sums are divided by x.area. Each
        // corner takes a third of its triangle's weight. The mean keeps the sign, so errors
        // inwards and outwards cancel in it but not in the rms.
        const double a = Length(Cross(c[1]-c[0], c[2]-c[0])); const double d = get(mid); x.area += a; x.sum += a*d*d; x.mean += a*d; for (auto& q : c) { const double v = std::abs(get(q)); x.corner += a*v*v/3; x.worst = std::max(x.worst, v); } } }
    }
    std::printf("%-5s r %.1f..%.1f", kind ? "hole" : "rod", rl, rh); for (auto& x : s) std::printf(" | %s middles mean %+.4f rms %.4f, corners rms %.4f worst %.3f", &x == s ? "mesh" : "picture", x.mean/x.area, std::sqrt(x.sum/x.area), std::sqrt(x.corner/x.area), x.worst); std::puts("");
  }
}
