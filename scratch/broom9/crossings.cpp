// Instructions of TriangleTree::FindCrossings: compile with the TriangleTree.cpp to measure in front of the libraries.
#include "meshes/TriangleTree.h"
#include <cmath>
#include <cstdio>
using namespace cadcam;
int main()
{
    std::vector<TriangleTree::Triangle> t; const int n = 80;
    auto p = [&](int i, int j) { return TriangleTree::Point{40.f * i / n, 40.f * j / n, 8 + std::sin(0.3f * i) * std::cos(0.2f * j)}; };
    // Two triangles for each of 80 * 80 squares, 12800 in all, with a shared diagonal.
    for (int j = 0; j < n; ++j) for (int i = 0; i < n; ++i) { t.push_back({{p(i, j), p(i + 1, j), p(i + 1, j + 1)}, 0}); t.push_back({{p(i, j), p(i + 1, j + 1), p(i, j + 1)}, 0}); }
    const TriangleTree tree(t);
    std::vector<TriangleTree::Crossing> c; long long sum = 0;
    // 120000 searches, from 0.1 to 39.9 in x and up to 39.93 in y, so they stay within the 40 wide
    // mesh.
    for (int i = 0; i < 200; ++i) for (int j = 0; j < 200; ++j) for (int a = 0; a < 3; ++a) { tree.FindCrossings({0.1 + i * 0.2, 0.13 + j * 0.2, 8.1}, a, c); sum += c.size(); }
    // The sum shows whether a change finds other crossings.
    std::printf("%lld\n", sum);
}
