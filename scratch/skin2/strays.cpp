// strays FIRST COUNT: how far the corners of meshes lie from the true surfaces, in one-board stocks with many nails: shares beyond 0.1, 0.25, 0.5, 0.75, 1 and 1.25 nail distances
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
// Runs a range of generated programs and counts how many mesh corners lie farther from the true
// surface than each of six margins. The margins scale with the precision of each stock, so
// programs of different fineness add up in one total.
int main(int, char** argv)
{
    const unsigned first = strtoul(argv[1], nullptr, 10), count = strtoul(argv[2], nullptr, 10);
    const double steps[] = {0.1, 0.25, 0.5, 0.75, 1, 1.25}; long all = 0, far[6] = {};
    for (unsigned n = first; n < first + count; ++n)
    {
        const Program program = DrawProgram(n);
        // Passed over before an engine is made, so these add nothing to the total either.
        if (program.model != VerifierUtil::QDV_FM_EXTFIELD || program.moves.empty()) continue;
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
        const double h = e.GetActiveWorkpiece().GetPrecision();
        const auto mesh = e.GetMesh(nullptr, 0, false);
        for (const auto& point : mesh->GetPoints())
        {
            ++all;
            // The steps rise and the loop ends at the first one that holds, so the counts are
            // cumulative. With h 0.5, a corner 0.3 off passes 0.05, 0.125 and 0.25 and raises the
            // first three.
            for (int i = 0; i < 6 && program.FindMaterial(cadcam::qdTPoint3d<double>(point) - program.origin, steps[i] * h); ++i) ++far[i];
        }
    }
    std::printf("%ld corners:", all); for (const long f : far) std::printf(" %ld", f); std::puts("");
}
