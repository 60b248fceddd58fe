/*
 * Draws the program of a given number, prints its text and origin, simulates it, and lists the
 * heights on the nails of one direction near a given point.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include <cstdio>
#include <cstdlib>
#include <cmath>
using namespace Verifier::Programs; using namespace Verifier;
int main(int argc, char** argv)
{
    const unsigned n = std::strtoul(argv[1], nullptr, 10); int dir=atoi(argv[2]); double c[3]={atof(argv[3]),atof(argv[4]),atof(argv[5])};
    double r=atof(argv[6]);
    Program p = DrawProgram(n);
    std::printf("%s\norigin %g %g %g\n", p.GetText().c_str(), p.origin.x,p.origin.y,p.origin.z);
    while(argc>7 && p.moves.size()>1) p.moves.pop_back();
    qdvRecordedEngine e; p.Simulate(e, L"1");
    for (auto& nail : ReadNails(e, p.origin)) { if (nail.direction!=dir) continue;
      // The distance is taken per axis, so the feet fill a square of half side `r`; the axis of
      // the nails doesn't count.
      bool near=true; for(int i=0;i<3;++i) if(i!=dir && std::abs(nail.foot[i]-c[i])>r) near=false;
      if(!near) continue; std::printf("%g %g %g:", nail.foot[0],nail.foot[1],nail.foot[2]); for(double h: nail.points) std::printf(" %.5f",h); std::puts(""); }
}
