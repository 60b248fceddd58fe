#include "qdVerifierCore/src/bodies/ClosedSurface.h"

#include "meshes/TriangleTree.h"
#include "meshes/WeldVertices.h"
#include "meshes/qdMeshOrientationBuilder.h"
#include "qdVerifierCore/src/bodies/CornerGroups.h"
#include "qdVerifierCore/src/bodies/JoinTriangles.h"
#include "qdVerifierCore/src/bodies/MoveFaces.h"

#include <algorithm>
#include <map>
#include <numeric>
#include <utility>

namespace Verifier::SI
{
namespace
{
using Vector = ClosedSurface::Vector;
using Corners = std::array<std::uint32_t, 3>;
using Part = std::vector<Corners>; ///< triangles that hang together

std::vector<Part> FindParts(const cadcam::qdTMesh<float>& mesh)
{
    cadcam::qdMeshOrientationOptions<float> options;
    options.skipDuplicates = true;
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

/// Of the parts with the covers of their holes. The surface has the triangles of all parts, then the covers.
std::vector<double> GetVolumes(const std::vector<Part>& parts, const ClosedSurface& surface)
{
    std::vector<std::size_t> owners;
    std::vector<Vector> origins;
    for (const Part& part : parts)
    {
        owners.insert(owners.end(), part.size(), origins.size());
        origins.push_back(surface.points[part.front()[0]]);
    }
    const std::size_t count = owners.size();
    owners.resize(surface.triangles.size());
    for (const ClosedSurface::Edge& edge : surface.edges)
        if (const auto [first, last] = std::minmax(edge.left, edge.right); first < count && last >= count)
        {
            owners[last] = owners[first];
            origins[owners[first]] = surface.points[surface.triangles[last].corners[2]];
        }

    std::vector<double> volumes(parts.size());
    for (std::size_t i = 0; i < owners.size(); ++i)
    {
        const auto& [a, b, c] = surface.triangles[i].corners;
        const Vector& origin = origins[owners[i]];
        volumes[owners[i]] +=
            Dot(surface.points[a] - origin, Cross(surface.points[b] - origin, surface.points[c] - origin)) / 6;
    }
    return volumes;
}

void TurnOver(Part& part)
{
    for (Corners& corners : part)
        std::swap(corners[1], corners[2]);
}

/// A part that is inside out bounds a cavity when it lies in another part, and else has to be turned over. Returns
/// whether any was.
bool TurnOutwards(std::vector<Part>& parts, std::vector<double> volumes, const std::vector<Vector>& points)
{
    const bool isInsideOut = std::accumulate(volumes.begin(), volumes.end(), 0.0) < 0;
    if (isInsideOut)
        for (std::size_t i = 0; i < parts.size(); ++i)
        {
            TurnOver(parts[i]);
            volumes[i] = -volumes[i];
        }
    if (std::ranges::all_of(volumes, [](double volume) { return volume >= 0; }))
        return isInsideOut;

    std::vector<cadcam::TriangleTree::Triangle> triangles;
    const auto getPoint = [&points](std::uint32_t index) { return cadcam::TriangleTree::Point(points[index]); };
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] >= 0)
            for (const auto& [a, b, c] : parts[i])
                triangles.push_back({{getPoint(a), getPoint(b), getPoint(c)}, static_cast<std::int32_t>(i)});
    const cadcam::TriangleTree solids(std::move(triangles));
    bool isAnyTurned = isInsideOut;
    for (std::size_t i = 0; i < parts.size(); ++i)
        if (volumes[i] < 0 && !solids.IsInside(points[parts[i].front()[0]], {2, 0, 1}, true))
        {
            TurnOver(parts[i]);
            isAnyTurned = true;
        }
    return isAnyTurned;
}

/// The tip of a cone has a normal for each triangle, though neighbours bend softly there.
void SmoothNormals(ClosedSurface& surface, double softest)
{
    CornerGroups groups(surface);
    for (const ClosedSurface::Edge& edge : surface.edges)
        if (Dot(surface.triangles[edge.left].normal, surface.triangles[edge.right].normal) > softest)
            groups.JoinAlong(edge);

    constexpr std::uint32_t kNone = 0xffffffff;
    std::vector<std::uint32_t> normalOfGroup(3 * surface.triangles.size(), kNone);
    for (std::uint32_t i = 0; i < surface.triangles.size(); ++i)
    {
        ClosedSurface::Triangle& triangle = surface.triangles[i];
        const auto& [a, b, c] = triangle.corners;
        const cadcam::qdTPoint3d<float> weighted(
            Cross(surface.points[b] - surface.points[a], surface.points[c] - surface.points[a]));
        for (std::uint32_t k = 0; k < 3; ++k)
        {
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

    const double farthest = (1 + softest) / 2; // where it bends softly two ways, square to each other
    for (ClosedSurface::Triangle& triangle : surface.triangles)
    {
        const auto flat = static_cast<std::uint32_t>(surface.cornerNormals.size());
        surface.cornerNormals.emplace_back(triangle.normal);
        const auto isOfTip = [&](std::uint32_t normal)
        { return Dot(Vector(surface.cornerNormals[normal]), triangle.normal) < farthest; };
        std::ranges::replace_if(triangle.cornerNormals, isOfTip, flat);
    }
}

void Complete(ClosedSurface& surface, double softest)
{
    if (softest < 1)
        SmoothNormals(surface, softest);
    cadcam::qd3dBoundingBox<double> box;
    for (const Vector& point : surface.points)
        box.Extend(point);
    surface.box = {cadcam::qdTPoint3d<float>(box.GetMinimum()), cadcam::qdTPoint3d<float>(box.GetMaximum())};
    surface.middle = (box.GetMinimum() + box.GetMaximum()) / 2;
    surface.radius = 0;
    for (const Vector& point : surface.points)
        surface.radius = std::max(surface.radius, Length(point - surface.middle));
}

/// Afterwards every triangle is on one side of the height.
void SplitTriangles(ClosedSurface& surface, double height)
{
    std::map<std::pair<std::uint32_t, std::uint32_t>, std::uint32_t> crossings;
    const auto getCrossing = [&](std::uint32_t a, std::uint32_t b)
    {
        const std::pair<std::uint32_t, std::uint32_t> ends = std::minmax(a, b);
        const auto [crossing, isNew] = crossings.try_emplace(ends, static_cast<std::uint32_t>(surface.points.size()));
        if (isNew)
        {
            const Vector from = surface.points[ends.first];
            const Vector way = surface.points[ends.second] - from;
            surface.points.push_back(from + way * ((height - from.z) / way.z));
        }
        return crossing->second;
    };
    const auto isBelow = [&](std::uint32_t point) { return surface.points[point].z < height; };
    const std::size_t count = surface.triangles.size();
    for (std::size_t i = 0; i < count; ++i)
    {
        Corners corners = surface.triangles[i].corners;
        const auto belowCount = std::ranges::count_if(corners, isBelow);
        if (belowCount == 0 || belowCount == 3)
            continue;
        const bool isLonelyBelow = belowCount == 1;
        std::ranges::rotate(corners, std::ranges::find(corners, isLonelyBelow, isBelow));
        const auto& [lonely, next, last] = corners;
        const std::uint32_t toNext = getCrossing(lonely, next);
        const std::uint32_t toLast = getCrossing(lonely, last);
        surface.triangles[i].corners = {lonely, toNext, toLast};
        surface.triangles.push_back({{toNext, next, last}, {}});
        surface.triangles.push_back({{toNext, last, toLast}, {}});
    }
}
} // namespace

ClosedSurface MakeClosedSurface(const cadcam::qdTMesh<float>& mesh, double offset, double softest)
{
    cadcam::qdTMesh<float> welded(mesh);
    cadcam::WeldVertices(welded, 0);
    ClosedSurface surface;
    for (const auto& point : welded.GetPoints())
        surface.points.emplace_back(point);

    std::vector<Part> parts = FindParts(welded);
    if (parts.empty())
        return {};
    const std::size_t pointCount = surface.points.size();
    const auto join = [&]
    {
        surface.points.resize(pointCount);
        surface.triangles.clear();
        surface.triangles.reserve(welded.GetTrianglesCount());
        for (const Part& part : parts)
            for (const Corners& corners : part)
                surface.triangles.push_back({corners, {}});
        JoinTriangles(surface);
    };
    join();
    if (TurnOutwards(parts, GetVolumes(parts, surface), surface.points))
        join();
    const bool hadHoles = surface.points.size() > pointCount;
    if (offset != 0)
        MoveFaces(surface, offset);
    Complete(surface, softest);
    surface.hadHoles = hadHoles;
    return surface;
}

void CutBottom(ClosedSurface& surface, double height, double softest)
{
    SplitTriangles(surface, height);
    for (Vector& point : surface.points)
        point.z = std::max(point.z, height); // what was below becomes the flat bottom
    surface.edges.clear();
    surface.cornerNormals.clear();
    JoinTriangles(surface);
    Complete(surface, softest);
}
} // namespace Verifier::SI
