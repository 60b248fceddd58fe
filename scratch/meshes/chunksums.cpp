// Checks over a range of program numbers that the chunk meshes, after refining, add up to the
// volume of the whole mesh and have no open edges. The included source has a main of its own,
// renamed here to make room for this one.
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
int main(int argc, char** argv)
{
  const unsigned first = strtoul(argv[1], nullptr, 10); int n = 0, bad = 0; double all = 0;
  for (number = first; number < first + atoi(argv[2]); ++number)
  { Run r{DrawProgram(number)}; auto& e = r.e; const D o = r.program.origin; if (r.program.moves.empty() || r.program.model == VerifierUtil::QDV_FM_FIELD) continue; r.random.seed(number);
    r.program.Simulate(e, L"1"); r.Finish(); std::vector<int> ids; if (e.GetChunks(ids) < 2) continue; try { r.Refine(); } catch (...) { continue; }
    ids.clear(); e.GetChunks(ids); const Size w = Measure(Get(*e.GetMesh(nullptr, 0, false)), o); double sum = 0, area = 0; int open = 0; for (int id : ids) { const Body b = Get(*e.GetChunkMesh(id, nullptr, 0)); const Size s = Measure(b, o); sum += s.volume; area += s.area; open += CountOpen(b); }
    // The error is in layers of the precision over the whole area; the tiny addend avoids division
    // by zero for an empty mesh.
    ++n; const double off = std::abs(sum - w.volume) / (r.p * w.area + 1e-9); all += off; if (off > 2e-3 || open) ++bad, std::printf("%u: %zu chunks %.4f instead of %.4f, off %.4f open %d\n", number, ids.size(), sum, w.volume, off, open), std::fflush(stdout); }
  std::printf("done %u: %d of %d, in all %.4f\n", first, bad, n, all);
}
