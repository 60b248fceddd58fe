// around NUMBER X Y Z REACH: nails and triangles around a place (from the origin). ONLY=0110: those moves, TOL=, TURN=1, FACTOR+BOX=x,y,z,x,y,z refined
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
#include <string>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
// Draws one program by its number, runs its moves in a recorded engine and prints what lies near a
// place: first nails, then mesh triangles. Moves are filtered before the simulation, so the stock
// holds only the chosen cuts. Nails are read before the optional refinement and the mesh after it,
// so with BOX the two lists show different states.
int main(int argc, char** argv)
{
    Program program = DrawProgram(strtoul(argv[1], nullptr, 10)); const D at{atof(argv[2]), atof(argv[3]), atof(argv[4])}; const double r = atof(argv[5]);
    // The string is matched to the moves by position, and moves past its end are dropped: with
    // five moves, ONLY=0110 keeps the second and third.
    if (getenv("ONLY")) { auto moves = program.moves; program.moves.clear(); std::string s = getenv("ONLY"); for (std::size_t i = 0; i < moves.size(); ++i) if (i < s.size() && s[i] == '1') program.moves.push_back(moves[i]); }
    if (getenv("SAY")) std::puts(program.GetText().c_str());
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const D o = program.origin;
    for (const Nail& nail : ReadNails(e, program.origin))
    {
        // The coordinate along the nail is ignored, so a Z nail counts when its foot is within r
        // in x and y, at whatever height.
        bool near = true; for (int i = 0; i < 3; ++i) if (i != nail.direction && std::abs(nail.foot[i] - at[i]) > r) near = false;
        if (!near) continue;
        std::printf("nail %c (%.4f %.4f %.4f):", "XYZ"[nail.direction], (double)nail.foot[0], (double)nail.foot[1], (double)nail.foot[2]);
        for (double p : nail.points) std::printf(" %.4f", p); std::puts("");
    }
    // BOX needs FACTOR set as well; its numbers go to Refine as given, without adding the origin.
    if (const char* box = getenv("BOX")) { VerifierUtil::RefineBox b{{}, {}, atoi(getenv("FACTOR")), 0}; float v[6]; sscanf(box, "%f,%f,%f,%f,%f,%f", v, v + 1, v + 2, v + 3, v + 4, v + 5); for (int i = 0; i < 3; ++i) b.minimum[i] = v[i] , b.maximum[i] = v[i + 3]; e.Refine({b}); }
    const auto mesh = e.GetMesh(nullptr, getenv("TOL") ? atof(getenv("TOL")) : 0, false);
    for (const auto& c : GetCorners(*mesh))
    {
        bool near = false; std::array<D, 3> q;
        // One corner inside the cube of half side r is enough; a large triangle that crosses the
        // cube with its corners outside is not listed.
        for (int i = 0; i < 3; ++i) { q[i] = D(mesh->GetPoints()[c[i]]) - o; const D d = q[i] - at; near |= std::max({std::abs(d.x), std::abs(d.y), std::abs(d.z)}) < r; }
        if (!near) continue;
        std::printf("  t"); for (auto v : q) std::printf(" (%.4f %.4f %.4f)", v.x, v.y, v.z); std::puts("");
    }
}
