// thick: how far big round holes and bars stray from their circle with many nails, by model, in meshes and pictures
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
int main()
{
  for (int model = 1; model <= 3; ++model) for (int kind = 0; kind < 3; ++kind) for (double r : {10.0, 40.03}) for (double p : {0.15, 0.5}) {
    qdvRecordedEngine e; e.ForceDataModel((VerifierUtil::WorkpieceRepresentations)model); e.SetPrecision((float)p); const float s = (float)r;
    // The bar is the stock itself. The block for the hole and the groove leaves at least 3 of
    // material around radius r.
    if (kind == 0) e.SetStockCylinder(2, s, {0, 0, 0}, {0, 0, 1}, {-s, -s, 0}, {s, s, 2});
    else e.SetStockCube({-s - 3, -s - 3, 0}, {s + 3, s + 3, 2}, {-s - 3, -s - 3, 0}, {s + 3, s + 3, 2});
    // A mill of radius r goes straight down from 9 to -1, through the whole height of 2.
    if (kind == 1) { e.SetTool(Mill().Line({r, 0}).Line({r, 9}).Line({0, 9}).Make(), 0); e.Cut({{0, 0, 9}, {}}, {{0, 0, -1}, {}}); }
    // A mill of radius 2 runs on a circle of radius r - 2, so its outer edge follows r. For r = 10
    // its middle is at 8 and it clears from 6 to 10. Two half turns close the circle, and with its
    // tip at 1 it cuts half the height.
    if (kind == 2) { e.SetTool(Mill().Line({2, 0}).Line({2, 9}).Line({0, 9}).Make(), 0); e.CircularCut({{s - 2, 0, 1}, {}}, {{2 - s, 0, 1}, {}}, {0, 0, 1}, {0, 0, 1}); e.CircularCut({{2 - s, 0, 1}, {}}, {{s - 2, 0, 1}, {}}, {0, 0, 1}, {0, 0, 1}); }
    Drawn drawn; e.Render(&drawn); std::printf("model %d %s r %g p %g:", model, kind == 0 ? "bar" : kind == 1 ? "hole" : "groove", r, p);
    // The first two numbers printed are for the mesh, the next two for the picture.
    for (const Body& b : {Get(*e.GetMesh(nullptr, 0, false)), drawn.Get()}) { double in = 0, out = 0;
      // Level faces are left out by their normal. Places more than 1.9 off belong to other walls:
      // the block's sides are at least 3 outside the circle and the groove's inner wall is 4
      // inside it.
      for (const Tri& t : b) { if (std::abs(t.GetNormal().z) > 0.5) continue; const auto c = t.GetExactCorners(); for (const D& q : {c[0], c[1], c[2], (c[0] + c[1] + c[2]) / 3}) { const double d = std::hypot(q.x, q.y) - r; if (std::abs(d) > 1.9) continue; in = std::min(in, d); out = std::max(out, d); } }
      std::printf("  %.3f %.3f", in / p, out / p); }
    std::puts(""); }
}
