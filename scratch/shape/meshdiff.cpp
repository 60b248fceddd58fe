// meshdiff OLD NEW FILE...: triangles, and how far the corners and middles of each mesh lie from the other one
#include "meshes/TriangleTree.h"
#include <cstdio>
#include <string>
#include <algorithm>
#include <cmath>
using namespace cadcam;
// The file is nothing but corners, nine floats to a triangle. A file that can't be opened gives an
// empty mesh, and an incomplete triangle at the end is dropped.
static std::vector<TriangleTree::Triangle> Read(const std::string& name)
{
    std::vector<TriangleTree::Triangle> all;
    std::FILE* f = std::fopen(name.c_str(), "rb");
    if (!f) return all;
    std::array<qdTPoint3d<float>, 3> c;
    while (std::fread(&c, sizeof c, 1, f) == 1) all.push_back({c, 0});
    std::fclose(f);
    return all;
}
struct D { double worst = 0; int far = 0; TriangleTree::ExactPoint at; double sum = 0; };
// Looks from a's first corners and middles to b. Points for which nothing is found are left out.
// Distance times area adds up to a rough measure of the volume between the meshes.
static D Measure(const TriangleTree& a, const TriangleTree& b)
{
    D d;
    for (const auto& t : a.GetTriangles())
    {
        const auto e = t.GetExactCorners();
        const double area = Length(Cross(e[1] - e[0], e[2] - e[0])) / 2;
        for (const auto& p : {e[0], (e[0] + e[1] + e[2]) / 3.0})
            if (const auto n = b.FindNearest(p, 5))
            {
                if (n->distance > d.worst) d.worst = n->distance, d.at = p;
                d.far += n->distance > 0.02;
                d.sum += n->distance * area;
            }
    }
    return d;
}
int main(int n, char** w)
{
    for (int i = 3; i < n; ++i)
    {
        auto a = Read(std::string(w[1]) + "/" + w[i]), b = Read(std::string(w[2]) + "/" + w[i]);
        const auto ca = a.size(), cb = b.size();
        // Meshes with the same triangles in the same order print nothing.
        if (ca == cb && std::equal(a.begin(), a.end(), b.begin(), [](auto& x, auto& y) { return x.corners == y.corners; })) { continue; }
        TriangleTree ta(a), tb(b);
        // Both directions are needed: a piece that only one mesh has is far from the other, but
        // not the other way round.
        const D x = Measure(ta, tb), y = Measure(tb, ta);
        const D& m = x.worst > y.worst ? x : y;
        std::printf("%-14s %zu -> %zu triangles, worst %.4f at %.2f %.2f %.2f, far %d %d, volume %.4f\n", w[i], ca, cb, m.worst, m.at.x, m.at.y, m.at.z, x.far, y.far, x.sum + y.sum);
    }
}
