/*
 * Mills one straight slot, 5 deep and 20 long, into a block for several tool diameters and
 * positions, and prints the width that the mesh and the nails give it, with the places and areas
 * of the mesh's walls.
 */
#include "api/qdVerifier.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include <cmath>
#include <cstdio>
#include <map>
int main(int c, char** v)
{
    constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
    for (float d : {4.f, 3.f, 4.4f}) for (const float middle : {9.f, 10.0f, 10.1f, 10.25f, 10.5f})
        {
            auto* engine = CreateVerifier();
            engine->ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD);
            engine->SetPrecision(0.5f);
            engine->SetStockCube({0, 0, 0}, {20, 20, 10}, {}, {});
            engine->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(d, cadcam::MakeCylinderHolder(50, 30, kMetric), 60, 50, cadcam::MakeCylinderArbor(30, 4, kMetric), kMetric), 1);
            engine->Cut({{middle, -5, 5}, {}}, {{middle, 25, 5}, {}});
            const auto mesh = engine->GetMesh(nullptr, 0, false);
            double volume = 0; std::map<float, double> walls;
            for (std::size_t i = 0; i < mesh->GetTrianglesCount(); ++i)
            {   auto a = mesh->GetTriangleVertex(i, 0), b = mesh->GetTriangleVertex(i, 1), d = mesh->GetTriangleVertex(i, 2);
                // Triangles whose normal is within about 26 degrees of x count as walls, and their
                // signed areas are summed per x. An exact slot of d 4 at middle 9 gives 100 at x 7
                // and -100 at x 11.
                volume += Dot(a, Cross(b, d)) / 6.0; auto n = Cross(b - a, d - a); if (std::abs(n.x) > 0.9 * Length(n)) walls[std::round(a.x * 1000) / 1000] += n.x / 2; }
            // Each unit of width removes 5 * 20 = 100, so 400 missing from 4000 prints as 4.
            std::printf("d %g middle %g: mesh %.3f nails %.3f walls", d, middle, (4000 - volume) / 100, (4000 - engine->GetCurrentStockVolume()) / 100);
            for (auto [x, a] : walls) std::printf("  %g:%.4g", x, a); std::puts("");
            FreeVerifier(engine);
        }
}
