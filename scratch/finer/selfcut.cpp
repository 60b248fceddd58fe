// selfcut NUMBER: where the whole mesh of the shortened program cuts itself, with the triangles and the nails there
#include <bits/stdc++.h>
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/triangulation/CutEachOther.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "meshes/TriangleTree.h"
#include "tests/meshes/MeshTesting.h"
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>;
int main(int c, char** w)
{
    const unsigned n = strtoul(w[1], 0, 10); Program p = DrawProgram(n);
    // Going from the last move to the first, an erased move doesn't shift those still to be tried.
    // A move returns to its place if the program has no fault without it.
    if (getenv("SHORT")) for (size_t i = p.moves.size(); i-- > 0;) { auto m = p.moves[i]; p.moves.erase(p.moves.begin() + i); if (FindFaultInSurface(p, n).empty()) p.moves.insert(p.moves.begin() + i, m); }
    qdvRecordedEngine e; p.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (p.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
    // REFINE holds seven numbers: the factor, then the lowest and the highest corner. The corners
    // are those of the stock itself; the origin of the program is not added.
    if (getenv("REFINE")) { float b[7]; sscanf(getenv("REFINE"), "%f %f %f %f %f %f %f", b, b+1, b+2, b+3, b+4, b+5, b+6); e.Refine({{{b[1], b[2], b[3]}, {b[4], b[5], b[6]}, int(b[0]), 0}}); }
    const auto mesh = e.GetMesh(nullptr, 0, false); const auto& points = mesh->GetPoints();
    // Taken off all that is printed below, so places read the same wherever the program puts its
    // stock.
    const D o = p.origin;
    for (auto& [a, b] : Dual::FindCuts(Dual::ToSurface(*mesh)))
    {
        std::array<D, 3> x{D(points[a[0]]), D(points[a[1]]), D(points[a[2]])}, y{D(points[b[0]]), D(points[b[1]]), D(points[b[2]])};
        // Leaves out cuts shallower than a hundredth of the precision, which is 0.005 at a
        // precision of 0.5.
        const double d = cadcam::GetDepthOfCut(x, y); if (d < 0.01 * p.precision) continue;
        printf("depth %.4f\n", d);
        for (auto& t : {x, y}) { for (auto& q : t) printf("   %.4f %.4f %.4f", q.x - o.x, q.y - o.y, q.z - o.z); puts(""); }
    }
    // The nails are printed only if a place X Y Z follows the number; a fifth word sets the reach
    // around it, by default 1.2 times the precision.
    if (c < 5) return 0;
    const D at(atof(w[2]), atof(w[3]), atof(w[4])); const double r = c > 5 ? atof(w[5]) : 1.2 * p.precision;
    for (const qdvListSurface& board : e.GetActiveWorkpiece().FindExtended()->GetSurfaces())
    {
        // The first two entries are the axes across the nails and the third is the axis along
        // them, so one loop serves boards of each direction.
        const auto order = board.GetNailDirection().GetAxisOrder();
        for (int j = 0; j < board.GetSecondAxis().count; ++j) for (int i = 0; i < board.GetFirstAxis().count; ++i)
        {
            double x = board.GetFirstAxis().GetCoordinate(i) - o[order[0]], y = board.GetSecondAxis().GetCoordinate(j) - o[order[1]];
            // The reach is measured along each axis, so the nails come from a square and not from
            // a circle.
            if (std::abs(x - at[order[0]]) > r || std::abs(y - at[order[1]]) > r) continue;
            printf("  %c nail at %c %.4f %c %.4f:", "XYZ"[order[2]], "XYZ"[order[0]], x, "XYZ"[order[1]], y);
            // Heights are stored from the base of the board. Only those within four times the
            // reach of the place are printed, each with its move and normal.
            for (auto& q : board.GetNail(i, j)) { double h = q.height + board.GetBase() - o[order[2]]; if (std::abs(h - at[order[2]]) < 4 * r) printf(" %.4f(%d: %.2f %.2f %.2f)", h, (int)q.data.GetMove(), q.data.normal.x, q.data.normal.y, q.data.normal.z); }
            puts("");
        }
    }
}
