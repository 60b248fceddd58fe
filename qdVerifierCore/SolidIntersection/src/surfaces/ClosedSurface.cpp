/*
 * Turns a triangle mesh into a closed surface with outward faces, smoothed corner normals and
 * bounds. Equal points are welded first, then connected parts are found and each is turned by its
 * signed volume, with cavities left inside out. Only then are triangles joined and, if asked for,
 * moved by the offset. Normals and bounds come last because they depend on the final points.
 */
#include "qdVerifierCore/SolidIntersection/src/surfaces/ClosedSurface.h"

#include "meshes/TriangleTree.h"
#include "meshes/WeldVertices.h"
#include "meshes/qdMeshOrientationBuilder.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/CornerGroups.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/JoinTriangles.h"
#include "qdVerifierCore/SolidIntersection/src/surfaces/MoveFaces.h"

#include <algorithm>
#include <numeric>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Corners = std::array<std::uint32_t, 3>;
using Part = std::vector<Corners>; ///< triangles that hang together

// Splits the mesh into connected parts, each with its triangles in consistent order. Connection
// goes by point index, so points must be welded before.
std::vector<Part> FindParts(const cadcam::qdTMesh<float>& mesh)
{
    cadcam::qdMeshOrientationOptions<float> options;
    options.rule = cadcam::qdMeshOrientationOptions<float>::Rule::Area; // so cavities stay cavities
    cadcam::qdMeshOrientationBuilder<float> builder(options);
    builder.Reserve(mesh.GetTrianglesCount());
    for (const auto& triangle : mesh.GetTriangles())
        builder.AddTriangle(triangle.vertexIndices[0], triangle.vertexIndices[1], triangle.vertexIndices[2]);

    std::vector<misc::qdAutoPointer<cadcam::qdTMesh<float>::Triangles>> components;
    bool changed = false;
    builder.Orient(mesh.GetPoints(), true, changed, components);
    std::vector<Part> parts;
    for (const auto& component : components)
    {
        Part& part = parts.emplace_back();
        part.reserve(component->size());
        for (const auto& triangle : *component)
            part.push_back({triangle.vertexIndices[0], triangle.vertexIndices[1], triangle.vertexIndices[2]});
    }
    return parts;
}

// Sums the signed volumes of tetrahedra between one corner of the part and each triangle. The
// result is positive if the triangles face outwards: with the corners (0,0,0), (1,0,0), (0,1,0)
// and (0,0,1) it is 1/6. Starting from a corner of the part keeps the numbers small far from the
// zero point. The part must not be empty.
double GetVolume(const Part& part, const std::vector<Vector>& points)
{
    const Vector& origin = points[part.front()[0]];
    double sum = 0;
    for (const auto& [a, b, c] : part)
        sum += Dot(points[a] - origin, Cross(points[b] - origin, points[c] - origin));
    return sum / 6;
}

void TurnOver(Part& part)
{
    // Swapping two corners reverses the triangle's direction, and with it the sign of the volume.
    for (Corners& corners : part)
        std::swap(corners[1], corners[2]);
}

/// A part that is inside out bounds a cavity when it lies in another part, and else has to be turned over.
void TurnOutwards(std::vector<Part>& parts, const std::vector<Vector>& points)
{
    std::vector<double> volumes;
    for (const Part& part : parts)
        volumes.push_back(GetVolume(part, points));
    // A negative sum means that the mesh as a whole is inside out. Volumes of -8 for a body and 1
    // for its cavity add up to -7, so both are turned and become 8 and -1.
    if (std::accumulate(volumes.begin(), volumes.end(), 0.0) < 0)
        for (std::size_t i = 0; i < parts.size(); ++i)
        {
            TurnOver(parts[i]);
            volumes[i] = -volumes[i];
        }
    if (std::ranges::all_of(volumes, [](double volume) { return volume >= 0; }))
        return;

    // Only parts with a volume of at least 0 can enclose a cavity, so the others stay out of the
    // tree.
    std::vector<cadcam::TriangleTree::Triangle> triangles;
    const auto getPoint = [&points](std::uint32_t index) { return cadcam::TriangleTree::Point(points[index]); };
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] >= 0)
            for (const auto& [a, b, c] : parts[i])
                triangles.push_back({{getPoint(a), getPoint(b), getPoint(c)}, static_cast<std::int32_t>(i)});
    const cadcam::TriangleTree solids(std::move(triangles));
    // One corner stands for the whole part, which relies on parts not crossing each other.
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] < 0 && !solids.IsInside(points[parts[i].front()[0]], {2, 0, 1}, true))
            TurnOver(parts[i]);
}

