// far NUMBER: corners of the mesh (or after refinement) far from all surfaces, shortened program, nails around
#define main pic_main
#include "pic.cpp"
#undef main
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
// Shortens a faulty program and then shows where its mesh strays from the surfaces the program
// describes. After the shortening it simulates what is left, prints the mesh corners that lie too
// far off, and picks one of them. The triangles that meet at this corner and the nails that pass
// near it follow, in coordinates relative to the program's origin.
int main(int argc, char** argv)
{
  const unsigned n = strtoul(argv[1], nullptr, 10); Program program = DrawProgram(n);
  // A move stays out only if the fault is still found without it. Going from the last move to the
  // first keeps the indices still to be visited valid after an erase.
  for (std::size_t i = program.moves.size(); i-- > 0;) { const Move m = program.moves[i]; program.moves.erase(program.moves.begin() + i); if (FindFaultInSurface(program, n).empty()) program.moves.insert(program.moves.begin() + i, m); }
  qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); e.MarkChunks();
  const double p = e.GetActiveWorkpiece().GetPrecision(); const D o(program.origin);
  const auto mesh = e.GetMesh(nullptr, 0, false);
  // d grows by 0.05 p while FindMaterial still answers, up to about 5 p. Of several corners beyond
  // 1.2 p the last one ends up in at.
  D at; for (auto& q : mesh->GetPoints()) { D w = D(q) - o; double d = 0; while (d < 5*p && program.FindMaterial(w, d)) d += 0.05*p; if (d > 0.8*p) { std::printf("far %.2f at %.4f %.4f %.4f material %d\n", d/p, w.x, w.y, w.z, (int)*program.FindMaterial(w, 0.7*p)); if (d > 1.2*p) at = w; } }
  for (std::size_t i = 0; i < mesh->GetTrianglesCount(); ++i) { bool near = false; for (int k = 0; k < 3; ++k) near |= Length(D(mesh->GetTriangleVertex(i,k)) - o - at) < 1e-3; if (near) { for (int k = 0; k < 3; ++k) { D w = D(mesh->GetTriangleVertex(i,k)) - o; std::printf("  %.3f %.3f %.3f", w.x, w.y, w.z); } std::puts(""); } }
  // The foot is first slid along the nail to the level of at, so the length compared is the
  // distance across the nail.
  for (const Nail& nail : ReadNails(e, program.origin)) { D f(nail.foot); f[nail.direction] = at[nail.direction]; if (Length(f - at) < 2.3*p) { std::printf("nail %d at %.4f %.4f %.4f:", nail.direction, nail.foot.x, nail.foot.y, nail.foot.z); for (double h : nail.points) std::printf(" %.4f", h); std::puts(""); } }
}
