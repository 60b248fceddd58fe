// Replays one numbered program and shows where its chunks and its whole mesh disagree. A grid of
// points is tested against the meshes, and points that lie in the same set of them are pooled,
// with the volume they stand for and their extent. The rename keeps the main of the included file,
// which also supplies helpers used below, out of the way of the one here.
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
int main(int argc, char** argv)
{
  number = strtoul(argv[1], nullptr, 10); Run r{DrawProgram(number)}; auto& e = r.e; const D o = r.program.origin;
  r.program.Simulate(e, L"2"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (r.program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks(); r.p = e.GetActiveWorkpiece().GetPrecision();
  if (argc > 8) { VerifierUtil::RefineBox part{{(float)atof(argv[3]),(float)atof(argv[4]),(float)atof(argv[5])}, {(float)atof(argv[6]),(float)atof(argv[7]),(float)atof(argv[8])}, atoi(argv[2]), 0};
  e.Refine({part}); }
  const Body whole = Get(*e.GetMesh(nullptr, 0, false)); const TriangleTree tree(whole); const Size w = Measure(whole, o); std::printf("%s\nwhole %g area %g p %g\n", r.program.GetText().c_str(), w.volume, w.area, r.p);
  std::vector<int> ids; e.GetChunks(ids); std::vector<TriangleTree> trees; double sum = 0;
  for (int id : ids) { const Body b = Get(*e.GetChunkMesh(id, nullptr, 0)); const Size s = Measure(b, o); sum += s.volume; std::printf(" chunk %d: %zu triangles %g area %g\n", id, b.size(), s.volume, s.area); trees.emplace_back(b); }
  std::printf("sum %g\n", sum);
  const double st = 0.2; std::map<std::string, std::pair<int, std::array<D,2>>> odd;
  // The key "w3," means inside the whole and chunk 3, "w" inside the whole but no chunk, "-3," the
  // reverse. Each of the 80 points per axis stands for a cell of 0.2^3 = 0.008.
  for (double x = 0.07; x < 16; x += st) for (double y = 0.07; y < 16; y += st) for (double z = 0.07; z < 16; z += st) { const D at(o.x+x,o.y+y,o.z+z); std::string in; in += tree.IsInside(at,{0,1,2}) ? 'w' : '-'; for (std::size_t i = 0; i < trees.size(); ++i) if (!trees[i].IsEmpty() && trees[i].IsInside(at,{0,1,2})) in += std::to_string(ids[i]) + ","; 
    auto& q = odd[in]; if (!q.first++) q.second = {D(99,99,99),D(-99,-99,-99)}; q.second[0] = Minimum(q.second[0], D(x,y,z)); q.second[1] = Maximum(q.second[1], D(x,y,z)); }
  for (auto& [k, q] : odd) std::printf("%s: %g  %g %g %g  %g %g %g\n", k.c_str(), q.first*st*st*st, q.second[0].x,q.second[0].y,q.second[0].z,q.second[1].x,q.second[1].y,q.second[1].z);
}