// Gives corners that meet at a point a common normal where the surface is nearly flat, and
// separate ones across sharp edges.
void SmoothNormals(ClosedSurface& surface)
{
    // About 26 degrees. Joining passes on from edge to edge, so normals within a group may differ
    // by more in total, as around a finely divided cylinder.
    constexpr double kSoft = 0.9; // the cosine between normals
    CornerGroups groups(surface);
    for (const ClosedSurface::Edge& edge : surface.edges)
        if (Dot(surface.triangles[edge.left].normal, surface.triangles[edge.right].normal) > kSoft)
            groups.JoinAlong(edge);

    constexpr std::uint32_t kNone = 0xffffffff;
    std::vector<std::uint32_t> normalOfGroup(3 * surface.triangles.size(), kNone);
    for (std::uint32_t i = 0; i < surface.triangles.size(); ++i)
    {
        ClosedSurface::Triangle& triangle = surface.triangles[i];
        const auto& [a, b, c] = triangle.corners;
        // Left at its full length, which is twice the triangle's area, so large triangles count
        // for more in the sum.
        const cadcam::qdTPoint3d<float> weighted(
            Cross(surface.points[b] - surface.points[a], surface.points[c] - surface.points[a]));
        for (std::uint32_t k = 0; k < 3; ++k)
        {
            // The group's representative corner serves as the key, and the first corner met of
            // each group creates the normal.
            std::uint32_t& normal = normalOfGroup[groups.Find(3 * i + k)];
            if (normal == kNone)
            {
                normal = static_cast<std::uint32_t>(surface.cornerNormals.size());
                surface.cornerNormals.emplace_back();
            }
            surface.cornerNormals[normal] += weighted;
            triangle.cornerNormals[k] = normal;
        }
    }
    for (auto& normal : surface.cornerNormals)
        normal = cadcam::Normalized(normal);
}

std::pair<Vector, Vector> GetBounds(const std::vector<Vector>& points)
{
    std::pair bounds(points.front(), points.front());
    for (const Vector& p : points)
        for (int k = 0; k < 3; ++k)
        {
            bounds.first[k] = std::min(bounds.first[k], p[k]);
            bounds.second[k] = std::max(bounds.second[k], p[k]);
        }
    return bounds;
}
} // namespace

ClosedSurface MakeClosedSurface(const cadcam::qdTMesh<float>& mesh, double offset)
{
    cadcam::qdTMesh<float> welded(mesh);
    cadcam::WeldVertices(welded, 0);
    ClosedSurface surface;
    for (const auto& point : welded.GetPoints())
        surface.points.emplace_back(point);

    std::vector<Part> parts = FindParts(welded);
    // Without triangles there may be no points either, and the bounds below need at least one.
    if (parts.empty())
        return {};
    TurnOutwards(parts, surface.points);
    for (const Part& part : parts)
        for (const Corners& corners : part)
            surface.triangles.push_back({corners, {}});
    // Has to come before smoothing, which reads the edges and the triangles' normals that were
    // left unset above.
    JoinTriangles(surface);
    if (offset != 0)
    {
        constexpr double kMostShrinking = 0.49;
        const auto [low, high] = GetBounds(surface.points);
        const double thickness = std::min({high.x - low.x, high.y - low.y, high.z - low.z});
        // Limits shrinking only, so that opposite faces don't pass through each other. With a
        // thickness of 10, an offset of -6 becomes -4.9, and two faces that each move in by this
        // much stay 0.2 apart.
        MoveFaces(surface, std::max(offset, -kMostShrinking * thickness));
    }
    SmoothNormals(surface);
    // Measured again, since the offset may have moved the points.
    const auto [low, high] = GetBounds(surface.points);
    surface.box = {cadcam::qdTPoint3d<float>(low), cadcam::qdTPoint3d<float>(high)};
    surface.middle = (low + high) / 2;
    // The sphere around the middle of the box holds every point, though it needn't be the smallest
    // one that does.
    for (const Vector& point : surface.points)
        surface.radius = std::max(surface.radius, Length(point - surface.middle));
    return surface;
}
} // namespace Verifier::SI
