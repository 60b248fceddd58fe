// nails NUMBER AXIS X Y Z [STEPS]: ends of the nails of one board around a place, with their normals
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    std::puts(program.GetText().c_str());
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const auto& stock = *e.GetActiveWorkpiece().FindExtended();
    // The default of 2 shows the nails up to two away in both directions, five by five.
    const int axis = atoi(argv[2]), steps = argc > 6 ? atoi(argv[6]) : 2;
    const auto& board = stock.GetSurfaces()[axis];
    // Turns the place so that the board's axis becomes z: x and y then choose the nail, and z
    // compares with heights on it.
    const auto at = util::ToNewZ(axis, cadcam::qdTPoint3d<float>{(float)atof(argv[3]), (float)atof(argv[4]), (float)atof(argv[5])});
    // Takes the nearest nail: with a start of 0 and a spacing of 0.1, 1.27 becomes 12.7 and so
    // nail 13.
    const int i0 = std::lround((at.x - board.GetFirstAxis().start) / board.GetFirstAxis().spacing), j0 = std::lround((at.y - board.GetSecondAxis().start) / board.GetSecondAxis().spacing);
    // Heights on a nail count from the base of the board, which is added before they are compared
    // with the place. Ends further off than five times the precision are left out.
    for (int j = j0 - steps; j <= j0 + steps; ++j) for (int i = i0 - steps; i <= i0 + steps; ++i)
        for (const auto& [height, data] : board.FindNail(i, j))
            if (std::abs(board.GetBase() + height - at.z) < 5 * stock.GetPrecision())
            {
                // Position and normal are both turned back to the axes of the stock, so that
                // output for different boards can be compared.
                const auto p = board.ToStock(i, j, height); const auto n = util::FromNewZ(axis, data.normal);
                std::printf("%d %d: %.4f %.4f %.4f normal %.3f %.3f %.3f move %d\n", i, j, p.x, p.y, p.z, n.x, n.y, n.z, (int)data.GetMove());
            }
}
