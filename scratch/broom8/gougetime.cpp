// Instructions for the deviations of a stock from a curved target, on all models.
#include "api/qdVerifier.h"
#include "benchmarks/MakeBallMillMesh.h"
#include "tests/meshes/MeshTesting.h"
#include <cmath>
#include <cstdio>
int main()
{
    // A new engine for each model, so that neither finds anything the other has prepared.
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        qdKinetraVerifier* engine = CreateVerifier();
        engine->ForceDataModel(model);
        engine->SetPrecision(0.5f);
        engine->SetStockCube({0, 0, 0}, {40, 40, 10}, {}, {});
        cadcam::qdTMesh<float>::Points points;
        cadcam::qdTMesh<float>::Triangles triangles;
        constexpr unsigned n = 60;
        // Row by row, 61 * 61 points. The heights stay within 7 and 9, so the target lies inside
        // the stock, which ends at 10.
        for (unsigned j = 0; j <= n; ++j)
            for (unsigned i = 0; i <= n; ++i)
                points.push_back({40.f * i / n, 40.f * j / n, 8 + std::sin(0.3f * i) * std::cos(0.2f * j)});
        for (unsigned j = 0; j < n; ++j)
            for (unsigned i = 0; i < n; ++i)
            {
                // The corner of a square with the least i and j; a + n + 1 is the one above it.
                // For i = 0 and j = 1, a is 61, and the triangles are 61, 62, 123 and 61, 123,
                // 122.
                const unsigned a = j * (n + 1) + i;
                triangles.push_back({.vertexIndices = {a, a + 1, a + n + 2}});
                triangles.push_back({.vertexIndices = {a, a + n + 2, a + n + 1}});
            }
        const auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(points, triangles, measures::qdMeasurable::Units::Metric);
        engine->SetTargets({{mesh, -0.2f, 0.2f, 1, 1, 1, 1}}, false, false);
        // No cut comes before this, so the stock is still the whole block.
        std::printf("%zu\n", engine->GetExcessList().size());
        FreeVerifier(engine);
    }
}
