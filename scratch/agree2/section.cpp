// section NUMBER AXIS LEVEL [coarse]: the section of the engine and that of the whole mesh
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
// Prints each outline and then those inside it, two columns further in. The length covers just the
// given points, with no closing segment added, and outlines of 40 or more points are given without
// their coordinates.
void Print(const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, const D& o, int depth) { for (const auto& n : region) { const auto& p = n.polyLine.GetPoints(); double l = 0; for (std::size_t i = 1; i < p.size(); ++i) l += Length(p[i]-p[i-1]); std::printf("%*s%zu points length %.4f:", depth, "", p.size(), l); if (p.size() < 40) for (auto& q : p) std::printf(" (%.3f %.3f %.3f)", q.x-o.x, q.y-o.y, q.z-o.z); std::puts(""); Print(n.children, o, depth + 2); } }
int main(int argc, char** argv)
{
  number = strtoul(argv[1], nullptr, 10); const int axis = atoi(argv[2]); Run r{DrawProgram(number)}; r.random.seed(number); auto& e = r.e; const D o = r.program.origin;
  r.program.Simulate(e, L"2"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (r.program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks(); r.p = e.GetActiveWorkpiece().GetPrecision();
  // Without the fifth argument the steps of `views` are repeated up to its refinement. The calls
  // to Compare are needed for the random numbers they use up, which decide the box. With it, the
  // stock stays as coarse as it was simulated.
  if (argc < 5) { freopen("/dev/null", "w", stderr);
  r.Compare(); if (r.program.model == VerifierUtil::QDV_FM_DEXELBLOCK) { e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON); r.Compare(); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); }
  VerifierUtil::RefineBox part{{}, {}, (int)r.Pick(2, std::min(5.0, 1 + r.p / 0.1)), 0};
  for (int i = 0; i < 3; ++i) { const auto [a, b] = std::minmax({r.Pick(-4, kSize + 4), r.Pick(-4, kSize + 4)}); part.minimum[i] = (float)(o[i] + a); part.maximum[i] = (float)(o[i] + b); }
  std::printf("refine by %d: %g %g %g to %g %g %g\n", part.factor, part.minimum[0], part.minimum[1], part.minimum[2], part.maximum[0], part.maximum[1], part.maximum[2]); e.Refine({part}); }
  // One level is asked for, so its section is the first. The level is rounded to float once, and
  // both the engine and Cut get that same number.
  F n; n[axis] = 1; const float at = (float)(o[axis] + atof(argv[3])); const auto s = e.GetIntersectionPlanesStock(n, {at}); Print(s->front(), o, 0);
  const Body whole = Get(*e.GetMesh(nullptr, 0, false)); const Outline c = Cut(whole, axis, at, o); std::printf("mesh: area %.4f length %.4f\n", c.area, c.length);
  // Lists the triangles that touch the level and are inclined to it by less than 60 degrees, as a
  // normal component above 0.5 means. Near such faces a tiny shift of the level can change the
  // section a lot.
  for (const Tri& t : whole) { const auto [lo, hi] = std::minmax({t.corners[0][axis], t.corners[1][axis], t.corners[2][axis]}); if (lo <= at && hi >= at && std::abs(t.GetNormal()[axis]) > 0.5) std::printf("  triangle along %.4f %.4f normal %.3f\n", lo - o[axis], hi - o[axis], t.GetNormal()[axis]); }
}
