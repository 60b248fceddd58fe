/*
 * Sets a mesh made from an outline r wide and 14 high as stock of a dexel engine and saves a
 * drawing of it.
 */
#include "examples/Picture.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Mill.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
using namespace Verifier; using namespace Verifier::Programs;
int main(int, char** w)
{
    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(1);
    const double r = atof(w[2]);
    // The shift by -7 centres the height on zero, within the box.
    e.SetMesh(Mill().Line({r, 0}).Line({r, 14}).Line({0, 14}).MakeMesh({{0, 0, -7}, MATH::Quaternion<float>::FromDirection({0, 0, 1})}), -1, {-8, -8, -8}, {8, 8, 8});
    ::Picture p(w[3] ? 18 : 5); glMatrixMode(GL_MODELVIEW); if (!w[3]) glLoadIdentity();
    e.Draw(); p.Save(w[1]);
}
