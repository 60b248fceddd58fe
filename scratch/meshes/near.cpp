// near NUMBER TOL X Y Z R: triangles of the whole and the reduced mesh around a place
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/stockmesh/ExportStock.h"
#include <cstdio>
#include <cstdlib>
#include <map>
using namespace Verifier; using namespace Verifier::Programs;
using D = cadcam::qdTPoint3d<double>; using cadcam::TriangleTree;
static void Print(const cadcam::qdTMesh<float>& mesh, D at, double r)
{
    for (std::size_t i = 0; i < mesh.GetTrianglesCount(); ++i)
    {
        TriangleTree::Triangle t{{mesh.GetTriangleVertex(i, 0), mesh.GetTriangleVertex(i, 1), mesh.GetTriangleVertex(i, 2)}, 0};
        // The distance is taken to the nearest point of the triangle, so a large triangle passing
        // the place is listed even when its corners are far away.
        if (double d = Length(t.GetNearestPoint(at) - at); d <= r)
        {
            auto n = t.GetNormal();
            std::printf("  d %.3f n %5.2f %5.2f %5.2f:", d, n.x, n.y, n.z);
            // Corners are given relative to the place; the vertex number before them shows which
            // triangles share a vertex and which only touch.
            for (int k = 0; k < 3; ++k) { auto& c = t.corners[k]; std::printf("  %u(%.3f %.3f %.3f)", mesh.GetTriangles()[i].vertexIndices[k], c.x - at.x, c.y - at.y, c.z - at.z); }
            std::puts("");
        }
    }
}
int main(int argc, char** argv)
{
    const Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    if (program.pause == Pause::Zoom) e.DecreaseZoom();
    e.MarkChunks();
    const D at{atof(argv[3]), atof(argv[4]), atof(argv[5])};
    std::puts("whole"); Print(*e.GetMesh(nullptr, 0, false), at, atof(argv[6]));
    // Both meshes come from the same simulated engine and differ only in the tolerance from
    // argv[2], so the two lists around the place can be compared directly.
    std::puts("reduced"); Print(*e.GetMesh(nullptr, float(atof(argv[2])), false), at, atof(argv[6]));
}
