// chunks NUMBER: after refinement as in `views`, where each chunk's mesh strays from the whole mesh
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
int main(int argc, char** argv)
{
  // The seed is the one that `views` uses for this program, so r.Pick gives the same numbers as
  // long as the calls come in the same order.
  number = strtoul(argv[1], nullptr, 10); Run r{DrawProgram(number)}; r.random.seed(number); auto& e = r.e; const D o = r.program.origin;
  r.program.Simulate(e, L"2"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (r.program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks(); r.p = e.GetActiveWorkpiece().GetPrecision();
  // Compare draws random numbers, so it has to run here as often as in Run::Go before the
  // refinement, or the box below would be a different one. With exactly one more argument it is
  // skipped and the box comes from the fresh seed.
  if (argc > 3) { r.Compare(); if (r.program.model == VerifierUtil::QDV_FM_DEXELBLOCK) { e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); r.Compare(); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); } }
  else if (argc == 2) { r.Compare(); if (r.program.model == VerifierUtil::QDV_FM_DEXELBLOCK) { e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); r.Compare(); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); } }
  // Fetches the meshes anew at each call, so it shows the state after the latest Refine or
  // MarkChunks. Each chunk is measured against the whole mesh to find what it has too much, and
  // then the whole mesh against all chunks together to find what they lack.
  auto show = [&](const char* what) { const Body whole = Get(*e.GetMesh(nullptr, 0, false)); const TriangleTree tree(whole); const Size w = Measure(whole, o);
    std::printf("%s: model %d p %g, volume %.4f area %.4f\n", what, (int)r.program.model, r.p, w.volume, w.area);
    std::vector<int> ids; e.GetChunks(ids); Body all; for (int id : ids) { const Body b = Get(*e.GetChunkMesh(id, nullptr, 0)); const Size s = Measure(b, o); const auto [d, at] = Stray(b, tree, 0.01); std::printf("  chunk %d: %zu triangles volume %.4f area %.4f strays %.4f %s open %d\n", id, b.size(), s.volume, s.area, d, Say(at).c_str(), CountOpen(b)); all.insert(all.end(), b.begin(), b.end()); }
    const auto [d, at] = Stray(whole, TriangleTree(all), 0.01); std::printf("  lack %.4f %s\n", d, Say(at).c_str()); };
  show("coarse");
  // The same draws as in Run::Refine: first the factor, then two numbers for each axis. With p =
  // 0.25 the upper end is 3.5, and cutting off the fraction leaves 2 or 3.
  VerifierUtil::RefineBox part{{}, {}, (int)r.Pick(2, std::min(5.0, 1 + r.p / 0.1)), 0};
  for (int i = 0; i < 3; ++i) { const auto [a, b] = std::minmax({r.Pick(-4, kSize + 4), r.Pick(-4, kSize + 4)}); part.minimum[i] = (float)(o[i] + a); part.maximum[i] = (float)(o[i] + b); }
  std::printf("refine by %d: %g %g %g to %g %g %g\n", part.factor, part.minimum[0], part.minimum[1], part.minimum[2], part.maximum[0], part.maximum[1], part.maximum[2]);
  // Marking again after the refinement tells whether a difference comes from the refinement or
  // from how the chunks are divided.
  e.Refine({part}); show("refined"); e.MarkChunks(); show("marked again");
}
