/*
 * Compares two ways of cutting a cylinder with upright lines, CylinderRasterizer and
 * qdvTiltedSolid, in results and in time. Each of 300 random cylinders is built both ways from the
 * same values and cut by the same 200 by 200 lines. The results are stored first and compared
 * afterwards, so that the clocks cover only the cutting. Totals over the runs are printed at the
 * end.
 */
#include "CylinderRasterizer.h"
#include "qdVerifierCore/SolidIntersection/src/swept/qdvTiltedSolid.h"
#include <chrono>
#include <cmath>
#include <cstdio>
#include <random>
using namespace Verifier;
using P = cadcam::qdTPoint3d<float>;
using V = cadcam::qdTPoint3d<double>;
int main()
{
    std::mt19937 random(3);
    const auto number = [&](float a, float b) { return std::uniform_real_distribution<float>(a, b)(random); };
    int both = 0, onlyOld = 0, onlyNew = 0, far = 0, normals = 0; double worst = 0; double longestOnly = 0;
    double oldTime = 0, newTime = 0;
    for (int run = 0; run < 300; ++run)
    {
        P axis{number(-1, 1), number(-1, 1), number(-1, 1)};
        // Later cases win: run 3 is level, run 15 upright, run 35 along x.
        if (run % 3 == 0) axis.z = 0;
        if (run % 5 == 0) axis = {0, 0, run % 2 ? 1.f : -1.f};
        if (run % 7 == 0) axis = {1, 0, 0};
        axis = Normalized(axis);
        const P base{number(-2, 2), number(-2, 2), 5};
        // Even runs get a negative height, which turns the cylinder to the other side of its base.
        const float r = number(1, 8), h = number(1, 15) * (run % 2 ? 1 : -1);
        const CylinderRasterizer old(axis, base, r, h);
        const SI::qdvConvexSolid solid({{r, 0}, {r, std::abs(h)}}, {{0, 0}});
        const SI::qdvTiltedSolid placed(solid, V(axis));
        // Holds for either sign of h. The tilted solid gets its lines relative to this point, so
        // middle.z is added back before heights are compared.
        const V middle = V(base) + V(axis) * (h / 2);
        const int n = 200;
        std::vector<std::optional<CylinderRasterizer::Hit>> olds(n * n);
        std::vector<SI::qdvNailInterval> news(n * n);
        // Runs from -10 to 9.9 in steps of 0.1; the small shift keeps the lines off round values
        // such as 0.
        const auto at = [](int i) { return -10.0f + 0.1f * i + 0.0001f; };
        auto t = std::chrono::steady_clock::now();
        for (int j = 0; j < n; ++j) for (int i = 0; i < n; ++i) olds[j * n + i] = old.IntersectNail(at(i), at(j));
        auto t2 = std::chrono::steady_clock::now();
        for (int j = 0; j < n; ++j) for (int i = 0; i < n; ++i) news[j * n + i] = placed.GetInterval(at(i) - middle.x, at(j) - middle.y);
        auto t3 = std::chrono::steady_clock::now();
        oldTime += std::chrono::duration<double, std::nano>(t2 - t).count(); newTime += std::chrono::duration<double, std::nano>(t3 - t2).count();
        for (int j = 0; j < n; ++j) for (int i = 0; i < n; ++i)
        {
            const auto& a = olds[j * n + i]; const auto& b = news[j * n + i];
            if (!a && b.IsEmpty()) continue;
            // The length of such a lone hit tells a line that grazes the edge from a real miss.
            if (!a) { ++onlyNew; longestOnly = std::max(longestOnly, b.high - b.low); continue; }
            if (b.IsEmpty()) { ++onlyOld; longestOnly = std::max(longestOnly, double(a->exit - a->entry)); continue; }
            ++both;
            const double off = std::max(std::abs(b.low + middle.z - a->entry), std::abs(b.high + middle.z - a->exit));
            worst = std::max(worst, off); far += off > 1e-4;
            const double x = at(i) - middle.x, y = at(j) - middle.y;
            const V low = placed.GetNormal({x, y, b.low}, false), high = placed.GetNormal({x, y, b.high}, true);
            // The old normals have any length and are normalized first. A cosine of 0.999 allows
            // about 2.6 degrees.
            const bool bad = Dot(low, V(Normalized(a->entryNormal))) < 0.999 || Dot(high, V(Normalized(a->exitNormal))) < 0.999;
            // Goes on counting, but prints only the first 11.
            if (bad && ++normals < 12)
                std::printf("run %d axis %g %g %g r %g h %g at %g %g: %g %g; low %g %g %g was %g %g %g; high %g %g %g was %g %g %g\n", run, axis.x, axis.y, axis.z, r, h, x, y, b.low, b.high, low.x, low.y, low.z,
                    a->entryNormal.x, a->entryNormal.y, a->entryNormal.z, high.x, high.y, high.z, a->exitNormal.x, a->exitNormal.y, a->exitNormal.z);
        }
    }
    // Times are averages for one line: 300 runs of 40000 lines.
    std::printf("both %d, only old %d, only new %d (longest %g), worst %g, far %d, normals %d; %.1f ns, %.1f ns\n", both, onlyOld, onlyNew, longestOnly, worst, far, normals, oldTime / 300 / 40000, newTime / 300 / 40000);
}
