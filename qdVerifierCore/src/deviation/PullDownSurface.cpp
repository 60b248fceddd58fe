/*
 * Turns the mesh of a target into triangles that leave nothing hollow when seen from above.
 * PullDown sews the seams, collects the edges where the surface ends or folds back under itself,
 * removes what has material over it, and hangs walls from those edges. The edges are taken from
 * the whole sewn surface, before the undersides go.
 */
#include "qdVerifierCore/src/deviation/PullDownSurface.h"

#include "foundation/ParallelFor.h"
#include "foundation/qdException.h"
#include "foundation/qdPerformanceTimer.h"
#include "meshes/GetTriangles.h"
#include "meshes/MeshBorder.h"
#include "meshes/PointWelding.h"
#include "meshes/TriangleSides.h"
#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "qdVerifierCore/src/stockmesh/qdvSTLExport.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/GetLogFolder.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier::ge
{
namespace
{
using Triangle = cadcam::TriangleTree::Triangle;
using Point = cadcam::TriangleTree::Point;

/// Where the surface ends once all its triangles look up: the ends of its edges. They are found by their places, since
/// meshes from files don't share points. Triangles whose normals have no more than `steepest` along Z are walls, here
/// and below.
std::vector<std::array<Point, 2>> FindOuterEdges(const std::vector<Triangle>& triangles, double steepest)
{
    std::vector<Point> corners;
    for (const Triangle& triangle : triangles)
        corners.insert(corners.end(), triangle.corners.begin(), triangle.corners.end());
    // Corners at the same place get the same group number. Corner k of triangle i is found at 3 *
    // i + k, because the corners were added in that order.
    const cadcam::EqualPoints<float> places = cadcam::GroupEqualPoints<float>(corners);
    std::vector<cadcam::TriangleSide> sides;
    for (std::uint32_t i = 0; i < triangles.size(); ++i)
    {
        const std::uint32_t* const place = &places.groupOfPoint[3 * std::size_t{i}];
        // Swapping two corners turns a triangle that looks down, so its sides run as if it looked
        // up. Two neighbors that both look up run along their common edge in opposite directions;
        // a top and a turned underside run along it in the same one.
        const bool looksDown = triangles[i].GetNormal().z < -steepest;
        cadcam::AddSides(i, {place[0], place[looksDown ? 2 : 1], place[looksDown ? 1 : 2]}, sides);
    }

    std::vector<std::array<Point, 2>> outer;
    cadcam::ForEachEdge(sides,
        [&](std::span<const cadcam::TriangleSide> edge)
        {
            // Inside the surface the directions cancel: with one of two sides upwards, 2 * 1
            // equals 2. A border has a single side, and 0 or 2 differs from 1. At a fold both
            // sides run alike, and 0 or 4 differs from 2.
            if (2 * std::ranges::count_if(edge, &cadcam::TriangleSide::isUpwards) != std::ssize(edge))
                outer.push_back({places.groups[edge[0].low].position, places.groups[edge[0].high].position});
        });
    return outer;
}

// Counts the crossings of a vertical line over a place. The small distance keeps the triangle on
// which the place lies from being counted itself.
std::ptrdiff_t CountAbove(const cadcam::TriangleTree& surface, const cadcam::TriangleTree::ExactPoint& place)
{
    constexpr double kAbove = 1e-6;
    thread_local std::vector<cadcam::TriangleTree::Crossing> crossings;
    surface.FindCrossings(place, 2, crossings);
    return std::ranges::count_if(
        crossings, [&place](const auto& crossing) { return crossing.height > place.z + kAbove; });
}

/// Whether a triangle has material right above it. Meshes can be inside out, so its normal doesn't tell; and open ones
/// can lie partly under others, so all of it must be covered.
bool IsUnderside(const cadcam::TriangleTree& surface, const Triangle& triangle, double steepest)
{
    // The lines go through points 1% short of the corners, as seen from the center, so they pass
    // inside the triangle and not along the edges that it shares with others.
    constexpr double kNearCorner = 0.99;
    if (std::abs(triangle.GetNormal().z) <= steepest)
        return false;
    const auto& [a, b, c] = triangle.corners;
    const auto center = cadcam::TriangleTree::ExactPoint(a + b + c) * (1 / 3.0);
    // An odd count means that material lies right above the center. For two boxes, one over the
    // other, the bottom of the upper one has 1 crossing above it and the top of the lower one has
    // 2, so only the first of these is an underside. The corners just need something above them,
    // whatever its count.
    return CountAbove(surface, center) % 2 != 0 &&
           std::ranges::all_of(triangle.corners,
               [&](const Point& corner)
               {
                   const auto toCorner = cadcam::TriangleTree::ExactPoint(corner) - center;
                   return CountAbove(surface, center + toCorner * kNearCorner) > 0;
               });
}

/// A place near an underside would otherwise seem to deviate little, though all that was above it is gone.
void RemoveUndersides(std::vector<Triangle>& triangles, double steepest)
{
    // The tree keeps all triangles while they are judged, so no verdict depends on which others
    // go.
    const cadcam::TriangleTree surface(triangles);
    // One char for each triangle lets the threads write side by side; a vector of bool packs
    // several flags into one byte, and those writes would collide.
    std::vector<char> isUnderside(triangles.size());
    misc::ParallelForMany(
        triangles.size(), [&](std::size_t i) { isUnderside[i] = IsUnderside(surface, triangles[i], steepest); });
    std::vector<Triangle> others;
    for (std::size_t i = 0; i < triangles.size(); ++i)
        if (!isUnderside[i])
            others.push_back(triangles[i]);
    triangles = std::move(others);
}

/// For who looks for faults. A file that can't be written is left out.
void WriteIfWanted(const std::vector<Triangle>& triangles, const char* name)
{
    if (!qdDebugSettings::GetPullDownMeshWriteDebugSTL())
        return;
    try
    {
        qdvSTLExport file(GetLogFolder() + name, false);
        for (const auto& [corners, owner] : triangles)
            file.AddTriangle(corners[0], corners[1], corners[2]);
        file.Close();
    }
    catch (const misc::qdException& exception)
    {
        LogLine() << exception.GetMessage();
    }
}

/// Patches that nearly meet would get a wall on each side of their seam.
cadcam::qdTMesh<float> CloseSeams(const cadcam::qdTMesh<float>& mesh, std::vector<std::string>& notes)
{
    const misc::qdPerformanceTimer timer;
    cadcam::qdTMesh<float> closed(mesh);
    const std::size_t sides = FindBorder(mesh).size();
    std::size_t left = sides;
    if (sides > 0)
    {
        SewSeams(closed, 0);
        // Should sewing leave more border sides than there were, the unsigned difference below
        // would wrap around; the minimum keeps it at 0.
        left = std::min(sides, FindBorder(closed).size());
    }
    notes.push_back("Eliminated " + std::to_string(sides - left) + " close parallel curtains from " +
                    std::to_string(sides) + " curtains in " + std::to_string(timer.GetElapsed()) + " seconds");
    return closed;
}
} // namespace

std::vector<Triangle> PullDown(const cadcam::qdTMesh<float>& mesh, std::int32_t owner, std::vector<std::string>& notes)
{
    notes.push_back("Starting pulldown for target mesh " + std::to_string(owner));
    notes.push_back("PullDownMesh input has " + std::to_string(mesh.GetTrianglesCount()) + " triangles");
    const misc::qdPerformanceTimer timer;
    WriteIfWanted(cadcam::GetTriangles(mesh), "PullDownMesh_0_Initial.stl");
    std::vector<Triangle> triangles = cadcam::GetTriangles(CloseSeams(mesh, notes), owner);
    // The search for the floor starts from the first triangle, so there has to be one.
    if (triangles.empty())
        return {};
    float floor = triangles.front().corners[0].z;
    for (const Triangle& triangle : triangles)
        for (const Point& corner : triangle.corners)
            floor = std::min(floor, corner.z);

    WriteIfWanted(triangles, "PullDownMesh_1_After_Consistency_Fixer.stl");
    const double steepest = qdDebugSettings::GetPullDownMeshNormalZCountAsVerticalThresshold();
    const std::vector<std::array<Point, 2>> outerEdges = FindOuterEdges(triangles, steepest);
    RemoveUndersides(triangles, steepest);
    WriteIfWanted(triangles, "PullDownMesh_2_Visible_Triangles.stl");
    std::vector<Triangle> curtains;
    for (const auto& [a, b] : outerEdges)
    {
        // A vertical edge is a mere point from above, so its wall would have no area. An edge that
        // lies wholly on the floor has nothing left to close below it.
        if ((a.x == b.x && a.y == b.y) || std::max(a.z, b.z) <= floor)
            continue;
        // The wall is a quad split along the line from b to the foot of a. For a at height 5, b at
        // 3 and a floor of 0, its sides are 5 and 3 high. If one end is already on the floor, one
        // of the two triangles has no area.
        const Point belowA(a.x, a.y, floor);
        const Point belowB(b.x, b.y, floor);
        curtains.push_back({{a, belowA, b}, owner});
        curtains.push_back({{b, belowA, belowB}, owner});
    }
    WriteIfWanted(curtains, "PullDownMesh_3_Result_Curtains.stl");
    triangles.insert(triangles.end(), curtains.begin(), curtains.end());
    WriteIfWanted(triangles, "PullDownMesh_5_Complete_Qd_Mesh.stl");
    notes.push_back("PullDownMesh output has " + std::to_string(triangles.size()) + " triangles, complete in " +
                    std::to_string(timer.GetElapsed()) + " seconds");
    return triangles;
}
} // namespace Verifier::ge
