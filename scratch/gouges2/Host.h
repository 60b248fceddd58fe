/*
 * Gives the gouge programs their common ground: target meshes made from boxes, the list of
 * workpiece models to loop over, and a one-line printout of the engine's gouges. A program
 * typically builds a Host for a model, sets a target from Box or Boxes, cuts, and calls Print
 * after each stage. Print asks for a fresh list on every call and shows the full count but details
 * of only the first eight.
 */
#pragma once
#include "foundation/streams/qdMemoryIOStream.h"
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
#include <string>
using Host = MillingHost;
using Point = Host::Point;
using Reports = std::vector<VerifierUtil::GougeReport>;
using Mesh = misc::qdAutoPointer<cadcam::qdTMesh<float>>;
inline Mesh Box(const Point& a, const Point& b) { return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox(a, b)); }
/// several boxes as one mesh
inline Mesh Boxes(std::vector<std::pair<Point, Point>> boxes)
{
    std::vector<Point> points;
    std::vector<cadcam::Corners> triangles;
    for (auto [a, b] : boxes)
    {
        const auto n = (std::uint32_t)points.size();
        // The bits of i pick the corner: 5 is binary 101, so it takes b.x, a.y and b.z. The
        // triangles below face outward only if a is the lower corner on all axes.
        for (int i = 0; i < 8; ++i)
            points.push_back({i & 1 ? b.x : a.x, i & 2 ? b.y : a.y, i & 4 ? b.z : a.z});
        for (auto t : std::vector<std::array<std::uint32_t, 3>>{{0, 2, 1}, {1, 2, 3}, {4, 5, 6}, {5, 7, 6}, {0, 1, 4}, {1, 5, 4}, {2, 6, 3}, {3, 6, 7}, {0, 4, 2}, {2, 4, 6}, {1, 3, 5}, {3, 7, 5}})
            triangles.push_back({n + t[0], n + t[1], n + t[2]});
    }
    return misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeMesh(points, triangles));
}
inline const VerifierUtil::WorkpieceRepresentations kModels[] = {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK};
inline const char* Name(int m) { return m == VerifierUtil::QDV_FM_FIELD ? "field" : m == VerifierUtil::QDV_FM_EXTFIELD ? "ext  " : "block"; }
inline void Print(const char* what, qdKinetraVerifier& e)
{
    const Reports g = e.GetGougeList();
    std::printf("  %-28s %zu:", what, g.size());
    for (std::size_t i = 0; i < g.size() && i < 8; ++i)
        std::printf(" [%.3f at %.2f %.2f %.2f move %d tool %d target %d]", g[i].deviation, g[i].x, g[i].y, g[i].z, g[i].move, g[i].toolId, g[i].target);
    std::puts("");
}
