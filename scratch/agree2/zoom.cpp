// zoom NUMBER: the picture of a zoomed part against its mesh and the true shape, and again after the mesh was asked for
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
// Runs the program that a number draws, then zooms the engine into six random boxes. Around each
// zoom it measures the picture and the mesh, and sets them beside a volume counted from sample
// points of the program's own material. The whole part is kept from before the zoom, so that a
// difference can be traced to the zoom or to the cuts. Each round ends by zooming out, as the next
// one measures the whole again.
int main(int argc, char** argv)
{
  number = strtoul(argv[1], nullptr, 10); Run r{DrawProgram(number)}; r.random.seed(number); auto& e = r.e; const D o = r.program.origin; std::mt19937 g(number);
  r.program.moves.resize(std::min<std::size_t>(r.program.moves.size(), argc > 2 ? atoi(argv[2]) : 99)); r.program.Simulate(e, L"2"); r.Finish();
  for (int k = 0; k < 6; ++k) { F low, high; for (int i = 0; i < 3; ++i) { const auto [a, b] = std::minmax({r.Pick(0, kSize), r.Pick(0, kSize)}); low[i] = (float)(o[i] + a); high[i] = (float)(o[i] + b); }
    // The whole mesh and its tree have to be taken before the zoom; they later answer which sample
    // points lay in the unzoomed part.
    const Body wb = Get(*e.GetMesh(nullptr, 0, false)); const TriangleTree wt(wb); Drawn before; e.Render(&before); const Size w = Measure(before.Get(), o), wm = Measure(Get(*e.GetMesh(nullptr, 0, false)), o);
    e.IncreaseZoomToBB(low, high); const double p = e.GetShownWorkpiece()->GetPrecision(); const auto box = e.GetShownWorkpiece()->GetStockBox();
    Drawn drawn; e.Render(&drawn); const Body d = drawn.Get(), m = Get(*e.GetMesh(nullptr, 0, false)); const Size a = Measure(d, o), b = Measure(m, o);
    // Samples the centres of 120 x 120 x 120 cells. The slower question to the whole mesh is put
    // only where all three indices leave 1 when divided by 3, which is 40 x 40 x 40 points or one
    // in 27; hence the factor 27 in the printout.
    const int n = 120; int in = 0, ofWhole = 0; for (int i = 0; i < n; ++i) for (int j = 0; j < n; ++j) for (int l = 0; l < n; ++l) { const auto f = r.program.FindMaterial(D(box.min.x + (i+.5)*(box.max.x-box.min.x)/n, box.min.y + (j+.5)*(box.max.y-box.min.y)/n, box.min.z + (l+.5)*(box.max.z-box.min.z)/n) - o, 1e-6); in += f && *f; if (i % 3 == 1 && j % 3 == 1 && l % 3 == 1) ofWhole += wt.IsInside(D(box.min.x + (i+.5)*(box.max.x-box.min.x)/n, box.min.y + (j+.5)*(box.max.y-box.min.y)/n, box.min.z + (l+.5)*(box.max.z-box.min.z)/n), {0,1,2}); }
    const double v = (box.max.x-box.min.x)*(box.max.y-box.min.y)*(box.max.z-box.min.z) * in / n / n / n;
    // Stray distances go both ways, since surface missing from one body shows only when starting
    // from the other. An empty body gives 0.
    const auto [x, at] = m.empty() ? std::pair(0.0, D()) : Stray(d, TriangleTree(m), 0.1 * p); const auto [y, at2] = d.empty() ? std::pair(0.0, D()) : Stray(m, TriangleTree(d), 0.1 * p);
    std::printf("whole %.3f mesh %.3f; p %g box %.2f %.2f %.2f - %.2f %.2f %.2f: picture %.4f mesh %.4f true %.4f, in the whole mesh %.4f; picture strays %.3f %s, mesh %.3f %s\n", w.volume, wm.volume, p, box.min.x-o.x, box.min.y-o.y, box.min.z-o.z, box.max.x-o.x, box.max.y-o.y, box.max.z-o.z, a.volume, b.volume, v, v * 27 * ofWhole / std::max(in, 1), x / p, Say(at - o).c_str(), y / p, Say(at2 - o).c_str()); e.DecreaseZoom(); }
}
