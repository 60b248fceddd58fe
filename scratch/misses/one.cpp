// one SEED: ends of nails of an `excess` program at the given place
#define main main0
#include "/work/desk/slotarc/excess.cpp"
#undef main
int main(int argc, char** argv)
{
  // The direction is an axis, 0 to 2, and the two places are measured along the next two axes in
  // cyclic order: x and y for 2, but y and z for 0, and z and x for 1.
  Program p{}; std::string kind; Draw(std::strtoul(argv[1],0,10), p, kind); const int dir = atoi(argv[2]); const double a = atof(argv[3]), b = atof(argv[4]);
  qdvRecordedEngine engine; p.Simulate(engine, L"1"); const Way way(p.moves[0]);
  for (const Nail& nail : ReadNails(engine, p.origin)) { if (nail.direction != dir) continue;
    const double x = nail.foot[(dir+1)%3], y = nail.foot[(dir+2)%3]; if (std::hypot(x-a,y-b) > 0.02) continue;
    std::printf("nail %s\n", Print(nail.foot).c_str()); bool was=false, wt=true;
    for (double h = 0; h < 16; h += 0.002) { Vector q = nail.foot; q[dir]=h; bool is = nail.HasMaterial(h); 
      if (is != was) std::printf("  %s %.3f\n", is?"in":"out", h); was = is; 
      }
    // A coarser walk up the same nail, by the sign of the distance to the first move's way instead
    // of the recorded material. It starts as out, so nothing is printed until the way is entered.
    for (double h = 0; h < 16; h += 0.05) { Vector q = nail.foot; q[dir]=h; bool t = Nearest(way,q,-1e9) > 0; if (t != wt) std::printf("    true %s %.3f\n", t?"in":"out", h); wt=t; }
  }
}
