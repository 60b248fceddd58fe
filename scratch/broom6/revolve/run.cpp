/*
 * Measures CreateRevolvedMesh on a round-nosed rod at four tolerances: triangles, points, enclosed
 * volume and mean time. The outline gets finer along with the tolerance.
 */
#include "tools/meshing/CreateRevolvedMesh.h"
#include <chrono>
#include <cmath>
#include <cstdio>
#include <numbers>
using namespace cadcam;
int main()
{
    for (double tolerance : {0.1, 0.01, 0.001, 0.0001})
    {
        std::vector<qdTPoint2d<double>> outline;
        // Gives 12 arc points for a tolerance of 0.1 and about 400 for 0.0001.
        const int n = std::max(4., std::sqrt(1 / tolerance) * 4);
        for (int i = 0; i < n; ++i)
        {
            // A quarter circle of radius 5 from the axis at (0, 0) to (5, 5).
            const double a = std::numbers::pi / 2 * i / (n - 1);
            outline.push_back({5 * std::sin(a), 5 * (1 - std::cos(a))});
        }
        outline.push_back({5, 30});
        outline.push_back({0, 30});
        const auto start = std::chrono::steady_clock::now();
        std::size_t t = 0, p = 0; double volume = 0;
        for (int i = 0; i < 10; ++i)
        {
            const auto mesh = CreateRevolvedMesh(qd2dPolyLine<double>(outline), tolerance, measures::qdMeasurable::Units::Metric);
            t = mesh->GetTrianglesCount(); p = mesh->GetPoints().size();
            volume = 0;
            // Sums signed tetrahedra from the origin; the exact body has about 2225.3.
            for (std::size_t k = 0; k < t; ++k)
                volume += Dot(mesh->GetTriangleVertex(k, 0), Cross(mesh->GetTriangleVertex(k, 1), mesh->GetTriangleVertex(k, 2))) / 6;
        }
        // The time includes this volume sum.
        std::printf("%g: %zu triangles %zu points volume %.9f, %.3f ms\n", tolerance, t, p, volume,
            std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count() / 10);
    }
}
