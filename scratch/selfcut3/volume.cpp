// volume NUMBER [STEP]: what outlines leave of a program's stock, what its nails tell and what the mesh encloses
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/meshes/MeshTesting.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    // Half the step takes eight times as many samples; at 0.1 there are 160 along each axis, about
    // 4.1 million.
    const double step = argc > 2 ? atof(argv[2]) : 0.1;
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const auto mesh = e.GetMesh(nullptr, 0, false);
    double in = 0, near = 0; const double p = e.GetCurrentStockPrecision();
    // Samples sit in the middle of their cells, so that each stands for its whole cell in the cube
    // from 0 to 16.
    for (double x = step / 2; x < 16; x += step) for (double y = step / 2; y < 16; y += step) for (double z = step / 2; z < 16; z += step)
    { const auto f = program.FindMaterial({x, y, z}, 1e-4); if (!f) near += 1; else if (*f) in += 1; }
    // Turns counts into volumes: at a step of 0.1 a sample is worth 0.001. Those too near an
    // outline to decide are printed apart, as the margin of the first figure.
    const double c = step * step * step;
    std::printf("%s model %d precision %g: outlines %.3f (+ %.3f), nails %.3f, mesh %.3f\n", argv[1], (int)program.model, p, in * c, near * c, e.GetCurrentStockVolume(), cadcam::GetVolume(*mesh));
}
