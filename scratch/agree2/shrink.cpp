// shrink NUMBER "NAME OF THE CHECK": the shortest program that still fails it
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
int main(int argc, char** argv)
{
  number = strtoul(argv[1], nullptr, 10); Program program = DrawProgram(number); const std::string what = argv[2];
  // The counts are cleared first, so that only this run can make it fail. A program that throws
  // counts as passing, which keeps the search on the named check.
  const auto fails = [&](const Program& p) { if (p.moves.empty()) return false; counts.clear(); try { Run r{p}; r.random.seed(number); r.Go(); } catch (...) { return false; } return counts[what] > 0; };
  if (!fails(program)) return std::puts("doesn't fail"), 1;
  // Goes from the last move to the first, so that an erased move doesn't shift those still to be
  // tried. A move the failure needs is put back in its place.
  for (std::size_t i = program.moves.size(); i-- > 0;) { const Move m = program.moves[i]; program.moves.erase(program.moves.begin() + i); if (!fails(program)) program.moves.insert(program.moves.begin() + i, m); }
  std::puts("----"); fails(program); std::puts(program.GetText().c_str());
}
